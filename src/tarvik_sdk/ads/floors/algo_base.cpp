/*
 * Provides shared steps for choosing a ladder of price layers for one ad pool. prepareRound
 * refreshes the day, the session and the random seed; getPreloadFloors then runs searchLadder and
 * uses a fixed ladder if that throws, and reportRound sends the stored error. Other helpers build
 * features, price a ladder, pick the cheapest candidate and repair a result.
 */
#include "src/tarvik_sdk/ads/floors/algo_base.h"

#include "platform/base/clock.h"
#include "platform/base/random.h"
#include "src/tarvik_sdk/ads/floors/adsa_iterator.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/store/installation_age.h"

#include <algorithm>
#include <fmt/core.h>
#include <numeric>

namespace ad {

namespace {

const LadderAlgorithm::Ladder fallbackLadder = { 4, 6, 8, 10, 15, 21, 27 };

}

LadderAlgorithm::LadderAlgorithm(const PoolDescription& pool, std::string errorEvent)
    : pool(pool)
    , prices(floors().getPriceVector(pool.name))
    , errorEvent(std::move(errorEvent))
{
    SDK_ASSERT(prices.size() == pool.adKeys.size(), "config is wrong.");
}

void LadderAlgorithm::prepareRound()
{
    daysSinceFirstLaunch = tarvik::secondsSinceFirstLaunch() / os::clock::secondsPerDay;
    session = floors().getSessionNum();
    random.seed(os::randomEngine()());
}

LadderAlgorithm::Ladder LadderAlgorithm::getPreloadFloors(const PoolHistory& history)
{
    startPrice = history.startPrice;
    error.clear();
    try {
        return searchLadder(history);
    } catch (const std::exception& failure) {
        error = failure.what();
        return fallbackLadder;
    }
}

void LadderAlgorithm::reportRound()
{
    if (error.empty())
        return;
    reports().customTextEvent(errorEvent,
        {
            { "error", error },
            { "platform", pool.name },
            { "ad_showtype", std::to_string(static_cast<int>(pool.showType)) },
            { "country", worth().country() },
            { "input_price", fmt::format("{:g}", startPrice) },
            { "user_group", std::to_string(reports().getUserGroup()) },
        });
}

// A round starts in the middle and moves by two positions, up after a success and down after a failure. When the result
// changes, it goes back to the position that it has skipped.
int LadderAlgorithm::getNextIndexWithSuccess(int position, int count) const
{
    // With 7 positions the middle is 3: successes go 3, 5, 6 and then -1, as nothing higher is
    // left. Below the middle they go 1, 2 and then -1, without trying the middle again.
    const int middle = count / 2;
    if (position < middle)
        return position + 1 == middle ? -1 : position + 1;
    return position > middle && position == count - 1 ? -1 : std::min(position + 2, count - 1);
}

int LadderAlgorithm::getNextIndexWithFailure(int position, int count) const
{
    // With 7 positions failures go 3, 1, 0 and then stay at 0; above the middle they go 5, 4 and
    // then down to 0. This never gives -1.
    const int middle = count / 2;
    if (position <= middle)
        return std::max(position - 2, 0);
    return position == middle + 1 ? 0 : position - 1;
}

void LadderAlgorithm::_genValidResult(Ladder& layers, int low, int high)
{
    if (layers.empty()) {
        layers = fallbackLadder;
    } else if (high - low < std::ssize(layers)) {
        // A range of 2 to 5 leaves no choice for four layers, so the result is 2, 3, 4, 5.
        layers.resize(std::max(high - low + 1, 0));
        std::iota(layers.begin(), layers.end(), low);
    } else {
        // The first pass pushes equal layers up, the second makes room below `high`: 4, 4, 9, 9
        // with a `high` of 9 becomes 4, 5, 9, 10 and then 4, 5, 8, 9.
        for (size_t i = 1; i < layers.size(); ++i)
            layers[i] = std::max(layers[i], layers[i - 1] + 1);
        layers.back() = std::min(layers.back(), high);
        for (size_t i = layers.size() - 1; i > 0; --i)
            layers[i - 1] = std::min(layers[i - 1], layers[i] - 1);
    }
}

void LadderAlgorithm::setFeatures(float first, const PoolHistory& history)
{
    const auto successes = static_cast<float>(history.successes), failures = static_cast<float>(history.failures);
    _featureVector = { first };
    for (const int value : { daysSinceFirstLaunch, session, history.roundsInRun, history.roundsEver, history.successes,
             history.failures, history.bestLayerEver, history.bestLayerOfRound })
        _featureVector.push_back(static_cast<float>(value));
    // Without failures the share is 1, which also avoids 0 / 0 for an empty history; 3 successes
    // and 1 failure give 0.75.
    _featureVector.push_back(failures == 0 ? 1 : successes / (successes + failures));
    _featureVector.push_back(-1);
}

// Each layer earns its price when it fills and the next one up does not.
double LadderAlgorithm::costOf(const Ladder& ladder, int low, int high) const
{
    double revenue = 0;
    int below = low;
    for (size_t i = 0; i <= ladder.size(); ++i) {
        const int above = i < ladder.size() ? ladder[i] : high;
        // With prices 1 and 5 at `low` and layer 2, and chances 0.9, 0.4 and 0 at `low`, 2 and
        // `high`, this adds 0.5 and 2, so the cost is -2.5. A layer outside either table makes
        // at() throw.
        revenue += prices.at(below) * (fillChances.at(below) - fillChances.at(above));
        below = above;
    }
    return -revenue;
}

LadderAlgorithm::Ladder LadderAlgorithm::cheapestOf(ADSAIterator& candidates, int low, int high) const
{
    Ladder best;
    double bestCost = 0;
    while (candidates.hasNext()) {
        Ladder candidate = candidates.getNextVector();
        if (candidate.empty())
            continue;
        if (const double cost = costOf(candidate, low, high); best.empty() || cost < bestCost) {
            best = std::move(candidate);
            bestCost = cost;
        }
    }
    // Empty if there was no usable candidate; _genValidResult replaces such a ladder with the
    // fallback.
    return best;
}

}
