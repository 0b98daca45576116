#include "src/guild/ranks/rank_list_view.h"

#include "src/guild/profile/personal_system.h"

namespace guild {

namespace {

constexpr float roomForPlayerBubble = 270.4F, roomForTeamBubble = 160;
constexpr float quickScroll = 0.5F, slowScroll = 1; // In seconds.
constexpr size_t mostRowsOfShortList = 3;

}

RankListView::RankListView(const Surroundings& surroundings, RankKind kind, RankScope scope)
    : surroundings(surroundings)
    , kind(kind)
    , scope(scope)
{
    results.onEvent(RankData::eventOf(kind, scope), [this] {
        if (list.table() && storedRanks().entries != rankData.entries)
            reload();
    });
}

void RankListView::addAnswersTo(ScriptTable& table)
{
    const std::string scopeName = scope == RankScope::World ? "全球" : "本地";
    const std::string listName = (listsPlayers() ? "玩家" : "公会") + scopeName;
    table.emplace_back(reportNodes, listName + "_Top按钮", [this](const ScriptCall& call) {
        topButton.attach(call.node, "点击Top按钮", [this] { list.scrollTo(0, quickScroll); });
    });
    table.emplace_back(reportNodes, listName + "_Bottom按钮", [this](const ScriptCall& call) {
        bottomButton.attach(
            call.node, "点击Bottom按钮", [this] { list.scrollTo(static_cast<int>(rankData.entries.size()), slowScroll); });
        bottomButton.standAbove(surroundings.listBottomEdgeNode.get());
    });
    table.emplace_back(reportNodes, scopeName + "列表区域", &list.area);
    table.emplace_back(reportNodes, scopeName + "空列表提示", &emptyNote);
    table.emplace_back(reportNodes, scopeName + "短列表留白", &shortListPicture);
    table.emplace_back("点击" + scopeName + "按钮", [this] { open(); });
}

void RankListView::open()
{
    if (list.table())
        return putControlsAway();
    list.top = surroundings.listTopAnchorNode;
    list.bottom = surroundings.listBottomEdgeNode;
    reload();
}

void RankListView::putControlsAway()
{
    bubble.close();
    topButton.hide();
    bottomButton.hide();
    bottomButton.setAllowed(rankData.ownIndex < 0);
}

void RankListView::reload()
{
    rankData = storedRanks();
    list.show({
        .count = rankData.entries.size(),
        .ownRow = rankData.ownIndex,
        .size = [](size_t) { return vestra::Size(1057.94F, 192.66F); },
        .fill = [this](vestra::Node* cell, size_t index, bool isPinned) { fill(cell, index, isPinned); },
        .reusesCells = true,
        .onScroll = [this](bool isAtTop, bool isAtBottom) { scrolled(isAtTop, isAtBottom); },
        .onOwnRowInPlace = [this](bool isInPlace) { bottomButton.setAllowed(isInPlace); },
    });
    if (emptyNote)
        emptyNote->setVisible(rankData.entries.empty());
    if (shortListPicture)
        shortListPicture->setVisible(!rankData.entries.empty() && rankData.entries.size() <= mostRowsOfShortList);
    putControlsAway();
}

void RankListView::fill(vestra::Node* cell, size_t index, bool isPinned)
{
    const auto onTap = [this, isPinned](const RankRow& row) {
        if (isPinned)
            list.scrollTo(rankData.ownIndex, listsPlayers() ? quickScroll : slowScroll);
        else
            openBubble(row);
    };
    RankRow::in(cell, kind, onTap).show(rankData.entries[index], isPinned);
}

void RankListView::scrolled(bool isAtTop, bool isAtBottom)
{
    bubble.close();
    topButton.listScrolled(isAtTop);
    bottomButton.listScrolled(isAtBottom);
}

void RankListView::openBubble(const RankRow& row)
{
    const PinnedList::Spot spot
        = list.spotBelow(row.upperMarker.get(), row.lowerMarker.get(), listsPlayers() ? roomForPlayerBubble : roomForTeamBubble);
    vestra::Node* parent = list.area->getParent();
    const auto showDetails = [this, id = row.id] { listsPlayers() ? showPlayerProfileView(id) : showTeamProfileView(id); };
    bubble.open(parent, "公会系统_公会信息界面_成员管理.quendo", { { "点击查看详情按钮", showDetails } });
    if (bubble)
        bubble.node()->setPosition(parent->convertToNodeSpace(spot.worldPoint));
    bubble.set("P-位置", spot.side());
    bubble.set("P-行ID", row.id);
    bubble.run(listsPlayers() ? "展示ViewProfile" : "展示ViewTeam");
}

// The ids are copies, because the bubble's callback holds the original.
void RankListView::showPlayerProfileView(std::string userId)
{
    bubble.close();
    PersonalSystem::getInstance()->showOthersConfigPage(userId, surroundings.popupNode.get());
}

void RankListView::showTeamProfileView(std::string guildId)
{
    bubble.close();
    surroundings.guildPages.showOtherGuildConfigPage(guildId, surroundings.popupNode.get());
}

}
