// The guild chat on the device: it stores what the stream brings, and gives the pages the history page by page.
//
// A page calls joinGuildChat() and hears kEventForJoinGuildChat; it then reads with getNextMsgFromDB(), and hears every
// further message, also those fetched for holes in the history, as kEventFor_readMessages.
#pragma once

#include "src/guild/chat/chat_table.h"
#include "src/guild/data/server_calls.h"
#include "src/guild/records/stored_document.h"

#include <set>

namespace guild {

class DataManager;
class PlayersManager;

class ChatDataManager : public StoredDocument {
public:
    ChatDataManager(
        const std::string& key, DataManager& data, PlayersManager& players, SQLiteHelper& database, ServerAccess server);

    // --- For the pages ------------------------------------------------------------------------------------------------
    void joinGuildChat(); // the chat view opens
    void leaveChatMessageView();
    void sendChatMessage(const std::string& text) { connection.sendChatMessage(text); } // kEventFor_sendChatMessage

    // The next older page, newest first. It begins with the oldest message of the page before.
    vestra::RefVector<GuildMessageData> getNextMsgFromDB(int count, int64_t = 0);

    // A message whose operation is Delete takes effect only here, once the page has shown that.
    void processLastDeleteMessage();
    void processAllDeleteMessage();

    // --- For the network centre and the data manager ------------------------------------------------------------------
    bool processOneMessage(vestra::RefPtr<GuildMessageData> message); // whether the pages should hear of it
    int64_t getLastMsgIdx() const { return ranges.newest(); }
    void proccessMsgByPlayers(const std::vector<std::string>& left, const std::vector<std::string>& joined);
    void giveEnergyEnd(const std::string& requestId, bool remove);
    void forgetJoinRequest(const std::string& applicationId) { table.deleteJoinRequest(applicationId); }
    bool noteGiftClaim(const std::string& purchaseId); // Returns true if an earlier claim is still noted.
    void forgetGiftClaim(const std::string& purchaseId); // Its goods are stored, or the server has refused it.
    bool noteLifePaid(const std::string& requestId); // Returns false if that is noted already.
    void forgetLifePaid(const std::string& requestId);
    void cliamTeamGiftSuccess(const std::string& purchaseId);
    void quitGuild(); // also for a switch
    void saveIfMessagesCame(); // once a frame, since a join brings up to a hundred

    ChatConnection connection;

private:
    void readData();
    Json::object contents() override;

    bool store(GuildMessageData& message);
    bool storeLifeRequest(const GuildMessageData& message, AskEnergyGuildMsg& request);
    void forget(const ChatTable::Indexes& deleted);

    DataManager& data;
    PlayersManager& players;
    const ServerAccess server;
    ChatTable table;
    ChatRanges ranges;
    int64_t cursor = 0; // the highest index that the next page may hold
    std::map<std::string, int64_t> idToMsgIdx; // of life requests and team gifts
    std::vector<int64_t> pendingDeletes;
    std::vector<std::string> givenRequestIds; // oldest first
    std::set<std::string> claimedGiftIds; // and given lives; the server may have paid them, though their goods are not stored
    std::set<std::string> paidRequestIds; // The player has the coins for a given life, but no answer has come.
    int64_t processedCount = 0;
    int64_t savedCount = 0;
};

}
