/*
 * Fills the rows of the member list and opens a menu for the row that is tapped. A fill copies one
 * member's data into a row scene and ties the tap to that member. The tap opens the menu over a
 * shield that closes it again, then places it below or above the row by way of two anchors that
 * all rows share. Kicking, promoting and demoting are handed to the questions object, so nothing
 * here changes the guild itself.
 */
#include "src/guild/info/member_list.h"

#include "src/guild/profile/avatar_painter.h"
#include "src/guild/profile/personal_system.h"
#include "src/zaroz/button/compo_button.h"
#include "src/zaroz/list/compo_table.h"

#include <algorithm>

namespace guild {

namespace {

// The room that must remain under a row for the menu to open downwards, in the units of
// getNodePosToBottom.
constexpr float roomForMenu = 270.4F;

// Converts the stored role to its code first, because guildMemberType is asked by code.
std::string roleTextOf(const PlayerData& member)
{
    return PersonalConfig::guildMemberType(GuildConfig::convRoleToDataCenter(static_cast<GuildPlayerRole>(member.role)));
}

}

void MemberList::_editScrollMembersSimpleInfo()
{
    // An open menu carries the number and the place of a row that the refill may give to another
    // member.
    menu.close();
    rows.show({
        .size = { 1057.94F, 192.66F },
        .count = [this] { return guild.members.size(); },
        .fill = [this](vestra::Node* cell, size_t index) { _editMemberSimpleInfo(cell, index); },
    });
}

void MemberList::_editMemberSimpleInfo(vestra::Node* cell, size_t index)
{
    // The reference is captured by the row's handlers and keeps the member alive even after
    // guild.members has been rebuilt.
    const vestra::RefPtr<PlayerData> member = guild.members[index];
    const auto showAvatar = [member](const ScriptCall& call) {
        paintAvatarOfPlayer(call.node, member->avatar_id, member->avatar_frame_id, member->user_id);
    };
    const auto onTap = [this, member, index](
                           const ScriptCall& call) { openMenu(ScriptScene::of(call.scripts->getRootNode()), *member, index); };
    const ScriptScene row = openPart(cell, "公会系统_公会信息界面_成员信息.quendo",
        {
            { reportNodes, "个人信息玩家头像", showAvatar },
            { reportNodes, "查看详情定位点上", &anchorAbove },
            { reportNodes, "查看详情定位点下", &anchorBelow },
            { "点击整体按钮", onTap },
        });
    PersonalSystem& player = *PersonalSystem::getInstance();
    const bool isPlayer = member->user_id == player.getPlayerUID();
    row.run(reportNodes);
    // The rank counts from 1 and the row ID below from 0, so the first member has rank 1 and ID 0.
    row.set("P-名次", index + 1);
    row.set("P-帮助次数", member->helps_made);
    row.set("P-用户名", member->nickname);
    row.set("P-等级", isPlayer ? player.getPlayerLevel() : member->level);
    row.set("P-是否是机主", isPlayer);
    row.set("P-身份", roleTextOf(*member));
    row.set("P-行ID", index);
    row.run("展示页面");
}

// The menu keeps the member's id and name, so it means the same member when the list changes under it.
void MemberList::openMenu(const ScriptScene& row, const PlayerData& member, size_t index)
{
    vestra::Node* parent = rows.area->getParent();
    // The shield is made once and reused while it still hangs in the same parent. It must be
    // renewed after that node is gone or the list has moved to another parent.
    if (!shield || shield->getParent() != parent) {
        shield = zaroz::CompoButton::GetOrCreateFrom(parent)->addCustomShieldButton(false, 0, [this](vestra::Ref*, int event) {
            if (event == vestra::Control::TouchDown)
                menu.close();
        });
    }
    const std::string userId = member.user_id, name = member.nickname;
    menu.open(parent, "公会系统_公会信息界面_成员管理.quendo",
        {
            { "点击查看详情按钮",
                [this, userId] { PersonalSystem::getInstance()->showOthersConfigPage(userId, host.popupParent()); } },
            { "点击踢出按钮", [this, userId, name] { questions._openKickMemberConfirmPopup(userId, name); } },
            { "点击指定副管理员", [this, userId, name] { promote(userId, name); } },
            { "撤销副管理员按钮", [this, userId, name] { questions._openDemoteCoLeaderfirmPopup(userId, name); } },
        });
    placeMenu(row);
    // Gives 0 for another guild, or if the player is not among the members. The std::max below
    // then keeps the code from falling under memberCode.
    const int ownRole = guild.isUserGuild ? guild.getUserRole(PersonalSystem::getInstance()->getPlayerUID()) : 0;
    menu.set("P-当前成员身份", roleTextOf(member));
    menu.set("P-机主身份", PersonalConfig::guildMemberType(std::max(ownRole, GuildConfig::memberCode)));
    menu.set("P-行ID", index);
    menu.run("展示页面");
}

void MemberList::placeMenu(const ScriptScene& row)
{
    // One pair of anchors serves all rows, so the tapped row's own function runs before they are
    // read.
    row.run("获取位置");
    const auto [distance, isInView] = rows.table()->getNodePosToBottom(row.node());
    // A distance of exactly 270.4 still opens the menu below, 270 opens it above. A row out of
    // view has it above, whatever the distance.
    const bool fitsBelow = isInView && distance >= roomForMenu;
    menu.set("P-位置", fitsBelow ? "下" : "上");
    // The anchor and the menu have different parents, so the point goes through world space.
    // Without an anchor or a menu the position is left alone.
    if (const vestra::Node* anchor = fitsBelow ? anchorBelow.get() : anchorAbove.get(); anchor && menu)
        menu.node()->setPosition(menu.node()->getParent()->convertToNodeSpace(anchor->convertToWorldSpace({})));
}

void MemberList::promote(const std::string& userId, const std::string& name)
{
    // Counted at the time of the tap: with two deputies the question opens, with three only the
    // notice appears.
    if (std::ranges::count_if(guild.members, [](const auto& member) { return member->role == RoleViceLeader; }) >= mostCoLeaders)
        host.notify("key98");
    else
        questions._openMakeCoLeaderfirmPopup(userId, name);
}

}
