// The bottle of the package, as it looks on the board. Its pictures are kept in the build folder, for a look at them.
#include "platform/base/device.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/texture/texture_cache.h"
#include "platform/skeleton/spine4.h"
#include "src/spine_bake/command_buff.h"
#include "src/spine_bake/kiv_bake_node.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"
#include "tests/support/stage.h"

#include <cmath>

using namespace vestra;
using spine4::SkeletonAnimation;

namespace {

// Draws the bottle skeletons from the built content and judges the pictures by their pixels: where
// the liquid's surface stands, upright and tilted, how one bottle pours into another, and whether
// the baked bottle looks like the live one. The fixture points the asset folder at the build and
// lays a dark backdrop; add() then loads, places and colours a bottle, and a test draws and reads
// the result. paintSlots() knows only slot names and colours, so the live and the baked bottle
// share it.
const Color4F red { 0.94f, 0.33f, 0.38f, 1 }, yellow { 1, 0.77f, 0.25f, 1 }, blue { 0.25f, 0.62f, 0.95f, 1 },
    green { 0.35f, 0.80f, 0.50f, 1 };

using Paint = std::function<void(const std::string& slot, const Color4F& color)>;

// As the board does it: layers from the bottom up, everything else in the colour on top.
void paintSlots(const std::vector<Color4F>& colors, const Paint& paint)
{
    // Slots count from 1 and colours from 0: { red, yellow } paints 层级1 red and 层级2 yellow. Layers
    // beyond the given colours keep the colour they had.
    for (size_t i = 0; i < colors.size(); ++i)
        paint("水_层级" + std::to_string(i + 1) + "_调色", colors[i]);
    const Color4F& top = colors.back();
    for (const char* slot : { "出水口_调色", "水_水面上层_调色", "水_水面下层_调色", "倒出_调色", "水花_1_调色", "水花_2_调色",
             "水花_3_调色", "水花_4_调色", "水滴_调色" })
        paint(slot, top);
    // Goes 45% of the way to white. Red's green part rises from 0.33 to about 0.63, a difference
    // that showsItsLevel looks for at the surface.
    auto lighter = [](float part) { return part + (1 - part) * 0.45f; };
    for (const char* slot : { "水_水面光_调色", "水_水面上层_调色2", "水_水面光2_调色" })
        paint(slot, { lighter(top.r), lighter(top.g), lighter(top.b), 1 });
}

class Bottle : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        os::setAssetFolder(SOURCE_FOLDER "/build/content");
        scene->addChild(LayerGradient::create({ 46, 59, 102, 255 }, { 27, 34, 66, 255 }));
    }
    void TearDown() override
    {
        CommandBuff::destroyInstance();
        KivSpineBakeManage::destoryInstance();
        Stage::TearDown();
        os::setAssetFolder("");
    }

    SkeletonAnimation* add(Vec2 place, float level, const std::vector<Color4F>& colors)
    {
        auto* bottle = SkeletonAnimation::createWithBinaryFile("瓶子.skel", "瓶子.atlas");
        bottle->setPosition(place);
        scene->addChild(bottle);
        // One unit of level is 90 high, counted from 10, so level 0.5 puts the bone at 55 and
        // level 4 at 370.
        bottle->findBone("高度控制_程序控制")->setY(10 + 90 * level);
        paintSlots(colors, [&](const std::string& slot, Color4F color) {
            color.a = bottle->findSlot(slot)->getColor().a; // some are still unseen
            bottle->findSlot(slot)->setColor(color);
        });
        return bottle;
    }

    // What lies well below the surface and inside the glass is liquid; what is liquid lies there.
    void expectLevel(SkeletonAnimation* bottle)
    {
        const skeleton::Bone* surface = bottle->findBone("高度控制_程序控制");
        const float level = bottle->convertToWorldSpace({ surface->getWorldX(), surface->getWorldY() }).y;
        constexpr float ellipse = 10, wall = 6;
        int wrong = 0;
        for (int y = 0; y < height; y += 2) {
            for (int x = 0; x < width; x += 2) {
                // The half aims at the middle of the pixel. In the bottle's own axes the glass is
                // upright, so the limits below hold for every tilt.
                const Vec2 place = bottle->convertToNodeSpace({ x + 0.5f, y + 0.5f });
                const Color3B color = pixel(x, y);
                // Liquid is told by the strength of its colour: red spans about 155 between its
                // brightest and darkest part, the backdrop at most 56, so 80 parts them.
                const auto [darkest, brightest] = std::minmax({ color.r, color.g, color.b });
                const bool isLiquid = brightest - darkest > 80;
                // The glass reaches 50 to each side of x = 0. A pixel at x = -47 has fromSide 3:
                // inside, yet too near the wall to be required to hold liquid.
                const float fromSide = 50 - std::abs(place.x), fromFoot = place.y - 10;
                const bool isInside = fromSide > -2 && fromFoot > -2 && place.y < 432;
                const bool isDeepInside = fromSide > wall && fromFoot > 46 && place.y < 420; // not in the round of the foot
                const auto row = static_cast<float>(y);
                // Two faults are counted: liquid outside the glass or too high, and a dry spot
                // deep inside below the surface. With the level at 300, liquid in row 312 is wrong
                // but in row 310 is not; a dry spot in row 288 is wrong but in row 290 is not.
                wrong += isLiquid ? !isInside || row > level + ellipse : isDeepInside && row < level - ellipse;
            }
        }
        EXPECT_EQ(wrong, 0);
    }
};

}

TEST_F(Bottle, showsItsLevel)
{
    add({ 70, 30 }, 0.5f, { red });
    add({ 200, 30 }, 2, { red, yellow });
    add({ 330, 30 }, 4, { red, yellow, blue, green });
    draw();
    save(BUILD_FOLDER "/bottle_levels.png");
    for (auto [x, level] : { std::pair(70, 0.5f), { 200, 2.f }, { 330, 4.f } }) {
        // The bottle stands at 30 and add() puts the bone 10 + 90 * level above that, so level 0.5
        // is looked for in row 85 and compared with row 65.
        const int surface = 40 + static_cast<int>(90 * level);
        EXPECT_GT(pixel(x, surface).g, pixel(x, surface - 20).g) << "the surface is lighter";
    }
}

TEST_F(Bottle, liquidStaysLevelWhenItTilts)
{
    const struct {
        float degrees, level;
        Vec2 place;
    } cases[] = { { 30, 3, { 100, 100 } }, { 60, 2, { 40, 150 } }, { 90, 3, { 10, 300 } }, { -60, 1, { 360, 150 } } };
    for (const auto& [degrees, level, place] : cases) {
        SCOPED_TRACE(degrees);
        SkeletonAnimation* bottle = add(place, level, { red, red, red }); // two colours mix to grey where they meet
        bottle->setRotation(degrees);
        bottle->findSlot("瓶子_前")->setAttachment(nullptr); // its lights would count as no liquid
        draw();
        expectLevel(bottle);
        bottle->setSlotsToSetupPose();
        // expectLevel() scans the whole picture, so a bottle left standing would count as liquid
        // outside the glass of the next one.
        bottle->removeFromParent();
    }

    add({ 60, 380 }, 3, { red, yellow, blue })->setRotation(30);
    add({ 60, 150 }, 2, { red, yellow })->setRotation(60);
    add({ 400, 70 }, 3, { red, yellow, blue })->setRotation(-90);
    draw();
    save(BUILD_FOLDER "/bottle_tilted.png");
}

// The stream of a bottle that fills begins at (0, 500); the other one's lip belongs 18 beside it and 20 above.
TEST_F(Bottle, pours)
{
    SkeletonAnimation* receiver = add({ 280, 20 }, 1.5f, { red, yellow });
    receiver->setScale(0.75f);
    receiver->setAnimation(0, "满水柱水位上升_程序控制", false);
    receiver->update(5.f / 30);

    SkeletonAnimation* giver = add({}, 2.6f, { red, blue, yellow });
    giver->setScale(0.75f);
    // Level 2.6 lies four tenths of the way from 3 to 2, hence 73 + 0.4 * 7 = 75.8.
    giver->setRotation(75.8f); // on the way from 73 degrees for three units to 80 for two
    // The giver still stands at (0, 0), already scaled and turned, so the world place of its lip
    // is the offset to take off. Setting scale or rotation after this would move the lip away from
    // the stream. The target (-18, 520) is (0, 500) moved by 18 and 20.
    giver->setPosition(receiver->convertToWorldSpace({ -18, 520 }) - giver->convertToWorldSpace({ 50, 430 }));
    draw();
    save(BUILD_FOLDER "/bottle_pours.png");

    const Vec2 spout = giver->convertToWorldSpace({ 50, 430 });
    EXPECT_GT(pixel(static_cast<int>(spout.x) + 6, static_cast<int>(spout.y) + 2).r, 200) << "it runs over the lip";
}

TEST_F(Bottle, hasWhatTheBoardAsksFor)
{
    // The first bone of each list is the one that the animations must leave alone, so the order
    // matters; the others need only exist.
    const struct {
        std::string name;
        std::vector<std::string> bones, animations;
    } cases[] = {
        { "瓶子", { "高度控制_程序控制", "缩放控制_程序控制" },
            { "水位上升_程序控制", "满水柱水位上升_程序控制", "回退_程序控制" } },
        { "异形瓶_心", { "瓶子_水位_程序控制", "瓶子_水面_程序控制", "大塞子上" },
            { "程序调整_水位待机", "程序调整_水位上涨", "程序调整_满水柱水位上涨", "程序调整_水位回退", "完成反馈" } },
    };
    for (const auto& [name, bones, animations] : cases) {
        auto* bottle = SkeletonAnimation::createWithBinaryFile(name + ".skel", name + ".atlas");
        for (const std::string& bone : bones)
            EXPECT_TRUE(bottle->findBone(bone)) << bone;
        for (const std::string& animation : animations) {
            bottle->findBone(bones[0])->setY(123); // the game's alone: no animation may move it
            EXPECT_TRUE(bottle->setAnimation(0, animation, false)) << animation;
            bottle->update(0.1f);
            EXPECT_EQ(bottle->findBone(bones[0])->getY(), 123) << animation;
        }
    }
}

TEST_F(Bottle, mayBeAHeart)
{
    for (auto [x, y, level, width] :
        { std::tuple(10, 300, 172.f, 0.76f), { 200, 300, 350.f, 0.84f }, { 10, 20, 0.f, 0.05f }, { 200, 20, 92.f, 0.45f } }) {
        auto* heart = SkeletonAnimation::createWithBinaryFile("异形瓶_心.skel", "异形瓶_心.atlas");
        heart->setPosition({ x + 60.f, y + 0.f });
        heart->setScale(0.55f);
        scene->addChild(heart);
        heart->findBone("瓶子_水位_程序控制")->setY(level);
        heart->findBone("瓶子_水面_程序控制")->setScaleX(width);
        heart->findSlot("水_层级1_调色")->setColor(red);
        heart->findSlot("水面_调色")->setColor(red);
        heart->findSlot("水面渐变_调色")->setColor({ 1, 0.7f, 0.72f, 1 });
        if (level == 350) {
            heart->setAnimation(0, "完成反馈", false);
            heart->update(1);
        }
    }
    draw();
    save(BUILD_FOLDER "/bottle_heart.png");
}

TEST_F(Bottle, looksTheSameWhenItIsBaked)
{
    SkeletonAnimation* bottle = add({ 200, 30 }, 0, { red, yellow, blue, green });
    bottle->setAnimation(0, "倒满", false);
    KivBakeNode* baked = KivBakeNode::create();
    baked->setPosition(200, 30);
    scene->addChild(baked);
    baked->setBakeDataFile("瓶子.rb");
    baked->setTexture(director->getTextureCache()->addImage("board.png"));
    baked->playAnimation("倒满", false);
    paintSlots(
        { red, yellow, blue, green }, [&](const std::string& slot, const Color4F& color) { baked->setBakeColor(slot, color); });

    // The first pass compares the pose before any update; each later one follows a step of 1/15
    // second given to both, so they stay at the same time.
    for (int frame = 0; frame < 20; ++frame) {
        baked->setVisible(false);
        bottle->setVisible(true);
        draw();
        // Keeps hold of the first image, as the next draw() puts another in picture.
        const RefPtr<Image> live = picture;
        baked->setVisible(true);
        bottle->setVisible(false);
        draw();
        int different = 0;
        // Counts colour bytes, not pixels: one pixel can add several.
        for (size_t i = 0; i < picture->getLength(); ++i)
            different += std::abs(picture->getData()[i] - live->getData()[i]) > 40;
        EXPECT_LT(different, 1500) << "frame " << frame; // edges: baked places are whole numbers
        if (frame == 10)
            save(BUILD_FOLDER "/bottle_baked.png");
        bottle->update(1 / 15.f);
        baked->update(1 / 15.f);
    }
}
