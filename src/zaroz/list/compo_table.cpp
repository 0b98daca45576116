/*
 * Puts a table view into the owner node and drives it with touches that the component catches
 * itself. setUp has to come before the other calls: it fits the owner to its markers, measures the
 * blank spaces, then builds the table and two touch nodes. The model is source and delegate of the
 * table and holds the parameters and insets that both sides read, so reloadData changes it before
 * the table loads. One finger at a time moves the list; further ones are swallowed.
 */
#include "src/zaroz/list/compo_table.h"

#include "platform/engine/input/touch_methods.h"
#include "platform/engine/scene/director.h"
#include "src/zaroz/node/touch_component.h"

#include <cmath>

namespace zaroz {

using vestra::Event;
using vestra::Rect;
using vestra::Size;
using vestra::Touch;

namespace {

constexpr float tapRadius = 10; // a finger that has gone this far does not tap any more

vestra::EventDispatcher& dispatcher() { return *vestra::Director::getInstance()->getEventDispatcher(); }

// Where a marker stands, beside the node.
Vec2 placeBeside(const Node* node, const Node* marker)
{
    // The way leads through world space, since the marker may hang elsewhere in the tree. A node
    // without a parent is taken to stand in world space already.
    const Vec2 place
        = marker->getParent() ? marker->getParent()->convertToWorldSpace(marker->getPosition()) : marker->getPosition();
    return node->getParent() ? node->getParent()->convertToNodeSpace(place) : place;
}

}

// --- Setting up -------------------------------------------------------------------------------------------------------

void CompoTable::setUp(const CompoTableParams& newParams)
{
    // The table's name doubles as the sign that the list is built. A second call changes nothing,
    // not even the parameters.
    if (getOwner()->getChildByName(CompoTableView::Name))
        return;
    model->params = newParams;
    // The edges move first, because both insets are measured from the owner's final box. A top
    // edge at 500 and an inset marker at 440 give a top inset of 60.
    moveEdges(newParams);
    if (newParams.topInsetNode)
        model->topInset = getOwner()->getBoundingBox().getMaxY() - placeBeside(getOwner(), newParams.topInsetNode).y;
    model->bottomInset = insetBelow(newParams.bottomInsetNode);
    // Both insets must be known by now: cell sizes and the touch area are worked out from them.
    buildTable();
    buildTouchNodes();
}

// Moves one edge to its marker and keeps the other.
void CompoTable::moveEdges(const CompoTableParams& markers)
{
    Node* owner = getOwner();
    const float width = owner->getContentSize().width;
    if (markers.bottomEdgeNode) {
        const Rect box = owner->getBoundingBox();
        const float bottom = placeBeside(owner, markers.bottomEdgeNode).y;
        // With the anchor in the top left corner, the top edge stays put while the height changes.
        // A box from 100 to 500 and a marker at 150 give a height of 350.
        owner->setAnchorPoint({ 0, 1 });
        owner->setPosition(box.getMinX(), box.getMaxY());
        owner->setContentSize({ width, box.getMaxY() - bottom });
    }
    if (markers.topEdgeNode) {
        // The box is read again, since the bottom edge may just have moved. This time the bottom
        // left corner stays put.
        const Rect box = owner->getBoundingBox();
        const float top = placeBeside(owner, markers.topEdgeNode).y;
        owner->setAnchorPoint({});
        owner->setPosition(box.origin);
        owner->setContentSize({ width, top - box.getMinY() });
    }
}

float CompoTable::insetBelow(Node* marker) const
{
    return marker ? placeBeside(getOwner(), marker).y - getOwner()->getBoundingBox().getMinY() : 0;
}

void CompoTable::buildTable()
{
    const CompoTableParams& params = model->params;
    // There is no table yet, so with prebuildCells the functions of the parameters must cope with
    // a null table. The cell handed to cellAtIndex is the one that is kept.
    for (int64_t i = 0; params.prebuildCells && i < params.numberOfCells(nullptr); ++i) {
        vestra::TableViewCell* cell = vestra::TableViewCell::create();
        cell->setIdx(i);
        params.cellAtIndex(nullptr, cell, i);
        model->insertCell(i, cell);
    }
    tableView = CompoTableView::create(model.get(), getOwner()->getContentSize());
    tableView->setDelegate(model.get());
    tableView->setDirection(static_cast<vestra::ScrollArea::Direction>(params.direction));
    tableView->setVerticalFillOrder(params.fillOrder, true);
    tableView->bounceAllowed = params.bounceable;
    // The component passes touches on by hand, so the table does not listen for them itself.
    tableView->setTouchEnabled(false);
    getOwner()->addChild(tableView, params.zOrder, CompoTableView::Name);
}

void CompoTable::buildTouchNodes()
{
    touchShield = Node::create();
    // The shield decides which touches are kept from others: one that lies on it but off the touch
    // area is swallowed without moving the list.
    touchShield->setContentSize(vestra::Director::getInstance()->getWindowSize());
    getOwner()->addChild(touchShield, model->params.zOrder + 2, TouchShieldName);

    touchArea = Node::create();
    fitTouchArea();
    getOwner()->addChild(touchArea, model->params.zOrder + 1, TouchAreaName);

    touchListener = vestra::listenWithMethodsOf(this);
    touchListener->setSwallowTouches(true);
    dispatcher().addListener(touchListener, touchArea);
}

void CompoTable::fitTouchArea()
{
    const Size size = getOwner()->getContentSize();
    // A height of 400 with insets of 60 above and 40 below leaves 300, starting at y = 40.
    touchArea->setContentSize({ size.width, size.height - model->topInset - model->bottomInset });
    touchArea->setPositionY(model->bottomInset);
}

// The view may be kept by somebody, and must not ask a model that is gone.
void CompoTable::onRemove()
{
    if (!tableView)
        return;
    dispatcher().removeEventListener(touchListener);
    forgetFinger({});
    tableView->setDataSource(nullptr);
    tableView->setDelegate(nullptr);
    tableView->setModel();
    if (getOwner()->isBeingDestroyed())
        return;
    // If the table stayed, its name would keep a later setUp on this owner from building anything.
    for (Node* node : { static_cast<Node*>(tableView), touchArea.get(), touchShield.get() })
        node->removeFromParent();
}

void CompoTable::reloadData(CompoTableReloadParams reload)
{
    // The place is taken down first, while the offsets of the old cells still hold.
    tableView->retainUIOffset(reload.retainCellIndex);
    model->params.bottomInsetNode = reload.bottomInsetNode;
    // The inset must be set before the load, as the height of the last cell contains it.
    model->bottomInset = insetBelow(reload.bottomInsetNode);
    fitTouchArea();
    model->params.watchedCellIndex = reload.watchedCellIndex;
    model->clear();
    tableView->reloadData(reload.cleanup, true);
}

// --- Moving -----------------------------------------------------------------------------------------------------------

bool CompoTable::scrollToCellIndex(int64_t index, float duration, bool bounce, bool clamp)
{
    return scrollToPosInView(index, { 50, 50 }, { 50, 50 }, duration, bounce, clamp);
}

bool CompoTable::scrollToPosInView(
    int64_t index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce, bool clamp)
{
    // Bouncing is off for this call only. Afterwards it gets the value from the parameters,
    // whatever it was before.
    tableView->bounceAllowed = false;
    const bool moves = tableView->scrollToPosInView(index, cellPercent, viewPercent, duration, bounce, clamp);
    tableView->bounceAllowed = model->params.bounceable;
    return moves;
}

// Works once after a reloadData with a retainCellIndex, as the retained place is forgotten
// afterwards.
void CompoTable::retainOffsetByCellIndex(int index) { tableView->certainUIOffset(index); }

void CompoTable::runCellAni(int64_t index, const Vec2& shiftAnchor, const Vec2& offsetFactor, vestra::ActionInterval* action)
{
    tableView->runCellAni(index, shiftAnchor, offsetFactor, action);
}

// --- Questions --------------------------------------------------------------------------------------------------------

void CompoTable::foreachUsedCells(const std::function<void(CompoTableView*, vestra::TableViewCell*, int64_t index)>& function)
{
    tableView->foreachUsedCells(function);
}

bool CompoTable::isVerticalEnough() const { return tableView->getContentSize().height >= getOwner()->getContentSize().height; }

float CompoTable::getVerticalAbsDiff() const
{
    return std::abs(tableView->getContentSize().height - getOwner()->getContentSize().height);
}

std::pair<float, bool> CompoTable::getNodePosToTop(Node* node) const
{
    const float distance = tableView->getNodeDiffToTop(node).y;
    return { std::abs(distance), distance < 0 };
}

std::pair<float, bool> CompoTable::getNodePosToBottom(Node* node) const
{
    const float distance = tableView->getNodeDiffToBottom(node).y;
    return { std::abs(distance), distance > 0 };
}

// --- Touches ----------------------------------------------------------------------------------------------------------

bool CompoTable::onTouchBegan(Touch* touch, Event* event)
{
    // False leaves the touch to other listeners: arrivals of the copy, touches while the list is
    // hidden, and touches off the shield.
    if (copy.isArrival(touch->getId()) || hasHiddenParents(touchArea) || !isTouchedInNode(touchShield, touch))
        return false;
    if (finger == touch->getId()) // its end has been kept from the list
        forgetFinger(touch->getLocation());
    // The touch is swallowed but not stored in finger, so its later moves and its end are ignored.
    // A second finger ends here too.
    if (finger || !isTouchedInNode(touchArea, touch)) // what lies beneath the list hears nothing
        return true;
    finger = touch->getId();
    tableView->stopDeaccelerateScrolling();
    copy.begin(touch->getLocation());
    tableView->onTouchBegan(touch, event);
    return true;
}

void CompoTable::onTouchMoved(Touch* touch, Event* event)
{
    if (finger != touch->getId())
        return;
    // The distance counts from the starting point, so small moves add up: 6 and then 5 in the same
    // direction make 11 and cancel the copy.
    if (touch->getStartLocation().distance(touch->getLocation()) >= tapRadius)
        copy.cancel(touch->getLocation());
    tableView->onTouchMoved(touch, event);
}

void CompoTable::onTouchEnded(Touch* touch, Event* event)
{
    if (finger != touch->getId())
        return;
    // The copy must end before forgetFinger cancels it, or the tap would be lost.
    if (touch->getStartLocation().distance(touch->getLocation()) < tapRadius)
        copy.end(touch->getLocation());
    // The finger is let go before the table is told, so code called from there finds the list
    // free.
    forgetFinger(touch->getLocation());
    tableView->onTouchEnded(touch, event);
}

void CompoTable::onTouchCancelled(Touch* touch, Event* event)
{
    if (finger != touch->getId())
        return;
    forgetFinger(touch->getLocation());
    tableView->onTouchCancelled(touch, event);
}

void CompoTable::forgetFinger(const Vec2& point)
{
    finger.reset();
    copy.cancel(point);
}

// Outside the scene the end of the touch may not arrive, and a finger still held would block the
// next one.
void CompoTable::onExit() { forgetFinger({}); }

}
