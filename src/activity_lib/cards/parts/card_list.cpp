/*
 * Feeds a table view from row heights and a fill callback. The table asks rows for sizes and
 * cells; cellAt reuses a cell if it can, empties it and lets fill build the row around a centred
 * node. Cards in a row that goes out of use return to the shared cache.
 */
#include "src/activity_lib/cards/parts/card_list.h"

using kivutils::RUTableView;
using vestra::Node;

namespace actlib {

void CardList::show(Node* area, std::vector<float> rowHeights, Fill fillRow)
{
    clear();
    if (!area)
        return;
    heights = std::move(rowHeights);
    width = area->getContentSize().width;
    fill = std::move(fillRow);
    rows.numberOfCellsCallback = [this](auto*) { return std::ssize(heights); };
    rows.cellSizeForIndexCallback
        = [this](auto*, size_t row) { return vestra::Size(width, row < heights.size() ? heights[row] : 0); };
    rows.cellAtIndexCallback = [this](auto*, size_t row) { return cellAt(row); };
    rows.cellWillRecycleCallback = [this](auto*, Node* cell) { cache.releaseAllBelow(cell); };

    table = RUTableView::create(&rows, area->getContentSize());
    table->setDelegate(&rows);
    table->setCascadeOpacityEnabled(true);
    table->setVerticalFillOrder(RUTableView::TopDown, false);
    area->addChild(table.get());
    table->reloadData(false);
}

vestra::TableViewCell* CardList::cellAt(size_t row)
{
    vestra::TableViewCell* cell = table ? table->dequeueCell() : nullptr;
    if (!cell)
        cell = vestra::TableViewCell::create();
    // The cards must go back to the cache before removeAllChildren drops the nodes that hold them.
    cache.releaseAllBelow(cell);
    cell->removeAllChildren();
    cell->setCascadeOpacityEnabled(true);
    Node* middle = Node::create();
    middle->setCascadeOpacityEnabled(true);
    middle->setPosition(width / 2, heights[row] / 2);
    cell->addChild(middle);
    fill(middle, row);
    return cell;
}

void CardList::clear()
{
    cache.releaseAllBelow(table.get());
    detach();
}

void CardList::detach()
{
    // table is weak, so list keeps the view alive until the end of the block. The callbacks in
    // rows capture this, hence the view is cut off from rows before it is removed.
    if (const vestra::RefPtr<RUTableView> list = std::exchange(table, nullptr).get()) {
        list->setDataSource(nullptr);
        list->setDelegate(nullptr);
        list->removeFromParent();
    }
}

}
