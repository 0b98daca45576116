/*
 * Helpers that fit, place, hit-test, drag and shield nodes. Dragging joins several of them: a
 * touch is accepted only if it hits the visible node, each move is limited to the window, and the
 * place is written to the user defaults, from which the next dragMove() under the same name
 * starts.
 */
#include "src/debug/overlay/placing.h"

#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/widget/control_button.h"
#include "src/zaroz/tools/control_looks.h"

#include <algorithm>

namespace zaroz::libdebug {

using namespace vestra;

namespace {

// Keeps a dragged node within reach of the finger: in a window 1000 wide, 1200 becomes 990 and -5
// becomes 0.
Vec2 withinReach(Vec2 point)
{
    constexpr float margin = 10;
    const Size window = Director::getInstance()->getWindowSize();
    return { std::min(std::max(point.x, 0.f), window.width - margin), std::min(std::max(point.y, 0.f), window.height - margin) };
}

}

Scene* getVisualScene()
{
    const Director* director = Director::getInstance();
    return director->getNextScene() ? director->getNextScene() : director->getRunningScene();
}

Vec2 posInVisibleSize(float percentX, float percentY)
{
    const Size visible = Director::getInstance()->getVisibleSize();
    return { visible.width * percentX / 100, visible.height * percentY / 100 };
}

Size visualInSize(Node* node, Size most)
{
    const Size size = node->getContentSize();
    // The side that overshoots most decides: 400 x 100 into 200 x 200 gives 2, so the node is
    // scaled by 0.5 and 200 x 50 is returned. Both sides of the limit must be above zero.
    const float excess = std::max(size.width / most.width, size.height / most.height);
    if (excess <= 1)
        return size;
    node->setScale(1 / excess);
    return size * (1 / excess);
}

bool isTouchInNode(const Node* node, Vec2 worldPoint)
{
    // The bounding box lies in the parent's space, so the point is converted there; a node without
    // a parent is never hit. Visibility is not considered.
    return node->getParent() && node->getBoundingBox().containsPoint(node->getParent()->convertToNodeSpace(worldPoint));
}

void dragMove(Node* node, const std::string& name, std::function<void()> onMoved)
{
    const std::string key = "2022_03_11_15_27_LibDebug_DragMove" + name;
    UserDefaults* stored = UserDefaults::getInstance();
    const Size window = Director::getInstance()->getWindowSize();
    const int x = stored->getIntegerForKey(key + "__X__", static_cast<int>(window.width * 0.5));
    const int y = stored->getIntegerForKey(key + "__Y__", static_cast<int>(window.height * 0.9));
    // With nothing stored, a window of 1000 x 800 gives 500, 720. A stored place is limited again,
    // since the window may be smaller now.
    node->setPosition(withinReach(Vec2(x, y)));

    // The listener goes with the node, so the plain pointer is safe.
    TouchListener* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [node](Touch* touch, Event*) {
        const auto* button = dynamic_cast<ControlButton*>(node);
        // The hit test ignores visibility, so a hidden node, or one under a hidden parent, has to
        // be refused here.
        return (!button || button->isEnabled()) && isTouchInNode(node, touch->getLocation()) && node->isVisible()
            && node->hasVisibleParents();
    };
    listener->onTouchMoved = [=](Touch* touch, Event*) {
        node->setPosition(withinReach(touch->getLocation()));
        // Saved at each move, so no end callback is needed. Fractions are cut off: 123.7 is stored
        // as 123.
        stored->setIntegerForKey(key + "__X__", static_cast<int>(node->getPositionX()));
        stored->setIntegerForKey(key + "__Y__", static_cast<int>(node->getPositionY()));
        if (onMoved)
            onMoved();
    };
    Director::getInstance()->getEventDispatcher()->addListener(listener, node);
}

void addShield(Node* node, ShieldPos position)
{
    const bool onTop = position == ShieldPos::Top;
    const std::string name = onTop ? "ControlButton_TopShield_By_Kit" : "ControlButton_BottomShield_By_Kit";
    // The name identifies the shield, so a node gets at most one of each kind however often this
    // is called.
    if (node->getChildByName(name))
        return;
    const Size size = node->getContentSize();
    ControlButton* shield = looks::createEmptyButton();
    shield->setAnchorPoint({ 0.5f, 0.5f });
    // A layer's shield reaches past its edges: for one 100 wide it is 300 wide and centred, which
    // adds 100 on either side.
    shield->setPreferredSize(size * (dynamic_cast<Layer*>(node) ? 3 : 1));
    shield->setPosition(size.width / 2, size.height / 2);
    node->addChild(shield, onTop ? topmost : std::numeric_limits<int>::min(), name);
    node->sortAllChildren();
}

}
