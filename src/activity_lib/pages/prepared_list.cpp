/*
 * Builds rows as plain nodes and hands them to a table view through `model`. Rows are added first,
 * then show() gives them their width, makes the view and starts at the top; scrollTo() does
 * nothing before that. A row has the same index in `rows` and in the model, spacers included.
 */
#include "src/activity_lib/pages/prepared_list.h"

#include "src/activity_lib/pages/effects.h"

#include <algorithm>

using kivutils::RUTableView;
using vestra::Node;

namespace actlib {

PreparedList::PreparedList()
{
    model.setCascadeOpacity(true);
    model.cellSizeForIndexCallback = [this](auto*, int64_t row) { return rows[row]->getContentSize(); };
}

PreparedList::~PreparedList()
{
    // The view points at `model`, a member that dies with this object, so it is cut loose before
    // it is removed.
    if (const vestra::RefPtr<RUTableView> list = table.get()) {
        list->setDataSource(nullptr);
        list->setDelegate(nullptr);
        list->removeFromParent();
    }
}

void PreparedList::addSpacer(float height) { addRow(height); }

Node* PreparedList::addRow(float height)
{
    Node* row = Node::create();
    row->setContentSize({ 0, height });
    row->setCascadeOpacityEnabled(true);
    model.insertCell(static_cast<int>(rows.size()), row);
    rows.push_back(row);
    return row;
}

ScriptScene PreparedList::addRow(const std::string& file, float height, ScriptTable answers)
{
    return scenes.emplace_back(ScriptScene::open(addRow(height), file, std::move(answers)));
}

void PreparedList::show(Node* area)
{
    if (!area)
        return;
    const vestra::Size size = area->getContentSize();
    // The widths come first: centring reads them, and so does the size callback when the list is
    // loaded.
    for (const auto& row : rows)
        row->setContentSize({ size.width, row->getContentSize().height });
    for (const ScriptScene& scene : scenes)
        centreInParent(scene.node());

    RUTableView* list = RUTableView::create(&model, size);
    table = list;
    list->setDelegate(&model);
    list->setCascadeOpacityEnabled(true);
    list->setVerticalFillOrder(RUTableView::TopDown, false);
    area->addChild(list);
    list->reloadData(false);
    tipControl->setTableView(list);
    scrollTo(0);
}

void PreparedList::scrollTo(int row, float seconds)
{
    if (!table)
        return;
    float total = 0, belowMiddle = 0;
    for (int i = 0; i < std::ssize(rows); i++) {
        const float height = rows[i]->getContentSize().height;
        total += height;
        belowMiddle += i > row ? height : i == row ? height / 2 : 0;
    }
    const float viewHeight = table->getViewSize().height;
    // The offset counts from the bottom, so 0 shows the last row. With five rows of 100 in a view
    // of 300, row 2 gives 150 - 250 = -100, its middle; row 0 gives -300, which is held at 300 -
    // 500 = -200, the top. Content shorter than the view gets a positive offset, which pushes it
    // up to the top.
    const vestra::Vec2 offset { 0, std::max(viewHeight - total, std::min(0.F, viewHeight / 2 - belowMiddle)) };
    table->stopAnimatedContentOffset(); // A scroll that is still running would carry the list away again.
    seconds > 0 ? table->setContentOffsetInDuration(offset, seconds) : table->setContentOffset(offset);
}

}
