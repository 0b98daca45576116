// The liquid of the package's bottle, as the layers of the board move it.
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/board_item_controller.h"
#include "src/tullo/views/bottle/bottle_spine_view.h"
#include "src/tullo/views/special/heart_view.h"
#include "tests/support/fake_scenes.h"
#include "tests/support/package.h"

#include <gtest/gtest.h>

namespace tullo {
namespace {

// Drives a bottle's liquid with the real tables and skeleton but a fake scene: the test sends the
// messages the scene would send, lets time pass and reads bones and slots. Every test must call
// open(), as the destructor releases the layer without asking whether there is one.
class Liquid : public testing::Test {
protected:
    Liquid()
    {
        GameConfigLoader::ABTestData group;
        group.waterConfigFileName = "水配置.json";
        group.colorConfigFileName = "颜色配置-kiv.csv";
        GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
        ColorConfigLoader::getInstance().loadFromFile("颜色配置-kiv.csv");
        // Drops a table loaded under another configuration, so that the next use reads the one
        // named above. The destructor does the same for the tests that follow.
        WaterConfigLoader::destroyInstance();
        vestra::Director::getInstance()->runScene(stage);
        advance(0);
    }
    ~Liquid() override
    {
        layer->releaseSpineLayer();
        vestra::Director::getInstance()->reset();
        WaterConfigLoader::destroyInstance();
    }

    // The layer is set up with its colours before it has a skeleton. The skeleton arrives through
    // the binding message, after which the liquid can be read from its bones.
    void open(const std::vector<ColorId>& colors)
    {
        layer = BottleSpineView::create("bottle");
        layer->initUI(stage, colors);
        skeleton = spine4::SkeletonAnimation::createWithBinaryFile("瓶子.skel", "瓶子.atlas");
        scenes["bottle"].getRootNode()->addChild(skeleton);
        tell("绑定spine节点", "", skeleton);
    }
    void tell(const std::string& name, const std::string& value = "", vestra::Node* node = nullptr)
    {
        scenes["bottle"].tell(name, value, node);
    }
    void advance(float seconds) { vestra::Director::getInstance()->advance(seconds); }
    float height() const { return skeleton->findBone("高度控制_程序控制")->getY(); }
    // Expected heights come from the table the layer uses, so the tests hold when its numbers are
    // changed.
    float heightOf(float level) const { return WaterConfigLoader::getInstance().getWaterLevelProperty(level).height; }

    ContentPackage package;
    FakeScenes scenes;
    vestra::RefPtr<vestra::Scene> stage { vestra::Scene::create() };
    vestra::RefPtr<BottleSpineView> layer;
    vestra::RefPtr<spine4::SkeletonAnimation> skeleton;
};

TEST_F(Liquid, standsAtItsColorsThenRisesAndFalls)
{
    open({ 1, 2, 2 });
    EXPECT_FLOAT_EQ(height(), heightOf(3));

    layer->setWaterLevel(1);
    std::vector<float> levels;
    layer->setUpdateWaterLevelCallback([&](float level) { levels.push_back(level); });
    // The receiver stands at 1 and the pourer can give 2, so the level rises to 1 + 2 = 3. Both
    // numbers must be told before the message that starts the rise.
    tell("接水者水位", "1");
    tell("倒水者可倒水位", "2");
    tell("水位上升动画播放", "是");
    // Starting the rise moves nothing by itself; only passing time does.
    EXPECT_FLOAT_EQ(height(), heightOf(1));
    advance(1);
    EXPECT_FLOAT_EQ(height(), heightOf(3));
    // The callback reports levels on the way, in rising order, and ends on exactly 3.
    EXPECT_GE(levels.size(), 9U) << "step by step";
    EXPECT_TRUE(std::ranges::is_sorted(levels));
    EXPECT_EQ(levels.back(), 3);

    // The way back is told as a start and a change: 3 - 2 = 1.
    tell("回退初始水位", "3");
    tell("水位改变值", "-2");
    tell("水位回退动画播放");
    EXPECT_FLOAT_EQ(height(), heightOf(3));
    advance(1);
    EXPECT_FLOAT_EQ(height(), heightOf(1));

    // 3 + 2 would be 5, so the rise is cut at 4.
    tell("接水者水位", "3");
    tell("倒水者可倒水位", "2");
    tell("水位上升动画播放", "否");
    advance(1);
    EXPECT_FLOAT_EQ(height(), heightOf(4)) << "a bottle holds no more";
}

TEST_F(Liquid, aBakedBottleTakesTheColorsInPlaceOfTheSkeleton)
{
    open({ 1, 2 });
    KivBakeNode* baked = KivBakeNode::create();
    scenes["bottle"].getRootNode()->addChild(baked);
    // Once a baked node is bound, it receives the colours that the slot messages would otherwise
    // put on the skeleton.
    tell("绑定bake节点", "", baked);
    const vestra::Color4F before = skeleton->findSlot("水_层级2_调色")->getColor();
    for (const char* slot : { "水_层级1_调色", "水_层级2_调色", "水_层级3_调色", "水_水面光_调色" })
        tell(slot);

    const auto& colors = ColorConfigLoader::getInstance();
    EXPECT_EQ(baked->getBakeColor("水_层级1_调色"), colors.getColor(1));
    EXPECT_EQ(baked->getBakeColor("水_层级2_调色"), colors.getColor(2));
    // The surface takes its colour from the top unit, here colour 2.
    EXPECT_EQ(baked->getBakeColor("水_水面光_调色"), colors.getSurfaceColor(2));
    EXPECT_EQ(skeleton->findSlot("水_层级2_调色")->getColor(), before);
    // With two units the third slot is empty. The skeleton would lose its attachment there, but it
    // is left alone while the baked node is in charge.
    EXPECT_TRUE(skeleton->findSlot("水_层级3_调色")->getAttachment());
}

// The gourd's lower belly takes eight units and its upper one four.
TEST_F(Liquid, theGourdFillsAndDrainsAcrossItsWaist)
{
    // The gourd does not use this bottle, but the destructor needs a layer.
    open({});
    const auto model = vestra::makeRef<BoardItemModel>(12);
    model->setType(BoardItemModelType::COMPLICATED);
    model->setComplicatedType(2);
    model->setComplicatedColorId(1);
    const auto controller = vestra::makeRef<BoardItemController>(model.get());
    const auto gourd = vestra::makeRef<HeartView>(controller.get(), nullptr);
    stage->addChild(gourd);
    gourd->initUI();
    // The skeleton must be the gourd's first child; any other node would make the cast throw.
    auto& shape = dynamic_cast<spine4::SkeletonAnimation&>(*gourd->getChildren().front());
    HeartConfigLoader table;
    ASSERT_TRUE(table.load(2));

    int filled = 0;
    // Each number is the count to reach from the one before. The steps cross the waist both ways,
    // stop exactly on it at 8, and include full and empty.
    for (const int units : { 6, 10, 7, 8, 5, 9, 8, 6, 12, 9, 12, 0, 3 }) {
        SCOPED_TRACE(units);
        const int before = static_cast<int>(model->getItems().size());
        int ends = 0;
        if (units < before) {
            // The model changes before the view is told, in both branches, and the view gets the
            // count that was moved.
            model->pop(before - units);
            gourd->playPopAnimation(before - units, [&] { ++ends; });
        } else {
            for (int i = before; i < units; ++i) {
                const auto unit = vestra::makeRef<ItemModel>();
                unit->setColor(1);
                model->pushItem(unit);
            }
            gourd->playWaterInAnimation(
                0, 1, before, units - before, { true, false }, [&] { ++ends; }, [&] { ++filled; });
            if (units == 12)
                gourd->onFinished(true);
        }
        advance(4);
        EXPECT_EQ(ends, 1);
        // The lower belly takes the first eight and the upper one the rest: 10 units stand at 8
        // and 2, 7 units at 7 and 0.
        EXPECT_NEAR(shape.findBone("下水位")->getY(), table.getWaterProperty(1, std::min(units, 8)).y, 0.1);
        EXPECT_NEAR(shape.findBone("上水位")->getY(), table.getWaterProperty(2, std::max(units - 8, 0)).y, 0.1);
    }
    // The second callback runs only for a gourd that has become full, and 12 is reached twice.
    EXPECT_EQ(filled, 2);
}

TEST_F(Liquid, slotsTakeTheColorsOfTheUnits)
{
    open({ 1, 2 });
    std::vector<std::string> others;
    // The handler gets just the calls the layer does not deal with itself: the slot messages stay
    // out of the list, the end of the pour gets through.
    layer->setNotifyHandler([&](const kivutils::ScriptCall& call) { others.push_back(call.name); });
    for (const char* slot :
        { "水_层级1_调色", "水_层级2_调色", "水_层级3_调色", "水_水面上层_调色", "水_水面光_调色", "水滴_调色" })
        tell(slot);
    tell("倒水结束了");
    EXPECT_EQ(others, std::vector<std::string> { "倒水结束了" });

    const auto& colors = ColorConfigLoader::getInstance();
    EXPECT_EQ(skeleton->findSlot("水_层级1_调色")->getColor(), colors.getColor(1));
    EXPECT_EQ(skeleton->findSlot("水_水面上层_调色")->getColor(), colors.getColor(2));
    EXPECT_EQ(skeleton->findSlot("水_水面光_调色")->getColor(), colors.getSurfaceColor(2));
    // There is no third unit, so the slot shows nothing.
    EXPECT_FALSE(skeleton->findSlot("水_层级3_调色")->getAttachment());

    // The alphas run from the bottom unit up. The second unit is the top one, so the surface fades
    // with it while the first stays opaque.
    layer->setLayerColorsAlpha({ 1, 0.5F });
    EXPECT_EQ(skeleton->findSlot("水_层级2_调色")->getColor().a, 0.5F);
    EXPECT_EQ(skeleton->findSlot("水_水面下层_调色")->getColor().a, 0.5F);
    EXPECT_EQ(skeleton->findSlot("水_层级1_调色")->getColor().a, 1);

    // From here messages no longer reach the handler, and the layer leaves its parent a moment
    // later. The destructor releases it once more, so a second call must be possible.
    layer->releaseSpineLayer();
    tell("倒水结束了");
    EXPECT_EQ(others.size(), 1U) << "it has ended";
    advance(0.1F);
    EXPECT_FALSE(layer->getParent());
}

}
}
