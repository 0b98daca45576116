// The kit's list: reloads where it was, keeps blank space at its ends, and lets single cells change their size.
#pragma once

#include "src/kivutils/list/snap_table.h"
#include "src/zaroz/list/compo_table_params.h"

#include <unordered_map>

namespace zaroz {

class CompoTableModel;

class CompoTableView : public kivutils::SnapTable<vestra::TableView> {
public:
    static constexpr const char* Name = "CompoTableView_";
    static CompoTableView* create(Source* source, const vestra::Size& viewSize, vestra::Node* container = nullptr);
    CompoTableView();
    CompoTableView* clone(); // as long as the whole list, and standing still

    void setDataSourceNoDelete(Source* source) { setDataSource(source); }
    void setModel(); // takes up the data source as the kit's model, if it is one

    // --- Loading --------------------------------------------------------------------------------------------------
    using OffsetFunction = std::function<Vec2()>;
    void reloadData(bool cleanup, bool keepOffset); // the first one goes to the start all the same
    void reloadData(bool cleanup, const OffsetFunction& offset, bool apply); // apply: the list goes to the offset
    void _updateContentSize(const OffsetFunction& offset, bool apply);
    void setVerticalFillOrder(int order, bool cleanup);
    Vec2 getDefaultOffset() const;

    // --- Moving ---------------------------------------------------------------------------------------------------
    void safeSetContentOffset(const Vec2& offset) override;
    bool scrollToPosInView(
        int64_t index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce = false, bool clamp = true);
    bool scrollToCellIndex(int64_t index, float duration, bool bounce = false, bool clamp = true);
    void setAbsorb(bool enabled, bool bounce);
    int _normalizeIndex(int index);
    void stopScroll() { unschedule("recycleScroll"); }
    bool isScrolling() const { return animatedScrollAction() && !animatedScrollAction()->isDone(); }

    Vec2 getDiffToTop() const { return getContentOffset() - minContainerOffset(); }
    Vec2 getDiffToBottom() const { return getContentOffset() - maxContainerOffset(); }
    Vec2 getNodeDiffToTop(vestra::Node* node) const;
    Vec2 getNodeDiffToBottom(vestra::Node* node) const;
    void foreachUsedCells(const std::function<void(CompoTableView*, vestra::TableViewCell*, int64_t index)>& function);
    bool isTopWrap(int64_t index);
    bool isBottomWrap(int64_t index);
    void showDebugOn(vestra::Node*) { }

    // Remembers where a cell stands on the screen, and brings it there again after a change.
    void retainUIOffset(int index);
    void certainUIOffset(int index);

    // --- Cells that change their size -----------------------------------------------------------------------------------
    // The action changes the content size of the node it runs on; the cell and the list follow.
    void runCellAni(int64_t index, const Vec2& shiftAnchor, const Vec2& offsetFactor, vestra::ActionInterval* action);
    bool isRunCellAni(int64_t index) const { return runningCellAnis.contains(index); }
    bool isRunCellAni() const { return !runningCellAnis.empty(); }

    void scrollViewDidScroll(vestra::ScrollView* view) override;
    void _setIndexForCell(int64_t index, vestra::TableViewCell* cell) override;
    void _moveCellOutOfSight(vestra::TableViewCell* cell) override;

private:
    void followCellAni();
    void finishCellAni(int64_t index);
    Vec2 extensionOf(int64_t index); // how far an animated cell has moved the content

    CompoTableModel* model = nullptr; // the data source, when it is one
    bool loadedOnce = false;
    Vec2 retainedOffset;
    int retainedCellIndex = -1;
    std::unordered_map<int64_t, CompoTableModelRunAniParams> runningCellAnis;
    int64_t leadingCellAni = vestra::TableViewCell::invalidIndex; // the content moves with this one
};

}
