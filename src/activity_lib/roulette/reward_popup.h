// Shows what the last spin has won. One tap takes it.
#pragma once

#include "src/activity_lib/roulette/roulette_layer.h"

class QebRewardPopup : public RouletteLayer {
public:
    static QebRewardPopup* create() { return vestra::createWith<QebRewardPopup>(&QebRewardPopup::init); }
    static QebRewardPopup* Layer(RouletteSystem* system);

private:
    void showResult();
    void play(const std::string& way); // "in" or "out", in the form for this kind of prize.
    void onButton(const std::string& callback) override;

    bool tapped = false;
};

using QebRewardPopupLoader = RouletteLoader<QebRewardPopup>;
