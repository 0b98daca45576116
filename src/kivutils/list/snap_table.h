// What the game's lists add to a table: putting a point of a cell at a point of the view, snapping to a row once a fling
// has slowed down, and going round without an end over a source that lists its rows twice.
#pragma once

#include "platform/engine/action/ease_actions.h"
#include "platform/engine/widget/table_area.h"

#include <cmath>
#include <cstdlib>
#include <limits>

namespace kivutils {

template <typename Table> class SnapTable : public Table {
public:
    using Vec2 = vestra::Vec2;
    static constexpr int noIndex = std::numeric_limits<int>::min();

    // --- Where things are -----------------------------------------------------------------------------------------
    int getVisibleCellIndex() // under the middle of the view; the last one when there is none
    {
        const vestra::Rect view = this->getViewRect();
        const int64_t index = this->_indexFromOffset(this->container->convertToNodeSpace({ view.getMidX(), view.getMidY() }));
        return static_cast<int>(index < 0 ? this->count() - 1 : index);
    }
    Vec2 offsetFromIndex(int64_t index) { return this->_offsetFromIndex(index); }
    vestra::Size tableSize() const { return this->getContentSize(); }
    vestra::RefVector<vestra::TableViewCell> getUsedCell() const { return this->usedCells; }
    vestra::RefVector<vestra::TableViewCell> getFreeCell() const { return this->reuseQueue; }

    // From a point in the world to a share of the view, in the container's space.
    Vec2 localDistanceToPercentViewSize(const Vec2& point, float xPercent, float yPercent) const
    {
        const Vec2 inView { this->viewSize.width * xPercent / 100, this->viewSize.height * yPercent / 100 };
        return this->container->convertToNodeSpace(this->convertToWorldSpace(inView))
            - this->container->convertToNodeSpace(point);
    }

    // --- Speed ------------------------------------------------------------------------------------------------------
    virtual void scrollDistance(const Vec2& distance) { this->dragDistance = distance; }
    Vec2 scrollDistanceFbs() const { return { std::abs(this->dragDistance.x), std::abs(this->dragDistance.y) }; }
    void stopDeaccelerateScrolling() { scrollDistance({}); }
    bool isDragging() const { return this->dragActive; }
    vestra::Action* animatedScrollAction() const { return Table::animatedScrollAction; }

    // --- Moving without telling the delegate --------------------------------------------------------------------------
    void safeScrollViewDidScroll() { this->fillView(); }
    virtual void safeSetContentOffset(const Vec2& offset) = 0; // each list has its own rule for bouncing

    // --- Placing: percentages of the cell and of the view come to lie on each other -----------------------------------
    // A duration below 0 jumps; bounce overshoots. False when it is there already.
    bool placeInView(int64_t index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce, bool clamp)
    {
        stopDeaccelerateScrolling();
        if (index < 0 || index >= this->rows())
            return false;
        const vestra::Size size = this->cellSource->tableCellSizeForIndex(this->self(), index);
        const Vec2 inCell { size.width * cellPercent.x / 100, size.height * cellPercent.y / 100 };
        Vec2 target = offsetThatShows(offsetFromIndex(index) + inCell, viewPercent);
        if (this->direction != Table::Both && std::abs(along(this->getContentOffset() - target)) < 1e-6f)
            return false;
        if (clamp)
            target = this->clampedOffset(target);
        if (duration < 0)
            safeSetContentOffset(target);
        else if (bounce)
            setContentOffsetInDurationByBounce(target, duration, bouncePeriod);
        else
            this->setContentOffsetInDuration(target, duration);
        return true;
    }

    // The point is in the cell's space.
    float scrollToNodeInView(int64_t index, const Vec2& pointInCell, const Vec2& viewPercent, float duration)
    {
        showRow(index);
        this->setContentOffsetInDuration(offsetThatShows(offsetFromIndex(index) + pointInCell, viewPercent), duration);
        return duration;
    }

    float scrollToNodeInView(int64_t index, vestra::Node* node, const Vec2& viewPercent, float duration, bool clamp)
    {
        showRow(index);
        const Vec2 point = this->container->convertToNodeSpace(node->convertToWorldSpaceAR({}));
        const Vec2 target = offsetThatShows(point, viewPercent);
        if (duration < 1e-6f)
            safeSetContentOffset(clamp ? this->clampedOffset(target) : target);
        else
            this->setContentOffsetInDuration(target, duration);
        return duration;
    }

    void setContentOffsetInDurationByBounce(const Vec2& offset, float duration, float period)
    {
        this->startAnimatedScroll(vestra::EaseElasticOut::create(vestra::MoveTo::create(duration, offset), period));
    }

    // --- Snapping -----------------------------------------------------------------------------------------------------
    void absorbCell(bool animated)
    {
        const int index = absorbCellIndex == -1 ? getVisibleCellIndex() : absorbCellIndex;
        if (index < 0 || index >= this->rows() || !movesAlongDirection() || this->dragActive || isRecycleScrollAniRun()
            || isAbsorbAniRun())
            return;
        const float extent = this->alongAxis(this->cellSource->tableCellSizeForIndex(this->self(), index));
        if (std::abs(along(this->dragDistance)) >= extent * absorbSpeedFactor)
            return;
        const float duration = animated ? absorbDuration : -1;
        if (placeInView(index, snapCellPercent, snapViewPercent, duration, absorbBounce, false) && animated)
            this->scheduleOnce([](float) {}, absorbDuration, absorbKey); // marks the snap as running
    }
    bool isAbsorbAniRun() const { return this->isScheduled(absorbKey); }

    // --- Without an end: rows k and k + count / 2 are the same ---------------------------------------------------------
    void setRecycle(bool on) { recycleEnabled = on; }
    bool isRecycle() const { return recycleEnabled; }
    int recycleIndex() { return recycleEnabled ? half() - 1 : noIndex; } // the last row of the first copy
    void recycleScrollTo(int index) // Scrolls as soon as no other movement runs.
    {
        if (recycleEnabled)
            pendingRecycleIndex = half() == 0 ? index : index % half();
    }
    void recycleScrollTo(int index, float durationPerRow, bool bounce)
    {
        const int visible = getVisibleCellIndex();
        if (visible != index)
            recycleScrollToInDuration(
                index, static_cast<float>(std::abs(visible - inSameCopy(index, visible))) * durationPerRow, bounce);
    }
    void recycleScrollToInDuration(int index, float duration, bool bounce)
    {
        const int visible = getVisibleCellIndex();
        if (visible == index)
            return;
        if (placeInView(inSameCopy(index, visible), snapCellPercent, snapViewPercent, duration, bounce, false))
            this->scheduleOnce([this](float) { pendingRecycleIndex = noIndex; }, duration, recycleKey);
    }
    bool isRecycleScrollAniRun() const { return this->isScheduled(recycleKey); }

    // At either end of the content, jumps by one copy. To be called by the delegate when the view has scrolled.
    void wrapAround()
    {
        const int last = recycleIndex();
        if (last < 0 || last >= this->rows() || !movesAlongDirection())
            return;
        const float copy = this->cellStarts[last + 1];
        const float now = along(this->getContentOffset());
        const float min = along(this->minContainerOffset()), max = along(this->maxContainerOffset());
        if (now >= max)
            safeSetContentOffset(withAlong({}, now - max - copy));
        if (now <= min)
            safeSetContentOffset(withAlong({}, this->alongAxis(this->viewSize) - copy - (now - min)));
    }

    void update(float dt) override
    {
        if (this->dragActive) {
            this->unschedule(absorbKey);
            this->unschedule(recycleKey);
        }
        if (absorbEnabled) {
            absorbCell(true);
            if (pendingRecycleIndex != noIndex && recycleEnabled && pendingRecycleIndex < half() && !this->dragActive
                && !isAbsorbAniRun() && !isRecycleScrollAniRun())
                recycleScrollToInDuration(pendingRecycleIndex, recycleDuration, true);
        }
        Table::update(dt);
    }

protected:
    // Where a cell snaps to, and whether horizontal lists can be placed and snap at all.
    SnapTable(const Vec2& snapCellPercent, const Vec2& snapViewPercent, bool horizontalToo)
        : snapCellPercent(snapCellPercent)
        , snapViewPercent(snapViewPercent)
        , horizontalToo(horizontalToo)
    {
    }

    // Makes a list of the same rows, as long as all of them, look like this one and never move.
    template <typename List> void standStill(List& copy) const
    {
        copy.setDelegate(this->cellDelegate);
        copy.setDirection(this->direction);
        copy.setVerticalFillOrder(this->verticalFillOrder, true);
        copy.bounceAllowed = false;
        copy.absorbBounce = true;
    }

    void showRow(int64_t index)
    {
        if (!this->cellAtIndex(index))
            Table::updateCellAtIndex(index);
    }

    bool absorbEnabled = false, absorbBounce = false;
    float absorbSpeedFactor = 0.122f; // of the row's extent a frame; faster than that, nothing snaps
    float absorbDuration = 0.04f;
    float bouncePeriod = 0.3f;
    int absorbCellIndex = -1; // the row to snap to; -1: the one in the middle
    bool recycleEnabled = false;
    int pendingRecycleIndex = noIndex;
    float recycleDuration = 0.3f;

private:
    static constexpr const char* absorbKey = "absorbCell";
    static constexpr const char* recycleKey = "recycleScroll";

    bool movesAlongDirection() const
    {
        return this->direction == Table::Vertical || (this->direction == Table::Horizontal && horizontalToo);
    }
    bool isSideways() const { return this->direction == Table::Horizontal && horizontalToo; }
    float along(const Vec2& vector) const { return isSideways() ? vector.x : vector.y; }
    Vec2 withAlong(Vec2 vector, float value) const
    {
        (isSideways() ? vector.x : vector.y) = value;
        return vector;
    }

    // The content offset at which a point of the container lies at that share of the view.
    Vec2 offsetThatShows(const Vec2& point, const Vec2& viewPercent) const
    {
        if (!movesAlongDirection())
            return {};
        const Vec2 inView { this->viewSize.width * viewPercent.x / 100, this->viewSize.height * viewPercent.y / 100 };
        return withAlong({}, along(inView - point));
    }

    int half() { return static_cast<int>(this->count() / 2); }
    int inSameCopy(int index, int visible) { return visible > half() - 1 ? index + half() : index; }

    const Vec2 snapCellPercent, snapViewPercent;
    const bool horizontalToo;
};

}
