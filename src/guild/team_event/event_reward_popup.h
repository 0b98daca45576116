// Shows rewards of a team event. They have been granted before, so leaving the game meanwhile loses nothing.
#pragma once

#include "src/guild/screen/page.h"
#include "src/guild/team_event/reward_table.h"

namespace guild {

// Fills the slots that a scene reports as "奖励物…", in their order; rewards beyond the last are not shown. The scene answers
// with this table from now on. Returns the slot of the coins, which is empty if they have none.
ScriptScene showRewardsIn(
    vestra::Node* root, const std::vector<Reward>& rewards, const RewardTable& kinds, ScriptTable table = {});

class EventRewardPopup {
public:
    void open(vestra::Node* parent, const std::string& file, const std::vector<Reward>& rewards, const RewardTable& kinds,
        std::function<void()> onLeft);

private:
    void rollCoinsUp(int count) const;

    Page popup;
    ScriptScene coinSlot;
};

}
