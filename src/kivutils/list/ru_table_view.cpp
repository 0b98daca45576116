/*
 * Builds the list on top of the snapping table and settles how it moves, stops and reports
 * touches. Placing a row goes through placeInView, which first ends a running fling and then
 * animates or jumps. A release first turns the page if paging is on, then runs the inherited
 * handling, and tells the callback last.
 */
#include "src/kivutils/list/ru_table_view.h"

#include "src/kivutils/list/table_data_model.h"

namespace kivutils {

RUTableView* RUTableView::create(Source* source, const vestra::Size& viewSize, vestra::Node* container)
{
    auto* table = vestra::createWith<RUTableView>(&RUTableView::initWithViewSize, viewSize, container);
    if (const auto* model = dynamic_cast<RUTableDataModel*>(source)) {
        table->setCascadeOpacityEnabled(model->cascadeOpacity());
        table->getContainer()->setCascadeOpacityEnabled(model->cascadeOpacity());
    }
    table->startWith(source);
    return table;
}

// A vertical list snaps its row to the top of the view, a horizontal one the row's middle to the right edge.
RUTableView::RUTableView() : SnapTable({ 50, 100 }, { 100, 100 }, true) { }

RUTableView* RUTableView::clone()
{
    // The copy reads from the same source, and its view is as large as this list's whole content,
    // which leaves room for all rows.
    auto* copy = create(cellSource, tableSize());
    standStill(*copy);
    copy->absorbCellIndex = 1;
    copy->setContentOffset(direction == Horizontal ? minContainerOffset()
            : verticalFillOrder == BottomUp        ? maxContainerOffset()
                                                   : Vec2());
    return copy;
}

void RUTableView::setVerticalFillOrder(int order, bool cleanup)
{
    if (changeFillOrder(order))
        reloadData(cleanup);
}

// --- Moving -----------------------------------------------------------------------------------------------------------

void RUTableView::scrollDistance(const Vec2& distance)
{
    SnapTable::scrollDistance(distance);
    // stopDeaccelerateScrolling passes zero, so each placeInView also ends a fling here before it
    // sets a new target.
    if (distance == Vec2())
        autoScrollActive = false;
}

bool RUTableView::isScrolling() const
{
    const vestra::Action* action = animatedScrollAction();
    return (action && !action->isDone()) || autoScrollActive;
}

void RUTableView::safeSetContentOffset(const Vec2& offset)
{
    // Jumps by placeInView and wrapAround end up here too, so they move the list only while
    // bounceAllowed is off.
    if (bounceAllowed)
        return;
    const Vec2 target = clampedOffset(offset);
    // Moving the content from -300 to -500 shifts the start of the fling by -200 as well.
    autoScrollStart += target - getContentOffset(); // a fling goes on from there
    // Bypasses setContentOffset: wrapAround is called from the delegate's scroll handler and must
    // not set it off again.
    container->setPosition(target);
    safeScrollViewDidScroll();
}

bool RUTableView::scrollToPosInView(int index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce)
{
    return placeInView(index, cellPercent, viewPercent, duration, bounce, false);
}

bool RUTableView::scrollToCellIndex(int index, float duration, bool bounce)
{
    // The same points as in the constructor, so the row comes to lie where snapping would put it.
    return scrollToPosInView(index, { 50, 100 }, { 100, 100 }, duration, bounce);
}

void RUTableView::setAbsorb(bool enabled, bool bounce, bool fixedRow)
{
    absorbEnabled = enabled;
    absorbBounce = bounce;
    // Replaces the default -1, so from here on the row in the middle is no longer the one snapped
    // to.
    absorbCellIndex = fixedRow ? 1 : 0;
}

// --- Touch ------------------------------------------------------------------------------------------------------------

bool RUTableView::onTouchBegan(vestra::Touch* touch, vestra::Event* event)
{
    if (!tableTouchEnabled || !SnapTable::onTouchBegan(touch, event))
        return false;
    // Called through a copy, so a callback may replace or clear the member while it runs.
    const auto callback = touchBeganCallback;
    if (callback)
        callback();
    return true;
}

void RUTableView::onTouchMoved(vestra::Touch* touch, vestra::Event* event)
{
    SnapTable::onTouchMoved(touch, event);
    const vestra::Action* action = animatedScrollAction();
    const auto callback = touchMovedCallback;
    if (callback)
        callback(action && !action->isDone());
}

void RUTableView::onTouchEnded(vestra::Touch* touch, vestra::Event* event)
{
    // Has to come before the inherited handler, which is to find skipReleaseOnce already set;
    // tellEnd comes after it to report the autoScrollActive it leaves behind.
    turnPage(touch);
    SnapTable::onTouchEnded(touch, event);
    tellEnd();
}

void RUTableView::onTouchCancelled(vestra::Touch* touch, vestra::Event* event)
{
    turnPage(touch);
    SnapTable::onTouchCancelled(touch, event);
    tellEnd();
}

void RUTableView::turnPage(vestra::Touch* touch)
{
    if (!pagedEnabled)
        return;
    skipReleaseOnce = true; // no inertia on top of it
    _handlePagedScrolling(touch);
}

bool RUTableView::_handlePagedScrolling(vestra::Touch*)
{
    // The touch plays no part: where the drag has left the content decides the row.
    return scrollToPosInView(getVisibleCellIndex(), { 0.5f, 0.5f }, { 0.5f, 0.5f }, 0.3f, false);
}

void RUTableView::tellEnd()
{
    const auto callback = touchEndedCallback;
    if (callback)
        callback(autoScrollActive);
}

}
