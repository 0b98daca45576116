#include "platform/engine/text/label.h"
#include "src/kivutils/ru_zappet_layer.h"
#include "src/kivutils/scene_anchors.h"
#include "tests/quendo/script_source.h"
#include "tests/support/fake_scenes.h"

#include <gmock/gmock.h>

using namespace kivutils;
using namespace vestra;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr const char* file = "弹窗.quendo";

struct ScreenTest : Stage {
    FakeScenes scenes;
};

// --- A screen as games write them --------------------------------------------------------------------------------------

class MoreLivesPopup {
public:
    void open(Node* parent, std::function<void(bool bought)> whenDone)
    {
        done = std::move(whenDone);
        scene = ScriptScene::open(parent, file,
            {
                { "点击购买按钮", [this] { scene.set("P-金币是否足够", false); } },
                { "点击关闭按钮",
                    [this] {
                        scene.close();
                        done(false);
                    } },
                { "绑定节点", "倒计时", &countdown },
            });
        scene.set("P-当前体力数", 3);
        scene.run("初始化");
    }
    Weak<Label> countdown;

private:
    std::function<void(bool)> done;
    ScriptScene scene;
};

TEST_F(ScreenTest, aPopupIsATableAndAFewLines)
{
    auto* label = Label::create();
    scenes.onRun(file, "初始化", [&](FakeScene& self) {
        self.tell("绑定节点", "别的", self.getRootNode());
        self.tell("绑定节点", "倒计时", label);
    });
    auto popup = std::make_unique<MoreLivesPopup>();
    std::vector<bool> ends;
    popup->open(scene, [&](bool bought) {
        ends.push_back(bought);
        popup.reset(); // in the middle of its own function
    });
    EXPECT_EQ(popup->countdown.get(), label);
    scenes[file].tell("点击购买按钮");
    EXPECT_THAT(scenes[file].log, ElementsAre("set P-当前体力数 3", "run 初始化", "set P-金币是否足够 否"));
    EXPECT_TRUE(scene->getChildByName(file));

    scenes[file].tell("点击关闭按钮");
    EXPECT_THAT(ends, ElementsAre(false));
    EXPECT_FALSE(scenes[file].isOpen());
    scenes[file].tell("点击关闭按钮");
    EXPECT_EQ(ends.size(), 1u);
}

TEST_F(ScreenTest, aTableGoesWithItsHandle)
{
    int calls = 0;
    const ScriptTable table { { "点", [&] { calls++; } } };
    ScriptScene::open(scene, file, table);
    scenes[file].tell("点");
    EXPECT_EQ(calls, 0);
    EXPECT_TRUE(scenes[file].isOpen()) << "only the answers go";

    ScriptScene::open(scene, file, table).detach();
    scenes[file].tell("点");
    EXPECT_EQ(calls, 1);

    ScriptScene first = ScriptScene::open(scene, file, table);
    ScriptScene copy = first;
    first = {};
    scenes[file].tell("点");
    EXPECT_EQ(calls, 2);
}

TEST_F(ScreenTest, aSceneIsOpenedOnceAndClosedLater)
{
    std::string who;
    ScriptScene first = ScriptScene::openOnce(scene, file, { { "点", [&] { who += "1"; } } });
    ScriptScene second = ScriptScene::openOnce(scene, file, { { "点", [&] { who += "2"; } } });
    EXPECT_EQ(scenes.all().size(), 1u);
    scenes[file].tell("点");
    EXPECT_EQ(who, "2");
    first = {};
    scenes[file].tell("点");
    EXPECT_EQ(who, "22") << "the first handle's end is none of the second's business";

    second.closeAfter(0.5f);
    EXPECT_FALSE(second);
    scenes[file].tell("点");
    EXPECT_EQ(who, "22");
    advance(0.4f);
    EXPECT_TRUE(scenes[file].isOpen());
    advance(0.2f);
    EXPECT_FALSE(scenes[file].isOpen());
}

TEST_F(ScreenTest, embeddedScenesAskForTheirVariables)
{
    ScriptScene bar;
    const ScriptScene screen = ScriptScene::open(scene, file,
        {
            { "金币栏", [](const ScriptScene& part) { part.set("P-金币数", 12); } },
            { "体力栏", [&](const ScriptScene& part) { bar = part; } },
            { "", [](const ScriptScene& part) { part.set("P-其他", true); } },
            { "点", [&] { bar.set("P-体力数", 5); } },
        });
    EXPECT_EQ(scenes[file].announce("金币栏").variable("P-金币数"), "12");
    EXPECT_EQ(scenes[file].announce("星星栏").variable("P-其他"), "是");
    FakeScene& lives = scenes[file].announce("体力栏");
    lives.tell("点");
    EXPECT_EQ(lives.variable("P-体力数"), "5");
}

TEST_F(ScreenTest, aWaitingScriptGoesOnWithTheAnswer)
{
    std::function<void()> goOn;
    ScriptScene screen
        = ScriptScene::open(scene, file, { { "马上", [] {} }, { "稍后", [&](const ScriptCall& call) { goOn = call.later(); } } });
    EXPECT_EQ(scenes[file].tell("马上", "", nullptr, true)->getRunningState(), tressil::Success);
    const auto waiter = scenes[file].tell("稍后", "", nullptr, true);
    EXPECT_EQ(waiter->getRunningState(), tressil::Running);
    screen.close();
    goOn();
    EXPECT_EQ(waiter->getRunningState(), tressil::Success);
}

TEST_F(ScreenTest, aScriptWithoutAnAnswerGoesOnToo)
{
    const ScriptScene screen = ScriptScene::open(scene, file, { { "点", [] { FAIL(); } } });
    EXPECT_EQ(scenes[file].tell("没人管", "", nullptr, true)->getRunningState(), tressil::Success);
}

TEST_F(ScreenTest, withoutAFileNothingHappens)
{
    scenes.remove(file);
    ScriptScene screen = ScriptScene::openOnce(scene, file, { { "点", [] {} } });
    EXPECT_FALSE(screen);
    screen.set("a", 1);
    screen.run("b");
    screen.detach();
    screen.closeAfter(1);
    screen.close();
    EXPECT_FALSE(ScriptScene::open(nullptr, file));
    RUZappetLayer* layer = RUZappetLayer::createZappetLayer(file);
    ASSERT_TRUE(layer);
    layer->setCoderDataVar("a", "1");
    EXPECT_EQ(layer->runTressilWhitFunName("b"), "");
    EXPECT_FALSE(ZappetCompt::LoadZappetComptFile(file));
}

TEST_F(ScreenTest, anchorsAreHiddenAndShownTogether)
{
    auto *top = Node::create(), *bottom = Node::create();
    bottom->setVisible(false);
    top->addChild(Node::create(), 0, "旗");
    top->addChild(Node::create());
    scenes.onRun(file, "设置程序节点", [&](FakeScene& self) {
        self.tell("设置程序节点", "上", top);
        self.tell("设置程序节点", "下", bottom);
        self.tell("设置程序节点", "无");
    });
    SceneAnchors anchors;
    const ScriptScene screen = ScriptScene::open(scene, file, { anchors.row() });
    screen.run("设置程序节点");
    EXPECT_EQ(anchors.get("上"), top);
    EXPECT_EQ(anchors.get("无"), nullptr);
    EXPECT_EQ(anchors.childrenLeft(), "上 : 旗 \n上 : <无名> \n");
    anchors.hideAll();
    anchors.hideAll();
    EXPECT_FALSE(top->isVisible());
    anchors.showAll();
    EXPECT_TRUE(top->isVisible());
    EXPECT_FALSE(bottom->isVisible());
    anchors.removeAllChildren();
    EXPECT_EQ(anchors.childrenLeft(), "");
}

// --- With real files ----------------------------------------------------------------------------------------------------

class ScriptSceneTest : public ScriptTest {
protected:
    void SetUp() override
    {
        ScriptTest::SetUp();
        function("说", { "storageTemporaryVariablesString 名 (getCoderString P-话)", "notifyDevelopment 块 名" });
        save("里.quendo");
        startAnotherFile();
        embed("里", "内");
        function("说", { "storageTemporaryVariablesString 名 外面", "notifyDevelopment 块 名" });
        function("要", { "updateSubZappetVariables 块 内 里面的" });
        function("指", { "storageTemporaryVariablesString 名 指", "notifyDevelopmentWithParamAndNode 块 名 名 内" });
        save("外.quendo");
    }
};

TEST_F(ScriptSceneTest, oneTableHearsEmbeddedFilesUntilTheyHaveTheirOwn)
{
    std::vector<std::string> heard;
    auto hear = [&](const ScriptCall& call) { heard.push_back(call.name); };
    ScriptScene inner;
    ScriptScene outer = ScriptScene::open(scene, "外",
        {
            { "指", &inner },
            { "外面", hear },
            { "里面", hear },
            { "里面的", [&](const ScriptScene& part) { part.set("P-话", "要了"); } },
        });
    ASSERT_TRUE(outer);
    outer.run("要");
    outer.run("说");
    outer.run("指");
    ASSERT_TRUE(inner);
    ZappetErrorInfo error;
    EXPECT_EQ(inner.scripts()->getCoderString("P-话", error), "要了");
    inner.set("P-话", "里面");
    inner.run("说");
    EXPECT_THAT(heard, ElementsAre("外面", "里面"));

    inner = ScriptScene::of(inner.node(), { { "里面", [&] { heard.push_back("自己"); } } });
    inner.run("说");
    outer.run("说");
    EXPECT_THAT(heard, ElementsAre("外面", "里面", "自己", "外面"));
    outer.close();
    advance(0.02f);
    EXPECT_FALSE(inner);
    inner.run("说");
}

TEST_F(ScriptSceneTest, aLayerHearsAllScriptsOfItsFile)
{
    RefPtr<RUZappetLayer> layer = RUZappetLayer::createZappetLayer("外");
    std::vector<std::string> heard;
    layer->registerOnNotify([](const ScriptCall&) { FAIL() << "the latest callback alone is called"; });
    layer->registerOnNotify([&](const ScriptCall& data) { heard.push_back(data.name); });
    layer->registerOnEnter([&] { heard.push_back("enter"); });
    layer->registerOnExit([&] { heard.push_back(layer->getChildren()[0]->isRunning() ? "too early" : "exit"); });
    EXPECT_TRUE(layer->hasTressilWithFuncName("说"));
    EXPECT_FALSE(layer->hasTressilWithFuncName("没有"));
    EXPECT_NE(layer->runTressilWhitFunName("说"), "");
    ScriptScene::of(nullptr).run("说");
    scene->addChild(layer);
    layer->removeFromParent();
    EXPECT_THAT(heard, ElementsAre("外面", "enter", "exit"));
}

TEST_F(ScriptSceneTest, aComponentRemovesItsSceneLater)
{
    ZappetCompt* component = ZappetCompt::LoadZappetComptFile("外");
    ASSERT_TRUE(component);
    RefPtr<Node> shown = component->getOwner();
    scene->addChild(shown);
    component->DelayRemoveOwer(0.1f);
    advance(0.2f);
    EXPECT_FALSE(shown->getParent());

    ZappetCompt* closing = ZappetCompt::LoadZappetComptFile("外");
    scene->addChild(closing->getOwner());
    closing->DelayRemoveOwer(0.1f);
    scene->removeAllChildren();
    advance(0.2f);
}

}
