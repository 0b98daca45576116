/*
 * Builds the entry hidden. Showing it repaints the badge, runs the scene's display function and
 * starts a countdown, which rewrites the time text on each tick until the offer has run out.
 */
#include "src/guild/team_gift/team_gift_icon_view.h"

#include "platform/engine/scene/node.h"
#include "src/guild/screen/count_down.h"
#include "src/guild/screen/guild_icon.h"
#include "src/guild/team_gift/team_gift_controller.h"

namespace guild {

void TeamGiftIconView::_createZappet(vestra::Node* parent, const std::function<void()>& onTap)
{
    root.open(parent, "公会折扣礼包_图标入口.quendo",
        {
            { "设置程序变量", "公会图标", [this](const ScriptCall& call) { paintGuildIcon(call.node, offer.guildLogoId()); } },
            { "点击公会礼包入口按钮", onTap },
        });
    if (root)
        root.node()->setAnchorPoint({ 0.5F, 0.5F });
    root.setVisible(false);
}

void TeamGiftIconView::show(bool isShown)
{
    root.setVisible(isShown);
    if (!isShown)
        return;
    root.run("设置程序变量");
    root.run("展示页面");
    countDown(root.node(), [this] {
        const int64_t secondsLeft = offer.secondsLeft();
        root.run("更新倒计时", {}, { { "倒计时", _getOverTimeFormat(secondsLeft) } });
        // The tick that finds no time left has already written its text before the offer updates
        // the icon. Its answer of false tells the countdown that nothing is left.
        if (secondsLeft <= 0)
            offer.updateIcon();
        return secondsLeft > 0;
    });
}

}
