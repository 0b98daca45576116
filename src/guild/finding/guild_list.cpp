/*
 * Shows guilds from a vector that the owner of the list holds, one script scene per row. The
 * vector is only referenced, so whoever changes it must call show() or reload the rows. Each
 * button on a row first checks whether the player has meanwhile become a member.
 */
#include "src/guild/finding/guild_list.h"

#include "src/guild/data/data_manager.h"
#include "src/guild/screen/guild_icon.h"
#include "src/zaroz/list/compo_table.h"

namespace guild {

namespace {

// The popup's row height is the page's times the scale: 202.8 * 0.82 = 166.296. The width does not
// follow that rule, so a new scale means setting both by hand.
constexpr vestra::Size rowOnPage { 1081.6F, 202.8F }, rowInPopup { 867.5108F, 166.296F };
constexpr float scaleInPopup = 0.82F;

}

void GuildList::show()
{
    isShown = true;
    // The count is asked for again on a reload, which is how clear() empties the table without
    // touching the guilds.
    rows.show({
        .size = place == Place::Popup ? rowInPopup : rowOnPage,
        .count = [this] { return isShown ? guilds.size() : 0; },
        .fill = [this](vestra::Node* cell, size_t index) { fillRow(cell, guilds[index]); },
    });
    if (zaroz::CompoTable* table = rows.table()) // A reload keeps the distance to the end of the list.
        table->scrollToCellIndex(0, -1);
}

void GuildList::clear()
{
    isShown = false;
    rows.reload();
}

void GuildList::fillRow(vestra::Node* cell, const GuildConfig& guild)
{
    // Keeps a copy of the id, since the tap comes later, when the vector may hold other guilds.
    const auto openGuild = [this, guildId = guild.guildId] {
        refreshTabIfMember();
        host._openGuildConfigProcess(guildId);
    };
    const auto sayPending = [this] {
        refreshTabIfMember();
        host.notify("key113");
    };
    const ScriptScene row = openPart(cell, "公会系统_寻找创建公会_公会列表.quendo",
        {
            { reportNodes, "公会系统公会图标", guildIconPainter(guild.logoId) },
            { "点击查看详细按钮", openGuild },
            { "点击整体按钮", openGuild },
            { "点击等待审核按钮", sayPending },
        });
    if (row && place == Place::Popup)
        row.node()->setScale(scaleInPopup);
    row.run(reportNodes);
    row.set("P-群ID", guild.guildId);
    row.set("P-总人数", guild.memberLimit);
    row.set("P-当前人数", guild.memberCount);
    row.set("P-公会名", guild.guildName);
    row.set("P-按钮状态", guild.isApplied ? "等待审核" : "查看详情");
    row.run("展示页面");
}

// An application may have been accepted since the list was fetched.
void GuildList::refreshTabIfMember() const
{
    if (!DataManager::getInstance()->getSelfData()->guild_id.empty())
        host.game().jumpToGuildTabForRefresh();
}

}
