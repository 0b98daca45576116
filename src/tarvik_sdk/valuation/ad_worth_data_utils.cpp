/*
 * Keeps the running totals of displays and of their worth, in all and for each ad unit, in memory
 * and in the user defaults. The constructor loads the four figures; each display then goes through
 * one method, which raises them, stores them at once and passes the price on to the counters of
 * the value events.
 */
#include "src/tarvik_sdk/valuation/ad_worth_data_utils.h"

#include "platform/base/singleton.h"
#include "platform/store/batch.h"
#include "src/tarvik_sdk/conversion/unity_event_manager.h"
#include "src/tarvik_sdk/value_events/event_data.h"

namespace ad {

namespace {

constexpr char totalWorthKey[] = "adwdu_213_total";
constexpr char worthByUnitKey[] = "adwdu_213_adType";
constexpr char totalDisplaysKey[] = "adwdu_213_total_adShow";
constexpr char displaysByUnitKey[] = "adwdu_213_adType_adShow";

}

AdWorthDataUtils* AdWorthDataUtils::getInstance() { return os::singleton<AdWorthDataUtils>(); }

AdWorthDataUtils::AdWorthDataUtils()
    : totalWorth(userDefaults().getFloatForKey(totalWorthKey))
    , worthByUnit(loadTable(worthByUnitKey))
    , totalDisplays(userDefaults().getIntegerForKey(totalDisplaysKey))
    , displaysByUnit(loadTable<int>(displaysByUnitKey))
{
}

void AdWorthDataUtils::addUserTotalAdWorthForAdType(const std::string& adKey, float price)
{
    // The batch is opened first and lives until the method returns, so that the writes below fall
    // inside it.
    const kv::Batch allOrNothing;
    worthByUnit[adKey] += price;
    saveTable(worthByUnitKey, worthByUnit);
    userDefaults().setFloatForKey(totalWorthKey, totalWorth += price);
    UnityEventManager::GetUnityEventManager()->UnityPurchaseEventCountEcpm(price);

    ++displaysByUnit[adKey];
    saveTable(displaysByUnitKey, displaysByUnit);
    userDefaults().setIntegerForKey(totalDisplaysKey, ++totalDisplays);

    event::data().addUserOldTotalAdWorthNum(price);
    event::data().countAdshowNumForEvent();
}

}
