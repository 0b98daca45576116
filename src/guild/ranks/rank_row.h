// The row of a player or a team in a leaderboard. Its scene is loaded once and refilled as the list scrolls.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/guild/ranks/rank_data.h"
#include "src/guild/screen/page.h"

namespace guild {

class RankRow : public vestra::Node {
public:
    using OnTap = std::function<void(const RankRow&)>;

    // The row that the cell has, or a new one with this callback.
    static RankRow& in(vestra::Node* cell, RankKind kind, OnTap onTap);

    void show(const RankEntry& entry, bool isPinned);

    std::string id; // Of the player or team that is shown.
    vestra::Weak<vestra::Node> upperMarker, lowerMarker; // Where a bubble points at the row.

private:
    void load(RankKind rowKind, OnTap onTap);
    void updatePlayerCell(const RankEntry& player);
    void updateTeamCell(const RankEntry& team);

    RankKind kind = RankKind::Players;
    ScriptScene scene;
    vestra::Weak<vestra::Node> avatar, guildIcon;
};

}
