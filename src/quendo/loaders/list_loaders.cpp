/*
 * Lets scene files describe scroll views and table views. makeTable() gives each table an
 * EmbeddedCells object as its data source. When the embedded file arrives as a property,
 * setCells() fills that source and reloads the table, which then asks it for its cells. The table
 * view's rows build on those of the scroll view.
 */
#include "platform/engine/widget/table_view.h"
#include "src/quendo/loaders/class_loaders.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

void setDirection(ScrollView& view, const PropertyValue& value)
{
    const int direction = value.as<int>();
    // A number outside the range of directions leaves the view's direction unchanged.
    if (direction >= ScrollView::Horizontal && direction <= ScrollView::Both)
        view.setDirection(static_cast<ScrollView::Direction>(direction));
}

const PropertyTable scrollView {
    &NodeLoader::nodeProperties,
    {
        { Type::Size, "contentSize", set<&ScrollView::setViewSize> },
        { Type::Check, "clipsToBounds", set<&ScrollView::setClippingToBounds> },
        { Type::Check, "bounces", set<&ScrollView::setBounceable> },
        { Type::KIVFile, "container", set<&ScrollView::setContainer> },
        { Type::Float, "scale",
            with<ScrollView, [](ScrollView& view, const PropertyValue& value) { view.setScale(value.as<float>()); }> },
        { Type::IntegerLabeled, "direction", with<ScrollView, setDirection> },
    },
};

// --- Tables: three cells, each with a copy of one embedded file -------------------------------------------------------

class EmbeddedCells : public Ref, public TableViewDataSource {
public:
    static constexpr int64_t cellCount = 3;

    Size tableCellSizeForIndex(TableView*, int64_t) override { return { 50, 50 }; }
    Size cellSizeForTable(TableView*) override { return { 50, 50 }; }
    int64_t numberOfCellsInTableView(TableView*) override { return cellCount; }
    TableViewCell* tableCellAtIndex(TableView* table, int64_t index) override
    {
        TableViewCell* cell = table->dequeueCell();
        if (!cell) {
            cell = TableViewCell::create();
            cell->setIdx(index);
        }
        // There may be fewer contents than cells, as setCells() skips nodes that could not be
        // made; such a cell gets no content here.
        if (index < static_cast<int64_t>(contents.size())) {
            const RefPtr<Node> content = contents[index];
            // A node can have only one parent, so it must leave the cell that held it before a
            // reload. Passing false moves it without the cleanup that would end its actions.
            content->removeFromParentAndCleanup(false);
            cell->addChild(content);
        }
        return cell;
    }

    RefVector<Node> contents;
};

TableView* makeTable(KIVReader&)
{
    auto* cells = new EmbeddedCells;
    TableView* table = TableView::create(cells, { 200, 200 });
    // Hands the source made with new over to the table, so nothing here has to release it.
    table->adoptDataSource(cells);
    return table;
}

void setCells(TableView& table, const PropertyValue& value)
{
    auto* cells = dynamic_cast<EmbeddedCells*>(table.getDataSource());
    if (!cells)
        return;
    for (int i = 0; i < EmbeddedCells::cellCount; ++i) {
        // The value is asked anew for each cell, because one node could not sit in three cells at
        // once.
        if (auto* content = value.as<Node*>())
            cells->contents.push_back(content);
    }
    // Comes after the loop, so that the cells are requested when the contents are in place.
    table.reloadData();
}

void setFillOrder(TableView& table, const PropertyValue& value)
{
    // Any number other than TopDown counts as BottomUp.
    table.setVerticalFillOrder(value.as<int>() == TableView::TopDown ? TableView::TopDown : TableView::BottomUp);
}

// The name "container" is taken again from the scroll view's rows, here with a setter that does
// nothing, so that a table keeps the container it made itself.
const PropertyTable tableView {
    &scrollView,
    {
        { Type::KIVFile, "container", nothing },
        { Type::TableviewKivFile, "tableviewKivFile", with<TableView, setCells> },
        { Type::IntegerLabeled, "vordering", with<TableView, setFillOrder> },
    },
};

}

std::span<const ClassLoader> listLoaders()
{
    static constexpr ClassLoader loaders[] = {
        { "QSScrollView", loaderOf<ScrollView, scrollView> },
        { "QSTableView", loaderBy<tableView, makeTable> },
    };
    return loaders;
}

}
