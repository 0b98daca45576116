// The data source and delegate of a list. It holds prepared nodes by row; optional callbacks override its answers.
#pragma once

#include "src/engine_ext/list/table_view_smooth.h"
#include "src/kivutils/list/cell_config.h"

#include <functional>
#include <unordered_map>

namespace kivutils {

class RUTableDataModel : public vestra::TableViewDataSourceSmooth, public vestra::TableViewDelegateSmooth, public CellConfig {
public:
    using Table = vestra::TableViewSmooth;
    using Cell = vestra::TableViewCell;
    using CellInfo = kivutils::CellInfo;

    std::function<void(vestra::ScrollViewSmooth*)> scrollViewDidScrollCallback;
    std::function<int64_t(Table*)> numberOfCellsCallback; // If empty, the number of nodes is used.
    std::function<vestra::Size(Table*)> cellSizeForTableCallback;
    std::function<vestra::Size(Table*, int64_t)> cellSizeForIndexCallback;
    std::function<Cell*(Table*, int64_t)> cellAtIndexCallback; // If empty, a cell with the row's node is used.
    std::function<void(Table*, Cell*)> cellTouchedCallback;
    std::function<void(Table*, Cell*)> cellWillRecycleCallback;

    void insertCell(int row, vestra::Node* node) { cells[row] = node; }
    vestra::Node* getCell(int row) const;
    void clear() { cells.clear(); }
    void setCascadeOpacity(bool on) { cascadeOpacityEnabled = on; }
    bool cascadeOpacity() const { return cascadeOpacityEnabled; }

    vestra::Size tableCellSizeForIndex(Table* table, int64_t row) override;
    vestra::Size cellSizeForTable(Table* table) override;
    Cell* tableCellAtIndex(Table* table, int64_t row) override;
    int64_t numberOfCellsInTableView(Table* table) override;
    void scrollViewDidScroll(vestra::ScrollViewSmooth* view) override; // lets an endless list go round first
    void tableCellTouched(Table* table, Cell* cell) override;
    void tableCellWillRecycle(Table* table, Cell* cell) override;

    // Calls the function with 0, 1, ... until it returns false; the first at most up to `last`, the second with a counter
    // that starts again after `period` beside it.
    void singleCycle(int last, const std::function<bool(int)>& function);
    void mutiCycle(int period, const std::function<bool(int cyclic, int step)>& function);
    void checkLegality() { }

private:
    std::unordered_map<int, vestra::RefPtr<vestra::Node>> cells;
    bool cascadeOpacityEnabled = false;
};

}
