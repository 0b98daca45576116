/*
 * Keeps the times of the last ads and a count of foreground seconds that lasts over runs. The
 * count has a stored part, extended at each pause, and a running part since _foregroundStartSec.
 * Levels and the Facebook timing are differences between two readings of their sum, so time in the
 * background does not enter them.
 */
#include "src/tarvik_sdk/ads/ad_timing.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tarvik_sdk/ads/ad_common_utils.h"
#include "src/tarvik_sdk/ads/partners.h"

#include <algorithm>

namespace ad {

namespace {

constexpr char inGameTotalKey[] = "AdTimeCountUtils_InGameTimeTotal_savekey";
constexpr int longestUncountedLevel = 5; // seconds
constexpr int notTiming = 9999999;

}

AdGlobalData* AdGlobalData::getInstance() { return os::singleton<AdGlobalData>(); }

void AdGlobalData::updateLastInstersitialAdShowTime()
{
    _lastAnyAdShowTimeMs = _lastInterstitialShowTimeMs = AdCommonUtils::millisecondNow();
}
void AdGlobalData::updateLastVideoAdShowTime() { _lastAnyAdShowTimeMs = _lastVideoShowTimeMs = AdCommonUtils::millisecondNow(); }
void AdGlobalData::updateLastAnyAdShowTime() { _lastAnyAdShowTimeMs = AdCommonUtils::millisecondNow(); }

AdConditionGameResume* AdConditionGameResume::shared() { return os::singleton<AdConditionGameResume>(); }

AdTimeCountUtils* AdTimeCountUtils::getInstance() { return os::singleton<AdTimeCountUtils>(); }

void AdTimeCountUtils::onAppPause()
{
    // The player may have set the clock back.
    addInGameTimeTotal(std::max<int64_t>(os::clock::wholeSeconds() - _foregroundStartSec, 0));
    // The seconds up to here are now in the stored total; an old start would count them again in
    // getInGameTimeTotalNow.
    setInGameTimeStart();
    _isPaused = true;
}

void AdTimeCountUtils::onAppResume()
{
    // A resume without a pause before it must not move the start, or the seconds since then would
    // be lost.
    if (std::exchange(_isPaused, false))
        setInGameTimeStart();
}

void AdTimeCountUtils::setInGameTimeStart() { _foregroundStartSec = os::clock::wholeSeconds(); }

void AdTimeCountUtils::addInGameTimeTotal(int64_t seconds)
{
    vestra::UserDefaults::getInstance()->setIntegerForKey(inGameTotalKey, static_cast<int>(getInGameTimeTotal() + seconds));
}

int64_t AdTimeCountUtils::getInGameTimeTotal() const
{
    return std::max(vestra::UserDefaults::getInstance()->getIntegerForKey(inGameTotalKey), 0);
}

int64_t AdTimeCountUtils::getInGameTimeTotalNow() const
{
    // With 100 seconds stored and a start 20 seconds ago this gives 120.
    return getInGameTimeTotal() + os::clock::wholeSeconds() - _foregroundStartSec;
}

void AdTimeCountUtils::countLevelStartTime()
{
    const int seconds = static_cast<int>(getInGameTimeTotalNow() - _levelStartInGameSec);
    // From 100 to 130 a level took 30 seconds. One of 0 to 5 seconds leaves the previous result
    // standing, and a negative one, possible when the clock is set back, is only reported.
    if (seconds > longestUncountedLevel)
        _lastLevelTimeSec = seconds;
    else if (seconds < 0)
        reports().onFacebookBannerBid(static_cast<int>(_levelStartInGameSec), seconds);
}

void AdTimeCountUtils::setFacebookShowTime(bool on)
{
    _facebookShowStartSec = on ? getInGameTimeTotalNow() : 0;
    _isFacebookShowTiming = on;
}

int AdTimeCountUtils::getFacebookShowTime() const
{
    // Without a running timing the result is a very large number and not 0, which would read as
    // just started.
    return _isFacebookShowTiming ? static_cast<int>(getInGameTimeTotalNow() - _facebookShowStartSec) : notTiming;
}

}
