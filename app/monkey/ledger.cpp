#include "app/monkey/ledger.h"

#include "platform/base/json.h"
#include "platform/engine/file/user_defaults.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/services/data_center.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace monkey {

namespace {

using Asset = z5::z5GameAssetType;

constexpr size_t framesUntilSaved = 4; // Some documents are saved by a timer, in the frame after their change.
constexpr int framesOfOneClaim = 300;

const std::map<Asset, const char*> boosterNames { { Asset::hammer, "hammer" }, { Asset::magicWand, "wand" },
    { Asset::timeFreeze, "freeze" }, { Asset::refresh, "refresh" }, { Asset::preHammer, "preHammer" },
    { Asset::preAddTime, "preAddTime" }, { Asset::preDoubleStar, "preDoubleStar" } };

int waitingPacks()
{
    std::istringstream queue(vestra::UserDefaults::getInstance()->getStringForKey("stash_draw_card_queue"));
    int packs = 0;
    for (std::string entry; std::getline(queue, entry, ';');)
        packs += std::atoi(entry.c_str());
    return packs;
}

Goods goodsNow()
{
    auto& game = z5::feature<z5::IGamePlayFeature>();
    const z5::z5DataCenter& center = *z5::z5DataCenter::getInstance();
    Goods goods { { "coins", center.getCoin() }, { "level", game.getMaxLevelID() }, { "packs", waitingPacks() },
        { "dollarsPaid", static_cast<int>(std::lround(center.getTotalPay())) } };
    for (const auto& [asset, name] : boosterNames)
        goods[name] = game.getPropCount(asset);
    return goods;
}

// Null for the assets whose count is not followed one by one.
const char* nameOf(Asset asset)
{
    return asset == Asset::coin ? "coins" : boosterNames.contains(asset) ? boosterNames.at(asset) : nullptr;
}

Goods difference(Goods goods, const Goods& taken)
{
    for (const auto& [name, count] : taken)
        goods[name] -= count;
    std::erase_if(goods, [](const auto& entry) { return entry.second == 0; });
    return goods;
}

Goods coinsAndBoosters(Goods goods)
{
    for (const char* other : { "level", "packs", "dollarsPaid" })
        goods.erase(other);
    return goods;
}

std::string listed(const Goods& goods) { return json11::Json(goods).dump(); }

}

// The listener that was connected last is called first, so these two enclose the game's own.
Ledger::Ledger(Diary& diary) : diary(diary)
{
    grantEnds = z5::EventBus::getInstance()->connect<Reward>([this](const Reward& reward) { afterGrant(reward); });
}

void Ledger::open()
{
    grantBegins = z5::EventBus::getInstance()->connect<Reward>([this](const Reward& reward) { beforeGrant(reward); });
    z5::FeatureLocator::getInstance()->addFeature<z5::IBillingService>(this);

    const Goods goods = goodsNow();
    const std::vector<Goods>& allowed = diary.memory.goodsAtEnd;
    lastFrames = { goods };
    diary.note("owns " + listed(goods));
    if (allowed.empty())
        return;
    if (!std::ranges::count(allowed, goods))
        diary.fail("goods were lost or doubled since the last launch: " + listed(difference(goods, allowed.front())));
    if (goods == allowed.front()) // Otherwise the last payout may have been undone, and is then due again.
        payoutBeforeKill = diary.memory.lastPayout;
}

// --- Grants and purchases ---------------------------------------------------------------------------------------------

void Ledger::beforeGrant(const Reward& reward)
{
    notGrantedBefore.push_back(difference(coinsAndBoosters(goodsNow()), granted));
    if (const char* name = nameOf(reward.asset))
        granted[name] += reward.count;
    placements += " " + std::to_string(static_cast<int>(reward.placement));
}

void Ledger::afterGrant(const Reward& reward)
{
    if (notGrantedBefore.empty())
        return; // The ledger is not open yet.
    const Goods surplus = difference(difference(coinsAndBoosters(goodsNow()), granted), notGrantedBefore.back());
    notGrantedBefore.pop_back();
    if (!surplus.empty())
        diary.fail("goods were lost or doubled in a grant of asset " + std::to_string(static_cast<int>(reward.asset)) + ": "
            + listed(surplus));
}

void Ledger::purchase(const std::string& productId, std::function<void(bool)> done)
{
    diary.note((declinesPurchases ? "  declines " : "  buys ") + productId);
    const z5::iapProductConfig::ProductInfo product = z5::z5PurchaseTool::getInstance()->getProduct(productId);
    Goods promised;
    for (const auto& item : product.items) {
        if (const char* name = nameOf(z5::z5PurchaseTool::getPropTypeFromStr(item.name)); name && !declinesPurchases)
            promised[name] += item.count;
    }
    const Goods before = goodsNow();
    done(!declinesPurchases);
    const Goods surplus = difference(coinsAndBoosters(difference(goodsNow(), before)), promised);
    if (!surplus.empty() && (declinesPurchases || !product.items.empty())) // Offers without items choose their goods themselves.
        diary.fail("goods were lost or doubled in the purchase of " + productId + ": " + listed(surplus));
}

// --- Frames -----------------------------------------------------------------------------------------------------------

bool Ledger::endFrame()
{
    lastFrames.push_front(goodsNow());
    const Goods change = difference(lastFrames[0], lastFrames[1]);
    lastFrames.resize(std::min(lastFrames.size(), framesUntilSaved));
    ++framesSincePayout;
    if (!change.empty()) {
        diary.note("  gets " + listed(change) + placements);
        checkRepeat(change);
    }
    placements.clear();
    return !change.empty();
}

void Ledger::checkRepeat(const Goods& change)
{
    const bool isEarned = change.contains("level") || change.contains("dollarsPaid");
    if (isEarned || std::ranges::any_of(change, [](const auto& entry) { return entry.second < 0; })) {
        lastPayout.clear();
        return forgetKill();
    }
    const std::string payout = listed(change) + placements + " after " + lastButton;
    if (isSuspicious && payout == lastPayout)
        diary.fail("goods were doubled by a double tap: " + payout);
    if (lastButton.empty() ? payoutBeforeKill.starts_with(payout) : payoutBeforeKill == payout) // The launch may pay it, too.
        diary.fail("goods were doubled by a kill: " + payout);
    lastPayout = payout;
    framesSincePayout = 0;
}

void Ledger::closeAtKill()
{
    diary.memory.goodsAtEnd.assign(lastFrames.begin(), lastFrames.end());
    diary.memory.lastPayout = framesSincePayout < framesOfOneClaim ? lastPayout : "";
}

void Ledger::closeSaved()
{
    diary.memory.goodsAtEnd = { goodsNow() };
    diary.memory.lastPayout.clear();
}

}
