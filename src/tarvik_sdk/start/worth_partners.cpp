/*
 * Joins the valuation's shared objects behind two abstract interfaces, one handed out by
 * createAdWorth() and the other by createValuationService(). Neither adapter has fields: a call is
 * passed on to an object fetched at that moment, so both work on the same state. valuation()
 * answers for prices and the country, unitIndex() for the configured units, adLog() for what
 * happens to an ad, displays() for past shows, event::data() for what the events are built from
 * and event::engine() for sending them. Creating an adapter touches none of these; that is left to
 * Valuation::start() and the calls after it.
 */
#include "src/tarvik_sdk/start/worth_partners.h"

#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "src/tarvik_sdk/valuation/ad_worth_data_utils.h"
#include "src/tarvik_sdk/valuation/ad_worth_log_sender.h"
#include "src/tarvik_sdk/valuation/ad_worth_request_controller.h"
#include "src/tarvik_sdk/valuation/ad_worth_statistic.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "src/tarvik_sdk/value_events/event_data.h"
#include "src/tarvik_sdk/value_events/event_utils.h"

namespace ad {

namespace {

using event::AWESendingTime;

// Fetched on each call. A reference held at namespace scope would already ask for the instance
// while the program loads.
AdWorthUtils& valuation() { return *AdWorthUtils::getInstance(); }

AdWorthStatistic& unitIndex() { return *AdWorthStatistic::getInstance(); }

// Without an access label the overrides are private, so they can be reached only through AdWorth.
class WorthPartner final : public AdWorth {
    std::string country() override { return valuation().country(); }
    // The callback is moved on and no copy stays here. What it captures must remain valid for as
    // long as the valuation may hold it.
    void getCountry(std::function<void(std::string)> known) override { valuation().getCountry(std::move(known)); }

    void refreshOnAdStrategyChanged() override { valuation().refreshOnAdStrategyChanged(); }
    // Clearing and inserting go to the unit index alone. refreshOnAdStrategyChanged() is a
    // separate call to the valuation, and nothing here makes one follow the other.
    void clearUnits() override { unitIndex().clear(); }
    void insertValueToMap(const AdIdInfo& unit) override { unitIndex().insertValueToMap(unit); }
    int getPriority(Text adKey) override { return unitIndex().getPriority(adKey); }
    float getEcpmForAdKey(Text adKey) override { return valuation().getEcpmForAdKey(adKey); }
    float getRealEcpmForAdKey(Text adKey) override { return valuation().getRealEcpmForAdKey(adKey); }
    float getBidderDefaultEcpm(Text adKey) override { return valuation().getBidderDefaultEcpm(adKey); }
    float getAmazonPrice(Text pricePoint) override { return valuation().getAmazonPrice(pricePoint); }
    float getFacebookBoundPrice(AdType type, AdShowType show, Text adKey) override
    {
        return valuation().getFacebookBoundPrice(type, show, adKey);
    }

    void onAdLoadSuccessed(Text adKey) override { adLog().onAdLoadSuccessed(adKey); }
    void onAdLoadFailed(Text adKey, bool flag, Text message) override { adLog().onAdLoadFailed(adKey, flag, message); }
    void onAdShow(Text adKey) override { adLog().onAdShow(adKey); }
    void hasDisplayPlacement(Text adKey, AdType type, Text name) override { valuation().hasDisplayPlacement(adKey, type, name); }
    void hasDisplayPlacementWithPrice(Text adKey, AdType type, Text name, float price) override
    {
        valuation().hasDisplayPlacementWithPrice(adKey, type, name, price);
    }
    // Only sends. The show itself is reported through onAdShow(), and the order of the two calls
    // is up to the caller.
    void sendEventsAfterAdShow() override { event::engine().sendEventsInTimePoint(AWESendingTime::adShow); }
    void onAdClicked(Text adKey) override { adLog().onAdClicked(adKey); }
    void sendAdVipUser() override { TarvikAdStatistics::sendAdVipUser(); }

    void setMaxAdRequestEcpm(AdShowType show, float ecpm) override { event::data().setMaxAdRequestEcpm(show, ecpm); }
    void onAdShouldShow_Banner() override { adLog().onAdShouldShow_Banner(); }
    void onAdShouldShow_Interstitial() override { adLog().onAdShouldShow_Interstitial(); }
    void interShouldShow() override
    {
        // The data hears of the occasion before the engine sends, so events drawn from that data
        // can take it into account.
        event::data().interShouldShow();
        event::engine().sendEventsInTimePoint(AWESendingTime::interShouldShow);
    }
    // Here sending and recording are two calls, unlike in interShouldShow(): this one sends,
    // interShow() records.
    void sendWithInterAdShow() override { event::engine().sendEventsInTimePoint(AWESendingTime::interShow); }
    void interShow() override { event::data().interShow(); }
    void sendAdPositionShow(Text page) override { displays().sendAdPositionShow(page); }
    void onPause() override { event::data().onPause(); }
    void onResume() override { event::data().onResume(); }

    float getAvgPriceOfAdShow(AdShowType show, int count) override { return displays().getAvgPriceOfAdShow(show, count); }
    float getMaxPriceOfAdShow(AdShowType show, int count) override { return displays().getMaxPriceOfAdShow(show, count); }
    float getMaxPriceOfBeginAdShow(AdShowType show, int count) override
    {
        return displays().getMaxPriceOfBeginAdShow(show, count);
    }
    float getMaxPriceOfTodayBeginAdShow(AdShowType show, int count) override
    {
        return displays().getMaxPriceOfTodayBeginAdShow(show, count);
    }
    float getHistoryMaxPriceOfAdShow(AdShowType show) override { return displays().getHistoryMaxPriceOfAdShow(show); }
    int queryAdShowCount(AdShowType show) override { return displays().queryAdShowCount(show); }
    int queryAdShowDays() override { return displays().queryAdShowDays(); }
};

class Valuation final : public tarvik::ValuationService {
    using Text = const std::string&;

    // Called for the side effect of fetching each object, which can build it; the results are
    // dropped. It cannot move to the constructor, since attachServices() requires constructors
    // that leave the SDK alone.
    void start() override
    {
        valuation();
        AdWorthDataUtils::getInstance();
        event::data();
        event::engine();
    }
    void readEcpmFromServer() override { valuation().readEcpmFromServer(); }
    void sendTotalWorthForEventByGame() override { event::engine().sendTotalWorthForEventByGame(); }
    // Pause and resume reach the ad log by this route and the event data through
    // WorthPartner::onPause() and onResume(), so both interfaces have to be told.
    void onAppPause() override { adLog().onAppPause(); }
    void onAppResume() override { adLog().onAppResume(); }
    void gotRealEcpm(Text adKey, float ecpm) override { valuation().gotRealEcpm(adKey, ecpm); }
    void gotNetworkInfo(Text adKey, Text info) override { valuation().gotNetworkInfo(adKey, info); }

    Displays getDisplays(std::optional<int> showType, Text platform) override
    {
        if (!showType && platform.empty()) // This includes units that are not configured any more.
            return { AdWorthDataUtils::getInstance()->getUserTotalAdShow(), getUserTotalAdWorth() };
        // Reached when at least one limit is given. A limit that is not given leaves its field at
        // the default: show type 1 with an empty platform sets only showType.
        AdWorthStatistic::Filter filter;
        // This tests whether a value is present, not the value itself, so show type 0 is a limit
        // too.
        if (showType)
            filter.showType = static_cast<AdShowType>(*showType);
        if (!platform.empty())
            filter.platform = platform;
        // Count and worth use the same filter and thus describe the same units.
        return { unitIndex().adShow(filter), unitIndex().adWorth(filter) };
    }
    int adShow_Max(int showType, Text platform) override
    {
        // The braces fill the filter by position, so the show type has to stay ahead of the
        // platform in Filter.
        return unitIndex().adShow_Max({ static_cast<AdShowType>(showType), platform });
    }
    std::map<int, int> statisticMap() override { return unitIndex().statisticMap(); }
    std::map<std::string, std::string> getAdShowInfoInMins() override { return event::data().window().getAdShowInfoInMins(); }
    float getSumOfTheDailyValue() override { return event::data().worth().getSumOfTheDailyValue(); }
    float getUserTotalAdWorth() override { return AdWorthDataUtils::getInstance()->getUserTotalAdWorth(); }

    void onAdSourceGot(Text api, const adsource::AdSource& source) override { adLog().onAdSourceGot(api, source); }
    // The new country is not passed on; the valuation only learns that it changed.
    void refreshOnCountryChanged(Text) override { valuation().refreshOnCountryChanged(); }
    void updatePurchaseIncreaseValue(float price) override { event::data().bookPurchase(price); }
    void logLevelStart(int level) override { adLog().onLevelStart(level); }
    void requestFloorPrices(int level) override { AdWorthRequestController::getInstance()->onLevelStart(level); }
    void updatetLastStartLevelTimeStampSeconds() override { event::data().updatetLastStartLevelTimeStampSeconds(); }
};

}

// The caller owns the adapter. Destroying it leaves the shared state as it is.
std::unique_ptr<AdWorth> createAdWorth() { return std::make_unique<WorthPartner>(); }

std::unique_ptr<tarvik::ValuationService> createValuationService() { return std::make_unique<Valuation>(); }

}
