/*
 * Turns chat messages into rows of one SQLite table and back, and changes or queries those rows.
 * Writing and reading share the column mapping that each kind of content supplies, so both stay in
 * step. The constructor makes sure of the table first; after that each operation is a single
 * statement, except that updating a life request may go on to insert it. The deletions with a
 * condition go through one helper, which collects the indexes of the removed rows.
 */
#include "src/guild/chat/chat_table.h"

#include "src/guild/records/sqlite_helper.h"
#include "src/kiv_core/json/json_values.h"

namespace guild {

namespace {

// A duplicate or null msg_idx does more than fail the insert: ROLLBACK also undoes the transaction
// around it, with any earlier work in it.
constexpr char createChatTable[] = R"(CREATE TABLE chat_message (
    msg_idx BIGINT PRIMARY KEY UNIQUE ON CONFLICT ROLLBACK NOT NULL ON CONFLICT ROLLBACK,
    sender_id TEXT, send_time INTEGER, type INTEGER,
    pps1 TEXT, pps2 TEXT, pps3 TEXT, ppi1 INTEGER, ppi2 INTEGER, ppi3 INTEGER, json TEXT,
    guild_id TEXT, msgType INTEGER))";

// Positions in the order of CREATE TABLE, on which SELECT * and the INSERT without column names
// rely: 4 to 6 are the texts, 7 to 9 the numbers, 10 the rewards. Kind is the column "type", Type
// is "msgType".
enum ChatColumn { Index, Sender, Time, Kind, FirstText, FirstNumber = FirstText + 3, Rewards = FirstNumber + 3, Guild, Type };

constexpr auto lifeRequestKind = static_cast<int64_t>(GuildMessageContentCaseType::AskEnergy);

// The pointers lead into the message's own content, so they must not outlive it.
KindColumns columnsOf(const GuildMessageData& message) { return message.content ? message.content->columns() : KindColumns(); }

SQLiteHelper::Values rowOf(const GuildMessageData& message)
{
    SQLiteHelper::Values row
        = { message.msgIdx, message.senderId, static_cast<int64_t>(message.sendTime), static_cast<int64_t>(message.contentKind) };
    const KindColumns columns = columnsOf(message);
    // An unused column still gets an empty text or a zero, so that the row has the 13 values which
    // the insert binds.
    for (const std::string* text : columns.texts)
        row.emplace_back(text ? *text : "");
    for (const int* number : columns.numbers)
        row.emplace_back(int64_t { number ? *number : 0 });
    row.emplace_back(columns.rewards ? RewardArray2Json(*columns.rewards).dump() : "");
    row.emplace_back("");
    row.emplace_back(static_cast<int64_t>(message.msgType));
    return row;
}

vestra::RefPtr<GuildMessageData> messageOf(SQLiteHelper::Row row)
{
    const auto message = vestra::makeRef<GuildMessageData>();
    message->msgIdx = row.number(Index);
    message->senderId = row.text(Sender);
    message->sendTime = row.number(Time);
    message->msgType = static_cast<GuildMessageType>(row.number(Type));
    // Must come before columnsOf, because it makes the content whose members are filled below.
    message->setContentKind(static_cast<GuildMessageContentCaseType>(row.number(Kind)));

    const KindColumns columns = columnsOf(*message);
    for (int i = 0; i < std::ssize(columns.texts); ++i) {
        if (columns.texts[i])
            *columns.texts[i] = row.text(FirstText + i);
        if (columns.numbers[i])
            *columns.numbers[i] = static_cast<int>(row.number(FirstNumber + i));
    }
    if (columns.rewards)
        FillRewardArrayFromJson(*columns.rewards, kivcore::parseJson(row.text(Rewards)));
    return message;
}

// The condition becomes part of the SQL itself, so it should be a literal; whatever varies is
// bound through the values.
ChatTable::Indexes deleteWhere(SQLiteHelper& database, const std::string& condition, const SQLiteHelper::Values& values)
{
    ChatTable::Indexes deleted;
    database.forEachRow("DELETE FROM chat_message WHERE " + condition + " RETURNING msg_idx", values,
        [&](SQLiteHelper::Row row) { deleted.push_back(row.number(0)); });
    return deleted;
}

}

// The test runs before the table is created, so isNew() still tells afterwards that it was
// missing.
ChatTable::ChatTable(SQLiteHelper& database) : database(database), wasCreated(!database.tableIsExist("chat_message"))
{
    if (wasCreated)
        database.createTable(createChatTable, "chat_message");
}

int ChatTable::insertMsg2DB(const GuildMessageData& message)
{
    return database.changeRows("INSERT INTO chat_message VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", rowOf(message));
}

// Only the three numbers of a stored request change: givenCount, neededCount and givenByMe. When
// no row was updated, the whole message is inserted instead.
int ChatTable::updateMsgEnergyProgress(const GuildMessageData& lifeRequest)
{
    const SQLiteHelper::Values row = rowOf(lifeRequest);
    const int updated = database.changeRows("UPDATE chat_message SET ppi1 = ?, ppi2 = ?, ppi3 = ? WHERE msg_idx = ?",
        { row[FirstNumber], row[FirstNumber + 1], row[FirstNumber + 2], row[Index] });
    return updated > 0 ? updated : insertMsg2DB(lifeRequest);
}

// In a life request ppi3 is givenByMe. The kind is not tested, and other kinds use the column
// differently or not at all.
void ChatTable::markGiven(int64_t index) { database.updateData("UPDATE chat_message SET ppi3 = 1 WHERE msg_idx = ?", { index }); }

// In a gift ppi1 is claimed, but in a life request it is givenCount, so the index must be that of
// a gift.
void ChatTable::markClaimed(int64_t index)
{
    database.updateData("UPDATE chat_message SET ppi1 = 1 WHERE msg_idx = ?", { index });
}

// The page is cut by the key, so a long history is never scanned and no message is lost at the border between two pages.
vestra::RefVector<GuildMessageData> ChatTable::page(int64_t highestIndex, int64_t count, int64_t lowestIndex)
{
    // Both bounds are inclusive: with highestIndex 50, count 20 and lowestIndex 45, at most six
    // rows come back. The outer query only reorders them by time, so the last message need not
    // have the lowest index.
    constexpr char query[]
        = R"(SELECT * FROM (SELECT * FROM chat_message WHERE msg_idx BETWEEN ? AND ? ORDER BY msg_idx DESC LIMIT ?)
        ORDER BY send_time DESC, msg_idx DESC)";
    vestra::RefVector<GuildMessageData> messages;
    database.forEachRow(
        query, { lowestIndex, highestIndex, count }, [&](SQLiteHelper::Row row) { messages.push_back(messageOf(row)); });
    return messages;
}

bool ChatTable::hasLifeRequestAfter(const std::string& requesterId, int64_t index)
{
    // The type is tested because pps2 holds the requester only in life requests; in other kinds it
    // can be a nickname.
    constexpr char query[] = "SELECT 1 FROM chat_message WHERE pps2 = ? AND type = ? AND msg_idx > ? LIMIT 1";
    return database.getDataCount(query, { requesterId, lifeRequestKind, index }) > 0;
}

ChatTable::Indexes ChatTable::deleteByIndex(int64_t index) { return deleteWhere(database, "msg_idx = ?", { index }); }

// Rows of every kind are compared, and pps1 may be a chat text, a nickname or an id, depending on
// the kind.
ChatTable::Indexes ChatTable::deleteByFirstText(const std::string& text) { return deleteWhere(database, "pps1 = ?", { text }); }

ChatTable::Indexes ChatTable::deleteBySender(const std::string& senderId, GuildMessageContentCaseType kind, int64_t before)
{
    return deleteWhere(database, "sender_id = ? AND type = ? AND msg_idx < ?", { senderId, static_cast<int64_t>(kind), before });
}

// Only join requests use the third text, so the kind is not tested. Other rows hold an empty text
// there, so the id must not be empty.
ChatTable::Indexes ChatTable::deleteJoinRequest(const std::string& applicationId)
{
    return deleteWhere(database, "pps3 = ?", { applicationId });
}

// The request at the index itself stays; only older ones of this player go.
ChatTable::Indexes ChatTable::deleteLifeRequestsBefore(const std::string& requesterId, int64_t index)
{
    return deleteWhere(database, "pps2 = ? AND type = ? AND msg_idx < ?", { requesterId, lifeRequestKind, index });
}

void ChatTable::deleteAll() { database.deleteData("DELETE FROM chat_message"); }

}
