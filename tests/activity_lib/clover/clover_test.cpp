/*
 * Checks the clover track, on which leaves won in levels fill one step after another and each full
 * step earns a reward. launch() writes a small configuration and starts the system on a fake host;
 * win() reports a level, and collect() lets the track show and pay what is new. The tests then
 * press buttons, let time pass and look at the pages, the rewards given and those still owed. A
 * second launch() replaces host and system but not the saved progress, so it stands for a restart
 * of the game.
 */
#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/clover/clover_system.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

using namespace actlib;
using json11::Json;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// The topmost callback is recorded in the same list as the host's other events, so a test can ask
// which came last.
struct CloverHost : FakeActivityHost, CloverTreasureDelegate {
    void onTopBarDisplayed(const ScriptScene&) override { events.emplace_back("displayed"); }
};

class CloverTrack : public ActivityTest {
protected:
    // Three steps of 5, 10 and 20 leaves; the last is a box.
    void launch(const char* embedded = "0", const std::string& box = "coin:100,life:30m")
    {
        // Each step carries the box's content, but only the step whose reward is "box" is meant to
        // open it.
        const auto step = [&box](const char* target, const char* reward, const char* count) {
            return Json::object { { "task", "leaf" }, { "cnt", target }, { "reward", reward }, { "reward_style", reward },
                { "reward_cnt", count }, { "reward_content", box } };
        };
        std::string error;
        // The game's own configuration is the base, so that only the keys that matter here need to
        // be written. Json values can't be changed in place; the objects are copied, changed and
        // put back.
        Json::object conf
            = Json::parse(vestra::FileUtils::getInstance()->getStringFromFile("cloverTreasure.json"), error).object_items();
        Json::object global = conf["global"].object_items();
        global["res2collect"] = "leaf";
        global["embeded"] = embedded;
        conf["global"] = global;
        conf["steps"] = Json::object { { "total", "3" }, { "step_1", step("5", "coin", "20") },
            { "step_2", step("10", "锤子", "1") }, { "step_3", step("20", "box", "1") } };

        // The old system is let go before the new one is created, as in a real restart.
        track = nullptr;
        host = vestra::makeRef<CloverHost>();
        track = CloverTreasureSystem::create(writeFile("clover.json", Json(conf).dump()));
        // The delegate must be there before init(), which may already pay rewards left from an
        // earlier week.
        track->setDelegate(host);
        track->init(true);
    }

    void win(int leaves) { track->levelFinished(50, true, false, { { "leaf", leaves } }); }
    void collect()
    {
        // Counting the calls shows both that the callback comes and that it comes only once.
        track->updateForCollect([this] { collects++; });
    }
    // The step counts from 1. The progress is in leaves, not in percent: 2 of 20 leaves give 2.
    std::pair<int, int> place() const { return { track->getCurrectStepIdx(), track->getPercentInCurStep() }; }

    vestra::RefPtr<CloverHost> host;
    vestra::RefPtr<CloverTreasureSystem> track;
    int collects = 0;
};

TEST_F(CloverTrack, tokensCarryOverIntoTheNextSteps)
{
    // 17 leaves fill the steps of 5 and 10 and leave 2 in the third. 99 are more than the 35 of
    // the whole track, so the last step stays at its 20 and the track is over.
    const struct {
        int leaves, step, progress;
        bool isRunning;
    } cases[] { { 0, 1, 0, true }, { 4, 1, 4, true }, { 5, 2, 0, true }, { 17, 3, 2, true }, { 99, 3, 20, false } };
    for (const auto& expected : cases) {
        becomeNewPlayer();
        launch();
        // A lost level brings nothing; its 7 leaves would otherwise have filled the first step.
        track->levelFinished(50, false, false, { { "leaf", 7 } });
        win(expected.leaves);
        EXPECT_EQ(place(), std::pair(expected.step, expected.progress)) << expected.leaves;
        EXPECT_EQ(track->participated(), expected.isRunning) << expected.leaves;
    }
}

TEST_F(CloverTrack, aLevelKnowsWhetherItUnlocksAReward)
{
    launch();
    // The first step needs 5 leaves: 5 fill it and give 1, 3 would fill it only if doubled and
    // give 2, and 2 fall short even then and give 0.
    EXPECT_EQ(track->hasRewardUnlock(0, 5), 1);
    EXPECT_EQ(track->hasRewardUnlock(0, 3), 2);
    EXPECT_EQ(track->hasRewardUnlock(0, 2), 0);
    win(15);
    EXPECT_EQ(track->hasRewardUnlock(0, 99), 0) << "the last step never does";
}

TEST_F(CloverTrack, theBarFillsStepByStepAndOnePageHasAllRewards)
{
    launch();
    win(17);
    collect();
    EXPECT_TRUE(shows("5/5"));
    EXPECT_TRUE(shows("10/10"));
    // One press takes the rewards of both steps; only then does the bar go on to the third step.
    press("reward_take");
    pass(4);
    EXPECT_TRUE(shows("2/20"));
    EXPECT_THAT(host->given, ElementsAre("coin:20", "锤子:1"));
    EXPECT_EQ(collects, 1);
}

TEST_F(CloverTrack, rewardsArePaidOnceWheneverTheGameIsKilled)
{
    // The game is killed at twelve moments, from 0 to 5.5 seconds after collecting began. Steps of
    // 0.5 are exact in binary, so no rounding error builds up.
    for (float seconds = 0; seconds < 6; seconds += 0.5F) {
        becomeNewPlayer();
        launch();
        win(99);
        collect();
        pass(seconds);
        // Without its pages the killed run can't go on paying beside the new one.
        host->pages->removeAllChildren();
        launch();
        RewardPairs paid = owed::takeAll();
        win(99); // The track is complete, and must not pay its last step again.
        collect();
        pass(3);
        // Both runs are added up, so a reward paid twice would show as an extra entry.
        std::ranges::copy(owed::takeAll(), std::back_inserter(paid));
        using Reward = RewardPairs::value_type;
        // The 120 coins are 20 from the first step and 100 from the box.
        EXPECT_THAT(paid, UnorderedElementsAre(Reward("coin", "120"), Reward("锤子", "1"), Reward("life", "30m"))) << seconds;
        host->pages->removeAllChildren();
    }
}

TEST_F(CloverTrack, moreThanEightKindsOfRewardsTakeASecondPage)
{
    // Eight kinds in the box and the rewards of the first two steps make ten: eight on the first
    // page, two on the second.
    launch("0", "魔棒:1,时间冻结:1,刷新:1,锤子4消:1,时间增加:1,星星翻倍:1,life:5m,1星卡包:1");
    win(35);
    collect();
    pass(5);
    press("reward_take");
    EXPECT_EQ(host->given.size(), 8U);
    pass(5);
    press("reward_take");
    pass(4);
    EXPECT_EQ(host->given.size(), 10U);
    EXPECT_EQ(collects, 1);
    EXPECT_THAT(owed::takeAll(), IsEmpty());
}

TEST_F(CloverTrack, aNewWeekPaysWhatWasLeftAndBeginsAtTheFirstStep)
{
    launch();
    // The first step is full but never collected, so its reward is still open when the week ends.
    // The 2 leaves left over are not carried into the new week.
    win(7);
    setClock("2026-03-09 08:01");
    track->init(true);
    EXPECT_THAT(host->given, ElementsAre("coin:20"));
    EXPECT_TRUE(track->participated());
    EXPECT_TRUE(shows("0/5"));
}

TEST_F(CloverTrack, theDetailPageExplainsRewardsAndStartsALevel)
{
    launch();
    // 5 of the 6 leaves finish the first step, which leaves 1 of 10 in the second.
    win(6);
    press("点击");
    EXPECT_TRUE(shows("1/10"));
    EXPECT_TRUE(shows("step_done"));
    press("奖励按钮");
    pass(1);
    press("play");
    EXPECT_TRUE(closes("四叶草_详情"));
    EXPECT_EQ(host->events.back(), "playMetaGame");
}

TEST_F(CloverTrack, theDetailPageAsksForNothingMoreAtTheEnd)
{
    launch();
    press("点击");
    EXPECT_TRUE(shows("clover_text"));
    press("关闭");
    pass(1);
    // 5 + 10 + 20 = 35 leaves complete the track exactly.
    win(35);
    press("点击");
    EXPECT_TRUE(shows("clover_done"));
}

TEST_F(CloverTrack, anEmbeddedTrackStaysInactiveAndPaysNothing)
{
    launch("1");
    EXPECT_FALSE(track->isActive());
    track->addEntryInto(host->slot);
    EXPECT_EQ(host->events.back(), "displayed");
    // The 7 leaves finish a step and leave 2 in the next. The bar moves and the callback comes,
    // yet no reward is owed.
    track->resCollected(7, [this] { collects++; });
    EXPECT_TRUE(shows("2/10"));
    pass(1);
    EXPECT_EQ(collects, 1);
    EXPECT_THAT(owed::takeAll(), IsEmpty());
    track->removeEntry();
    EXPECT_EQ(host->slot->getChildrenCount(), 0U);
}

}
