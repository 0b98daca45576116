/*
 * Merges the server's status into the device's own record of the team treasure, and stores that
 * record with the chests. The constructor reads back the entries that contents() writes under "0",
 * "1" and "2", so the two must change together. Won points are added and saved here before the
 * server is told.
 */
#include "src/guild/data/team_treasure_manager.h"

namespace guild {

void TeamTreasureInfo::clear()
{
    const bool wasSettled = settled;
    *this = {};
    settled = wasSettled;
}

void TeamTreasureInfo::follow(const TeamTreasureInfo& status)
{
    // An id below 1, as clear() leaves it, gives way to a newer treasure whatever the settled mark
    // says. With treasure 3 unsettled, a status for 4 keeps id 3 and marks it ended; once 3 is
    // settled, 4 is adopted with 0 points.
    if (treasureId < status.treasureId && (treasureId < 1 || settled)) {
        treasureId = status.treasureId;
        settled = false;
        totalPoints = 0;
    }
    if (treasureId == status.treasureId) {
        // The status replaces the whole record, so the points and the mark kept on this device are
        // set aside and put back.
        const auto own = std::pair(totalPoints, settled);
        *this = status;
        std::tie(totalPoints, settled) = own;
    } else if (treasureId < status.treasureId || (treasureId >= 1 && status.treasureId == 0)) {
        attr2 = TeamJoined;
        attr5 = NoRewards;
        state = EventEnded;
    }
}

Fields TeamTreasureInfo::fields()
{
    return { { "0", &treasureId }, { "1", &state }, { "2", &attr2 }, { "3", &attr3 }, { "4", &attr5 }, { "6", &startTime },
        { "7", &endTime }, { "8", &attr9 }, { "9", &totalPoints }, { "10", &settled } };
}

void TT_ChestDetail::updateWithJson(const json11::Json& value)
{
    JsonRecord::updateWithJson(value);
    rewards.clear();
}

Fields TT_ChestDetail::fields()
{
    return { { "0", &chestId }, { "1", &requiredProgress }, { "2", &chestState }, { "3", &rewards } };
}

TeamTreasureManager::TeamTreasureManager(ServerAccess server)
    : TeamEventStore("guild_team_treasure_data_20240513", std::move(server))
{
    treasureRequirement = stored()["0"].int_value();
    ttInfo->updateWithJson(stored()["1"]);
    appendRecords(chestDetails, stored()["2"]);
}

void TeamTreasureManager::levelFinishAndGotPoint(int points)
{
    ttInfo->totalPoints += points;
    saveData();
    server().collectTeamTreasureItem();
}

void TeamTreasureManager::quitCurrentGuild()
{
    ttInfo->clear();
    guildProgress = 0;
    saveData();
}

json11::Json::object TeamTreasureManager::contents()
{
    return { { "0", treasureRequirement }, { "1", ttInfo->toJsonObject() }, { "2", recordsToJson(chestDetails) } };
}

}
