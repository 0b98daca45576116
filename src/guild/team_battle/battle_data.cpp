/*
 * Holds the team battle's remembered values, and makes a newly seen battle start with an unknown
 * member limit.
 */
#include "src/guild/team_battle/battle_data.h"

namespace guild {

BattleData::BattleData() : TeamEventMemory("2024_4_6_BattleData_DataKey")
{
    init();
    isToSettle = false;
}

void BattleData::updateActivityID(int id)
{
    // While the remembered id is 0, each call resets the values, even a call with 0.
    if (id != activityID || activityID == 0) {
        isToSettle = true;
        memberLimit = -1;
    }
    adopt(id);
}

Fields BattleData::fields()
{
    return fieldsWith({ { "activityID", &activityID }, { "endActivityID", &endActivityID }, { "memberLimit", &memberLimit },
        { "isToSettle", &isToSettle } });
}

}
