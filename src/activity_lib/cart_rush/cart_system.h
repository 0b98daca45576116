// The cart race: every won level moves the player's cart one step, the bots drive by the clock, and the first three over the
// line get a prize.
#pragma once

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/race/race_banner.h"

#include <optional>

namespace actlib {

class ShoppingCartCtlRuntime;

class ShoppingCartRushDelegate : public virtual ALBaseDelegate {
public:
    virtual void triggerGameStart() = 0; // Starts a level.
};

class ShoppingCartRushSystem : public ALBaseSystem {
public:
    static ShoppingCartRushSystem* create(const std::string& path);

    void init(bool entryOnLeft) override;
    void levelFinished(int levelId, bool won, bool doubled, const Collected& collected) override; // Nothing is doubled.
    void showEfxWhileCollectingRes(int count, bool doubled, Done done);

    bool isReady2Start(int levelId) { return runtime->conf->getLvid2Activate() < levelId && !runtime->isCycleTimeOut(); }
    bool hasRewardUnlock(int levelId); // A win would take the player over the line, in time for a prize.
    bool isWithoutEntry() const { return !runtime->entry; }

    void showActivityAtPlayGameBanner(vestra::Node* parent);
    void clearActivityBanner() { banner.reset(); }

private:
    void watchJoinDeadline();
    void wantResultPage();
    ShoppingCartCtlRuntime& race() const;

    std::optional<RaceBanner> banner;
};

}
