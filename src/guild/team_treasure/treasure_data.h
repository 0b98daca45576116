// What the device remembers of the team treasure.
#pragma once

#include "src/guild/team_event/event_memory.h"

namespace guild {

class TreasureData : public TeamEventMemory {
public:
    TreasureData() : TeamEventMemory("2024_4_6_TreasureData_DataKey") { init(); }

    void updateTreasureID(int id);
    void updateEndedTreasureID(int id, bool raisesDot) { notice(endActivityID, id, raisesDot); }
    void updateGuildID(const std::string& id) { notice(guildID, id); }
    void updateClaimCount(int count) { notice(claimCount, count); }
    void setGreenComplete() { change(isShowGreen, false); }

    std::string guildID = "__Empty__"; // In which the player last won a level after a treasure's end.
    int claimCount = 0; // The chests that a player without points could open after winning some.

    // These belong to the stored record, but nothing depends on them.
    int greenClaimCount = 0;
    bool isShowGreen = false, isUISettled = false;

private:
    Fields fields() override;
};

}
