/*
 * Turns reward lists into items for the collect panel and grants them once, either at the claim or
 * when the panel finishes without one. Both public chest methods end in showRewardCollectAni_Base
 * and differ in how they name the rewards and choose the flight targets. The coin and prop flights
 * are separate from this and grant nothing. setPosNodes supplies the nodes that all of them aim
 * at, and the delegate methods at the end answer the panel's questions about video ads and
 * payments.
 */
#include "src/marbo_proj/rewards/comps_adapter.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/rewards/flights.h"
#include "src/marbo_proj/rewards/reward_icons.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/saved_together.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/zaroz/scene/core_node.h"
#include "src/zaroz/scene/zappet_compt.h"

#include <algorithm>

namespace z5 {

namespace {

constexpr int coinsOfEveryChest = 50; // For a list that names none: the panel always shows coins.
constexpr float sparksFadeSeconds = 0.6F;

struct Chest {
    int kind;
    z5GameEventPlacement placement, doubledPlacement;
    const char* videoPage;
};
// chestAt searches this table by placement and getVideoAdPageNameByType searches it by kind, so
// both must stay unique. The first row also serves placements that are not listed.
constexpr Chest chests[] {
    { 1, z5GameEventPlacement { 302 }, z5GameEventPlacement { 303 }, "5Win" },
    { 2, z5GameEventPlacement { 304 }, z5GameEventPlacement { 305 }, "StarReward" },
    { 3, z5GameEventPlacement { 306 }, z5GameEventPlacement { 307 }, "DailyQuests" },
};

// Any other placement gets the first panel, and is reported as it is.
Chest chestAt(z5GameEventPlacement placement)
{
    const auto known = std::ranges::find(chests, placement, &Chest::placement);
    // Placement 310, for example, is not in the table: it gets kind 1 and the page "5Win", and 310
    // is reported whether or not the claim is doubled.
    return known != std::end(chests) ? *known : Chest { chests[0].kind, placement, placement, chests[0].videoPage };
}

bool isCoinEntry(const z5CollectRewardParams& entry) { return entry.asset == z5GameAssetType::coin; }

}

void z5KivCompsAdapter::setUp()
{
    // The kit gets a function and not a value, so the test is asked when the kit needs the answer,
    // not during set-up.
    KivCompSystem::isStarTreasureDoubleClaimEnabled = [] { return KivABTest::getInstance()->isStarTreasureDoubleClaimEnabled(); };
    KivCompSystem::getInstance()->setUp({ .delegate = this });
}

void z5KivCompsAdapter::setPosNodes(const z5PosNodes& nodes)
{
    // The nodes are held weakly. Once one is gone, the flights take their fallback: without the
    // popup node nothing flies, and without a counter the target is nowhere.
    popupNode = nodes.navigator.popups;
    coinBar = nodes.home.coinBar;
    propFlightEnd = nodes.home.propFlightEnd;
}

// --- Chests -----------------------------------------------------------------------------------------------------------

void z5KivCompsAdapter::showRewardCollectAni_Default(z5GameEventPlacement placement, vestra::Node* parent,
    const std::map<std::string, int>& rewards, const CollectCallbacks& callbacks)
{
    Entries entries;
    for (const auto& [name, count] : rewards) {
        // A name that is no asset is left out silently. If nothing remains, the chest still gives
        // the default coins.
        if (const z5GameAssetType asset = assetTypeByName(name); asset != z5GameAssetType::none)
            entries.push_back({ asset, count });
    }
    showRewardCollectAni_Base(placement, parent, std::move(entries), homeTargets(), callbacks);
}

void z5KivCompsAdapter::showRewardCollectAni_Complex(
    z5GameEventPlacement placement, vestra::Node* parent, const Entries& entries, const CollectCallbacks& callbacks)
{
    Targets targets = homeTargets();
    // The panel takes one target for coins and one for all other rewards, so the last entry of
    // each sort decides. A sort without an entry keeps its home target.
    for (const z5CollectRewardParams& entry : entries)
        (isCoinEntry(entry) ? targets.coins : targets.props) = entry.position;
    showRewardCollectAni_Base(placement, parent, entries, targets, callbacks);
}

z5KivCompsAdapter::Targets z5KivCompsAdapter::homeTargets() const
{
    return { .coins = kivutils::worldPosition(coinBar.get()), .props = kivutils::worldPosition(propFlightEnd.get()) };
}

void z5KivCompsAdapter::showRewardCollectAni_Base(
    z5GameEventPlacement placement, vestra::Node* parent, Entries entries, Targets targets, const CollectCallbacks& callbacks)
{
    feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID::chestOpened, 1);
    KivCompSystem& kit = *KivCompSystem::getInstance();
    std::vector<KivCompSystem::Item> items;
    int coins = 0;
    // The panel shows one sum for all coins: entries of 20 and 30 become a single item of 50. The
    // entries themselves stay separate and are granted one by one.
    for (const z5CollectRewardParams& entry : entries) {
        if (isCoinEntry(entry))
            coins += entry.count;
        else
            items.push_back(
                kit.genPropsReward(entry.count, isTimeLimitAsset(entry.asset), iconOf(entry.asset), rewardSheet, targets.props));
    }
    // The default goes into the entries as well as the sum, because the payout reads only the
    // entries. Without that, the panel would show coins that the player never gets.
    if (coins == 0) {
        coins = coinsOfEveryChest;
        entries.push_back({ z5GameAssetType::coin, coins });
    }
    items.insert(items.begin(), kit.genCoinsReward(coins, iconOf(z5GameAssetType::coin), rewardSheet, targets.coins));

    // The caller notes the claim in its callback. That note and the rewards are then stored in the same frame.
    const Chest chest = chestAt(placement);
    // Claim and finish share this payout, and only the first of them runs it. Without that, the
    // finish after a claim would grant everything a second time. The entries are captured by value
    // because the panel calls back long after this method has returned.
    const vestra::Once<void(int, Done)> payOut = [chest, entries](int multiplier, const Done& noteClaim) {
        saveTogether([&] {
            // A doubled chest at placement 302 with 50 coins grants 100 and reports 303; a plain
            // claim grants 50 and reports 302.
            for (const z5CollectRewardParams& entry : entries)
                grant({ entry.asset, entry.count * multiplier, multiplier == 2 ? chest.doubledPlacement : chest.placement });
            callIfSet(noteClaim);
        });
    };
    // The caller's callback is handed on as a function, so that it runs inside saveTogether, after
    // the grants. It is told true only for a multiplier of 2.
    const auto claim = [payOut, claimed = callbacks.claimed](
                           int multiplier) { payOut(multiplier, [&] { claimed ? claimed(multiplier == 2) : void(); }); };
    const auto finish = [payOut, finished = callbacks.finished] {
        // After a claim this does nothing. Otherwise the rewards are granted once, undoubled, and
        // the claimed callback does not come.
        payOut(1, {}); // For a panel that has gone without a claim.
        callIfSet(finished);
    };
    const auto stage = [staged = callbacks.staged] { callIfSet(staged); };
    kit.showRewardCollectAni(parent, chest.kind, items, lifetime.guard(claim), lifetime.guard(stage), lifetime.guard(finish));
}

// --- Flights ----------------------------------------------------------------------------------------------------------

void z5KivCompsAdapter::flyCoins(const z5RC_GiveCoinAnamteParam& flight)
{
    CoinFlight { .from = flight.start, .to = flightTargetOf(coinBar.get()), .amount = flight.count, .landed = flight.done }.start(
        popupNode.get());
}

void z5KivCompsAdapter::flyProps(const z5RC_GivePropsAnamteParam& flight)
{
    // The flight is copied, since the prop arrives after the caller's parameter may be gone.
    const auto tellArrival = [flight] { flight.arrived ? flight.arrived(flight.name) : void(); };
    // Without a popup node or a loaded layout the arrival is told at once, so a caller that waits
    // for it still goes on.
    zaroz::CoreNode* prop = popupNode ? zaroz::loadCoreNode("IG_道具.quendo") : nullptr;
    if (!prop)
        return tellArrival();
    // A timed prop shows whole minutes, rounded down: 1800 seconds give "30" and 90 give "1". Any
    // other shows its count, so 3 gives "x3".
    const std::string amount = flight.seconds > 0 ? std::to_string(flight.seconds / 60) : "x" + std::to_string(flight.count);
    for (const char* label : { "lbCnt_a", "lbCnt_b" })
        kivutils::setKivLabelOrLabelString(prop->getNode(label), amount);
    // The sheet must be in the cache before a frame is looked up by name. A prop without a known
    // icon keeps the picture of the layout.
    vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile(rewardSheet);
    if (const std::string icon = getPropsSpriteName(flight.name); !icon.empty())
        prop->getSprite("item")->setSpriteFrame(icon);
    prop->setPosition(popupNode->convertToNodeSpace(flight.start));
    popupNode->addChild(prop, 100'000);

    // The arrival is told at once, but the prop stays for another 0.6 seconds. The tail and the
    // streak were added beside the picture, inside the prop, and would be cut off if it went
    // immediately.
    const auto arrive = [prop, tellArrival] { // It runs on a child of the prop, so the prop is still there.
        prop->runAction(vestra::Sequence::create(vestra::DelayTime::create(sparksFadeSeconds), vestra::RemoveSelf::create()));
        tellArrival();
    };
    const PropFlight way {
        .picture = prop->getNode("item"),
        .leftBehind = { prop->getNode("light"), prop->getNode("lbCnt_a"), prop->getNode("lbCnt_b") },
        .to = flightTargetOf(propFlightEnd.get()),
        .delay = flight.delay,
        .arrived = arrive,
    };
    way.start();
}

// --- For the collect panel --------------------------------------------------------------------------------------------

std::string z5KivCompsAdapter::getVideoAdPageNameByType(int kind)
{
    // An unlisted kind, such as 4, gets a page of its own here and not that of the first row,
    // unlike an unlisted placement in chestAt.
    const auto chest = std::ranges::find(chests, kind, &Chest::kind);
    return chest != std::end(chests) ? chest->videoPage : "DoubleReward";
}

bool z5KivCompsAdapter::isHaveVideoAD(const std::string& page) { return z5TarvikTool::getInstance()->isHaveVideoAD(page); }

void z5KivCompsAdapter::showVideoAD(const std::string& page, const Done& onReward, const Done& onClosed)
{
    z5TarvikTool::getInstance()->showVideoAD(page, onReward, onClosed);
}

// Before a purchase section is registered the total counts as 0, so the player is taken for one
// who has not paid.
bool z5KivCompsAdapter::hasPaid() { return z5DataCenter::getInstance()->getTotalPay() > 0; }

void z5KivCompsAdapter::trackRewardedAdOpportunity() { TarvikPlatform::trackMaxEventIfApplovinUser("rewarded_ad_opportunity"); }

}
