// The wheel itself. It lives for one spin, or until it is closed.
#pragma once

#include "src/activity_lib/roulette/roulette_layer.h"

// Made through Layer, which loads the scene and fills it in. create alone gives a page without a
// system or contents.
class QebRoulettePopup : public RouletteLayer {
public:
    static QebRoulettePopup* create() { return vestra::createWith<QebRoulettePopup>(&QebRoulettePopup::init); }
    static QebRoulettePopup* Layer(RouletteSystem* system);

private:
    // A spin that costs a video passes through waitingForVideo, and returns to idle if no reward
    // came. Nothing leads out of closing.
    enum class State { idle, waitingForVideo, spinning, closing };

    void initUI();
    void showTimeLeft(actlib::Stamp midnight) const;
    void showSpinsLeft(int spins) const;

    void onButton(const std::string& callback) override;
    void onClickStartBtn();
    void onClickClockDownBtn();
    void onClickClose();
    void spin();
    void endSpin(int slot);
    void leave();

    actlib::ScriptScene scene;
    State state = State::idle;
};

using QebRoulettePopupLoader = RouletteLoader<QebRoulettePopup>;
