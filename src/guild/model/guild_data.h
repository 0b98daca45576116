// The model behind every guild page: the own guild, the lists of other guilds, the chat and the lives that members gave.
#pragma once

#include "src/guild/model/guild_config.h"
#include "src/guild/model/guild_message.h"

#include <set>

namespace guild {

struct OthersHelpInfo {
    std::string userId, eventId, userName;
    int64_t helpTime = 0;
    bool isUsed = false;
};

class GuildData {
public:
    // --- The chat. A message that deletes or updates another waits in operateMessages ------------------------------------
    void addByServerMsg(GuildMessage message);
    void initByServerMsg(const std::vector<GuildMessage>& page);
    void settleRequestsByMembers(); // Closes those that the member list has made pointless.
    bool applyOperations(const std::string& ownUserId); // Returns true if an own request has got more lives.
    void clearMessages();
    GuildMessage* findMessage(int64_t msgIndex); // Null if it is not in the chat; valid until the chat changes.
    void createRandomMessage(int count); // Test data.
    static bool isChatOn(); // The player can switch it off in the settings.
    static void changeChatMode();

    int userHelpCounts() const;
    std::set<std::string> markHelpsUsed(int count); // Returns the event ids of those that it has marked.
    void quitCurrentGuild();
    void createRandomJoinGuilds(int count) { appendRandomGuilds(joinGuilds, count); } // Test data.
    void createRandomSearchGuilds(int count) { appendRandomGuilds(searchGuilds, count); }

    GuildConfig userGuildConfig;
    std::vector<GuildConfig> joinGuilds, searchGuilds;
    int createGuildPrice = 100;

    bool canRequestEnergy = true;
    uint64_t energyRequestTime = 0; // From when on the player may ask again.
    std::vector<OthersHelpInfo> othersHelpInfos;
    int requestNoticeCount = 0, helpNoticeCount = 0;

    std::vector<GuildMessage> guildMessages, operateMessages; // The oldest comes first.
    bool isInChat = false, isNotifyOn = false;

private:
    static void appendRandomGuilds(std::vector<GuildConfig>& list, int count);
    bool setAside(const GuildMessage& message);
    void insert(const GuildMessage& message);
    void keepLatestRequests();
};

}
