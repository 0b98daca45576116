#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/marbo_proj/services/proj_groups.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/marbo_proj/start/game_application.h"
#include "src/zaroz/tools/lib_texture.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/log_lines.h"

using namespace z5;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr const char* documentKey = "quob_velt_data_center_20241127";

// Counts how often it is dumped, so a test can tell one save from two that store the same text.
struct TextSection : DataSection {
    void initWithData(const std::string& given) override { text = given; }
    std::string dumpData() override { return ++dumps, text; }
    std::string text;
    int dumps = 0;
};

using Services = ProjectFixture;

TEST_F(Services, aFeatureIsTheLatestLivingOneOrElseItsPlainInterface)
{
    struct Cards : Registered<ICardFeature> {
        int getCardScore() override { return 7; }
    };
    // getFeature() gives null while nothing is registered, but feature<>() gives an object in any
    // case, whose getCardScore() is the interface's own 0.
    EXPECT_EQ(FeatureLocator::getInstance()->getFeature<ICardFeature>(), nullptr);
    {
        Cards first, second;
        EXPECT_EQ(FeatureLocator::getInstance()->getFeature<ICardFeature>(), &second);
        EXPECT_EQ(feature<ICardFeature>().getCardScore(), 7);
    }
    EXPECT_EQ(feature<ICardFeature>().getCardScore(), 0);
}

TEST_F(Services, theLatestListenerHearsFirstAndMayTriggerAgain)
{
    EventBus bus;
    std::string heard;
    const auto first = bus.connect<UserDataEvent::CoinChange>([&](auto& change) { heard += std::to_string(change.newCount); });
    const auto other = bus.connect<GamePlayEvent::GameEnter>([&](auto&) { heard += "enter "; });
    auto second = bus.connect<UserDataEvent::CoinChange>([&](auto&) { bus.trigger(GamePlayEvent::GameEnter {}); });
    bus.trigger(UserDataEvent::CoinChange { 1, 2 });
    second.disconnect();
    bus.trigger(UserDataEvent::CoinChange { 2, 3 });
    // The first CoinChange reaches the latest listener, which triggers GameEnter from inside the
    // call and so adds "enter "; then the first listener adds "2". After the disconnect the second
    // change adds just "3".
    EXPECT_EQ(heard, "enter 23");
}

TEST_F(Services, aBurstOfChangesIsOneSaveAtTheTimeOfTheFirst)
{
    TextSection lives;
    z5DataCenter center;
    center.lifeData = &lives;
    // A save before the first read stores nothing, so the read has to come first.
    center.readData();
    lives.text = "{}";
    center.saveDataDelay(1);
    advance(0.5F);
    center.saveDataDelay(1);
    advance(0.4F);
    // 0.9 seconds after the first request nothing is dumped; at 1.1 it is. Had the second request
    // started the delay anew, the save would come at 1.5.
    EXPECT_EQ(lives.dumps, 0);
    advance(0.2F);
    EXPECT_THAT(stored().getStringForKey(documentKey), HasSubstr(R"("life_data": "{}")"));
    advance(2);
    EXPECT_EQ(lives.dumps, 1);
}

TEST_F(Services, aDamagedSectionCostsOnlyItselfAndOneLogLine)
{
    // The three are pasted in as raw JSON: a string whose inner object lacks its closing brace, a
    // number instead of a string, and a string that holds an array instead of an object.
    for (const std::string damage : { R"("{\"lives\": 3")", "17", R"("[1]")" }) {
        stored().setStringForKey(
            documentKey, R"({"activity_data": "{\"a\": 1}", "coin_data": "{}", "life_data": )" + damage + "}");
        TextSection lives, activities;
        z5DataCenter center;
        center.lifeData = &lives;
        center.activityData = &activities;
        center.saveDataNoDelay(); // Too early: it must not store the empty sections.
        const LogLines log;
        center.readData();
        EXPECT_THAT(log, ElementsAre(HasSubstr("life_data")));
        EXPECT_EQ(lives.text, "");
        EXPECT_EQ(activities.text, R"({"a": 1})");
        center.saveDataNoDelay();
        EXPECT_THAT(stored().getStringForKey(documentKey), HasSubstr(R"("coin_data": "{}")")) << "a section without an owner";
    }
}

TEST_F(Services, theProjectGroupIsDrawnOnceAndThenRead)
{
    z5ProjGroups groups;
    EXPECT_EQ(groups.allocGroupID(), 1);
    groups.setGroupID(3);
    z5ProjGroups later;
    // This object is given no number itself, so the 3 comes from what the other one has left
    // behind.
    later.initBySelf();
    EXPECT_EQ(later.allocGroupID(), 3);
    EXPECT_TRUE(_z5ProjGroup3.isThisGroup && !_z5ProjGroup1.isThisGroup);
    EXPECT_EQ(later.getGroupID(), 90);
}

TEST_F(Services, sheetsAreReleasedByModuleAndPlace)
{
    const std::string sheet = "Z5P_内购模块_图片资源.plist";
    const auto isLoaded = [&] { return vestra::SpriteFrameCache::getInstance()->isSheetLoaded(sheet); };
    z5ResTool tool;
    tool.setUp("内存工具_资源列表.csv");
    _LibTexture.loadTexture(sheet, true, {});
    tool.releaseRes("商店", z5ResPlace::entry);
    // An unknown module releases nothing, even with every place named.
    tool.releaseRes("unknown", z5ResPlace::all);
    EXPECT_TRUE(isLoaded());
    tool.releaseRes(z5ResPlace::all);
    EXPECT_FALSE(isLoaded());
}

TEST(Design, keepsItsWidthOnTallScreensAndItsHeightOnWideOnes)
{
    using enum vestra::ResolutionPolicy;
    const struct {
        vestra::Size pixels;
        vestra::Vec2 safe;
        DesignResolution expected;
    } cases[] {
        { { 1080, 2340 }, { 1, 1 }, { { 1080, 2080 }, WidthFixed } },
        { { 1080, 2340 }, { 0.9F, 1 }, { { 1200, 2080 }, WidthFixed } },
        { { 1080, 2080 }, { 1, 1 }, { { 1080, 2080 }, HeightFixed } },
        { { 1440, 2560 }, { 1, 0.8F }, { { 1080, 2600 }, HeightFixed } },
    };
    // The design is 1080 by 2080 and grows by the unsafe part: 1080 / 0.9 = 1200 wide, 2080 / 0.8
    // = 2600 high. A screen of exactly that shape counts as a wide one.
    for (const auto& [pixels, safe, expected] : cases) {
        const auto [size, policy] = DesignResolution::forScreen(pixels, safe);
        EXPECT_EQ(policy, expected.policy);
        EXPECT_FLOAT_EQ(size.width, expected.size.width);
        EXPECT_FLOAT_EQ(size.height, expected.size.height);
    }
}

}
