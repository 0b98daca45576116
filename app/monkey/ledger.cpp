/*
 * Compares the player's goods at the end of a frame with those of the frame before, takes off what
 * the grants have named, and reports what remains unexplained through `diary.fail`. Grants are
 * checked by a pair of listeners around them, and purchases by acting as the billing service.
 * `open` must run before the first `endFrame`, which reads the front of `lastFrames`. At the end
 * of a launch `closeAtKill` or `closeSaved` records the goods that the next `open` accepts.
 */
#include "app/monkey/ledger.h"

#include "platform/base/clock.h"
#include "platform/store/batch.h"
#include "src/marbo_proj/features/features.h"

#include <algorithm>

namespace monkey {

namespace {

constexpr size_t framesUntilSaved = 4; // Some documents are saved by a timer, in the frame after their change.
// A kill later than this after a payout is no longer a kill over it, and `closeAtKill` then
// records no payout.
constexpr int framesOfOneClaim = 300;
constexpr z5::z5GameEventPlacement cardReward { -307 };

}

// Listeners are called in reverse order of connection. `grantEnds` is connected before the game's own listeners and `grantBegins`
// after them, so the two run after and before every grant.
Ledger::Ledger(Diary& diary) : diary(diary)
{
    grantEnds = z5::EventBus::getInstance()->connect<Reward>([this](const Reward& reward) { afterGrant(reward); });
}

void Ledger::open()
{
    grantBegins = z5::EventBus::getInstance()->connect<Reward>([this](const Reward& reward) { beforeGrant(reward); });
    z5::FeatureLocator::getInstance()->addFeature<z5::IBillingService>(this);

    const Goods goods = goodsNow();
    std::vector<Goods> allowed = diary.memory.goodsAtEnd;
    // The recorded goods are aged first, so that the time spent away does not look like a loss of
    // timed goods.
    std::ranges::transform(allowed, allowed.begin(), agedUntilNow);
    lastFrames = { goods };
    albumRound = AlbumRound::now();
    diary.note("owns " + listed(goods));
    const int today = goods.at("clock") / os::clock::secondsPerDay;
    // Comes before the early return, so that a first launch records its day too.
    const bool hasNewTasks = std::exchange(diary.memory.day, today) != today;
    if (allowed.empty())
        return;
    const auto found = std::ranges::find_if(allowed, [&](const Goods& one) { return difference(goods, owned(one)).empty(); });
    if (found == allowed.end())
        diary.fail("goods were lost or doubled since the last launch: " + listed(difference(goods, owned(allowed.front()))));
    // The recorded frame is kept instead of `goods`, because `goodsNow` gives 0 for a time that
    // has run out and no longer tells how far below 0 it is.
    lastFrames = { *found };
    // After another frame the last payout may have been undone, and is due again. Another day's tasks may pay the same.
    if (found == allowed.begin() && !hasNewTasks)
        payoutBeforeKill = diary.memory.lastPayout;
}

// --- Grants and purchases ---------------------------------------------------------------------------------------------

void Ledger::beforeGrant(const Reward& reward)
{
    // What is owned apart from this frame's grants must be equal before and after a grant. With 5
    // hammers, a grant of 2 pushes 5, and afterwards 7 - 2 is 5 again. If a grant of 1 runs inside
    // it before the 2 have arrived, that one pushes 5 - 2 = 3 and ends with 6 - 3 = 3; the outer
    // one then ends with 8 - 3 = 5.
    notGrantedBefore.push_back(difference(goodsNow(), granted));
    granted = sum(granted, goodsIn(reward.asset, reward.count));
    placements += " " + std::to_string(static_cast<int>(reward.placement));
    maySpendCards |= reward.placement == cardReward;
}

void Ledger::afterGrant(const Reward& reward)
{
    if (notGrantedBefore.empty())
        return; // The ledger is not open yet.
    const Goods surplus = difference(difference(goodsNow(), granted), notGrantedBefore.back());
    notGrantedBefore.pop_back();
    checkNone(surplus, "a grant of asset " + std::to_string(static_cast<int>(reward.asset)));
}

void Ledger::purchase(const std::string& productId, std::function<void(bool)> done)
{
    diary.note((declinesPurchases ? "  declines " : "  buys ") + productId);
    const z5::iapProductConfig::ProductInfo product = z5::z5PurchaseTool::getInstance()->getProduct(productId);
    // Must be read before `done`, which tells the game to deliver. 30 minutes of a timed item are
    // expected as 60 * 30 = 1800 seconds. A declined purchase expects no change, so goods given
    // for it are found as well.
    Goods expected = goodsNow();
    for (const auto& item : product.items) {
        const z5::z5GameAssetType asset = z5::z5PurchaseTool::getPropTypeFromStr(item.name);
        if (!declinesPurchases) // A product names its times in minutes.
            expected = sum(expected, goodsIn(asset, z5::isTimeLimitAsset(asset) ? 60 * item.count : item.count));
    }
    done(!declinesPurchases);
    if (declinesPurchases || !product.items.empty()) // Offers without items choose their goods themselves.
        checkNone(difference(goodsNow(), expected), "the purchase of " + productId);
}

// The store refunds a purchase only until this call.
void Ledger::confirmDelivery(const std::string& productId)
{
    if (kv::Batch::isOpen())
        diary.fail("goods could be lost: " + productId + " was confirmed before it was stored");
}

void Ledger::checkNone(Goods surplus, const std::string& occasion)
{
    // An album that is over may be emptied just now, so its cards prove nothing.
    if (albumRound.isOver())
        surplus.erase("cards");
    if (surplus = grantable(surplus); !surplus.empty())
        diary.fail("goods were lost or doubled in " + occasion + ": " + listed(surplus));
}

// --- Frames -----------------------------------------------------------------------------------------------------------

bool Ledger::endFrame()
{
    const Goods before = agedUntilNow(lastFrames.front());
    lastFrames.push_front(withRunOutTimes(goodsNow(), before));
    Goods change = difference(owned(lastFrames.front()), owned(before));
    // A change of level ends the use of the boosters, so their marks may go with it. The new frame
    // has just been pushed, which makes `lastFrames[1]` the one before it.
    if (!change.contains("level"))
        checkInUse(lastFrames[1], difference(change, granted));
    change = withoutMarks(change);
    // Without the `min`, a short deque would be filled up with empty entries, and `closeAtKill`
    // would record them as frames in which nothing was owned.
    lastFrames.resize(std::min(lastFrames.size(), framesUntilSaved));
    ++framesSincePayout;
    if (!change.empty()) {
        diary.note("  gets " + listed(change) + placements);
        checkRepeat(change);
    }
    checkUngranted(difference(change, granted));
    granted.clear();
    placements.clear();
    maySpendCards = isWindfall = false;
    // Renewed after the checks, which need the round as it was before this frame could empty the
    // album.
    albumRound = AlbumRound::now();
    return !change.empty();
}

void Ledger::checkUngranted(Goods change)
{
    // Using 2 wild cards changes `wildCards` by -2 and `cards` by 2, which leaves 2 - 2 = 0 cards
    // to explain. Wild cards that appear without a grant make `wildCardsUsed` negative.
    const int wildCardsUsed = -change["wildCards"], cards = change["cards"] - wildCardsUsed;
    if (wildCardsUsed < 0 || cards > 0 || (cards < 0 && !maySpendCards && !albumRound.isOver()))
        diary.fail("cards were lost or doubled: " + listed(change));
    // The change was measured against aged goods, so negative seconds mean a time that has shrunk
    // faster than the clock ran.
    for (const auto& [name, count] : change) {
        if (name.ends_with("Seconds") && count < 0 && !granted.contains(name)) // A grant may be a second old by now.
            diary.fail("goods were lost before their time: " + listed(change));
    }
}

void Ledger::checkInUse(const Goods& before, Goods change)
{
    for (const auto& [booster, freed] :
        { std::pair("preHammer", "hammer"), { "preAddTime", "freeze" }, { "preDoubleStar", "" } }) {
        // `at` throws for a missing entry, so a frame must hold the mark of these boosters even
        // when it is 0.
        const bool wasInUse = before.at(booster + inUse);
        if (wasInUse && (change[booster + inUse] < 0 || change[booster] < 0 || change[freed] < 0))
            diary.fail(std::string("goods were taken for what ") + booster + " has made free: " + listed(change));
    }
}

void Ledger::checkRepeat(const Goods& change)
{
    // What is won, bought or exchanged for other goods may rightly come twice, so it also ends the
    // comparison with earlier payouts.
    const bool isEarned = isWindfall || change.contains("level") || change.contains("dollarsPaid");
    if (isEarned || std::ranges::any_of(change, [](const auto& entry) { return entry.second < 0; })) {
        lastPayout.clear();
        return forgetKill();
    }
    // Before the first button this text ends with " after ", so it can still be the beginning of a
    // recorded payout that names a button.
    const std::string payout = listed(change) + placements + " after " + lastButton;
    if (isSuspicious && payout == lastPayout)
        diary.fail("goods were doubled by a double tap: " + payout);
    // If no button has been pressed yet, the launch itself has paid, and only the goods and their placements are compared.
    if (lastButton.empty() ? payoutBeforeKill.starts_with(payout) : payoutBeforeKill == payout)
        diary.fail("goods were doubled by a kill: " + payout);
    lastPayout = payout;
    framesSincePayout = 0;
}

void Ledger::closeAtKill()
{
    diary.memory.goodsAtEnd.assign(lastFrames.begin(), lastFrames.end());
    // A recorded payout also makes the next launch follow at once and press the last buttons
    // again.
    diary.memory.lastPayout = framesSincePayout < framesOfOneClaim ? lastPayout : "";
}

void Ledger::closeSaved()
{
    // Read anew, since the goods may have changed after the last frame, for example on the way to
    // the background.
    diary.memory.goodsAtEnd = { withRunOutTimes(goodsNow(), agedUntilNow(lastFrames.front())) };
    diary.memory.lastPayout.clear();
}

}
