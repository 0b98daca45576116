// A scrolling list whose rows hold cards. Only the rows in view exist; the cards of the others are back in the pool.
#pragma once

#include "src/activity_lib/cards/parts/single_card.h"
#include "src/kivutils/list/ru_table_view.h"
#include "src/kivutils/list/table_data_model.h"

namespace actlib {

// Keep it as a member of its screen.
class CardList {
public:
    using Fill = std::function<void(vestra::Node* middle, size_t row)>; // The node is empty, and stands in the row's middle.

    explicit CardList(MergeCardCache& cache) : cache(cache) { }
    CardList(const CardList&) = delete;
    ~CardList() { detach(); }

    void show(vestra::Node* area, std::vector<float> rowHeights, Fill fillRow); // In place of what it showed.
    void clear();

private:
    vestra::TableViewCell* cellAt(size_t row);
    void detach();

    MergeCardCache& cache;
    std::vector<float> heights;
    float width = 0;
    Fill fill;
    kivutils::RUTableDataModel rows;
    vestra::Weak<kivutils::RUTableView> table;
};

}
