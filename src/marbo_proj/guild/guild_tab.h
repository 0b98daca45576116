// The guild tab and the rank tab. It passes the application's life cycle on to its adapters, and the game's questions to the
// guild.
#pragma once

#include "src/marbo_proj/guild/guild_adapter.h"
#include "src/marbo_proj/guild/person_adapter.h"

namespace z5 {

class z5GuildTab : public z5Module, public IGuildFeature {
public:
    void createSubSystems(bool replayMode) override;
    std::vector<std::string> getPreloadRes() override { return guildAdapter.getPreloadRes(); }
    void setPosNodes(const z5PosNodes& nodes) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // --- IGuildFeature ------------------------------------------------------------------------------------------------
    int getDonateLifeCounts() override;
    void receiveHelpCounts(int count) override;
    std::optional<Task> createGuildTask(int) override { return guildAdapter.createGuildTask(); }
    void showLeaveTeamView() override;
    void showChangeNameView() override;
    void changeChatMode() override;
    void showSearchTeamView() override;
    bool isInGuild() override;
    bool isCanChangeUserName() override;
    bool isChatOn() override;

private:
    z5GuildAdapter guildAdapter;
    z5PersonAdaper personAdapter;
};

}
