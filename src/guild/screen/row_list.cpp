/*
 * Builds a scrolling table of equally sized rows on a node and fills its cells through callbacks
 * from the caller. No member records that the list exists: table() looks for it among the children
 * of the area, and the other methods ask table() first.
 */
#include "src/guild/screen/row_list.h"

#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/zaroz/list/compo_table.h"

namespace guild {

using vestra::TableView;
using vestra::TableViewCell;

namespace {

constexpr float slidePerRow = 600;

}

void RowList::show(Rows rows)
{
    // With the area gone this ends as a no-op. With a table in place the new rows are dropped: the
    // callbacks of the first call stay in use.
    if (!area || table())
        return reload();
    zaroz::CompoTable::GetOrCreateFrom(area.get())
        ->setUp({
            .zOrder = 4,
            .bounceable = true,
            .cascadeOpacity = true,
            .topEdgeNode = top.get(),
            .bottomEdgeNode = bottom.get(),
            .numberOfCells = [rows](TableView*) { return static_cast<int64_t>(rows.count()); },
            .cellSizeForIndex = [rows](TableView*, int64_t) { return rows.size; },
            .cellAtIndex =
                [rows](TableView*, TableViewCell* cell, int64_t index) {
                    cell->stopAllActions(); // A cell that is still sliding in would drift away from its new place.
                    cell->removeAllChildren();
                    // A cell beyond the current count stays empty, so fill never gets an index out
                    // of range.
                    if (static_cast<size_t>(index) < rows.count())
                        rows.fill(cell, static_cast<size_t>(index));
                    return cell;
                },
        });
}

void RowList::reload() const
{
    if (table())
        table()->reloadData();
}

void RowList::slideIn() const
{
    if (!table())
        return;
    table()->foreachUsedCells([](auto*, TableViewCell* cell, int64_t index) {
        // Row 0 stays put, while row 2 starts 1200 further right and moves back by 1200 within one
        // second.
        const float shift = slidePerRow * static_cast<float>(index);
        cell->setPositionX(cell->getPositionX() + shift);
        cell->runAction(vestra::EaseElasticOut::create(vestra::MoveBy::create(1, { -shift, 0 }), 0.8F));
    });
}

zaroz::CompoTable* RowList::table() const
{
    // The child is looked up first because GetOrCreateFrom would otherwise build a table just by
    // being asked.
    const bool isBuilt = area && area->getChildByName(zaroz::CompoTableView::Name);
    return isBuilt ? zaroz::CompoTable::GetOrCreateFrom(area.get()) : nullptr;
}

}
