/*
 * Answers the table's questions from the functions in params and reports its scrolling to the
 * callbacks there. Sizes are made in two steps: an animation may replace what cellSizeForIndex
 * says, then the first and last cells grow by the insets. Asking for a size also records the
 * present size of a running animation's holder, and tableCellAtIndex scales the cell by that
 * record. So sizes have to be asked for before cells are placed, or the scale is that of an
 * earlier tick.
 */
#include "src/zaroz/list/compo_table_model.h"

#include "platform/engine/widget/control.h"
#include "src/zaroz/list/compo_table_view.h"

namespace zaroz {

using vestra::Size;
using vestra::Vec2;

// --- Sizes ------------------------------------------------------------------------------------------------------------

float CompoTableModel::insetOf(Table* table, int64_t index) const
{
    if (table->getVerticalFillOrder() != Table::TopDown)
        return 0;
    // A single cell is both first and last, so insets of 60 and 40 make it 100 taller.
    return (index == 0 ? topInset : 0) + (index == params.numberOfCells(table) - 1 ? bottomInset : 0);
}

Size CompoTableModel::tableCellSizeForIndexWithWrap(Table* table, int64_t index)
{
    const Size size = params.cellSizeForIndex(table, index);
    return { size.width, size.height + insetOf(table, index) };
}

Size CompoTableModel::tableCellSizeForIndex(Table* table, int64_t index)
{
    const Size size = sizeWithoutInset(table, index);
    return { size.width, size.height + insetOf(table, index) };
}

Size CompoTableModel::sizeWithoutInset(Table* table, int64_t index)
{
    if (table->getVerticalFillOrder() != Table::TopDown)
        return params.cellSizeForIndex(table, index);
    // While an animation runs, the holder's size is recorded at each question. Afterwards the last
    // record stays in force until clear().
    if (const auto running = cellAnis.find(index); running != cellAnis.end())
        animatedSizes[index] = running->second.holder->getContentSize();
    const auto animated = animatedSizes.find(index);
    return animated == animatedSizes.end() ? params.cellSizeForIndex(table, index) : animated->second;
}

bool CompoTableModel::isTopWrap(Table* table, int64_t index) const
{
    return table->getVerticalFillOrder() == Table::TopDown && index == 0 && params.topInsetNode;
}

bool CompoTableModel::isBottomWrap(Table* table, int64_t index) const
{
    // The marker decides, not the height of the inset.
    return table->getVerticalFillOrder() == Table::TopDown && index == params.numberOfCells(table) - 1 && params.bottomInsetNode;
}

// --- Cells ------------------------------------------------------------------------------------------------------------

vestra::TableViewCell* CompoTableModel::tableCellAtIndex(Table* table, int64_t index)
{
    vestra::RefPtr<Cell> cell;
    if (params.prebuildCells) {
        while (table->dequeueCell()) { } // None is reused, so the queue would keep the cells of every earlier load.
        // After clear() the map is empty, so cells are built here one by one as they are asked
        // for, and then held.
        auto& built = builtCells[index];
        if (!built)
            built = params.cellAtIndex(table, Cell::create(), index);
        cell = built;
    } else {
        Cell* free = table->dequeueCell();
        // A dequeued cell may still show what its former index put into it, so cellAtIndex has to
        // fill it anew.
        cell = params.cellAtIndex(table, free ? free : Cell::create(), index);
    }

    // A reused cell may have left the view with one of its buttons held down.
    cell->enumerateChildren("//.*", [](vestra::Node* node) {
        if (auto* control = dynamic_cast<vestra::Control*>(node))
            control->onTouchCancelled(nullptr, nullptr);
        return false;
    });

    Vec2 position = table->_offsetFromIndex(index);
    Vec2 scale { 1, 1 };
    if (const auto animated = animatedSizes.find(index); animated != animatedSizes.end()) {
        const Size natural = params.cellSizeForIndex(table, index), size = animated->second;
        // A natural size of 200 by 100 and an animated one of 200 by 50 give a scale of 1 and 0.5.
        // An empty animated size gives zero without a division.
        scale = size == Size() ? Vec2() : Vec2 { size.width / natural.width, size.height / natural.height };
        if (const auto running = cellAnis.find(index); running != cellAnis.end())
            position.x += running->second.shiftAnchor.x * (natural.width - size.width);
    }
    if (isBottomWrap(table, index))
        position.y += bottomInset;
    cell->setScale(scale.x, scale.y);
    cell->setPosition(position);
    cell->setCascadeOpacityEnabled(params.cascadeOpacity);
    // The local reference ends here, and a new cell may have no other owner yet.
    return vestra::keepForFrame(cell);
}

void CompoTableModel::clear()
{
    // The member is emptied before the cleanups run, so code called from them cannot disturb the
    // loop.
    for (const auto& [index, cell] : std::exchange(builtCells, {}))
        cell->cleanup();
    animatedSizes.clear();
    cellAnis.clear();
}

void CompoTableModel::setRunAniCellIndex(const CompoTableModelRunAniParams& record)
{
    if (record.holder)
        cellAnis[record.index] = record;
    else
        cellAnis.erase(record.index);
}

// Zero unless the animation is running and its size has been recorded. A factor of 0.5 and an
// animated height of 80 give y = 40.
Vec2 CompoTableModel::getExtendForRunAniCell(vestra::ScrollArea* view, int64_t index) const
{
    const auto running = cellAnis.find(index);
    const auto animated = animatedSizes.find(index);
    if (running == cellAnis.end() || animated == animatedSizes.end())
        return {};
    const Vec2 factor = running->second.offsetFactor;
    return { view->getDirection() == Table::Vertical ? 0 : factor.x * animated->second.width,
        factor.y * animated->second.height };
}

// --- Scrolling --------------------------------------------------------------------------------------------------------

void CompoTableModel::scrollViewDidScroll(vestra::ScrollView* view)
{
    auto* table = dynamic_cast<CompoTableView*>(view);
    // This comes before the callbacks, so that they report the offset it leaves behind.
    if (table && dynamic_cast<CompoTableModel*>(table->getDataSource()))
        table->wrapAround();
    if (view->getDirection() == Table::Vertical)
        tellEnds(view);
    if (params.onScroll)
        params.onScroll(view);
    if (table)
        tellWatchedCell(table);
}

void CompoTableModel::tellEnds(vestra::ScrollView* view) const
{
    // Each distance is zero at its own end. With offsets from -300 at the top to 0 at the bottom,
    // -297 gives 3 to the top, which counts as there, and -297 to the bottom.
    const float toBottom = view->getContentOffset().y - view->maxContainerOffset().y;
    if (params.onScrollToBottom)
        params.onScrollToBottom(toBottom, isAtBottom(toBottom));
    const float toTop = view->getContentOffset().y - view->minContainerOffset().y;
    if (params.onScrollToTop)
        params.onScrollToTop(toTop, isAtTop(toTop));
}

void CompoTableModel::tellWatchedCell(CompoTableView* table) const
{
    const int index = params.watchedCellIndex;
    if (index < 0 || index >= params.numberOfCells(table) || !params.onWatchedCell)
        return;
    // The middle of the view's lower edge, in the container's coordinates, which the cell offsets
    // use as well.
    const Vec2 bottom
        = table->getContainer()->convertToNodeSpace(table->convertToWorldSpace({ table->getViewSize().width / 2, 0 }));
    // The bottom inset stands for a bar that covers the foot of the view. The last cell's offset already includes it.
    const float covered = isBottomWrap(table, index) ? 0 : bottomInset;
    // True once the cell's lower edge has risen to the visible edge. With the view's edge at 200
    // and 40 covered, an offset of 240 is in view and 230 is not.
    params.onWatchedCell(bottom.y + covered - table->offsetFromIndex(index).y <= 0);
}

}
