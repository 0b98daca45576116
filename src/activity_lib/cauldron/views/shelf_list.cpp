/*
 * Hangs shelves into the empty cells of a table and scrolls them into place. show() has to come
 * first, since it sets the cell height and creates the table. The table is kept alive by the node
 * it was added to and is held here weakly, so it may be gone when a method needs it. Offset 0 is
 * the rest position: new content is loaded at a shifted offset and then slides to 0.
 */
#include "src/activity_lib/cauldron/views/shelf_list.h"

using kivutils::RUTableView;

namespace actlib {

namespace {

constexpr int topSpacers = 4;
constexpr size_t shelvesWithoutScrolling = 3;
constexpr float farFromRest = -300;

}

ShelfList::~ShelfList()
{
    // The list may live on for a while in other hands, and its delegate is a member of this
    // object, so the ties are cut here.
    if (const vestra::RefPtr<RUTableView> list = table.get()) {
        list->setDataSource(nullptr);
        list->setDelegate(nullptr);
        list->removeFromParent();
    }
}

void ShelfList::show(vestra::Node* area, float shelfHeight, Done onTouched)
{
    if (!area)
        return;
    cellHeight = shelfHeight;
    model.setCascadeOpacity(true);
    model.cellSizeForIndexCallback = [this, width = area->getContentSize().width](auto*, int64_t cell) {
        // From four shelves on, the first three spacers shrink to height 0. Four shelves then fill
        // six cells, with one spacer above and one below; three shelves fill eight.
        const bool isFolded = cell < topSpacers - 1 && shelves.size() > shelvesWithoutScrolling;
        return vestra::Size { width, isFolded ? 0 : cellHeight };
    };
    RUTableView* list = RUTableView::create(&model, area->getContentSize());
    table = list;
    list->setDelegate(&model);
    list->setCascadeOpacityEnabled(true);
    list->setVerticalFillOrder(RUTableView::TopDown, false);
    list->setOutSightClean(false);
    list->bounceAllowed = true;
    list->touchBeganCallback = std::move(onTouched);
    area->addChild(list);
}

void ShelfList::constructTableData(const std::vector<MagicBottleStepInfo*>& rows, float seconds)
{
    model.clear();
    shelves.clear();
    // Makes five cells, four for the top and one for the bottom, so the first shelf lands in cell
    // 4.
    for (cells = 0; cells <= topSpacers;)
        addCell();
    for (MagicBottleStepInfo* row : rows)
        addShelf(row);
    reload(-cellHeight, seconds);
}

void ShelfList::append(MagicBottleStepInfo* row)
{
    addShelf(row);
    if (table)
        reload(table->getContentOffset().y - cellHeight, 0.5F);
}

void ShelfList::allowScrolling(bool allowed)
{
    if (table)
        table->setTableTouchEnabled(allowed && shelves.size() > shelvesWithoutScrolling);
}

float ShelfList::scrollBack()
{
    const float offset = table ? table->getContentOffset().y : 0;
    // A missing table counts as offset 0 and leaves here, so the code below can rely on having
    // one.
    if (offset >= farFromRest) {
        if (offset != 0)
            table->setContentOffset({});
        return 0;
    }
    // An offset of -560 gives 400 * 0.0025 = 1 second. Just beyond the limit of -300 it is about
    // 0.35, so the time stays positive.
    const float seconds = (-160 - offset) * 0.0025F;
    table->setContentOffsetInDuration({}, seconds);
    return seconds;
}

void ShelfList::slideAway(float seconds)
{
    if (table)
        table->setContentOffsetInDuration({ 0, 1000 }, seconds);
}

void ShelfList::addCell()
{
    vestra::Node* cell = vestra::Node::create();
    cell->setCascadeOpacityEnabled(true);
    model.insertCell(cells++, cell);
}

// The spacer at the bottom becomes the shelf's cell, and a new spacer follows it.
void ShelfList::addShelf(MagicBottleStepInfo* row)
{
    shelves.push_back(row);
    row->setPosition(table ? table->getViewSize().width / 2 : 0, cellHeight / 2);
    model.getCell(cells - 1)->addChild(row);
    addCell();
}

void ShelfList::reload(float fromOffset, float seconds)
{
    if (!table)
        return;
    table->stopAnimatedContentOffset();
    table->reloadData(false);
    table->setContentOffset({ 0, fromOffset });
    table->setContentOffsetInDuration({}, seconds);
}

}
