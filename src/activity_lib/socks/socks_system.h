// Socks: a day's race against bots, in which a streak of wins multiplies the socks of a level. The same socks fill a track with
// three gift boxes on the race's page.
#pragma once

#include "src/activity_lib/framework/ratio_ladder.h"

namespace actlib {

class SocksDelegate : public virtual ALBaseDelegate {
public:
    virtual void onRewardEnd() = 0; // The page has closed, and all its claims are over.
};

class SocksSystem : public RatioSystem {
public:
    static SocksSystem* create(const std::string& path);

    bool hasRewardUnlock(int levelId); // A win would reach a box.

private:
    bool movesLadder() override { return RatioSystem::movesLadder() && !runtime->isRoundTimeout(); }
    void levelWonOnLadder(bool doubled, const Collected& multiplied) override;
    void showRatioChange(RatioChange change, Done done) override;
};

}
