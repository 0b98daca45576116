// What the ads cost the engine thread, with the package's configuration and rules, the real stores, a thousand displays
// in six weeks and no application layer. Asking for an ad may take 5 µs, a show 0.5 ms, and a booking with 50 value events 2 ms.

#include "platform/base/clock.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/units/factories.h"
#include "src/tarvik_sdk/config/config_file.h"
#include "src/tarvik_sdk/rules/ad_rule.h"
#include "src/tarvik_sdk/value_events/event_utils.h"
#include "tests/engine/temporary_folder.h"

#include <benchmark/benchmark.h>

namespace {

using json11::Json;

// Each event has a counter of its own, and is due after every twentieth display.
Json fiftyEvents()
{
    Json::object events;
    for (int key = 1; key <= 50; ++key) {
        const Json due = Json::object { { "key", key }, { "relp", "GE" }, { "value", 0.2 + key * 0.002 } };
        events[std::to_string(key)] = Json::object { { "sendingTime", Json::array { "adShow" } },
            { "conditions", Json::object { { "worthInterval", due } } },
            { "sendPlatform",
                Json::object { { "firebase", Json::object { { "name", "worth_" + std::to_string(key) }, { "send", "normal" } } },
                    { "worthUpdate", Json::object { { "key", key }, { "update", "zero" } } } } } };
    }
    return Json::object { { "version", "9.2.2" }, { "extras", Json::object { { "condition_config", Json::object() } } },
        { "events", events } };
}

void bookAnInterstitial()
{
    ad::worth().hasDisplayPlacementWithPrice("inter_admob_1", ad::AdType_Interstitial_Admob, "AdType_Interstitial_Admob", 12);
    ad::event::engine()._sendEvent(ad::event::AWESendingTime::adShow);
}

// All waterfall units of the videos and the interstitials are loaded.
struct SeasonedPlayer {
    SeasonedPlayer()
    {
        std::filesystem::copy(SOURCE_FOLDER "/content/tables/sdk", folder.packaged(), std::filesystem::copy_options::recursive);
        TemporaryFolder::write(folder.packaged() + "ad_worth_event.json", fiftyEvents().dump());
        DataSave::install();
        ad::AdConfig::getInstance()->_isDynamic = true;
        ad::AdConfig::getInstance()->_dyPricingAlgorithm = ad::AdStrategyType::DataCollection;
        ad::floors().initConfigFile();
        ad::event::engine()._reinitializeEvent();

        const Json sections = (*tarvik::readConfigFile("ad.json"))["ad"];
        videos = ad::AdUtilsReader::read(ad::AdShowType::Video, sections["videos"]);
        interstitials = ad::AdUtilsReader::read(ad::AdShowType::Interstitial, sections["interstitials"]);
        for (int shown = 0; shown < 1000; ++shown) {
            os::clock::shift(3600);
            bookAnInterstitial();
        }
        for (const ad::AdSection* section : { &videos, &interstitials }) {
            for (const ad::AdPoolItem& item : section->poolItems)
                ad::AdAdapterFactory::getInstance()->getAdapter(item.adKey)->sdkCallbackOnAdLoaded();
        }
        ad::rules().updateGroup();
    }

    TemporaryFolder folder;
    ad::AdSection videos, interstitials;
};

// An engine that was started before this player's files were there has no rules, and would make every figure too good.
const SeasonedPlayer& seasonedPlayer(benchmark::State& state)
{
    static const SeasonedPlayer player;
    if (ad::AdRule::getInstance()->getActiveGroupsByNamespace().empty())
        state.SkipWithError("no rule group is active");
    return player;
}

void askingForAVideo(benchmark::State& state)
{
    const ad::AdPage& page = seasonedPlayer(state).videos.pages.at("Gift");
    for (auto _ : state)
        benchmark::DoNotOptimize(page.isReady());
}
BENCHMARK(askingForAVideo);

void aShowWithItsRulesAndAuction(benchmark::State& state)
{
    constexpr ad::AdShowType type = ad::AdShowType::Interstitial;
    const ad::AdSection& section = seasonedPlayer(state).interstitials;
    ad::AdAuction auction(type, section.pools, section.bidders);
    for (auto _ : state) {
        ad::rules().updateGroup();
        benchmark::DoNotOptimize(ad::rules().adShowTypeStopShow(type) || ad::rules().stopsAllPreloads(type));
        benchmark::DoNotOptimize(ad::rules().getBoundPrice(type, ad::AdType_Interstitial_Inmobi_Bid, "inter_inmobi_bid"));
        auction.doAuction();
        benchmark::DoNotOptimize(section.pages.at("Before").getMaxPriceBiddable());
    }
}
BENCHMARK(aShowWithItsRulesAndAuction)->Unit(benchmark::kMicrosecond);

void bookingWithFiftyValueEvents(benchmark::State& state)
{
    seasonedPlayer(state);
    for (auto _ : state)
        bookAnInterstitial();
}
BENCHMARK(bookingWithFiftyValueEvents)->Unit(benchmark::kMicrosecond)->Iterations(500);

}
