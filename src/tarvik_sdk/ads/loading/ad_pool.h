// A list of waterfall units of one network, and the pass that loads them one at a time as the pool's strategy decides.
#pragma once

#include "src/tarvik_sdk/ads/strategies/preload_strategy.h"
#include "src/tarvik_sdk/ads/units/ad_biddable.h"

namespace ad {

class AdPoolPreloader : private AdPreloadListener {
public:
    enum class Timing { Auto, Manual, AdmobSpecialBind };

    AdPoolPreloader(std::shared_ptr<PreloadStrategy> strategy, const std::string& timing);

    // `floor` is the best price that is loaded already. While a pass runs, nothing happens.
    void start(float floor, std::function<void()> onFinished);
    bool isRunning() const { return running; }
    void reloadModel() { strategy->reloadModel(); }

    const Timing timing;

private:
    void _preloadCurrentAd();
    void finishAttempt(bool success);
    void takeAnswer(AdAdapter* unit, bool success);
    void _finish();

    void onLoadSuccess(AdAdapter* unit) override { takeAnswer(unit, true); }
    void onLoadFail(AdAdapter* unit) override { takeAnswer(unit, false); }
    void onLoadTimeout(AdAdapter* unit) override { takeAnswer(unit, false); }

    std::shared_ptr<PreloadStrategy> strategy; // Shared with the worker that may be starting it.
    bool running = false;
    AdAdapter* awaited = nullptr; // What any other unit reports is late, and is dropped.
    std::string outcomes;
    std::function<void()> onFinished;
    tarvik::Timer finishing { "on_pool_preload_finished" };
    vestra::Lifetime lifetime;
};

struct AdPool {
    void resestAdapterState() const; // No unit is ready until it has been loaded again.

    std::vector<AdAdapter*> units; // In the order of the configuration.
    AdPoolPreloader preloader;
};

using AdPools = std::map<std::string, std::shared_ptr<AdPool>>; // By name.
using AdBidders = std::map<std::string, std::vector<AdBidder*>>; // By network.

}
