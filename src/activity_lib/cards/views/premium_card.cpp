/*
 * Builds the screens for spending a wild card, each starting the next through a callback. The
 * callbacks carry a copy of the struct, so they don't depend on the object whose method opened the
 * screen. What the copies share is the card context, held by reference, and the parent, held
 * weakly. The exchange itself isn't made here: the confirmation only reports a yes or no to its
 * caller.
 */
#include "src/activity_lib/cards/views/premium_card.h"

#include "src/activity_lib/cards/views/album.h"
#include "src/activity_lib/cards/views/card_choice.h"

namespace actlib {

void MergePremiumCard::popupUsePremiumCardLayer() const
{
    const auto screen = vestra::makeRef<CardScreen>(cards);
    CardScreen* use = screen;
    use->open(parent.get(), "mc_万能卡_使用界面.quendo",
        {
            { "兑换万能卡", [use, flow = *this] { use->leave([&] { flow._popupExchangeChooseLayer(); }); } },
            { "退出", [use] { use->close(); } },
        });
    use->scene.set("P-万能卡数量", cards.userData.getPreiumCardCounts());
    use->showCountdown(0.1F);
    use->scene.run("更新时钟动画");
    use->scene.run("初始化");
}

void MergePremiumCard::_popupExchangeChooseLayer() const { vestra::makeRef<CardChoice>(*this)->show(); }

void MergePremiumCard::_popupExchangeConfirmLayer(const MergeCard& card, std::function<void(bool)> answered) const
{
    const auto screen = vestra::makeRef<CardScreen>(cards);
    // Makes the handlers of both buttons, which close in the same way and differ only in the
    // answer. The cached cards are released while the screen's node is still there.
    const auto answer = [&, confirm = screen.get()](bool confirmed) {
        return [&cards = cards, confirm, answered, confirmed] {
            cards.cache.releaseAllBelow(confirm->scene.node());
            confirm->leave([&] { answered(confirmed); });
        };
    };
    // Asked before the exchange, so ownership and the completed group describe the album without
    // this card.
    const bool isOwned = cards.model.isOwned(card);
    const CardLook look {
        .unlocked = true, .hidesCount = true, .newTag = !isOwned, .completedTag = cards.model.wouldCompleteGroup(card)
    };
    const ScriptTable table {
        { "绑定卡牌位置", [&cards = cards, card, look](const ScriptCall& call) { cards.cache.showCard(call.node, card, look); } },
        { "确认", answer(true) },
        { "退出", answer(false) },
    };
    // A screen that can't open counts as a refusal, so the caller still gets its answer.
    if (!screen->open(parent.get(), "mc_万能卡_兑换确认界面.quendo", table))
        return answered(false);
    screen->scene.set("P-兑换描述", cards.text(isOwned ? "兑换界面_描述_已拥有" : "兑换界面_描述_未拥有"));
    screen->scene.run("初始化");
}

void MergePremiumCard::_popupExchangeCompletedLayer(const MergeCard& card, bool completesGroup) const
{
    const auto screen = vestra::makeRef<CardScreen>(cards);
    const auto showCard = [&cards = cards, card, completesGroup](const ScriptScene& slot) {
        CardAlbumLoader(slot, card, cards.userData, { .hidesCount = true, .completedTag = completesGroup }).showCardBlinkAnim();
    };
    screen->open(parent.get(), "mc_万能卡_兑换完成界面.quendo",
        {
            { "卡牌状态", showCard },
            { "关闭", [completed = screen.get(), flow = *this, card] { completed->leave([&] { flow.showInAlbum(card); }); } },
        });
    screen->scene.run("初始化");
}

void MergePremiumCard::showInAlbum(const MergeCard& card) const
{
    // An album left open from an earlier step would otherwise lie under the new one.
    if (parent)
        parent->removeChildByName("MergeCardAlbumView");
    const auto album = vestra::makeRef<MergeCardAlbum>(cards);
    // Runs the next round of the flow: with one wild card left the use screen opens again, with
    // none the flow ends here.
    album->show(parent.get(), card.groupId, [flow = *this] {
        // The player may have left before the card had arrived, and its group's reward with it.
        flow.cards.showWhatIsDue([flow] {
            if (flow.cards.userData.getPreiumCardCounts() > 0)
                flow.popupUsePremiumCardLayer();
        });
    });
    album->obtainPremiumCardView(card);
}

}
