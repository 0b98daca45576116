/*
 * Turns game events, counters and item changes into calls on the analytics and statistics
 * services, and adds entries to the debug log. The members do nothing while ads are disabled, and
 * analytics events also need `analyticsOn`. Counters live in the tool's stored data, and the
 * services receive their new totals. reportItemChange() is the way in for code that knows an asset
 * but neither its event item nor the level.
 */
#include "src/debug/lib_debug.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/marbo_proj/features/features.h"

using std::to_string;
using zaroz::LibDebug;

namespace z5 {

namespace {

// Item changes are reported below this id: 499 is sent, 500 is not, and negative ids pass.
// Purchases are not held to this limit.
constexpr int firstUnreportedPlacement = 500;

void logCounter(int index, int value)
{
    LibDebug::getInstance()->visualLog("GT事件", "CustomInt", { { "key", to_string(index) }, { "value", to_string(value) } });
}

// The services know items by number, not by enum. Should an item occur twice, its last count
// stands, not the sum.
IStatisticsService::Items numbered(const z5TarvikTool::EventItems& items)
{
    IStatisticsService::Items counts;
    for (const auto& [item, count] : items)
        counts[static_cast<int>(item)] = count;
    return counts;
}

void logLinkedItems(const char* platform, const char* event, const z5TarvikTool::EventItems& items)
{
    for (const auto& [item, count] : numbered(items))
        LibDebug::getInstance()->visualLog(platform, event, { { "物品ID", to_string(item) }, { "物品数量", to_string(count) } });
}

// Returns the event's name in the debug log, or null for an unknown type. A property that is missing is added as null.
const char* sendGameEvent(z5GameGAGameType type, json11::Json::object& properties)
{
    // json11 does not throw on a missing or wrongly typed value. It reads as 0 here and as an
    // empty text below, so a number sent as text arrives as 0.
    const auto number = [&](const char* key) { return properties[key].int_value(); };
    const auto text = [&](const char* key) { return properties[key].string_value(); };
    IAnalyticsService& analytics = feature<IAnalyticsService>();
    switch (type) {
    case z5GameGAGameType::videoReward:
        analytics.onRVReward(number("level"), number("pirce"), text("iappid"));
        return "获得视频奖励";
    case z5GameGAGameType::purchase:
        analytics.onIAP(number("level"), text("iappid"), static_cast<float>(properties["priceUSD"].number_value()));
        return "内购完成";
    case z5GameGAGameType::roomTask:
        analytics.onRoomTaskEnd(text("taskId"), number("level"), number("room_id"), number("day_id"), number("have_star"));
        return "家装任务完成";
    case z5GameGAGameType::skin:
        analytics.onGotSkin(number("level"), number("coins"), number("price"), number("item"));
        return "获得皮肤";
    case z5GameGAGameType::relive:
        analytics.onRelive(number("level_id"), number("by_type"), number("relive_type"));
        return "复活";
    }
    // Reached by a value outside the enum's cases. No service has been called then, and
    // onANAEventPush() writes no log entry.
    return nullptr;
}

}

int z5TarvikTool::getCustomInt(int index)
{
    if (!params.adsEnabled)
        return 0;
    logCounter(index, data.getCustomInt(index));
    return data.getCustomInt(index);
}

void z5TarvikTool::setCustomInt(int index, int value)
{
    if (!params.adsEnabled)
        return;
    // Stored first, so the counter is kept before the service hears of it.
    data.setCustomInt(index, value);
    feature<IStatisticsService>().customInt(index, value);
    logCounter(index, value);
}

// Reads the stored value directly, since getCustomInt() would log the read as well. What is
// reported is the new total: a counter at 3 with a delta of 2 is sent as 5. While ads are
// disabled, setCustomInt() drops the change.
void z5TarvikTool::addCustomInt(int index, int delta) { setCustomInt(index, data.getCustomInt(index) + delta); }

// The properties are a copy of the caller's, because sendGameEvent() may add nulls to them. They
// are dumped afterwards, so the log also shows which ones were missing.
void z5TarvikTool::onANAEventPush(z5GameGAGameType type, json11::Json::object properties)
{
    if (!params.adsEnabled || !params.analyticsOn)
        return;
    if (const char* event = sendGameEvent(type, properties))
        LibDebug::getInstance()->visualLog("VOv算法事件", event, json11::Json(properties).dump());
}

void z5TarvikTool::sendGameCoinInfo(int coins)
{
    if (!params.adsEnabled)
        return;
    feature<IStatisticsService>().userAlterGem(coins);
    LibDebug::getInstance()->visualLog("GT金币", "发送金币变动", to_string(coins));
}

void z5TarvikTool::sendPropItemInfo(
    z5GameEventPlacement placement, z5GameEventItem item, int count, int level, const EventItems& linked)
{
    const int placementId = static_cast<int>(placement), itemId = static_cast<int>(item);
    if (!params.adsEnabled || placementId >= firstUnreportedPlacement)
        return;
    feature<IStatisticsService>().updatePropNum(placementId, itemId, count, level, numbered(linked));
    LibDebug::getInstance()->visualLog("GT非内购", "物品变动事件",
        { { "版位ID", to_string(placementId) }, { "物品ID", to_string(itemId) }, { "物品数量", to_string(count) },
            { "关卡ID", to_string(level) } });
    // The linked items get an entry each, after that of the main item, and none if the list is
    // empty.
    logLinkedItems("GT非内购", "物品变动联动事件", linked);
}

void z5TarvikTool::sendPurchaseInfo(
    z5GameEventPlacement placement, int serial, float dollars, int level, const EventItems& linked)
{
    if (!params.adsEnabled)
        return;
    const int placementId = static_cast<int>(placement);
    feature<IStatisticsService>().purchase(placementId, serial, dollars, level, numbered(linked));
    LibDebug::getInstance()->visualLog("GT内购", "物品变动事件",
        { { "版位ID", to_string(placementId) }, { "序号", to_string(serial) }, { "价格($)", to_string(dollars) },
            { "关卡ID", to_string(level) } });
    logLinkedItems("GT内购", "物品变动事件", linked);
}

void reportItemChange(z5GameEventPlacement placement, z5GameAssetType asset, int count, const z5TarvikTool::EventItems& linked)
{
    // Other placements still have to pass the ads switch and the id limit in sendPropItemInfo().
    if (placement != z5GameEventPlacement::unreported)
        z5TarvikTool::getInstance()->sendPropItemInfo(
            placement, getEventIDByAssetType(asset), count, feature<IGamePlayFeature>().getMaxLevelID(), linked);
}

}
