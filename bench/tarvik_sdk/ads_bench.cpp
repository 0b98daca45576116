// What the mediation itself costs on the engine thread, with the package's configuration and no application layer.

#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/units/factories.h"

#include <benchmark/benchmark.h>
#include <fstream>

namespace {

// All waterfall units of the interstitials' page are loaded.
struct LoadedSection {
    LoadedSection()
    {
        std::ifstream file(SOURCE_FOLDER "/content/tables/sdk/ad.json");
        std::string error;
        const auto document = json11::Json::parse({ std::istreambuf_iterator<char>(file), {} }, error);
        videos = ad::AdUtilsReader::read(ad::AdShowType::Video, document["ad"]["videos"]);
        interstitials = ad::AdUtilsReader::read(ad::AdShowType::Interstitial, document["ad"]["interstitials"]);
        for (const ad::AdSection* section : { &videos, &interstitials }) {
            for (const ad::AdPoolItem& item : section->poolItems)
                ad::AdAdapterFactory::getInstance()->getAdapter(item.adKey)->sdkCallbackOnAdLoaded();
        }
    }

    ad::AdSection videos, interstitials;
};

void askingForAVideo(benchmark::State& state)
{
    const LoadedSection loaded;
    for (auto _ : state)
        benchmark::DoNotOptimize(loaded.videos.pages.at("Gift").isReady());
}
BENCHMARK(askingForAVideo);

void auctionAndChoiceOfAnInterstitial(benchmark::State& state)
{
    const LoadedSection loaded;
    ad::AdAuction auction(ad::AdShowType::Interstitial, loaded.interstitials.pools, loaded.interstitials.bidders);
    for (auto _ : state) {
        auction.doAuction();
        benchmark::DoNotOptimize(loaded.interstitials.pages.at("Before").getMaxPriceBiddable());
    }
}
BENCHMARK(auctionAndChoiceOfAnInterstitial);

}
