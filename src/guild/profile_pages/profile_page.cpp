#include "src/guild/profile_pages/profile_page.h"

#include "platform/engine/scene/node.h"
#include "src/guild/profile/avatar_painter.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

void ProfilePage::openOwn(std::function<void()> onEdit)
{
    host.delegateCenter.triggerOpenSelfPersonalConfig();
    const auto showFace = [this, onEdit](const ScriptCall& call) {
        face = ScriptScene::of(call.node, { { "按下头像框按钮", onEdit } });
        setAvatarPictures(face, host.own.avatar, host.own.frame);
        face.set("P-按钮类型", "编辑按钮");
        face.run("更新按钮状态");
        face.run("在合集页上展示");
    };
    const auto findGuild = [this] {
        dismiss();
        host.delegateCenter.game().jumpToGuildTab();
    };
    const auto releasePictures = [this] {
        PersonalConfig::releaseSingleRes();
        onClosed();
    };
    open(host.own,
        {
            { reportNodes, "个人信息_玩家头像框", showFace },
            { "点击查看公会按钮", [this] { host.delegateCenter.guild().showUserGuildConfigPage(host.popupParent()); } },
            { "点击查看未加入公会按钮", findGuild },
            { "关闭页面", releasePictures },
        });
}

void ProfilePage::openOther(PersonalConfig player)
{
    host.delegateCenter.triggerOpenOtherPersonalConfig();
    const auto showFace = [player](const ScriptCall& call) { paintAvatar(call.node, player.avatar, player.frame); };
    const auto showGuild
        = [this, guildId = player.guildId] { host.delegateCenter.guild().showOtherGuildConfigPage(guildId, host.popupParent()); };
    open(player,
        {
            { reportNodes, "个人信息_玩家头像框", showFace },
            { "点击查看公会按钮", showGuild },
            { "关闭页面", [this] { onClosed(); } },
        });
    if (page)
        page.node()->setName("个人信息_合集页_其他人.quendo");
}

void ProfilePage::open(PersonalConfig& player, ScriptTable table)
{
    table.emplace_back(reportNodes, "公会系统_公会图标", &guildIcon);
    page.open(host.popupParent(), "个人信息_合集页.quendo", std::move(table));
    page.run(reportNodes);
    setVariables(player);
    page.run("展示页面");
}

void ProfilePage::refreshOwn()
{
    if (!page)
        return;
    setVariables(host.own);
    setAvatarPictures(face, host.own.avatar, host.own.frame);
    page.run("刷新页面");
}

void ProfilePage::setVariables(PersonalConfig& player)
{
    page.set("P-是否是用户本人", player.initialised);
    page.set("P-用户名", player.name);
    page.set("P-等级", player.playerLevel());
    page.set("P-注册年份", player.playerRegisterYear());
    page.set("P-注册月份", player.playerRegisterMonth());
    page.set("P-开始时间多语言Key", ProfileHost::text("key37", player.playerRegisterMonth() + "/" + player.playerRegisterYear()));

    page.set("P-一次就过关次数", player.playerFirstClearLevel());
    page.set("P-收到体力次数", player.helpsReceived);
    page.set("P-赠送体力次数", player.helpsMade);

    const auto logo = player.isPlayerIsInGuild() ? std::optional(player.guildAvatarId) : std::nullopt;
    paintGuildIcon(guildIcon.get(), logo, "在个人信息合集页上展示");
    page.set("P-是否接入公会系统", true);
    page.set("P-是否加入公会", player.playerIsInGuild());
    page.set("P-公会名", player.guildName);
    page.set("P-是否满足关卡数", player.playerIsReachLevelRequest());
    page.set("P-关卡数", PersonalConfig::playerLevelRequest());
    page.set("P-加入关卡提示", ProfileHost::text("key38", std::to_string(PersonalConfig::playerLevelRequestCounts())));

    const std::pair<std::string, std::string> themed[] = {
        { "P-主题背景1", player.userThemePng() },
        { "P-主题背景2", player.userThemePng() },
        { "P-等级背景", player.userThemeLevelPng() },
        { "P-统计标题背景", player.userThemeTitlePng() },
    };
    for (const auto& [place, picture] : themed) {
        page.set(place + "Plist名", PersonalConfig::userThemePlist());
        page.set(place + "图片名", picture);
    }
}

void ProfilePage::onClosed()
{
    page.close();
    host.delegateCenter.triggerClosePersonalConfig();
}

}
