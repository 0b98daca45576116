// A team event and leaderboards that never run. A test overrides the calls that it watches.
#pragma once

#include "src/guild/core/team_activity.h"

namespace guild {

// Every call does nothing or answers with an empty or false value, so no image is asked for, no
// entry button shows and no prize counts as unclaimed.
struct IdleTeamActivity : TeamActivity {
    void setUp(const TeamActivityParams&) override { }
    std::set<std::string> getImageRes() override { return {}; }
    void createEntryButton() override { }
    void createOrFillEntryButton() override { }
    bool isShowButton() override { return false; }
    void collect(int) override { }
    void runCollectAni() override { }
    std::string getWarnKeyWhenChangeGuild() override { return {}; }
    bool hasUnclaimedPrize() const override { return false; }
};

// No rank data arrives by itself, so a test that needs some must override loadRankData().
struct IdleLeaderboards : Leaderboards {
    std::set<std::string> getImageRes() override { return {}; }
    void loadRankData() override { }
    void updateRankInfo() override { }
    void addRankView(const RankViewNodes&) override { }
    void removeRankView() override { }
};

}
