/*
 * Drives a sample activity through its cycles, rounds and cooldowns by setting the clock,
 * initialising the system and reading the saved user data. A launch replaces system and host but
 * keeps what is saved, so a test can come back as the same player; becomeNewPlayer begins another
 * one. Many tests set the date ahead and back again, with isDateConfirmed saying whether the date
 * is vouched for. The others check the day windows, the calendar, the bots and the texts for
 * durations.
 */
#include "src/activity_lib/framework/day_window.h"
#include "tests/activity_lib/support/sample_activity.h"
#include "tests/support/activity_fixture.h"
#include "tests/support/log_lines.h"

#include <gmock/gmock.h>

using namespace actlib;

namespace {

// A POSIX zone rule, in which the sign is reversed: CET-1 is one hour ahead of UTC. Summer time
// runs from the last Sunday of March to the last Sunday of October.
constexpr const char* berlin = "CET-1CEST,M3.5.0,M10.5.0/3";

class ActivityRounds : public ActivityTest {
protected:
    // The old system is let go before its host is replaced, so two systems never work on the same
    // saved data.
    void launch(json11::Json::object global)
    {
        system = nullptr;
        host = vestra::makeRef<FakeActivityHost>();
        system = sample::System::create(writeFile("sample.json", sample::configuration(std::move(global))));
        system->setDelegate(host);
    }

    // The state follows the clock only through init, so setting the time alone would answer for
    // the previous visit. Some tests call this just for the visit and ignore the answer.
    bool isActiveAt(const std::string& time)
    {
        setClock(time);
        system->init(true);
        return system->isActive();
    }

    void win(int tokens = 1) { system->levelFinished(50, true, false, { { "leaf", tokens } }); }
    ALBaseUserData& saved() { return *system->runtime->userData; }

    vestra::RefPtr<FakeActivityHost> host;
    vestra::RefPtr<sample::System> system;
};

// A window belongs to the day on which it opened at eight: Saturday 07:59:59 is still Friday,
// 86399 seconds in. Adjoining days named one by one stay separate windows, so Sunday 10:00 gives
// 7200, while "weekend" counts through from Friday 08:00 and gives 40 hours, 144000, at midnight
// before Sunday. No value means that the moment lies outside; a negative one, that the start is
// still to come.
TEST_F(ActivityRounds, dayWindowsTurnAtEightInEveryZone)
{
    const std::tuple<const char*, const char*, std::optional<int>> cases[] {
        { "", "2026-03-04 12:00", 0 },
        { "Fri", "2026-03-06 07:59:59", {} },
        { "Fri", "2026-03-07 07:59:59", 86399 },
        { "Fri,Sat,Sun", "2026-03-08 10:00", 7200 },
        { "Fri,Sat,Sun", "2026-03-08 07:00", 82800 },
        { "Sun", "2026-03-09 07:00", 82800 },
        { "weekly", "2026-03-09 07:00", -3600 },
        { "weekend", "2026-03-08 00:00", 144000 },
        { "weekend", "2026-03-09 01:00", 86400 - 460800 + 3600 },
        { "weekend", "2026-03-09 08:00", {} },
        { "workday", "2026-03-09 07:00", {} },
        { "workday", "2026-03-06 07:00", 4 * 86400 - 3600 },
        { "Remainder-7-0", "2026-03-10 07:00", 0 },
        { "Remainder-7-0", "2026-03-10 08:00", {} },
        { "Remainder-0-0,monthly,fri", "2026-03-06 12:00", {} },
    };
    for (const char* zone : { "UTC0", "NZST-12", "HST10", berlin }) {
        useZone(zone);
        for (const auto& [limit, time, offset] : cases)
            EXPECT_EQ(secondsIntoDayWindow(limit, localStamp(time)), offset) << limit << " at " << time << " in " << zone;
    }
}

TEST_F(ActivityRounds, theCalendarAndTheClockKnowSummerTimeAndTheEndsOfMonths)
{
    useZone(berlin);
    const Stamp shortDay = localStamp("2026-03-29 01:00");
    EXPECT_EQ(calendar::midnight(shortDay, 1) - calendar::midnight(shortDay), 23 * secondsPerHour);
    EXPECT_EQ(calendar::startOfMonth(localStamp("2026-12-31 23:59"), 1), localStamp("2027-01-01 00:00"));
    EXPECT_EQ(calendar::startOfMonth(localStamp("2026-01-31 12:00"), 1), localStamp("2026-02-01 00:00"));
    // Half-hour steps from 01:30 to 04:00 make seven rounds of the loop instead of five, because
    // the hour from two to three comes twice that night.
    setClock("2026-10-25 01:30");
    for (Stamp expected = ActivityUtils::getUTC(); expected < localStamp("2026-10-25 04:00"); expected += 1800, skip(1800))
        EXPECT_EQ(ActivityUtils::getUTC(), expected);
}

// The cycle counts from eight o'clock and not from the first visit at noon. Both cooldowns must be
// exceeded: a round ended at 14:00 blocks the next one up to and including 14:30:00, and the cycle
// that is over at 08:00 blocks until 10:00.
TEST_F(ActivityRounds, roundsAndCyclesFollowTheirCoolDowns)
{
    launch({ { "timeLimit", "weekly" }, { "cooldownRound", "30m" }, { "cooldownCycle", "2h" }, { "roundsInCycle", "2" } });
    host->level = 10;
    EXPECT_FALSE(isActiveAt("2026-03-04 12:00"));
    host->level = 11;
    EXPECT_TRUE(isActiveAt("2026-03-04 12:00"));
    EXPECT_EQ(saved().getTSCycleStarted(), localStamp("2026-03-04 08:00"));
    win();
    EXPECT_TRUE(isActiveAt("2026-03-04 14:00")) << "a round runs until it is ended";
    system->endRound();
    EXPECT_FALSE(isActiveAt("2026-03-04 14:30"));
    EXPECT_TRUE(isActiveAt("2026-03-04 14:30:01"));
    win();
    skip(60);
    system->endRound();
    EXPECT_FALSE(isActiveAt("2026-03-05 00:00")) << "its two rounds are used up";
    EXPECT_FALSE(isActiveAt("2026-03-05 09:59")) << "the cycle cools down";
    EXPECT_TRUE(isActiveAt("2026-03-05 10:00:01"));
    EXPECT_EQ(saved().getTSCycleStarted(), localStamp("2026-03-05 08:00"));
    EXPECT_EQ(saved().getCntRounds(), 0);
}

TEST_F(ActivityRounds, aRoundEndsAlsoWhenTheClockWasSetBack)
{
    launch({});
    isActiveAt("2026-03-04 12:00");
    win();
    // Three days before the round began it still runs, and ending it there must count as finished
    // although the end lies before the start.
    EXPECT_TRUE(isActiveAt("2026-03-01 12:00"));
    system->endRound();
    EXPECT_TRUE(system->hasFinished());
    EXPECT_FALSE(isActiveAt("2026-03-02 12:00"));
    EXPECT_TRUE(isActiveAt("2026-03-04 12:01"));
}

// The four kinds of timetables: one a week, one a day, some days that the host names, and a month.
const json11::Json::object timetables[] {
    { { "timeLimit", "weekly" }, { "durationCycle", "7d" }, { "durationRound", "7d" }, { "roundResetTime", "0" } },
    { { "timeLimit", "workday" }, { "needUserStart", "1" }, { "roundsInCycle", "3" }, { "cooldownRound", "30m" } },
    { { "durationCycle", "3d" }, { "durationRound", "3d" }, { "roundsInCycle", "1" } },
    { { "durationCycle", "32d" }, { "durationRound", "32d" } },
};

// Each timetable is tried with three wrong dates, with the round left open or ended there. Once
// the true date is confirmed, the activity must be back in the cycle it had before.
TEST_F(ActivityRounds, aLaunchWithTheDateAheadDoesNotKeepThemAway)
{
    for (const json11::Json::object& rules : timetables) {
        for (const char* ahead : { "2026-06-20 12:00", "2027-03-04 12:00", "2030-01-01 00:00" }) {
            for (const bool endsThere : { false, true }) {
                SCOPED_TRACE(json11::Json(rules).dump() + " at " + ahead);
                isDateConfirmed = false;
                becomeNewPlayer();
                launch(rules);
                isActiveAt("2026-03-04 12:00");
                const Stamp start = saved().getTSCycleStarted();
                isActiveAt(ahead);
                if (endsThere)
                    system->endRound();

                isDateConfirmed = true;
                EXPECT_TRUE(isActiveAt("2026-03-04 12:01"));
                // The return is one minute after the first visit, so a cycle that is counted from
                // the visit itself may start up to 60 seconds later.
                EXPECT_NEAR(static_cast<double>(saved().getTSCycleStarted() - start), 0, 60);
            }
        }
    }
}

TEST_F(ActivityRounds, aRoundThatBeganWithTheDateAheadGoesOnWithItsTokens)
{
    for (const json11::Json::object& rules : timetables) {
        // Nothing here starts a round by hand, so this timetable would have none to collect tokens
        // in.
        if (rules.contains("needUserStart"))
            continue;
        becomeNewPlayer();
        launch(rules);
        isActiveAt("2027-03-04 12:00");
        win(3);
        isDateConfirmed = true;
        EXPECT_TRUE(isActiveAt("2026-03-03 12:00"));
        win(2);
        EXPECT_EQ(saved().getCntResourcesGot(), 5) << json11::Json(rules).dump();
        // The next timetable has to meet the year 2027 unconfirmed again.
        isDateConfirmed = false;
    }
}

// Without a confirmation the end in 2027 can't simply be dismissed. The wait is counted from the
// first visit with the right date instead: four days are too few, seven days and a minute are
// enough.
TEST_F(ActivityRounds, aPhoneThatIsNeverOnlineGetsThemBackSomeDaysAfterAWrongDate)
{
    launch({ { "durationCycle", "3d" }, { "durationRound", "3d" }, { "roundsInCycle", "1" } });
    isActiveAt("2027-03-04 12:00");
    win();
    system->endRound();
    EXPECT_FALSE(isActiveAt("2026-03-04 12:00"));
    EXPECT_FALSE(isActiveAt("2026-03-08 12:00")) << "from now on it is as if that round had just ended";
    EXPECT_TRUE(isActiveAt("2026-03-11 12:01"));
}

TEST_F(ActivityRounds, botsOfARoundThatBeganWithTheDateAheadDoNotFinishAtOnce)
{
    launch({ { "playersCnt", "5" }, { "resStrategy", "byMins:5" } });
    Stamp networkTime = localStamp("2026-03-04 12:00"); // It was right all the time.
    // Captured by reference, so that adding to the variable below moves the network time without
    // installing the function again.
    ActivityPlatform::get().networkTime = [&] { return networkTime; };
    isActiveAt("2027-03-04 12:00");
    win();
    isDateConfirmed = true;
    // The device's clock falls back by nearly a year while only 50 seconds have really passed, too
    // few for a bot to have scored.
    networkTime += 50;
    isActiveAt("2026-03-04 12:00:50");
    system->runtime->syncBotsWithNetworkTime();
    EXPECT_THAT(system->runtime->bots->getBotsData(), testing::Each(testing::Field(&ALBotData::score, 0)));
}

// With one round in a cycle of three days, a round counted for 15 March would block the next day
// as well. Ended on a day that the host refuses, it must leave the cycle of 16 March free.
TEST_F(ActivityRounds, aRoundThatBeganWithTheDateAheadDoesNotTakeThePlaceOfTheNext)
{
    launch({ { "durationCycle", "3d" }, { "durationRound", "3d" }, { "roundsInCycle", "1" } });
    isActiveAt("2027-03-15 21:00");
    win();
    isDateConfirmed = true;
    host->allowsCycle = false; // It is not one of its days.
    isActiveAt("2026-03-15 21:00");
    system->endRound();
    host->allowsCycle = true;
    EXPECT_TRUE(isActiveAt("2026-03-16 12:00"));
}

// Whether the date is confirmed must make no difference to players whose clock is right, or wrong by some hours.
TEST_F(ActivityRounds, aConfirmedDateChangesNothingForHonestPlayers)
{
    // Index 0 holds on even days of the life and index 1 on odd ones. The flyer changes between
    // zones 26 hours apart while the instant stays true; the last two keep their zone and shift
    // the clock itself by 14 hours.
    const struct {
        const char *name, *zones[2];
        int hoursAhead[2];
    } players[] {
        { "at home, over the change to summer time", { berlin, berlin }, {} },
        { "flying daily", { "LINT-14", "AOE12" }, {} },
        { "setting the clock by hand", { "UTC0", "UTC0" }, { 14, 0 } },
        { "setting it back", { "UTC0", "UTC0" }, { 0, -14 } },
    };
    // This gives 168 visits. Five hours don't divide a day, so the visits reach every hour of it
    // within five days; 35 days outlast the longest cycle, 32 days, and include the change to
    // summer time on 29 March.
    constexpr int days = 35, hoursBetweenVisits = 5;
    const Stamp begin = localStamp("2026-03-04 12:00");
    // Lives through all visits as a new player and returns five saved numbers for each. Two lives
    // that differ only in the confirmation must give equal lists.
    const auto live = [&](const auto& player, const json11::Json::object& rules, bool confirmed) {
        isDateConfirmed = confirmed;
        becomeNewPlayer();
        launch(rules);
        std::vector<Stamp> life;
        for (int hour = 0; hour < 24 * days; hour += hoursBetweenVisits) {
            const bool isOddDay = hour / 24 % 2 == 1;
            useZone(player.zones[isOddDay]);
            // Frozen by the instant and not by a local time, because otherwise each change of zone
            // would move the clock too.
            os::clock::freeze(static_cast<double>(begin + (hour + player.hoursAhead[isOddDay]) * secondsPerHour));
            system->init(true);
            // Does what a player would do by hand: ends a round that has timed out, or starts one
            // where the timetable waits for the user.
            if (system->runtime->roundIsValid() && system->runtime->isRoundTimeout())
                system->endRound();
            else if (system->isActive() && !system->runtime->isRoundRunning())
                system->runtime->startANewRound();
            win();
            life.insert(life.end(),
                { saved().getTSCycleStarted(), saved().getTSCycleEnded(), saved().getTSActivated(), saved().getTSEndedLastTime(),
                    saved().getCntResourcesGot() });
        }
        return life;
    };
    for (const auto& player : players) {
        for (const json11::Json::object& rules : timetables)
            EXPECT_EQ(live(player, rules, true), live(player, rules, false)) << player.name << json11::Json(rules).dump();
    }
}

// The round lasts 20 seconds. The win at 25 seconds still counts, the one at 31 is past the ten
// seconds of grace, so 3 + 4 = 7 tokens remain.
TEST_F(ActivityRounds, tokensCountUntilTenSecondsAfterTheRoundWhichTimesOutOnce)
{
    launch({ { "durationRound", "20" } });
    isActiveAt("2026-03-04 12:00");
    win(3);
    pass(25);
    win(4);
    skip(6);
    win(5);
    EXPECT_EQ(saved().getCntResourcesGot(), 7);
    EXPECT_EQ(static_cast<sample::Runtime&>(*system->runtime).timeouts, 1);
    EXPECT_TRUE(system->runtime->detailPageWanted);
}

TEST_F(ActivityRounds, theLastPageWaitsWhileATimeServerTellsAnotherDate)
{
    launch({ { "durationRound", "1h" } });
    isActiveAt("2026-03-04 12:00");
    win();
    // The refuted visit comes first: it must leave the timeout pending, so that the second visit
    // at the same time can still ask for the page.
    for (const bool isRefuted : { true, false }) {
        ActivityPlatform::get().isDateRefuted = [=] { return isRefuted; };
        isActiveAt("2026-03-04 14:00");
        EXPECT_NE(system->runtime->detailPageWanted, isRefuted);
    }
}

TEST_F(ActivityRounds, aRefusedEntryOrCycleKeepsItInactive)
{
    launch({ { "durationCycle", "0" } });
    host->allowsCycle = false;
    EXPECT_FALSE(isActiveAt("2026-03-04 12:00"));
    // The cycle is allowed before the entry is refused, so that each refusal is seen to be enough
    // by itself.
    host->allowsCycle = true;
    host->hasRoomForEntry = false;
    EXPECT_FALSE(isActiveAt("2026-03-04 12:00"));
    EXPECT_FALSE(system->runtime->entry);
}

TEST_F(ActivityRounds, botsOfAnyNumberComeBackTheSameAndStayWithinTheRound)
{
    for (const auto& [players, length] : { std::pair(3, "1h"), { 4, "2d" }, { 50, "2h" }, { 400, "1h" } }) {
        becomeNewPlayer();
        const json11::Json::object rules { { "playersCnt", std::to_string(players) }, { "resStrategy", "byMins:5" },
            { "durationRound", length } };
        launch(rules);
        isActiveAt("2026-03-04 12:00");
        win();
        skip(1800);
        system->runtime->syncBotsWithNetworkTime();
        const std::vector<ALBotData> bots = system->runtime->bots->getBotsData();
        // The player takes one of the places, and 155 is the most bots there are: 400 players give
        // 155, not 399.
        EXPECT_EQ(std::ssize(bots), std::min(players - 1, 155));
        for (const ALBotData& bot : bots) {
            EXPECT_TRUE(bot.track.empty() || bot.track.back().first <= system->runtime->conf->getDurOfRound());
            EXPECT_EQ(bot.score % 3, 0);
        }
        // A second launch on the same saved data must bring back equal bots, tracks and scores
        // included.
        launch(rules);
        system->init(true);
        EXPECT_EQ(system->runtime->bots->getBotsData(), bots);
        // The integer divisions give 11111 for 3 players, 6250 for 4, 40 for 50 and 0 for 400, so
        // the last case also covers a second argument of zero. Three bots must arrive even then,
        // or both when there are only two.
        system->runtime->bots->initBots4SpaceLike(players, 100'000 / players / players, 1);
        EXPECT_GE(std::ranges::count(system->runtime->bots->getBotsData(), true, &ALBotData::reached), std::min(players - 1, 3));
    }
}

TEST_F(ActivityRounds, aDamagedConfigurationGivesNoSystemAndOneLine)
{
    const LogLines lines;
    EXPECT_FALSE(sample::System::create(writeFile("damaged.json", "{\"global\": ")));
    EXPECT_THAT(lines, testing::Contains(testing::HasSubstr("missing or damaged")).Times(1));
}

TEST(ActivityTimes, areWrittenAndRead)
{
    // 90061 seconds are 1d 1h 1m 1s, of which two units are shown by default. The flags decide
    // whether zero units stay, as in "0h 0m 59s", or go, as in "1d".
    EXPECT_EQ(ActivityUtils::formatTimeAsString(90061), "1d 1h");
    EXPECT_EQ(ActivityUtils::formatTimeAsString(86400, 2, false, true), "1d");
    EXPECT_EQ(ActivityUtils::formatTimeAsString(59, 3, true, false), "0h 0m 59s");
    EXPECT_EQ(ActivityUtils::formatTimeAsString(45, 0, false, false), "45s");
    EXPECT_EQ(ActivityUtils::parseDuration("5d"), 432000);
    // Only a single number with its unit is understood; a combined duration gives 0, not 9000.
    EXPECT_EQ(ActivityUtils::parseDuration("2h30m"), 0);
}

}
