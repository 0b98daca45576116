// The list of developed countries, which ad rules ask for. It is loaded on first use. Engine thread only.
#pragma once

#include <set>
#include <string>

class CountryUtils {
public:
    static constexpr const char* CONFIG_FILE_NAME = "developed_countries.json";

    static CountryUtils* getInstance();

    void init() const;
    void reloadConfig() const; // keeps what the file does not give

    bool isDevelopedCountry(const std::string& code) const { return getDevelopedCountries().contains(code); }
    const std::set<std::string>& getDevelopedCountries() const;
    const std::string& getVersion() const { return version; }

private:
    mutable std::set<std::string> developedCountries;
    mutable std::string version = "unknown";
    mutable bool loaded = false;
};
