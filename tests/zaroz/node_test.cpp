/*
 * Exercises what the kit attaches to nodes: components, touches and shields, chains of steps,
 * listeners, requests with a time limit and progress bars. The fixture adds nodes to the scene and
 * runs frames, while callbacks note in steps or in local counters what ran and in which order.
 * Much of it is about lifetime: a node, component or builder goes away while work is pending, and
 * the frames after that show whether something still runs. Those frames are needed, since pending
 * work would otherwise have no chance to show itself.
 */
#include "src/zaroz/node/compo_basic.h"
#include "src/zaroz/node/compo_event.h"
#include "src/zaroz/node/compo_load.h"
#include "src/zaroz/node/compo_progress.h"
#include "src/zaroz/node/lib_then.h"
#include "src/zaroz/node/touch_component.h"

#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/zaroz/button/compo_button.h"
#include "src/zaroz/scene/compo_zappet.h"
#include "src/zaroz/tools/control_looks.h"
#include "src/zaroz/tools/lib_id_pool.h"
#include "tests/support/touch_stage.h"

using namespace zaroz;
using testing::ElementsAre;
using vestra::Vec2;

namespace {

class KitNodeTest : public TouchStage {
protected:
    Node* addNode(const vestra::Rect& rect)
    {
        Node* node = Node::create();
        node->setPosition(rect.origin);
        node->setContentSize(rect.size);
        scene->addChild(node);
        return node;
    }
    // Frames of 0.1 s, so frames(10) is one second.
    void frames(int count)
    {
        for (int i = 0; i < count; ++i)
            frame(0.1f);
    }
    std::vector<std::string> steps;
    // Makes a step that notes its name and hands the wait back to the chain. The name is copied
    // because the step runs long after this call; the fixture itself must outlive the chain.
    auto step(const std::string& name, float wait = 0)
    {
        return [this, name, wait] {
            steps.push_back(name);
            return wait;
        };
    }
};

// --- Components -------------------------------------------------------------------------------------------------------

TEST_F(KitNodeTest, oneOfAKindOnANode)
{
    Node* node = addNode({});
    EXPECT_FALSE(CompoBasic::GetFrom(node));
    CompoBasic* basic = CompoBasic::GetOrCreateFrom(node);
    EXPECT_EQ(CompoBasic::GetOrCreateFrom(node), basic);
    // The node has one of this kind already and does not take another, so the new component is
    // left without an owner.
    CompoBasic* second = CompoBasic::create(node);
    EXPECT_NE(second, basic);
    EXPECT_FALSE(second->getOwner());
    CompoBasic::RemoveFrom(node);
    auto* other = new vestra::Component;
    other->autorelease();
    // A different type under the same name. GetFrom must look at the type as well, or it would
    // hand out an object that is no CompoBasic.
    other->setName(CompoBasic::Name);
    node->addComponent(other);
    EXPECT_FALSE(CompoBasic::GetFrom(node));
    // A plain node gets null here, whereas the ProgressTimer further down gets its component.
    EXPECT_FALSE(CompoProgress::GetOrCreateFrom(node));
}

TEST_F(KitNodeTest, notesPlacesAndFamily)
{
    Node* node = addNode({ 50, 100, 300, 40 });
    Node* a = Node::create();
    Node* b = Node::create();
    node->addChild(a);
    node->addChild(b);
    CompoBasic* basic = CompoBasic::GetOrCreateFrom(node);
    basic->setRefPtr("图标", a);
    EXPECT_EQ(basic->getRefPtr<Node>("图标"), a);
    // Asking for a type the noted node does not have gives null rather than a wrong cast.
    EXPECT_FALSE(basic->getRefPtr<vestra::Sprite>("图标"));
    basic->unifyChildrenGapX({ 1, 0, 1 });
    basic->unifyChildrenPosY();
    // The places mirror each other, 50 from either end of the 300 wide node, and 20 is half its
    // height.
    EXPECT_EQ(a->getPosition(), (Vec2 { 50, 20 }));
    EXPECT_EQ(b->getPosition(), (Vec2 { 250, 20 }));

    EXPECT_THAT(CompoBasic::GetOrCreateFrom(a)->getParentsArray(), ElementsAre(node, scene.get()));
    // Despite the name, asked for a this returns its sibling and its parent as well, not just what
    // lies below a.
    EXPECT_THAT(CompoBasic::GetOrCreateFrom(a)->getChilds(), testing::UnorderedElementsAre(a, b, node));
    node->removeChild(a);
    // The note does not keep the removed child alive, and reads as null instead of pointing to a
    // dead node.
    frame(0);
    EXPECT_FALSE(basic->getRefPtr<Node>("图标"));

    node->setPosition(-20, 590);
    Vec2 offset, position;
    // The node spans x -20 to 280 and y 590 to 630 on a screen 600 high, so it has to move 20
    // right and 30 down. The position returned is its centre after that: (0 + 150, 560 + 20).
    basic->getFitScreenOffset(offset, position, {});
    EXPECT_EQ(offset, (Vec2 { 20, -30 }));
    EXPECT_EQ(position, (Vec2 { 150, 580 }));
    node->setContentSize({ 250.9f, 40 });
    // The fraction of the width is dropped: 200 / 250 is 0.8.
    basic->setMaxWidthByScale(200);
    EXPECT_FLOAT_EQ(node->getScale(), 0.8f);
}

TEST_F(KitNodeTest, plainColoursOutliveTheFrameCache)
{
    ASSERT_TRUE(looks::getSpriteFrameU(looks::red));
    vestra::SpriteFrameCache::getInstance()->removeAll();
    EXPECT_TRUE(looks::getSpriteFrameU(looks::red));
}

TEST_F(KitNodeTest, greyAndBack)
{
    auto* sprite = vestra::Sprite::createWithSpriteFrame(looks::getSpriteFrameU(looks::red));
    sprite->setScale(50);
    sprite->setPosition(100, 100);
    Node* node = addNode({});
    node->addChild(sprite);
    CompoBasic::GetOrCreateFrom(node)->setGreyProgrameStateTree();
    draw();
    // 156.8 + 0.9 + 13.6 is about 171. The margin allows for rounding in the colour channels.
    EXPECT_NEAR(pixel(100, 100).r, 220 * 0.7126 + 60 * 0.0152 + 50 * 0.2722, 2);
    EXPECT_EQ(pixel(100, 100).r, pixel(100, 100).b);
    CompoBasic::GetOrCreateFrom(node)->resetProgrameStateTree();
    draw();
    EXPECT_EQ(pixel(100, 100), (vestra::Color3B { 220, 60, 50 }));
}

// --- Touches ----------------------------------------------------------------------------------------------------------

TEST_F(KitNodeTest, tapsStayNearAndInside)
{
    Node* node = addNode({ 100, 100, 50, 50 });
    auto* touches = TouchComponent::create();
    node->addComponent(touches);
    int taps = 0;
    touches->onClick = [&](Node* owner, TouchComponent*) { taps += owner == node; };
    tap({ 120, 120 });
    tap({ 90, 120 });
    EXPECT_EQ(taps, 1);
    // 12 points away is still inside the node but beyond the default tolerance, and the tap stays
    // lost after coming back.
    drag({ 120, 120 }, { 132, 120 });
    letGo({ 120, 120 });
    EXPECT_EQ(taps, 1) << "wandered off and came back";
    // Zero switches the distance check off. Moving 20 points inside the node now counts, while the
    // next drag ends at x 160, past the edge at 150, and does not.
    touches->moveTolerance = 0;
    drag({ 120, 120 }, { 140, 120 });
    letGo({ 140, 120 });
    drag({ 120, 120 }, { 160, 120 });
    letGo({ 160, 120 });
    EXPECT_EQ(taps, 2);
    // The handler removes the node that is calling it. The component has to get through the rest
    // of that touch, and the second tap must find nothing.
    touches->onClick = [&](Node* owner, TouchComponent*) { owner->removeFromParent(); };
    tap({ 120, 120 });
    tap({ 120, 120 });
}

TEST_F(KitNodeTest, shieldKeepsTouchesFromWhatLiesBelow)
{
    Node* below = addNode({ 0, 0, 400, 600 });
    auto* touches = TouchComponent::create();
    below->addComponent(touches);
    int taps = 0;
    touches->onClick = [&](Node*, TouchComponent*) { ++taps; };
    Node* popup = addNode({});
    setNodeUserEnable(popup, false);
    // Disabling twice leaves one shield, so a single enable below is enough to take it away. The
    // popup has no size of its own, yet the shield covers the tapped point.
    setNodeUserEnable(popup, false);
    EXPECT_EQ(popup->getChildrenCount(), 1u);
    tap({ 200, 200 });
    popup->setVisible(false);
    tap({ 200, 200 });
    EXPECT_EQ(taps, 1) << "a hidden shield lets touches through";
    popup->setVisible(true);
    setNodeUserEnable(popup, true);
    tap({ 200, 200 });
    EXPECT_EQ(taps, 2);
}

// --- Steps ------------------------------------------------------------------------------------------------------------

TEST_F(KitNodeTest, stepsOutliveTheirBuilder)
{
    Node* node = addNode({});
    int polls = 0;
    bool open = false;
    // The builder is gone at the end of this statement; from then on the steps have to hang on the
    // node.
    const auto keys = LibThen(node, "链")
                          .then(step("a", 0.2f))
                          .then(LibThen::Action::Hide)
                          .then([&] { return ++polls < 4; }, [] { return 0.1f; })
                          .then(true, [&] { return open; })
                          .then(step("b"))
                          .exe();
    EXPECT_EQ(keys.size(), 5u);
    EXPECT_TRUE(keys.back().ends_with("_链_LibThen::task5"));
    // Hide comes after the 0.2 s wait of the first step, so it has not run yet.
    EXPECT_TRUE(node->isVisible());
    // One second is ample for the wait and the polls, after which the chain stands still until
    // open is set.
    frames(10);
    EXPECT_FALSE(node->isVisible());
    EXPECT_EQ(polls, 4);
    EXPECT_THAT(steps, ElementsAre("a"));
    open = true;
    frames(2);
    EXPECT_THAT(steps, ElementsAre("a", "b"));
}

TEST_F(KitNodeTest, stepsEndWithTheirNode)
{
    // Returns a number so that it can be called directly and also serve as a step.
    const auto remove = [this] {
        scene->removeAllChildren();
        return 0.f;
    };
    LibThen(addNode({}), "等").then(0.1f).then(step("不到")).exe();
    remove();
    // The second step removes the chain's own node. The steps that follow without a wait still
    // run, and Hide and the animation must cope with the lost node. The next wait ends the chain,
    // so the last step is not reached.
    LibThen(addNode({}), "自己")
        .then(0.1f)
        .then(remove)
        .then(LibThen::Action::Hide)
        .then("动画", 0, false)
        .then(step("a"))
        .then(0.1f)
        .then(step("不到"))
        .exe();
    frames(5);
    EXPECT_THAT(steps, ElementsAre("a"));
}

TEST_F(KitNodeTest, eventsAndDeathOfANode)
{
    Node* node = addNode({});
    Node* other = addNode({});
    std::vector<Node*> heard;
    const auto hear = [&](Node* owner, vestra::CustomEvent*) { heard.push_back(owner); };
    CompoEvent* events = CompoEvent::GetOrCreateFrom(node, "");
    // With true the function is also called at once, which is the single entry expected before the
    // event is sent.
    events->addOneListener("x", hear, true);
    events->addOneListener("x", hear, false);
    CompoEvent::GetOrCreateFrom(other, "")->addOneListener("x", hear, false);
    EXPECT_THAT(heard, ElementsAre(node));
    CompoEvent::DispatchEvent("x");
    // One node entry is from that first call and two are from its two listeners, as the second did
    // not replace the first.
    EXPECT_THAT(heard, testing::UnorderedElementsAre(node, node, node, other));

    int deaths = 0;
    events->addDeleteListener([&](auto*) { ++deaths; }, 1, 1);
    // Taking the component away is not the death of the node: its listeners go, but the delete
    // listener stays silent.
    CompoEvent::RemoveFrom(node);
    EXPECT_EQ(deaths, 0);
    heard.clear();
    CompoEvent::DispatchEvent("x");
    EXPECT_THAT(heard, ElementsAre(other));

    const vestra::RefPtr<vestra::CustomEventListener> bound
        = vestra::CustomEventListener::create("y", [&](auto*) { deaths += 10; });
    director->getEventDispatcher()->addListener(bound, 1);
    const auto binding = vestra::makeRef<Event2CMPT>();
    binding->init({ node }, other, bound);
    // A new component, since the first was removed. One death in the end also shows that the first
    // one's delete listener is gone for good.
    CompoEvent::GetOrCreateFrom(node)->addDeleteListener([&](auto*) { ++deaths; }, 1, 1);
    // The death of one bound node is enough to end the binding, and the event sent afterwards no
    // longer reaches its function.
    node->removeFromParent();
    frames(1);
    EXPECT_EQ(deaths, 1);
    EXPECT_FALSE(binding->isValid());
    director->getEventDispatcher()->dispatchCustomEvent("y");
    EXPECT_EQ(deaths, 1);
}

TEST_F(KitNodeTest, listenersGoWithTheirComponent)
{
    Node* node = addNode({});
    Node* other = addNode({});
    CompoEvent::GetOrCreateFrom(node);
    int heard = 0;
    CompoEvent::create(node)->addOneListener( // which the node does not take
        "x", [&](auto*, auto*) { ++heard; }, false);
    frames(1);
    CompoEvent::DispatchEvent("x");
    EXPECT_EQ(heard, 0);

    const auto binding = vestra::makeRef<Event2CMPT>();
    binding->init({ node }, other, vestra::CustomEventListener::create("y", {}));
    // The component goes first and the other node later. The second removal has to cope with a
    // partner that is no longer there.
    CompoEvent::RemoveFrom(node);
    frames(1);
    other->removeFromParent();
    frames(1);
    EXPECT_FALSE(binding->isValid());
}

TEST_F(KitNodeTest, everyFrameUntilTakenAway)
{
    CompoEvent* events = CompoEvent::GetOrCreateFrom(addNode({}));
    EXPECT_FALSE(events->isStop());
    int calls = 0;
    events->addPerFrameEvent(
        "a", [&] { ++calls; }, true);
    frames(3);
    // One call at once because of the true, then one for each of the three frames.
    EXPECT_EQ(calls, 4);
    events->removePerFrameEvent("");
    events->addPerFrameEvent(
        "a", [&] { ++calls; }, false); // the removal holds for the new function too
    frames(3);
    EXPECT_EQ(calls, 5) << "once more, then never";
}

TEST_F(KitNodeTest, theExamplesRun)
{
    Node* node = addNode({});
    CompoLoad::GetOrCreateFrom(addNode({}))->ReadMe();
    CompoEvent::GetOrCreateFrom(node)->ReadMe();
    CompoButton::ReadMe();
    CompoZappet::ReadMe();
    LibIDPool::ReadMe();
    // Taken after the examples have run but before the frames, because the one node they leave
    // behind is added during those frames.
    const size_t before = scene->getChildrenCount();
    frames(3);
    ASSERT_EQ(scene->getChildrenCount(), before + 1);
    EXPECT_TRUE(CompoEvent::GetFrom(scene->getChildren().back()));
}

// --- Waiting with a time limit ------------------------------------------------------------------------------------------

TEST_F(KitNodeTest, requestIsDoneOrLateButNeverBoth)
{
    CompoLoad* load = CompoLoad::GetOrCreateFrom(addNode({}));
    bool answered = true;
    const auto report = [this](const std::string& name) { return [this, name] { steps.push_back(name); }; };
    // In order: the limit in seconds, the question whether it is done, and what to call at the
    // start, when late and when done.
    load->setUp({ 1, [&] { return answered; }, report("开始"), report("超时"), report("完成") });
    load->run();
    EXPECT_THAT(steps, ElementsAre("开始", "完成"));

    frames(5);
    answered = false;
    load->run();
    // A second run while one is going on is ignored, so the start is noted once.
    load->run();
    // 1.3 s since the first run but 0.8 s since this one. The limit of the finished run must not
    // end the new one.
    frames(8); // the first run's limit passes
    EXPECT_TRUE(load->isRunning());
    frames(4);
    EXPECT_FALSE(load->isRunning());
    // The answer comes after the limit and must not be reported as done as well.
    answered = true;
    frames(3);
    EXPECT_THAT(steps, ElementsAre("开始", "完成", "开始", "超时"));

    answered = false;
    load->run();
    // The start is the fifth entry; with the node gone, neither late nor done may follow.
    scene->removeAllChildren();
    frames(15);
    EXPECT_EQ(steps.size(), 5u);
}

// --- Progress bars ------------------------------------------------------------------------------------------------------

TEST(CompoProgressTest, placesOfValues)
{
    // Places are interpolated between thresholds and held at both ends: 200 is half way from 100
    // to 300, so 500 + 250 = 750.
    const std::vector<int> thresholds { 0, 100, 300 }, places { 0, 500, 1000 };
    const std::pair<int, unsigned> cases[]
        = { { -5, 0 }, { 0, 0 }, { 50, 250 }, { 100, 500 }, { 200, 750 }, { 300, 1000 }, { 400, 1000 } };
    for (const auto& [value, place] : cases)
        EXPECT_EQ(CompoProgress::percent(value, thresholds, places, false), place) << value;
    // With true the place drops to that of the last threshold reached, 100.
    EXPECT_EQ(CompoProgress::percent(150, thresholds, places, true), 500u);
    EXPECT_EQ(CompoProgress::indexIn(thresholds, 99), 0);
    EXPECT_EQ(CompoProgress::indexIn({}, 99), 0);
    // With true the index wraps round at both ends; with false it stops at the last one.
    EXPECT_EQ(CompoProgress::deltaIndex(4, 5, 1, true), 0);
    EXPECT_EQ(CompoProgress::deltaIndex(0, 5, -1, true), 4);
    EXPECT_EQ(CompoProgress::deltaIndex(4, 5, 1, false), 4);
}

TEST_F(KitNodeTest, barTellsEveryStageItPasses)
{
    // A frame of 0.9 s is longer than the whole 0.5 s animation. The stages passed in that one
    // jump must still be told one by one and in order.
    for (const float frameTime : { 0.01f, 0.9f }) { // also when frames are skipped
        SCOPED_TRACE(frameTime);
        steps.clear();
        auto* bar = vestra::ProgressTimer::create(nullptr);
        scene->addChild(bar);
        const auto tell = [this](const std::string& text) { steps.push_back(text); };
        CompoProgress::GetOrCreateFrom(bar)->setUp({ { 0, 100, 300 }, { 0, 500, 1000 },
            [=](bool reached, int stage) { tell(std::to_string(stage) + (reached ? "到" : "未到")); },
            [=](int stage, int left) { tell(std::to_string(stage) + "/" + std::to_string(left)); }, [=] { tell("完"); } });
        EXPECT_EQ(CompoProgress::GetFrom(bar)->runAni(50, 350, 0.5f), 1);
        // The starting value shows at once: 50 lies at place 250 of 1000.
        EXPECT_EQ(bar->getPercentage(), 25);
        for (float passed = 0; passed < 1.2f; passed += frameTime)
            frame(frameTime);
        frame(frameTime);
        EXPECT_EQ(bar->getPercentage(), 100);
        // The first three tell where 50 stands: stage 0 reached, 1 and 2 not. Then come the stages
        // passed, each with the number still ahead, and last the end.
        EXPECT_THAT(steps, ElementsAre("0到", "1未到", "2未到", "1/1", "2/0", "完"));
    }
}

}
