/*
 * Checks the handles through which the game drives scenes that come from files. The first tests
 * put fake scenes behind them: a handle sets variables and runs functions, the fake logs it, and
 * tell() sends events the other way into `heard`. The core node tests build nodes and timelines by
 * hand and press them with bare control events. The last ones save real scene files and load them
 * through the same handles. Much here happens a few frames late, so frames have to pass before a
 * click, an end or a removal can be checked.
 */
#include "src/zaroz/scene/compo_zappet.h"
#include "src/zaroz/scene/core_node.h"
#include "src/zaroz/scene/quendo_loader.h"
#include "src/zaroz/scene/zappet_compt.h"

#include "tests/quendo/scene_source.h"
#include "tests/support/fake_scenes.h"
#include "tests/support/log_lines.h"
#include "tests/support/touch_stage.h"

using namespace zaroz;
using testing::ElementsAre;
using testing::IsEmpty;
using vestra::Control;

namespace {

constexpr const char* file = "弹窗.quendo";

struct SceneHandlesTest : TouchStage {
    FakeScenes scenes;
    std::vector<std::string> heard;

    // Puts the listener's name before event and argument, so that `heard` shows who was told:
    // "新关闭!" is 新 hearing 关闭 with "!".
    CompoZappet::OnNotify hear(const std::string& who)
    {
        return [this, who](auto*, auto*, const std::string& name, const std::string& arg, bool, Node*) {
            heard.push_back(who + name + arg);
        };
    }
    // Steps of 10 ms, so a delay of 0.017 s and a timeline of 0.1 s end between the frames of a
    // test and not all in the first one.
    void frames(int count)
    {
        for (int i = 0; i < count; ++i)
            frame(0.01f);
    }
};

TEST_F(SceneHandlesTest, drivesAScreen)
{
    Node* root = CompoZappet::safeLoadFromZappet(file);
    scene->addChild(root);
    CompoZappet* screen = CompoZappet::GetOrCreateFrom(root);
    EXPECT_EQ(screen->getFile(), file);
    screen->registerOnNotify(hear("旧"));
    // This replaces the listener and does not add one: 旧 hears nothing of the event below.
    screen->resetNotify(hear("新"));
    screen->setCoderVar("P-数", "3");
    screen->runFunc("初始化", { { "快", true } });
    CompoZappet::runFunc(root, "进入");
    scenes[file].tell("关闭", "!");
    EXPECT_THAT(scenes[file].log, ElementsAre("set P-数 3", "run 初始化 快=true", "run 进入"));
    EXPECT_THAT(heard, ElementsAre("新关闭!"));
    EXPECT_EQ(screen->getTimelineDuration("没有"), 0);

    int calls = 0;
    CompoZappet::onTimeBegin = [&] { ++calls; };
    // A node without scripts gives an empty result, and the time hook is not called, as nothing
    // runs that could be timed.
    EXPECT_EQ(CompoZappet::GetOrCreateFrom(Node::create())->runFunc("初始化"), "");
    EXPECT_EQ(calls, 0);
    // The hook is static and the lambda above refers to the local `calls`, so it has to be
    // replaced before the test returns.
    CompoZappet::onTimeBegin = [] {};

    // Scripts that somebody keeps may outlive the screen.
    const vestra::RefPtr<FakeScene> scripts(&scenes[file]);
    root->removeFromParent();
    frames(1);
    // The listener went with the screen, so scripts that are still held find nobody to tell.
    scripts->tell("关闭");
    EXPECT_EQ(heard.size(), 1u);
}

TEST_F(SceneHandlesTest, aMissingFileGivesNothing)
{
    // Each of these ways to load has to answer a missing file with null, which callers must check
    // before they add the result to a parent.
    scenes.remove(file);
    EXPECT_FALSE(CompoZappet::safeLoadFromZappet(file));
    EXPECT_FALSE(CompoZappet::safeLoadWithSubNotify<vestra::Layer>(file));
    EXPECT_FALSE(loadZappetCompt(file));
    EXPECT_FALSE(loadCoreLayer(file));
    EXPECT_FALSE(QuendoLoader::ZappetLayer(file));
}

TEST_F(SceneHandlesTest, embeddedFilesSpeakToTheRootOrToTheirOwn)
{
    vestra::RefPtr<FakeScene> outer, inner;
    // Builds the tree that a file with one embedded file would give: two nodes, each paired with
    // its own scripts. Each load makes new ones, so `outer` and `inner` are those of the latest
    // load.
    kivutils::replaceScenes([&](const std::string&) {
        Node *root = Node::create(), *part = Node::create();
        root->addChild(part);
        outer = vestra::makeRef<FakeScene>();
        inner = vestra::makeRef<FakeScene>();
        outer->onAssignKIVZappetKivManagerZappetPath("内", inner);
        return kivutils::LoadedScene { root, outer, { { root, outer }, { part, inner } } };
    });
    for (const bool ownNotify : { false, true }) {
        heard.clear();
        // With one listener the embedded file's events go to the root's, although its own node has
        // one too: 二 is heard as 外二. With sub-listeners it is heard as 内二.
        Node* root = ownNotify ? CompoZappet::loadWithSubNotify(file) : CompoZappet::loadWithOneNotify(file);
        CompoZappet::GetFrom(root)->resetNotify(hear("外"));
        CompoZappet::GetFrom(root->getChildren().front())->resetNotify(hear("内"));
        outer->tell("一");
        inner->tell("二");
        EXPECT_THAT(heard, ElementsAre("外一", ownNotify ? "内二" : "外二"));
    }
}

TEST_F(SceneHandlesTest, popupLeavesInStepsWhateverBecomesOfItsParent)
{
    for (const bool parentGoes : { false, true }) {
        Node* parent = Node::create();
        scene->addChild(parent);
        ZappetCompt* popup = LoadZappetComptFile1(file);
        // A weak reference, so the test does not itself keep the popup alive and can see when it
        // is freed.
        const vestra::Weak<Node> root(popup->getOwner());
        parent->addChild(popup->getOwner());
        popup->notifyCallback = [&, popup](const OnNotifyDevelpData& data) {
            // The popup asks for its own removal from inside its callback, so the removal has to
            // wait: right after the event the root is still in its parent.
            if (data.name == "关闭")
                popup->DelayRemoveOwer(0.017f);
        };
        scenes[file].tell("别的");
        scenes[file].tell("关闭");
        EXPECT_TRUE(root->getParent());
        // With the parent gone first, the removal still pending meets a popup that is no longer in
        // the scene. The five frames, 0.05 s, cover the delay of 0.017 s in both cases.
        if (parentGoes)
            parent->removeFromParent();
        frames(5);
        EXPECT_FALSE(root);
    }
}

TEST_F(SceneHandlesTest, subScenesAreKnownByTheirAnnouncedName)
{
    ZappetCompt* popup = loadZappetCompt(file);
    scene->addChild(popup->getOwner());
    const auto part = vestra::makeRef<FakeScene>();
    // The announcement is made by hand here. The name in it is the key for getSubRRMgr(), and an
    // unknown name gives null.
    popup->onNotifyUpdateSubZappetVariables({ popup->getRRMgr(), part, "按钮" });
    EXPECT_EQ(popup->getSubRRMgr("按钮"), part.get());
    EXPECT_FALSE(popup->getSubRRMgr("别的"));
}

// --- Nodes that scene files build -------------------------------------------------------------------------------------

struct CoreNodeTest : SceneHandlesTest {
    // With the timelines "down" and "up", 0.1 s long.
    template <typename T> T* addCore()
    {
        T* core = T::create();
        auto player = vestra::makeRef<quendo::KIVAnimationManager>();
        player->setRootNode(core);
        vestra::RefVector<quendo::KIVSequence> timelines;
        for (const char* name : { "down", "up" }) {
            auto timeline = vestra::makeRef<quendo::KIVSequence>();
            timeline->setName(name);
            timeline->setDuration(0.1f);
            // The id is the index in the list, taken before the timeline is added: "down" is 0,
            // "up" is 1.
            timeline->setSequenceId(static_cast<int>(timelines.size()));
            timelines.push_back(timeline);
        }
        player->setSequences(timelines);
        // The core gets its timelines through its user object, so this has to be set before
        // something is played or pressed.
        core->setUserObject(player);
        scene->addChild(core);
        return core;
    }
    static void press(CoreLoader* core, std::initializer_list<int> events)
    {
        for (const int event : events)
            core->OnClickQSBButton(nullptr, event);
    }
};

TEST_F(CoreNodeTest, aClickInANestedNodeReachesTheLayerOnce)
{
    CoreLayer* layer = addCore<CoreLayer>();
    CoreNode* button = addCore<CoreNode>();
    button->setTag(7);
    // Assigned as a member, the nested node reports its clicks to the layer, with itself as source
    // and its own tag. The layer turns itself down as a member.
    EXPECT_TRUE(layer->onAssignKIVMemberVariable(layer, "按钮", button));
    EXPECT_FALSE(layer->onAssignKIVMemberVariable(layer, "自己", layer));
    std::vector<int> clicks;
    layer->onCoreClick = [&](CoreLoader* source, int tag) {
        EXPECT_EQ(source, button);
        clicks.push_back(tag);
    };
    // A finger that leaves the button and lifts outside it is no click.
    press(button, { Control::TouchDown, Control::DragOutside, Control::TouchUpOutside });
    frames(5);
    EXPECT_THAT(clicks, IsEmpty());
    press(button, { Control::TouchDown, Control::TouchUpInside });
    frames(5);
    // A second full press without resetButton() in between adds no click.
    press(button, { Control::TouchDown, Control::TouchUpInside });
    frames(5);
    EXPECT_THAT(clicks, ElementsAre(7));
    // The button is reset first, so that the missing click below is due to its removal and not to
    // the press before.
    button->resetButton();
    press(button, { Control::TouchDown, Control::TouchUpInside });
    button->removeFromParent(); // before its click is told
    frames(5);
    EXPECT_THAT(clicks, ElementsAre(7));
}

TEST_F(CoreNodeTest, nodesOfOneName)
{
    CoreNode* core = addCore<CoreNode>();
    QuendoLoader* layer = QuendoLoader::create();
    Node* first = Node::create();
    vestra::Label* second = vestra::Label::create();
    // Both containers are given the same two nodes under one name. The core answers with the last
    // and keeps the full list, while the QuendoLoader stays with the first, a plain node, and so
    // has no label of that name.
    for (Node* node : { first, static_cast<Node*>(second) }) {
        core->onAssignKIVMemberVariable(core, "名", node);
        layer->onAssignKIVMemberVariable(layer, "名", node);
    }
    EXPECT_EQ(core->getNode("名"), second);
    EXPECT_EQ(core->getLabel("名"), second);
    EXPECT_FALSE(core->getSprite("名"));
    EXPECT_THAT(core->getNodes("名"), ElementsAre(first, second));
    EXPECT_EQ(layer->getNode("名"), first);
    EXPECT_FALSE(layer->getLabel("名"));
    // The two nodes have no parent, so they are freed with the frame. The core does not own what
    // it was assigned and must answer null instead of a dead pointer.
    frames(1);
    EXPECT_FALSE(core->getNode("名")) << "the scene is gone";
}

TEST_F(CoreNodeTest, noTouchWhileATimelinePlays)
{
    CoreNode* core = addCore<CoreNode>();
    int ends = 0;
    bool blockedAtEnd = true;
    core->playAnimation(
        "down",
        [&] {
            // The child tagged 8989 is there while the timeline plays and has to be gone before
            // the end is told.
            blockedAtEnd = core->getChildByTag(8989);
            // Starting the same timeline from its own end must not lose the new callback. After
            // 0.15 s the first has ended and `ends` is 1; after 0.3 s the second has added its 10.
            if (++ends == 1)
                core->playAnimation("down", [&] { ends += 10; }); // again, from its own end
        },
        true);
    EXPECT_TRUE(core->getChildByTag(8989));
    frames(15);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(blockedAtEnd);
    frames(15);
    EXPECT_EQ(ends, 11);
}

// --- From real files ---------------------------------------------------------------------------------------------------

struct SceneClassTest : SceneTest {
    // A root of the class, with a button of the class "CoreNode" that a control inside it presses.
    void write(const std::string& className)
    {
        // `file` is the fixture's scene record here and hides the file name constant above.
        file.mutable_root()->set_classname(cached(className));
        QuendoInfo::Node& button = addNode(*file.mutable_root(), "CoreNode");
        button.set_membervarassignmenttype(1);
        button.set_membervarassignmentname(cached("按钮"));
        property(button, quendo::PropertyType::Integer, "tag").set_intvalue(7);
        addTimeline(0, "进入", 0.5f);
        save("core.quendo");
    }
};

TEST_F(SceneClassTest, filesBuildTheKitsClasses)
{
    write("CoreLayer");
    CoreLayer* layer = loadCoreLayer("core.quendo");
    ASSERT_TRUE(layer);
    // The root is a CoreLayer, so asking for a CoreNode gives null and not a node of the wrong
    // class.
    EXPECT_FALSE(loadCoreNode("core.quendo"));
    scene->addChild(layer);
    CoreNode* button = layer->getCoreNode("按钮");
    ASSERT_TRUE(button);
    // Playing returns the timeline's length, and 0 for a name the file does not have.
    EXPECT_EQ(layer->fplayAnimation("进入"), 0.5f);
    EXPECT_EQ(layer->fplayAnimation("没有"), 0);
    int clicked = 0;
    layer->onCoreClick = [&](CoreLoader*, int tag) { clicked = tag; };
    // Fetches the handler by its name, the way a file refers to it, and presses without a real
    // control. The click arrives after the call, hence the wait.
    const auto press = button->onResolveKIVQSControlSelector(button, "OnClickQSBButton");
    press(nullptr, Control::TouchDown);
    press(nullptr, Control::TouchUpInside);
    advance(0.1f);
    EXPECT_EQ(clicked, 7);

    ZappetCompt* component = loadZappetCompt("core.quendo");
    EXPECT_TRUE(component->getCoreLayer());
    EXPECT_FALSE(component->getRRMgr()) << "a file without scripts";
}

TEST_F(SceneClassTest, oneClassNameHasTwoMakers)
{
    write("QuendoLoader");
    // The library passed in decides what the class name makes: with coreLibrary() it is a
    // QuendoLoader, while loadCoreLayer() gets a CoreLayer from the same file.
    auto* layer = dynamic_cast<QuendoLoader*>(QuendoLoader::LayerWithLib("core.quendo", coreLibrary()));
    ASSERT_TRUE(layer);
    EXPECT_TRUE(layer->getNode("按钮"));
    EXPECT_EQ(layer->playAnim("进入"), 0.5f);
    EXPECT_TRUE(loadCoreLayer("core.quendo"));
}

}
