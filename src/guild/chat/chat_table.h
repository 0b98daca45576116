// The table "chat_message": one row for each stored message. Operations that change rows answer how many; 0 when they failed.
#pragma once

#include "src/guild/chat/guild_message_data.h"

class SQLiteHelper;

namespace guild {

class ChatTable {
public:
    using Indexes = std::vector<int64_t>;

    explicit ChatTable(SQLiteHelper& database); // creates the table when it is missing
    bool isNew() const { return wasCreated; }

    int insertMsg2DB(const GuildMessageData& message); // fails for an index that is stored
    int updateMsgEnergyProgress(const GuildMessageData& lifeRequest); // or inserts it
    void markGiven(int64_t lifeRequestIndex);
    void markClaimed(int64_t giftIndex);

    vestra::RefVector<GuildMessageData> page(
        int64_t highestIndex, int64_t count, int64_t lowestIndex = 0); // newest first, without senders
    bool hasLifeRequestAfter(const std::string& requesterId, int64_t index);

    // These answer the indexes of the deleted rows.
    Indexes deleteByIndex(int64_t index);
    Indexes deleteByFirstText(const std::string& text);
    Indexes deleteBySender(const std::string& senderId, GuildMessageContentCaseType kind, int64_t before = INT64_MAX);
    Indexes deleteJoinRequest(const std::string& applicationId);
    Indexes deleteLifeRequestsBefore(const std::string& requesterId, int64_t index);
    void deleteAll();

private:
    SQLiteHelper& database;
    const bool wasCreated;
};

}
