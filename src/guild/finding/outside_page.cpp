/*
 * Joins the guild list, the search and the founding form on one page. Running the report function
 * hands each part its nodes, so it comes before anything is listed. The first guilds are requested
 * once the page is shown and appear when the server answers.
 */
#include "src/guild/finding/outside_page.h"

namespace guild {

OutsidePage::OutsidePage(PageHost& host) : host(host)
{
    form.onCreated = [this] { dismiss(); };
}

void OutsidePage::open()
{
    RowList& results = search.results.rows;
    // Both lists end at the same node of the host's own interface, while their top and area come
    // from this page's scene.
    joinList.rows.bottom = results.bottom = host.uiParams.listBottomNode;
    const auto fetchIfMissing = [this] {
        if (!joinList.rows.table()) // The server was away when the page opened.
            _editScrollJoinAreaProcess();
    };
    // The three tab buttons differ: Join may fetch again, Search empties the field but leaves the
    // results, and Create resets the logo and the terms.
    page.open(host.pageParent(), "公会系统_寻找创建公会_合集页.quendo",
        {
            { reportNodes, "滚动区域上", &joinList.rows.top },
            { reportNodes, "Join列表区域", &joinList.rows.area },
            { reportNodes, "搜索区域上", &results.top },
            { reportNodes, "Search列表区域", &results.area },
            { reportNodes, "搜索界面", [this](const ScriptCall& call) { search._editSearchGuildCompo(call.node); } },
            { reportNodes, "创建公会界面", [this](const ScriptCall& call) { form._openCreateGuildPopup(call.node); } },
            { "点击Join", fetchIfMissing },
            { "点击Search", [this] { search.clearField(); } },
            { "点击Create", [this] { form.reset(); } },
        });
    page.run(reportNodes);
    page.run("展示页面");
    _editScrollJoinAreaProcess();
}

void OutsidePage::reloadLists() const
{
    joinList.rows.reload();
    search.results.rows.reload();
}

void OutsidePage::_editScrollJoinAreaProcess()
{
    host.commands.getJoinGuilds(host.awaiting([this] { joinList.show(); }, PageHost::Refusal::ErrorText), guildsPerRequest);
}

}
