// What an ad usually brings in each country, from one file for each show type. The combination strategy starts there.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"

class CountryPriceUtils {
public:
    static CountryPriceUtils* getInstance();
    CountryPriceUtils() { reloadConfig(); }

    void reloadConfig(); // A file that is missing or damaged leaves the prices of its show type as they are.

    float getCountryPrice(const std::string& country, ad::AdShowType type) const { return pricesOf(country, type).price; }
    float getCountryRealP75Ecpm(const std::string& country, ad::AdShowType type) const { return pricesOf(country, type).realP75; }

private:
    struct Prices {
        float price = 10;
        float realP75 = 10; // The 75th percentile of the eCPM.
    };

    Prices pricesOf(const std::string& country, ad::AdShowType type) const;

    std::map<ad::AdShowType, std::map<std::string, Prices>> prices;
};
