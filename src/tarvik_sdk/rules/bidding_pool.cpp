/*
 * Sorts the bidding units of each ad type by price and lets the levels of a rule choose among
 * them. The pool is read once from the configuration. An action refers to it, works out each
 * level's price in update() and stores the unit that belongs to it. Bans and bound prices are then
 * answered from these stored choices, so they change with the next update().
 */
#include "src/tarvik_sdk/rules/bidding_pool.h"

#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/config_file.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"

#include <algorithm>

namespace ad {

namespace {

using json11::Json;

// Hands the tested condition back, so that a caller can complain and choose its way on in one
// expression.
bool expectOfPool(bool isRight, const char* complaint = "字段错误")
{
    if (!isRight)
        SDK_ASSERT(false, std::string("【ADRule】配置文件bidding_pool") + complaint);
    return isRight;
}

}

AdBiddingPool::AdBiddingPool(const Json::array& entries)
{
    for (const Json& entry : entries) {
        const auto adType = kStringAdTypeMap.find(entry["adType"].string_value());
        if (!expectOfPool(adType != kStringAdTypeMap.end(), "字段错误, adType字段错误"))
            continue;
        expectOfPool(entry["pool"].is_object(), "字段错误, pool字段错误");
        for (const auto& [adId, price] : entry["pool"].object_items()) {
            expectOfPool(price.is_number());
            // The price is the key, so of two units with the same price in one ad type only the
            // one read last remains.
            units[adType->second][static_cast<float>(price.number_value())] = adId;
        }
    }
}

std::string AdBiddingPool::getAdId(AdType adType, float price) const
{
    const auto byPrice = units.find(adType);
    // The order of the tests matters, as the second one dereferences what the first has found. An
    // ad type enters the map only together with a unit, so begin() is valid. With units at 1, 2.5
    // and 4, a price of 3 gives the one at 2.5, while 0.5 is complained about and gives "".
    if (!expectOfPool(byPrice != units.end(), "字段需要有对应的广告类型")
        || !expectOfPool(byPrice->second.begin()->first <= price))
        return {};
    return tarvik::stepAt(byPrice->second, price, {});
}

std::string AdBiddingPool::getAdIdByLevel(AdType adType, int index) const
{
    const auto byPrice = units.find(adType);
    if (byPrice == units.end() || index < 0 || index >= std::ssize(byPrice->second))
        return {};
    return std::next(byPrice->second.begin(), index)->second;
}

AdBiddingPoolAction::AdBiddingPoolAction(const Json& levelsByAdType, const AdBiddingPool& pool) : pool(pool)
{
    for (const auto& [name, list] : levelsByAdType.object_items()) {
        expectOfPool(list.is_array());
        const auto adType = kStringAdTypeMap.find(name);
        if (!expectOfPool(adType != kStringAdTypeMap.end(), "没有对应的广告类型"))
            continue;
        // An ad type with an empty list gets no entry in the levels, and so none of its units are
        // banned.
        for (const Json& settings : list.array_items())
            levels[adType->second].push_back(readLevel(settings));
    }
    update();
}

AdBiddingPoolAction::AdBiddingPoolLevel AdBiddingPoolAction::readLevel(const Json& settings)
{
    expectOfPool(settings["level"].is_number());
    // A level without a "bound" object keeps this method and asks for a price of 0.
    AdBiddingPoolLevel level { .number = settings["level"].int_value(), .method = [] { return 0.F; } };
    if (const Json& bound = settings["bound"]; bound.is_object())
        level.method = generateBoundPriceMethod(bound["type"].string_value(), bound);

    const std::string& kind = settings["adid_type"].string_value();
    level.takesUnitFromPool = kind == "biddingpool";
    if (!level.takesUnitFromPool && expectOfPool(kind == "fixed" && settings["adid"].is_string()))
        level.adId = settings["adid"].string_value();
    return level;
}

void AdBiddingPoolAction::update()
{
    for (auto& [adType, list] : levels) {
        for (AdBiddingPoolLevel& level : list) {
            level.price = level.method();
            // A fixed unit stays as it was read, and only its price is renewed.
            if (level.takesUnitFromPool)
                level.adId = pool.getAdId(adType, level.price);
        }
    }
}

bool AdBiddingPoolAction::isBanAdId(AdType adType, const std::string& adId) const
{
    // Ad types that the action does not list stay free. In a listed one, every unit that no level
    // has selected is banned: if the only level chose b out of a, b and c, then a and c are
    // banned.
    return levels.contains(adType) && !levelThatSelected(adType, adId);
}

float AdBiddingPoolAction::getBoundPrice(AdType adType, const std::string& adId) const
{
    const AdBiddingPoolLevel* level = levelThatSelected(adType, adId);
    if (!level)
        return 0;
    if (level->number != 2 && level->number != 3)
        return level->price;
    // In every ad type, levels 2 and 3 ask at least the default price of the second and the third unit of one reference type.
    const std::string reference = pool.getAdIdByLevel(AdType_Interstitial_Facebook_Bid, level->number - 1);
    // The level number is one above the index, so level 2 looks at index 1. If its own price is
    // 1.0 and the reference's default is 1.8, the result is 1.8.
    return std::max(level->price, AdWorthUtils::getInstance()->getBidderDefaultEcpm(reference));
}

// Of several levels that have selected the same unit, the last one counts.
const AdBiddingPoolAction::AdBiddingPoolLevel* AdBiddingPoolAction::levelThatSelected(
    AdType adType, const std::string& adId) const
{
    const auto list = levels.find(adType);
    if (list == levels.end())
        return nullptr;
    // The search runs backwards to find the last match. The pointer stays valid because the lists
    // are filled only in the constructor, and update() changes their elements in place.
    const auto level = std::ranges::find(list->second.rbegin(), list->second.rend(), adId, &AdBiddingPoolLevel::adId);
    return level == list->second.rend() ? nullptr : &*level;
}

}
