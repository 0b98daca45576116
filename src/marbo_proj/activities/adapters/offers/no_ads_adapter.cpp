/*
 * Limits how often the no-ads offer pops up, and hands out its rewards either with an animation or
 * silently, depending on where the player is.
 */
#include "src/marbo_proj/activities/adapters/offers/no_ads_adapter.h"

#include "src/kiv_core/log.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"

namespace z5 {

void SimpleNoAdsAdapter::onNodesSet()
{
    offer.setNodes({ slot.get(), context.nodes.popups });
    offer.payOwedCoins();
}

void SimpleNoAdsAdapter::popup(Outcome done)
{
    constexpr int levelsBetweenPopups = 20, mostPopups = 5;
    const int level = getMaxLvId();
    // An offer last shown at level 30 can return at level 50. Once it has been shown five times,
    // this popup stays away.
    if (!isActive() || level < offer.getNoAdLastShowLv() + levelsBetweenPopups || offer.getNoAdsPopupTotalCount() >= mostPopups)
        return ActBaseDelegateImpl::popup(done);
    // The level is stored before the page opens, so another call at the same level takes the
    // branch above.
    offer.setNoAdLastShowLv(level);
    offer.showPopViewOnMain([done] { done(actlib::CallBackType::nothingEntered); });
}

void SimpleNoAdsAdapter::onGetReward(const Rewards& rewards, vestra::Vec2 from, bool onMain, Done done)
{
    if (onMain)
        return giveWithFlyingCoins(rewards, from, std::move(done));
    // Away from the home page nothing flies: the rewards are given directly, and `done` follows
    // after the last one.
    for (const auto& [kind, count] : rewards)
        giveRewardSilently(kind, count);
    callIfSet(done);
}

void SimpleNoAdsAdapter::onPopupShow()
{
    const int count = offer.getNoAdsPopupTotalCount();
    kivcore::log(kivcore::LogLevel::Info, "Activity", "[{}] The no-ads offer has been shown {} times", count);
    z5TarvikTool::getInstance()->setCustomInt(CustomInt::noAdsPopups, count);
}

}
