// Facts about the display.
#pragma once

namespace vestra {

class Display {
public:
    static int getDPI(); // 160 when the display doesn't tell
};

}
