// Knows what one display of each ad unit is worth in the player's country, and books every display. Engine thread only.
//
// A price is an eCPM: US dollars for a thousand displays.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/ads/ad_types.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad {

class AdWorthUtils {
public:
    using Text = const std::string&;

    static AdWorthUtils* getInstance();

    // --- The country ----------------------------------------------------------------------------------------------
    std::string country(); // Looks for it while it is unknown, and may still be empty afterwards.
    void getCountry(std::function<void(std::string)> known); // Only the last of several that wait is called.

    // --- The price tables -----------------------------------------------------------------------------------------
    void refreshOnAdStrategyChanged() { _init(); }
    void refreshOnCountryChanged() { _init(); }
    void readEcpmFromServer();
    static bool _isAppVersonUpdate(); // Whether the application is newer than at the last call.
    void setEcpmForAdKey(Text adKey, float ecpm);
    void gotRealEcpm(Text adKey, float ecpm) { realEcpms[adKey] = ecpm; }
    void gotNetworkInfo(Text adKey, Text info) { networkInfos[adKey] = info; }

    // --- Prices; 0 for an unknown unit ----------------------------------------------------------------------------
    float getEcpmForAdKey(Text adKey) const; // Negative for a unit that the server has switched off.
    float getRealEcpmForAdKey(Text adKey) const { return tarvik::valueOr(realEcpms, adKey); }
    float getBidderDefaultEcpm(Text adKey) const;
    float getFacebookBoundPrice(AdType adType, AdShowType showType, Text adKey) const;
    float getAmazonPrice(Text pricePoint) const; // -1 for an unknown one.
    // The dearest pool unit below the bidder's last bid; without one, the key itself.
    std::string getAdKeyPriceLessThanBidder(Text adKey) const;

    // --- Displays -------------------------------------------------------------------------------------------------
    void hasDisplayPlacement(Text adKey, AdType adType, Text typeName);
    void hasDisplayPlacementWithPrice(Text adKey, AdType adType, Text typeName, float price);
    static std::string getAdShowTimingString(Text adKey); // The page on which the unit is showing.

    // Asks one of the valuation's servers. `done` is called only with the body of a successful answer.
    void request(const char* host, Text target, std::function<void(Text body)> done);

private:
    void _init();
    void _readCountry();
    static std::string countryOfSources();
    void _onCountryReallyChanged(Text newCountry);
    void _getCountryFromIp1();
    void takeServedPrices(Text answer);
    std::optional<float> configuredEcpm(Text adKey) const;

    bool isStarted = false;
    std::string _country;
    vestra::Once<void(std::string)> countryCallback;
    bool isLookingUpCountry = false;

    PriceTable ecpms; // From the file and from the server.
    PriceTable realEcpms; // What the networks have reported in this run.
    PriceTable bidderDefaults;
    PriceTable amazonPrices;
    std::map<std::string, std::string> networkInfos;
    vestra::Lifetime lifetime;
};

inline std::string playerCountry() { return AdWorthUtils::getInstance()->country(); }

}
