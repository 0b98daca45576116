/*
 * Opens the card tab's page, keeps its counters and its grid of groups current, and starts the
 * popups that lie over it. Control comes from the scene: its hooks call the greeting, the rules,
 * the store, the wild card flow and the upgrade. The page hangs on one parent, while the popups it
 * opens go to a second node that show() keeps. Changes to cards or the album, and an upgrade, end
 * in refresh(), which rewrites the counters and then the group items that still exist.
 */
#include "src/activity_lib/cards/views/main_view.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/activity_lib/cards/views/album.h"
#include "src/activity_lib/cards/views/premium_card.h"
#include "src/activity_lib/cards/views/star_store.h"

using vestra::makeRef;
using vestra::Node;

namespace actlib {

namespace {
// The wild card page is also the last one, so rules opened there close on the first tap of the
// next button.
constexpr int rulesPageOfWildCards = 3, lastRulesPage = 3;
}

void MergeCardMainView::show(Node* parent, Node* popupParent)
{
    popups = popupParent;
    const ScriptTable table {
        { "绑定滑动区域", &area },
        { "进入完成", [this] { greet(); } },
        { "点击规则", [this] { showRules(1, {}); } },
        { "点击星星小铺", [this] { makeRef<MergeCardStarStore>(cards)->show(popups.get()); } },
        { "点击万能卡", [this] { usePremiumCard(); } },
        { "点击升级", [this] { showUpgrade(); } },
    };
    if (!open(parent, "mc_卡牌界面_主界面.quendo", table + albumRewards.toldAs("绑定奖励")))
        return;
    for (const char* event : { cardViewedEvent, albumChangedEvent }) {
        auto* listener = vestra::CustomEventListener::create(event, [this](auto*) { refresh(); });
        vestra::Director::getInstance()->getEventDispatcher()->addListener(listener, scene.node());
    }
    showCountdown(1);
    refresh();
    // refresh() comes first, so the counters are already set when the scene's starting function
    // runs. At that moment groups is still empty, and listGroups() fills it below.
    scene.run("初始化");
    albumRewards.show(cards.delegate, cards.model.getAlbumRewards());
    listGroups();
}

void MergeCardMainView::refresh()
{
    scene.set("P-已收集", cards.model.countUnlockedCards());
    // Counts each group as cardsInGroup cards, so a group of another size would make the total
    // wrong.
    scene.set("P-卡牌总数", cards.model.getAllCardGroup().size() * cardsInGroup);
    scene.set("P-重复星星数", cards.model.countTotalRepeatedCardStars());
    scene.set("P-万能卡数量", cards.userData.getPreiumCardCounts());
    scene.set("P-可升级", cards.model.isAlbumRewardPaid());
    scene.run("刷新");
    for (const auto& [id, group] : groups) {
        // The entry of an item that has been destroyed stays in the map as a null reference until
        // its row is built again.
        if (group)
            group->refreshCardList();
    }
}

void MergeCardMainView::listGroups()
{
    constexpr int groupsInLine = 3;
    constexpr float lineHeight = 450, columnWidth = 340;
    const int count = static_cast<int>(cards.model.getAllCardGroup().size());
    // Rounds the number of lines up: 10 groups give (10 + 2) / 3 = 4 lines, the last with one
    // item.
    list.show(
        area.get(), std::vector((count + groupsInLine - 1) / groupsInLine, lineHeight), [this, count](Node* middle, int line) {
            for (int column = 0, id = line * groupsInLine + 1; column < groupsInLine && id <= count; ++column, ++id) {
                const auto openAlbum = [this, id] { makeRef<MergeCardAlbum>(cards)->show(popups.get(), id); };
                auto* item = MergerCardListItem::create(cards, cards.model.getCardGroupById(id), openAlbum);
                item->setPosition(static_cast<float>(column - 1) * columnWidth, 0);
                middle->addChild(item);
                groups[id] = item;
            }
        });
}

// --- What the page opens ----------------------------------------------------------------------------------------------

// Packs may have been bought while the player was on another tab.
void MergeCardMainView::revisit()
{
    // Before the greeting has got that far, greet() will itself show what is due, so nothing is
    // started twice.
    if (hasGreeted)
        cards.showWhatIsDue({});
}

void MergeCardMainView::greet()
{
    const auto goOn = vestra::guard(this, [this] {
        hasGreeted = true;
        cards.showWhatIsDue(vestra::guard(this, [this] { explainUpgradeOnce(); }));
    });
    // Despite its name, a true value means that the guidance has been seen: it is set below when
    // the rules close.
    if (cards.userData.getShowFirstGuidance())
        return goOn();
    // The flag is written outside the guarded goOn, so it is saved even if the page has gone by
    // the time the rules close.
    showRules(1, [&userData = cards.userData, goOn] {
        userData.setShowFirstGuidance(true);
        goOn();
    });
}

void MergeCardMainView::explainUpgradeOnce()
{
    MergeCardUserData& player = cards.userData;
    const bool isNearlyFull = cards.model.countUnlockedCards() >= cards.model.getCardSeasonCfg().cardsForUpgradeHint;
    if (!isNearlyFull || player.getCompletedFirstCollect() || player.getShowCardUpgradeGuidance())
        return;
    // Noted before the offer opens, so that the hint is not repeated however the player leaves it.
    player.setShowCardUpgradeGuidance(true);
    showUpgrade();
}

void MergeCardMainView::showRules(int page, Done closed)
{
    const auto screen = makeRef<CardScreen>(cards);
    CardScreen* rules = screen;
    // The page number is shared because the callback may be copied, and each copy must turn the
    // same counter. Opened at 1, two taps lead to pages 2 and 3, and a third leaves.
    const auto turn = [rules, closed, shown = std::make_shared<int>(page)] {
        if (*shown == lastRulesPage)
            return rules->leave(closed);
        rules->scene.set("P-页码", ++*shown);
        rules->scene.run("翻页");
    };
    // Without a popup nobody could tap it closed, so the callback runs at once and the greeting
    // still goes on.
    if (!rules->open(popups.get(), "mc_卡牌界面_规则.quendo",
            { { "下一页", turn }, { "关闭", [rules, closed] { rules->leave(closed); } } }))
        return callIfSet(closed);
    rules->scene.set("P-页码", page);
    rules->scene.run("初始化");
}

void MergeCardMainView::showUpgrade()
{
    const auto upgrade = vestra::guard(this, [this] {
        cards.model.upgradeAlbum();
        // refresh() doesn't touch the reward icons, so the upgraded rewards are shown here.
        albumRewards.show(cards.delegate, cards.model.getAlbumRewards());
        refresh();
    });
    const auto screen = makeRef<CardScreen>(cards);
    CardScreen* offer = screen;
    offer->open(popups.get(), "mc_卡牌界面_升级.quendo",
        { { "确认", [offer, upgrade] { offer->leave(upgrade); } }, { "关闭", [offer] { offer->close(); } } });
    offer->scene.set("P-可升级", cards.model.isAlbumRewardPaid());
    offer->scene.run("初始化");
}

void MergeCardMainView::usePremiumCard()
{
    const MergePremiumCard flow { cards, popups, vestra::guard(this, [this] { showRules(rulesPageOfWildCards, {}); }),
        vestra::guard(this, [this] { refresh(); }) };
    flow.popupUsePremiumCardLayer();
}

}
