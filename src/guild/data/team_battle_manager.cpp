/*
 * Merges the server's battle status into the stored one without losing the player's points or the
 * settled mark, and adds the points of finished levels.
 */
#include "src/guild/data/team_battle_manager.h"

namespace guild {

void TeamBattleInfo::clear()
{
    state = attr2 = attr3 = attr4 = attr5 = attr9 = totalPoints = 0;
    startTime = endTime = 0;
}

void TeamBattleInfo::follow(const TeamBattleInfo& status)
{
    endedOnServer = false;
    // Own battle 4, server at 5: once settled, 4 gives way to 5 with no points. Unsettled, it
    // takes the last branch and stays battle 4 with its points, but ended.
    if (battleId < status.battleId && settled) {
        battleId = status.battleId;
        settled = false;
        totalPoints = 0;
    }
    if (battleId == status.battleId) {
        // Set aside because the copy of the status overwrites the device's own points and mark.
        const auto own = std::pair(totalPoints, settled);
        *this = status;
        std::tie(totalPoints, settled) = own;
    } else if (battleId < status.battleId || (battleId >= 1 && status.battleId == 0)) {
        // Also reached when the server reports id 0 while a battle is held. An older id other than
        // 0 reaches neither branch.
        attr4 = attr5 = NoRewards;
        state = EventEnded;
        endedOnServer = true;
    }
}

Fields TeamBattleInfo::fields()
{
    return { { "0", &battleId }, { "1", &state }, { "2", &attr2 }, { "3", &attr3 }, { "4", &attr4 }, { "5", &attr5 },
        { "6", &startTime }, { "7", &endTime }, { "8", &attr9 }, { "9", &totalPoints }, { "10", &settled } };
}

TeamBattleManager::TeamBattleManager(ServerAccess server) : TeamEventStore("guild_team_battle_data_20240511", std::move(server))
{
    readFields({ { "0", &battleRequirement1 }, { "3", &battleRequirement2 } }, stored(), Missing::Keeps);
    battleInfo->updateWithJson(stored()["1"]);
}

void TeamBattleManager::levelFinishAndGotPoint(int points)
{
    battleInfo->totalPoints += points;
    server().collectTeamBattleItem();
    saveData();
}

void TeamBattleManager::quitCurrentGuild()
{
    battleInfo->clear();
    saveData();
}

json11::Json::object TeamBattleManager::contents()
{
    return { { "0", battleRequirement1 }, { "1", battleInfo->toJsonObject() }, { "3", battleRequirement2 } };
}

}
