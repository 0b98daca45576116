// Trains the models that tell how likely a request at each price floor is to be filled. They learn from made-up players,
// each of whom is worth some layer of the price table, and fills below it more often than above it.
#include "content/tool/builders.h"

#include <cmath>
#include <memory>
#include <omp.h>
#include <random>
#include <xgboost/c_api.h>

namespace content {

namespace {

// The number of values that Requests appends for one request. XGBoost is told to read requestCount
// times this many floats, so a value added there must be counted here.
constexpr int featureCount = 11;
constexpr int layerCount = 28;
constexpr int requestCount = 2000;
constexpr int trainingRounds = 8;

// The name becomes part of the file name. The usual layer is the middle of what players are worth
// and also the seed of the random numbers.
struct Market {
    const char* name;
    float averageEcpm;
    int usualLayer;
};

constexpr Market markets[]
    = { { "banner_admob", 2, 7 }, { "inter_admob", 12, 16 }, { "inter_unity", 8, 14 }, { "inter_ironsource", 6, 12 } };

// With two classes the model gives two probabilities for a request: class 0, not filled, and class
// 1, filled.
constexpr std::pair<const char*, const char*> trainingSettings[]
    = { { "objective", "multi:softprob" }, { "num_class", "2" }, { "max_depth", "3" }, { "nthread", "1" }, { "verbosity", "0" } };

// The C functions of XGBoost report failure by a result other than 0. Each call goes through here,
// so that training stops at the first error.
void checkXgboost(int result)
{
    if (result != 0)
        throw std::runtime_error(XGBGetLastError());
}

struct Requests {
    explicit Requests(const Market& market)
    {
        // A fixed seed and plain remainders give the same requests on each run. The order of the
        // draws below matters as well: moving one changes all that follow.
        std::mt19937 random(market.usualLayer);
        const auto below = [&](unsigned end) { return static_cast<float>(random() % end); };
        for (int i = 0; i < requestCount; ++i) {
            // At most 6 layers from the usual one: 1 to 13 when that is 7.
            const float worth = market.usualLayer + below(13) - 6;
            const float day = below(30), session = 1 + below(40), roundsOfRun = below(10);
            const float fills = below(20), failures = below(20), rounds = roundsOfRun + fills;
            const float highestEver = fills > 0 ? worth + below(3) : 0, highestOfLastRound = fills > 0 ? worth - below(2) : 0;
            const float layer = below(layerCount);
            // The model knows a feature only by its position, so whoever asks it must keep this
            // order. The share of fills is 1 without failures, which also avoids dividing 0 by 0.
            features.insert(features.end(),
                { std::log(market.averageEcpm), day, session, roundsOfRun, rounds, fills, failures, highestEver,
                    highestOfLastRound, failures > 0 ? fills / (fills + failures) : 1, layer });
            // The limit wavers by up to 3 layers. For a worth of 10, layer 7 is always filled,
            // layer 10 in about 4 of 7 cases, and layer 14 never.
            filled.push_back(layer <= worth + below(7) - 3);
        }
    }

    std::vector<float> features, filled;
};

std::string trainedModel(const Market& market)
{
    // Jobs run side by side, so each keeps to one thread. The "nthread" setting comes too late for
    // making the matrix.
    omp_set_num_threads(1);
    const Requests requests(market);
    DMatrixHandle matrix = nullptr;
    checkXgboost(XGDMatrixCreateFromMat(requests.features.data(), requestCount, featureCount, 0, &matrix));
    const std::unique_ptr<void, int (*)(void*)> ownedMatrix(matrix, XGDMatrixFree);
    checkXgboost(XGDMatrixSetFloatInfo(matrix, "label", requests.filled.data(), requestCount));

    BoosterHandle booster = nullptr;
    checkXgboost(XGBoosterCreate(&matrix, 1, &booster));
    // Declared after the matrix, so it is freed before it, also when a call throws.
    const std::unique_ptr<void, int (*)(void*)> ownedBooster(booster, XGBoosterFree);
    for (const auto& [name, value] : trainingSettings)
        checkXgboost(XGBoosterSetParam(booster, name, value));
    for (int round = 0; round < trainingRounds; ++round)
        checkXgboost(XGBoosterUpdateOneIter(booster, round, matrix));

    // The game reads a model as text, and the binary form has zero bytes.
    bst_ulong size = 0;
    const char* bytes = nullptr;
    checkXgboost(XGBoosterSaveModelToBuffer(booster, R"({"format": "json"})", &size, &bytes));
    // The buffer belongs to the booster, so it is copied into the string before the booster is
    // freed.
    return { bytes, size };
}

}

std::vector<Job> floorModels(const Content&)
{
    std::vector<Job> jobs;
    for (const Market& market : markets) {
        const std::string name = std::string("dynamic_ad/xgb_") + market.name + ".txt";
        jobs.push_back({ "model " + name, {}, [=](Package& package) { package.write(name, trainedModel(market)); } });
    }
    return jobs;
}

}
