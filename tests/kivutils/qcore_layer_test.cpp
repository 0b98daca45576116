#include "platform/engine/draw/sprite.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/text/label.h"
#include "platform/engine/widget/control_button.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/qcore_btn.h"
#include "tests/quendo/scene_source.h"

#include <gmock/gmock.h>

using namespace kivutils;
using namespace vestra;
using testing::ElementsAre;
using Type = quendo::PropertyType;

namespace {

class QCoreLayerTest : public SceneTest {
protected:
    void SetUp() override
    {
        SceneTest::SetUp();
        file.mutable_root()->set_classname(cached("QCoreLayer"));
    }

    // For the root, unlike a name for the owner.
    void nameForRoot(QuendoInfo::Node& node, const std::string& memberName)
    {
        node.set_membervarassignmenttype(1);
        node.set_membervarassignmentname(cached(memberName));
    }
};

TEST_F(QCoreLayerTest, givesItsNodesAndTimelinesByName)
{
    nameForRoot(addNode(*file.mutable_root(), "QSSprite"), "图");
    nameForRoot(addNode(*file.mutable_root(), "QSLabelTTF"), "图");
    addTimeline(1, "in", 0.5f);
    addTimeline(2, "out", 0.5f);
    save("panel.quendo");
    const RefPtr<QCoreLayer> layer = QCoreLayer::Layer("panel");
    ASSERT_TRUE(layer);
    EXPECT_TRUE(layer->getSprite("图")) << "the first of that name";
    EXPECT_FALSE(layer->getLabel("图"));
    EXPECT_FALSE(layer->getQsbVarByName<Node>("没有"));
    EXPECT_FALSE(layer->setCBSpriteName("图", "没有.png"));
    EXPECT_EQ(layer->getAnimTime("in"), 0.5f);
    EXPECT_FALSE(layer->isValidAnim("没有"));

    scene->addChild(layer);
    int ends = 0;
    layer->playAnim("in", [&](float) { ends++; });
    advance(0.6f);
    EXPECT_EQ(ends, 1);

    std::vector<std::string> exits;
    layer->setCbOnExit([&](const std::string& name, QCoreLayer*) { exits.push_back(name); });
    layer->playAnimAndRemoveSelf("out");
    Node* other = Node::create();
    scene->addChild(other);
    layer->changeToOtherParent(other);
    EXPECT_TRUE(exits.empty());
    layer->playAnim("in");
    advance(0.6f);
    EXPECT_TRUE(layer->getParent());
    layer->playAnim("out");
    advance(0.6f);
    EXPECT_FALSE(layer->getParent());
    EXPECT_THAT(exits, ElementsAre("panel"));
}

TEST_F(QCoreLayerTest, aModuleParticleSystemIsFoundOnlyByItsOwnGetter)
{
    nameForRoot(addNode(*file.mutable_root(), "RParticleSystem"), "火花");
    nameForRoot(addNode(*file.mutable_root(), "QSSprite"), "图");
    save("panel.quendo");
    const RefPtr<QCoreLayer> layer = QCoreLayer::Layer("panel");
    ASSERT_TRUE(layer);
    EXPECT_TRUE(layer->getRParticle("火花"));
    EXPECT_FALSE(layer->getParticle("火花"));
    EXPECT_FALSE(layer->getRParticle("图"));
    EXPECT_FALSE(layer->getRParticle("没有"));
}

TEST_F(QCoreLayerTest, theFormForTheScreenIsTaken)
{
    EXPECT_FALSE(readLayer("panel", true));
    save("panel_680x1200.quendo");
    EXPECT_TRUE(readLayer("panel", true));
    save("panel.quendo");
    save("panel_720x1540.quendo");
    std::string shown;
    for (const bool tall : { true, false }) {
        QCoreLayer* layer = readLayer("panel", tall);
        ASSERT_TRUE(layer);
        layer->setCbOnExit([&](const std::string& name, QCoreLayer*) { shown += name + " "; });
        scene->addChild(layer);
        layer->removeFromParent();
    }
    EXPECT_EQ(shown, "panel_720x1540 panel ");
    EXPECT_FALSE(QCoreBtn::Layer("panel")) << "its root is no button";
}

TEST_F(QCoreLayerTest, aButtonClicksOnceUntilItIsReset)
{
    file.mutable_root()->set_classname(cached("QCoreBtn"));
    save("button.quendo");
    QCoreBtn* button = QCoreBtn::Layer("button");
    ASSERT_TRUE(button);
    scene->addChild(button);
    const auto handler = button->onResolveKIVQSControlSelector(button, "OnClickQSBButton");
    ASSERT_TRUE(handler);
    EXPECT_FALSE(button->onResolveKIVQSControlSelector(button, "other"));
    Node* control = ControlButton::create();
    control->setTag(5);
    scene->addChild(control);
    std::vector<int> tags;
    button->clickCallback = [&](QCoreBtn*, int tag) { tags.push_back(tag); };
    auto press = [&](float moved) {
        button->setPosition(0, 0);
        handler(control, Control::TouchDown);
        button->setPosition(moved, 0);
        handler(control, Control::TouchUpInside);
        advance(0.05f);
    };
    press(60);
    EXPECT_THAT(tags, ElementsAre()) << "the list was moved, not the button clicked";
    press(40);
    press(0);
    EXPECT_THAT(tags, ElementsAre(5));
    button->ResetButton();
    press(0);
    button->clScheduOnce(0.01f);
    advance(0.05f);
    EXPECT_THAT(tags, ElementsAre(5, 5, -1));
}

// --- Helpers ------------------------------------------------------------------------------------------------------------

using NodeHelpersTest = Stage;

TEST_F(NodeHelpersTest, aCountdownShowsWhatIsLeft)
{
    auto* label = Label::create();
    scene->addChild(label);
    int seconds = 125;
    showTimingInLable(
        label, [] { return 7; }, false, false);
    showTimingInLable(
        label, [&] { return seconds; }, false, false);
    EXPECT_EQ(label->getString(), "02:05");
    seconds = 3725;
    advance(0.25f);
    EXPECT_EQ(label->getString(), "62:05");
    seconds = -1;
    advance(0.25f);
    EXPECT_EQ(label->getString(), "62:05");
}

TEST_F(NodeHelpersTest, delayedCallsAndLocksEnd)
{
    int calls = 0;
    RU_addCallBack([&] { calls++; }, 0.1f);
    RU_addCallBack([&] { calls++; }, 0.1f);
    const size_t before = scene->getChildrenCount();
    LockScreenForSec(0.1f);
    LockScreenByTag(5);
    EXPECT_EQ(scene->getChildrenCount(), before + 2);
    advance(0.2f);
    EXPECT_EQ(calls, 2);
    unLockScreenByTag(5);
    EXPECT_EQ(scene->getChildrenCount(), before);
}

TEST_F(NodeHelpersTest, walksBearChanges)
{
    auto* parent = Node::create();
    for (const char* name : { "a", "b" }) {
        auto* child = Node::create();
        child->addChild(Node::create(), 0, name + std::string("1"));
        parent->addChild(child, 0, name);
    }
    std::string order;
    iterateNode(parent, [&](Node* node) {
        order += node->getName() + " ";
        parent->removeAllChildren();
    });
    EXPECT_EQ(order, "a a1 b b1 ");
    iterateNode(nullptr, [](Node*) {});
}

TEST_F(NodeHelpersTest, aBarStandsInASpritesPlace)
{
    auto* sprite = Sprite::create();
    const _ProgressArgs args { {}, { 1, 0 }, true, ProgressTimer::BAR };
    EXPECT_FALSE(createQSProgressTimeFromQSSprite(sprite, args));
    scene->addChild(sprite);
    sprite->setPosition(30, 40);
    sprite->setScale(2, 3);
    ProgressTimer* bar = createQSProgressTimeFromQSSprite(sprite, args);
    EXPECT_EQ(bar->getPosition(), (Vec2 { 30, 40 }));
    EXPECT_EQ(bar->getScaleY(), 3);
    EXPECT_EQ(bar->getType(), ProgressTimer::BAR);
    EXPECT_FALSE(sprite->isVisible());
}

TEST_F(QCoreLayerTest, aNestedLayerPlaysTheTimelinesOfItsOwnFile)
{
    addTimeline(1, "inner", 0.5f);
    save("inner.quendo");
    file.clear_sequences();
    addTimeline(1, "outer", 2);
    QuendoInfo::Node& embedded = addNode(*file.mutable_root(), "KIVFile");
    property(embedded, Type::KIVFile, "kivFile").set_intvalue(cached("inner"));
    nameForRoot(embedded, "part");
    save("outer.quendo");

    const RefPtr<QCoreLayer> layer = QCoreLayer::Layer("outer");
    ASSERT_TRUE(layer && layer->getCoreLayer("part"));
    EXPECT_EQ(layer->getAnimTime("outer"), 2);
    EXPECT_FALSE(layer->isValidAnim("inner"));
    EXPECT_EQ(layer->getCoreLayer("part")->getAnimTime("inner"), 0.5f);
}

TEST_F(QCoreLayerTest, hearsACallbackKeyframeByItsEvent)
{
    const RefPtr<QCoreLayer> layer = QCoreLayer::create();
    scene->addChild(layer);
    int calls = 0;
    layer->setCallFuncHandler("landed", [&] { ++calls; });
    for (int keyframe = 0; keyframe < 2; ++keyframe)
        layer->onResolveKIVQSCallFuncSelector(layer, "landed");
    director->getEventDispatcher()->dispatchCustomEvent("__QSCallFuncSelector__landed");
    EXPECT_EQ(calls, 1);
}

}
