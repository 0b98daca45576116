/*
 * Checks the digging game: the rules of the board, the drawing of gem positions, the reading of
 * level files and the save. The fixture saves into a folder of its own and holds a module, which
 * stores pickaxes and progress, and a board that works on it. relaunch() drops both and makes a
 * new module, so whatever a test finds afterwards has been read back from storage. The later tests
 * damage that storage, or set it up as a kill at a bad moment would leave it, and check which
 * state comes back.
 */
#include "platform/base/file.h"
#include "platform/engine/file/file_utils.h"
#include "platform/store/batch.h"
#include "src/activity_lib/dig/dig_system.h"
#include "src/activity_lib/temple/temple_conf.h"
#include "tests/support/activity_fixture.h"
#include "tests/support/log_lines.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <random>
#include <ranges>
#include <unistd.h>

using namespace actlib;

namespace {

class DigGame : public ActivityTest {
protected:
    // The folder must exist and be set as the writable path before relaunch() makes the first
    // module, which reads its save from there.
    DigGame()
    {
        std::filesystem::create_directories(folder);
        vestra::FileUtils::getInstance()->setPlatformWritablePath(folder);
        relaunch();
    }

    ~DigGame() override
    {
        vestra::FileUtils::getInstance()->setPlatformWritablePath({});
        std::filesystem::remove_all(folder);
    }

    // Bricks lie on all grids, and each letter is a gem.
    static DigLevel levelOf(const std::vector<std::string>& rows)
    {
        DigLevel level { static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), {} };
        std::map<char, std::vector<DigGrid>> gems;
        // Grids are visited row by row, and the map sorts the letters, so the same rows give the
        // same items in the same order. The letter itself becomes the gem's id.
        for (int row = 0; row < level.height; row++) {
            for (int column = 0; column < level.width; column++) {
                level.items.push_back({ DigItemType::brick, 2, { { column, row } } });
                if (rows[row][column] != '.')
                    gems[rows[row][column]].push_back({ column, row });
            }
        }
        for (const auto& [letter, grids] : gems)
            level.items.push_back({ DigItemType::buried, 1, grids, letter });
        return level;
    }

    void relaunch()
    {
        // The board was built on the module, so it has to go first. emplace() then destroys the
        // old module before it makes the new one, and the two never share the save.
        board.reset();
        module.emplace();
    }

    // The level has the same name each time, so a board opened after a relaunch finds the progress
    // of the one before.
    void open(const DigLevel& level, bool isRandom = false) { board.emplace(*module, "level", level, isRandom); }

    // The process number keeps test processes that run side by side out of each other's saves. The
    // slash at the end is needed because file names are simply appended.
    const std::string folder = testing::TempDir() + "dig_test_" + std::to_string(getpid()) + "/";
    // Declared before the board, the module is destroyed after it.
    std::optional<DigModule> module;
    std::optional<DigBoard> board;
};

TEST_F(DigGame, aGemIsCollectedWithItsLastBrickAndEachDigCostsOnePickaxe)
{
    module->setPickaxesCount(3);
    open(levelOf({ "AA.", "..B" }));
    EXPECT_TRUE(board->dig({ 0, 0 }));
    // Neither a grid already dug nor one outside the board costs a pickaxe: two more digs succeed
    // below before the three are spent.
    EXPECT_FALSE(board->dig({ 0, 0 }));
    EXPECT_FALSE(board->dig({ 3, 0 }));
    EXPECT_FALSE(board->isObjectCollected('A'));
    EXPECT_EQ(board->getValidBricksCount(), 2);
    EXPECT_TRUE(board->dig({ 1, 0 }));
    EXPECT_EQ(board->takeCollectedObjects().size(), 1U);
    EXPECT_TRUE(board->dig({ 2, 0 }));
    EXPECT_FALSE(board->dig({ 2, 1 })) << "the pickaxes are spent";
    // The upper row is dug out, so the first brick is the left one of the lower row.
    EXPECT_EQ(board->firstBrick(), (DigGrid { 0, 1 }));
    // Unlike dig(), breakBrick() needs no pickaxe. This brick was the last one over B.
    EXPECT_TRUE(board->breakBrick({ 2, 1 }));
    EXPECT_TRUE(board->isEverythingCollected());
    EXPECT_EQ(module->getPickaxesCount(), 0);
}

TEST_F(DigGame, aRelaunchAfterEveryDigFindsTheSameBoard)
{
    const DigLevel level = levelOf({ "AA..", "...B", "C..B" });
    module->setPickaxesCount(20);
    open(level, true);
    // The positions drawn at the first opening are the measure: later openings also ask for random
    // ones, but must find these again.
    const DigLayout drawn = board->level().layout();
    for (int dug = 1; dug <= 5; dug++) {
        ASSERT_TRUE(board->dig(*board->firstBrick()));
        relaunch();
        open(level, true);
        EXPECT_EQ(module->getPickaxesCount(), 20 - dug);
        EXPECT_EQ(board->getBricksLeftInLevel(), 12 - dug);
        for (const auto& [id, grids] : board->level().layout())
            EXPECT_EQ(grids, drawn.at(id));
    }
    board->quickPass();
    relaunch();
    open(level, true);
    // Clearing the level cost a pickaxe for each of the 7 bricks left, so the 12 bricks took 12 of
    // the 20 in all.
    EXPECT_EQ(module->getPickaxesCount(), 8);
    EXPECT_TRUE(board->level().items.empty());
}

TEST_F(DigGame, gemsThatFindNoRoomStayWhereTheFileHasThem)
{
    DigLevel level = levelOf({ "AA.", "AA.", "..." });
    // A 2 by 2 gem on a board of 3 by 3 covers the middle wherever it lies, so two of them can't
    // be placed without overlapping. The drawing has to give up and keep the written layout.
    level.items.push_back({ DigItemType::buried, 1, { { 1, 1 }, { 2, 1 }, { 1, 2 }, { 2, 2 } }, 'B' });
    EXPECT_EQ(level.randomLayout(), level.layout());
}

TEST_F(DigGame, everyStageHasASlotForEachGemAndNoSeedMakesGemsOverlapOrLeaveTheBoard)
{
    const HTempleStageConf stages;
    ASSERT_EQ(stages.getStageCount(), 4);
    for (int index = 0; index < stages.getStageCount(); index++) {
        const StageConf& stage = stages.getStageConfig(index);
        const DigLevel level = DigLevel::load(stage.level, *module).value();
        const DigLayout asWritten = level.layout();
        EXPECT_TRUE(std::ranges::equal(std::views::keys(asWritten), std::views::keys(stage.slots))) << stage.level;
        std::set<DigLayout> layouts;
        for (unsigned seed = 0; seed < 1000; seed++) {
            // With the seed set here, a failure can be repeated from the number in its message.
            std::srand(seed);
            std::set<DigGrid> taken;
            // insert() returns the element in the set, whether it is new or was there before, so
            // the loop reads a layout that stays alive.
            for (const auto& [id, grids] : *layouts.insert(level.randomLayout()).first) {
                // Inserting a grid fails if another gem has it already, which is how an overlap is
                // noticed.
                for (const DigGrid grid : grids)
                    ASSERT_TRUE(level.contains(grid) && taken.insert(grid).second) << stage.level << ", seed " << seed;
            }
        }
        EXPECT_GT(layouts.size(), 200U) << stage.level;

        // All stages are opened under the same level name; without the reset, a stage would meet
        // the progress of the one before. One pickaxe for each grid is enough to dig everything.
        module->reset();
        module->setPickaxesCount(level.width * level.height);
        open(level, true);
        while (!board->isEverythingCollected())
            ASSERT_TRUE(board->dig(board->firstBrick().value())) << stage.level;
    }
}

TEST_F(DigGame, aDamagedLevelFileIsRefusedOrRepairedWithOneLogLine)
{
    const std::string whole = vestra::FileUtils::getInstance()->getStringFromFile("temple_2.bin");
    std::mt19937 random(1);
    int refused = 0;
    for (int round = 0; round < 400; round++) {
        // Every fourth round cuts the file to a random length of at least one byte, so the
        // remainder below never divides by zero.
        std::string bytes = whole.substr(0, round % 4 == 0 ? random() % whole.size() + 1 : whole.size());
        // One to three bits are flipped. Two flips may hit the same bit and cancel out, so a file
        // can also come through unharmed.
        for (int flips = round % 3; flips >= 0; flips--)
            bytes[random() % bytes.size()] ^= static_cast<char>(1 << random() % 8);
        const std::string path = writeFile("damaged.bin", bytes);
        LogLines log;
        const std::optional<DigLevel> level = DigLevel::load(path, *module);
        const auto lines = std::ranges::count_if(log, [](auto& line) { return line.find("damaged.bin") != line.npos; });
        // A refused file has exactly one line that names it. An accepted one has at most one, for
        // a repair.
        ASSERT_TRUE(level ? lines <= 1 : lines == 1) << round;
        refused += !level;
        if (!level)
            continue;
        // Being accepted is not enough: the level must also open and be cleared down to its last
        // brick.
        module->change([&] {
            module->reset();
            open(*level, true);
            board->quickPass();
        });
        ASSERT_EQ(board->getBricksLeftInLevel(), 0);
    }
    // Both outcomes have to occur, or one half of the loop would have checked little or nothing.
    EXPECT_GT(refused, 100);
    EXPECT_LT(refused, 400);
}

TEST_F(DigGame, aDamagedSaveIsKeptAsideAndReadsAsEmpty)
{
    os::replaceFile(folder + "data_file_digger_1.dat", "\xff\xff\xff");
    // The log is watched from here, so the one line counted belongs to the relaunch.
    LogLines log;
    relaunch();
    EXPECT_EQ(log.size(), 1U);
    EXPECT_EQ(module->getPickaxesCount(), 0);
    EXPECT_TRUE(std::filesystem::exists(folder + "data_file_digger_1.dat.damaged"));
}

TEST_F(DigGame, aSaveWithinABatchSharesItsFate)
{
    // Puts both places of the save, the waiting entry and the file, into the state a kill would
    // leave, and returns the pickaxes that a new launch finds.
    const auto launchFrom = [this](const vestra::Data& entry, const std::string& file) {
        vestra::UserDefaults::getInstance()->setDataForKey("data_file_digger_1.dat.waiting", entry);
        os::replaceFile(folder + "data_file_digger_1.dat", file);
        relaunch();
        return module->getPickaxesCount();
    };
    const auto file = [this] { return vestra::FileUtils::getInstance()->getStringFromFile(folder + "data_file_digger_1.dat"); };
    for (const int count : { 7, 0 }) { // A count of 0 makes an empty file.
        module->setPickaxesCount(2);
        vestra::Data entryInBatch;
        std::string fileInBatch;
        {
            const kv::Batch together;
            module->setPickaxesCount(count);
            // Both places are read while the batch is still open. By then the entry has the new
            // count, but the file still has the old 2.
            entryInBatch = vestra::UserDefaults::getInstance()->getDataForKey("data_file_digger_1.dat.waiting");
            fileInBatch = file();
        }
        EXPECT_EQ(launchFrom({}, file()), count) << "no kill";
        EXPECT_EQ(launchFrom({}, fileInBatch), 2) << "killed before the batch was stored";
        EXPECT_EQ(launchFrom(entryInBatch, fileInBatch), count) << "killed between the batch and the file";
        // An entry left from the recovery must not win over a later save, so 9 has to come back
        // and not the count from the batch.
        module->setPickaxesCount(9);
        relaunch();
        EXPECT_EQ(module->getPickaxesCount(), 9);
    }
}

TEST_F(DigGame, aSaveThatTheDiskHasNoRoomForIsNotForgotten)
{
    const std::string file = folder + "data_file_digger_1.dat";
    std::filesystem::remove(file);
    // The regular file had to go first, as a directory can't be made in its place. The directory
    // isn't empty, so it can't simply be replaced by a file either.
    std::filesystem::create_directories(file + "/in the way"); // so that the file can't be written
    {
        const kv::Batch together;
        module->setPickaxesCount(7);
    }
    relaunch();
    EXPECT_EQ(module->getPickaxesCount(), 7);
    // Now there is neither an obstacle nor a file. The 7 can come back only if the first relaunch
    // kept what it could not write.
    std::filesystem::remove_all(file);
    relaunch();
    EXPECT_EQ(module->getPickaxesCount(), 7);
    // Once writing works again, a new count must replace the one that was kept.
    module->setPickaxesCount(8);
    relaunch();
    EXPECT_EQ(module->getPickaxesCount(), 8);
}

TEST_F(DigGame, aMissingLevelMakesNoGame)
{
    DigSystem game;
    game.createGame("no such level.bin", true, true, true);
    // The calls go on as for a host that doesn't notice the failure. They must do no harm, and the
    // queries answer -1 and false.
    game.setParentNode(scene);
    game.gameStart();
    EXPECT_EQ(game.getValidBricksCount(), -1);
    EXPECT_FALSE(game.breakBricks({ 0, 0 }));
}

}
