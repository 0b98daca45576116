/*
 * Checks the configuration that the game reads from its built package, along with the choice of
 * levels once the list has run out. Tests of package files first select a mode through
 * usePackage(), which changes the shared GameConfigLoader. The colour parser needs no files, and
 * the history of recent levels lives in the user defaults, which its fixture clears before each
 * test.
 */
#include "platform/base/device.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"

#include <cstring>
#include <gtest/gtest.h>
#include <set>

namespace tullo {
namespace {

// Must run before anything reads the package: the asset folder and the mode are global and stay
// set for the tests that follow. Expected numbers come from the built content, so they change
// together with it.
void usePackage(GameConfigLoader::PlayMode mode, const char* levels = "")
{
    os::setAssetFolder(SOURCE_FOLDER "/build/content");
    GameConfigLoader::ABTestData group;
    group.playMode = mode;
    group.levelConfigDirectory = levels;
    GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
}

TEST(GameConfig, readsTheFileOfItsMode)
{
    usePackage(GameConfigLoader::PlayMode::BAGS);
    const auto& config = GameConfigLoader::getInstance();
    EXPECT_EQ(config.boardItemSize, (vestra::Size { 124, 440 }));
    EXPECT_EQ(config.boardItemSpacing, (vestra::Size { 20, 60 }));
    EXPECT_EQ(config.selectMode, 1);
    EXPECT_EQ(config.stepThreshold, 1000);
    EXPECT_TRUE(config.adShown && config.tutorialShown && !config.spareAreaShown);
    // The size of the board depends on a static flag of the level loader. The second call also
    // leaves that flag off for later tests.
    LevelsConfigLoader::setHasComplicatedBottle(true);
    EXPECT_EQ(config.getBoardItemsSize().height, 1440);
    LevelsConfigLoader::setHasComplicatedBottle(false);
    EXPECT_EQ(config.getBoardItemsSize().height, 1300);
}

TEST(ColorConfig, readsColours)
{
    const auto parse = [](const char* text) { return ColorConfigLoader::parseColorString(text); };
    const vestra::Color4B black { 0, 0, 0, 255 };
    // The last two digits are the opacity, 0x80 being 128. Without them a colour is opaque, and
    // the "#" may be missing.
    EXPECT_EQ(parse("#FF000080"), vestra::Color4B(255, 0, 0, 128));
    EXPECT_EQ(parse("0102ff"), vestra::Color4B(1, 2, 255, 255));
    // Wrong texts give opaque black. "-12345" has the right length, and a number parser would
    // accept its sign, so the digits need checking one by one.
    for (const char* wrong : { "", "#F00", "#GG0000", "-12345", "#FF00008" })
        EXPECT_EQ(parse(wrong), black) << wrong;
}

TEST(LevelsConfig, neverRunsOut)
{
    usePackage(GameConfigLoader::PlayMode::PLAIN, "Origin");
    const LevelsConfigLoader plain("Origin");
    EXPECT_EQ(plain.getTutorialCount(), 4);
    // Far more levels are asked for than the list holds; each must lead back to one with a seed
    // and a hash, as the game would otherwise have nothing to load.
    for (int level = 1; level < 2000; ++level) {
        const int played = plain.getReferenceLevel(level);
        ASSERT_EQ(plain.getSeedsCount(played), 1) << level;
        ASSERT_NE(plain.getLevelHash(played, 1), "") << level;
    }
    // The pairs lie 80 and 160 levels apart, both multiples of the 80 levels that are repeated.
    EXPECT_EQ(plain.getReferenceLevel(301), plain.getReferenceLevel(221));
    EXPECT_EQ(plain.getReferenceLevel(380), plain.getReferenceLevel(220));
    EXPECT_EQ(plain.getSeedsCount(0), 0);

    usePackage(GameConfigLoader::PlayMode::BAGS);
    const LevelsConfigLoader bags("KIV1-reset-1-2");
    EXPECT_EQ(bags.getTutorialCount(), 1);
    for (int level = 1; level < 1000; ++level)
        ASSERT_GE(bags.getSeedsCount(bags.getReferenceLevel(level)), 1) << level;
    EXPECT_EQ(bags.getSeedsCount(80), 3);
}

class RecentLevels : public testing::Test {
protected:
    void SetUp() override { vestra::UserDefaults::getInstance()->deleteValueForKey("levelData"); }
};

TEST_F(RecentLevels, repeatOnlyWhenAllWerePlayed)
{
    std::set<int> seen;
    // The range holds 71 levels, so fifty questions can be answered without a repetition. Asking
    // again for a level already answered must not use up another one.
    for (int level = 1000; level < 1050; ++level) {
        const int chosen = getUnusedLevelRecent(level, 250, 320);
        EXPECT_TRUE(seen.insert(chosen).second);
        EXPECT_EQ(getUnusedLevelRecent(level, 250, 320), chosen) << "the same question, the same answer";
    }
    const int last = getUnusedLevelRecent(1049, 250, 320);
    EXPECT_EQ(getUnusedLevelRecent(1060, 250, 320), getUnusedLevelRecent(1060, 250, 320));
    EXPECT_EQ(getUnusedLevelRecent(1049, 250, 320), last) << "still remembered";
    EXPECT_EQ(getUnusedLevelRecent(5000, 7, 6), 7) << "no range";
    // Three questions use up 1 to 3. The fourth has to repeat and falls back on the remainder: 1 +
    // 4 % 3 = 2.
    for (int level = 1; level <= 3; ++level)
        getUnusedLevelRecent(level, 1, 3);
    EXPECT_EQ(getUnusedLevelRecent(4, 1, 3), 1 + 4 % 3);
}

TEST_F(RecentLevels, readTheShortRecord)
{
    // The short record is a level number of four bytes, lowest first, followed by fifty entries of
    // one byte. Level 102 is entry 102 - 100 = 2, so its choice stands in byte 4 + 2.
    uint8_t record[54] = { 100 }; // the level of the first entry
    record[4 + 2] = 77;
    vestra::UserDefaults::getInstance()->setDataForKey("levelData", vestra::Data(record, sizeof record));
    EXPECT_EQ(getUnusedLevelRecent(102, 50, 300), 77);
}

}
}
