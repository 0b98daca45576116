#include "src/guild/ranks/rank_row.h"

#include "src/guild/profile/avatar_painter.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

RankRow& RankRow::in(vestra::Node* cell, RankKind kind, OnTap onTap)
{
    const char* name = kind == RankKind::Players ? "playerCell" : "teamCell";
    if (auto* row = dynamic_cast<RankRow*>(cell->getChildByName(name)))
        return *row;
    const auto row = vestra::makeRef<RankRow>();
    cell->addChild(row, 0, name);
    row->load(kind, std::move(onTap));
    return *row;
}

void RankRow::show(const RankEntry& entry, bool isPinned)
{
    id = entry.id;
    scene.set("P-ID", entry.id);
    scene.set("P-公会名称", entry.guildName);
    scene.set("P-名次", entry.rank);
    scene.set("P-悬停信息", isPinned);
    if (kind == RankKind::Players)
        updatePlayerCell(entry);
    else
        updateTeamCell(entry);
    scene.run("展示页面");
    paintGuildIcon(guildIcon.get(), entry.guildName.empty() ? std::nullopt : std::optional(entry.guildLogo));
}

void RankRow::load(RankKind rowKind, OnTap onTap)
{
    kind = rowKind;
    setCascadeOpacityEnabled(true);
    scene = ScriptScene::open(this,
        kind == RankKind::Players ? "排行榜_玩家排行_个人信息.quendo" : "排行榜_公会排行_公会信息.quendo",
        {
            { reportNodes, "查看详情定位点上", &upperMarker },
            { reportNodes, "查看详情定位点下", &lowerMarker },
            { reportNodes, "个人信息_玩家头像框", &avatar },
            { reportNodes, "公会系统_公会图标", &guildIcon },
            { "点击整体按钮", [this, onTap = std::move(onTap)] { onTap(*this); } },
        });
    scene.run(reportNodes);
}

void RankRow::updatePlayerCell(const RankEntry& player)
{
    scene.set("P-机主", player.isSelf);
    scene.set("P-用户名", player.nickName);
    scene.set("P-等级", player.level);
    scene.set("P-是否有公会", !player.guildName.empty());
    paintAvatar(avatar.get(), player.avatar, player.frame);
}

void RankRow::updateTeamCell(const RankEntry& team)
{
    scene.set("P-机主公会", team.isSelf);
    scene.set("P-人数上限", team.memberLimit);
    scene.set("P-当前人数", team.memberCount);
    scene.set("P-分数", team.score);
}

}
