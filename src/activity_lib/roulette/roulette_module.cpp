/*
 * Reads the eight slots from the configuration and keeps the saved counters that decide a spin.
 * The order of calls is isReady, getReward, playOnceRoulette: the first begins a new day if
 * needed, the second draws and saves a slot, the third counts it. The drawn slot stays the result
 * until the next draw. getReward doesn't look at the daily limit, so its caller has to ask
 * isReady.
 */
#include "src/activity_lib/roulette/roulette_module.h"

#include "src/activity_lib/framework/activity_utils.h"
#include "src/kiv_core/base_conf.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/picks.h"
#include "src/kiv_core/text.h"

#include <algorithm>

namespace {

constexpr int jackPotSlot = 0, slotOfFirstSpin = 5;

std::string propOfSlotType(const std::string& type)
{
    constexpr std::pair<const char*, const char*> boosters[] { { "stop_watch", "时间冻结" }, { "refresh", "刷新" },
        { "magic_wand", "魔棒" }, { "hammer", "锤子" } };
    for (const auto& [name, prop] : boosters) {
        if (type == name)
            return prop;
    }
    // A type that isn't in the table pays coins.
    return "coin";
}

}

std::optional<RouletteConf> RouletteConf::load(const std::string& path)
{
    const kivutils::BaseConf document(path);
    RouletteConf conf;
    conf.maxTimesToJackPot = kivcore::leadingInt(document.getConf("Roulette", "MaxTimes"));
    for (int i = 0; i < slotCount; i++) {
        const auto text = [&](const char* field) { return document.getConf("Roulette", fmt::format("Reward:{}:{}", i, field)); };
        const auto number = [&](const char* field) { return std::max(0, kivcore::leadingInt(text(field))); };
        // One slot without a type rejects the whole configuration.
        if (text("type").empty()) {
            kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} is missing or damaged", path);
            return {};
        }
        conf.slots[i] = {
            .probability = number("probability"),
            .prop = propOfSlotType(text("type")),
            .count = number("count"),
            .timeline = text("timeline"),
            .isJackPot = text("isJackPot") == "是",
            .partnerCounts = { number("coin_ruzi"), number("coin_magic"), number("coin_temple") },
        };
    }
    return conf;
}

bool RouletteModule::isReady()
{
    // Until this has run on a new day, getTodayOpenTimes still gives the count of the earlier one.
    if (const int today = actlib::calendar::dayOfYear(actlib::ActivityUtils::getUTC()); today != lastDayOfYear) {
        lastDayOfYear.set(today);
        spinsToday.reset();
    }
    return spinsToday < spinsPerDay;
}

int RouletteModule::getReward()
{
    std::vector<int> weights;
    for (const RouletteConf::Slot& slot : conf.slots)
        weights.push_back(slot.probability);
    if (isFirstTime)
        resultSlot.set(slotOfFirstSpin);
    else if (spinsSinceJackPot == conf.maxTimesToJackPot - 1)
        resultSlot.set(jackPotSlot);
    else
        resultSlot.set(static_cast<int>(kivutils::randomIndexByRatio(weights)));
    return resultSlot;
}

void RouletteModule::playOnceRoulette()
{
    isFirstTime.set(false);
    // The slot's index decides here, not its isJackPot flag. A second call for the same draw would
    // count another spin.
    spinsSinceJackPot.set(getResultRewardIndex() == jackPotSlot ? 0 : spinsSinceJackPot + 1);
    spinsToday.add(1);
}
