// The receiver of keyboard text.
#pragma once

#include <string>

namespace vestra {

class TextInputReceiver {
public:
    virtual ~TextInputReceiver() = default;
    virtual void insertText(const std::string& utf8) = 0; // typed or pasted
    virtual void deleteBackward() = 0;
    virtual void returnPressed() = 0;
};

}
