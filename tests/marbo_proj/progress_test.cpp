// What the player has won stays won, and a recording brings it back.
#include "src/guild/data/data_manager.h"
#include "src/marbo_proj/game/proj_player.h"
#include "src/marbo_proj/game/proj_recorder.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/services/build_switches.h"
#include "tests/marbo_proj/support/played_project.h"

#include <filesystem>

using namespace z5;

namespace {

struct Progress : PlayedProject {
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }

    // What a kill in this frame would leave.
    static int storedCoins()
    {
        std::string error;
        const auto document = json11::Json::parse(stored().getStringForKey("quob_velt_data_center_20241127"), error);
        return json11::Json::parse(document["coin_data"].string_value(), error)["coin"].int_value();
    }
};

// Group 90 goes on to the next level; group 56 goes home, where the coins fly to their bar.
struct Win : Progress, testing::WithParamInterface<int> { };
INSTANTIATE_TEST_SUITE_P(Groups, Win, testing::Values(56, 90), testing::PrintToStringParamName());

TEST_P(Win, itsCoinsAreStoredOnceFromTheFrameInWhichTheyAreTaken)
{
    joinGroup(GetParam());
    launch(3);
    goOnTo(3);
    const int before = coins();
    int won = 0;
    // Adds up all settlements, so a second one for the same win would raise the expectation and
    // show in the comparison with the launch or the store.
    const auto settled = EventBus::getInstance()->connect<GamePlayEvent::SucceedModuleSettled>(
        [&](auto& event) { won += event.playData.settleCoins; });
    solve();
    // The store is read before each step. A payment that reached it a frame after the event, or
    // before it, would fail here with the number of the frame.
    for (int frame = 0; frame < 12 * 60; ++frame) {
        ASSERT_EQ(storedCoins(), before + won) << "in frame " << frame;
        if (!pressIfThere({ "完成" }))
            player.wait(0);
    }
    EXPECT_GT(won, 0);
    kill();
    launch();
    player.wait(1);
    // The launch must not pay again for a win that was stored as taken.
    EXPECT_EQ(coins(), before + won);
    EXPECT_EQ(feature<IGamePlayFeature>().getMaxLevelID(), 4);
}

TEST_F(Progress, theRankingsGetTheLevelThatTheWinHasReached)
{
    launch(3);
    goOnTo(3);
    int reported = 0;
    // The level is read inside the event and not after it: it must already be 4 when the
    // settlement is announced, or the rankings would be told 3.
    const auto settled = EventBus::getInstance()->connect<GamePlayEvent::SucceedModuleSettled>(
        [&](auto&) { reported = guild::DataManager::getInstance()->getSelfLocalData()->level; });
    solve();
    goOnTo(4);
    EXPECT_EQ(reported, 4);
}

TEST_F(Progress, aLevelIsReportedFromItsStartToItsEnd)
{
    // Created before the launch, so it also hears what is reported during the start.
    RecordedStatistics statistics;
    launch(3);
    goOnTo(3);
    solve();
    goOnTo(4);
    // Other lines may stand between these, and their order is not checked.
    EXPECT_THAT(statistics.lines,
        testing::IsSupersetOf({ "counter 15 = 1", "group 90 starts 3", "group 90 ends 3 as 1", "counter 15 = 2" }));
}

TEST_F(Progress, aReplayRestoresCoinsSpendAndBoosters)
{
    // The process number keeps test runs side by side from writing the same file.
    const std::string file = testing::TempDir() + "recording-" + std::to_string(getpid()) + ".json";
    _recorderProj = true;
    launch(3);
    z5ProjRecorderTool::getInstance()->setToSaveFile(file);
    // Gives the recording a start that differs from a new player's, so the replay has something to
    // restore even before the purchase.
    grant({ z5GameAssetType::magicWand, 4 });
    goOnTo(3);
    const RecordedAssets atStart = RecordedAssets::current();
    z5PurchaseTool::getInstance()->startPurchase({ "hobbenklaud.9" }, [](auto&) {
        grant({ z5GameAssetType::coin, 120 });
        grant({ z5GameAssetType::hammer, 7 });
    });
    const RecordedAssets bought = RecordedAssets::current();
    ASSERT_EQ(bought.totalDollar, 9);
    // Puts the purchase and the assets after it into the recording; the replay is measured against
    // these same assets.
    z5ProjRecorderTool::getInstance()->playStoreChange("hobbenklaud.9", 0, bought);
    solve();
    goOnTo(4);

    // The second half starts without any belongings, so whatever matches later has come from the
    // recording.
    becomeNewPlayer();
    _playerProj = true;
    launch(3);
    goOnTo(3);
    z5Parser parser;
    parser.setPlayerFile(file);
    parser.uncompress();
    // The file goes before the replay starts, so the parser must hold all it needs once
    // uncompress() has returned.
    std::filesystem::remove(file);
    // The cast to a reference throws if the feature is of another class, so _playerProj has to be
    // set before launch().
    auto& replay = dynamic_cast<z5ProjPlayer&>(feature<IGamePlayFeature>());
    replay.setBatchParser(&parser);
    replay.startTimeline();
    player.wait(0);
    EXPECT_EQ(RecordedAssets::current(), atStart);
    // The purchase lies somewhere on the timeline, so the comparison waits for its whole length
    // and one second more.
    player.wait(parser.getTotolTime() + 1);
    EXPECT_EQ(RecordedAssets::current(), bought);
}

}
