// The engine's list of cells.
#pragma once

#include "platform/engine/widget/scroll_view.h"
#include "platform/engine/widget/table_area.h"

namespace vestra {

class TableView;
class TableViewDataSource : public TableSource<TableView> { };
class TableViewDelegate : public TableDelegate<TableView, ScrollViewDelegate> { };

class TableView : public TableArea<ScrollView, TableView> {
public:
    static TableView* create(Source* source, const Size& viewSize, Node* container = nullptr)
    {
        auto* table = createWith<TableView>(&TableView::initWithViewSize, viewSize, container);
        table->startWith(source);
        return table;
    }

    // Takes over the reference that a new source holds, and releases it with the table.
    template <typename OwnSource> void adoptDataSource(OwnSource* source)
    {
        ownSource = RefPtr<Ref>::adopt(source);
        setDataSource(source);
    }

private:
    RefPtr<Ref> ownSource;
};

}
