// A list of cells on the smooth scroll view.
#pragma once

#include "platform/engine/widget/table_area.h"
#include "src/engine_ext/list/scroll_view_smooth.h"

namespace vestra {

// Declared first because the source and delegate templates take the table's type before it is
// defined.
class TableViewSmooth;
class TableViewDataSourceSmooth : public TableSource<TableViewSmooth> { };
class TableViewDelegateSmooth : public TableDelegate<TableViewSmooth, ScrollViewDelegateSmooth> { };

class TableViewSmooth : public TableArea<ScrollViewSmooth, TableViewSmooth> {
public:
    static TableViewSmooth* create(Source* source, const Size& viewSize, Node* container = nullptr)
    {
        auto* table = createWith<TableViewSmooth>(&TableViewSmooth::initWithViewSize, viewSize, container);
        // The source is handed over last, after initWithViewSize has had the view size and
        // container.
        table->startWith(source);
        return table;
    }
};

}
