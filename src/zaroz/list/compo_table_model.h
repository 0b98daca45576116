// Source and delegate of the kit's list, made of the functions of its parameters.
#pragma once

#include "src/zaroz/list/compo_table_params.h"

#include <unordered_map>

namespace zaroz {

class CompoTableView;

class CompoTableModel : public vestra::TableViewDataSource, public vestra::TableViewDelegate {
public:
    using Table = vestra::TableView;
    using Cell = vestra::TableViewCell;
    ~CompoTableModel() override { clear(); }

    CompoTableParams params;
    float bottomInset = 0, topInset = 0; // blank space below the last and above the first cell

    vestra::Size tableCellSizeForIndex(Table* table, int64_t index) override;
    vestra::Size tableCellSizeForIndexWithWrap(Table* table, int64_t index); // whatever animations made of it
    vestra::Size sizeWithoutInset(Table* table, int64_t index);
    Cell* tableCellAtIndex(Table* table, int64_t index) override;
    int64_t numberOfCellsInTableView(Table* table) override { return params.numberOfCells(table); }
    void scrollViewDidScroll(vestra::ScrollView* view) override;

    void insertCell(int64_t index, Cell* cell) { builtCells[index] = cell; }
    void clear(); // forgets built cells and what animations did to them

    bool isTopWrap(Table* table, int64_t index) const;
    bool isBottomWrap(Table* table, int64_t index) const;
    static bool isAtTop(float distance) { return distance < 5; }
    static bool isAtBottom(float distance) { return distance > -5; }

    void setRunAniCellIndex(const CompoTableModelRunAniParams& record); // without a holder: removes it
    vestra::Vec2 getExtendForRunAniCell(vestra::ScrollArea* view, int64_t index) const;

private:
    float insetOf(Table* table, int64_t index) const;
    void tellEnds(vestra::ScrollView* view) const;
    void tellWatchedCell(CompoTableView* table) const;

    std::unordered_map<int64_t, vestra::Size> animatedSizes; // the last size that an animation gave a cell
    std::unordered_map<int64_t, vestra::RefPtr<Cell>> builtCells;
    std::unordered_map<int64_t, CompoTableModelRunAniParams> cellAnis;
};

}
