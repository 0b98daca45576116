// Chooses the ad configuration file and the price-floor algorithm for this player, and settles the player's consent.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/core/timer.h"

#include <optional>

namespace ad {

enum class AdStrategyType { DataCollection = 1, ReleaseCandidate = 2 };

class AdConfig {
public:
    static AdConfig* getInstance();

    // --- The choice (ad_config.cpp) -----------------------------------------------------------------------------------
    void initAdConfig();
    void reloadAdConfig();
    const std::string& getAdConfigFileName() const { return _adFileName; }
    bool isAdmobMediation() const { return _mediation == "amm"; }
    void configDownloadCompletedCallback(int version, bool success);
    static void checkAdConfigPackageName(const std::string& packageInFile, const std::string& fileName);
    static void setDebugMode(bool on);

    // --- Consent (ad_consent.cpp) -------------------------------------------------------------------------------------
    void initGDPR();
    void autoCheckPrivacyBanner(int level);
    void updateGDPRConsentCallBack();
    static bool shouldShowGDPR();
    static void manualShowGDPRBanner();
    static bool isEUCountry(const std::string& code);
    static bool needsGDPRConsent(const std::string& code) { return isEUCountry(code) || code == "BR"; }

    std::string _mediation = "inhouse";
    std::string _adFileName = "ad.json";
    bool _isDynamic = false; // Whether price floors are computed.
    bool _useSpecialBind = false;
    AdStrategyType _dyPricingAlgorithm = AdStrategyType::ReleaseCandidate;
    int _dyPricingAlgoRunType = 2;
    std::string _nowAdStrategyStr; // "static", "dynamic_rc_2" and so on, for the reports.
    std::string _facebookAppId;

private:
    struct Mediation {
        std::string name, fileName;
        bool isDynamic;
    };

    static std::optional<Mediation> remoteMediation();
    void _loadMediationTypeFromAppConfig();
    void _loadAdStrategy();

    void _fetchFinished();
    void _sendMediationTypeUpdatedEvent() const;
    void _updateAdLoadStrategy();
    AdStrategyType _prepareDownload(const json11::Json& pricing);
    void finishUpdate() const;

    void decideConsent(bool asksPlayer);

    bool _isDownloading = false;
    bool _privacyBannerChecked = false; // Consent is settled.
    bool isConsentDecided = false; // It is known whether the player has to be asked.
    int _minBannerLevel = -1;
    tarvik::Timer countryTimeout { "getCountryTimeoutCheck" }, consentTimeout { "autoCheckPrivacyBanner" };
    vestra::Lifetime lifetime;
};

}
