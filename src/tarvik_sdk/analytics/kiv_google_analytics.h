// The one front for analytics events. Each operation builds an event and hands it to the send path, which filters and
// completes it, and delivers it to the application layer's analytics and to the cloud log. Engine thread only.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"
#include "src/tarvik_sdk/analytics/event_types.h"
#include "src/tarvik_sdk/store/stored_counter.h"

#include <cstdint>

namespace kivAnalytics {

class KivGoogleAnalytics {
public:
    using Text = const std::string&;
    using Items = std::map<int, int>; // counts by item id

    enum ANA_LEVEL_END_TYPE { LevelWon = 1, LevelFailed, LevelReplayed, LevelQuit };
    enum ANA_AD_TYPE { BannerAd = 1, InterstitialAd, VideoAd };

    static KivGoogleAnalytics* getInstance(); // the first call registers the user and reports the start

    // --- The send path --------------------------------------------------------------------------------------------
    void addOtherEventInfoAndSend(Text name, ANA_LOG_EVENT_TYPE type, Properties properties, bool useFilter);
    void addOtherEventInfoAndSend(ANA_LOG_EVENT_TYPE type, Properties properties); // under the type's name, filtered

    static void addAnalyticsBlacklist(Text deviceId); // takes effect at the start, or through the next function
    void isInAnalyticsBlacklist(Text deviceId); // silences the front for good when the id is listed

    // --- Events that the caller names. Only those with an underscore are filtered ------------------------------------
    void onKivANACustomEvent(Text name, const Properties& properties);
    void onKivANACustomEvent(Text name, const TextProperties& properties);
    void _onKivANACustomEvent(Text name, const Properties& properties);
    void _onKivANACustomEvent(Text name, const TextProperties& properties);
    void onKivAnalyticsEventNoParam(Text name);
    void onKivAnalyticsEventPurchase(Text name, float value);
    void sendVOvEvent(Text name, Properties properties);

    // --- Session, levels and the shop -----------------------------------------------------------------------------
    void onAppResume();
    void onAppPause();
    void onLevelStart(int level);
    void onLevelEnd(int level, ANA_LEVEL_END_TYPE type, int seconds, int moves, const Properties& extra);
    void getReward(int timing, int level, const Items& items);
    void initPurchase(int sku, int timing, int level);
    void inAppPurchased(int sku, int level, int timing, const Items& items);
    void consume(int sku, int count, int level, const Items& items);
    void PaymentAction(int shopId, int timing, int action, int error);

    // --- The player. Country, address and advertising id are sent only when they have changed -------------------------
    void onAdWorthCountryGot(Text country);
    void onGotIPAndServerTime(Text ip, int serverTime);
    void onGotUserIDFA(Text advertisingId);
    void onAdSourceGot(
        Text api, Text channel, Text from, Text creative, Text country, float price, Text campaignId, Text deeplink);

    // --- Ads ------------------------------------------------------------------------------------------------------
    void onAdShouldShow(ANA_AD_TYPE kind, Text timing, int level);
    void onInternetOKShouldShowAd(Text page);
    void onAdShow(Text adKey, float price, ad::AdType adType, Text platform, Text timing, Text networkInfo);
    void onAdShowFailed(ad::AdShowType showType, Text failType);
    void onAdClicked(Text adKey);
    void onBannerShowOrRefresh(Text adKey, float ecpm, int showingTime, int oldTime, int nowTime);
    void onFacebookBannerBid(int oldTime, int lastLevelTime);
    void onAdRequestEnd(const TextProperties& requestInfo);
    void onGoogbigRequest(Properties properties);
    void onGoogbigResponse(Properties properties);
    void setPrice(float price) { lastAdPrice = price; }
    float getPrice() const { return lastAdPrice; }

    // --- House ads. Their type is a number in a text --------------------------------------------------------------
    void onGetInternalAdConfig(Text type, Text adId);
    void onDownloadInternalAd(Text type, Text adId);
    void onMapInternalAdShow(Text adId);
    void onLevelOverInternalAdTableShow(Text adId);
    void onInternalAdInterstitialShow(Text type, Text adId, int result);

private:
    using Counter = tarvik::StoredCounter;

    void _init();
    void _registUser();
    void onAppStart();
    void sendWhenChanged(ANA_LOG_EVENT_TYPE type, Text property, Text value, Text storedKey);

    Counter logIndex { "ana20201231_logindex", 0, Counter::Store::UserDefaults };
    Counter adLogIndex { "ana20201231_adlogindex", 0, Counter::Store::UserDefaults };
    float lastAdPrice = 0;
    int64_t sessionStartMs = 0;
    bool isStarted = false;
    bool isBlacklisted = false;
};

}
