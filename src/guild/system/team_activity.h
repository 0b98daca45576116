// What the guild system asks of the team events, the leaderboards and the team gifts.
// The bodies here stand for a feature that never runs.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/guild/system/guild_system_delegate.h"

#include <set>

namespace guild {

struct TeamActivityParams {
    vestra::Weak<vestra::Node> entryNode, popupNode, listBottomNode;
    vestra::Watched<GuildSystemDelegate> delegate;
    bool isDebug = false;
};

// Team battle or team treasure.
class TeamActivity {
public:
    virtual ~TeamActivity() = default;

    virtual void setUp(const TeamActivityParams&) { }
    virtual std::set<std::string> getImageRes() { return {}; }
    virtual void createEntryButton() { }
    virtual void createOrFillEntryButton() { }
    virtual bool isShowButton() { return false; }
    virtual void collect(int /*points*/) { }
    virtual void runCollectAni() { }
    virtual std::string getWarnKeyWhenChangeGuild() { return {}; } // Empty if leaving the guild costs the player nothing.
};

struct RankViewNodes {
    vestra::Weak<vestra::Node> parent, popupNode, listBottomNode;
};

class Leaderboards {
public:
    virtual ~Leaderboards() = default;

    virtual std::set<std::string> getImageRes() { return {}; }
    virtual void loadRankData() { }
    virtual void updateRankInfo() { }
    virtual void addRankView(const RankViewNodes&) { }
    virtual void removeRankView() { }
};

}
