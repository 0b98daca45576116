/*
 * Checks the rules behind the team events on plain data: when an event's entry shows, how its
 * remaining time reads, what the game remembers about it, which chest is reached and how members
 * are ranked. The rules refer to the data they are given and do not copy it, so a test builds them
 * once and then changes the data between checks. The memory of an event is also read back from the
 * stored settings.
 */
#include "platform/engine/file/user_defaults.h"
#include "src/guild/team_battle/battle_rules.h"
#include "src/guild/team_event/member_rows.h"
#include "src/guild/team_treasure/treasure_data.h"
#include "src/guild/team_treasure/treasure_rules.h"
#include "tests/support/guild/guild_fixture.h"

namespace {

using namespace guild;

// The rules in the tests refer to these members, so they must outlive them.
class TeamEventRulesTest : public GuildTest {
protected:
    TeamBattleInfo battle;
    TeamTreasureInfo treasure;
    GuildInfoData ownGuild;
};

TEST_F(TeamEventRulesTest, theEntryShowsWhileThereIsSomethingToDo)
{
    struct Case {
        const char* name;
        int state, takesPart, qualifies, reward;
        bool isSettled, isPaused, isInGuild, showsBattle, showsTreasure;
    };
    // Battle and treasure are given the same values and differ in one case: a player who is shut
    // out and has no guild sees the battle but not the treasure.
    const Case cases[] = {
        { "none", 0, 0, 0, 0, true, false, true, false, false },
        { "running, no guild", 1, 0, 0, 0, false, false, false, true, true },
        { "shut out", 1, 0, 2, 0, false, false, true, false, false },
        { "shut out, no guild", 1, 0, 2, 0, false, false, false, true, false },
        { "ended", 2, 1, 1, 0, false, false, true, true, true },
        { "ended, no guild", 2, 1, 1, 1, false, false, false, false, false },
        { "settled with a reward", 2, 1, 1, 1, true, false, true, true, true },
        { "pause", 2, 1, 1, 0, true, true, true, true, true },
        { "pause over", 2, 1, 1, 0, true, false, true, false, false },
    };
    BattleData memory;
    battle.battleId = treasure.treasureId = 7;
    for (const Case& one : cases) {
        // Both events share a base, so one pass fills the same fields in each.
        for (TeamEventInfo* event : std::initializer_list<TeamEventInfo*> { &battle, &treasure }) {
            std::tie(event->state, event->attr2, event->attr3) = std::tie(one.state, one.takesPart, one.qualifies);
            std::tie(event->attr5, event->settled) = std::tie(one.reward, one.isSettled);
        }
        ownGuild.guild_id = one.isInGuild ? "guild" : "";
        // The last two cases differ in this value alone: 300 keeps the settled event on show, 0
        // lets it go.
        memory.setDelayStart(one.isPaused ? 300 : 0);
        EXPECT_EQ(BattleRules(battle, memory, ownGuild).showsEntry(), one.showsBattle) << one.name;
        EXPECT_EQ(TreasureRules(treasure, {}, 0, memory, ownGuild).showsEntry(), one.showsTreasure) << one.name;
    }
}

TEST_F(TeamEventRulesTest, theTimeLeftGetsCoarserWithItsLength)
{
    constexpr int64_t now = 1'000'000, hour = 3600, day = 24 * hour;
    const BattleData memory;
    const BattleRules rules(battle, memory, ownGuild);
    // Below a day the text is a clock: 189 seconds are 3 minutes and 9 seconds. Longer times read
    // in days and hours, up to 365 days. A time already past moves on in steps of 12 hours until
    // it is positive: -1 + 12 and -13 + 24 both give 11 hours.
    const std::pair<int64_t, const char*> cases[] = { { 5 * hour + 189, "05:03:09" }, { 2 * day, "2d" },
        { 2 * day + 5 * hour, "2d 5h" }, { 400 * day, "365 days" }, { -hour, "11:00:00" }, { -13 * hour, "11:00:00" } };
    for (const auto& [left, text] : cases) {
        battle.endTime = now + left;
        EXPECT_EQ(rules.getCountdownText(now), text);
    }
    // Once the event has ended, the text no longer depends on the time.
    battle.state = EventEnded;
    EXPECT_EQ(rules.getCountdownText(now), "结束");
}

TEST_F(TeamEventRulesTest, theMemoryStartsAfreshWithEachEventAndSurvivesARestart)
{
    // A record cut off in the middle must load like an empty one, without stopping the game.
    vestra::UserDefaults::getInstance()->setStringForKey("2024_4_6_BattleData_DataKey", "[1, 2");
    BattleData memory;
    EXPECT_FALSE(memory.isLevelValid(1000) || memory.isMemberCountValid(50));
    memory.updateActivityID(7);
    EXPECT_TRUE(memory.updateRequireLevel(63));
    // The required level is fixed by the first call; 40 is refused and 63 stays.
    EXPECT_FALSE(memory.updateRequireLevel(40));
    memory.setFirstOpenComplete();
    memory.setRedComplete();
    // The same event announced again must not erase what was remembered about it.
    memory.updateActivityID(7);

    // A second object stands in for the restart, as it can know these values only from what was
    // stored.
    BattleData again;
    EXPECT_TRUE(again.requireLevelID == 63 && again.isFirstOpenComplete && !again.isShowRed && !again.isToSettle);
    again.updateActivityID(8);
    EXPECT_TRUE(again.requireLevelID == -1 && !again.isFirstOpenComplete && again.isShowRed);
    // The way to a new event matters: going from 7 straight to 8 cleared isFirstOpenComplete,
    // while going from 8 to 9 by way of 0 leaves it set.
    again.updateActivityID(0);
    again.updateActivityID(9);
    EXPECT_TRUE(again.isFirstOpenComplete);
    again.clearData();
    EXPECT_EQ(again.activityID, -1);
}

TEST_F(TeamEventRulesTest, onlyTheHighestChestThatPointsReachCounts)
{
    std::vector<TT_ChestDetail> chests(3);
    for (const auto& [index, target] : { std::pair(0, 100), { 1, 300 }, { 2, 600 } })
        chests[index].requiredProgress = target;
    // The rules see later changes of progress, so this variable has to stay alive and is changed
    // directly below.
    int progress = 50;
    const TreasureData memory;
    const TreasureRules rules(treasure, chests, progress, memory, ownGuild);
    // 50 + 30 is 80, short of the first chest at 100. Later 250 + 60 is 310 and reaches the chest
    // at 300, which counts until it is claimed, even though the chest at 100 is still unclaimed.
    EXPECT_FALSE(rules.reachesNewChest(30));
    progress = 250;
    EXPECT_TRUE(rules.reachesNewChest(60));
    chests[1].chestState = TT_ChestDetail::Claimed;
    EXPECT_FALSE(rules.reachesNewChest(60));
    // Adding 250 to INT_MAX must not overflow into a negative sum; the chest at 600 is reached.
    EXPECT_TRUE(rules.reachesNewChest(INT_MAX));
    chests[0].chestState = TT_ChestDetail::ChangedGuild;
    // 250 + 400 would reach the last chest, but a single chest marked ChangedGuild rules out all
    // of them.
    EXPECT_FALSE(rules.reachesNewChest(400));
}

TEST_F(TeamEventRulesTest, ranksCountOnAcrossHeadingsButPayOnlyAboveThem)
{
    TeamEventStore& store = *data().teamBattleMgr();
    for (const auto& [id, state] : { std::pair("a", TeamJoined), { "b", TeamNotJoined }, { "c", TeamCannotJoin } }) {
        TeamMemberInfo member;
        member.user_id = id;
        member.joinState = state;
        store.addMember(member);
    }
    store.playerRankRewards = { { { { 0, 300 } } }, { { { 0, 200 } } } };
    const MemberRows members(store, "b");
    // Three members and two headings make five rows: a, heading, b, heading, c. So b is at index
    // 2, and c has rank 3 at index 4, as headings take up a row but no rank.
    ASSERT_EQ(members.rows.size(), 5U);
    EXPECT_EQ(members.ownRowIndex, 2);
    EXPECT_EQ(members.rows[4].rank, 3);
    EXPECT_EQ(members.rows[0].prize.count, 300);
    // By rank alone b would get the 200 for second place, but b stands below a heading and gets
    // nothing.
    EXPECT_EQ(members.ownPrize().count, 0);
}

}
