// What the start button and the status bar ask of the game.
#pragma once

#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

class StatusDelegate : public PhaseDelegate {
public:
    virtual void onClickEntry() = 0;
    virtual void setGamePause(bool paused) = 0;
    virtual bool getIsDouble() = 0; // Whether the activities count what is collected twice.
    virtual bool isNoAD() = 0;
    virtual void showRemoveADWindow(Done onClosed) = 0;
    virtual bool getMusicEnable() = 0;
};

}
