// The shelves of a step, oldest at the top. At rest the live one stands just above the pool; spacers keep it there.
#pragma once

#include "src/activity_lib/cauldron/views/shelf_row.h"
#include "src/kivutils/list/ru_table_view.h"
#include "src/kivutils/list/table_data_model.h"

namespace actlib {

// Keep it as a member of its page: its destructor removes the list.
class ShelfList {
public:
    ShelfList() = default;
    ShelfList(const ShelfList&) = delete;
    ~ShelfList();

    void show(vestra::Node* area, float shelfHeight, Done onTouched);
    void constructTableData(const std::vector<MagicBottleStepInfo*>& rows, float seconds); // They rise into view.
    void append(MagicBottleStepInfo* row); // The others move up, in half a second.

    MagicBottleStepInfo* first() const { return shelves.empty() ? nullptr : shelves.front().get(); }
    MagicBottleStepInfo* live() const { return shelves.empty() ? nullptr : shelves.back().get(); }

    void allowScrolling(bool allowed); // It never scrolls while all shelves are in view.
    float scrollBack(); // Gives the seconds that it takes; 0 when the live shelf is near enough to its place.
    void slideAway(float seconds);

private:
    void addCell();
    void addShelf(MagicBottleStepInfo* row);
    void reload(float fromOffset, float seconds);

    float cellHeight = 0;
    vestra::RefVector<MagicBottleStepInfo> shelves;
    kivutils::RUTableDataModel model;
    int cells = 0;
    vestra::Weak<kivutils::RUTableView> table;
};

}
