/*
 * Shows one guild with its figures and members, be it the player's own or another. open() builds
 * the page, and update() refills an open one with newer data. Taps on leave, manage and join are
 * passed on to the questions part or to the owner's callbacks.
 */
#include "src/guild/info/info_page.h"

#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

void InfoPage::open(const GuildConfig& shown)
{
    static constexpr const char* reportParts = "设置程序变量";
    // A copy, so the page does not depend on how long the caller's record lives. The join button
    // hands out this copy, and thus the data of the latest update().
    guild = shown;
    page.open(host.popupParent(), "公会系统_公会信息界面_合集页.quendo",
        {
            { reportParts, "公会信息界面公会总览", [this](const ScriptCall& call) { _editGuildConfig(call.node); } },
            { reportParts, "滚动区域上", &members.rows.top },
            { reportParts, "滚动区域下", &members.rows.bottom },
            { reportParts, "滚动区域", &members.rows.area },
        });
    // Both kinds of guild use the same scene file, so the node's name is what tells them apart.
    if (page && !guild.isUserGuild)
        page.node()->setName("公会系统_其他人公会信息界面_合集页.quendo");
    // This run creates the overview scene and supplies the list's nodes, so the refresh and the
    // member list must come after it.
    page.run(reportParts);
    _refreshGuildConfig();
    members._editScrollMembersSimpleInfo();
    members.rows.slideIn();
    page.run("展示页面");
}

void InfoPage::update(const GuildConfig& shown)
{
    // Data may arrive when no page is open; it is then dropped, as open() brings its own.
    if (!page)
        return;
    guild = shown;
    _refreshGuildConfig();
    members._editScrollMembersSimpleInfo();
}

void InfoPage::_editGuildConfig(vestra::Node* root)
{
    overview = ScriptScene::of(root,
        {
            { reportNodes, "公会系统_公会图标", guildIconPainter(guild.logoId) },
            { "点击离开按钮", [this] { questions.leaveConfirm(); } },
            { "点击管理按钮", [this] { onManage(); } },
            { "点击加入按钮", [this] { onJoin(guild); } },
        });
    overview.run(reportNodes);
}

void InfoPage::_refreshGuildConfig() const
{
    overview.set("P-公会名", guild.guildName);
    overview.set("P-公会描述", guild.guildDesc);
    overview.set("P-当前人数", guild.memberCount);
    overview.set("P-总人数", guild.memberLimit);
    overview.set("P-总分", guild.totalScore);
    overview.set("P-活跃等级", guild.activeLevel());
    overview.set("P-等级要求", guild.levelRequire);
    overview.set("P-类型", guild.guildType());
    // The player's own rank means something only in their own guild, so any other guild gets the
    // text for type 0.
    overview.set("P-身份",
        guild.isUserGuild ? PersonalSystem::getInstance()->getPlayerGuildMemberType() : PersonalConfig::guildMemberType(0));
    overview.run("展示页面");
}

}
