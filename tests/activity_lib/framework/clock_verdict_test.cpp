/*
 * Asks a ClockVerdict, at dates set by hand, whether the end of a season may be believed. A true
 * claim is refused at the first question and accepted four days later, unless the clock proved
 * wrong in between, which starts the wait anew. What is learned about the clock is shared between
 * verdicts: a question put to one of another name is enough to restart the season's wait.
 */
#include "src/activity_lib/framework/clock_verdict.h"
#include "tests/support/activity_fixture.h"

using namespace actlib;

namespace {

class ClockVerdicts : public ActivityTest {
protected:
    // The season ends with March. Answers whether the clock is believed when it shows that.
    bool isOverAt(const char* date)
    {
        setClock(date);
        return season.isBelieved(ActivityUtils::getUTC() >= localStamp("2026-04-01 00:00"));
    }

    static void askSomethingElseAt(const char* date, bool isRefuted = false)
    {
        setClock(date);
        ActivityPlatform::get().isDateRefuted = [=] { return isRefuted; };
        ClockVerdict("something else").isBelieved(false);
        ActivityPlatform::get().isDateRefuted = [] { return false; };
    }

    const ClockVerdict season { "season" };
};

TEST_F(ClockVerdicts, aDateThatProvedWrongBetweenTwoQuestionsIsNotBelieved)
{
    const struct {
        const char *name, *dateBetween;
        bool isRefuted;
    } cases[] { { "it was set back", "2026-03-18 12:00", false }, { "a time server told another", "2026-04-18 12:00", true } };
    for (const auto& [name, dateBetween, isRefuted] : cases) {
        becomeNewPlayer();
        EXPECT_FALSE(isOverAt("2026-04-17 12:00"));
        askSomethingElseAt(dateBetween, isRefuted);
        // Seven days have passed since the first question, more than enough otherwise. The wrong
        // date made the wait begin again here, so it is over on 28 April.
        EXPECT_FALSE(isOverAt("2026-04-24 12:00")) << name;
        EXPECT_TRUE(isOverAt("2026-04-28 12:00")) << name;
    }
}

TEST_F(ClockVerdicts, aClockThatIsPutRightByMinutesOrByAFlightGoesOnBeingBelieved)
{
    EXPECT_FALSE(isOverAt("2026-04-01 12:00"));
    // The clock goes back by ten minutes, then by 14 hours. Neither restarts the wait, so it still
    // counts from 1 April.
    for (const char* date : { "2026-04-01 11:50", "2026-04-03 12:00", "2026-04-02 22:00" })
        askSomethingElseAt(date);
    EXPECT_TRUE(isOverAt("2026-04-05 12:00"));
}

TEST_F(ClockVerdicts, doubtsOfAnOlderVersionBeginAfresh)
{
    Stored<int64_t>("season.shown.since").set(localStamp("2026-04-17 12:00"));
    EXPECT_FALSE(isOverAt("2026-04-24 12:00"));
    EXPECT_TRUE(isOverAt("2026-04-28 12:00"));
}

}
