/*
 * Checks who hears touches and custom events, and in what order. Touches go to listeners tied to
 * nodes, the node drawn last first; a listener that claims a touch at its beginning hears the rest
 * of it. Custom events follow number priorities, with node listeners between the negative and the
 * positive ones. Handlers leave short notes, and each test compares the notes taken with the order
 * it expects, including when nodes or listeners leave during an event.
 */
#include "platform/engine/input/event_dispatcher.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"

#include <gmock/gmock.h>

using namespace vestra;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Gives each test a fresh director with an empty scene. The frame run in the constructor puts the
// scene on stage, which its nodes need in order to be asked for touches.
class EventTest : public testing::Test {
protected:
    using Phase = EventDispatcher::TouchPhase;

    EventTest()
    {
        director.reset();
        scene = Scene::create();
        director.runScene(scene);
        director.runFrame(0);
    }
    ~EventTest() override
    {
        scene = nullptr;
        director.reset();
    }

    EventDispatcher& events() { return *director.getEventDispatcher(); }

    Node* addNode(int z = 0, Node* parent = nullptr)
    {
        Node* node = Node::create();
        (parent ? parent : scene.get())->addChild(node, z);
        return node;
    }

    // Notes "name+" at the beginning, then "name>", "name." and "name!" for moved, ended and cancelled.
    TouchListener* listen(Node* node, const std::string& name, bool claims = true, bool swallows = false)
    {
        auto* listener = TouchListener::create();
        listener->setSwallowTouches(swallows);
        listener->onTouchBegan = [this, name, claims](Touch*, Event*) {
            notes.push_back(name + "+");
            return claims;
        };
        listener->onTouchMoved = [this, name](Touch*, Event*) { notes.push_back(name + ">"); };
        listener->onTouchEnded = [this, name](Touch*, Event*) { notes.push_back(name + "."); };
        listener->onTouchCancelled = [this, name](Touch*, Event*) { notes.push_back(name + "!"); };
        events().addListener(listener, node);
        return listener;
    }

    void touch(Phase phase, int64_t id = 1, Vec2 point = {}) { events().dispatchTouches(phase, 1, &id, &point); }

    // Empties the notes as well, so the next check sees only what came after.
    std::vector<std::string> takeNotes() { return std::exchange(notes, {}); }

    Director& director = *Director::getInstance();
    RefPtr<Scene> scene;
    std::vector<std::string> notes;
};

// The drawing order is below, behind, page, child, second child, lifted, and the notes are its
// reverse. A negative local order puts a child behind its own parent, and the global order
// outweighs the local -5. Nobody claims, so all are asked.
TEST_F(EventTest, nodesDrawnLastAreAskedFirst)
{
    Node* page = addNode(1);
    listen(addNode(-1, page), "behind", false);
    listen(page, "page", false);
    listen(addNode(0, page), "child", false);
    listen(addNode(0, page), "second child", false);
    listen(addNode(0), "below", false);
    Node* lifted = addNode(-5);
    lifted->setGlobalZOrder(1);
    listen(lifted, "lifted", false);
    touch(Phase::Began);
    EXPECT_THAT(takeNotes(), ElementsAre("lifted+", "second child+", "child+", "page+", "behind+", "below+"));

    page->setLocalZOrder(-1);
    // A new finger, as the first has not been lifted. With the page at -1, "below" is drawn after
    // the page and all its children and comes second, right after "lifted".
    touch(Phase::Began, 2);
    EXPECT_EQ(takeNotes()[1], "below+");
}

// Among equals the node added last is asked first. "not interested" declines, so its wish to
// swallow has no effect; "swallows" claims, so "lowest" is never asked. Later phases reach the two
// that claimed, in the same order.
TEST_F(EventTest, claimsAndSwallowing)
{
    listen(addNode(), "lowest");
    listen(addNode(), "swallows", true, true);
    listen(addNode(), "lets through");
    listen(addNode(), "not interested", false, true);
    touch(Phase::Began);
    touch(Phase::Moved);
    touch(Phase::Ended);
    touch(Phase::Moved); // over
    EXPECT_THAT(takeNotes(),
        ElementsAre("not interested+", "lets through+", "swallows+", "lets through>", "swallows>", "lets through.", "swallows."));
}

TEST_F(EventTest, touchFollowsTheFinger)
{
    Vec2 start, previous, location;
    // Replaces the handler that takes notes. The previous location is that of the last move, (2,
    // 3), not that of the start.
    listen(addNode(), "a")->onTouchMoved = [&](Touch* touch, Event*) {
        start = touch->getStartLocation();
        previous = touch->getPreviousLocation();
        location = touch->getLocation();
    };
    touch(Phase::Began, 1, { 1, 1 });
    touch(Phase::Moved, 1, { 2, 3 });
    touch(Phase::Moved, 1, { 5, 6 });
    // Finger 2 never began, so its move is dropped; otherwise the location would end as (9, 9).
    touch(Phase::Moved, 2, { 9, 9 }); // unknown
    EXPECT_EQ(start, Vec2(1, 1));
    EXPECT_EQ(previous, Vec2(2, 3));
    EXPECT_EQ(location, Vec2(5, 6));
}

TEST_F(EventTest, nodesThatLeaveHearNothingMore)
{
    Node* node = addNode();
    listen(node, "gone");
    // Held here because the node spends a while outside the scene.
    const RefPtr<Node> sleeper = addNode();
    listen(sleeper, "asleep");
    Node* hidden = addNode();
    hidden->setVisible(false);
    listen(hidden, "hidden");
    touch(Phase::Began);
    takeNotes();
    node->removeFromParent();
    // Without cleanup the listener survives the absence, but the touch under way is lost to it:
    // back on stage, it misses the end and hears only the next beginning.
    sleeper->removeFromParentAndCleanup(false);
    touch(Phase::Moved);
    scene->addChild(sleeper);
    touch(Phase::Ended);
    // Being invisible does not silence a node's listener.
    EXPECT_THAT(takeNotes(), ElementsAre("hidden>", "hidden."));
    touch(Phase::Began);
    // "asleep" now comes first because adding it again put it above "hidden".
    EXPECT_THAT(takeNotes(), ElementsAre("asleep+", "hidden+"));
}

TEST_F(EventTest, listenerMayRemoveItsNodeInsideTheTouch)
{
    Node* node = addNode();
    auto* listener = listen(node, "a");
    // Only the beginning is replaced. The handler for the end still notes "a.", so an end
    // delivered to the removed node would show up.
    listener->onTouchBegan = [this, node](Touch*, Event* event) {
        node->removeFromParent();
        // The event keeps its target until the handler returns, even though the node has just left
        // the scene.
        EXPECT_EQ(event->getCurrentTarget(), node);
        notes.push_back("removed");
        return true;
    };
    touch(Phase::Began);
    director.runFrame(0);
    touch(Phase::Ended);
    EXPECT_THAT(takeNotes(), ElementsAre("removed"));
}

TEST_F(EventTest, secondFingerAndCancelling)
{
    listen(addNode(), "a");
    // With a single touch allowed, finger 2 is ignored while finger 1 is down. Cancelling ends
    // that touch, so lifting the finger later brings nothing.
    events().setMultiTouchEnabled(false);
    touch(Phase::Began, 1);
    touch(Phase::Began, 2);
    events().cancelTouches();
    touch(Phase::Ended, 1);
    EXPECT_THAT(takeNotes(), ElementsAre("a+", "a!"));
    events().setMultiTouchEnabled(true);
    touch(Phase::Began, 1);
    touch(Phase::Began, 2);
    EXPECT_THAT(takeNotes(), ElementsAre("a+", "a+"));
}

TEST_F(EventTest, customEventsGoByPriorityThenNodesThenPriority)
{
    const auto hear = [this](const std::string& name) { return [this, name](CustomEvent*) { notes.push_back(name); }; };
    events().addCustomEventListener("e", hear("1"));
    // The largest int is a trap for comparing by subtraction: 2147483647 - (-1) overflows and
    // would sort this listener wrongly.
    events().addListener(CustomEventListener::create("e", hear("last")), 2147483647);
    events().addListener(CustomEventListener::create("e", hear("-1")), -1);
    events().addListener(CustomEventListener::create("e", hear("-2")), -2);
    const RefPtr<Node> byHand = Node::create();
    // Makes the node active without a place in any scene. Its listener comes after those of the
    // scene's nodes, although it was added before them.
    byHand->onEnter();
    events().addListener(CustomEventListener::create("e", hear("entered by hand")), byHand);
    Node* node = addNode();
    events().addListener(CustomEventListener::create("e", hear("node")), node);
    events().addListener(CustomEventListener::create("e", hear("node again")), node);
    events().addCustomEventListener("other", hear("never"));
    events().dispatchCustomEvent("e");
    EXPECT_THAT(takeNotes(), ElementsAre("-2", "-1", "node", "node again", "entered by hand", "1", "last"));

    listen(byHand, "by hand");
    touch(Phase::Began);
    EXPECT_THAT(takeNotes(), IsEmpty()) << "who is not on stage is not asked for touches";
    byHand->onExit();
}

TEST_F(EventTest, replacementMissesTheEventUnderWay)
{
    // Declared before the listener exists, because the handler refers to the variable and reads it
    // only when called.
    CustomEventListener* first = nullptr;
    first = events().addCustomEventListener("e", [&](CustomEvent*) {
        notes.push_back("first");
        // The handler goes on using what it captured after removing itself, so its function must
        // stay alive until it returns.
        events().removeEventListener(first);
        events().addCustomEventListener("e", [&](CustomEvent*) { notes.push_back("replacement"); });
        events().dispatchCustomEvent("e"); // a later one, which it does get
    });
    events().addCustomEventListener("e", [&](CustomEvent* event) {
        notes.push_back("second");
        event->stopPropagation();
    });
    events().addCustomEventListener("e", [&](CustomEvent*) { notes.push_back("never"); });
    events().dispatchCustomEvent("e");
    // One "second" comes from the dispatch nested in the first handler, the other from the outer
    // one resuming. Both stop there, so listeners added after "second" leave no note.
    EXPECT_THAT(takeNotes(), ElementsAre("first", "second", "second"));
}

}
