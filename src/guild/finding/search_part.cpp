#include "src/guild/finding/search_part.h"

#include "src/guild/core/dorl_func.h"

namespace guild {

void SearchPart::_editSearchGuildCompo(vestra::Node* root)
{
    const auto bindField = [this](const ScriptCall& call) {
        field.bind(call.node, { .hintScene = scene, .hideHint = "隐藏输入框提示", .showHint = "显示输入框提示" });
        field.setText({});
    };
    const auto showAll = [this] {
        isShowAllSearch = true;
        _editScrollSearchAreaProcess({});
    };
    scene = ScriptScene::of(root,
        {
            { reportNodes, "公会名输入框", bindField },
            { "点击删除输入按钮", [this] { clear(); } },
            { "点击展示列表按钮", showAll },
            { "点击查找按钮", [this] { search(); } },
        });
    isShowAllSearch = false;
    scene.run(reportNodes);
    scene.run("展示页面");
}

void SearchPart::clearField()
{
    field.setText({});
    scene.run("显示输入框提示");
}

void SearchPart::clear()
{
    clearField();
    scene.run("关闭展示页面");
    results.clear();
    isShowAllSearch = false;
}

// What is listed stays until the server has answered. Otherwise a search that fails would leave an empty page.
void SearchPart::search()
{
    if (std::ssize(field.inputText) >= field.minLength)
        return _editScrollSearchAreaProcess(field.getQuaInputText());
    host.notify("key4");
    if (isShowAllSearch)
        return;
    results.clear();
    showInvitation(true);
}

void SearchPart::_editScrollSearchAreaProcess(const std::string& name)
{
    const auto showResults = [this] {
        if (!scene)
            return;
        if (host.model.searchGuilds.empty())
            host.notify("key118");
        showInvitation(host.model.searchGuilds.empty());
        results.show();
    };
    host.commands.getSearchGuilds(name, host.awaiting(showResults, PageHost::Refusal::ErrorText), guildsPerRequest);
}

// The flag is also passed as a text, which is the only kind of parameter that the package's scenes can read.
void SearchPart::showInvitation(bool shown) const
{
    scene.run("刷新show", { { "展示", shown } }, { { "展示", DorlFunc::toString(shown) } });
}

}
