/*
 * Claims touches for a node and turns those that stay close to their start into clicks. A touch is
 * accepted or refused when it begins; moving too far ends its chance of a click, and lifting the
 * finger inside the bounds calls onClick. The listener is registered only while the component has
 * an owner and is enabled for touches. Shields are the same component with swallowing on and the
 * bounds check off.
 */
#include "src/zaroz/node/touch_component.h"

#include "platform/engine/input/touch_methods.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

namespace zaroz {

using vestra::Event;
using vestra::Node;
using vestra::Touch;

namespace {

constexpr int shieldTag = 8989;

}

TouchComponent* TouchComponent::create() { return vestra::adoptForFrame(new TouchComponent); }

TouchComponent* TouchComponent::createSwallows()
{
    TouchComponent* component = create();
    component->setSwallowsTouches(true);
    return component;
}

TouchComponent* TouchComponent::createShield()
{
    TouchComponent* component = createSwallows();
    component->setTouchOwnerBoundsOnly(false);
    return component;
}

TouchComponent::TouchComponent()
{
    setName(kTouchComponentName);
    listener = vestra::listenWithMethodsOf(this);
}

TouchComponent::~TouchComponent() { vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(listener); }

void TouchComponent::setTouchEnabled(bool on)
{
    if (on == touchEnabled)
        return;
    touchEnabled = on;
    listen();
}

void TouchComponent::onAdd() { listen(); }

void TouchComponent::onRemove() { vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(listener); }

// Removing first means the listener is never registered twice, whatever led here. Without an
// owner, or with touches off, it stays removed.
void TouchComponent::listen()
{
    vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(listener);
    if (touchEnabled && getOwner())
        vestra::Director::getInstance()->getEventDispatcher()->addListener(listener, getOwner());
}

bool TouchComponent::isInside(const Touch* touch) const { return !ownerBoundsOnly || isTouchedInNode(getOwner(), touch); }

// Returning false leaves the touch to others. The parents are checked too, because a node's own
// flag stays true when an ancestor is hidden.
bool TouchComponent::onTouchBegan(Touch* touch, Event*)
{
    const Node* owner = getOwner();
    if (!owner || !isEnabled() || !owner->isVisible() || hasHiddenParents(owner) || !isInside(touch))
        return false;
    tracking = true;
    startLocation = touch->getLocation();
    return true;
}

void TouchComponent::onTouchMoved(Touch* touch, Event*)
{
    // With a tolerance of 10, a distance of 10 still counts and 11 does not. Coming back does not
    // help, as only a new touch sets tracking again.
    if (moveTolerance >= 1 && startLocation.distance(touch->getLocation()) > static_cast<float>(moveTolerance))
        tracking = false;
}

void TouchComponent::onTouchEnded(Touch* touch, Event*)
{
    if (!getOwner() || !tracking || !isInside(touch))
        return;
    tracking = false;
    // The references made for the call keep the node and this component alive until the click
    // function returns.
    if (const auto click = onClick) // it may replace itself, or remove this component
        click(vestra::RefPtr<Node>(getOwner()), vestra::RefPtr<TouchComponent>(this));
}

void TouchComponent::onTouchCancelled(Touch*, Event*) { tracking = false; }

// --- Questions and shields --------------------------------------------------------------------------------------------

bool isPointInNode(const Node* node, const vestra::Vec2& worldPoint)
{
    // The bounding box is in the parent's coordinates, so the point is converted to those and not
    // to the node's own. Without a parent the world point is used as it is.
    const Node* parent = node->getParent();
    return node->getBoundingBox().containsPoint(parent ? parent->convertToNodeSpace(worldPoint) : worldPoint);
}

bool isTouchedInNode(const Node* node, const Touch* touch) { return isPointInNode(node, touch->getLocation()); }

bool hasHiddenParents(const Node* node) { return !node->hasVisibleParents(); }

// A node that already has a component of this name keeps it and gets no shield.
// delSwallowTouchToNode() goes by the name as well, so it removes a tap component just the same.
void addSwallowTouchToNode(Node* node)
{
    if (!node->getComponent(kTouchComponentName))
        node->addComponent(TouchComponent::createShield());
}

void delSwallowTouchToNode(Node* node) { node->removeComponent(kTouchComponentName); }

void setNodeUserEnable(Node* node, bool enable, int shieldZOrder)
{
    if (enable)
        return node->removeChildByTag(shieldTag);
    // The tagged child is the only record of the state; this check keeps repeated calls from
    // stacking shields that one enabling call might not clear.
    if (node->getChildByTag(shieldTag))
        return;
    Node* shield = Node::create();
    // The shield node is given no size and needs none, since its component claims touches outside
    // its owner too.
    shield->addComponent(TouchComponent::createShield());
    node->addChild(shield, shieldZOrder, shieldTag);
}

}
