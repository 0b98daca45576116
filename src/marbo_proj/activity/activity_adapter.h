// Where the activities meet the rest of the application. It also settles every level, which books the coins of a win.
#pragma once

#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

class z5ActvityAdapter : public z5Module, public IActvityFeature {
public:
    void prepareData() override { FeatureLocator::getInstance()->addFeature<IActvityFeature>(this); }
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // A level is settled once: when it is lost or given up, or when the player has taken the rewards of a win.
    void onGameFailOrBreak(const z5GamePlayData& playData);
    void onGameSucceed(const z5GamePlayData& playData);

private:
    void onGameOver(const z5GamePlayData& playData);
};

}
