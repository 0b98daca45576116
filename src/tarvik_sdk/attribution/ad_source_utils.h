// Finds out where the installation came from: it asks every source that it knows, and keeps the most believable answer.
// Engine thread only.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/attribution/ad_source.h"

#include <set>

struct AdMobResponseEvent;

namespace adsource {

class AdSourceUtils {
public:
    using Text = const std::string&;

    static AdSourceUtils* getInstance();
    AdSourceUtils();

    // --- Requests. Each is skipped while it is on its way, and once it has been answered -------------------------------
    void requestAllSource();
    void callGoogleS2SAPI();
    void callS2SApi();
    void sendLogs();

    // --- The application layer's answers --------------------------------------------------------------------------
    void platformCallback_onGoogleReferrerApiGot(Text referrer);
    void platformCallback_onGoogleReferrerBroadcastGot(Text referrer);
    void platformCallback_onFacebookApiGot(Text referrer);
    void platformCallback_onFacebookContentProvider(Text campaignId, Text subChannelFrom);
    void platformCallback_adJustCallBack(Text channel, Text subChannelFrom, Text subChannelCreative, float price);

    void receiveAdSource(Text sourceName, const AdSource& source);

    // --- Diagnostics ----------------------------------------------------------------------------------------------
    void debugSetAdSource(const AdSource& source) { makeCurrent(source); }
    void __unitTestRereadCurrentMax(); // makes the stored best source current again
    static void __unitTestAdSource(const AdSource& source, AdSourceFromType fromType, Text channel, Text subChannelFrom,
        Text subChannelCreative, Text country, float price); // asserts each of these values

    // --- The best answer so far -----------------------------------------------------------------------------------
    std::string getCurrentChannel() const { return current.channel; }
    std::string getCurrentSubChannelFrom() const { return current.subChannelFrom; }
    std::string getCurrentSubChannelCreative() const { return current.subChannelCreative; }
    std::string getCurrentCountry() const { return current.country; }
    std::string getCountryCode() const { return current.country; }
    float getCurrentPrice() const { return current.price; }
    ChannelPlatform getChannelPlatform() const { return current.getChannelPlatform(); }

private:
    enum class Request { GoogleReferrer, FacebookReferrer, S2S, IgnoreS2S, Log, GoogleS2S };

    bool begin(Request request) { return sending.insert(request).second; } // false when it is on its way already
    void googleS2SAPICallback(const AdMobResponseEvent& answer);
    void onS2SAnswered(Text answer);
    void makeCurrent(const AdSource& source);
    void ignoreS2SUser();
    json11::Json::array logValues(int serverLoginDate) const;

    AdSource current;
    std::set<Request> sending;
    int googleAnswers = 0;
    bool isLogResendPending = false;
    vestra::Lifetime lifetime;
};

}
