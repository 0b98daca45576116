/*
 * Checks the aids for developers: the recorder of events, the debug panel that shifts the clock,
 * and the hidden log on the board. Recorded events are fetched with popRecords, and
 * RecordIDResolver turns their payload back into readable JSON with the ids that RecordIDGenerator
 * has given out. The levels run on fake scenes, where tell plays the part of a pressed button.
 */
#include "platform/engine/text/label.h"
#include "platform/engine/widget/control_button.h"
#include "src/debug/lib_debug.h"
#include "tests/marbo_game/level/scripted_level.h"

namespace z5 {
namespace {

using DeveloperTools = ScriptedLevel;

TEST_F(DeveloperTools, aUsedBoosterIsRecordedOnlyWhileRecordingIsOn)
{
    host.coins = 70;
    enter();
    z5GameRecorder& recorder = control().getRecorder();
    recorder.playPropChange(z5GameAssetType::hammer, 1, 0, 0);
    // While recording is off, the event must not even register its name among the ids.
    EXPECT_FALSE(RecordIDGenerator::getAllIDs().contains("Hammer"));

    recorder.setBatchEnable(true);
    recorder.playPropChange(z5GameAssetType::preDoubleStar, 1, 0, 0);
    boosterButton(ItemType::Clock).tell("道具使用按钮点击");
    const z5RecorderFile file = recorder.popRecords();
    // Two events came after recording was switched on, but only the clock leaves a record; the
    // change of preDoubleStar adds none.
    ASSERT_EQ(file.records.size(), 1U);
    EXPECT_EQ(RecordIDResolver(RecordIDGenerator::getAllIDs()).resolve(file.records[0]->payload).dump(),
        R"({"PropCount": 1, "PropName": "LockTime", "TotalAD": 0, "TotalCoin": 70})");
}

TEST_F(DeveloperTools, thePanelShiftsTheClockAndLeavesWithTheLevel)
{
    zaroz::LibDebug::getInstance()->setEnable(true);
    settings.isDebug = true;
    enter();
    protocol().restartGame(false);
    advance(0.1F);
    vestra::Node* layer = nodes.rootNode->getChildByName(DebugPanel::layerName);
    ASSERT_TRUE(layer);
    const auto click = [&](const std::string& title) {
        for (vestra::Node* child : layer->getChildren()) {
            auto* button = dynamic_cast<vestra::ControlButton*>(child);
            // Titles are matched by their beginning, since a button may show a changing value
            // after it.
            if (!button || !button->getCurrentTitle().starts_with(title))
                continue;
            button->setVisible(true);
            // The bounding box is in the layer's coordinates, while a tap needs world coordinates.
            tap(layer->convertToWorldSpace({ button->getBoundingBox().getMidX(), button->getBoundingBox().getMidY() }));
            button->setVisible(false); // On this small stage it would cover its neighbours.
            os::clock::shift(1);
            return advance(1);
        }
        ADD_FAILURE() << "no button " << title;
    };
    for (const char* title : { "后一天", "后一天", "+30min", "时间:+", "时间:+" })
        click(title);
    // Two days and half an hour: 2 * 86400 + 1800 = 174600. The last two clicks add nothing to
    // this shift.
    EXPECT_EQ(host.clockShift, 174600);
    EXPECT_EQ(std::ranges::count(host.log, "onDayChange"), 1);

    protocol().quitGame();
    EXPECT_FALSE(nodes.rootNode->getChildByName(DebugPanel::layerName));
}

TEST_F(DeveloperTools, theBoardsHiddenLogKeepsOnlyItsEnd)
{
    enter();
    // Far more than the log can hold: the 20 resumeGame lines alone make 220 characters with their
    // line breaks.
    for (int i = 0; i < 20; ++i) {
        protocol().pauseGame();
        protocol().resumeGame();
    }
    boosterButton(ItemType::Clock).tell("道具使用按钮点击");
    protocol().setMusicEnable(false);
    const LevelNodes anchors = control().getView().getPosNodes(nodes);
    auto* log = dynamic_cast<vestra::Label*>(anchors.board->getChildren().front()->getChildByName("debugLog"));
    ASSERT_TRUE(log && !log->isVisible());
    EXPECT_EQ(log->getString().size(), 200U);
    // The text is cut at the front, so the newest entries must be complete.
    EXPECT_TRUE(log->getString().ends_with("resumeGame\nuseBoostInGame: 3\nsetGameMusicEnable: 0"));
}

TEST_F(DeveloperTools, placesAreRecordedInTenthsOfAPoint)
{
    z5GameRecorder recorder;
    recorder.setBatchEnable(true);
    // Positions are stored as whole tenths: 1.5 becomes 15 and 20 becomes 200.
    recorder.playGoldenSheetAnim(7, 3, { 1.5F, 20 });
    const z5RecorderFile file = recorder.popRecords();
    ASSERT_EQ(file.records.size(), 1U);
    EXPECT_EQ(RecordIDResolver(RecordIDGenerator::getAllIDs()).resolve(file.records[0]->payload).dump(),
        R"({"GoldenSheetCount": 3, "TileID": 7, "WorldPosX": 15, "WorldPosY": 200})");
}

}
}
