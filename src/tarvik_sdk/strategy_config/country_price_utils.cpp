#include "src/tarvik_sdk/strategy_config/country_price_utils.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/config/config_file.h"

namespace {

constexpr std::pair<ad::AdShowType, const char*> countryPriceFiles[] = {
    { ad::AdShowType::Interstitial, "Country_75ecpm_Interstitial.json" },
    { ad::AdShowType::Video, "Country_75ecpm_video.json" },
    { ad::AdShowType::Banner, "Country_75ecpm_banner.json" },
};

}

CountryPriceUtils* CountryPriceUtils::getInstance() { return os::singleton<CountryPriceUtils>(); }

void CountryPriceUtils::reloadConfig()
{
    for (const auto& [type, fileName] : countryPriceFiles) {
        const json11::Json rows = tarvik::readConfigFile(fileName).value_or(nullptr);
        if (rows.is_array())
            prices[type].clear();
        for (const json11::Json& row : rows.array_items()) {
            if (const std::string& country = row["system_country"].string_value(); !country.empty())
                prices[type][country] = Prices(row["v1"].number_value(), row["真实p75_ecpm"].number_value());
        }
    }
}

CountryPriceUtils::Prices CountryPriceUtils::pricesOf(const std::string& country, ad::AdShowType type) const
{
    const auto byCountry = prices.find(type);
    return byCountry == prices.end() ? Prices() : tarvik::valueOr(byCountry->second, country);
}
