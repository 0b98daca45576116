// The levels of the package, played as the player meets them.
#include "platform/base/device.h"
#include "platform/base/random.h"
#include "src/kiv_core/json/json_values.h"
#include "tests/tullo/play/board_test.h"

#include <ranges>

namespace tullo {
namespace {

// Plays the real levels once in each mode. Nothing is written as text here; boards, bags and
// colours come from the built content.
class LevelPlay : public BoardTest, public testing::WithParamInterface<GameConfigLoader::PlayMode> {
protected:
    void SetUp() override
    {
        // The base goes first, because the lines below replace the asset folder and the settings
        // it leaves behind.
        BoardTest::SetUp();
        os::setAssetFolder(SOURCE_FOLDER "/build/content");
        GameConfigLoader::ABTestData group;
        group.playMode = GetParam();
        group.levelConfigDirectory = GetParam() == PlayMode::BAGS ? "KIV1-reset-1-2" : "Origin";
        group.packageBagConfigFileName = "2普通袋+2广告袋.json";
        group.colorConfigFileName = "颜色配置-kiv.csv";
        GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
    }

    static int countLevels()
    {
        const std::string folder = GameConfigLoader::getInstance().getLevelConfigDirectory();
        return static_cast<int>(kivcore::readJsonFile(folder + "/LevelsConfig.json")["levelConfigModels"].array_items().size());
    }

    // The pours kept with a level, by bottle ids.
    static std::vector<std::vector<int>> solutionOf(int level)
    {
        // Each entry is a pair: the bottle to pour from and the one to pour into.
        return kivcore::jsonToIntArray2(
            kivcore::readJsonFile(LevelsConfigLoader::Instance().getLevelFilePath(level, 1))["solution"]);
    }

    // Until the level is won or the guide comes to help. The boards before each move that can be taken back.
    std::vector<std::string> playCarelessly(int level)
    {
        host = FakeHost();
        startAgain(level, true);
        std::vector<std::string> boards;
        // These references belong to the running game. They hold through the loop only because
        // nothing in it starts another one.
        const auto& bottles = game->getSortController()->getBoardItemControllers();
        const UndoModel& undo = game->getGameModel().getUndoModel();
        // The limit ends a game that goes round in circles. A skipped pair of bottles uses up a
        // turn as well.
        for (int i = 0; i < 5000 && !host.wins && !game->getTutorialGuideManager(); ++i) {
            // Both bounds are included, hence the size less one.
            BoardItemController* from = bottles[os::randomInt(0, static_cast<int>(bottles.size()) - 1)];
            BoardItemController* to = bottles[os::randomInt(0, static_cast<int>(bottles.size()) - 1)];
            // An empty bottle is accepted only about once in ten tries, so the player mostly pours
            // onto other units.
            const bool merges = !to->isEmpty() || os::randomInt(0, 9) == 0;
            if (!from->isPickable() || !to->getModel()->isVisible() || !merges)
                continue;
            const int moves = undo.getOperationHistorySize();
            const std::string before = contents();
            pour(from->getId(), to->getId());
            // A longer history means that the pour can be taken back, so the board before it is
            // kept. A shorter one means that earlier moves are lost for undo, and the kept boards
            // go with them. An equal one, as after a refused pour, changes nothing.
            if (undo.getOperationHistorySize() > moves)
                boards.push_back(before);
            else if (undo.getOperationHistorySize() < moves)
                boards.clear();
            advance(0);
        }
        return boards;
    }
};

TEST_P(LevelPlay, areWonByTheirSolutionsAcrossAKill)
{
    const int levels = countLevels();
    // Without a lower bound, a config that yields no levels would pass without a single pour.
    ASSERT_GE(levels, GetParam() == PlayMode::BAGS ? 120 : 15);
    for (int level = 1; level <= levels; ++level) {
        const auto solution = solutionOf(level);
        SCOPED_TRACE(fmt::format("level {}", level));
        // Seeded by the level, so a failing level plays the same way when run again.
        os::seedRandom(static_cast<uint32_t>(level));
        host = FakeHost();
        startAgain(level, true);
        for (size_t i = 0; i < solution.size(); ++i) {
            pour(solution[i][0], solution[i][1]);
            // The kill comes at a different pour from level to level: level 7 with 5 pours is
            // killed after index 2, the third one. Levels without a serializer save nothing and
            // are left out, and the last pour is spared because the level is won by then. An empty
            // solution never reaches the remainder.
            if (i == static_cast<size_t>(level) % solution.size() && game->getSerializer() && i + 1 < solution.size()) {
                // Gives the game time to save before the board is described and killed.
                advance(0.2F);
                const std::string before = describe();
                killAndResume(level);
                ASSERT_EQ(describe(), before);
            }
        }
        advance(0.1F);
        ASSERT_EQ(host.wins, 1) << describe();
    }
}

// A careless player runs into a dead end, and takes back all that he can.
TEST_P(LevelPlay, canBePlayedIntoADeadEndAndBack)
{
    int deadEnds = 0;
    // Inside the loop this counter hides the fixture's member of the same name; the board is
    // reached through use() and contents().
    for (int game = 0; game < 300 && deadEnds < 10; ++game) {
        // Goes round levels 5 to 14; game 13 plays level 8.
        const int level = 5 + game % 10;
        SCOPED_TRACE(fmt::format("game {}, level {}", game, level));
        os::seedRandom(static_cast<uint32_t>(game));
        const std::vector<std::string> boards = playCarelessly(level);
        if (host.wins)
            continue;
        ++deadEnds;
        // Newest first: each undo must bring back exactly the board noted before that move, hidden
        // units included.
        for (const std::string& before : boards | std::views::reverse) {
            ASSERT_TRUE(use(ButtonClickEvent::UNDO));
            ASSERT_EQ(contents(), before);
        }
        // As many undos as noted boards have been used, so the history must be empty now.
        EXPECT_FALSE(use(ButtonClickEvent::UNDO));
    }
    // Guards against a run in which nearly all games are won and hardly an undo is tried.
    EXPECT_GT(deadEnds, 4);
}

// The names make a failing test show its mode as "bags" or "plain" instead of a number.
INSTANTIATE_TEST_SUITE_P(Modes, LevelPlay, testing::Values(GameConfigLoader::PlayMode::PLAIN, GameConfigLoader::PlayMode::BAGS),
    [](const auto& info) { return info.param == GameConfigLoader::PlayMode::BAGS ? "bags" : "plain"; });

}
}
