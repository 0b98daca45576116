/*
 * Lays a layer over a scene and takes touches and keys while it is on stage. Entering registers a
 * touch listener and a key listener ahead of those of earlier layers, and leaving takes them off
 * again. A touch that begins is offered to the receivers inside the layer; the one that accepts is
 * kept in claims and gets the later phases of that touch.
 */
#include "app/phone/modal_layer.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"

#include <limits>

using namespace vestra;

ModalLayer* ModalLayer::openOver(Node& scene)
{
    auto* layer = createWith<ModalLayer>(&ModalLayer::init);
    scene.addChild(layer, std::numeric_limits<int>::max());
    return layer;
}

void ModalLayer::onEnter()
{
    QSBlockTouchLayer::onEnter();
    // Half of the lowest int leaves about a billion steps down before the number would overflow.
    // It counts entries, not layers, so a layer that enters again moves ahead of the others.
    static int priority = std::numeric_limits<int>::min() / 2;
    --priority; // each layer comes before those that were opened earlier
    listeners = { createTouchListener(), createKeyListener() };
    for (EventListener* listener : listeners)
        Director::getInstance()->getEventDispatcher()->addListener(listener, priority);
}

void ModalLayer::onExit()
{
    // The exchange empties the member first and keeps the references in a temporary that lives
    // until the loop ends.
    for (const auto& listener : std::exchange(listeners, {}))
        Director::getInstance()->getEventDispatcher()->removeEventListener(listener);
    claims.clear();
    QSBlockTouchLayer::onExit();
}

// --- Touches ----------------------------------------------------------------------------------------------------------

TouchListener* ModalLayer::createTouchListener()
{
    const auto passOn = [this](auto TouchListener::*phase) {
        return guard(this, [this, phase](Touch* touch, Event* event) {
            // A copy, so that listener and node stay alive if the callback closes the layer, which
            // clears claims. A touch that nobody took finds an empty claim and goes no further.
            const Claim claim = claims[touch->getId()];
            if (phase != &TouchListener::onTouchMoved)
                claims.erase(touch->getId());
            if (claim.listener && claim.listener.get()->*phase)
                (claim.listener.get()->*phase)(touch, event);
        });
    };
    TouchListener* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    // True even when nothing inside wants the touch, or it would reach the game below.
    listener->onTouchBegan = guard(this, [this](Touch* touch, Event* event) { return offerTouch(touch, event), true; });
    listener->onTouchMoved = passOn(&TouchListener::onTouchMoved);
    listener->onTouchEnded = passOn(&TouchListener::onTouchEnded);
    listener->onTouchCancelled = passOn(&TouchListener::onTouchCancelled);
    return listener;
}

void ModalLayer::offerTouch(Touch* touch, Event* event)
{
    for (const auto& [listener, node] : Director::getInstance()->getEventDispatcher()->getTouchReceivers()) {
        if (contains(node) && listener->onTouchBegan && listener->onTouchBegan(touch, event)) {
            claims[touch->getId()] = { listener, node };
            return;
        }
    }
}

bool ModalLayer::contains(const Node* node) const { return node && (node == this || contains(node->getParent())); }

// --- Keys -------------------------------------------------------------------------------------------------------------

KeyboardListener* ModalLayer::createKeyListener()
{
    KeyboardListener* listener = KeyboardListener::create();
    listener->onKeyPressed = [](KeyCode, Event* event) { event->stopPropagation(); };
    listener->onKeyReleased = guard(this, [this](KeyCode key, Event* event) {
        event->stopPropagation();
        // Called through a copy, since the callback may close the layer and so destroy onBack.
        if (const auto callback = onBack; callback && key == KeyCode::Back)
            callback();
    });
    return listener;
}
