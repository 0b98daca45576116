// Screens of the package, played as they read: a popup, pages with rewards, and the flight of a bottle that pours.
#include "platform/engine/scene/gl_view.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/script_scene.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "tests/support/package.h"
#include "tests/support/touch_stage.h"

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using testing::ElementsAre;
using vestra::Node;
using vestra::Vec2;

namespace {

// Plays scenes from the package and checks what they tell the game and where their nodes stand.
// One handler writes the name of each call it gets to a list, in order, and keeps the node that
// came with it. A test opens a scene, sets its variables, runs a function by name and lets time
// pass, then compares the list and the places. The list grows until a test clears it, so it is
// cleared before a step whose calls are to be checked alone.
class Screens : public TouchStage {
protected:
    Screens()
    {
        tressil::zappetBtLoader::addMetaToKivLader();
        BTManger::getInstance()->startGame();
        installLocalizedTexts();
        director->getGLView()->setDesignResolutionSize(1080, 2080, vestra::ResolutionPolicy::HeightFixed);
        // With a fixed height the width follows from the shape of the screen, so the middle can be
        // read only after the resolution is set.
        middle = director->getWindowSize().width / 2;
    }
    ~Screens() override { director->getGLView()->setDesignResolutionSize(width, height, vestra::ResolutionPolicy::WidthFixed); }

    void open(const std::string& file)
    {
        screen = ScriptScene::open(scene, file, { { "", [this](const ScriptCall& call) {
                                                       told.push_back(call.name);
                                                       // A later call of the same name replaces the node.
                                                       // The pointer is weak, so it doesn't keep a node
                                                       // alive once its scene is closed.
                                                       nodes[call.name] = call.node;
                                                   } } });
        ASSERT_TRUE(screen);
    }

    ContentPackage package;
    float middle = 0;
    ScriptScene screen;
    std::vector<std::string> told;
    std::map<std::string, vestra::Weak<Node>> nodes; // that came with what was told
};

TEST_F(Screens, thePopupShowsItsNumbersAndTellsItsButtons)
{
    // The panel is 1200 high around the middle of 2080, so it reaches from 440 to 1640. That puts
    // the refill button at 578 and the close button at 1616.
    constexpr float panelFoot = 2080 / 2.f - 600, panelTop = 2080 / 2.f + 600;
    const Vec2 refill { middle, panelFoot + 138 }, close { middle + 450 - 28, panelTop - 24 };

    open("Z5P_体力模块_弹窗_更多生命.quendo");
    const std::pair<const char*, int> variables[] { { "P-当前生命数", 3 }, { "P-生命上限", 5 }, { "P-免费生命数", 0 },
        { "P-金币数", 1000 }, { "P-消耗金币", 900 } };
    for (const auto& [name, value] : variables)
        screen.set(name, value);
    screen.run("生命面板_主页进入页面");
    EXPECT_TRUE(nodes["生命回复倒计时"]);
    advance(0.3f);
    draw();
    save(BUILD_FOLDER "/popup.png");
    told.clear();
    tap(refill);
    advance(0.1f);
    EXPECT_THAT(told, ElementsAre("金币购买生命按钮被点击"));

    // Now the lives are at their limit of 5, so the tap that worked with 3 must tell nothing.
    screen.set("P-当前生命数", 5);
    advance(0.3f);
    told.clear();
    tap(refill);
    advance(0.1f);
    EXPECT_THAT(told, ElementsAre()) << "the button is off";
    tap(close);
    advance(0.3f);
    EXPECT_THAT(told, ElementsAre("更多生命弹窗关闭"));
}

// Otherwise a player who taps on through the pages starts a video.
TEST_F(Screens, collectKeepsItsPlaceAfterAWin)
{
    std::vector<float> heights;
    for (const char* file : { "JRQ_成功模块_界面_奖励结算.quendo", "rc_发放奖励_界面_发放收集_结算宝箱.quendo" }) {
        open(file);
        advance(1);
        // The buttons may have different parents in the two scenes, so their heights are compared
        // in world space.
        kivutils::iterateNode(screen.node(), [&](Node* node) {
            if (node->getName() == "领取按钮")
                heights.push_back(node->getParent()->convertToWorldSpace(node->getPosition()).y);
        });
        screen.close();
    }
    ASSERT_EQ(heights.size(), 2U);
    EXPECT_NEAR(heights[0], heights[1], 1);
}

TEST_F(Screens, theBottleFliesTiltsAndPours)
{
    open("KIV玩法_水瓶类型A_开始倒水.quendo");
    // The bottle holds 3 units and can pour 2, so one stays in it at the end.
    const std::pair<const char*, int> variables[] { { "P-水位", 3 }, { "P-倒水者可倒水位", 2 }, { "P-飞行起点坐标X", 200 },
        { "P-飞行起点坐标Y", 300 }, { "P-飞行终点坐标X", 700 }, { "P-飞行终点坐标Y", 900 } };
    for (const auto& [name, value] : variables)
        screen.set(name, value);
    screen.run("初始化");
    // The node exists in the map only after the function above has run. Its parent is what the
    // test follows.
    const Node* lip = nodes["绑定位置坐标"]->getParent();
    auto place = [&] { return lip->getParent()->convertToWorldSpace(lip->getPosition()); };
    told.clear();

    screen.run("开始倒水");
    frame(0.001f);
    EXPECT_NEAR(place().x, 200 + 50, 5) << "it begins where it stands";
    advance(0.11f);
    // Near the middle of the flight the lip must be above 930, and the tilt within 8 of 36.5
    // degrees.
    EXPECT_GT(place().y, 300 + 430 + 200);
    EXPECT_NEAR(lip->getRotation(), 73 / 2.f, 8);
    advance(0.15f);
    EXPECT_THAT(told, ElementsAre("开始倒水了"));
    EXPECT_NEAR(place().x, 700 - 18, 1) << "its lip is over the other bottle";
    EXPECT_NEAR(place().y, 900 + 520, 1);
    EXPECT_NEAR(lip->getRotation(), 73, 0.1);

    screen.run("倒水");
    advance(0.45f);
    // The list wasn't cleared after the flight, so its first call stands here again.
    EXPECT_THAT(told, ElementsAre("开始倒水了", "回退初始水位", "水位改变值", "水位回退动画播放", "倒水结束了"));
    EXPECT_NEAR(lip->getRotation(), 78, 0.1) << "it holds back the one unit that is left";
}

}
