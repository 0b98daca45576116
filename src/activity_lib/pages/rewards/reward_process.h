// The claim page: rewards appear one after another, the player takes them, and each flies to where it is kept.
//
// The activity notes the rewards as taken in the frame in which it opens the page. They are paid at the tap, all at once; if
// the game is killed before that, the next launch pays them.
#pragma once

#include "src/activity_lib/framework/base_delegate.h"
#include "src/activity_lib/framework/rewards.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class CtlRewardProcess : public ActivityPage {
public:
    using RewardItem = PicturedReward;

    static CtlRewardProcess* create() { return vestra::keepForFrame(vestra::makeRef<CtlRewardProcess>()); }
    void setDelegate(ALBaseDelegate* host) { delegate = host; }
    void setCBWhileFinished(Done callback) { finished = std::move(callback); }
    bool withDoubleEffect = false; // Each reward that arrives shows "x2" on its target.

    // `setUp` may set variables of the page. Without rewards, or without such a page, it pays and finishes at once.
    void initWith(const std::string& file, PicturedRewards rewards, const std::function<void(const ScriptScene&)>& setUp = {});
    void acceptItems(); // Only the first call counts.

private:
    struct NdReward {
        vestra::Weak<vestra::Node> node; // The place that the page has bound.
        ScriptScene layer {};
    };

    void showNextItem();
    void pay(const RewardItem& item, const NdReward& place, float delay);
    void acceptItem(const NdReward& place, vestra::Node* target, float delay);
    void someCollected();
    void finish();

    vestra::Weak<ALBaseDelegate> delegate;
    Done finished;
    PicturedRewards items;
    std::vector<NdReward> places;
    size_t nextItem = 0;
    bool isClaimed = false;
    size_t pending = 0; // Rewards that are still flying.
};

}
