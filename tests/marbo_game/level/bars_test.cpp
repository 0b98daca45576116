/*
 * Follows collected elements from the call that counts them to the number shown on their bar. The
 * count changes at once, while the bar waits for a flying animation to report its landing; since
 * the scenes are fakes, a test sends that message itself and moves the time with advance. Two
 * plain tests cover the tables that set a combo's data and the size of a star burst.
 */
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/marbo_game/bars/activity_stashes.h"
#include "tests/marbo_game/level/scripted_level.h"

namespace z5 {
namespace {

constexpr char starBarFile[] = "KIV玩法_收集栏模块_星星栏.quendo";
constexpr char comboBarFile[] = "JRQ_收集栏模块_连消进度栏.quendo";

class Bars : public ScriptedLevel {
protected:
    int count(StashElemType type) const { return protocol().getElemNums()[type]; }
    void collect(StashElemType type, int number = 0) { protocol().collect(type, 0, { 200, 300 }, number); }

    // Scenes stay listed after they close, hence the isOpen check: without it, stars that have
    // landed would be counted again.
    std::vector<FakeScene*> flyingStars() const
    {
        std::vector<FakeScene*> found;
        for (FakeScene* candidate : scenes->all()) {
            if (candidate->isOpen() && candidate->file.find("星星收集拖尾") != std::string::npos)
                found.push_back(candidate);
        }
        return found;
    }
};

// The bare 7 in the list is skipped, and the star value 1.5 is not a whole number, so it reads as
// 0. Combos 3 and 40 have no entry and both get that of 8, although 5 is listed after it. A text
// that is no array fails and also empties the table, so combo 1 then has time 0.
TEST(ComboTable, aCountWithoutAnEntryTakesTheLastOne)
{
    ComboConfig table;
    ASSERT_TRUE(table.init(R"([{"combo": 8, "star": 4}, 7, {"combo": 1, "time": 2, "star": 1.5, "word": 3}, {"combo": 5}])"));
    EXPECT_EQ(table.getDataByCombo(1).time, 2);
    EXPECT_EQ(table.getDataByCombo(1).star, 0);
    EXPECT_EQ(table.getDataByCombo(3).combo, 8);
    EXPECT_EQ(table.getDataByCombo(40).combo, 8);
    EXPECT_FALSE(table.init(R"({"combo": 1})"));
    EXPECT_EQ(table.getDataByCombo(1).time, 0);
}

// The size grows in steps: 3 and 5 both give two stars, 9 and 12 both give four.
TEST(StarBurst, growsWithTheCombo)
{
    for (const auto& [combo, stars] :
        std::map<int, int> { { 2, 1 }, { 3, 2 }, { 5, 2 }, { 6, 3 }, { 9, 4 }, { 12, 4 }, { 40, 5 } })
        EXPECT_EQ(StarStash::burstSizeFor(combo), stars) << combo;
}

// Six combos in a row make the burst three stars, as burstSizeFor(6) says. The five stars
// collected are in the count at once, but the bar keeps the old number until the third landing.
TEST_F(Bars, theNumberFollowsWhenTheLastStarHasLanded)
{
    enter();
    for (int step = 0; step < 6; ++step) {
        collect(StashElemType::combo);
        advance(0.3F);
    }
    // Stars still in the air are landed first, so that the list taken further down holds the new
    // burst alone.
    for (FakeScene* star : flyingStars())
        star->tell("星星飞行动画完毕");
    advance(0.2F);
    const int before = count(StashElemType::star);

    collect(StashElemType::star, 5);
    advance(0.3F);
    const auto burst = flyingStars();
    ASSERT_EQ(burst.size(), 3U);
    EXPECT_EQ(burst[0]->variable("P-星星飞行起点X"), "200.000000");
    EXPECT_EQ(count(StashElemType::star), before + 5);
    for (FakeScene* star : burst) {
        EXPECT_EQ(fake(starBarFile).variable("P-星星数"), std::to_string(before));
        star->tell("星星飞行动画完毕");
    }
    EXPECT_EQ(fake(starBarFile).variable("P-星星数"), std::to_string(before + 5));
}

// The restart comes while a star flies and a combo runs, the quit while another star flies. The
// second that passes afterwards lets late callbacks run before the leak log is read.
TEST_F(Bars, aRestartOrAQuitLeavesNothingOfThemBehind)
{
    host.startInfo.collectTypes = { z5GameCollectType::goldSheet, z5GameCollectType::cardPack };
    enter();
    collect(StashElemType::star, 1);
    advance(0.1F);
    collect(StashElemType::combo);
    protocol().restartGame(false);
    EXPECT_EQ(count(StashElemType::star), 0);
    collect(StashElemType::star, 1);
    protocol().breakGame();
    protocol().quitGame();
    advance(1);
    EXPECT_EQ(system->getLeakNodeLog(), "");
}

// The flight takes between 0.9 and 1.1 seconds: the pack is still on the layer at the first check
// and gone at the second, when the bar plays its feedback with the same picture. In the second
// flight destoryNode has to remove the pack as well, because it hangs on flyLayer and not on the
// bar.
TEST_F(Bars, aCardPackFliesToItsBarUnlessTheBarGoesFirst)
{
    enter();
    auto& frames = *vestra::SpriteFrameCache::getInstance();
    draw();
    frames.addSpriteFrame(vestra::SpriteFrame::create(director->getTextureCache()->addImage(picture, "screen"), { 0, 0, 10, 10 }),
        "flying_pack.png");
    vestra::Node* flyLayer = vestra::Node::create();
    scene->addChild(flyLayer);
    CardPackStash bar;
    bar.createNode(scene, flyLayer, true);
    FakeScene& shown = fake("Z5G_收集栏模块_收集栏_卡包.quendo");

    bar.collect("flying_pack.png", { 200, 300 });
    advance(0.9F);
    EXPECT_EQ(flyLayer->getChildrenCount(), 1U);
    EXPECT_THAT(shown.log.back(), testing::HasSubstr("卡包收集栏开启_未收集"));
    advance(0.2F);
    EXPECT_EQ(flyLayer->getChildrenCount(), 0U);
    EXPECT_THAT(shown.log.back(), testing::AllOf(testing::HasSubstr("收集反馈"), testing::HasSubstr("flying_pack.png")));

    bar.collect("flying_pack.png", { 200, 300 });
    bar.destoryNode();
    EXPECT_EQ(flyLayer->getChildrenCount(), 0U);
}

// The two added stars are tripled by the host's bonus and doubled by the booster, 2 * 3 * 2 = 12;
// hardAddStarNum adds its 2 as they are, which makes 14.
TEST_F(Bars, bonusesMultiplyAddedStarsOnly)
{
    host.doubleCollect = { .isActive = true, .multiple = 3 };
    launch();
    protocol().setPrelevelItemSelectVector({ z5GameAssetType::preDoubleStar });
    enter();
    protocol().addStar(2);
    protocol().hardAddStarNum(2);
    collect(StashElemType::goldSheet, 1);
    EXPECT_EQ(count(StashElemType::star), 14);
    EXPECT_EQ(count(StashElemType::goldSheet), 0) << "no activity wants any";
}

// The 30 seconds of pause take nothing from the bar, nor do the first 29 of the freeze. Of the
// last 25 seconds one is still frozen, and the other 24 are enough to end the combo.
TEST_F(Bars, aComboRunsOutUnlessItIsPausedOrFrozen)
{
    enter();
    collect(StashElemType::combo);
    collect(StashElemType::combo);
    EXPECT_EQ(fake(comboBarFile).variable("P-连消数"), "2");
    EXPECT_EQ(fake("JRQ_收集栏模块_接口_元素_消除音效.quendo").log.back(), "run 播放声音 事件名=元素连消2");
    protocol().pauseGame();
    advance(30);
    protocol().resumeGame();
    protocol().playStopTimeFreezeAnim(30);
    advance(29);
    EXPECT_EQ(fake(comboBarFile).variable("P-进度值"), "100.000000");
    advance(25);
    EXPECT_EQ(count(StashElemType::combo), 0);
    EXPECT_EQ(fake(comboBarFile).variable("P-是否连消"), "否");
}

}
}
