/*
 * Searches a pool for a layer that loads by running configured sub-strategies one after another. A
 * round reads its entries, creates a step for the first, and takes `layer` from that step as the
 * next one to try. Each result goes to the step, which names another layer or none; in the latter
 * case the next entry takes over. Layers found by a reduce step are kept, because later entries
 * can use them as bounds. The round's attempts and outcome are reported at the end.
 */
#include "src/tarvik_sdk/ads/strategies/combination_strategy.h"

#include "platform/base/clock.h"
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/ads/strategies/walking_strategies.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace ad {

namespace {

constexpr int layerOfUnknownStart = 10, layerOfUnknownBound = 50;
constexpr int beyondAnyPool = 1'000'000;

// With layer 7, "multiply" by 0.5 gives 3.5, rounded up to 4, and "add" of -10 gives -3, which
// becomes 0. An unknown operation leaves the layer as it is. The upper limit is applied before the
// cast, since a float too large for an int must not be converted.
int _applyLayerAdjustment(int layer, const LayerAdjustment& adjustment)
{
    auto adjusted = static_cast<float>(layer);
    if (adjustment.operation == "add")
        adjusted += adjustment.value;
    else if (adjustment.operation == "fixed")
        adjusted = adjustment.value;
    else if (adjustment.operation == "multiply")
        adjusted = std::ceil(adjustment.value * adjusted);
    return adjusted > 0 ? static_cast<int>(std::min<float>(adjusted, beyondAnyPool)) : 0;
}

const char* ruleNamespace(AdShowType showType)
{
    if (showType == AdShowType::Banner)
        return "combination_strategy_banner";
    return showType == AdShowType::Video ? "combination_strategy_video" : "combination_strategy_interstitial";
}

}

PreloadStrategyCombination::PreloadStrategyCombination(const PoolDescription& pool) : PreloadStrategy(pool)
{
    // Keeps the order of the pool's keys, so an index into `prices` is a layer number.
    for (const std::string& key : pool.adKeys)
        prices.push_back(worth().getEcpmForAdKey(key));
}

void PreloadStrategyCombination::start(float)
{
    startTime = os::clock::milliseconds();
    triedPositions.clear();
    results.clear();
    nextEntry = 0;
    reduceSuccessLayer = reduceFailedLayer = -1;
    layer.reset();
    rules().updateGroup();
    entries = rules().getCombinationStrategyConfig(pool.showType, ruleNamespace(pool.showType));
    // Without entries `layer` stays empty, and the round ends with no report.
    if (!entries.empty())
        startNextStep(false);
}

void PreloadStrategyCombination::startNextStep(bool lastSucceeded)
{
    if (nextEntry == entries.size())
        return finish(lastSucceeded);
    const SubStrategyConfig& entry = entries[nextEntry++];
    // An unknown type stops the round: `layer` is empty at this point, and the later entries are
    // not reached.
    if (entry.type != "reduce" && entry.type != "binary")
        return SDK_ASSERT(false, fmt::format("未知的策略类型: {}", entry.type));
    step = createStep(entry);
    if (step) {
        step->start(0);
        layer = step->getCurrentLayer();
    }
    if (!layer) // A step with nothing to try counts as done.
        startNextStep(true);
}

std::unique_ptr<PreloadStrategy> PreloadStrategyCombination::createStep(const SubStrategyConfig& entry) const
{
    if (entry.type == "reduce") {
        const int startLayer = _applyLayerAdjustment(_calculateStartLayer(entry.startLayer), entry.layerAdjustment);
        return std::make_unique<PreloadStrategyReduce>(pool, entry.stepReduce, startLayer);
    }
    const int bottom = _calculateLayerValue(entry.bottom), top = _calculateLayerValue(entry.top);
    // The search leaves out its two ends, which earlier steps have tried. The first step has to include them.
    const int margin = &entry == &entries.front() ? 1 : 0;
    // Bounds 2 and 6 search 3 to 5 in a later step; in the first step they are widened to 1 and 7,
    // so 2 and 6 are tried too. Bounds that meet or cross give no step.
    return bottom < top ? std::make_unique<PreloadStrategyBinary>(pool, bottom - margin, top + margin) : nullptr;
}

void PreloadStrategyCombination::takeResult(bool success)
{
    // Needs a `layer`, so a result may come in only while one is being tried. It is noted before
    // the step moves on, and counted from 1: layer 0 is reported as 1.
    triedPositions.push_back(*layer + 1);
    results.push_back(success);
    success ? step->onAdPreloadSuccess() : step->onAdPreloadFailed();
    layer = step->getCurrentLayer();
    if (layer)
        return;
    // Copied out now, because the next entry replaces `step` and may ask for these layers as its
    // bounds.
    if (const auto* reduce = dynamic_cast<PreloadStrategyReduce*>(step.get())) {
        reduceSuccessLayer = reduce->getSuccessLayer();
        reduceFailedLayer = reduce->getLastFailedLayer();
        // No layer loaded at all, so the remaining entries are skipped and the round has failed.
        if (reduceSuccessLayer < 0)
            return finish(false);
    }
    startNextStep(success);
}

void PreloadStrategyCombination::finish(bool success)
{
    AdReports::Texts texts = roundProperties(startTime);
    texts.insert({
        { "involved_layers", fmt::to_string(fmt::join(triedPositions, ",")) },
        { "involved_layer_status", fmt::to_string(fmt::join(results, ",")) },
        { "today_top_three_max_ecpm", std::to_string(worth().getMaxPriceOfTodayBeginAdShow(pool.showType, 3)) },
        { "history_top_max_ecpm", std::to_string(worth().getMaxPriceOfBeginAdShow(pool.showType, 3)) },
        { "final_request_result", success ? "success" : "failed" },
        { "strategy_type", "combination" },
    });
    reports().customTextEvent("Ad_Request_Analytics_Combination", texts);
}

int PreloadStrategyCombination::_findLayerByEcpm(float price) const
{
    const auto found = std::ranges::find_if(prices, [price](float layerPrice) { return layerPrice >= price; });
    // For prices 1, 2.5 and 4, a price of 2 gives layer 1. A price of 5 is found nowhere and gives
    // the last layer, 2. An empty pool gives 0.
    return std::max(std::min(static_cast<int>(found - prices.begin()), pool.size() - 1), 0);
}

int PreloadStrategyCombination::_calculateStartLayer(const std::string& keyword) const
{
    if (keyword == "history_first_three_max_ecpm")
        return _findLayerByEcpm(worth().getMaxPriceOfBeginAdShow(pool.showType, 3));
    if (keyword == "today_first_three_max_ecpm")
        return _findLayerByEcpm(worth().getMaxPriceOfTodayBeginAdShow(pool.showType, 3));
    if (keyword == "country_start_price")
        return _findLayerByEcpm(rules().getCountryRealP75Ecpm(worth().country(), pool.showType));
    return layerOfUnknownStart;
}

int PreloadStrategyCombination::_calculateLayerValue(const std::string& keyword) const
{
    // The value is at least 1, also when no reduce step has succeeded and the field is still -1.
    if (keyword == "reduce_success_layer")
        return std::max(reduceSuccessLayer, 1);
    // If nothing has failed yet, the pool's last layer is the bound.
    if (keyword == "last_fail_reduce_layer")
        return reduceFailedLayer < 0 ? pool.size() - 1 : reduceFailedLayer;
    if (keyword == "last_success_max_layer") {
        const float lastLoaded = TarvikUserData::getLastAdPreloadSuccessEcpm(static_cast<int>(pool.showType));
        return std::max(
            _findLayerByEcpm(std::max(worth().getMaxPriceOfAdShow(pool.showType, 1), lastLoaded)), reduceSuccessLayer);
    }
    const bool isNumber = !keyword.empty() && keyword.find_first_not_of("0123456789") == std::string::npos;
    // "12" gives 12, while "-3", an unknown word or a number from 1,000,000 up gives 50.
    return isNumber && kivcore::leadingInt(keyword) < beyondAnyPool ? kivcore::leadingInt(keyword) : layerOfUnknownBound;
}

}
