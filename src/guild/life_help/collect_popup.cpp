/*
 * Lists the lives that are still waiting and collects them one at a time. Opening the page makes
 * the scene report its nodes, and the list is built when its area arrives. A tap marks the life as
 * used in the model, adds it to the player and redraws both the list and the counts, after which
 * the owner is told through onCollected.
 */
#include "src/guild/life_help/collect_popup.h"

#include "src/guild/profile/personal_system.h"

#include <algorithm>

namespace guild {

void CollectPopup::open()
{
    const auto showList = [this](const ScriptCall& call) {
        // The rows need the area, so the list is shown from this handler, which
        // page.run(reportNodes) below sets off.
        list.area = call.node;
        list.show({
            .size = { 888.94F, 202.8F },
            .count = [this] { return static_cast<size_t>(host.model.userHelpCounts()); },
            .fill = [this](vestra::Node* cell, size_t row) { _createOneEnergyHelp(cell, row); },
        });
    };
    page.open(host.popupParent(), "公会系统_体力数量_玩家领取体力.quendo",
        {
            { reportNodes, "区域上", &list.top },
            { reportNodes, "区域下", &list.bottom },
            { reportNodes, "体力展示框", showList },
            { "点击了加入公会按钮", [this] { host.game().jumpToGuildTab(); } },
            { "点击了获取体力按钮", [this] { host.game().jumpToGuildTab(); } },
        });
    page.run(reportNodes);
    showCounts();
}

void CollectPopup::refresh() const
{
    list.reload();
    showCounts();
    page.run("刷新页面");
}

// Only the lives that have not been collected have a row.
void CollectPopup::_createOneEnergyHelp(vestra::Node* cell, size_t row)
{
    // Counts the row down over the uncollected lives only. With row 1 and the used flags true,
    // false, false, the first is passed over, the second lowers the row to 0 and the third is
    // taken. The row must be below the number of uncollected lives.
    const auto help = std::ranges::find_if(
        host.model.othersHelpInfos, [&row](const OthersHelpInfo& candidate) { return !candidate.isUsed && row-- == 0; });
    // The button keeps the id and looks the life up again when tapped, as the model may have
    // changed by then.
    const ScriptScene scene = openPart(
        cell, "公会系统_体力数量_体力信息展示.quendo", { { "按下获取体力按钮", [this, id = help->eventId] { collect(id); } } });
    scene.set("P-玩家昵称", help->userName);
    scene.run("展示页面");
}

void CollectPopup::collect(const std::string& eventId)
{
    if (!host.requireMissingLives())
        return;
    OthersHelpInfo* help = findHelp(eventId);
    // Marks the life in the same step as the test, so a second tap on it ends in the notice and
    // gives nothing.
    if (!help || std::exchange(help->isUsed, true))
        return host.overlays.notify("Your have claimed.");

    host.addGivenLives(
        1, E_Change_Resource_Reasion::CollectLife, [this, eventId] { host.commands.claimTakenLives({ eventId }); });
    refresh();
    onCollected();
}

void CollectPopup::showCounts() const
{
    const int waiting = host.model.userHelpCounts();
    // An argument of 0 reads the number without changing it.
    page.set("P-已有体力数量", PersonalSystem::getInstance()->energyCounts(0));
    page.set("P-已有免费体力数量", waiting);
    page.set("P-是否已经加入公会", host.commands.isInGuildByServe());
    page.set("P-是否有获赠的免费体力", waiting > 0);
    page.set("P-获赠体力数量", waiting);
    page.run("更新页面");
}

OthersHelpInfo* CollectPopup::findHelp(const std::string& eventId) const
{
    const auto found = std::ranges::find(host.model.othersHelpInfos, eventId, &OthersHelpInfo::eventId);
    // Points into the model's own list, so use it at once and don't keep it.
    return found == host.model.othersHelpInfos.end() ? nullptr : &*found;
}

}
