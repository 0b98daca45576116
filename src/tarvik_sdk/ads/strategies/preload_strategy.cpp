/*
 * Builds the strategy that the configuration names and supplies the report fields that finished
 * rounds have in common. create looks the name up in a table of factory functions, each of which
 * needs only the pool.
 */
#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"

#include "platform/base/clock.h"
#include "src/tarvik_sdk/ads/strategies/combination_strategy.h"
#include "src/tarvik_sdk/ads/strategies/dynamic_strategy.h"
#include "src/tarvik_sdk/ads/strategies/grouping_strategy.h"
#include "src/tarvik_sdk/ads/strategies/walking_strategies.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"

namespace ad {

namespace {

template <typename Strategy> std::shared_ptr<PreloadStrategy> makeStrategy(const PoolDescription& pool)
{
    return std::make_shared<Strategy>(pool);
}

// A strategy needs an entry here to be reachable by name, and a constructor that can take the pool
// alone. PreloadStrategyReduce has no entry, as it also needs a step and a start layer.
constexpr std::pair<std::string_view, std::shared_ptr<PreloadStrategy> (*)(const PoolDescription&)> strategiesByName[] = {
    { "Static", makeStrategy<PreloadStrategyStatic> },
    { "Dynamic", makeStrategy<PreloadStrategyDynamic> },
    { "Binary", makeStrategy<PreloadStrategyBinary> },
    { "Grouping", makeStrategy<PreloadStrategyGroupping> },
    { "Combination", makeStrategy<PreloadStrategyCombination> },
};

}

std::shared_ptr<PreloadStrategy> PreloadStrategy::create(const std::string& name, const PoolDescription& pool)
{
    for (const auto& [known, make] : strategiesByName) {
        if (name == known)
            return make(pool);
    }
    // An empty name gets the static strategy silently; an unknown one fails the assertion.
    SDK_ASSERT(name.empty(), "无法识别的预加载策略:" + name);
    return makeStrategy<PreloadStrategyStatic>(pool);
}

AdReports::Texts PreloadStrategy::roundProperties(int64_t startTime) const
{
    // startTime has to come from this same clock, or the duration means nothing.
    const int64_t endTime = os::clock::milliseconds();
    return {
        { "show_count", std::to_string(worth().queryAdShowCount(pool.showType)) },
        { "country", worth().country() },
        { "platform", pool.name },
        { "ad_show_type", kAdShowTypeStringMap.at(pool.showType) },
        { "strategy_start_time", std::to_string(startTime) },
        { "strategy_end_time", std::to_string(endTime) },
        { "strategy_duration_ms", std::to_string(endTime - startTime) },
    };
}

}
