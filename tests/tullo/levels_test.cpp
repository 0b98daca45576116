// The levels of the package, played through the rules.
#include "content/tool/generator/level_player.h"
#include "content/tool/levels_text.h"
#include "platform/base/device.h"
#include "platform/base/json.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/board_item_layout.h"
#include "src/tullo/rules/item_solver.h"
#include "src/tullo/rules/level_generator.h"

#include <gtest/gtest.h>

namespace tullo {
namespace {

// One level folder of the package, with the play mode and the bag configuration it is played with.
struct Folder {
    GameConfigLoader::PlayMode mode;
    const char* name;
    const char* bags;
};

class Levels : public testing::TestWithParam<Folder> {
protected:
    void SetUp() override
    {
        // Keeps the log quiet while hundreds of levels are loaded. TearDown() hands logging back,
        // as the sink is global.
        os::setLogSink([](int, const std::string&, const std::string&) {});
        os::setAssetFolder(SOURCE_FOLDER "/build/content");
        GameConfigLoader::ABTestData group;
        group.playMode = GetParam().mode;
        group.levelConfigDirectory = GetParam().name;
        group.packageBagConfigFileName = GetParam().bags;
        GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
    }
    void TearDown() override { os::setLogSink({}); }

    // Reads the levels from their source text rather than from the package, so the tests can tell
    // how many there ought to be and how they were graded.
    static std::vector<content::Level> written()
    {
        return content::readLevels(SOURCE_FOLDER "/content/levels/" + std::string(GetParam().name) + ".txt").levels;
    }
};

TEST_P(Levels, areWonByTheirSolutions)
{
    const bool bags = GetParam().mode == GameConfigLoader::PlayMode::BAGS;
    const LevelsConfigLoader list(GetParam().name);
    std::vector<std::pair<int, std::string>> files;
    for (int level = 1; level <= static_cast<int>(written().size()); ++level)
        for (int seed = 1; seed <= std::max(list.getSeedsCount(level), 1); ++seed)
            files.emplace_back(level, list.getLevelFileName(level, seed));
    for (const auto& [level, name] : files) {
        const std::string text = vestra::FileUtils::getInstance()->getStringFromFile(name);
        SCOPED_TRACE(name);
        GameModel model;
        // The flag is static and would carry over from one file to the next, where it would switch
        // off the check for dead ends. It is cleared before the level is generated.
        LevelsConfigLoader::setHasComplicatedBottle(false);
        ASSERT_TRUE(GameModelFromLevelGenerator::generateGameModel(text, model, 4, level));

        std::string error;
        const json11::Json solution = json11::Json::parse(text, error)["solution"];
        content::LevelPlayer player(model, bags);
        for (const auto& move : solution.array_items()) {
            if (!LevelsConfigLoader::hasComplicatedBottle()) { // with a heart there are no dead ends
                // Before every move the board must be open: a solution may neither lead through a
                // dead end nor go on after the board is won.
                ASSERT_EQ(ItemSolver::evaluateState(player.bottles(), {}, 4, 1000), ItemSolver::OPEN);
            }
            // The solution names bottles by id, whereas the player wants their places in the list.
            // Each move must really shift something.
            const int from = model.getBoardItemIndex(move[0].int_value()), to = model.getBoardItemIndex(move[1].int_value());
            ASSERT_GT(player.countToPour(from, to), 0);
            player.pour(from, to);
        }
        EXPECT_TRUE(player.isWon());
        EXPECT_EQ(ItemSolver::evaluateState(player.bottles(), {}, 4, 1000), ItemSolver::WON);
    }
}

// The grades are those that the generator has written beside the levels.
TEST_P(Levels, areAsHardAsTheirMarksSay)
{
    const std::vector<content::Level> levels = written();
    constexpr int mostWinsByMark[] = { 100, 66, 45 };
    for (size_t i = 0; i < levels.size(); ++i) {
        SCOPED_TRACE("level " + std::to_string(i + 1));
        for (const content::Board& board : levels[i].seeds) {
            EXPECT_GT(board.wins, i < 10 ? 90 : 15);
            // Up to level 60 the mark sets the limit: 100, 66 or 45 wins. From level 61 on a
            // marked level may have at most 35 whatever its mark, while an unmarked one keeps 100.
            // The lower bound is above 90 for the first ten levels and above 15 afterwards.
            EXPECT_LE(board.wins, i < 60 || !levels[i].hard ? mostWinsByMark[levels[i].hard] : 35);
            if (levels[i].hard) {
                // A marked level has to be harder than the one just before it, measured by that
                // level's first board. The first level must therefore be unmarked, as it has
                // nothing before it.
                EXPECT_LT(board.wins, levels[i - 1].seeds.front().wins);
            }
        }
    }
}

// The last argument supplies the test names, because GoogleTest does not accept the hyphens and
// other characters of the folder names.
INSTANTIATE_TEST_SUITE_P(Package, Levels,
    testing::Values(Folder { GameConfigLoader::PlayMode::BAGS, "KIV1-reset-1-2", "2普通袋+2广告袋.json" },
        Folder { GameConfigLoader::PlayMode::PLAIN, "Origin", "无" }),
    [](const auto& info) { return info.param.mode == GameConfigLoader::PlayMode::BAGS ? "withBags" : "plain"; });

}
}
