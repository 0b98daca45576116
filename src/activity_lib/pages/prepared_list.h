// A scrolling list of rows that are made in advance, from the top down: the steps of a track, the places of a race.
#pragma once

#include "src/activity_lib/pages/tips.h"
#include "src/kivutils/list/ru_table_view.h"
#include "src/kivutils/list/table_data_model.h"

namespace actlib {

// Keep it as a member of its page: its destructor removes the list.
class PreparedList {
public:
    PreparedList();
    PreparedList(const PreparedList&) = delete;
    ~PreparedList();

    void addSpacer(float height);
    vestra::Node* addRow(float height); // An empty node as wide as the list will be; it gets that width in show().
    ScriptScene addRow(const std::string& file, float height, ScriptTable table = {}); // The scene is centred in its row.

    void show(vestra::Node* area); // The list fills that node.
    void scrollTo(int row, float seconds = 0); // To the middle of the view, as far as the ends allow. Spacers count.

    kivutils::RUTableView* view() const { return table.get(); }
    CtlTableViewTip& tips() const { return *tipControl; }

private:
    vestra::RefVector<vestra::Node> rows;
    std::vector<ScriptScene> scenes;
    kivutils::RUTableDataModel model;
    vestra::Weak<kivutils::RUTableView> table;
    vestra::RefPtr<CtlTableViewTip> tipControl = CtlTableViewTip::create();
};

}
