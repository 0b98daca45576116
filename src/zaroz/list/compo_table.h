// A scrolling list inside a node, which gives it its place and size.
//
// The component catches the touches on the list itself: they move the list, and a copy of each goes to what lies below, so
// that buttons in the cells are tapped. Once the finger has wandered, the copy is cancelled.
#pragma once

#include "src/zaroz/list/compo_table_model.h"
#include "src/zaroz/list/compo_table_view.h"
#include "src/zaroz/list/replayed_touch.h"
#include "src/zaroz/node/node_component.h"

#include <memory>
#include <optional>
#include <utility>

namespace zaroz {

using vestra::Vec2;

struct CompoTableReloadParams {
    bool cleanup = false; // Whether removed cells are cleaned up.
    bool keepOffset = true; // The component always keeps the offset.
    int watchedCellIndex = -1;
    int retainCellIndex = -1; // whose place on the screen retainOffsetByCellIndex() gives to another cell
    vestra::RefPtr<Node> bottomInsetNode; // null: no blank space below
};

class CompoTable : public NodeComponent<CompoTable> {
public:
    static constexpr const char* Name = "CompoTable_";
    static constexpr const char* TouchAreaName = "CompoTable_TouchArea_";
    static constexpr const char* TouchShieldName = "CompoTable_TouchShield_";

    void setUp(const CompoTableParams& newParams); // Call it only once.
    void reloadData(CompoTableReloadParams reload = {});

    // --- Moving -----------------------------------------------------------------------------------------------------------
    // Scrolls to the middle of the view, at once if the duration is negative. Returns false if no move is needed.
    bool scrollToCellIndex(int64_t index, float duration, bool bounce = false, bool clamp = true);
    bool scrollToPosInView(
        int64_t index, const Vec2& cellPercent, const Vec2& viewPercent, float duration, bool bounce = false, bool clamp = true);
    void retainOffsetByCellIndex(int index);
    void runCellAni(int64_t index, const Vec2& shiftAnchor, const Vec2& offsetFactor, vestra::ActionInterval* action);
    bool isRunCellAni(int64_t index) const { return tableView->isRunCellAni(index); }

    // --- Questions --------------------------------------------------------------------------------------------------------
    int64_t getCellCount() const { return model->numberOfCellsInTableView(tableView); }
    int64_t getFocusCellIndex() const { return tableView->getVisibleCellIndex(); }
    Node* getContainer() const { return tableView->getContainer(); }
    vestra::TableViewCell* getUsedCellAtIndex(int64_t index) const { return tableView->cellAtIndex(index); }
    vestra::RefVector<vestra::TableViewCell> getUsedCell() const { return tableView->getUsedCell(); }
    void foreachUsedCells(const std::function<void(CompoTableView*, vestra::TableViewCell*, int64_t index)>& function);
    bool isDragging() const { return tableView->isDragging(); }
    bool isAtTop() const { return CompoTableModel::isAtTop(tableView->getDiffToTop().y); }
    bool isAtBottom() const { return CompoTableModel::isAtBottom(tableView->getDiffToBottom().y); }
    bool isVerticalEnough() const; // True if the cells fill the view.
    float getVerticalAbsDiff() const; // The difference between the height of the cells and that of the view.
    std::pair<float, bool> getNodePosToTop(Node* node) const; // The distance, and whether the node is below the top edge.
    std::pair<float, bool> getNodePosToBottom(Node* node) const; // The same for the bottom edge; true if it is above.
    CompoTableView* getTableView() const { return tableView; }

    void onExit() override;
    void onRemove() override;
    bool onTouchBegan(vestra::Touch* touch, vestra::Event* event);
    void onTouchMoved(vestra::Touch* touch, vestra::Event* event);
    void onTouchEnded(vestra::Touch* touch, vestra::Event* event);
    void onTouchCancelled(vestra::Touch* touch, vestra::Event* event);

private:
    void moveEdges(const CompoTableParams& markers);
    float insetBelow(Node* marker) const;
    void buildTable();
    void buildTouchNodes();
    void fitTouchArea(); // between the blank spaces

    void forgetFinger(const Vec2& point);

    std::shared_ptr<CompoTableModel> model = std::make_shared<CompoTableModel>();
    vestra::RefPtr<CompoTableView> tableView;
    vestra::RefPtr<Node> touchArea, touchShield;
    vestra::RefPtr<vestra::TouchListener> touchListener;
    std::optional<int64_t> finger; // the touch that moves the list
    ReplayedTouch copy;
};

}
