/*
 * Plays levels from entry to end with the moves of a known solution: winning, pausing, going home,
 * quitting, and a level that cannot be read. Buttons are pressed by sending the fake scenes their
 * messages, and advance lets the delayed steps happen. What the modules and the host are told is
 * logged in order, and most checks compare those logs. The last test looks at the saving of
 * records by itself.
 */
#include "platform/engine/file/user_defaults.h"
#include "src/audio/kiv_wise.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/play/game_controller.h"
#include "tests/marbo_game/level/scripted_level.h"

namespace z5 {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Key;

constexpr char pauseButtonFile[] = "JRQ_暂停模块_按钮_暂停.quendo";
constexpr char pauseWindowFile[] = "JRQ_暂停模块_弹窗_暂停页_删除震动按钮.quendo";

using Course = ScriptedLevel;

// The streak was 4 and the host already gets 5, so the win is added before the report. A score
// over five levels is sent at level 5, but not yet the one over ten.
TEST_F(Course, aWinReachesTheModulesInOrderAndTheHostWithTheNewStreak)
{
    host.startInfo.collectTypes = { z5GameCollectType { 2 } };
    script.winStreak = 4;
    enter(5);
    playSolution();
    advance(3);
    EXPECT_THAT(script.hooks,
        ElementsAre("fail succeed", "prefail succeed", "prequit succeed", "status succeed", "succeed succeed", "streak succeed",
            "succeed didSucceed"));
    EXPECT_EQ(host.lastOver.levelID, 5);
    EXPECT_EQ(host.lastOver.winStreakCount, 5);
    EXPECT_EQ(host.lastOver.collectedElements[StashElemType::goldSheet], 3);
    EXPECT_GT(host.lastOver.collectedElements[StashElemType::star], 1);
    EXPECT_THAT(host.lastProperties, Contains(Key("pre_5_levels_score")));
    EXPECT_THAT(host.lastProperties, testing::Not(Contains(Key("pre_10_levels_score"))));

    // Nothing that is tapped now can end the level a second time.
    fake(pauseButtonFile).tell("点击暂停按钮");
    // The level has ended, so these calls must not bring a second success or a break. The first
    // quit is the normal end, and the repeated one adds nothing.
    protocol().succeedGame();
    protocol().breakGame();
    protocol().quitGame();
    protocol().quitGame();
    EXPECT_FALSE(scenes->wasOpened(pauseWindowFile));
    EXPECT_THAT(host.log, ElementsAre("levelFinish", "onGameSucceed", "onGameQuit"));
}

// The last pour is played with no wait after it, so the pause window opens while the win is still
// on its way. Five seconds pass without a report, and after the player continues it arrives within
// 0.1 seconds.
TEST_F(Course, aWinBehindThePauseWindowWaitsForThePlayer)
{
    enter(2);
    playSolution(0, solutionLength() - 1);
    playSolution(solutionLength() - 1, SIZE_MAX, 0);
    fake(pauseButtonFile).tell("点击暂停按钮");
    advance(5);
    EXPECT_THAT(host.log, IsEmpty());
    fake(pauseWindowFile).tell("游戏继续");
    advance(0.1F);
    EXPECT_THAT(host.log, ElementsAre("levelFinish", "onGameSucceed"));
}

// Stopping two pours before the end keeps the level unfinished. On the return the stars are
// restored as they were, already tripled, and must not be multiplied again; the host hears that
// the report resumes instead of a new levelStart.
TEST_F(Course, goingHomeKeepsTheBoardAndItsStars)
{
    host.doubleCollect = { .isActive = true, .multiple = 3 };
    enter(10);
    playSolution(0, solutionLength() - 2);
    const std::string left = bottles();
    const int stars = protocol().getElemNums()[StashElemType::star];
    ASSERT_GT(stars, 0);

    script.answers["inner panel"] = taskResult::refused;
    fake(pauseButtonFile).tell("点击暂停按钮");
    fake(pauseWindowFile).tell("返回主页");
    advance(1);
    EXPECT_TRUE(host.lastOver.isBackHome);
    EXPECT_EQ(system->getLeakNodeLog(), "");

    host.log.clear();
    system->tryEnterGame();
    advance(2);
    EXPECT_THAT(host.log, ElementsAre("onGameStart", "resumeDailyReport"));
    EXPECT_THAT(script.hooks, Contains("status didStart"));
    EXPECT_EQ(bottles(), left);
    EXPECT_EQ(protocol().getElemNums()[StashElemType::star], stars);
}

// Replaying gives the level up, unlike going home: although two pours were made, the next entry
// has the untouched board.
TEST_F(Course, quittingForgetsTheBoard)
{
    enter(10);
    const std::string fresh = bottles();
    playSolution(0, 2);
    fake(pauseButtonFile).tell("点击暂停按钮");
    fake(pauseWindowFile).tell("游戏重玩");
    advance(1);
    EXPECT_FALSE(host.lastOver.isBackHome);
    enter(10);
    EXPECT_EQ(bottles(), fresh);
}

// The return value of Instance is not used; the call makes sure that the loader exists before the
// play mode names a directory without levels. The log has no levelFail, since the player did
// nothing wrong.
TEST_F(Course, aLevelThatCannotBeReadLeadsHomeWithANoticeAndWithoutALoss)
{
    launch();
    tullo::LevelsConfigLoader::Instance();
    tullo::GameConfigLoader::getInstance().onChangePlayMode(
        { .playMode = tullo::GameConfigLoader::PlayMode::BAGS, .levelConfigDirectory = "nowhere" });
    system->tryEnterGame();
    advance(2);
    EXPECT_THAT(host.log, ElementsAre("onGameStart", "levelStart", "onGameQuit"));
    EXPECT_TRUE(fake("JRQ_主游戏模块_提示_关卡无法读取.quendo").isOpen());
    EXPECT_EQ(system->getLeakNodeLog(), "");
}

// The music is switched on explicitly because the sound object is shared and may hold what an
// earlier test left.
TEST_F(Course, thePauseWindowShowsAndTurnsTheSwitches)
{
    enter();
    KivWise& sound = *KivWise::getInstance();
    sound.setBGMEnable(true);
    fake(pauseButtonFile).tell("点击暂停按钮");
    FakeScene& window = fake(pauseWindowFile);
    EXPECT_EQ(window.variable("P-音乐按钮状态"), "1");
    EXPECT_EQ(window.variable("P-震动按钮状态"), "0");
    window.tell("音乐开启");
    EXPECT_FALSE(sound.isBGMEnable()) << "either word turns the switch";
    window.tell("游戏继续");
    EXPECT_FALSE(window.isOpen());
    EXPECT_THAT(script.hooks, Contains("status resume"));
}

// The offset is the middle between the bars minus the anchor. With bars at 200 and 1400 that is
// 800 - 700 = 100, and with 1201 it is 0.5. At 1200 the top bar touches the edge of the play area,
// so there is no room and the value stays untouched.
TEST_F(Course, theBoardIsCentredBetweenTheBarsWhenItFitsThere)
{
    struct Case {
        float topBar, offset;
    };
    constexpr float untouched = -77;
    useFakeScenes();
    for (const Case& expected : { Case { 1400, 100 }, Case { 1201, 0.5F }, Case { 1200, untouched } }) {
        // The anchors are hung in when the screen initialises, so this has to be registered before
        // the launch.
        scenes->onRun(z5GameLayout::getKivFileName(), "游戏页面进入初始化", [&](FakeScene& screen) {
            for (const auto& [name, y] : std::map<std::string, float> { { "底部栏上边沿", 200 }, { "游戏区域定位点", 700 },
                     { "游戏区域上边沿", 1200 }, { "顶部栏下边沿", expected.topBar } }) {
                vestra::Node* anchor = vestra::Node::create();
                anchor->setPositionY(y);
                screen.getRootNode()->addChild(anchor);
                screen.tell("设置程序节点", name, anchor);
            }
        });
        auto& config = tullo::GameConfigLoader::getInstance();
        config.boardItemsNodeDeltaY = untouched;
        LevelFixture::launch(script.makePhases());
        // The config is shared, so the value is read and set back to 0 in one step, even when the
        // check fails.
        EXPECT_EQ(std::exchange(config.boardItemsNodeDeltaY, 0), expected.offset);
    }
}

// The text starts as "unread" to tell a record that was given an empty string from one that was
// not read at all. The counter is mutable because dumpString is const.
struct CountingRecord : SavedRecord {
    std::string dumpString() const override { return "save " + std::to_string(++saves); }
    void initByString(const std::string& given) override { text = given; }
    mutable int saves = 0;
    std::string text = "unread";
};

// The centre is given a pointer, so the record is declared first and outlives it. Two requests
// within 0.05 seconds end in one save, while the event for the background saves without any time
// passing, as "save 2" shows.
TEST_F(Course, manyRequestsMakeOneSaveAndTheBackgroundOneAtOnce)
{
    CountingRecord record;
    z5GameDataCenter centre;
    centre.setStatusDat(&record);
    centre.readData();
    EXPECT_EQ(record.text, "");
    centre.saveDataDelay(0.05F);
    centre.saveDataDelay(0.05F);
    advance(1);
    EXPECT_EQ(record.saves, 1);
    director->getEventDispatcher()->dispatchCustomEvent("appEnterBackground");
    EXPECT_EQ(vestra::UserDefaults::getInstance()->getStringForKey("quob_velt_data_center_in_game_20241206"),
        R"({"status_data": "save 2"})");
}

}
}
