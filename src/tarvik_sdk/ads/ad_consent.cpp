// The ad system starts when consent is settled: by the player, because the country needs none, or because nobody answers.

#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"

#include <algorithm>

namespace ad {

namespace {

constexpr const char* euCountries[] = { "AT", "BE", "BG", "CY", "CZ", "DE", "DK", "EE", "ES", "FI", "FR", "GB", "GR", "HR", "HU",
    "IE", "IT", "LT", "LU", "LV", "MT", "NL", "PL", "PT", "RO", "SE", "SI", "SK" };
// The first limit is for finding the country, the second for the whole decision including the
// player's answer.
constexpr float secondsForCountry = 10, secondsForConsent = 180;

}

void AdConfig::initGDPR()
{
    _minBannerLevel = static_cast<int>(TarvikAppConfig::getInstance()->getGDPRMinLevel());
    _privacyBannerChecked = false;
    AdPlatformUtils::initGDPRCMP(TarvikAppConfig::getInstance()->getUsercentricsRulesetID());
}

void AdConfig::autoCheckPrivacyBanner(int level)
{
    if (isConsentDecided || _privacyBannerChecked)
        return;
    const std::string country = worth().country();
    // A known country that needs no consent is handled at any level; an unknown one goes on to the
    // level check and the lookup.
    if (!country.empty() && !needsGDPRConsent(country))
        return AdPlatformUtils::autoShowPrivacyBanner(false);
    if (level < _minBannerLevel)
        return;

    worth().getCountry(lifetime.guard([this](const std::string& found) { decideConsent(needsGDPRConsent(found)); }));
    // Whichever comes first counts: a lookup answered after 3 seconds makes this timer do nothing.
    countryTimeout.after(secondsForCountry, [this] {
        if (!isConsentDecided)
            decideConsent(false);
    });
    // Unlike the timer above this one ignores isConsentDecided, so it also ends the wait for a
    // player who was asked and never answered.
    consentTimeout.after(secondsForConsent, [this] { decideConsent(false); });
}

void AdConfig::decideConsent(bool asksPlayer)
{
    // Tests for settled consent and not for an earlier decision, since the last timeout must be
    // able to replace "ask" with "do not ask".
    if (_privacyBannerChecked)
        return;
    isConsentDecided = true;
    AdPlatformUtils::autoShowPrivacyBanner(asksPlayer);
}

void AdConfig::updateGDPRConsentCallBack()
{
    _privacyBannerChecked = true;
    AdUtils::shared()->passGDPRCheck();
    reports().callGoogleS2SAPI();
}

bool AdConfig::shouldShowGDPR() { return needsGDPRConsent(worth().country()); }
void AdConfig::manualShowGDPRBanner() { AdPlatformUtils::manualShowGDPRBanner(); }
// The match is exact, so "DE" is found and "de" is not.
bool AdConfig::isEUCountry(const std::string& code) { return std::ranges::find(euCountries, code) != std::end(euCountries); }

}
