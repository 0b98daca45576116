/*
 * Loads and saves the two copies of the player's guild as one document, "0" for the server's and
 * "1" for the edited one, and looks up cached guilds and applications by id.
 */
#include "src/guild/data/guild_data_manager.h"

namespace guild {

GuildDataManager::GuildDataManager() : StoredDocument("guild_guild_data_manager_20240513", Place::File)
{
    serverGuild->updateWithJson(stored()["0"]);
    localGuild->updateWithJson(stored()["1"]);
}

// Both copies change before the save, which writes them together; quitCurrentGuild comes here with
// an empty id.
void GuildDataManager::switchGuild(const std::string& guildId)
{
    localGuild->switchGuild(guildId);
    serverGuild->switchGuild(guildId);
    saveData();
}

void GuildDataManager::addGuildInfData(vestra::RefPtr<GuildInfoData> record)
{
    if (record)
        guildCache[record->guild_id] = record;
}

GuildInfoData* GuildDataManager::getGuildInfData(const std::string& guildId) const
{
    // contains comes first because at throws for an unknown id.
    return guildCache.contains(guildId) ? guildCache.at(guildId).get() : nullptr;
}

void GuildDataManager::addJoinRequestDetails(vestra::RefPtr<JoinRequestDetails> details)
{
    joinRequestDetails[details->applicationId] = details;
}

JoinRequestDetails* GuildDataManager::getJoinRequestDetails(const std::string& applicationId) const
{
    return joinRequestDetails.contains(applicationId) ? joinRequestDetails.at(applicationId).get() : nullptr;
}

json11::Json::object GuildDataManager::contents()
{
    return { { "0", serverGuild->toJsonObject() }, { "1", localGuild->toJsonObject() } };
}

}
