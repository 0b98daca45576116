/*
 * Notes a change of treasure and lists the fields of the stored record with their keys.
 */
#include "src/guild/team_treasure/treasure_data.h"

namespace guild {

void TreasureData::updateTreasureID(int id)
{
    // Worked out before adopt, while activityID still holds the previous ID.
    isUISettled = activityID == 0 || (isUISettled && id == activityID);
    adopt(id);
}

Fields TreasureData::fields()
{
    return fieldsWith({ { "treasureID", &activityID }, { "endTreasureID", &endActivityID }, { "guildID", &guildID },
        { "claimCount", &claimCount }, { "greenClaimCount", &greenClaimCount }, { "isShowGreen", &isShowGreen },
        { "isUISettled", &isUISettled } });
}

}
