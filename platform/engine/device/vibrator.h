// Shakes the phone, once the player's switch has turned it on.
#pragma once

#include <string>

namespace vestra {

class Vibrator {
public:
    static Vibrator* getInstance();
    void setEnable(bool on) { enabled = on; }

    void vibrate(int first, int second); // passed through to the application layer
    void vibratePredefined(const std::string& pattern); // "click"
    void playVibrationSequence(const std::string& sequence); // "弱,15"

private:
    bool enabled = false;
};

}
