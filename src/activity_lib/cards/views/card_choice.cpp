/*
 * Lets the player pick a card for a wild card and confirm the exchange. The scene first reports
 * the list area and the row heights, and _constructChooseCardLists() then turns the groups into
 * rows, whose contents are made when the list asks for them. The choice is kept as a card, with a
 * weak pointer to the view that shows it at the moment. askToConfirm() hands the card to the
 * flow's dialog, and a yes leads to exchange(), which closes the list and uses the wild card.
 */
#include "src/activity_lib/cards/views/card_choice.h"

#include "src/activity_lib/cards/parts/group_cell.h"
#include "src/activity_lib/pages/effects.h"

using vestra::Node;

namespace actlib {

namespace {
bool isSameCard(const MergeCard& one, const MergeCard& other) { return one.groupId == other.groupId && one.id == other.id; }
}

void CardChoice::show()
{
    // Each handler stores the size for one number of lines: "720|312.5" reported for single rows
    // makes sizeByLines[0].height 312.5.
    const auto rowSize
        = [this](size_t index) { return [this, index](const ScriptCall& call) { sizeByLines[index] = sizeInText(call.value); }; };
    const auto giveUp = [this] {
        list.clear();
        close();
    };
    open(flow.parent.get(), "mc_万能卡_选择界面.quendo",
        {
            { "退出", giveUp },
            { "打勾", [this] { toggleShowAll(); } },
            { "查看详情", [this] { callIfSet(flow.viewDetailsCallback); } },
            { "万能卡兑换", [this] { askToConfirm(); } },
            { "绑定滑动区域", &area },
            { "单排卡组高度", rowSize(0) },
            { "双排卡组高度", rowSize(1) },
            { "三排卡组高度", rowSize(2) },
        });
    scene.set("P-选中卡牌", false);
    scene.set("P-显示全部", false);
    showCountdown(0.1F);
    scene.run("更新时钟动画");
    scene.run("初始化");
    // Comes last, because it needs the area and the heights that the scene has reported.
    _constructChooseCardLists();
}

// --- The list ---------------------------------------------------------------------------------------------------------

void CardChoice::toggleShowAll()
{
    showsAll = !showsAll;
    // The choice is dropped before the list changes, as the chosen card may not be in the new one.
    choose(nullptr);
    scene.set("P-显示全部", showsAll);
    scene.run("刷新按钮");
    _constructChooseCardLists();
}

void CardChoice::_constructChooseCardLists()
{
    // Despite its name, this gives the cards that the player can still get, by group; a group
    // without an entry is left out unless everything is shown.
    const auto missing = cards.model.getUnlockCardsByGroups();
    std::vector<Row> rows;
    std::vector<float> heights;
    for (const auto& [id, group] : cards.model.getAllCardGroup()) {
        if (!showsAll && !missing.contains(id))
            continue;
        rows.push_back({ &group, showsAll ? group.cards : missing.at(id) });
        // Five cards take two lines and so use index 1. A row must have from one to nine cards to
        // stay within the three heights.
        heights.push_back(sizeByLines[rows.back().lines() - 1].height);
    }
    scene.set("P-全收集", rows.empty());
    scene.run("刷新卡牌全收集提示");
    // The rows are captured by value, since the list calls back after this function has returned.
    list.show(area.get(), heights, [this, rows](Node* middle, size_t row) { _createGroupCellContent(middle, rows[row]); });
}

void CardChoice::_createGroupCellContent(Node* middle, const Row& row)
{
    GroupCell* cell = cards.cache.showGroupCell(middle, row.lines());
    cell->show(cards, *row.group);
    for (size_t i = 0; i < row.shown.size(); ++i)
        offerCard(cell->placeOfCard(i), row.shown[i]);
}

void CardChoice::offerCard(Node* place, const MergeCard& card)
{
    const CardLook look {
        .unlocked = true, .newTag = !cards.model.isOwned(card), .completedTag = cards.model.wouldCompleteGroup(card)
    };
    MergeSingleCard* view = cards.cache.showCard(place, card, look);
    if (!view)
        return;
    view->setCardChooseDisable(true);
    view->cardClickCallback = vestra::guard(this, [this](MergeSingleCard* tapped, const MergeCard&) { choose(tapped); });
    // Views are reused while the list scrolls, so the choice goes by the card.
    if (chosenView.get() == view)
        chosenView = nullptr;
    // The chosen card has come into view again, perhaps in another node, so that node takes over
    // the selected look.
    if (chosen && isSameCard(*chosen, card)) {
        chosenView = view;
        view->select();
    }
}

// --- The choice -------------------------------------------------------------------------------------------------------

// A second tap on the chosen card takes the choice back.
void CardChoice::choose(MergeSingleCard* view)
{
    // The old view is reset first. Tapping B after A resets A and chooses B; tapping A twice
    // resets A, and the check below leaves nothing chosen.
    if (chosenView)
        chosenView->ResumeCardsState(false);
    if (view && chosen && isSameCard(*chosen, view->getCard()))
        view = nullptr;
    chosenView = view;
    chosen = view ? std::optional(view->getCard()) : std::nullopt;
    scene.set("P-选中卡牌", chosen.has_value());
    scene.run("刷新兑换按钮");
}

void CardChoice::askToConfirm()
{
    // The flag is raised only if a card is chosen, and lowered by the answer, so pressing again
    // meanwhile opens no second dialog.
    if (!chosen || std::exchange(isAsking, true))
        return;
    scene.run("让开");
    // The card is copied now, so the dialog and the exchange concern the same card even if the
    // choice changes during the delay.
    after(0.2F, [this, card = *chosen] {
        flow._popupExchangeConfirmLayer(card, vestra::guard(this, [this, card](bool confirmed) {
            isAsking = false;
            confirmed ? exchange(card) : scene.run("回来");
        }));
    });
}

void CardChoice::exchange(const MergeCard& card)
{
    // Has to be asked before the exchange, which changes what the group lacks.
    const bool completesGroup = cards.model.wouldCompleteGroup(card);
    list.clear();
    close();
    // If the exchange is refused, the list is already closed and neither the callback nor the
    // completion popup follows.
    if (!cards.model.usePremiumCard(card))
        return;
    callIfSet(flow.premiumCardUsedCallback);
    flow._popupExchangeCompletedLayer(card, completesGroup);
}

}
