/*
 * Checks the chains of windows that stand before a level starts, restarts, is lost or is left. A
 * chain asks its windows one after another; an answer lets it go on, ends it, or turns it to
 * another outcome, and the host hears of the outcome only when the chain is through. The script
 * gives the answers and notes what was asked, so a test compares two lists, both in order.
 */
#include "tests/marbo_game/level/scripted_level.h"

namespace z5 {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// What the player answers, what they were asked then, and what the host has heard.
struct ChainCase {
    // A window without an entry here lets the chain go on, so an empty map walks through all of
    // them.
    std::map<std::string, std::string> answers;
    Lines asked, heard;
};

const Lines started { "onGameStart", "levelStart" };
const Lines replayed { "onGameStart", "levelReplay", "levelStart" };
const Lines leftForHome { "showInterAD 1", "onGameQuit" };

class Chains : public ScriptedLevel {
protected:
    // Each case enters a level anew, so that the outcome of one cannot reach the next. The answers
    // are set only after enter, which keeps them away from the level's own start. The second of
    // waiting lets transitions end before the host's log is compared, and the last check makes
    // sure that no chain leaves the revive flag set.
    void check(const std::vector<ChainCase>& cases, const std::function<void()>& begin)
    {
        for (const ChainCase& expected : cases) {
            SCOPED_TRACE(testing::PrintToString(expected.answers));
            script.isRestart = true;
            enter();
            script.answers = expected.answers;
            script.asked.clear();
            begin();
            advance(1);
            EXPECT_EQ(script.asked, expected.asked);
            EXPECT_EQ(host.log, expected.heard);
            EXPECT_FALSE(system->isRunGameReliveTasks());
        }
    }

    // Calls the fail chain directly, so no board has to be played into a dead end. The options are
    // overwritten because they decide which offers the chain makes.
    void reachDeadEnd(int reviveOptions)
    {
        z5GameOverParams over = protocol().makeOverParams(z5GameOverType::noMove);
        over.reviveOptions = reviveOptions;
        notify().onBeforeFailTasks(over);
    }
};

// A refusal stops the chain on the spot: later windows are not asked, and the host hears nothing.
TEST_F(Chains, fromTheHomePageALevelStartsUnlessItIsRefused)
{
    check({ { {}, { "outer life", "outer panel" }, started }, { { { "outer life", taskResult::refused } }, { "outer life" }, {} },
              { { { "outer panel", taskResult::refused } }, { "outer life", "outer panel" }, {} } },
        [this] { system->tryEnterGame(); });
}

// Level 3 is the last one without windows, and neither the start nor the way home may ask
// anything.
TEST_F(Chains, theFirstThreeLevelsHaveNoWindowsBeforeThem)
{
    script.level = 3;
    launch();
    system->tryEnterGame();
    advance(1);
    notify().onBackHome();
    advance(1);
    EXPECT_THAT(script.asked, IsEmpty());
    EXPECT_THAT(
        host.log, ElementsAre("onGameStart", "levelStart", "pauseDailyReport", "onGameBreak", "showInterAD 1", "onGameQuit"));
}

TEST_F(Chains, aRefusedRestartLeadsHome)
{
    check({ { {}, { "inner life", "inner panel" }, replayed },
              { { { "inner life", taskResult::refused } }, { "inner life" }, leftForHome },
              { { { "inner panel", taskResult::refused } }, { "inner life", "inner panel" }, leftForHome } },
        [this] { notify().onBeforeStartTasksInner(true, true); });
}

// Here a refusal only cuts the questions short: without a life the panel is skipped, but the level
// still starts.
TEST_F(Chains, afterAWinTheNextLevelStartsWhateverThePlayerAnswers)
{
    check({ { {}, { "inner life", "inner panel" }, started },
              { { { "inner life", taskResult::refused } }, { "inner life" }, started },
              { { { "inner panel", taskResult::refused } }, { "inner life", "inner panel" }, started } },
        [this] { notify().onAfterSucceedButBeforeStartTasksInner(); });
}

// Each case answers one window further along. Retained ends the chain with the level running and
// the host unaware, try again replays it, and only when no offer is taken does the host hear the
// quit.
TEST_F(Chains, quittingGoesThroughEveryOfferToStay)
{
    const Lines all { "keep life", "keep streak", "try again", "keep activity" };
    check({ { { { "keep life", taskResult::retained } }, { "keep life" }, {} },
              { { { "keep streak", taskResult::retained } }, { "keep life", "keep streak" }, {} },
              { { { "try again", taskResult::tryAgain } }, { "keep life", "keep streak", "try again" }, replayed },
              { { { "keep activity", taskResult::retained } }, all, {} },
              { {}, all, { "levelQuit", "onGameBreak", "showInterAD 1", "onGameQuit" } } },
        [this] { notify().onBeforeQuitTasks(); });
}

// The old level is reported as quit and broken off before the new start, so the host never sees
// two levels open at once.
TEST_F(Chains, withAnOpenWinStreakQuittingOffersTheStartPanel)
{
    enter();
    script.isWinStreakOpen = true;
    notify().onBeforeQuitTasks();
    EXPECT_EQ(script.asked.back(), "inner panel");
    EXPECT_THAT(host.log, ElementsAre("levelQuit", "onGameBreak", "onGameStart", "levelReplay", "levelStart"));
}

// With no revive options the last chance is not offered; the other two windows are.
TEST_F(Chains, aDeadEndIsLostOnlyWhenEveryOfferIsRefused)
{
    const Lines lost { "levelFail", "onGameFail", "showInterAD 1", "onGameQuit" };
    check({ { { { "revive", taskResult::revivedByCoins } }, { "revive" }, {} },
              { { { "revive", taskResult::revivedByVideo } }, { "revive" }, {} },
              { { { "last chance", taskResult::revivedAfterAll } }, { "revive", "last chance" }, {} },
              { { { "try again", taskResult::tryAgain } }, { "revive", "last chance", "try again" }, replayed },
              { {}, { "revive", "last chance", "try again" }, lost } },
        [this] { reachDeadEnd(z5GameOverParams::canAddBottle); });
    check({ { {}, { "revive", "try again" }, lost } }, [this] { reachDeadEnd(0); });
}

// The script holds the chain at the window, so the flag can be read while the question is open. It
// must fall once the answer is in, and the board must resume.
TEST_F(Chains, theReviveFlagStandsWhileThePlayerIsAsked)
{
    enter();
    script.waitsAt = "revive";
    reachDeadEnd(1);
    EXPECT_TRUE(system->isRunGameReliveTasks());
    script.waiting.finishCurrentTask(taskResult::revivedByCoins);
    EXPECT_FALSE(system->isRunGameReliveTasks());
    EXPECT_THAT(script.hooks, Contains("status resume"));
}

// The second tap begins a new chain, and the script's waiting task is replaced, which is why the
// first is kept in a variable. Finishing the first must start nothing. The extra loading call
// comes while the transition is under way and must not start the level a second time.
TEST_F(Chains, aDoubleTapStartsOneLevel)
{
    launch();
    script.waitsAt = "outer panel";
    system->tryEnterGame();
    const TaskPtr first = script.waiting;
    system->tryEnterGame();
    first.finishCurrentTask("");
    advance(1);
    EXPECT_THAT(host.log, IsEmpty());

    script.waiting.finishCurrentTask("");
    advance(0.1F);
    protocol().loadingBeforeStartGame(false, false);
    advance(2);
    EXPECT_EQ(host.log, started);
    EXPECT_FALSE(fake("JRQ_游戏加载模块_过渡动画.quendo").isOpen());
}

// The two pauses catch the first transition at different moments. The one for the quit must stay
// open when the earlier one finishes, and both events must reach the host in order.
TEST_F(Chains, aTransitionMayBeginWhileTheLastOneLeaves)
{
    for (float pause : { 0.45F, 0.7F }) {
        SCOPED_TRACE(pause);
        enter();
        protocol().loadingBeforeStartGame(false, false);
        advance(pause);
        protocol().loadingBeforeQuitGame(false);
        advance(0.25F);
        EXPECT_TRUE(fake("JRQ_游戏加载模块_过渡动画.quendo").isOpen());
        advance(1);
        EXPECT_THAT(host.log, ElementsAre("onGameStart", "levelStart", "showInterAD 1", "onGameQuit"));
        EXPECT_EQ(nodes.rootNode->getChildrenCount(), 1U) << "only the level's screen";
    }
}

}
}
