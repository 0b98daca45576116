/*
 * Shows the main page and turns its taps into claims. Server results lead to updatePanel for the
 * bar, chests and texts, or to updateTable for the member rows. Chests are opened either by
 * popups, which replace the page, or in place, where several reveals can run at once. During
 * claims and reveals the panel stands still, and the last reveal brings it up to date. Nodes
 * reported by the scene are kept from open onwards.
 */
#include "src/guild/team_treasure/treasure_page.h"

#include "src/guild/core/guild_text.h"
#include "src/guild/screen/guild_icon.h"
#include "src/guild/team_treasure/team_treasure_system.h"
#include "src/zaroz/button/compo_button.h"
#include "src/zaroz/node/compo_progress.h"

#include <climits>
#include <fmt/core.h>

namespace guild {

namespace {

constexpr TeamEventPage::Names treasureNames {
    .pageFile = "宝藏活动_合集页.quendo",
    .countdownFunction = "刷新倒计时",
    .explanationType = "关卡开始",
    .explanationKey = "Key163",
    .memberFile = "宝藏活动_排行界面_个人信息.quendo",
    .headingFile = "宝藏活动_通知信息框2.quendo",
    .cannotJoinKey = "Key180",
    .points = "P-收集物数量",
    .prizeCount = "P-公会奖励数量",
    .prizeButton = "点击奖励提示按钮",
};

}

TreasurePage::TreasurePage(TeamTreasureSystem& treasure) : TeamEventPage(treasure, treasureNames), treasure(treasure) { }

void TreasurePage::open()
{
    // The same object serves each opening. A count left from a page closed during a reveal would
    // stop updatePanel for good.
    revealsRunning = 0;
    qualificationFrozen = false;
    // Set to the current state so that the first updatePanel finds no difference and does not
    // build the rows in this frame.
    hasRoomForBar = treasure.rules.isEnded();
    openPage({
        { reportNodes, "进度条", [this](const ScriptCall& call) { bindProgress(call.node); } },
        { reportNodes, "滚动区域", &memberList.area },
        { reportNodes, "公会图标", &guildIconNode },
        { reportNodes, "一级宝箱提示", &chestTipNodes[0] },
        { reportNodes, "二级宝箱提示", &chestTipNodes[1] },
        { reportNodes, "三级宝箱提示", &chestTipNodes[2] },
        { "点击关闭按钮", [this] { leave(treasure.rules.isEnded()); } },
        { "点击继续按钮", [this] { leave(true); } },
        { "点击领取按钮", [this] { openAllChests(); } },
    });
    onSuccessOf(kEventFor_getTeamTreasureProgress, [this] { updatePanel(); });
    onSuccessOf(kEventFor_getTeamTreasureStatus, [this] { updatePanel(); });
    onSuccessOf(kEventFor_claimTeamTreasureReward, [this] { updatePanel(); });
    onSuccessOf(kEventFor_getTreasureGuildMemberDetail, [this] { updateTable(); });
    updatePanel();
    page.run("展示页面");
    // The rows are built one frame later, since building them together with the page would take longer than a frame. The
    // timer ends with the page.
    if (page)
        page.node()->scheduleOnce([this](float) { updateTable(); }, 0, "updateTable");
}

// --- Buttons ----------------------------------------------------------------------------------------------------------

void TreasurePage::bindProgress(vestra::Node* node)
{
    ScriptTable table { { reportNodes, "有资格进度条", &qualifiedBar }, { reportNodes, "无资格进度条", &unqualifiedBar } };
    for (size_t index = 0; index < chestCount; ++index) {
        const std::string number = std::to_string(index + 1);
        table.emplace_back(reportNodes, "宝箱" + number, &chestNodes[index]);
        table.emplace_back("点击宝箱" + number + "按钮", [this, index] { onChestTapped(index); });
        // The three chests share one function name and are told apart by the number passed as its
        // value.
        table.emplace_back("点击打开宝箱", number, [this, index] { onReadyChestTapped(index); });
    }
    progressNode = ScriptScene::of(node, std::move(table));
    progressNode.run(reportNodes);
}

// The first case that applies wins: a player who is unqualified, a chest already claimed, then a
// chest reached while others are still to come. Otherwise the tip with the chest's contents opens.
void TreasurePage::onChestTapped(size_t index)
{
    const TreasureRules& rules = treasure.rules;
    if (rules.isUnqualified())
        treasure.createGlobalTip("Key173");
    else if (rules.isChestClaimed(index))
        treasure.createGlobalTip("Key170");
    else if (rules.isChestFinishedAndReached(index) && !rules.isAllChestsReached())
        treasure.createGlobalTip("Key172");
    else
        ScriptScene::of(chestTipNodes[index].get()).run("展示页面");
}

void TreasurePage::onReadyChestTapped(size_t index)
{
    const TreasureRules& rules = treasure.rules;
    if (rules.isChestWaiting(index))
        treasure.createGlobalTip("Key171");
    else if (rules.isExpiredSettlement() || (!rules.isEnded() && rules.isOnlyClaimableChest(index)))
        openAllChests();
    else
        treasure.openChest({ index });
}

// An expired settlement claims all chests together on this page. Otherwise openChest gets all
// three and skips those that cannot be opened.
void TreasurePage::openAllChests()
{
    if (treasure.rules.isExpiredSettlement())
        treasure.openChestNotJump();
    else
        treasure.openChest({ 0, 1, 2 });
}

void TreasurePage::leave(bool takesPersonalReward)
{
    treasure.destoryMainLayer();
    if (takesPersonalReward && treasure.rules.isPersonalRewardReady())
        treasure.openPersonReward();
}

void TreasurePage::onPrizeTapped(const Row& row, bool isPinned)
{
    if (isPinned)
        return memberList.scrollTo(memberRows.ownRowIndex);
    openBubble("宝藏活动_浮层提示_奖励物.quendo",
        memberList.spotBelow(row.node("奖励物定位点上"), row.node("奖励物定位点下"), roomForBubble));
    bubble.run("展示页面");
}

void TreasurePage::closeBubbles()
{
    TeamEventPage::closeBubbles();
    page.run("隐藏浮层页面");
}

// --- Opening in place -------------------------------------------------------------------------------------------------

void TreasurePage::fillChestRewardNoJump(size_t index, const std::vector<Reward>& rewards)
{
    vestra::Node* chest = chestNodes[index].get();
    // The claim's answer can arrive after the page has gone, and then there is nothing to reveal.
    if (!page || !chest)
        return;
    // Keeps taps away from the page until the last reveal has ended.
    zaroz::CompoButton::GetOrCreateFrom(page.node())->addShield(INT_MAX, {});
    // Claiming can change what the rules say about the opening being over. The frozen value keeps
    // the bar and chests in their former look until the page is opened again.
    qualificationFrozen = true;
    ++revealsRunning;
    showRewardsIn(chest, treasure.inChestOrder(rewards, index), treasure.rewardTable,
        { { "打开宝箱动画结束", [this] { onRevealEnded(); } } });
    ScriptScene::of(chest).run("打开宝箱");
}

void TreasurePage::onRevealEnded()
{
    // With three chests the count falls from 3 to 0, and only the last end goes on to lift the
    // shield and refresh.
    if (--revealsRunning > 0 || !page)
        return;
    zaroz::CompoButton::GetOrCreateFrom(page.node())->removeShield(INT_MAX);
    updatePanel();
    treasure.refreshStatus();
}

// --- What it shows ----------------------------------------------------------------------------------------------------

void TreasurePage::updateTable()
{
    hasRoomForBar = treasure.rules.isEnded();
    showMembers(treasure.store);
}

void TreasurePage::updatePanel()
{
    const TreasureRules& rules = treasure.rules;
    // A refresh now would redraw chests in the middle of their opening. onRevealEnded calls this
    // again when the count is 0.
    if (treasure.isClaiming() || revealsRunning > 0)
        return;
    // The treasure can end while the page is open. updateTable stores the new state, so the rows
    // are rebuilt once for that change.
    if (hasRoomForBar != rules.isEnded())
        updateTable();
    if (!qualificationFrozen)
        qualificationCache = rules.isChestOpeningOver();
    updateProgress(qualificationCache);
    paintGuildIcon(guildIconNode.get(), rules.isJoinedGuild() ? std::optional(rules.ownGuild.logo_id) : std::nullopt);

    // The goal is the target of the last stored chest: with 620 points and a target of 800 the
    // label reads 620/800. Without chests the goal is 0, and the text of Key191 is shown.
    const int goal = rules.chests.empty() ? 0 : targetOf(std::min(rules.chests.size(), chestCount) - 1);
    page.set(
        "P-进度标签", rules.getTeamProgress() < goal ? fmt::format("{}/{}", rules.getTeamProgress(), goal) : guildText("Key191"));
    page.set("P-是否显示感叹号", rules.isCollecting());
    page.set("P-公会名称", rules.ownGuild.name);
    page.set("P-是否结束", rules.isEnded());
    page.set("P-结算类型", rules.isExpiredSettlement() ? "过期结算" : "普通结算");
    page.set("P-是否能领奖励", rules.hasChestToOpenAfterEnd());
    page.set("P-是否显示关闭按钮", rules.isShowCloseButton());
    page.run("刷新页面");
    for (size_t index = 0; index < chestCount; ++index)
        fillChestTip(index);
}

// The bar fills by a third for each chest.
void TreasurePage::updateProgress(bool isOver) const
{
    const TreasureRules& rules = treasure.rules;
    for (size_t index = 0; index < chestCount; ++index) {
        progressNode.set(fmt::format("P-宝箱{}开合状态", index + 1), rules.chestLook(index, isOver));
        progressNode.set(fmt::format("P-宝箱{}数值", index + 1), targetOf(index));
    }
    progressNode.set("P-是否有资格", !isOver);
    progressNode.run("展示页面");
    for (vestra::Node* bar : { unqualifiedBar.get(), qualifiedBar.get() }) {
        if (!bar)
            continue;
        zaroz::CompoProgress* stages = zaroz::CompoProgress::GetOrCreateFrom(bar);
        // Targets of 250, 500 and 800 are unevenly spaced, so the stages map them to even thirds:
        // 500 points fill 666 permille, not 625.
        stages->setUp({ .thresholds = { 0, targetOf(0), targetOf(1), targetOf(2), INT_MAX },
            .stagePermille = { 0, 333, 666, 1000, INT_MAX },
            .onStageState = [](bool, int) {},
            .onStageReached = [](int, int) {},
            .onFinished = [] {} });
        // Keeps the value between 0 and the last target. Start and end are equal with no duration,
        // so the bar is set without movement.
        const int shown = std::max(0, std::min(rules.getTeamProgress(), targetOf(2)));
        stages->runAni(shown, shown, 0);
    }
}

void TreasurePage::fillChestTip(size_t index) const
{
    const TreasureRules& rules = treasure.rules;
    // Widened before subtracting so that extreme values cannot overflow. With a target of 500 and
    // 430 points, 70 are missing; at 0 or below the tip goes without its text.
    const int64_t missing = int64_t { targetOf(index) } - rules.getTeamProgress();
    const ScriptScene tip = ScriptScene::of(chestTipNodes[index].get());
    tip.set("P-有无文本", rules.isRunning() && !rules.isChestOpeningOver() && missing > 0 ? "有" : "无");
    tip.set("P-文本内容", guildText("Key168", std::to_string(missing), std::to_string(missing)));
    // A chest that is not stored yet gets an empty list, so the tip is still filled without
    // reading past the end.
    const std::vector<Reward> rewards = index < rules.chests.size() ? rules.chests[index].rewards : std::vector<Reward>();
    showRewardsIn(tip.node(), treasure.inChestOrder(rewards, index), treasure.rewardTable);
}

// Before the chests have arrived, fixed targets keep the bar's stages in rising order. A negative
// target from the data counts as 0.
int TreasurePage::targetOf(size_t index) const
{
    constexpr int whenMissing[chestCount] = { 250, 500, 800 };
    return index < treasure.rules.chests.size() ? std::max(treasure.rules.chests[index].requiredProgress, 0) : whenMissing[index];
}

}
