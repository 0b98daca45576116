// The game's list: rows snap into place, turn page by page or go round, and the page that owns it hears of every touch.
#pragma once

#include "src/engine_ext/list/table_view_smooth.h"
#include "src/kivutils/list/snap_table.h"

#include <functional>

namespace kivutils {

class RUTableView : public SnapTable<vestra::TableViewSmooth> {
public:
    using Source = vestra::TableViewSmooth::Source;
    static RUTableView* create(Source* source, const vestra::Size& viewSize, vestra::Node* container = nullptr);
    RUTableView();
    RUTableView* clone(); // shows all rows at once and stands still

    std::function<void()> touchBeganCallback;
    std::function<void(bool isAnimating)> touchMovedCallback;
    std::function<void(bool isAutoScrolling)> touchEndedCallback;

    void reloadData(bool cleanup) { TableViewSmooth::reloadData(cleanup); }
    void setVerticalFillOrder(int order, bool cleanup);
    void updateCellAtIndex(int64_t index) { showRow(index); } // leaves a shown row as it is
    vestra::Size maxCellSize() { return cellSource->cellSizeForTable(this); }

    void setTableTouchEnabled(bool on) { tableTouchEnabled = on; }
    void scrollDistance(const Vec2& distance) override;
    bool isScrolling() const;
    void safeSetContentOffset(const Vec2& offset) override; // does nothing while the view bounces
    bool scrollToPosInView(int index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce);
    bool scrollToCellIndex(int index, float duration, bool bounce);

    void setAbsorb(bool enabled, bool bounce, bool fixedRow); // fixed: row 1, else row 0
    void setPaged(bool on) { pagedEnabled = on; } // a release turns to the row in the middle
    bool _handlePagedScrolling(vestra::Touch* touch);

    bool onTouchBegan(vestra::Touch* touch, vestra::Event* event) override;
    void onTouchMoved(vestra::Touch* touch, vestra::Event* event) override;
    void onTouchEnded(vestra::Touch* touch, vestra::Event* event) override;
    void onTouchCancelled(vestra::Touch* touch, vestra::Event* event) override;

private:
    void turnPage(vestra::Touch* touch);
    void tellEnd();

    bool tableTouchEnabled = true;
    bool pagedEnabled = false;
};

}
