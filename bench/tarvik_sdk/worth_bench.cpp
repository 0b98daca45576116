// What the rules and the booking of a display cost the engine thread, with the real stores, a thousand earlier displays and
// no application layer. The rules of a show may take 0.5 ms, and a booking with 50 value events 2 ms.

#include "src/kiv_core/storage/data_save.h"
#include "src/tarvik_sdk/ads/partners.h"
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
    ad::worth().hasDisplayPlacementWithPrice("inter", ad::AdType_Interstitial_Admob, "AdType_Interstitial_Admob", 12);
    ad::event::engine()._sendEvent(ad::event::AWESendingTime::adShow);
}

void prepareAPlayer()
{
    static const TemporaryFolder folder;
    static bool isPrepared = false;
    if (std::exchange(isPrepared, true))
        return;
    std::filesystem::copy(SOURCE_FOLDER "/content/tables/sdk", folder.packaged(), std::filesystem::copy_options::recursive);
    TemporaryFolder::write(folder.packaged() + "ad_worth_event.json", fiftyEvents().dump());
    DataSave::install();
    ad::event::engine()._reinitializeEvent();
    ad::worth().insertValueToMap({ "inter", ad::AdShowType::Interstitial, ad::AdType_Interstitial_Admob, "admob" });
    for (int shown = 0; shown < 1000; ++shown)
        bookAnInterstitial();
}

void theRulesOfAShow(benchmark::State& state)
{
    prepareAPlayer();
    constexpr ad::AdShowType type = ad::AdShowType::Interstitial;
    for (auto _ : state) {
        ad::rules().updateGroup();
        benchmark::DoNotOptimize(ad::rules().adShowTypeStopShow(type) || ad::rules().stopsAllPreloads(type));
        benchmark::DoNotOptimize(ad::rules().getBoundPrice(type, ad::AdType_Interstitial_Inmobi_Bid, "inter_inmobi_bid"));
    }
}
BENCHMARK(theRulesOfAShow)->Unit(benchmark::kMicrosecond);

void bookingWithFiftyValueEvents(benchmark::State& state)
{
    prepareAPlayer();
    for (auto _ : state)
        bookAnInterstitial();
}
BENCHMARK(bookingWithFiftyValueEvents)->Unit(benchmark::kMicrosecond)->Iterations(500);

}
