/*
 * Shows packs, completed rewards and the wild card notice as links in a chain of callbacks. A
 * screen that fails to open doesn't break the chain: the pack and the notice go straight on, and a
 * reward is given unseen. Both reward screens share offer(), which gives the reward and then calls
 * the bookkeeping that its caller passed in.
 */
#include "src/activity_lib/cards/views/prizes.h"

#include "src/activity_lib/cards/parts/group_item.h"

using vestra::Node;

namespace actlib {

// --- A pack -----------------------------------------------------------------------------------------------------------

void MergeCardPackView::show(Node* parent, const MergeCardPackage& pack, std::vector<DrawnCard> drawn, Done next)
{
    contents = std::move(drawn);
    const auto takeCards = [this, next] {
        // Taps to close are ignored until the script reports that the opening has finished, so the
        // cards can't be dismissed halfway through.
        if (step != Step::open)
            return;
        cards.cache.releaseAllBelow(scene.node());
        leave(next);
    };
    const ScriptTable table {
        { "点击卡包", [this] { tearOpen(); } },
        { "开包完成", [this] { step = Step::open; } },
        { "关闭", takeCards },
    };
    if (!open(parent, "mc_卡包_开包界面.quendo", table + places.toldAs("获取卡牌位置")))
        return next();
    scene.set("P-卡包图片", pack.picture);
    scene.set("P-卡牌数", contents.size());
    scene.run("初始化");
}

void MergeCardPackView::tearOpen()
{
    // The step only moves from closed to opening to open, so further taps on the pack do nothing.
    if (step != Step::closed)
        return;
    step = Step::opening;
    for (size_t i = 0; i < contents.size(); ++i) {
        const auto& [card, wasNew] = contents[i];
        cards.cache.showCard(places.at(i).get(), card, { .unlocked = true, .hidesCount = true, .newTag = wasNew });
        // Slots count from 0 but the script's variables from 1: the card at index 0 sets P-星级1.
        scene.set("P-星级" + std::to_string(i + 1), card.stars);
    }
    scene.run("开包");
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

bool MergeCardRewardView::offer(Node* parent, const std::string& file, const MergeCardRewards& rewards, Done claimed)
{
    // Keeps its own copy of the rewards, as the caller's reference need not last until the tap.
    const auto claim = [this, rewards, claimed] {
        close();
        cards.give(rewards, claimed);
    };
    if (!open(parent, file, places.rows() + ScriptTable { { "绑定卡组节点", &groupNode }, { "领取奖励", claim } })) {
        cards.give(rewards, claimed); // An unclaimed reward would be offered again and again.
        // False means that no screen is up, not that the reward was withheld.
        return false;
    }
    scene.set("P-奖励数量", rewards.size());
    scene.run("初始化");
    places.show(cards.delegate, rewards);
    return true;
}

void MergeCardRewardView::popupGroupCompletedLayer(Node* parent, const MergeCardGroup& group, Done next)
{
    // Takes the id and the context instead of this or the group, because it runs after the screen
    // has been closed.
    const auto claimed = [&cards = cards, id = group.id, next] {
        cards.userData.setGroupHasClaimed(id);
        next();
    };
    if (offer(parent, "mc_卡组完成_奖励界面.quendo", group.rewards, claimed) && groupNode)
        groupNode->addChild(MergerCardListItem::create(cards, group, {}));
}

void MergeCardRewardView::popupCardAlbumCompeletedLayer(Node* parent, Done next)
{
    offer(parent, "mc_卡册完成_奖励界面.quendo", cards.model.getAlbumRewards(), [&cards = cards, next] {
        cards.model.setAlbumRewardPaid(true);
        next();
        cards.delegate.jumpToCardPage();
    });
}

void showPremiumCardNotice(CardContext& cards, Node* parent, Done next)
{
    // Also runs when the notice can't open, so it is marked as shown in either case.
    const auto seen = [&cards, next] {
        cards.userData.setPreiumCardShown(true);
        next();
    };
    const auto notice = vestra::makeRef<CardScreen>(cards);
    if (!notice->open(
            parent, "mc_万能卡_获得界面.quendo", { { "关闭", [notice = notice.get(), seen] { notice->leave(seen); } } }))
        return seen();
    notice->scene.set("P-万能卡数量", cards.userData.getPreiumCardCounts());
    notice->scene.run("初始化");
}

}
