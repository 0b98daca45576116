/*
 * Opens the guild search in a popup. The report run gives the list its bounds and the search its
 * root before the page is shown.
 */
#include "src/guild/finding/search_popup.h"

namespace guild {

void SearchPopup::open()
{
    RowList& rows = search.results.rows;
    popup.open(host.popupParent(), "公会系统_设置界面_搜索公会界面.quendo",
        {
            { reportNodes, "区域上", &rows.top },
            { reportNodes, "区域下", &rows.bottom },
            { reportNodes, "Search列表区域", &rows.area },
            { reportNodes, "搜索界面", [this](const ScriptCall& call) { search._editSearchGuildCompo(call.node); } },
        });
    popup.run(reportNodes);
    popup.run("展示页面");
}

}
