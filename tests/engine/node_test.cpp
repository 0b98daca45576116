#include "platform/engine/scene/layer.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>

using namespace vestra;
using testing::ElementsAre;

namespace {

using NodeTest = Stage;

void expectNear(Vec2 actual, Vec2 expected)
{
    EXPECT_NEAR(actual.x, expected.x, 0.001f);
    EXPECT_NEAR(actual.y, expected.y, 0.001f);
}

// --- Transform --------------------------------------------------------------------------------------------------------

TEST_F(NodeTest, theAnchorIsTheCentreOfScaleAndRotation)
{
    Node* node = Node::create();
    node->setContentSize({ 100, 40 });
    node->setAnchorPoint({ 0.5f, 0.5f });
    node->setPosition(200, 300);
    node->setScale(2);
    node->setRotation(90); // clockwise: what pointed right points down
    expectNear(node->convertToWorldSpaceAR({ 0, 0 }), { 200, 300 });
    expectNear(node->convertToWorldSpace({ 100, 20 }), { 200, 200 });
    expectNear(node->convertToNodeSpace({ 200, 200 }), { 100, 20 });
    const Rect box = node->getBoundingBox();
    expectNear(box.origin, { 160, 200 });
    expectNear({ box.size.width, box.size.height }, { 80, 200 });
}

TEST_F(NodeTest, anIgnoredAnchorPutsTheCornerAtThePosition)
{
    Node* node = Node::create();
    node->setContentSize({ 100, 40 });
    node->setAnchorPoint({ 0.5f, 0.5f });
    node->setIgnoreAnchorPointForPosition(true);
    node->setPosition(10, 10);
    expectNear(node->convertToWorldSpace({ 0, 0 }), { 10, 10 });
    node->setScale(3); // still about the middle
    expectNear(node->convertToWorldSpace({ 50, 20 }), { 60, 30 });
}

TEST_F(NodeTest, worldSpaceGoesThroughAllAncestorsWithoutAnyFrame)
{
    Node *outer = Node::create(), *inner = Node::create();
    outer->setPosition(100, 0);
    outer->setScale(2);
    inner->setPosition(10, 5);
    outer->addChild(inner);
    expectNear(inner->convertToWorldSpace({ 1, 1 }), { 122, 12 });
    outer->setPosition(0, 0);
    expectNear(inner->convertToWorldSpace({ 1, 1 }), { 22, 12 });
}

// --- The tree ---------------------------------------------------------------------------------------------------------

TEST_F(NodeTest, childrenAreOrderedByZThenByAdding)
{
    auto named = [this](const char* name, int z) {
        Node* node = Node::create();
        scene->addChild(node, z, name);
        return node;
    };
    Node* first = named("a", 0);
    named("b", 0);
    named("c", -1);
    named("d", 2'147'483'647);
    first->setLocalZOrder(5);
    first->setLocalZOrder(0); // back in its former place
    scene->sortAllChildren();
    std::vector<std::string> names;
    for (const auto& child : scene->getChildren())
        names.push_back(child->getName());
    EXPECT_THAT(names, ElementsAre("c", "a", "b", "d"));
}

TEST_F(NodeTest, aNodeMayRemoveItselfWhileItIsCalled)
{
    struct Suicidal : Node {
        void onEnter() override
        {
            Node::onEnter();
            removeFromParent();
        }
        void update(float) override { removeFromParent(); }
        void visit(Renderer* renderer, const Mat4& transform, uint32_t flags) override
        {
            removeFromParent();
            Node::visit(renderer, transform, flags);
        }
    };
    for (int way = 0; way < 3; ++way) {
        auto node = makeRef<Suicidal>();
        Weak<Node> seen(node.get());
        if (way == 0)
            scene->addChild(node);
        else
            scene->Node::addChild(node);
        if (way == 1)
            node->scheduleUpdate();
        node = nullptr;
        advance(0.1f);
        EXPECT_FALSE(seen.get()) << way;
    }
    EXPECT_EQ(scene->getChildrenCount(), 0u);
}

TEST_F(NodeTest, movingWithoutCleanUpKeepsTimersAndActions)
{
    int ticks = 0;
    RefPtr<Node> node = Node::create();
    node->schedule([&](float) { ++ticks; }, 0.1f, "tick");
    advance(1);
    EXPECT_EQ(ticks, 0) << "off stage time stands still";
    scene->addChild(node);
    advance(0.55f);
    EXPECT_EQ(ticks, 5);
    node->removeFromParentAndCleanup(false);
    advance(1);
    EXPECT_EQ(ticks, 5);
    scene->addChild(node);
    advance(0.2f);
    EXPECT_EQ(ticks, 7);
    node->removeFromParent();
    scene->addChild(node);
    advance(1);
    EXPECT_EQ(ticks, 7) << "removal with clean-up ends the timer";
}

TEST_F(NodeTest, componentsLearnThatTheirOwnerIsDying)
{
    struct Witness : Component {
        explicit Witness(std::vector<std::string>& log) : log(log) { }
        void onAdd() override { log.push_back("add"); }
        void onEnter() override { log.push_back("enter"); }
        void onExit() override { log.push_back("exit"); }
        void onRemove() override
        {
            RefPtr<Node> owner = getOwner(); // holding a dying owner for a while is harmless
            log.push_back(owner->isBeingDestroyed() ? "dying" : "remove");
        }
        std::vector<std::string>& log;
    };
    std::vector<std::string> log;
    RefPtr<Node> node = Node::create();
    auto add = [&](const char* name) {
        auto component = makeRef<Witness>(log);
        component->setName(name);
        return node->addComponent(component);
    };
    EXPECT_TRUE(add("one"));
    EXPECT_FALSE(add("one"));
    scene->addChild(node);
    node->removeComponent("one");
    EXPECT_TRUE(add("two"));
    node->removeFromParent();
    director->runFrame(0);
    node = nullptr;
    EXPECT_THAT(log, ElementsAre("add", "enter", "exit", "remove", "add", "enter", "exit", "dying"));
}

// --- Colour and drawing -----------------------------------------------------------------------------------------------

TEST_F(NodeTest, opacityIsHandedDownOnlyWhileCascading)
{
    Node *parent = Node::create(), *child = Node::create();
    parent->setOpacity(128);
    child->setOpacity(128);
    parent->setCascadeOpacityEnabled(true);
    parent->addChild(child);
    EXPECT_EQ(child->getDisplayedOpacity(), 64);
    child->setOpacity(255);
    EXPECT_EQ(child->getDisplayedOpacity(), 128);
    parent->setCascadeOpacityEnabled(false);
    EXPECT_EQ(child->getDisplayedOpacity(), 255);
}

TEST_F(NodeTest, laterSiblingsAndHigherOrdersCoverOthers)
{
    auto layer = [this](Color4B color, float x) {
        LayerColor* node = LayerColor::create(color, 100, 100);
        node->setPosition(x, 100);
        scene->addChild(node);
        return node;
    };
    const Color3B red { 255, 0, 0 }, green { 0, 255, 0 };
    LayerColor* lower = layer(Color4B(red), 100);
    layer(Color4B(green), 150);
    draw();
    EXPECT_EQ(pixel(110, 110), red);
    EXPECT_EQ(pixel(160, 110), green);
    EXPECT_EQ(pixel(110, 90), (Color3B {}));
    lower->setGlobalZOrder(1);
    draw();
    EXPECT_EQ(pixel(160, 110), red);
    lower->setVisible(false);
    draw();
    EXPECT_EQ(pixel(160, 110), green);
    EXPECT_EQ(pixel(110, 110), (Color3B {}));
}

}
