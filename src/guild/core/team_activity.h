// What the guild system asks of the team events and the leaderboards, and what they ask of it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/guild/core/guild_system_delegate.h"

#include <set>

namespace guild {

// The way from a team event or a leaderboard to the guild's own pages.
class GuildPages {
public:
    virtual ~GuildPages() = default;

    virtual void showUsersGuildConfigPageForCall(const std::string& caller) = 0; // Goes to the guild tab from an event's page.
    virtual void showOtherGuildConfigPage(const std::string& guildId, vestra::Node* node) = 0;
};

struct TeamActivityParams {
    vestra::Weak<vestra::Node> entryNode, popupNode, listBottomNode;
    vestra::Watched<GuildSystemDelegate> delegate;
    bool isDebug = false;
};

// Team battle or team treasure.
class TeamActivity {
public:
    virtual ~TeamActivity() = default;

    virtual void setUp(const TeamActivityParams&) = 0;
    virtual std::set<std::string> getImageRes() = 0;
    virtual void createEntryButton() = 0;
    virtual void createOrFillEntryButton() = 0;
    virtual bool isShowButton() = 0;
    virtual void collect(int points) = 0;
    virtual void runCollectAni() = 0;
    virtual std::string getWarnKeyWhenChangeGuild() = 0; // Empty if leaving the guild costs the player no part in it.
    virtual bool hasUnclaimedPrize() const = 0; // Leaving the guild loses that too.
};

struct RankViewNodes {
    vestra::Weak<vestra::Node> parent, popupNode, listBottomNode;
};

class Leaderboards {
public:
    virtual ~Leaderboards() = default;

    virtual std::set<std::string> getImageRes() = 0;
    virtual void loadRankData() = 0;
    virtual void updateRankInfo() = 0;
    virtual void addRankView(const RankViewNodes&) = 0;
    virtual void removeRankView() = 0;
};

}
