#include "src/tarvik_sdk/config/country_utils.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"

CountryUtils* CountryUtils::getInstance() { return os::singleton<CountryUtils>(); }

void CountryUtils::init() const
{
    if (!loaded)
        reloadConfig();
}

void CountryUtils::reloadConfig() const
{
    loaded = true;
    const json11::Json file = kivcore::readJsonFile(CONFIG_FILE_NAME);
    if (file["version"].is_string())
        version = file["version"].string_value();

    const json11::Json& codes = file["developed_countries"];
    if (!codes.is_array())
        return;
    developedCountries.clear();
    for (const json11::Json& code : codes.array_items()) {
        if (code.is_string())
            developedCountries.insert(code.string_value());
    }
}

const std::set<std::string>& CountryUtils::getDevelopedCountries() const
{
    init();
    return developedCountries;
}
