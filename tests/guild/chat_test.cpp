/*
 * Runs the client's guild chat against a test server and compares what reaches the pages with what
 * ends up in the SQLite table chat_message. The Chat fixture joins a guild and gathers the
 * messages of the read event in arrived, while pass() moves time on so that requests and answers
 * can be worked off. Several tests call restart() between writing and reading, so that what they
 * find afterwards must come from storage or from the server. The ChatRanges tests at the end need
 * no server: they feed index ranges in by hand and check which parts of the history still count as
 * holes.
 */
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/records/sqlite_helper.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "tests/support/guild/guild_fixture.h"

#include <gmock/gmock.h>
#include <random>

namespace {

using namespace guild;
using testing::ElementsAre;
using Range = ChatRanges::Range;
using Window = ChatRanges::Window;

class Chat : public GuildTest {
protected:
    void SetUp() override
    {
        // The base comes first because the calls below already use the server it provides. Pausing
        // the made-up players keeps them out of exact counts such as the 96 messages and five
        // senders expected further down.
        GuildTest::SetUp();
        guildServer().pauseMadeUpPlayers(true);
        joinGuild();
        listenTo<GuildMessageStatusData>(
            kEventFor_readMessages, [this](const auto& result) { arrived.push_back(result.message); });
    }

    static ChatDataManager& chat() { return *data().chatMgr(); }

    void openView()
    {
        chat().joinGuildChat();
        pass(0.6F);
    }

    // As a list does that is scrolled to its top.
    void pageBack(int pages)
    {
        for (; pages > 0; --pages) {
            chat().getNextMsgFromDB(50);
            pass(0.1F);
        }
    }

    // Picks the plain texts of one sender in the order of their arrival. contentAs() gives null
    // for a message of another kind, so notices and life requests are skipped. Nothing is sorted
    // or made unique here, which is why a repeated or misplaced line shows up in the comparisons.
    Lines arrivedTexts(const std::string& sender) const
    {
        Lines texts;
        for (const auto& message : arrived) {
            if (const auto* normal = message->contentAs<NormalGuildMsg>(); normal && message->senderId == sender)
                texts.push_back(normal->text);
        }
        return texts;
    }

    // Counts rows, since the query yields a 1 for each match; the condition "1" therefore counts
    // the whole table. The condition goes into the SQL as it stands, so callers must put quotes
    // around text values themselves.
    static int stored(const std::string& condition)
    {
        return SQLiteHelper::getInstance()->getDataCount("SELECT 1 FROM chat_message WHERE " + condition);
    }

    // The content kind has to be set before contentAs() is dereferenced, because the pointer
    // depends on the kind. Each index gets its own requestId, so two requests of one sender differ
    // in more than their position.
    static vestra::RefPtr<GuildMessageData> lifeRequest(int64_t index, const std::string& sender)
    {
        const auto message = vestra::makeRef<GuildMessageData>();
        message->msgIdx = index;
        message->senderId = sender;
        message->setContentKind(GuildMessageContentCaseType::AskEnergy);
        message->contentAs<AskEnergyGuildMsg>()->requesterId = sender;
        message->contentAs<AskEnergyGuildMsg>()->requestId = "request " + std::to_string(index);
        return message;
    }

    vestra::RefVector<GuildMessageData> arrived;
};

TEST_F(Chat, textsSentInOneFrameGoOutOnceAndInOrder)
{
    const Results& sent = listenTo(kEventFor_sendChatMessage);
    // This text is written before the view has joined the chat, so it has to be kept until the
    // stream is open and must still go out ahead of the other two.
    chat().sendChatMessage("before the join");
    openView();
    chat().sendChatMessage("two");
    chat().sendChatMessage("three");
    pass(4);
    EXPECT_THAT(arrivedTexts(userId()), ElementsAre("before the join", "two", "three"));
    EXPECT_EQ(sent.size(), 3U);
}

// Client and server run freely here, so a cut can fall anywhere within a write or an answer.
TEST_F(Chat, everyTextIsShownOnceAndInOrderThoughTheStreamIsCut)
{
    stopWaitingForAnswers();
    const Results& joins = listenTo(kEventForJoinGuildChat);
    // The fixed seed does not make two runs alike: the wait below draws a number on each poll
    // until a join is reported, so the count of draws depends on timing.
    std::mt19937 chance(7);
    Lines mine, others;
    chat().joinGuildChat();
    for (size_t cuts = 0; cuts < 300; ++cuts) {
        const size_t joinsBefore = joins.size();
        for (int frames = static_cast<int>(chance() % 40); frames > 0; --frames) {
            pass(0.05F);
            std::this_thread::sleep_for(std::chrono::microseconds(chance() % 200));
        }
        if (chance() % 3 == 0)
            chat().sendChatMessage(mine.emplace_back("mine " + std::to_string(cuts)));
        if (chance() % 2 == 0)
            guildServer().say("Otto", others.emplace_back("other " + std::to_string(cuts)));
        // Cuts the streams again and again, with a chance of one in four per poll, until another
        // join result arrives. A result that already came during the frames above ends the wait
        // without a cut.
        ASSERT_TRUE(passUntil([&] {
            if (joins.size() == joinsBefore && chance() % 4 == 0)
                guildServer().cutChatStreams();
            return joins.size() > joinsBefore;
        }));
        if (!joins.back().isSuccess) { // the store has given up, and the player comes back
            chat().leaveChatMessageView();
            chat().joinGuildChat();
        }
    }
    chat().sendChatMessage(mine.emplace_back("mine last"));
    // The last text serves as a marker: own texts have to appear in order, so once it is shown the
    // earlier ones must be there too, and the lists can be compared.
    ASSERT_TRUE(passUntil([&] { return std::ranges::count(arrivedTexts(userId()), "mine last") > 0; }));
    // About one round in three adds a text, roughly 100 in 300 rounds. The bound makes sure that
    // the comparison below is not made between nearly empty lists.
    EXPECT_GT(mine.size(), 30U);
    EXPECT_EQ(arrivedTexts(userId()), mine);
    // Otto's list starts with a line that this test did not send, so it is put in front before the
    // comparison.
    others.insert(others.begin(), "Keep one bottle empty, it helps a lot.");
    EXPECT_EQ(arrivedTexts("Otto"), others);
}

// Takes all that it is given, and answers only when the test does.
struct SilentStream : ChatStream {
    bool joinGuildChat() override { return true; }
    bool sendJoinGuildChatRequest() override { return true; }
    bool sendChatMessage(const std::string& text) override { return written.push_back(text), true; }
    bool askMoreMessage(int64_t, int) override { return true; }
    bool updateEnergyChatMessage(const std::vector<int64_t>&) override { return true; }
    bool leaveGuildChat() override { return true; }
    std::string chatGuildId() const override { return "guild"; }
    void __joinGuildChatEnd(bool) override { }
    void __sendChatMessageEnd(bool) override { }

    std::vector<std::string> written;
};

// Plays both sides of a ChatConnection by hand: "one" and "two" are written, the stream breaks,
// and "three" is added after the reconnect. If "one" comes back among the missed messages, "two"
// and "three" are written again. If "two" comes back, only "three" is, because lines go out in
// order and "two" settles "one" as well. If neither does, all three are written.
TEST_F(Chat, aLineThatABreakSwallowedIsSentAgainUnlessTheMissedMessagesHoldIt)
{
    const struct {
        const char* missed;
        Lines sentAgain;
    } cases[] = { { "", { "one", "two", "three" } }, { "one", { "two", "three" } }, { "two", { "three" } } };
    for (const auto& [missed, sentAgain] : cases) {
        SilentStream stream;
        ChatRanges ranges;
        ChatConnection connection([&]() -> ChatStream& { return stream; }, ranges);
        const auto connect = [&] {
            connection.joinGuildChatEnd(true);
            pass(0.1F);
            connection.sendMessageEnd(true);
        };
        // Each step gives the connection time for one write and then reports that write as ended.
        // Calling it with more steps than there are lines does no harm and would reveal a line
        // written twice.
        const auto letItWrite = [&](int writes) {
            for (; writes > 0; --writes) {
                pass(1.1F);
                connection.sendMessageEnd(true);
            }
        };
        connection.openView();
        connect();
        for (const char* line : { "one", "two" })
            connection.sendChatMessage(line);
        letItWrite(2);
        // The exchange also empties the list, so the later checks see only what is written after
        // the break.
        ASSERT_THAT(std::exchange(stream.written, {}), ElementsAre("one", "two"));

        connection.leaveGuildChatEnd(true);
        pass(0.1F);
        connect();
        connection.sendChatMessage("three");
        letItWrite(3);
        EXPECT_TRUE(stream.written.empty()) << "The missed messages may still come.";
        if (*missed)
            connection.lineReturned(missed);
        // Until this call the connection must hold everything back, even the new line "three",
        // because it cannot know yet which of the earlier lines got through.
        connection.missedMessagesCame();
        letItWrite(4);
        EXPECT_EQ(stream.written, sentAgain);
    }
}

TEST_F(Chat, aLineWrittenWithoutAGuildIsNotPostedInTheNextOne)
{
    openView();
    centre().quitCurrentGuild();
    pass();
    const Results& sent = listenTo(kEventFor_sendChatMessage);
    chat().sendChatMessage("Farewell");
    // No time passes between the call and this check, so the refusal has to be reported within
    // sendChatMessage() itself.
    ASSERT_EQ(sent.size(), 1U);
    EXPECT_FALSE(sent[0].isSuccess);
    chat().leaveChatMessageView();
    joinGuild("tidy-potions");
    openView();
    chat().sendChatMessage("Hello");
    pass(4);
    EXPECT_THAT(arrivedTexts(userId()), ElementsAre("Hello"));
}

TEST_F(Chat, linesLongerThanTheInputFieldAreRefusedAndThoseThatComeAreCut)
{
    openView();
    // One character over the limit; a text of exactly 1000 is accepted in the test with the
    // hostile texts.
    chat().sendChatMessage(std::string(1001, 'a'));
    guildServer().say("Otto", "\u200F" + std::string(92'000, 'b'));
    pass(2);
    EXPECT_THAT(arrivedTexts(userId()), ElementsAre());
    // size() counts bytes, and the mark U+200F in front takes three of them in UTF-8, so the cut
    // has to be made by bytes for the result to be exactly 1000.
    EXPECT_EQ(arrivedTexts("Otto").back().size(), 1000U);
}

TEST_F(Chat, aHoleInTheHistoryIsFetchedByPagingBack)
{
    openView();
    restart();
    for (int i = 0; i < 330; ++i)
        guildServer().say("Otto", "missed");
    openView();
    // Joining brings only the newest 100 of the 330, which leaves a hole of 230 between them and
    // the history stored before the restart. Twenty pages of 50 are more than enough to fill it.
    EXPECT_EQ(stored("pps1 = 'missed'"), 100);
    pageBack(20);
    EXPECT_EQ(stored("pps1 = 'missed'"), 330);
}

TEST_F(Chat, deletedMessagesAboveAHoleDoNotCarryThePagingAcrossIt)
{
    openView();
    restart();
    for (int i = 0; i < 330; ++i)
        guildServer().say("Otto", "missed");
    openView();
    // The newest 100 messages are stored, so the last index minus 99 is the lowest of them. With a
    // last index of 430 that is 331, and the rows 331 to 340 are deleted, right at the upper edge
    // of the hole.
    const std::string lowestAboveTheHole = std::to_string(chat().getLastMsgIdx() - 99);
    SQLiteHelper::getInstance()->deleteData(
        "DELETE FROM chat_message WHERE msg_idx - " + lowestAboveTheHole + " BETWEEN 0 AND 9");
    chat().leaveChatMessageView();
    openView();
    pageBack(20);
    // The ten deleted rows may or may not be fetched again, so 330 - 10 = 320 is the least that
    // must be there. Fewer would mean that paging took the gap in the rows for known history and
    // jumped the hole.
    EXPECT_GE(stored("pps1 = 'missed'"), 320);
}

TEST_F(Chat, pagesSkipNoMessageOfTheSameSecond)
{
    for (int i = 0; i < 90; ++i)
        guildServer().say("Otto", "burst");
    openView();
    chat().leaveChatMessageView();
    guildServer().say("Otto", "while the view is closed");
    pass();
    openView();

    std::vector<int64_t> indexes;
    for (int page = 0; page < 3; ++page) {
        for (const auto& message : chat().getNextMsgFromDB(40))
            indexes.push_back(message->msgIdx);
    }
    // unique() drops only neighbours that are equal, as when one page ends with the message that
    // starts the next. A repeat anywhere else stays in the list and breaks the descending order
    // checked below.
    indexes.erase(std::unique(indexes.begin(), indexes.end()), indexes.end());
    ASSERT_EQ(indexes.size(), 96U);
    EXPECT_TRUE(std::ranges::is_sorted(indexes, std::greater()));
    EXPECT_EQ(std::ranges::count(takeMethods(), "GetPlayerInfo"), 5) << "one call for each sender";
}

TEST_F(Chat, aStreamThatBrokeWhileTheViewWasClosedIsOpenedAgain)
{
    openView();
    chat().leaveChatMessageView();
    guildServer().cutChatStreams();
    pass(2);
    guildServer().say("Pixel", "anybody there?");
    openView();
    EXPECT_EQ(arrivedTexts("Pixel").back(), "anybody there?");
}

TEST_F(Chat, withoutAServerThePagesHearOfTheFailureOnce)
{
    const Results& joins = listenTo(kEventForJoinGuildChat);
    guildServer().stop();
    chat().joinGuildChat();
    ASSERT_TRUE(passUntil([&] { return !joins.empty(); })); // The refusal takes real time.
    // Leaves the client plenty of time for further attempts; none of them may report a second
    // failure.
    pass(40);
    ASSERT_EQ(joins.size(), 1U);
    EXPECT_FALSE(joins[0].isSuccess);
}

TEST_F(Chat, hostileTextsAndNamesAreOnlyData)
{
    const std::string name = "x'); DROP TABLE players;--";
    const Lines texts
        = { "'); DROP TABLE chat_message; --", "\" OR 1=1; %s %n ?1 \\", "مرحبا 🦊", std::string(1000, '\'') };
    signUp(20, name);
    openView();
    for (const std::string& text : texts)
        chat().sendChatMessage(text);
    pass(6);
    restart();

    const auto page = chat().getNextMsgFromDB(4);
    ASSERT_EQ(page.size(), 4U);
    // Pages run from the newest message to the oldest, so the text sent last is page[0] and the
    // first one is page[3].
    for (size_t i = 0; i < texts.size(); ++i)
        EXPECT_EQ(page[3 - i]->contentAs<NormalGuildMsg>()->text, texts[i]);
    EXPECT_EQ(page[0]->sender->nickname, name);
}

TEST_F(Chat, aDamagedDatabaseIsSetAsideAndTheHistoryFetchedAgain)
{
    openView();
    const int before = stored("1");
    // Without any rows the comparison at the end would hold even if nothing had been fetched
    // again.
    ASSERT_GT(before, 0);
    restart();
    TemporaryFolder::write(folder.writable() + "game_database.db", std::string(5000, 'x'));
    openView();
    EXPECT_TRUE(std::filesystem::exists(folder.writable() + "game_database.db.damaged"));
    EXPECT_EQ(stored("1"), before);
}

TEST_F(Chat, aMemberWhoseGuildFileIsLostStaysAMember)
{
    const auto ownGuildId = [] { return DataManager::getInstance()->guildMgr()->getGuildServerData()->guild_id; };
    const std::string joined = ownGuildId();
    ASSERT_NE(joined, "");
    DataManager::getInstance()->switchGuild(joined);
    restart();
    // remove() returns false for a missing file, so this also proves that the file had been
    // written. The guild id must then be recovered from somewhere else.
    ASSERT_TRUE(std::filesystem::remove(folder.writable() + "guild_guild_data_manager_20240513.json"));
    EXPECT_EQ(ownGuildId(), joined);
}

TEST_F(Chat, anOlderOwnLifeRequestLeavesTheNewerAlone)
{
    EXPECT_TRUE(chat().processOneMessage(lifeRequest(20, userId())));
    // A player has one open request at most: 10 is older than the stored 20 and is turned down,
    // while 30 takes the place of 20 and leaves a single row.
    EXPECT_FALSE(chat().processOneMessage(lifeRequest(10, userId())));
    EXPECT_EQ(stored("msg_idx = 20"), 1);
    EXPECT_TRUE(chat().processOneMessage(lifeRequest(30, userId())));
    EXPECT_EQ(stored("type = 8"), 1);
}

TEST_F(Chat, aNoticeThatSomebodyHasLeftDeletesOnlyEarlierRequests)
{
    for (const int index : { 10, 30 })
        chat().processOneMessage(lifeRequest(index, "Otto"));
    const auto notice = vestra::makeRef<GuildMessageData>();
    notice->senderId = "Otto";
    notice->msgType = GuildMessageType::MemberLeaveMessage;
    notice->setContentKind(GuildMessageContentCaseType::MemberChange);
    notice->msgIdx = 20;
    chat().processOneMessage(notice);
    EXPECT_TRUE(stored("msg_idx = 10") == 0 && stored("msg_idx = 30") == 1);
    // An index of zero sets no limit: the same notice now removes the request at 30 too, which it
    // spared while its index was 20.
    notice->msgIdx = 0;
    chat().processOneMessage(notice);
    EXPECT_EQ(stored("type = 8"), 0);
}

TEST_F(Chat, aLookAtAnotherGuildKeepsTheLifeRequests)
{
    centre().getMyGuildMembers();
    pass();
    chat().processOneMessage(lifeRequest(10, "Otto"));
    centre().getGuildMembers("cork-club", false);
    pass();
    // Shows that the member list really holds the other guild by now; otherwise the surviving
    // request would prove nothing.
    EXPECT_EQ(data().playersMgr()->guildMemberIds.front(), "Amelie");
    EXPECT_EQ(stored("type = 8"), 1);
}

TEST_F(Chat, aSwitchLeavesNothingOfTheOldGuild)
{
    openView();
    guildServer().say("Otto", "on its way");
    centre().switchGuild("tidy-potions");
    pass(2);
    EXPECT_EQ(stored("sender_id = 'Otto'"), 0);
    EXPECT_EQ(stored("sender_id = 'Saffron'"), 1);
}

// The player hears of it only from the own profile, or, with an earlier version, not at all.
TEST_F(Chat, whoWasRemovedWhileTheChatWasClosedFindsTheNextGuildsChatAlive)
{
    // The second round goes back the other way, which is why guild and leader are swapped at its
    // end. The removal is carried out on the server after the restart, so the client learns of it
    // in round one by loading its profile, and in round two its record merely loses the guild id.
    std::string guildId = "pour-decisions", leader = "Maple", next = "tidy-potions", nextLeader = "Saffron";
    for (const bool hasRecordLostItsGuild : { false, true }) {
        openView();
        guildServer().say(leader, "Good night");
        pass();
        restart();
        kiv_service::RemoveMemberRequest removal;
        removal.set_user_id(leader);
        removal.set_guild_id(guildId);
        removal.set_target_user_id(userId());
        guildServer().perform("RemoveMember", removal.SerializeAsString());
        if (hasRecordLostItsGuild)
            data().getSelfData()->guild_id.clear();
        else
            centre().getPlayerInfo(userId());
        pass();

        joinGuild(next);
        openView();
        chat().sendChatMessage("Hello");
        pass(2);
        EXPECT_THAT(arrivedTexts(userId()), ElementsAre("Hello"));
        EXPECT_EQ(stored("sender_id = '" + leader + "'"), 0);
        // Without this the "Hello" of the first round would still be in the list and the second
        // check would find two.
        arrived.clear();
        std::swap(guildId, next);
        std::swap(leader, nextLeader);
    }
}

// A page is its newest index and a count going down. From 320, 50 messages reach to 271: 320 to
// 300 are stored, 21 in all, and the request covers 300 to 271, so the edge 300 is asked for once
// more. From 250, 60 reach to 191: 250 to 201 are requested and 200 to 191 are read.
TEST(ChatRanges, aPageReadsWhatIsThereAndAsksForTheRest)
{
    ChatRanges ranges;
    ranges.cover({ 300, 400 });
    ranges.cover({ 100, 200 });
    const struct {
        Window page, read;
        std::optional<Window> ask;
    } cases[] = {
        { { 400, 50 }, { 400, 50 }, {} },
        { { 320, 50 }, { 320, 21 }, Window { 300, 30 } },
        { { 300, 50 }, { 300, 1 }, Window { 300, 50 } },
        { { 250, 40 }, { 200, 0 }, Window { 250, 40 } },
        { { 250, 60 }, { 200, 10 }, Window { 250, 50 } },
    };
    for (const auto& [page, read, ask] : cases) {
        const ChatRanges::PagePlan plan = ranges.planPage(page.newest, page.count);
        EXPECT_TRUE(plan.read == read && plan.ask == ask) << page.newest << ", " << page.count;
    }
}

TEST(ChatRanges, pagingGetsAcrossSeveralPagesOfDeletedMessages)
{
    ChatRanges ranges;
    ranges.cover({ 300, 310 });
    for (int page = 0; page < 6 && ranges.all().front().low > 100; ++page) {
        // value() throws if the plan asks for nothing, so the hole must stay open until it is
        // crossed. A request for 50 from 300 ends at 251 and brings back only 300 itself; 100
        // comes into reach once a request starting at 300 counts at least 201, so requests have to
        // stretch further from page to page.
        const Window asked = ranges.planPage(300, 50).ask.value();
        ranges.expect(asked);
        for (const int kept : { 100, 300 }) {
            if (kept > asked.newest - asked.count)
                ranges.add(kept);
        }
    }
    EXPECT_THAT(ranges.all(), ElementsAre(Range { 100, 310 }));
}

TEST(ChatRanges, pagingGetsPastAnEdgeWhoseMessageWasDeleted)
{
    ChatRanges ranges;
    ranges.cover({ 1, 260 });
    ranges.cover({ 300, 310 });
    for (int page = 0; page < 2; ++page) {
        ranges.expect(ranges.planPage(300, 50).ask.value());
        // The answers stop at 294, and 300 is missing from them, so the upper range never sees its
        // own edge again. The two ranges must still grow together within two pages.
        for (int index = 251; index < 295; ++index)
            ranges.add(index);
    }
    EXPECT_THAT(ranges.all(), ElementsAre(Range { 1, 310 }));
}

TEST(ChatRanges, onlyARunBridgesUnusedIndexes)
{
    ChatRanges ranges;
    ranges.cover({ 1, 10 });
    for (const int index : { 203, 200, 205 })
        ranges.add(index);
    // The three adds before this call form one run, so 200 to 205 becomes one range although 201,
    // 202 and 204 never came. The next run joins 60 to 100 in the same way; 5 already lies in 1 to
    // 10 and does not close the hole from 11 to 59.
    ranges.expect({ 100, 50 });
    for (const int index : { 60, 100, 5 })
        ranges.add(index);
    EXPECT_THAT(ranges.all(), ElementsAre(Range { 1, 10 }, Range { 60, 100 }, Range { 200, 205 }));
}

}
