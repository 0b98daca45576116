/*
 * Records events of two recorders against the director's frames, saves them to a file and plays
 * them back through a parser and two players. One recorder and one player lead their batch:
 * starting, saving and jumping on the leader covers the other as well. The recording has to be
 * saved before the parser can uncompress it, and that before the players start.
 */
#include "platform/engine/scene/director.h"
#include "src/debug/recorder/player_base.h"
#include "src/debug/recorder/recorder_base.h"
#include "tests/engine/temporary_folder.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Writes each record as one line, such as `Board 0 Pour{"From": 1}!`, where the mark at the end
// stands for a jump. Both players write to one list, which shows their order among each other.
struct ListingPlayer : z5PlayerBase {
    ListingPlayer(std::string name, std::vector<std::string>& played) : z5PlayerBase(std::move(name)), played(played) { }
    void playRecord(const z5Record& record, bool jump) override
    {
        played.push_back(
            getPlayerName() + " " + std::to_string(record.frame) + " " + record.type + record.payloadText + (jump ? "!" : ""));
    }
    std::vector<std::string>& played;
};

struct Recording : testing::Test {
    Recording()
    {
        shop.addBatchRecorder(&board);
        // Added twice on purpose; its records must still come only once.
        shop.addBatchRecorder(&board);
        shop.setToSaveFile(file);
        shopPlayer.addBatchPlayer(&boardPlayer);
        shopPlayer.setBatchParser(&parser);
        parser.setPlayerFile(file);
    }
    // Runs before the members are destroyed, so the director is reset while the recorders and
    // players still exist.
    ~Recording() override { vestra::Director::getInstance()->reset(); }

    static void frames(int count)
    {
        for (int i = 0; i < count; ++i)
            vestra::Director::getInstance()->runFrame(1 / 60.f, vestra::Director::FrameEnd::Visited);
    }
    // Leaves records in frames 0, 2, 2 and 5, so the timeline is 5 frames long.
    void recordSomePlay()
    {
        shop.startBatchTimeline();
        board.record("Pour", { { "From", 1 } });
        frames(2);
        board.record("Undo");
        shop.record("Buy", { { "What", "hammer" } });
        frames(3);
        shop.record("Leave");
        shop.saveToLocal();
        parser.uncompress();
    }

    TemporaryFolder folder;
    std::string file = folder.packaged() + "recording.json";
    z5RecorderBase shop { "Shop" }, board { "Board" };
    z5Parser parser;
    std::vector<std::string> played;
    ListingPlayer shopPlayer { "Shop", played }, boardPlayer { "Board", played };
};

TEST_F(Recording, theRecordsOfAllRecordersComeBackInTheOrderOfTheirFrames)
{
    shop.setBatchEnable(true);
    recordSomePlay();
    EXPECT_EQ(parser.getVersion(), 1);
    shopPlayer.startTimeline();
    frames(3);
    // Within frame 2 the leader's record comes first, although the board's "Undo" was recorded
    // before "Buy".
    EXPECT_THAT(played, ElementsAre(R"(Board 0 Pour{"From": 1})", R"(Shop 2 Buy{"What": "hammer"})", "Board 2 Undo{}"));
    EXPECT_EQ(shopPlayer.getFrameProgress(), "3/5f");
    frames(20);
    EXPECT_EQ(played.size(), 4u);
    EXPECT_TRUE(parser.isEnd());
}

TEST_F(Recording, aJumpPlaysAtOnceAndItsLastFrameAgain)
{
    shop.setBatchEnable(true);
    recordSomePlay();
    shopPlayer.startTimeline();
    shopPlayer.jumpTo(1);
    frames(1);
    // Frame 0 is played inside jumpTo and once more, as a normal record, by the next frame.
    EXPECT_THAT(played, ElementsAre(R"(Board 0 Pour{"From": 1}!)", R"(Board 0 Pour{"From": 1})"));
    // Nothing happens in frames 3 and 4, so the next frame after 2 that has a record is 5.
    EXPECT_EQ(parser.getNextFrame(2).at(0)->type, "Leave");
}

TEST_F(Recording, nothingIsWrittenWhileItIsOff)
{
    recordSomePlay();
    EXPECT_EQ(parser.getVersion(), 0);
    EXPECT_THAT(shop.popRecords().records, IsEmpty());
}

TEST_F(Recording, aDamagedTextHasNoRecords)
{
    // Empty, cut off, no object at the top, and members of the wrong type.
    for (const char* text : { "", "{", "[1]", R"({"RecordList": 3, "RecordVarToID": [1]})" }) {
        parser.setPlayerRecord(text);
        parser.uncompress();
        shopPlayer.startTimeline();
        frames(2);
        EXPECT_THAT(played, IsEmpty()) << text;
    }
}

TEST_F(Recording, aRecorderMayGoWhileItRuns)
{
    auto brief = std::make_unique<z5RecorderBase>("Brief");
    shop.addBatchRecorder(brief.get());
    shop.setBatchEnable(true);
    shop.startBatchTimeline();
    brief = nullptr;
    frames(1);
    recordSomePlay();
    // The frame that ran before does not count: starting the timeline again begins at 0, otherwise
    // this would be 6.
    EXPECT_EQ(parser.getTotolFrame(), 5);
}

}
