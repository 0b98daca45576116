/*
 * Stores the guild's chat messages in a table and, beside it, a document with the ranges of
 * history that have arrived, the ids of life requests and team gifts, and the claims still open.
 * Messages from the stream pass through processOneMessage() and store(); pages read them back with
 * getNextMsgFromDB(), which moves a cursor towards older messages. Deletions from the stream wait
 * in pendingDeletes while a view is open. Where a deletion returns the indexes of its rows,
 * forget() drops the ids that point to them.
 */
#include "src/guild/data/chat_data_manager.h"

#include "src/guild/data/data_manager.h"
#include "src/guild/data/players_manager.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>

namespace guild {

namespace {

constexpr size_t rememberedGifts = 1000;

}

ChatDataManager::ChatDataManager(
    const std::string& key, DataManager& data, PlayersManager& players, SQLiteHelper& database, ServerAccess server)
    : StoredDocument(key, Place::UserDefaults)
    , connection(server, ranges)
    , data(data)
    , players(players)
    , server(std::move(server))
    , table(database)
{
    // This reads the table's state too, so it has to wait until the members are constructed.
    readData();
}

// --- The document -----------------------------------------------------------------------------------------------------

void ChatDataManager::readData()
{
    const Json object = stored();
    // Both counters start equal, so loading alone does not make saveIfMessagesCame() write the
    // document again.
    savedCount = processedCount = wholeNumber(object["4"]);
    givenRequestIds = zaroz::jsonToStrArray(object["5"]);
    for (const Json& id : object["6"].array_items())
        claimedGiftIds.insert(id.string_value());
    for (const Json& id : object["7"].array_items())
        paidRequestIds.insert(id.string_value());
    if (table.isNew()) // a damaged database was set aside, and the messages that the document names went with it
        return;
    for (const auto& [id, index] : object["1"].object_items())
        idToMsgIdx[id] = wholeNumber(index);
    const Json::array& pairs = object["2"].array_items();
    // Both limits apply: the loop stops at the stored count or at the end of the array, whichever
    // comes first.
    for (int i = 0; i < object["3"].int_value() && i < std::ssize(pairs); ++i)
        ranges.cover({ wholeNumber(pairs[i][0]), wholeNumber(pairs[i][1]) });
    cursor = ranges.newest();
}

json11::Json::object ChatDataManager::contents()
{
    // Each range becomes a pair of its low and high index, the order in which readData() takes
    // them back.
    Json::array pairs;
    for (const ChatRanges::Range& range : ranges.all())
        pairs.push_back(Json::array { range.low, range.high });
    return { { "1", idToMsgIdx }, { "2", pairs }, { "3", pairs.size() }, { "4", processedCount }, { "5", givenRequestIds },
        { "6", claimedGiftIds }, { "7", paidRequestIds } };
}

void ChatDataManager::saveIfMessagesCame()
{
    // The exchange returns the old savedCount. With 40 saved and 45 processed, 40 differs from 45
    // and the document is written; in the next frame both are 45 and nothing happens.
    if (std::exchange(savedCount, processedCount) != processedCount)
        saveData();
}

// --- The pages --------------------------------------------------------------------------------------------------------

void ChatDataManager::joinGuildChat()
{
    // A view that is already open keeps its place in the history; only a fresh opening starts
    // again at the newest message.
    if (!connection.isViewOpen())
        cursor = ranges.newest();
    connection.openView();
}

void ChatDataManager::leaveChatMessageView()
{
    if (!connection.isViewOpen())
        return;
    // The view is closed before the waiting deletions are applied, as no page has to show them any
    // more.
    connection.closeView();
    cursor = ranges.newest();
    processAllDeleteMessage();
}

vestra::RefVector<GuildMessageData> ChatDataManager::getNextMsgFromDB(int count, int64_t)
{
    using enum GuildMessageContentCaseType;
    // A negative count is treated as 0. The plan says what to read from the table and, if part of
    // the history is missing, what to ask the server for.
    const ChatRanges::PagePlan plan = ranges.planPage(cursor, std::max(count, 0));
    if (plan.ask)
        connection.askMoreMessage(*plan.ask);

    const vestra::RefVector<GuildMessageData> page = table.page(plan.read.newest, plan.read.count, plan.lowest);
    // A short page means that the rest of the range was deleted, so the next page starts from the lower edge.
    if (plan.lowest > 0 && std::ssize(page) < plan.read.count)
        cursor = std::min(cursor, plan.lowest);
    std::vector<int64_t> requests; // They may have moved on or been withdrawn since they were stored.
    for (const auto& message : page) {
        message->setSender(players.getPlayer(message->senderId));
        cursor = std::min(cursor, message->msgIdx);
        if (message->contentKind == AskEnergy || message->contentKind == RequestJoin)
            requests.push_back(message->msgIdx);
        // A kill came after the server's answer, but before the goods were stored. The next claim brings them.
        if (auto* gift = message->contentAs<TeamGiftRewardMsg>(); gift && claimedGiftIds.contains(gift->purchaseId))
            gift->claimed = 0;
    }
    if (!requests.empty())
        connection.askForCurrentState(requests);
    return page;
}

void ChatDataManager::processLastDeleteMessage()
{
    if (pendingDeletes.empty())
        return;
    // Takes the deletion noted last. The ids that pointed to the deleted rows go with it.
    forget(table.deleteByIndex(pendingDeletes.back()));
    pendingDeletes.pop_back();
}

void ChatDataManager::processAllDeleteMessage()
{
    while (!pendingDeletes.empty())
        processLastDeleteMessage();
}

// --- What the stream brings -------------------------------------------------------------------------------------------

bool ChatDataManager::processOneMessage(vestra::RefPtr<GuildMessageData> message)
{
    // A message that names no guild passes this test.
    if (!message->guildId.empty() && message->guildId != data.getSelfData()->guild_id) // it was on its way when the player left
        return false;
    if (message->operation != GuildMessageData::Add)
        connection.missedMessagesCame();
    if (message->operation == GuildMessageData::Delete) {
        pendingDeletes.push_back(message->msgIdx);
        // The index was pushed just above, so the call removes exactly this message.
        if (!connection.isViewOpen()) // no page will show it
            processLastDeleteMessage();
        return true;
    }
    if (const auto* leave = message->contentAs<LeaveGuildChat_GuildMsg>()) {
        if (leave->reason != LeaveGuildChat_GuildMsg::outOfGuild)
            return false;
        // This comes back to quitGuild() and empties this store, so the method returns before the
        // message could be stored or counted.
        data.quitCurrentGuild();
        return true;
    }

    // An update can come for any old message, so it does not count as part of the history that has arrived. If a new message
    // leaves a hole below it, paging starts again from that message, so that the hole is fetched.
    if (message->operation != GuildMessageData::Update) {
        // The comparison with newest() has to come before ranges.add(), which takes in this
        // message's own index.
        const auto* line = message->contentAs<NormalGuildMsg>();
        if (line && message->senderId == data.getSelfData()->user_id && message->msgIdx > ranges.newest())
            connection.lineReturned(line->text);
        if (ranges.add(message->msgIdx)) {
            cursor = std::max(cursor, message->msgIdx);
            connection.missedMessagesLeaveAHole();
        }
    }
    // Counts messages that store() turns down as well, since the ranges may have changed and
    // saveIfMessagesCame() must notice that.
    ++processedCount;
    const bool isAccepted = store(*message);
    if (!message->senderId.empty())
        players.ifNilGetFromServer(message->senderId);
    return isAccepted;
}

bool ChatDataManager::store(GuildMessageData& message)
{
    using enum GuildMessageContentCaseType;
    // Life requests take their own path, because an older one may have to give way or the new one
    // be refused.
    if (auto* request = message.contentAs<AskEnergyGuildMsg>())
        return storeLifeRequest(message, *request);

    if (message.contentKind == MemberChange || message.contentKind == RequestJoin)
        server().getPlayerInfoUnlessAsked(message.senderId);
    // The index of the leave notice is passed as the limit for the life requests to delete. A
    // notice without an index passes INT64_MAX, which leaves no later request out.
    if (message.contentKind == MemberChange && message.msgType == GuildMessageType::MemberLeaveMessage)
        forget(table.deleteBySender(message.senderId, AskEnergy, message.msgIdx > 0 ? message.msgIdx : INT64_MAX));
    // emplace() keeps an entry that exists, so a purchase stays tied to the index noted first.
    if (const auto* gift = message.contentAs<TeamGiftRewardMsg>())
        idToMsgIdx.emplace(gift->purchaseId, message.msgIdx);
    // Such a notice is not stored. The pages hear of it if it has content and is not a normal chat
    // line.
    if (message.msgIdx <= 0) // a notice without a place in the history
        return message.content && message.contentKind != Normal;
    return table.insertMsg2DB(message) > 0;
}

// Of the player's own requests only the newest is kept.
bool ChatDataManager::storeLifeRequest(const GuildMessageData& message, AskEnergyGuildMsg& request)
{
    if (std::ranges::find(givenRequestIds, request.requestId) != givenRequestIds.end())
        request.givenByMe = 1;
    // If the player's request 80 is stored and 95 arrives, 80 is deleted. If 80 then comes again
    // with older history, it is refused because 95 is there.
    if (request.requesterId == data.getSelfData()->user_id) {
        if (table.hasLifeRequestAfter(request.requesterId, message.msgIdx))
            return false;
        forget(table.deleteLifeRequestsBefore(request.requesterId, message.msgIdx));
    }
    // The older requests were forgotten above, so an id that they held can now be tied to the new
    // index; emplace() would not overwrite it.
    idToMsgIdx.emplace(request.requestId, message.msgIdx);
    return table.updateMsgEnergyProgress(message) > 0;
}

// --- What calls have changed ------------------------------------------------------------------------------------------

void ChatDataManager::proccessMsgByPlayers(const std::vector<std::string>& left, const std::vector<std::string>& joined)
{
    // Life requests go with the members who left, and join requests with the players who have
    // joined.
    for (const std::string& userId : left)
        forget(table.deleteBySender(userId, GuildMessageContentCaseType::AskEnergy));
    for (const std::string& userId : joined)
        forget(table.deleteBySender(userId, GuildMessageContentCaseType::RequestJoin));
}

void ChatDataManager::giveEnergyEnd(const std::string& requestId, bool remove)
{
    // The answer has come, so the coins for this life no longer need a note, whether the request
    // stays or is removed.
    forgetLifePaid(requestId);
    if (remove) {
        forget(table.deleteByFirstText(requestId));
        return;
    }
    // The id is remembered so that storeLifeRequest() can mark the request as given when it
    // arrives again. The 1001st id pushes out the oldest.
    givenRequestIds.push_back(requestId);
    if (givenRequestIds.size() > rememberedGifts)
        givenRequestIds.erase(givenRequestIds.begin());
    // extract() takes the entry out of the map, so the row is marked once. An unknown id changes
    // nothing in the table.
    if (const auto entry = idToMsgIdx.extract(requestId))
        table.markGiven(entry.mapped());
    saveData();
}

bool ChatDataManager::noteGiftClaim(const std::string& purchaseId)
{
    // insert() reports false for an id that is already in the set. The first claim returns false
    // here, and a second one before forgetGiftClaim() returns true.
    const bool isRepeated = !claimedGiftIds.insert(purchaseId).second;
    saveData();
    return isRepeated;
}

void ChatDataManager::forgetGiftClaim(const std::string& purchaseId)
{
    claimedGiftIds.erase(purchaseId);
    saveData();
}

bool ChatDataManager::noteLifePaid(const std::string& requestId)
{
    // The result is the reverse of noteGiftClaim(): true for the first note. It is saved at once,
    // so the note outlasts a kill of the game.
    const bool isNew = paidRequestIds.insert(requestId).second;
    saveData();
    return isNew;
}

void ChatDataManager::forgetLifePaid(const std::string& requestId)
{
    paidRequestIds.erase(requestId);
    saveData();
}

void ChatDataManager::cliamTeamGiftSuccess(const std::string& purchaseId)
{
    if (const auto entry = idToMsgIdx.extract(purchaseId))
        table.markClaimed(entry.mapped());
}

void ChatDataManager::quitGuild()
{
    // The connection leaves first, then the history and the notes tied to it are emptied.
    // givenRequestIds is kept.
    connection.quitGuild();
    table.deleteAll();
    ranges = {};
    cursor = processedCount = 0;
    idToMsgIdx.clear();
    claimedGiftIds.clear();
    paidRequestIds.clear();
    pendingDeletes.clear();
    saveData();
}

void ChatDataManager::forget(const ChatTable::Indexes& deleted)
{
    // An id left behind would let a later markGiven() or markClaimed() address a row that is gone.
    std::erase_if(idToMsgIdx, [&](const auto& entry) { return std::ranges::find(deleted, entry.second) != deleted.end(); });
}

}
