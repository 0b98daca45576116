// Whatever the engine calls may change the tree, end what runs or destroy any node, its own included. Here all of them do
// so at random; the address checks of the development build tell when something dead is touched.

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/clipping.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/layer.h"
#include "tests/support/stage.h"

#include <random>

using namespace vestra;

namespace {

class LifetimeTest;

class Restless : public LayerColor {
public:
    explicit Restless(LifetimeTest& world);
    ~Restless() override;
    void onEnter() override;
    void onExit() override;
    void update(float dt) override;
    void visit(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

    LifetimeTest& world;
};

class LifetimeTest : public Stage {
protected:
    friend class Restless;
    static constexpr size_t mostNodes = 60;

    void SetUp() override
    {
        Stage::SetUp();
        masked = ClippingNode::create(LayerColor::create({ 0, 0, 0, 255 }, 20, 20));
        scene->addChild(masked);
    }
    void TearDown() override
    {
        calm = true;
        masked = nullptr;
        Stage::TearDown();
        EXPECT_EQ(living.size(), 0u) << "somebody keeps a node for good";
    }

    int roll(int sides) { return std::uniform_int_distribution(0, sides - 1)(random); }
    Restless* anyone() { return living[roll(static_cast<int>(living.size()))]; }

    void spawn(Node* parent)
    {
        if (living.size() >= mostNodes)
            return;
        auto node = makeRef<Restless>(*this);
        node->initWithColor({ 255, 0, 0, 99 }, 50, 50);
        parent->addChild(node, roll(3) - 1);
    }

    static bool standsBelow(const Node* node, const Node* above)
    {
        while (node && node != above)
            node = node->getParent();
        return node;
    }

    void move(Node* node, Node* parent)
    {
        const RefPtr<Node> kept = node, parentKept = parent;
        node->removeFromParentAndCleanup(roll(2));
        if (!node->getParent() && !standsBelow(parent, node))
            parent->addChild(node, roll(3) - 1);
    }

    void listen(Node* node)
    {
        EventDispatcher& events = *director->getEventDispatcher();
        auto* touches = TouchListener::create();
        touches->setSwallowTouches(roll(2));
        touches->onTouchBegan = [this](Touch*, Event*) { return disturb(), roll(2) == 0; };
        touches->onTouchMoved = touches->onTouchEnded = touches->onTouchCancelled = [this](Touch*, Event*) { disturb(); };
        events.addListener(touches, node);
        events.addListener(CustomEventListener::create("news", [this](CustomEvent*) { disturb(); }), node);
    }

    void act(Node* node)
    {
        auto* call = CallFunc::create([this] { disturb(); });
        auto* steps = Sequence::create(DelayTime::create(0.02f * static_cast<float>(roll(3))), call, RemoveSelf::create(roll(2)),
            CallFunc::create([this] { disturb(); }));
        node->runAction(roll(2) ? static_cast<Action*>(steps)
                                : Spawn::create(FloatTo::create(0.05f, 0, 1, [this](float) { disturb(); }), steps));
    }

    // One change of the world; what it calls in turn makes further ones, up to a depth.
    void disturb()
    {
        if (calm || depth > 3 || living.empty())
            return;
        ++depth;
        ++changes;
        Restless* node = anyone();
        switch (roll(12)) {
        case 0: spawn(roll(2) ? masked.get() : scene.get()); break;
        case 1:
        case 2: spawn(node); break;
        case 3: node->removeFromParentAndCleanup(roll(2)); break;
        case 4: node->removeAllChildren(); break;
        case 5: move(node, anyone()); break;
        case 6:
            node->scheduleOnce([this](float) { disturb(); }, 0.01f * static_cast<float>(roll(4)), std::to_string(roll(3)));
            break;
        case 7: node->schedule([this](float) { disturb(); }, 0.01f, std::to_string(roll(3))); break;
        case 8: act(node); break;
        case 9: node->cleanup(); break;
        case 10: listen(node); break;
        case 11: director->getEventDispatcher()->dispatchCustomEvent("news"); break;
        }
        --depth;
    }

    RefPtr<Node> masked;
    std::mt19937 random { 1 };
    std::vector<Restless*> living;
    int depth = 0, changes = 0;
    bool calm = false;
};

Restless::Restless(LifetimeTest& world) : world(world) { world.living.push_back(this); }

Restless::~Restless() { std::erase(world.living, this); }

void Restless::onEnter()
{
    LayerColor::onEnter();
    scheduleUpdate();
    world.disturb();
}

void Restless::onExit()
{
    world.disturb();
    LayerColor::onExit();
}

void Restless::update(float) { world.disturb(); }

void Restless::visit(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (world.roll(5) == 0)
        world.disturb();
    LayerColor::visit(renderer, transform, flags);
}

TEST_F(LifetimeTest, anythingMayHappenInsideACallback)
{
    const char* wanted = std::getenv("FUZZ_ROUNDS");
    for (int frames = wanted ? std::atoi(wanted) : 600; frames > 0; --frames) {
        if (living.size() < 5)
            spawn(scene);
        const int64_t finger = roll(3);
        const Vec2 point { 10, 10 };
        director->getEventDispatcher()->dispatchTouches(static_cast<EventDispatcher::TouchPhase>(roll(4)), 1, &finger, &point);
        director->runFrame(0.016f, frames % 20 ? Director::FrameEnd::Visited : Director::FrameEnd::Drawn);
    }
    EXPECT_GT(changes, 1000);
}

}
