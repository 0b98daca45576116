// A list on a scroll view that holds only the cells in view. Cells that leave it wait in a queue, from which the data
// source takes them again. It is the base of both the engine's table and the smooth one.
#pragma once

#include "platform/engine/widget/scroll_area.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

namespace vestra {

// A node that remembers which row it stands for. The index is -1 while the cell waits for reuse,
// so a queued cell never answers for a row.
class TableViewCell : public Node {
public:
    static constexpr int64_t invalidIndex = -1;
    static TableViewCell* create() { return createWith<TableViewCell>(&TableViewCell::init); }

    int64_t getIdx() const { return index; }
    void setIdx(int64_t newIndex) { index = newIndex; }
    void reset() { index = invalidIndex; }

private:
    int64_t index = invalidIndex;
};

// Gives a table its cells.
template <typename Table> class TableSource {
public:
    virtual ~TableSource() = default;
    // Every row is asked for its size on each layout, shown or not, so the answer has to be
    // available before the cell itself exists.
    virtual Size tableCellSizeForIndex(Table* table, int64_t index) = 0;
    virtual Size cellSizeForTable(Table*) { return {}; } // never asked by the table itself
    virtual TableViewCell* tableCellAtIndex(Table* table, int64_t index) = 0; // takes one from dequeueCell() if there is any
    virtual int64_t numberOfCellsInTableView(Table* table) = 0;
};

template <typename Table, typename ScrollDelegate> class TableDelegate : public ScrollDelegate {
public:
    virtual void tableCellTouched(Table*, TableViewCell*) { }
    virtual void tableCellTouchedHandle(Table*, TableViewCell*, Touch*) { } // only when asked for, and the finger stayed near
    virtual void tableCellHighlight(Table*, TableViewCell*) { }
    virtual void tableCellUnhighlight(Table*, TableViewCell*) { }
    virtual void tableCellWillRecycle(Table*, TableViewCell*) { }
};

// Scroll is the scroll view to derive from, and Table is the final class.
template <typename Scroll, typename Table> class TableArea : public Scroll, public Scroll::Delegate {
public:
    using Source = TableSource<Table>;
    using CellDelegate = TableDelegate<Table, typename Scroll::Delegate>;
    enum VerticalFillOrder { TopDown = 0, BottomUp = 1 };

    bool initWithViewSize(const Size& size, Node* newContainer) override
    {
        if (!Scroll::initWithViewSize(size, newContainer))
            return false;
        usedIndexSet.clear();
        verticalFillOrder = BottomUp;
        this->setDirection(Scroll::Vertical);
        // The table is its own scroll delegate: that is how scrolling reaches
        // scrollViewDidScroll(), which fills the view and passes the news on to cellDelegate.
        this->scrollDelegate = this;
        return true;
    }

    void setDataSource(Source* source) { cellSource = source; } // neither is owned; both may be null
    Source* getDataSource() const { return cellSource; }
    void setDelegate(CellDelegate* newDelegate) { cellDelegate = newDelegate; }
    CellDelegate* getDelegate() const { return cellDelegate; }

    // The positions have to come first, because the content size is read from the last entry of
    // cellStarts.
    void startWith(Source* source) // of a new table: shows the first cells
    {
        cellSource = source;
        _updateCellPositions();
        _updateContentSize();
    }

    void reloadData() { reloadData(true); }
    void setVerticalFillOrder(int order)
    {
        if (changeFillOrder(order))
            reloadData();
    }
    VerticalFillOrder getVerticalFillOrder() const { return verticalFillOrder; }
    void setOutSightClean(bool clean) { outSightClean = clean; } // off: cells out of view keep their actions and timers

    TableViewCell* cellAtIndex(int64_t index) const // null when it is not shown
    {
        // The set answers for rows that are not shown without a walk through the cells. It has to
        // hold the same indices as usedCells, or fillView() would leave gaps or show a row twice.
        if (!usedIndexSet.contains(index))
            return nullptr;
        for (const auto& cell : usedCells) {
            if (cell->getIdx() == index)
                return cell;
        }
        return nullptr;
    }

    void updateCellAtIndex(int64_t index) // asks for the cell anew
    {
        if (index < 0 || index >= count())
            return;
        // The old cell goes to the queue before the source is asked, so the source can already
        // take it from there.
        if (TableViewCell* shown = cellAtIndex(index))
            _moveCellOutOfSight(shown);
        const RefPtr<TableViewCell> cell = cellSource->tableCellAtIndex(self(), index);
        if (!cell)
            return;
        // The index has to be set before the cell is added, since _addCellIfNecessary() enters the
        // cell's own index in usedIndexSet.
        _setIndexForCell(index, cell);
        _addCellIfNecessary(cell);
    }

    void insertCellAtIndex(int64_t index) // the data source counts the new cell already
    {
        if (index < 0 || index >= count())
            return;
        // Makes room for the new row: with rows 0 to 4 shown, inserting at 2 turns 2, 3 and 4 into
        // 3, 4 and 5. Row 2 is then missing from the set, so the next fill asks the source for it.
        shiftIndices(index, 1);
        layOutAnew();
    }

    void removeCellAtIndex(int64_t index) // the data source does not count it any more
    {
        // Checks against the old layout, as the source has dropped the row already. With 5 rows
        // and the last one removed, count() is 4 and would refuse index 4, while cellStarts still
        // has 6 entries and lets it pass.
        if (index < 0 || index >= static_cast<int64_t>(cellStarts.size()) - 1)
            return;
        if (TableViewCell* shown = cellAtIndex(index))
            _moveCellOutOfSight(shown);
        // Closes the gap from the row behind it: after the removal of 2, row 3 becomes 2 and row 4
        // becomes 3.
        shiftIndices(index + 1, -1);
        layOutAnew();
    }

    TableViewCell* dequeueCell() // the one that has waited longest, or null; lives to the end of the frame unless kept
    {
        if (reuseQueue.empty())
            return nullptr;
        const RefPtr<TableViewCell> cell = reuseQueue.front();
        reuseQueue.erase(reuseQueue.begin());
        // Erasing gives up the queue's reference, and the local one ends with this method. The
        // extra reference, left to the autorelease pool, carries the cell over to the caller.
        cell->retain();
        cell->autorelease();
        return cell;
    }

    // --- Layout -------------------------------------------------------------------------------------------------------
    void _updateCellPositions()
    {
        const int64_t n = count();
        // One entry more than there are rows, so that cell i spans cellStarts[i] to cellStarts[i +
        // 1]. Sizes 10, 20 and 30 give 0, 10, 30, 60, and the last entry is the whole length.
        cellStarts.assign(static_cast<size_t>(n) + 1, 0);
        for (int64_t i = 0; i < n; ++i)
            cellStarts[i + 1] = cellStarts[i] + alongAxis(cellSource->tableCellSizeForIndex(self(), i));
    }

    void _updateContentSize()
    {
        fitContainer();
        // The offset is set to its starting value only for a direction not laid out yet. Inserting
        // or removing a row therefore keeps the place in the list, while dropCells() clears the
        // mark and so sends a reload back to the start.
        if (laidOutDirection == this->direction)
            return;
        laidOutDirection = this->direction;
        this->setContentOffset(this->direction == Scroll::Horizontal ? Vec2() : Vec2 { 0, this->minContainerOffset().y });
    }

    // Measured from the start of the axis, whatever the fill order. The index may equal the number
    // of laid out rows, which gives the end of the last cell; beyond that the result is the
    // origin.
    Vec2 __offsetFromIndex(int64_t index) const
    {
        if (index < 0 || index >= static_cast<int64_t>(cellStarts.size()))
            return {};
        const float start = cellStarts[index];
        return this->direction == Scroll::Horizontal ? Vec2 { start, 0 } : Vec2 { 0, start };
    }

    Vec2 _offsetFromIndex(int64_t index)
    {
        Vec2 offset = __offsetFromIndex(index);
        // Counts from the top instead, and takes off the cell's own height because its position is
        // its lower edge. With heights 10, 20 and 30 in a content of 60, row 0 lies at 60 - 0 - 10
        // = 50 and row 2 at 60 - 30 - 30 = 0.
        if (verticalFillOrder == TopDown && index >= 0 && index < rows())
            offset.y = this->getContentSize().height - offset.y - cellSource->tableCellSizeForIndex(self(), index).height;
        return offset;
    }

    // A binary search over cellStarts. With starts 0, 10, 30, 60 the value 35 misses row 1, moves
    // low to 2 and finds row 2. A value on a border belongs to either neighbour, whichever is
    // tried first.
    int64_t __indexFromOffset(const Vec2& point)
    {
        const float value = this->direction == Scroll::Horizontal ? point.x : point.y;
        int64_t low = 0, high = rows() - 1;
        while (low <= high) {
            const int64_t middle = low + (high - low) / 2;
            if (value >= cellStarts[middle] && value <= cellStarts[middle + 1])
                return middle;
            if (value < cellStarts[middle])
                high = middle - 1;
            else
                low = middle + 1;
        }
        // The cells touch each other, so a failed search means the value lies outside them all.
        // Before the first cell low is still 0 and row 0 is the answer; past the end low has moved
        // up and the index is invalid.
        return low > 0 ? TableViewCell::invalidIndex : 0;
    }

    int64_t _indexFromOffset(Vec2 point) // -1 past the last cell
    {
        // Turns the point the same way as _offsetFromIndex() turns the cells. A horizontal table
        // is not affected, since its search reads x alone.
        if (verticalFillOrder == TopDown)
            point.y = this->getContentSize().height - point.y;
        const int64_t index = __indexFromOffset(point);
        // In an empty table the search answers 0, which this check turns into the invalid index.
        return index < rows() ? index : TableViewCell::invalidIndex;
    }

    virtual void _setIndexForCell(int64_t index, TableViewCell* cell)
    {
        cell->setAnchorPoint({});
        cell->setPosition(_offsetFromIndex(index));
        cell->setIdx(index);
    }

    void _addCellIfNecessary(TableViewCell* cell)
    {
        std::erase(reuseQueue, RefPtr<TableViewCell>(cell)); // a source may hand out its own cells again and again
        if (cell->getParent() != this->container)
            this->container->addChild(cell);
        // The cell goes to the end whatever its index, so the order is restored by the sort in
        // fillView().
        usedCells.push_back(cell);
        usedIndexSet.insert(cell->getIdx());
        usedCellsUnsorted = true;
    }

    virtual void _moveCellOutOfSight(TableViewCell* cell)
    {
        // Keeps the cell alive while the delegate is told and the lists and the container let go
        // of it.
        const RefPtr<TableViewCell> alive = cell;
        if (cell == pressedCell)
            forgetPressedCell(); // it may soon stand for another row
        // The delegate is told while the cell still has its index and its parent, so it can see
        // which row is leaving.
        if (cellDelegate)
            cellDelegate->tableCellWillRecycle(self(), cell);
        reuseQueue.push_back(cell);
        std::erase(usedCells, alive);
        usedCellsUnsorted = true;
        // Has to come before reset(), after which the index to erase would be lost.
        usedIndexSet.erase(cell->getIdx());
        cell->reset();
        if (cell->getParent() == this->container)
            this->container->removeChild(cell, outSightClean);
    }

    // --- Scrolling ----------------------------------------------------------------------------------------------------
    void scrollViewDidScroll(Scroll*) override
    {
        if (count() == 0)
            return;
        if (cellDelegate)
            cellDelegate->scrollViewDidScroll(this);
        fillView();
    }
    void scrollViewDidZoom(Scroll*) override { }

    // --- Taps ---------------------------------------------------------------------------------------------------------
    bool onTouchBegan(Touch* touch, Event* event) override
    {
        if (!this->isVisible() || !this->hasVisibleParents())
            return false;
        const bool claimed = Scroll::onTouchBegan(touch, event);
        // Only a single finger can press a cell. A second one makes the gesture something other
        // than a tap, so the pressed cell is let go.
        if (claimed && this->trackedTouchCount() == 1) {
            // The touch is taken into the container's space, where the cells lie, so the result
            // follows scrolling.
            const int64_t index = _indexFromOffset(this->container->touchToNodeSpace(touch));
            pressedCell = index == TableViewCell::invalidIndex ? nullptr : cellAtIndex(index);
            if (pressedCell && cellDelegate)
                cellDelegate->tableCellHighlight(self(), pressedCell);
        } else {
            forgetPressedCell();
        }
        if (touchHandleEnabled)
            touchBeganLocation = touch->getLocation();
        return claimed;
    }

    void onTouchMoved(Touch* touch, Event* event) override
    {
        Scroll::onTouchMoved(touch, event);
        // Once the scroll view counts the movement as a scroll, the release must not be taken for
        // a tap.
        if (this->moveStarted)
            forgetPressedCell();
    }

    void onTouchEnded(Touch* touch, Event* event) override
    {
        // Emptied before the callbacks run, so a listener that reloads the table does not cause a
        // second unhighlight. The local reference keeps the cell alive through all of them.
        const RefPtr<TableViewCell> cell = std::exchange(pressedCell, nullptr);
        if (cell && this->isVisible() && cellDelegate && isInsideTable(touch)) {
            const Vec2 way = touch->getLocation() - touchBeganLocation;
            cellDelegate->tableCellUnhighlight(self(), cell);
            // Asked again before each call, because the one before may have taken the delegate
            // away.
            if (cellDelegate)
                cellDelegate->tableCellTouched(self(), cell);
            // Each axis is measured for itself: a way of (40, 45) counts as near although it is
            // about 60 long, and (51, 0) does not.
            if (cellDelegate && touchHandleEnabled && std::abs(way.x) <= 50 && std::abs(way.y) <= 50)
                cellDelegate->tableCellTouchedHandle(self(), cell, touch);
        }
        Scroll::onTouchEnded(touch, event);
    }

    void onTouchCancelled(Touch* touch, Event* event) override
    {
        Scroll::onTouchCancelled(touch, event);
        forgetPressedCell();
    }

protected:
    bool changeFillOrder(int order) // Returns true when the shown cells must be laid out again.
    {
        // The new order is stored in any case. With no cells shown there is nothing to lay out
        // again, and the next layout uses it.
        return std::exchange(verticalFillOrder, static_cast<VerticalFillOrder>(order)) != order && !usedCells.empty();
    }

    void reloadData(bool cleanup)
    {
        dropCells(cleanup);
        _updateCellPositions();
        _updateContentSize();
        // Called directly, so the view is filled even if setting the offset has not led to a
        // scroll.
        if (count() > 0)
            scrollViewDidScroll(this);
    }

    // Every shown cell goes to the reuse queue; the next layout starts at the beginning of the list.
    void dropCells(bool cleanup)
    {
        laidOutDirection = noDirection;
        forgetPressedCell();
        // Walks over a copy, which holds the cells and stays whole if the delegate changes the
        // table meanwhile.
        for (const auto& cell : RefVector<TableViewCell>(usedCells)) {
            if (cellDelegate)
                cellDelegate->tableCellWillRecycle(self(), cell);
            reuseQueue.push_back(cell);
            cell->reset();
            if (cell->getParent() == this->container)
                this->container->removeChild(cell, cleanup);
        }
        usedIndexSet.clear();
        usedCells.clear();
    }

    void fitContainer()
    {
        const float length = rows() > 0 ? cellStarts.back() : 0;
        this->setContentSize(rows() == 0                ? Size()
                : this->direction == Scroll::Horizontal ? Size { length, this->viewSize.height }
                                                        : Size { this->viewSize.width, length });
    }

    // Adds and removes cells so that exactly those within the view are shown.
    void fillView()
    {
        const int64_t n = rows();
        if (n == 0)
            return;
        // Sorted by row, the cells that have left the view stand at the two ends of the list, so
        // the loops below need to look only there.
        if (std::exchange(usedCellsUnsorted, false))
            std::sort(usedCells.begin(), usedCells.end(), [](const auto& a, const auto& b) { return a->getIdx() < b->getIdx(); });

        const Vec2 offset = this->getContentOffset();
        // The view is measured in the container's units: at a scale of 2, a view 300 wide spans
        // 150 of them.
        const float width = this->viewSize.width / this->container->getScaleX();
        const float height = this->viewSize.height / this->container->getScaleY();
        const float up = verticalFillOrder == TopDown ? -height : height;
        // At scale 1, with a view 100 high, a content of 300 and an offset of -200, TopDown gives
        // begin 300 and end 200. _indexFromOffset() turns these into 0 and 100, the first stretch
        // of the list. BottomUp gives 200 and 300 directly.
        const Vec2 begin { -offset.x, (verticalFillOrder == TopDown ? height : 0) - offset.y };
        const Vec2 end { begin.x + width, begin.y + up };
        int64_t first = _indexFromOffset(begin);
        // Past the last cell, as when the content is pulled beyond its end, the last row stands
        // in.
        if (first == TableViewCell::invalidIndex)
            first = n - 1;
        int64_t last = _indexFromOffset(end);
        if (last == TableViewCell::invalidIndex)
            last = n - 1;

        // Cells are taken out before new ones are asked for, so those that leave on one side can
        // serve the rows that enter on the other.
        while (!usedCells.empty() && usedCells.front()->getIdx() < first)
            _moveCellOutOfSight(usedCells.front());
        while (!usedCells.empty() && usedCells.back()->getIdx() > last && usedCells.back()->getIdx() <= n - 1)
            _moveCellOutOfSight(usedCells.back());
        for (int64_t i = first; i <= last; ++i) {
            if (!usedIndexSet.contains(i))
                updateCellAtIndex(i);
        }
    }

    void forgetTouches() override
    {
        Scroll::forgetTouches();
        pressedCell = nullptr;
    }

    // Without a source, or with a negative answer from it, the table counts as empty. Callers rely
    // on this to use cellSource without a check of their own once the count is above 0.
    int64_t count() { return cellSource ? std::max<int64_t>(cellSource->numberOfCellsInTableView(self()), 0) : 0; }
    // The source may have changed its count since the last layout. The smaller number keeps reads
    // of cellStarts[i + 1] within the vector.
    int64_t rows() { return std::min(count(), static_cast<int64_t>(cellStarts.size()) - 1); } // that are laid out
    float alongAxis(const Size& size) const { return this->direction == Scroll::Horizontal ? size.width : size.height; }
    Table* self() { return static_cast<Table*>(this); }

    static constexpr int noDirection = -1;

    RefPtr<TableViewCell> pressedCell;
    VerticalFillOrder verticalFillOrder = BottomUp;
    std::set<int64_t> usedIndexSet; // of the shown cells
    // Never empty: before the first layout it holds a single 0, which makes rows() come out as 0.
    std::vector<float> cellStarts { 0 }; // along the axis, and the end of the last one
    RefVector<TableViewCell> usedCells; // shown
    RefVector<TableViewCell> reuseQueue; // the oldest first
    Source* cellSource = nullptr;
    CellDelegate* cellDelegate = nullptr;
    int laidOutDirection = noDirection;
    bool usedCellsUnsorted = false;
    bool touchHandleEnabled = false; // also report taps that stayed within 50 points
    Vec2 touchBeganLocation;
    bool outSightClean = true;

private:
    void forgetPressedCell()
    {
        const RefPtr<TableViewCell> cell = std::exchange(pressedCell, nullptr);
        if (cell && cellDelegate)
            cellDelegate->tableCellUnhighlight(self(), cell);
    }

    bool isInsideTable(const Touch* touch) const { return Rect({}, this->viewSize).containsPoint(this->touchToNodeSpace(touch)); }

    // The set is built anew, since changing its entries one by one could let a shifted index
    // collide with one not yet shifted.
    void shiftIndices(int64_t from, int64_t way)
    {
        usedIndexSet.clear();
        for (const auto& cell : usedCells) {
            if (cell->getIdx() >= from)
                cell->setIdx(cell->getIdx() + way);
            usedIndexSet.insert(cell->getIdx());
        }
    }

    void layOutAnew()
    {
        _updateCellPositions();
        _updateContentSize();
        // In TopDown order a row's place depends on the content height, so even cells that keep
        // their index have to move. If the content grows from 60 to 80, row 0 with height 10 goes
        // from 50 to 70.
        for (const auto& cell : RefVector<TableViewCell>(usedCells))
            _setIndexForCell(cell->getIdx(), cell);
        this->setContentOffset(this->clampedOffset(this->getContentOffset())); // shows what has come into view
    }
};

}
