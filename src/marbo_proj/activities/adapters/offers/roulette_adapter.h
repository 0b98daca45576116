// Hosts the lucky wheel. The first spin of a day is free; the second costs a video, unless the ads have been removed.
#pragma once

#include "src/activity_lib/roulette/roulette_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// The adapter decides when the wheel has an entry and when it pops up. The wheel asks back through
// the private delegate for videos, flights and the state of its partner activities.
class RouletteAdapter : public ActBaseDelegateImpl, private RouletteDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override;
    void onNodesSet() override { wheel->setNodes(context.nodes.popups.get()); }
    void check() override;
    void popup(Outcome done) override;

private:
    bool hasOpenPage() override { return wheel->isShowing(); }

    // --- RouletteDelegate -------------------------------------------------------------------------------------------------
    bool getUseAd2StartRoulette() override;
    bool hasVideo() override { return host().hasVideo(row.type); }
    // The activity's type goes along with both video calls, so the host can tell who is asking.
    void showVideo(Done onRewarded, Done onNotRewarded) override { host().showVideo(row.type, onRewarded, onNotRewarded); }
    void onAdOpportunity() override;
    void showCollectPropAni(int count, const std::string& prop, vestra::Vec2 from, Done done) override;
    void showCollectCoinAni(int count, vestra::Vec2 from, Done done) override { giveReward2Coin(from, count, std::move(done)); }
    void addActCollectionCount(RouletteCollectionActType kind, int count) override;
    std::vector<RouletteCollectionActType> getCollectionActStatus() override;
    // Serves the wheel's request as well as `check()`, so both take the entry away in the same
    // manner.
    void removeEntry() override { entryRemoved(nullptr); }

    vestra::RefPtr<RouletteSystem> wheel;
    // Never set back, so the wheel pops up by itself at most once in the life of this adapter,
    // even if the day changes.
    bool hasPoppedUp = false;
};

}
