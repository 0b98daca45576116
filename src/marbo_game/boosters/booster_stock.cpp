/*
 * Holds a count, a period end, a free mark and a level for each booster, and converts them to and
 * from one JSON record. Setters change the entry in memory and then call the save callback, except
 * setShowFreeFinish(), which leaves the saving to a later change. Periods are kept as absolute end
 * times, so the time left is worked out from the clock at each query and nothing has to count
 * down.
 */
#include "src/marbo_game/boosters/booster_stock.h"

#include "platform/base/clock.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>
#include <climits>

using json11::Json;

namespace z5 {
namespace {

constexpr char giftReportedKey[] = "isSendEventGift";
constexpr double latestPeriodEnd = 1e15; // whatever a damaged record says, sums with it cannot overflow

// For example, preHammer gives preHammerLevel.
std::string levelKeyOf(const Booster& booster) { return std::string(booster.countKey) + "Level"; }

int asCount(int64_t value) { return static_cast<int>(std::clamp<int64_t>(value, 0, INT_MAX)); }

}

void z5_data_props::setCount(ItemType type, int count)
{
    entry(type).count = std::max(count, 0);
    save();
}

void z5_data_props::addCount(ItemType type, int count)
{
    int& held = entry(type).count;
    // A negative count can come from a loaded record. Raised to 0 first, a stock of -3 plus 1
    // gives 1; otherwise the gain would be lost. The sum is made in 64 bits and then clamped, so 2
    // minus 5 gives 0.
    held = std::max(held, 0);
    if (count >= 0 || !isInfinity(type))
        setCount(type, asCount(int64_t { held } + count));
}

// With an end at 1000 and a clock at 970 this is 30; from 1000 on it is 0 and the period counts as
// over.
int z5_data_props::getTime(ItemType type) const { return asCount(entry(type).periodEnd - os::clock::wholeSeconds()); }

void z5_data_props::setTime(ItemType type, int seconds) { setSecondsLeft(type, seconds); }

// Time is added to what is left: 30 seconds plus 60 end 90 seconds from now. A period that is over
// adds nothing, so the new one starts now.
void z5_data_props::addTime(ItemType type, int seconds) { setSecondsLeft(type, int64_t { getTime(type) } + seconds); }

void z5_data_props::setSecondsLeft(ItemType type, int64_t seconds)
{
    // The other boosters have no key to store a period under, so the call is ignored.
    if (!boosterOf(type).isPreLevel())
        return;
    entry(type).periodEnd = os::clock::wholeSeconds() + seconds;
    save();
}

void z5_data_props::takeAlong(ItemType type, int level)
{
    entry(type).level = level;
    save();
}

void z5_data_props::setShowFreeFinish(ItemType type)
{
    // During a period nothing is taken from the stock, so the free mark stays.
    if (!isInfinity(type))
        entry(type).isFree = false;
}

void z5_data_props::setSendGiftPropEventTrue()
{
    isGiftReported = true;
    save();
}

std::string z5_data_props::dumpString() const
{
    Json::object record { { giftReportedKey, isGiftReported } };
    for (const Booster& booster : boosterTable) {
        const Entry& held = entry(booster.type);
        record[booster.countKey] = held.count;
        record[booster.freeKey] = held.isFree;
        // periodKey is null for the other boosters and must not be used as a key.
        if (booster.isPreLevel()) {
            record[booster.periodKey] = held.periodEnd;
            record[levelKeyOf(booster)] = held.level;
        }
    }
    return Json(record).dump();
}

void z5_data_props::initByString(const std::string& text)
{
    const Json record = kivcore::parseJson(text);
    isGiftReported = record[giftReportedKey].bool_value();
    for (const Booster& booster : boosterTable) {
        Entry& held = entry(booster.type);
        // A missing or non-numeric count keeps the value the entry already has, which is the
        // starting stock of 2 in a new object.
        if (record[booster.countKey].is_number())
            held.count = record[booster.countKey].int_value();
        if (booster.isPreLevel() && record[booster.periodKey].is_number())
            held.periodEnd = static_cast<int64_t>(std::clamp(record[booster.periodKey].number_value(), 0.0, latestPeriodEnd));
        // Only a stored false clears the mark. A missing key reads as null, which differs from
        // false, so the booster is shown as free.
        held.isFree = record[booster.freeKey] != Json(false);
        held.level = booster.isPreLevel() ? record[levelKeyOf(booster)].int_value() : 0;
    }
}

}
