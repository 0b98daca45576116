/*
 * Opens the scenes that meet a player before the guild itself, each by the same steps: open the
 * scene with its callbacks, set what it needs, then run the script that shows it. The hint hangs
 * under a node that the caller passes, the others under the host's page parent.
 */
#include "src/guild/pages/guidance_pages.h"

#include "src/guild/core/guild_text.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

void GuidancePages::openHint(vestra::Node* parent, PageHost::Action onTabPressed)
{
    const auto showLogo
        = [](const ScriptCall& call) { paintGuildIcon(openPart(call.node, "公会系统_公会图标.quendo").node(), {}); };
    hint.open(
        parent, "公会系统_图标指引_新手引导.quendo", { { "点击了页签上的公会按钮", onTabPressed }, { reportNodes, showLogo } });
    if (hint)
        hint.node()->setLocalZOrder(-1); // Popups that are open already must cover it.
    // Must follow open(), which registers showLogo under this name: the logo is painted when the
    // script calls back.
    hint.run(reportNodes);
    hint.set("P-位置坐标x", 500);
    hint.set("P-位置坐标y", 200);
    hint.run("展示页面");
}

void GuidancePages::openLostConnection()
{
    lostConnection.open(host.pageParent(), "公会系统_无网络界面.quendo");
    lostConnection.run("展示界面");
}

void GuidancePages::openLocked()
{
    locked.open(host.pageParent(), "公会系统_未解锁界面.quendo");
    locked.set("P-加入关卡提示", guildText("key38", std::to_string(host.game().getGuildSystemAvtiveLevel())));
    locked.run("展示页面");
}

void GuidancePages::openWelcome(PageHost::Action onFinished)
{
    // Both guidances are finished before onFinished runs, so whatever it opens comes after them.
    const auto finish = [onFinished] {
        PersonalSystem::getInstance()->finishGuildInGuidance();
        PersonalSystem::getInstance()->finishGuildOutGuidance();
        onFinished();
    };
    welcome.open(host.pageParent(), "公会系统_加入公会_新手引导界面.quendo", { { "打开公会系统寻找创建公会合集页", finish } });
    welcome.run("展示页面");
}

void GuidancePages::hide() const
{
    locked.setVisible(false);
    welcome.setVisible(false);
}

void GuidancePages::_deleteGuildGuidancePage() const
{
    locked.dismiss();
    lostConnection.dismiss();
}

}
