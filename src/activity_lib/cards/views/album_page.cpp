/*
 * Shows one group's cards on a page and lets a tapped card be seen large. The page opens a scene
 * with a slot for each card, and each slot gets a CardAlbumLoader that later calls use for
 * blinking, tags and arrivals. A tap hands the slot's node and a copy of its loader to
 * CardDisplay, which moves the node itself into a popup, flies it to the middle and puts it back
 * on closing. While that popup is open, further taps are ignored.
 */
#include "src/activity_lib/cards/views/album_page.h"

#include "src/activity_lib/pages/effects.h"
#include "src/quendo/timeline/quendo_anim.h"

using vestra::Node;

namespace actlib {

namespace {

// Borrows a slot from its page, to show the card large.
class CardDisplay : public CardScreen {
public:
    using CardScreen::CardScreen;

    void show(Node* parent, Node* slotNode, const CardAlbumLoader& loader, bool isUnlocked)
    {
        constexpr int overThePopup = 999;
        const ScriptTable table {
            { "绑定节点", "卡牌位置", &cardPlace },
            { "获取关闭按钮", &closeButton },
            { "关闭卡牌", [this] { flyBack(); } },
        };
        if (!slotNode || !open(parent, "mc_卡牌_展示界面.quendo", table))
            return;
        slot = slotNode;
        face = loader;
        // Parent and position must be noted before the slot moves; they are what flyBack()
        // restores.
        home = slot->getParent();
        placeAtHome = slot->getPosition();
        changeNodeParent(slot.get(), scene.node(), overThePopup);
        // Read again after the move, because the position now counts within the popup's scene,
        // where both flights take place.
        placeOverHome = slot->getPosition();

        scene.set("P-是否解锁", isUnlocked);
        scene.run("初始化");
        // Closing stays locked during the flight, so that the way back cannot begin halfway.
        allowClosing(false);
        face.showCardEnlargeAnim();
        face.showCardBlinkAnim();
        // flyTo() gives the length of the flight, or 0 if there is no animation, so closing is
        // allowed again in either case.
        after(flyTo(placeOf(cardPlace.get(), scene.node())), [this] { allowClosing(true); });
    }

private:
    void allowClosing(bool allowed) const
    {
        if (closeButton)
            closeButton->setEnabled(allowed);
    }

    float flyTo(vestra::Vec2 end) const
    {
        quendo::QuendoAnim* flight = quendo::QuendoAnim::createFromAnimFile("mc_卡牌展示.anim");
        if (!flight || !slot)
            return 0;
        flight->startPos = slot->getPosition();
        flight->endPos = end;
        slot->runAction(flight->getAction(false));
        return flight->duration;
    }

    void flyBack()
    {
        allowClosing(false);
        scene.run("退出");
        flyTo(placeOverHome);
        face.showCardReduceAnim();
        // Waits for the flight home. The slot has to go back to its page before close(), as it
        // would otherwise go away with the popup's scene.
        after(0.4F, [this] {
            // Both are weak: if the page has gone meanwhile, there is nothing to put back.
            if (slot && home) {
                changeNodeParent(slot.get(), home.get());
                slot->setPosition(placeAtHome);
            }
            // The card has now been looked at, so it returns without its new tag.
            face.refreshNewTag(false);
            close();
        });
    }

    vestra::Weak<Node> slot, home, cardPlace;
    vestra::Weak<vestra::Control> closeButton;
    vestra::Vec2 placeAtHome, placeOverHome;
    CardAlbumLoader face;
};

}

MergeCardAlbumPage::MergeCardAlbumPage(CardContext& cards, const MergeCardGroup& group, Node* popupParent)
    : cards(cards)
    , group(group)
    , popupParent(popupParent)
{
}

void MergeCardAlbumPage::show(Node* frame, vestra::Vec2 middle)
{
    ScriptTable table = progress.rows("绑定卡组进度条", "绑定卡组进度值") + rewardPlaces.rows() + slotPlaces.namedLike("绑定位置")
        + slotButtons.toldAs("获取卡牌控制按钮");
    // The scene names its slots from 1, so "卡牌1" fills slots[0]. The loaders have to be in place
    // before the blinking further down.
    for (size_t i = 0; i < slots.size(); ++i) {
        table.emplace_back("卡牌" + std::to_string(i + 1), [this, i](const ScriptScene& slot) {
            slots[i] = { slot, group.cards[i], cards.userData, {} };
        });
    }
    scene = ScriptScene::open(frame, "mc_卡牌组详情_单页卡牌.quendo", std::move(table));
    centreOn(scene.node(), middle);

    const int unlocked = cards.model.getCardGroupUnlockedCounts(group.id);
    scene.set("P-卡组标题", cards.text(group.nameKey));
    scene.set("P-是否完成", unlocked >= group.cardTotal);
    scene.set("P-奖励数量", group.rewards.size());
    scene.run("初始化");
    for (size_t i = 0; i < slots.size(); ++i)
        onTapWithoutScrolling(slotButtons[i].get(), this, [this, i] { _onShowCardClick(i); });
    showPageCardBlinkAnim();
    rewardPlaces.show(cards.delegate, group.rewards);
    progress.show(unlocked, group.cardTotal);
}

void MergeCardAlbumPage::showPageCardBlinkAnim() const
{
    for (size_t i = 0; i < slots.size(); ++i) {
        if (cards.model.isFresh(group.cards[i]))
            slots[i].showCardBlinkAnim();
    }
}

void MergeCardAlbumPage::refreshPageCardNewTag() const
{
    for (size_t i = 0; i < slots.size(); ++i)
        slots[i].refreshNewTag(cards.model.isFresh(group.cards[i]));
}

void MergeCardAlbumPage::obtainPremiumCardView(int slot) const
{
    // Card numbers count from 1: card 9 is slots[8], and a number outside the group makes at()
    // throw. The callback holds the shared context and not the page, so it does not need the page
    // to live on.
    slots.at(slot - 1).obtainPremiunmCard([&cards = cards] { cards.showWhatIsDue({}); });
    // Runs at once, while the rewards wait for the arrival to finish.
    cards.announceChange();
}

void MergeCardAlbumPage::_onShowCardClick(size_t index)
{
    // One display at a time: the slot of the open one is away from its page. The pointer is weak,
    // so a display that is gone does not block the next tap.
    if (display && display->scene)
        return;
    const auto shown = vestra::makeRef<CardDisplay>(cards);
    shown->show(popupParent.get(), slotPlaces[index].get(), slots[index], cards.model.isOwned(group.cards[index]));
    display = shown.get();
}

}
