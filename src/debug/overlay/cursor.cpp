/*
 * Hangs a red label and a touch listener on a host node. While a finger is down, the label follows
 * it and reads out its coordinates, and the same points go to the drawing component of the running
 * scene. The label vanishes when the touch ends or is cancelled.
 */
#include "src/debug/overlay/cursor.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/text/label.h"
#include "src/debug/overlay/compo_draw.h"

namespace zaroz::libdebug {

using namespace vestra;

namespace {

void showCoordinates(Label* label, Vec2 point)
{
    label->setString(format("%.1f,%.1f", point.x, point.y));
    // The touch point is in world space but a position counts in the parent's space, hence the
    // conversion; the label sits 10 units higher.
    label->setPosition(label->getParent()->convertToNodeSpace(point) + Vec2(0, 10));
    label->setVisible(true);
}

CompoDraw* trailOfScene() { return CompoDraw::GetOrCreateFrom(Director::getInstance()->getRunningScene()); }

}

void addCursor(Node* host)
{
    const RefPtr<Label> label = Label::create();
    label->setSystemFontSize(30);
    label->setTextColor({ 255, 0, 0, 255 });
    label->setAnchorPoint({ 0, 0.5f });
    host->addChild(label);

    TouchListener* listener = TouchListener::create();
    listener->onTouchBegan = [label](Touch* touch, Event*) {
        showCoordinates(label, touch->getLocation());
        // The former trail stays until here, so each new touch draws on an empty one.
        trailOfScene()->clear();
        trailOfScene()->addBeginPoint(touch->getLocation());
        return true;
    };
    listener->onTouchMoved = [label](Touch* touch, Event*) {
        showCoordinates(label, touch->getLocation());
        trailOfScene()->addMovePoint(touch->getLocation());
    };
    listener->onTouchEnded = listener->onTouchCancelled = [label](Touch*, Event*) { label->setVisible(false); };
    Director::getInstance()->getEventDispatcher()->addListener(listener, host);
}

}
