/*
 * Feeds a table from nodes kept by row, unless a callback is set to answer instead. The table asks
 * for a count and sizes, then for a cell by row, and the row's node is moved into that cell.
 * Touch, scroll and recycling events go on to their callbacks.
 */
#include "src/kivutils/list/table_data_model.h"

#include "src/kivutils/list/ru_table_view.h"

namespace kivutils {

vestra::Node* RUTableDataModel::getCell(int row) const
{
    const auto found = cells.find(row);
    return found == cells.end() ? nullptr : found->second.get();
}

vestra::Size RUTableDataModel::tableCellSizeForIndex(Table* table, int64_t row)
{
    return cellSizeForIndexCallback ? cellSizeForIndexCallback(table, row) : vestra::Size();
}

vestra::Size RUTableDataModel::cellSizeForTable(Table* table)
{
    return cellSizeForTableCallback ? cellSizeForTableCallback(table) : vestra::Size();
}

int64_t RUTableDataModel::numberOfCellsInTableView(Table* table)
{
    // Without a callback, rows must run from 0 without gaps: nodes at 0 and 2 give a count of 2,
    // which covers rows 0 and 1.
    return numberOfCellsCallback ? numberOfCellsCallback(table) : static_cast<int64_t>(cells.size());
}

vestra::TableViewCell* RUTableDataModel::tableCellAtIndex(Table* table, int64_t row)
{
    if (cellAtIndexCallback)
        return cellAtIndexCallback(table, row);
    Cell* cell = table->dequeueCell();
    // A reused cell may still hold another row's node. It leaves without cleanup, so its actions
    // and timers are kept for when its row is shown again.
    if (cell)
        cell->removeAllChildrenWithCleanup(false);
    else
        cell = Cell::create();
    if (const vestra::RefPtr<vestra::Node> node = getCell(static_cast<int>(row))) {
        node->removeFromParentAndCleanup(false);
        cell->addChild(node);
        cell->setLocalZOrder(node->getLocalZOrder());
    }
    cell->setCascadeOpacityEnabled(cascadeOpacityEnabled);
    return cell;
}

void RUTableDataModel::scrollViewDidScroll(vestra::ScrollViewSmooth* view)
{
    auto* table = dynamic_cast<RUTableView*>(view);
    if (table && dynamic_cast<RUTableDataModel*>(table->getDataSource()))
        table->wrapAround();
    // A copy, because the callback may replace or clear the field while it runs.
    const auto callback = scrollViewDidScrollCallback;
    if (callback)
        callback(view);
}

void RUTableDataModel::tableCellTouched(Table* table, Cell* cell)
{
    const auto callback = cellTouchedCallback;
    if (callback)
        callback(table, cell);
}

void RUTableDataModel::tableCellWillRecycle(Table* table, Cell* cell)
{
    if (cellWillRecycleCallback)
        cellWillRecycleCallback(table, cell);
}

void RUTableDataModel::singleCycle(int last, const std::function<bool(int)>& function)
{
    for (int i = 0; i <= last && function(i); ++i) { }
}

void RUTableDataModel::mutiCycle(int period, const std::function<bool(int, int)>& function)
{
    // With a period of 2 the pairs are (0, 0), (1, 1), (2, 2), (0, 3): the counter reaches the
    // period itself, so a round has period + 1 steps.
    for (int cyclic = 0, step = 0; function(cyclic, step); ++step)
        cyclic = cyclic == period ? 0 : cyclic + 1;
}

}
