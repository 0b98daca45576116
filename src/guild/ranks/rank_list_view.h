// One leaderboard: its rows, the pinned own row, the buttons to both ends, and the bubble that leads to a profile.
#pragma once

#include "src/guild/core/result_listeners.h"
#include "src/guild/core/team_activity.h"
#include "src/guild/ranks/jump_button.h"
#include "src/guild/ranks/rank_row.h"
#include "src/guild/screen/pinned_list.h"

namespace guild {

class RankListView {
public:
    // What the four lists of a page have in common.
    struct Surroundings {
        const RankDataManager& store;
        GuildPages& guildPages;
        vestra::Weak<vestra::Node> popupNode;
        vestra::Weak<vestra::Node> listBottomEdgeNode; // The top of the game's tab bar.
        vestra::Weak<vestra::Node> listTopAnchorNode {};
    };

    RankListView(const Surroundings& surroundings, RankKind kind, RankScope scope);

    void addAnswersTo(ScriptTable& table); // For the scene that reports the list's area and buttons.
    void open(); // The rows are built the first time, so a list that nobody looks at costs nothing.
    void putControlsAway();

private:
    RankData storedRanks() const { return RankData::read(surroundings.store, kind, scope); }
    void reload();
    void fill(vestra::Node* cell, size_t index, bool isPinned);
    void scrolled(bool isAtTop, bool isAtBottom);
    void openBubble(const RankRow& row);
    void showPlayerProfileView(std::string userId);
    void showTeamProfileView(std::string guildId);
    bool listsPlayers() const { return kind == RankKind::Players; }

    const Surroundings& surroundings;
    const RankKind kind;
    const RankScope scope;
    RankData rankData;
    PinnedList list;
    JumpButton topButton, bottomButton;
    vestra::Weak<vestra::Node> emptyNote, shortListPicture;
    Page bubble;
    ResultListeners results;
};

}
