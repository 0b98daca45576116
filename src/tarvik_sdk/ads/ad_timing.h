// The times that the show gates, the rules and the ad on return to the foreground go by.
#pragma once

#include <cstdint>

namespace ad {

// When ads were last shown in this run, in milliseconds since 1970; 0 before the first.
class AdGlobalData {
public:
    static AdGlobalData* getInstance();

    void updateLastInstersitialAdShowTime();
    void updateLastVideoAdShowTime();
    void updateLastAnyAdShowTime();

    int64_t _lastInterstitialShowTimeMs = 0;
    int64_t _lastVideoShowTimeMs = 0;
    int64_t _lastAnyAdShowTimeMs = 0;
};

// No ad follows a pause that the game caused itself, such as a purchase or a store page.
class AdConditionGameResume {
public:
    static AdConditionGameResume* shared();

    void setOnPauseState(bool paused) { _onPauseState = paused; }
    bool getOnPauseState() const { return _onPauseState; }
    void pauseBySDK() { _isPausedBySDK = true; }
    void onResume() { _isPausedBySDK = false; }
    bool isResumeCanShow() const { return !_isPausedBySDK && !_isHouseAdShowing; }

    bool _isHouseAdShowing = false;

private:
    bool _isPausedBySDK = false;
    bool _onPauseState = false;
};

// Counts the seconds spent in the foreground over all runs, and measures levels in that time.
class AdTimeCountUtils {
public:
    static AdTimeCountUtils* getInstance();
    AdTimeCountUtils() { setInGameTimeStart(); }

    void onAppPause();
    void onAppResume();
    void setInGameTimeStart();
    void addInGameTimeTotal(int64_t seconds);
    int64_t getInGameTimeTotal() const; // As of the last pause.
    int64_t getInGameTimeTotalNow() const;

    void setLevelStartTime() { _levelStartInGameSec = getInGameTimeTotalNow(); }
    void countLevelStartTime();
    int getLastLevelTime() const { return _lastLevelTimeSec; }

    void setFacebookShowTime(bool on);
    int getFacebookShowTime() const;

private:
    int64_t _foregroundStartSec = 0;
    int64_t _levelStartInGameSec = 0;
    int64_t _facebookShowStartSec = 0;
    int _lastLevelTimeSec = 30;
    bool _isPaused = false;
    bool _isFacebookShowTiming = false;
};

}
