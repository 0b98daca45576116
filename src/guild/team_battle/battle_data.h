// What the device remembers of the team battle.
#pragma once

#include "src/guild/team_event/event_memory.h"

namespace guild {

class BattleData : public TeamEventMemory {
public:
    BattleData();

    void updateActivityID(int id);
    void updateEndedActivityID(int id) { notice(endActivityID, id); }
    bool updateMemberLimit(int count) { return takeFirst(memberLimit, count); }
    bool isMemberCountValid(int count) const { return memberLimit >= 0 && count >= memberLimit; }
    void setSettled() { change(isToSettle, false); }

    int memberLimit = -1; // The fewest members with which a guild takes part; negative until it is known.
    bool isToSettle = false; // It is written, but not read back.

private:
    Fields fields() override;
};

}
