/*
 * Feeds preload strategies with scripted load results and compares the layers they ask for, then
 * checks the ladder generators and the fill model behind the "Dynamic" strategy. The ad keys of a
 * test pool are the layer numbers as text, so walk can turn each requested key back into a layer.
 * It takes a strategy through one round: saveDataBeforeStart, start and reportStart, then one
 * success or failure per request until hasNext ends the round. The TreeModel tests train a small
 * XGBoost booster and hand its JSON to the loader, so that predictions can be held against the
 * library's own.
 */
#include "platform/base/errand.h"
#include "src/tarvik_sdk/ads/floors/adsa_iterator.h"
#include "src/tarvik_sdk/ads/floors/algo_data_collection.h"
#include "src/tarvik_sdk/ads/floors/algo_release_candidate.h"
#include "src/tarvik_sdk/ads/strategies/walking_strategies.h"
#include "tests/tarvik_sdk/ads/ads_fixture.h"

#include <algorithm>
#include <xgboost/c_api.h>

using namespace ad;
using testing::ElementsAre;
using Layers = std::vector<int>;

namespace {

// Key i is the text of i, which walk relies on when it parses keys; size 0 gives a pool without
// keys.
PoolDescription poolOf(int size, AdShowType showType = AdShowType::Interstitial)
{
    PoolDescription pool { showType, "admob", {} };
    for (int i = 0; i < size; ++i)
        pool.adKeys.push_back(std::to_string(i));
    return pool;
}

// The layers that one round asks for. The results are "1" and "0"; the last one repeats.
Layers walk(PreloadStrategy&& strategy, const std::string& results)
{
    os::Errand::awaitAll(); // A model may be loading.
    strategy.saveDataBeforeStart();
    strategy.start(0);
    strategy.reportStart();
    Layers layers;
    // The limit of 50 makes a strategy that never finishes fail on its list of layers instead of
    // hanging the test.
    while (strategy.hasNext() && layers.size() < 50) {
        // The index stops at the last character, so "10" answers success, failure, failure and so
        // on. The text needs at least one character, because size() - 1 would wrap around.
        const bool success = results[std::min(layers.size(), results.size() - 1)] == '1';
        layers.push_back(std::stoi(strategy.getCurrentAdKey()));
        success ? strategy.onAdPreloadSuccess() : strategy.onAdPreloadFailed();
    }
    return layers;
}

Layers walk(const std::string& name, int size, const std::string& results, AdShowType showType = AdShowType::Interstitial)
{
    // The move is only a cast that binds the strategy to the rvalue parameter. What create returns
    // lives until the inner walk is done, because both stand in one expression.
    return walk(std::move(*PreloadStrategy::create(name, poolOf(size, showType))), results);
}

using Strategies = AdsTest;

// The record holds a number one above the key, the key and the status. A new round drops the
// requests of the one before, and a status that comes before any request adds no entry.
TEST_F(Strategies, theReducingOneKeepsTheRequestsOfOneRound)
{
    PreloadStrategyReduce strategy(poolOf(5), 2, 4);
    const auto requests = [&] {
        std::string text;
        for (const auto& [number, adKey, status] : strategy.getAccesses())
            text += std::to_string(number) + ':' + adKey + '=' + std::to_string(status) + ' ';
        return text;
    };
    strategy._updateLastAccessStatus(1);
    walk(std::move(strategy), "001");
    EXPECT_EQ(requests(), "5:4=0 3:2=0 1:0=1 ");
    // The strategy is still whole after the first walk, since walk takes it by reference and moves
    // nothing out of it. This round asks for keys 4 and 2 and ends with the success of 2.
    walk(std::move(strategy), "01");
    // Overwrites the success of key 2 with a failure, which is why the second entry ends in 0.
    strategy._updateLastAccessStatus(0);
    EXPECT_EQ(requests(), "5:4=0 3:2=0 ");
}

TEST_F(Strategies, walkThePoolByTheirResults)
{
    // The group counts layers from 1. For a pool of four, "2" is key 1 and "1" is key 0, while "5"
    // lies outside and "x" is no number, so Grouping asks for 1 and 0 only.
    rules->group = AdGroup { "g", { "2", "5", "x", "1" } };
    // Static starts in the middle, climbs on success and descends on failure until the result
    // changes. Binary fits a search between the bounds 0 and 7: 3, then 5, then 6 on success,
    // ending when the bounds are neighbours. With a single layer the bounds coincide and nothing
    // is asked.
    const std::tuple<const char*, int, const char*, Layers> cases[] = {
        { "Static", 4, "1", { 1, 2, 3 } },
        { "Static", 5, "0", { 2, 1, 0 } },
        { "Static", 4, "10", { 1, 2 } },
        { "Static", 0, "1", {} },
        { "Unheard of", 1, "0", { 0 } },
        { "Binary", 8, "1", { 3, 5, 6 } },
        { "Binary", 8, "0", { 3, 1 } },
        { "Binary", 8, "10", { 3, 5, 4 } },
        { "Binary", 1, "1", {} },
        { "Grouping", 4, "0", { 1, 0 } },
        { "Combination", 4, "1", {} },
    };
    for (const auto& [name, size, results, expected] : cases)
        EXPECT_EQ(walk(name, size, results), expected) << name << ' ' << size << ' ' << results;
    // The report lists the group as configured, including the entries that could not be requested.
    EXPECT_EQ(reports->latest["Ad_Request_Analytics_Grouping"]["involved_layers"], "2,5,x,1");

    // The arguments after the pool act as step and first layer. From 3 in steps of 2 the walk is
    // 3, 1 and then 0, because the last step is cut off at the bottom; zeros give the top layer
    // and steps of one. The banner pool climbs on success instead.
    EXPECT_THAT(walk(PreloadStrategyReduce(poolOf(4), 2, 3), "0"), ElementsAre(3, 1, 0));
    EXPECT_THAT(walk(PreloadStrategyReduce(poolOf(3), 0, 0), "0"), ElementsAre(2, 1, 0));
    EXPECT_THAT(walk(PreloadStrategyReduce(poolOf(5, AdShowType::Banner), 2, 1), "1"), ElementsAre(1, 3));
}

TEST_F(Strategies, aCombinationSearchesBetweenWhatItsReduceStepFound)
{
    // The adjustment 6.9 is cut to layer 6. Layer 6 fails and 4 fills, so the binary step searches
    // between 4 and 6 and asks for 5.
    rules->steps = { { .type = "reduce", .stepReduce = 2, .layerAdjustment = { "fixed", 6.9F } },
        { .type = "binary", .bottom = "reduce_success_layer", .top = "last_fail_reduce_layer" } };
    EXPECT_THAT(walk("Combination", 12, "010"), ElementsAre(6, 4, 5));
    auto& event = reports->latest["Ad_Request_Analytics_Combination"];
    EXPECT_EQ(event["involved_layers"] + ' ' + event["involved_layer_status"], "7,5,6 0,1,0");
    // Without any success the binary step has no lower bound to start from, and only the reduce
    // requests remain: 6, 4, 2, 0.
    EXPECT_THAT(walk("Combination", 12, "0"), ElementsAre(6, 4, 2, 0));

    // The second step has a bound too large for an int and an empty one; the walk has to finish in
    // spite of both.
    rules->steps = { { .type = "binary", .bottom = "2", .top = "5" }, { .type = "binary", .bottom = "99999999999", .top = "" } };
    EXPECT_THAT(walk("Combination", 12, "1"), ElementsAre(3, 4, 5));
}

TEST_F(Strategies, laddersAreEnumeratedOrDrawn)
{
    using enum ADSAIterator::Neighbours;
    std::mt19937 random;
    // Ladders have seven layers and at most 1000 are made. From 0 to 11 there are 12 layers, too
    // few to avoid neighbours, so all 792 choices of 7 out of 12 appear. From 0 to 12 just one
    // ladder has no neighbours: 0, 2, 4 up to 12. From 0 to 19 there are 3432 without neighbours,
    // so 1000 are drawn. A range of seven layers or fewer gives one ladder.
    const std::tuple<int, int, ADSAIterator::Neighbours, size_t, int> cases[] = {
        { 3, 9, AvoidedWherePossible, 1, 9 },
        { 0, 11, AvoidedWherePossible, 792, 11 },
        { 0, 12, AvoidedWherePossible, 1, 12 },
        { 0, 19, AvoidedWherePossible, 1000, 19 },
        { 5, 8, AvoidedWherePossible, 1, 8 },
        { 0, 19, Allowed, 1000, 18 },
    };
    for (const auto& [low, high, neighbours, count, top] : cases) {
        std::vector<Layers> ladders;
        for (ADSAIterator candidates(low, high, 7, 1000, neighbours, random); candidates.hasNext();)
            ladders.push_back(candidates.getNextVector());
        EXPECT_EQ(ladders.size(), count) << high;
        EXPECT_EQ(std::ranges::max(ladders, {}, [](const Layers& ladder) { return ladder.back(); }).back(), top);
        // Only enumerated ladders have to differ from each other; those that are drawn may repeat.
        EXPECT_TRUE(count == 1000 || std::set(ladders.begin(), ladders.end()).size() == count);
    }

    // A layer not above the one before it moves to one above it, so 5, 5, 9, 3 becomes 5, 6, 9,
    // 10. At the upper limit 20 there is no room to go up, so 19, 20, 20 pushes the earlier layers
    // down to 18 and 19.
    const std::pair<Layers, Layers> cleaned[]
        = { { { 5, 5, 9, 3 }, { 5, 6, 9, 10 } }, { { 2, 4, 30 }, { 2, 4, 20 } }, { { 19, 20, 20 }, { 18, 19, 20 } } };
    // The pair is copied because _genValidResult changes the ladder in place.
    for (auto [layers, expected] : cleaned) {
        LadderAlgorithm::_genValidResult(layers, 0, 20);
        EXPECT_EQ(layers, expected);
    }
}

TEST_F(Strategies, aDistributionChoosesTheLayerOfTheHighestRevenue)
{
    // The chance to fill is 1 - price / 10, so one layer above the price 1 earns most at 6.
    floors->prices = { 1, 2, 4, 6, 8, 10 };
    // Four of the ten values lie above 6 and six above 4, so either price earns 2.4 by itself. A
    // failure falls back to the price 1, which adds 0.6 at 6 but 0.4 at 4. That makes 3.0 against
    // 2.8, and 2.4 at the price 8.
    floors->distributions = parse(R"({"Max_layer": 1, "Parameters": {"a": [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]}})");
    EXPECT_THAT(AlgoDataCollection(poolOf(6)).getPreloadFloors({ .bestLayerEver = 3 }), ElementsAre(3));
}

TEST_F(Strategies, withoutTablesTheFixedLadderServesAsFarAsThePoolReaches)
{
    // The fixed ladder is 4, 6, 8, 10, 15, 21, 27, searched from its middle: 10, then 21, then 27
    // while everything fills. A pool of seven reaches only 4 and 6.
    EXPECT_THAT(walk("Dynamic", 28, "1"), ElementsAre(10, 21, 27));
    EXPECT_THAT(walk("Dynamic", 28, "01", AdShowType::Video), ElementsAre(10, 6, 8));
    EXPECT_THAT(walk("Dynamic", 7, "0"), ElementsAre(6, 4));
    EXPECT_EQ(reports->latest["Algorithm_Error_RC"]["error"], "unexpected error");
    EXPECT_EQ(reports->latest["Algorithm_Error_DC"]["ad_showtype"], "2");
}

// Trains a model in which the layers up to 11 fill and the others do not.
class TreeModel : public AdsTest {
protected:
    void SetUp() override
    {
        AdsTest::SetUp();
        std::vector<float> rows, labels;
        // Each of the 28 layers appears in ten rows. The first ten columns are constant, so the
        // trees can split on the layer alone.
        for (int row = 0; row < 280; ++row) {
            rows.insert(rows.end(), 10, 1);
            rows.push_back(static_cast<float>(row % 28));
            labels.push_back(row % 28 <= 11);
        }
        // The fourth argument names the value that stands for missing. It is 0, so the library
        // treats layer 0 as a missing value, and a loader has to send it the same way through the
        // trees.
        XGDMatrixCreateFromMat(rows.data(), labels.size(), 11, 0, &matrix);
        XGDMatrixSetFloatInfo(matrix, "label", labels.data(), labels.size());
        XGBoosterCreate(&matrix, 1, &booster);
        for (const auto& [name, value] : { std::pair("objective", "multi:softprob"), { "num_class", "2" }, { "nthread", "1" } })
            XGBoosterSetParam(booster, name, value);
        for (int round = 0; round < 8; ++round)
            XGBoosterUpdateOneIter(booster, round, matrix);
        bst_ulong size = 0;
        const char* bytes = nullptr;
        ASSERT_EQ(XGBoosterSaveModelToBuffer(booster, R"({"format": "json"})", &size, &bytes), 0);
        // The buffer belongs to the library and may change with its next call, so the bytes are
        // copied at once.
        model.assign(bytes, size);
        for (int layer = 0; layer < 28; ++layer)
            floors->prices.push_back(static_cast<float>(layer + 1));
    }
    // The C handles have no owner of their own. Freeing them here also covers a SetUp that stopped
    // at its assertion.
    ~TreeModel() override
    {
        XGBoosterFree(booster);
        XGDMatrixFree(matrix);
    }

    DMatrixHandle matrix = nullptr;
    BoosterHandle booster = nullptr;
    std::string model;
};

TEST_F(TreeModel, answersAsTheLibraryDoesForTheSameRow)
{
    FillModel loaded;
    loaded.load(model);
    bst_ulong count = 0;
    const float* expected = nullptr;
    // The zeros ask for the normal output of all trees. The first 28 rows are the layers 0 to 27,
    // and every row has two class probabilities, so 2 * layer + 1 is the chance to fill.
    ASSERT_EQ(XGBoosterPredict(booster, matrix, 0, 0, 0, &count, &expected), 0);
    for (const int layer : { 0, 11, 12, 27 }) {
        std::vector<float> row(10, 1);
        row.push_back(static_cast<float>(layer));
        // The comparison is exact, so the loader has to reproduce the library's float arithmetic
        // to the last bit.
        EXPECT_EQ(loaded.predict(row), expected[2 * layer + 1]);
    }
}

TEST_F(TreeModel, aDamagedModelIsReplacedByAGoodOne)
{
    AdConfig::getInstance()->_dyPricingAlgoRunType = 3;
    AlgoReleaseCandidate algorithm(poolOf(28));
    // Waits before replacing the file, so that no running load reads the new one early, and again
    // after reloadModel, so that the ladder is made with the outcome of the load.
    const auto ladderWith = [&](const std::string& file) {
        os::Errand::awaitAll();
        package("xgb_inter_admob.txt", file);
        algorithm.reloadModel();
        os::Errand::awaitAll();
        return algorithm.getPreloadFloors({});
    };
    // An empty file, a text that is no model and a model cut in half all lead to the fixed ladder.
    for (const std::string& file : { std::string(), std::string("no model"), model.substr(0, model.size() / 2) })
        EXPECT_THAT(ladderWith(file), ElementsAre(4, 6, 8, 10, 15, 21, 27));
    // Layer 11 is the highest that fills in the training data. The failed loads before must not
    // keep the good model out.
    EXPECT_THAT(ladderWith(model), testing::Contains(11));
    EXPECT_EQ(algorithm.getFeaturesVector().size(), 12U);
}

TEST_F(TreeModel, theClosestLayerIsTheLowerOfTwoAsClose)
{
    const PoolDescription pool = poolOf(3);
    worth->prices = { { pool.adKeys[0], 1 }, { pool.adKeys[1], 3 }, { pool.adKeys[2], 9 } };
    // The price 2 is as far from 1 as from 3 and goes to the lower layer 0. A price beyond the top
    // gets the top layer, and an empty pool gives -1.
    for (const auto& [price, layer] : { std::pair(2.0F, 0), { 2.5F, 1 }, { 50.0F, 2 } })
        EXPECT_EQ(PreloadStrategyReduce(pool, 1, 0)._findClosestLayer(price), layer);
    EXPECT_EQ(PreloadStrategyReduce(poolOf(0), 1, 0)._findClosestLayer(1), -1);
}

TEST_F(TreeModel, pricesBecomeLayers)
{
    floors->prices = { 1, 2, 4, 8 };
    const AlgoReleaseCandidate algorithm(poolOf(4));
    EXPECT_EQ(algorithm._priceToFloor_floor(3), 1);
    // The price 3 is halfway between layers 1 and 2, and 6 halfway between 2 and 3; both become 2,
    // as when halves round to the even number. Prices outside the table go to its ends.
    for (const auto& [price, layer] : { std::pair(3.0F, 2), { 6.0F, 2 }, { 0.5F, 0 }, { 9.0F, 3 } })
        EXPECT_EQ(algorithm._priceToFloor_round(price), layer);
    EXPECT_THAT(AlgoReleaseCandidate::_pdfTransform({ 0.9, 0.75, 0.85, 0.25 }), ElementsAre(0.75, 0.75, 0.5, 0.25));
}

}
