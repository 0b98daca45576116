// The team treasure's main page: the guild's progress with its three chests, and the members' points.
#pragma once

#include "src/guild/team_event/event_page.h"

#include <array>

namespace guild {

class TeamTreasureSystem;

inline constexpr size_t chestCount = 3; // That the page shows, however many the server names.

class TreasurePage : public TeamEventPage {
public:
    explicit TreasurePage(TeamTreasureSystem& treasure);

    void open();
    void fillChestRewardNoJump(size_t index, const std::vector<Reward>& rewards); // Opens a chest in its place.

private:
    void bindProgress(vestra::Node* node);
    void onChestTapped(size_t index);
    void onReadyChestTapped(size_t index);
    void openAllChests();
    void leave(bool takesPersonalReward);
    void onRevealEnded();

    void updateTable();
    void updatePanel();
    void updateProgress(bool isOver) const;
    void fillChestTip(size_t index) const;
    int targetOf(size_t index) const;

    void onPrizeTapped(const Row& row, bool isPinned) override;
    void closeBubbles() override;

    TeamTreasureSystem& treasure;
    ScriptScene progressNode;
    vestra::Weak<vestra::Node> guildIconNode, qualifiedBar, unqualifiedBar;
    std::array<vestra::Weak<vestra::Node>, chestCount> chestNodes, chestTipNodes;
    int revealsRunning = 0;
    bool qualificationFrozen = false; // Set when a chest is opened in place, since it must not close again on this page.
    bool qualificationCache = false; // Whether the page shows that the time for opening chests is over.
};

}
