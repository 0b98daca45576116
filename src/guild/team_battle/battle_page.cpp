/*
 * Fills the team battle's main page from the battle system's store and rules. Opening it
 * subscribes to three server events and draws at once what is already stored; later answers redraw
 * the guilds, the members or just the panel. Each of these answers ends in updatePanel(), which
 * sets the flags for the whole page and then the details. The guild table has to be built first,
 * since it finds the own guild's row, on which the bottom bar depends.
 */
#include "src/guild/team_battle/battle_page.h"

#include "src/guild/data/data_manager.h"
#include "src/guild/screen/guild_icon.h"
#include "src/guild/team_battle/battle_system.h"

#include <algorithm>

namespace guild {

namespace {

constexpr TeamEventPage::Names battleNames {
    .pageFile = "竞赛活动_合集页.quendo",
    .countdownFunction = "更新倒计时",
    .explanationType = "开始按钮",
    .explanationKey = "Key140",
    .memberFile = "竞赛活动_Myteam排行_个人信息.quendo",
    .headingFile = "竞赛活动_通知信息框2.quendo",
    .cannotJoinKey = "Key152",
    .points = "P-皇冠数量",
    .prizeCount = "P-奖励物数量",
    .prizeButton = "点击个人奖励物按钮",
};

}

BattlePage::BattlePage(BattleSystem& battle) : TeamEventPage(battle, battleNames), battle(battle) { }

void BattlePage::open()
{
    openPage({
        { reportNodes, "Battle滚动区域", &guildList.area },
        { reportNodes, "Myteam滚动区域", &memberList.area },
        { reportNodes, "活动详情", &detailsNode },
        { "点击关闭按钮", [this] { battle.destoryMainLayer(); } },
        { "点击领取按钮", [this] { battle.claimAll(); } },
        { "点击继续按钮", [this] { battle.claimPersonal(); } },
    });
    onSuccessOf(kEventFor_teamBattleGuildDetail, [this] { updateBattleTable(); });
    onSuccessOf(kEventFor_teamBattleMemberDetail, [this] { updateMyTeamTable(); });
    onSuccessOf(kEventFor_getTeamBattleStatus, [this] { onStatus(); });
    memberRows = { battle.store, battle.data.getSelfData()->user_id }; // The head shows the own prize.
    updateBattleTable();
    page.set("P-当前页面", "Battle页面");
    page.run("展示页面");
    // The members' list is hidden at first, and both lists together take longer than a frame. The timer goes with the page.
    if (page)
        page.node()->scheduleOnce([this](float) { showMembers(battle.store); }, 0, "showMembers");
}

void BattlePage::updateBattleTable()
{
    const std::vector<GuildBattleInfo>& guilds = battle.store.guildInfoArr;
    const auto own = std::ranges::find(guilds, battle.rules.ownGuild.guild_id, &GuildBattleInfo::guild_id);
    // With -1 the own guild is not in the ranking. The row has to be known before the next line,
    // because isSettleBarShown() reads it.
    ownGuildRow = own == guilds.end() ? -1 : static_cast<int>(own - guilds.begin());
    // Remembers for which state of the bar the lists were laid out, so that onStatus() can tell
    // whether they still fit.
    hasRoomForBar = isSettleBarShown();
    showRows(guildList,
        {
            .count = guilds.size(),
            .ownRow = ownGuildRow,
            .size = [](size_t) { return rowSize; },
            .fill = [this](vestra::Node* cell, size_t index, bool isPinned) { createOneBattleCell(cell, index, isPinned); },
            .inset = bottomInset(),
        });
    page.set("P-公会数量", guilds.size());
    updatePanel();
}

void BattlePage::updateMyTeamTable()
{
    showMembers(battle.store);
    updatePanel();
}

void BattlePage::onStatus()
{
    // The lists are laid out again only if the bar has appeared or gone since the last layout.
    // Otherwise the panel is enough, and the rows stay as they are.
    if (hasRoomForBar == isSettleBarShown())
        return updatePanel();
    updateBattleTable();
    updateMyTeamTable();
}

void BattlePage::updatePanel()
{
    const BattleRules& rules = battle.rules;
    page.set("P-是否结算", rules.isEnded());
    page.set("P-是否显示底部结算栏", isSettleBarShown());
    page.set("P-是否有关闭按钮", !isSettleBarShown());
    page.set("P-是否能领奖励", rules.canClaimReward());
    page.set("P-是否显示详情按钮", rules.isDetailButtonShown());
    page.run("更新页面");
    updateDetails();
}

void BattlePage::updateDetails() const
{
    const int rank = battle.rules.getGuildRank();
    // The server's rank may lie beyond the guilds that were sent. With 30 guilds in the store,
    // rank 30 shows its coins and rank 31 shows 0.
    const bool isRanked = rank <= std::ssize(battle.store.guildInfoArr);
    const Reward own = memberRows.ownPrize();
    const RewardTable::Item& item = battle.rewardTable.getItem(own.type);
    // A prize without a picture is treated like no prize, so the scene is never told to show an
    // item it has no image for.
    const bool hasOwnPrize = own.count > 0 && !item.picture.empty();
    // The first test wins: if the guild's part does not count for this player, no reward is
    // announced, even when an own prize was found. Otherwise the guild's reward is named, with the
    // personal one if there is one.
    detailsNode.set("P-奖励种类", !battle.rules.isGuildInBattle() ? "无" : hasOwnPrize ? "个人和公会奖励" : "公会奖励");
    detailsNode.set("P-时钟数", own.count);
    detailsNode.set("P-等级", rank);
    detailsNode.set("P-金币数", isRanked ? prizeOfRank(battle.store.guildRankRewards, rank).count : 0);
    if (hasOwnPrize)
        detailsNode.set("P-个人奖励物图片", item.picture);
    detailsNode.run("展示页面");
}

void BattlePage::createOneBattleCell(vestra::Node* cell, size_t index, bool isPinned)
{
    // The store is read when the cell is filled, not when the list was laid out. If the array has
    // become shorter by then, the cell is left unfilled.
    if (index >= battle.store.guildInfoArr.size())
        return;
    const GuildBattleInfo& guild = battle.store.guildInfoArr[index];
    // The id is copied because the tap comes later, when the store may hold other guilds and the
    // reference would dangle. The pinned copy of the own row leads to the real row instead of
    // opening a profile.
    const auto onTap = [this, isPinned, id = guild.guild_id](const Row& row) {
        if (isPinned)
            return guildList.scrollTo(ownGuildRow);
        createProfile(guildList, row, "查看团队", [this, id] { battle.guildPages.showOtherGuildConfigPage(id, page.node()); });
    };
    const auto onPrize = [this, isPinned](const Row& row) { createFloatButton(guildList, row, isPinned, "金币"); };
    const Row row = openRow(
        cell, "竞赛活动_Battle排行_公会信息.quendo", { { "点击整体按钮", onTap }, { "点击Battle奖励物按钮", onPrize } });
    // The rank comes from the position alone, index 0 being rank 1, so the store must hold the
    // guilds in ranking order.
    const int rank = static_cast<int>(index) + 1;
    row.scene.set("P-公会名", guild.name);
    row.scene.set("P-名次", rank);
    row.scene.set("P-机主公会", rank - 1 == ownGuildRow);
    row.scene.set("P-皇冠数量", guild.points);
    row.scene.set("P-金币数量", prizeOfRank(battle.store.guildRankRewards, rank).count);
    row.scene.run("展示页面");
    paintGuildIcon(row.node("公会系统_公会图标"), guild.logo_id);
}

void BattlePage::createFloatButton(const PinnedList& list, const Row& row, bool isPinned, const char* kind)
{
    constexpr int rowForPinnedPrize = 30;
    constexpr float roomForTip = 100;
    // A pinned row gets no bubble. A tap on its prize scrolls the list to row 30, whatever rank
    // the row itself has.
    if (isPinned)
        return list.scrollTo(rowForPinnedPrize);
    openBubble(
        "竞赛活动_浮层提示.quendo", list.spotAbove(row.node("浮层提示定位点上"), row.node("浮层提示定位点下"), roomForTip));
    bubble.set("P-类型", kind);
    bubble.run("展示页面");
}

bool BattlePage::isSettleBarShown() const { return battle.rules.isSettleBarShown(ownGuildRow >= 0); }

}
