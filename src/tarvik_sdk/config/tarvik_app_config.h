// The switches, identifiers and hosts of "app.txt", an INI file that is read once. Names match in any letter case.
#pragma once

#include <memory>
#include <set>
#include <sstream>
#include <string>
#include <vector>

class TarvikAppConfig {
public:
    using Text = const std::string&;

    static TarvikAppConfig* getInstance();

    explicit TarvikAppConfig(Text fileContent); // a damaged file raises an assertion, and the getters give their defaults
    ~TarvikAppConfig();

    // --- Any key. The fallback stands for what is missing or does not read as the type. Any thread may ask -----------
    std::string getConfigStringValue(Text section, Text key, Text fallback = {}) const;
    bool getConfigBoolValue(Text section, Text key, bool fallback) const;
    long getConfigLongValue(Text section, Text key, long fallback) const;
    double getConfigDoubleValue(Text section, Text key, double fallback) const;
    bool isSectionOpenBool(Text section, Text key) const { return getConfigBoolValue(section, key, false); }

    // --- The application ------------------------------------------------------------------------------------------
    std::string getHost(Text name) const { return getConfigStringValue("hosts", name); } // with its scheme, no "/" at the end
    std::string getHotUpdateHost() const { return getConfigStringValue("hot_update", "host"); }
    std::string getAppType() const { return getConfigStringValue("app", "type", "iaa"); }
    bool isEventOpen(Text key, bool fallback) const { return getConfigBoolValue("event_config", key, fallback); }
    bool isTestOpen(Text key, bool fallback) const { return getConfigBoolValue("is_test_open", key, fallback); }
    long getTestInt(Text key) const { return getConfigLongValue("is_test_open", key, 0); }
    std::string getTestString(Text key) const { return getConfigStringValue("is_test_open", key); }

    // --- Ads ------------------------------------------------------------------------------------------------------
    bool isUseAdSdk() const { return getConfigBoolValue("ad", "isUseAdSdk", true); }
    std::set<int> getAdTestGroup() const;
    std::string getADIDx8x16() const { return getConfigStringValue("adidx8x16", "adIDStr"); }
    float getBannerRefreshTime(Text key) const { return getConfigDoubleValue("banner_refresh_time", key, 50); }
    bool isRefreshFacebookAd() const { return isSectionOpenBool("FacebookBid", "isRefreshFacebook"); }
    float getFacebookRefreshTime() const { return getConfigDoubleValue("FacebookBid", "refreshTime", 50); }
    std::string getUsercentricsRulesetID() const { return getConfigStringValue("GDPR", "ruleset_id", "default-rules1"); }
    long getGDPRMinLevel() const { return getConfigLongValue("GDPR", "min_banner_show_level", 1); }

    float getBannerMinPrice() const { return getConfigDoubleValue("min_price", "banner", 0); }
    float getInterstitialMinPrice() const { return getConfigDoubleValue("min_price", "interstitial", 0); }
    float getVideoMinPrice() const { return getConfigDoubleValue("min_price", "video", 0); }
    float getFacebookInterstitialMinPrice() const { return getConfigDoubleValue("min_price", "facebook_interstitial", 0); }
    float useMinPriceThreshold() const { return getConfigDoubleValue("min_price", "use_min_price_threshold", 0); }
    bool forceUseMinPrice() const { return isSectionOpenBool("min_price", "force_use_min_price"); }

    std::string getFirebaseProjectId() const { return getConfigStringValue("s2s_bidding", "firebase_project_id"); }
    std::string getAdmobBidHost() const { return getConfigStringValue("s2s_bidding", "kiv_server_host"); }
    std::string getAdmobBidPath() const { return getConfigStringValue("s2s_bidding", "s2s_bidding_path"); }
    long getBindSpecialWaterfallRatio() const { return getConfigLongValue("s2s_bidding", "bind_special_waterfall_ratio", 100); }

    // --- Attribution ----------------------------------------------------------------------------------------------
    int getAdSourceStartAppVersion() const; // the first answer stays for the life of the installation
    int getAdSourceStartUseEventAppVersion() const { return getAdSourceStartAppVersion(); }
    bool isRequestGoogleS2S() const { return isSectionOpenBool("gs2s", "isRequestGoogleS2S"); }
    std::string getGoogleS2SDeviceToken() const; // these two raise an assertion when they are missing
    std::string getGoogleS2SLinkId() const;
    bool isInitSDK(Text name) const { return isSectionOpenBool("init_sdk", name); }
    std::string getTiktokAppId() const { return getConfigStringValue("init_sdk", "tiktok_app_id"); }
    std::string getTiktokTTAppId() const { return getConfigStringValue("init_sdk", "tiktok_tt_app_id"); }
    std::string getAdjustIAPEventToken() const { return getConfigStringValue("adjust", "adjust_iap_event_token"); }

    // --- The cloud log --------------------------------------------------------------------------------------------
    bool isLoggingOpen(bool fallback) const { return getConfigBoolValue("KivGoolgLog", "isOpen", fallback); }
    bool isLoggingFilterOrNot(bool fallback) const { return getConfigBoolValue("KivGoolgLog", "FilterOrNot", fallback); }
    std::string getLoggingProjectId() const { return getConfigStringValue("KivGoolgLog", "project_id"); }
    std::string getLoggingType() const { return getConfigStringValue("KivGoolgLog", "type"); }
    std::string getLoggingTokenUrl() const { return getConfigStringValue("KivGoolgLog", "token_url"); }

private:
    struct Document;
    std::unique_ptr<Document> document;
};

// What a stream reads from the start of the piece; the fallback for an empty one.
template <typename T> T string_to_type(const std::string& piece, const T& fallback)
{
    T value = fallback;
    std::istringstream(piece) >> value;
    return value;
}

// Appends the pieces of the text. A separator at its very end adds none.
template <typename T> void string2Vector(std::vector<T>& out, const std::string& text, char separator)
{
    std::istringstream pieces(text);
    for (std::string piece; std::getline(pieces, piece, separator);)
        out.push_back(string_to_type<T>(piece, T()));
}
