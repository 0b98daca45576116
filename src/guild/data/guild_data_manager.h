// The player's own guild, stored twice: as the server last reported it, and as edited for founding and for the settings.
// What was learnt about other guilds and about applications stays in memory.
#pragma once

#include "src/guild/records/guild_info_data.h"
#include "src/guild/records/stored_document.h"

namespace guild {

class GuildDataManager : public StoredDocument {
public:
    GuildDataManager();

    SelfGuildInfoData* getGuildServerData() const { return serverGuild; }
    SelfGuildInfoData* getGuildLocalData() const { return localGuild; }
    bool isJoinedGuild() const { return !serverGuild->guild_id.empty(); }
    void switchGuild(const std::string& guildId);
    void quitCurrentGuild() { switchGuild({}); }

    // The getters answer null for an unknown id.
    void addGuildInfData(vestra::RefPtr<GuildInfoData> record);
    GuildInfoData* getGuildInfData(const std::string& guildId) const;
    void addJoinRequestDetails(vestra::RefPtr<JoinRequestDetails> details);
    JoinRequestDetails* getJoinRequestDetails(const std::string& applicationId) const;
    void removeJoinRequestDetails(const std::string& applicationId) { joinRequestDetails.erase(applicationId); }

    vestra::RefVector<GuildInfoData> searchResults; // of the last search for a name
    vestra::RefVector<GuildInfoData> recommendedGuilds; // of the last search without one
    uint64_t recommendationTime = 0; // on the server's clock
    std::set<std::string> joinRequestIds;

private:
    Json::object contents() override;

    const vestra::RefPtr<SelfGuildInfoData> serverGuild = vestra::makeRef<SelfGuildInfoData>();
    const vestra::RefPtr<SelfGuildInfoData> localGuild = vestra::makeRef<SelfGuildInfoData>();
    vestra::RefMap<std::string, JoinRequestDetails> joinRequestDetails;
    vestra::RefMap<std::string, GuildInfoData> guildCache;
};

}
