/*
 * Ties the card set, the user data and the rules to the game's delegate, and keeps weak references
 * to the screens built on them. A CardScreen registers itself when it is constructed, which lets
 * the context ask whether one is open or close them together. Rewards leave through the delegate,
 * and album changes are announced as an engine event.
 */
#include "src/activity_lib/cards/parts/card_context.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/kivutils/node_helpers.h"

#include <algorithm>

namespace actlib {

// model keeps a reference to userData, which is declared before it and so is built first.
CardContext::CardContext(const MergeCardCfgFile& files, MergeCardDelegate& delegate)
    : delegate(delegate)
    , userData(files.userData)
    , model(CardSet::read(files), userData)
{
}

void CardContext::give(const MergeCardRewards& rewards, Done done)
{
    MergeCardDelegate::Items items;
    for (const MergeCardReward& reward : rewards)
        items.emplace_back(reward.name, reward.count);
    delegate.distributeCardReward(items, std::move(done));
}

void CardContext::announceChange() const
{
    vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(albumChangedEvent);
}

std::string CardContext::nameOf(const MergeCardGroup& group) const
{
    return LocalizationMgrV2::getInstance()->getString(group.nameKey, model.getGroupAndCardLan());
}

std::string CardContext::text(const std::string& key) const
{
    return LocalizationMgrV2::getInstance()->getString(key, model.getActivityLan());
}

bool CardContext::isAnyScreenOpen() const
{
    return std::ranges::any_of(screens, [](const auto& screen) { return screen && screen->scene; });
}

void CardContext::closeAllScreens()
{
    // The list is emptied before the loop, so a screen that registers while others close cannot
    // disturb the iteration.
    for (const auto& screen : std::exchange(screens, {})) {
        if (screen)
            screen->close();
    }
}

CardScreen::CardScreen(CardContext& cards) : cards(cards)
{
    std::erase_if(cards.screens, [](const auto& screen) { return !screen; });
    cards.screens.emplace_back(this);
}

void CardScreen::leave(const Done& next)
{
    close();
    callIfSet(next);
}

void CardScreen::showCountdown(float interval)
{
    kivutils::nowAndEvery(interval, scene.node(), "countdown", [this] {
        // The label stops at 00:00:00, so this flag is what tells the script that the season is
        // over.
        scene.set("P-活动是否结束", cards.model.getCardRoundLeftTime() <= 0);
        scene.set("P-倒计时", cards.model.getCardRoundLeftTimeLabel());
        scene.run("更新倒计时");
    });
}

}
