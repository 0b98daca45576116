/*
 * Shows the cells of a source and holds the list in place while they are loaded anew or change
 * their size. Each load drops the cells, measures them, fits the container and chooses an offset;
 * scrollViewDidScroll then fills the view. A size animation works through such loads: at each tick
 * followCellAni loads the list again with the sizes that the model reads from the holders. Without
 * a CompoTableModel as source, model is null and the insets and animation offsets fall away.
 */
#include "src/zaroz/list/compo_table_view.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "src/zaroz/list/compo_table_model.h"

namespace zaroz {

// One timer serves all running animations, hence a single key.
static constexpr const char* cellAniKey = "CompoTableView::runCellAni";

CompoTableView* CompoTableView::create(Source* source, const vestra::Size& viewSize, vestra::Node* container)
{
    auto* table = vestra::createWith<CompoTableView>(&CompoTableView::initWithViewSize, viewSize, container);
    table->setDataSource(source);
    // This reads the source that was just set, so the order matters.
    table->setModel();
    table->startWith(source);
    return table;
}

// Vertical lists only; a row snaps to the middle.
CompoTableView::CompoTableView() : SnapTable({ 50, 50 }, { 50, 50 }, false) { }

// The copy uses the same source, which must outlive both. It opens at a starting offset, not at
// the place to which this list is scrolled.
CompoTableView* CompoTableView::clone()
{
    auto* copy = create(cellSource, tableSize());
    standStill(*copy);
    copy->setContentOffset(verticalFillOrder == BottomUp ? maxContainerOffset() : Vec2());
    copy->setSwallowsTouches(false);
    return copy;
}

void CompoTableView::setModel()
{
    // Call this after each change of source. CompoTable::onRemove clears the pointer this way, by
    // setting a null source first.
    model = dynamic_cast<CompoTableModel*>(cellSource);
    if (!model)
        return;
    setCascadeOpacityEnabled(model->params.cascadeOpacity);
    container->setCascadeOpacityEnabled(model->params.cascadeOpacity);
}

// --- Loading ----------------------------------------------------------------------------------------------------------

void CompoTableView::reloadData(bool cleanup, bool keepOffset)
{
    // A full load ends all size animations. The timer has to stop with them, because followCellAni
    // looks up the leading one with at(), which throws if it is gone.
    unschedule(cellAniKey);
    for (const auto& [index, running] : std::exchange(runningCellAnis, {}))
        running.holder->removeFromParent();

    // The first load that wants to keep the offset has none to keep and takes the default. With
    // keepOffset false the exchange is not reached, so such a load does not count as the first.
    // The offset is read here, before the cells are dropped.
    if (keepOffset && std::exchange(loadedOnce, true))
        reloadData(
            cleanup, [offset = getContentOffset()] { return offset; }, true);
    else
        reloadData(
            cleanup, [this] { return getDefaultOffset(); }, true);
}

void CompoTableView::reloadData(bool cleanup, const OffsetFunction& offset, bool apply)
{
    // The order is fixed: the content size follows from the cell positions, and the limits of the
    // offset follow from the content size.
    dropCells(cleanup);
    _updateCellPositions();
    _updateContentSize(offset, apply);
    if (count() > 0)
        scrollViewDidScroll(this);
}

void CompoTableView::_updateContentSize(const OffsetFunction& offset, bool apply)
{
    fitContainer();
    // The function is called only now because it may depend on the new sizes. The direction is
    // noted after it, since getDefaultOffset compares with the former one.
    const Vec2 target = offset();
    laidOutDirection = direction;
    if (apply)
        setContentOffset(clampedOffset(target));
}

void CompoTableView::setVerticalFillOrder(int order, bool cleanup)
{
    if (changeFillOrder(order))
        reloadData(cleanup, false);
}

// Zero, unless the list has turned vertical since it was last laid out; then it opens at its top
// end, the lowest offset.
vestra::Vec2 CompoTableView::getDefaultOffset() const
{
    return laidOutDirection == direction || direction == Horizontal ? Vec2() : Vec2 { 0, minContainerOffset().y };
}

// --- The window of cells ----------------------------------------------------------------------------------------------

void CompoTableView::scrollViewDidScroll(vestra::ScrollView*)
{
    if (count() == 0)
        return;
    // The cells are in place before the delegate hears of the scrolling, so its callbacks can look
    // them up.
    fillView();
    if (cellDelegate)
        cellDelegate->scrollViewDidScroll(this);
}

void CompoTableView::_setIndexForCell(int64_t index, vestra::TableViewCell* cell)
{
    cell->setAnchorPoint({});
    if (!isRunCellAni(index) && !isBottomWrap(index)) // the model has placed those
        cell->setPosition(offsetFromIndex(index));
    cell->setIdx(index);
}

void CompoTableView::_moveCellOutOfSight(vestra::TableViewCell* cell)
{
    outSightClean = !model || !model->params.prebuildCells; // prebuilt cells go on moving out of sight
    SnapTable::_moveCellOutOfSight(cell);
}

bool CompoTableView::isTopWrap(int64_t index) { return model && model->isTopWrap(this, index); }

bool CompoTableView::isBottomWrap(int64_t index) { return model && model->isBottomWrap(this, index); }

void CompoTableView::foreachUsedCells(const std::function<void(CompoTableView*, vestra::TableViewCell*, int64_t index)>& function)
{
    for (const auto& cell : getUsedCell())
        function(this, cell, cell->getIdx());
}

// --- Moving -----------------------------------------------------------------------------------------------------------

void CompoTableView::safeSetContentOffset(const Vec2& offset)
{
    if (bounceAllowed && checkIsCanMove(offset))
        return;
    // Without bouncing the offset is held within its limits; with it, the content may pass the
    // ends.
    container->setPosition(bounceAllowed ? offset : clampedOffset(offset));
    safeScrollViewDidScroll();
}

bool CompoTableView::scrollToPosInView(
    int64_t index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce, bool clamp)
{
    return placeInView(index, cellPercent, viewPercent, duration, bounce, clamp);
}

bool CompoTableView::scrollToCellIndex(int64_t index, float duration, bool bounce, bool clamp)
{
    return scrollToPosInView(index, { 50, 50 }, { 50, 50 }, duration, bounce, clamp);
}

void CompoTableView::setAbsorb(bool enabled, bool bounce)
{
    absorbEnabled = enabled;
    absorbBounce = bounce;
    if (enabled)
        scheduleUpdate();
    else
        unscheduleUpdate();
}

int CompoTableView::_normalizeIndex(int index)
{
    // A recycling list counts its rows twice: with 10 cells, index 7 becomes 7 % 5 = 2. Fewer than
    // two cells give 0, by which nothing can be divided, so the index stays as it is.
    const int copy = recycleEnabled ? static_cast<int>(count() / 2) : std::numeric_limits<int>::max();
    return copy == 0 ? index : index % copy;
}

vestra::Vec2 CompoTableView::getNodeDiffToTop(vestra::Node* node) const
{
    const vestra::Size& size = node->getContentSize();
    // A node whose corner lies 100 below the top of the content, in a list scrolled down by 100,
    // gives 0: it touches the top edge.
    const Vec2 corner = container->convertToNodeSpace(node->convertToWorldSpace({ size.width, size.height }));
    const vestra::Size content = tableSize();
    return corner - Vec2 { content.width, content.height } + getDiffToTop();
}

vestra::Vec2 CompoTableView::getNodeDiffToBottom(vestra::Node* node) const
{
    // The content's lower left corner is the container's origin, so no size is taken off here.
    return container->convertToNodeSpace(node->convertToWorldSpace({})) + getDiffToBottom();
}

void CompoTableView::retainUIOffset(int index)
{
    retainedCellIndex = index < 0 ? -1 : index;
    // The sum is the cell's place in the view: a cell at 500 with the content at -420 stands at
    // 80.
    retainedOffset = index < 0 ? Vec2() : offsetFromIndex(index) + getContentOffset();
}

void CompoTableView::certainUIOffset(int index)
{
    const bool bounces = std::exchange(bounceAllowed, false);
    // With 80 retained and the new cell at 300, the content goes to -220. As bouncing is off, the
    // limits still hold.
    safeSetContentOffset(retainedOffset - offsetFromIndex(index));
    bounceAllowed = bounces;
    retainUIOffset(-1);
}

// --- Cells that change their size ---------------------------------------------------------------------------------------

void CompoTableView::runCellAni(int64_t index, const Vec2& shiftAnchor, const Vec2& offsetFactor, vestra::ActionInterval* action)
{
    if (!action)
        return;
    // A new animation of the same cell replaces the former one, whose action ends with its holder.
    if (const auto former = runningCellAnis.extract(index); !former.empty())
        former.mapped().holder->removeFromParent();
    if (!cellAtIndex(index))
        scrollToPosInView(index, { 50, 50 }, { 50, 50 }, -1);

    vestra::Node* holder = vestra::Node::create();
    // The holder hangs on the table's parent, which must exist by now.
    getParent()->addChild(holder);
    runningCellAnis[index] = { index, holder, shiftAnchor, offsetFactor, getContentOffset() };
    // The size is asked for before the model learns of the new holder, which would report its own
    // empty size. An animation that replaces another thus starts from the size reached so far.
    holder->setContentSize(model ? model->sizeWithoutInset(self(), index) : cellSource->tableCellSizeForIndex(self(), index));
    if (model)
        model->setRunAniCellIndex({ index, holder, shiftAnchor, offsetFactor, {} });

    // The holder is not a child of the table and may outlive it, hence the weak reference.
    const auto finish = [self = vestra::Weak<CompoTableView>(this), index] {
        if (self)
            self->finishCellAni(index);
    };
    auto* whole = vestra::Sequence::create(action, vestra::DelayTime::create(0.02f), vestra::CallFunc::create(finish));
    holder->runAction(whole);
    whole->step(0);
    // The newest animation leads: the offset follows it alone, while the others only change their
    // cells.
    leadingCellAni = index;
    unschedule(cellAniKey);
    schedule([this](float) { followCellAni(); }, 0, cellAniKey);
    followCellAni(); // last: somebody who hears of it may load the list anew, which ends all this
}

void CompoTableView::followCellAni()
{
    auto& leading = runningCellAnis.at(leadingCellAni);
    // During a drag the finger decides: its offset becomes the new start, and the load leaves the
    // content where it is.
    if (dragActive)
        leading.startOffset = getContentOffset();
    // A start of -100 and an extension of 40 give -140. The extension is read during the load,
    // after the cells have been measured.
    const auto offset = [this, start = leading.startOffset] { return start - extensionOf(leadingCellAni); };
    // This overload leaves the timer and the animations running; the one with two flags would end
    // them.
    reloadData(false, offset, !dragActive);
}

void CompoTableView::finishCellAni(int64_t index)
{
    // One last load takes over the final size while the holder is still registered.
    if (index == leadingCellAni)
        followCellAni();
    if (const auto finished = runningCellAnis.extract(index); !finished.empty())
        finished.mapped().holder->removeFromParent();
    // The model forgets the running animation but keeps its last size, so the cell does not spring
    // back.
    if (model)
        model->setRunAniCellIndex({ .index = index });
    if (runningCellAnis.empty()) {
        unschedule(cellAniKey);
    } else if (index == leadingCellAni) { // another one leads on from here
        auto& [next, running] = *runningCellAnis.begin();
        leadingCellAni = next;
        // The extension is added because followCellAni takes it off again. At -140 with an
        // extension of 30 the start is -110, and the next tick stays at -140 if the size has not
        // changed.
        running.startOffset = getContentOffset() + extensionOf(next);
    }
}

vestra::Vec2 CompoTableView::extensionOf(int64_t index) { return model ? model->getExtendForRunAniCell(this, index) : Vec2(); }

}
