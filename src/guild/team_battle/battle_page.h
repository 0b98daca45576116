// The team battle's main page: the rankings of the guilds and of the own guild's members, and what they will pay.
#pragma once

#include "src/guild/team_event/event_page.h"

namespace guild {

class BattleSystem;

class BattlePage : public TeamEventPage {
public:
    explicit BattlePage(BattleSystem& battle);

    void open();

private:
    void updateBattleTable();
    void updateMyTeamTable();
    void updatePanel();
    void updateDetails() const;
    void onStatus();

    void createOneBattleCell(vestra::Node* cell, size_t index, bool isPinned);
    void onPrizeTapped(const Row& row, bool isPinned) override { createFloatButton(memberList, row, isPinned, "道具"); }
    void createFloatButton(const PinnedList& list, const Row& row, bool isPinned, const char* kind);
    bool isSettleBarShown() const;

    BattleSystem& battle;
    PinnedList guildList;
    int ownGuildRow = -1;
    ScriptScene detailsNode;
};

}
