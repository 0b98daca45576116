/*
 * Checks what the phases remember between runs, first on bare records and then through a level. A
 * record reads a text with initByString, gives it back with dumpString, and loads its own stored
 * state with initBySelf. Creating a new record or launching again drops what was only in memory,
 * so a value that is still there must have been stored. Tests that write under a fixed key delete
 * it at the end, or the next run would start with their numbers.
 */
#include "platform/engine/file/user_defaults.h"
#include "src/marbo_game/phases/fail/fail_system.h"
#include "src/marbo_game/phases/status/status_system.h"
#include "src/marbo_game/phases/win_streak/winning_streak_control.h"
#include "tests/marbo_game/phases/phases_fixture.h"

namespace z5 {
namespace {

TEST(PhaseRecords, aMissingKeyKeepsItsValueAndAnUnreadableTextChangesNothing)
{
    Imp_data_fail record;
    // The text in failCounts is not a number, so that field keeps 0 while reliveCounts is still
    // read.
    record.initByString(R"({"reliveCounts": 2, "failCounts": "many"})");
    for (const char* text : { "", "{", "[1]", "{}" })
        record.initByString(text);
    EXPECT_EQ(record.dumpString(),
        R"({"enhanceAllCounts": 0, "failCounts": 0, "nowlevelCounts": 0, "purchaseBannerWeight": 3, "refreshAllCounts": 0, )"
        R"("reliveCounts": 2, "timeAllCounts": 0})");
}

TEST(PhaseRecords, offersOfARevivalAreCountedByKindAndKept)
{
    using enum FailSysReliveType;
    for (const auto& [type, total] : { std::pair(time, 1), { refresh, 1 }, { time, 2 }, { enhance, 1 }, { time, 3 } }) {
        // A new record in each round, so the totals 1, 2 and 3 for time can only come from
        // storage.
        Imp_data_fail record;
        record.initBySelf();
        EXPECT_EQ(record.addRelivePopCounts(type), total);
    }
    vestra::UserDefaults::getInstance()->deleteValueForKey("2025_1_7_11_45_FailModuleData");
}

TEST(PhaseRecords, theStatusStartsAfreshAndNeverBelowLevelOne)
{
    Imp_data_status record;
    for (const char* text : { "", "rubbish", R"({"levelID": 0})", R"({"levelID": -4})" }) {
        // Fills each field first, so the defaults below prove a reset. The fail record above
        // behaves differently and keeps what it had.
        record.initByString(R"({"levelID": 9, "firstPlaySucceedCount": 5, "isThisLevelFail": true, "isBoardLeftForHome": true})");
        record.initByString(text);
        EXPECT_EQ(record.dumpString(),
            R"({"firstPlaySucceedCount": 0, "isBoardLeftForHome": false, "isThisLevelFail": false, "levelID": 1})")
            << text;
    }
}

TEST(PhaseRecords, aRecordWithoutADelegateLivesUnderItsOwnKey)
{
    Imp_data_winstr().setWinstrCounts(4);
    Imp_data_winstr later;
    later.initBySelf();
    EXPECT_EQ(later.getWinStreakCounts(), 4);
    vestra::UserDefaults::getInstance()->deleteValueForKey("2025_1_7_11_15_WinstrModuleData");
}

class WinStreak : public PhasesFixture {
protected:
    // Winning alone does not lead on; startGame then begins the next level.
    void win()
    {
        protocol().succeedGame();
        protocol().startGame();
    }
};

TEST_F(WinStreak, countsFromItsOpeningLevelOnAndSurvivesARelaunch)
{
    settings.winStreakOpenLevel = 10;
    playAt(9);
    win();
    EXPECT_EQ(protocol().getWinStreakCount(), 0);
    // The wins at levels 10 to 13 add 10 seconds each up to a limit of 30, so the fourth adds
    // nothing.
    for (const int seconds : { 10, 20, 30, 30 }) {
        win();
        EXPECT_EQ(protocol().getWinStreakTime(), seconds);
    }
    launch(createPhases());
    EXPECT_EQ(protocol().getWinStreakCount(), 4);
    // The streak itself goes on to 4, while the count for the hourglass stops at 3.
    EXPECT_EQ(protocol().getWinStreakCountMaxForHourglass(), 3);
    EXPECT_EQ(system->getLevelID(), 14);
}

TEST_F(WinStreak, outlastsARestartButNotABreak)
{
    playAt(9);
    win();
    protocol().restartGame(false);
    EXPECT_EQ(protocol().getWinStreakCount(), 1);
    protocol().breakGame();
    EXPECT_EQ(protocol().getWinStreakCount(), 0);
}

using ReliveCount = PhasesFixture;

TEST_F(ReliveCount, spansOneAttemptAtALevel)
{
    playAt(12);
    protocol().addReliveCounts();
    protocol().addReliveCounts();
    protocol().restartGame(false);
    EXPECT_EQ(protocol().getReliveCounts(), 2);
    system->setLevelID(11);
    // Going back from level 12 to 11 keeps the count; moving on to 13 clears it.
    EXPECT_EQ(protocol().getReliveCounts(), 2);
    system->setLevelID(13);
    EXPECT_EQ(protocol().getReliveCounts(), 0);

    protocol().addReliveCounts();
    EXPECT_EQ(protocol().getReliveCounts(), 1);
    // A final failure ends the attempt, so the count starts again at zero even though the level
    // stays the same.
    protocol().failGame({});
    EXPECT_EQ(protocol().getReliveCounts(), 0);
}

}
}
