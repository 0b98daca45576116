/*
 * Lists a ranking in a table and lays a second copy of the player's row over its foot. show()
 * stores the rows, builds the table if there is none, makes the copy and reloads. The table's
 * callbacks read the stored rows at each call, so new rows need no new set-up. As the table
 * reports whether the own row is in its place, either the cell or the copy is shown.
 */
#include "src/guild/screen/pinned_list.h"

#include "src/zaroz/list/compo_table.h"

namespace guild {

namespace {

constexpr int listZOrder = 4;

PinnedList::Spot spotAt(bool isAbove, const vestra::Node* marker)
{
    return { isAbove, marker ? marker->convertToWorldSpace({}) : vestra::Vec2() };
}

}

void PinnedList::show(Rows given)
{
    if (!area)
        return;
    rows = std::move(given);
    if (!table())
        build();
    // The copy must exist before the reload, because cellAtIndex hides the own row's cell while
    // the copy is visible.
    pinOwnRow();
    // A table keeps its distance from the end, so a list that grows would jump away from its first rows.
    zaroz::CompoTableView* view = table()->getTableView();
    // The distance from the first rows. With a minimum of -300 and an offset of -200 it is 100; if
    // the list then grows to a minimum of -700, the offset becomes -600.
    const float scrolled = view->getContentOffset().y - view->minContainerOffset().y;
    const float oldHeight = view->getContentSize().height;
    table()->reloadData({ .cleanup = !rows.reusesCells, .watchedCellIndex = rows.ownRow, .bottomInsetNode = rows.inset.get() });
    if (view->getContentSize().height != oldHeight) {
        const float first = view->minContainerOffset().y;
        // The inner limit stops at the last rows. The outer one wins in a list shorter than its
        // view, where the minimum can lie above the maximum, and keeps the first rows in place.
        view->setContentOffset({ 0, std::max(first, std::min(first + scrolled, view->maxContainerOffset().y)) });
    }
}

void PinnedList::scrollTo(int index, float seconds) const
{
    // An empty list is left out, since the upper bound would be -1, below the lower one. An index
    // of -1 goes to the first row.
    if (table() && rows.count > 0)
        table()->scrollToCellIndex(std::clamp<int64_t>(index, 0, static_cast<int64_t>(rows.count) - 1), seconds);
}

// Needs the table, so show() must have built it. The upper marker is the fallback, and is taken
// without a check of its own room.
PinnedList::Spot PinnedList::spotBelow(vestra::Node* upper, vestra::Node* lower, float room) const
{
    const auto [distance, isInView] = table()->getNodePosToBottom(lower);
    return isInView && distance >= room ? spotAt(false, lower) : spotAt(true, upper);
}

PinnedList::Spot PinnedList::spotAbove(vestra::Node* upper, vestra::Node* lower, float room) const
{
    const auto [distance, isInView] = table()->getNodePosToTop(upper);
    return isInView && distance >= room ? spotAt(true, upper) : spotAt(false, lower);
}

// The list starts empty, so that the reload which follows builds each row only once.
void PinnedList::build()
{
    const size_t count = std::exchange(rows.count, 0);
    zaroz::CompoTable::GetOrCreateFrom(area.get())
        ->setUp({
            .zOrder = listZOrder,
            .bounceable = true,
            .cascadeOpacity = true,
            .topEdgeNode = top.get(),
            .bottomEdgeNode = bottom.get(),
            .onScroll =
                [this](vestra::ScrollView*) {
                    if (rows.onScroll && table())
                        rows.onScroll(table()->isAtTop(), table()->isAtBottom());
                },
            .onWatchedCell = [this](bool isInPlace) { showOwnRowInPlace(isInPlace); },
            .numberOfCells = [this](vestra::TableView*) { return static_cast<int64_t>(rows.count); },
            .cellSizeForIndex =
                [this](vestra::TableView*, int64_t index) {
                    return static_cast<size_t>(index) < rows.count ? rows.size(static_cast<size_t>(index)) : vestra::Size();
                },
            .cellAtIndex =
                [this](vestra::TableView*, vestra::TableViewCell* cell, int64_t index) {
                    // A reused cell may still be running the actions of the row it showed before.
                    cell->stopAllActions();
                    if (!rows.reusesCells)
                        cell->removeAllChildren();
                    // Set for every row, not just the own one, because a reused cell may have been
                    // hidden as the own row.
                    cell->setVisible(index != rows.ownRow || !pinned || !pinned->isVisible());
                    if (static_cast<size_t>(index) < rows.count)
                        rows.fill(cell, static_cast<size_t>(index), false);
                    return cell;
                },
        });
    rows.count = count;
}

void PinnedList::pinOwnRow()
{
    if (pinned)
        pinned->removeFromParent();
    pinned = nullptr;
    // As a size_t, -1 becomes the largest number, so this one test covers both a missing row and
    // one past the end.
    if (static_cast<size_t>(rows.ownRow) >= rows.count)
        return;
    vestra::Node* holder = vestra::Node::create();
    holder->setCascadeOpacityEnabled(true);
    // The holder is a child of the area, so the bar's top is converted from world points to the
    // area's. Without a bar the row sits at height 0.
    holder->setPositionY(rows.inset ? area->convertToNodeSpace(rows.inset->convertToWorldSpace({})).y : 0);
    area->addChild(holder, listZOrder + 1, "机主条目");
    pinned = holder;
    rows.fill(holder, static_cast<size_t>(rows.ownRow), true);
}

void PinnedList::showOwnRowInPlace(bool isInPlace) const
{
    if (pinned)
        pinned->setVisible(!isInPlace);
    // A row that is scrolled far away may have no cell now; cellAtIndex sets its visibility when
    // it gets one.
    if (vestra::Node* cell = table()->getUsedCellAtIndex(rows.ownRow))
        cell->setVisible(isInPlace);
    if (rows.onOwnRowInPlace)
        rows.onOwnRowInPlace(isInPlace);
}

}
