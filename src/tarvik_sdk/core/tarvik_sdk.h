// The front of the SDK. It starts the SDK's services in order, passes the application's life and the levels on to them,
// and books the play time. Engine thread only.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <functional>
#include <string>

// What the SDK tells the game.
class TarvikDelegate : public vestra::Watchable {
public:
    virtual ~TarvikDelegate() = default;

    virtual void tarvikInterstitialAdCallback(std::string text) = 0;
    virtual void tarvikInterstitialAdOpen() = 0; // a full-screen ad of any kind
    virtual void tarvikInterstitialAdClose() = 0;
    virtual void bannerFirstShowCallback() { }

    // The SDK finishes its start when the player has accepted the privacy terms.
    virtual void showGDPRAcceptTip(std::function<void()> accepted) { accepted(); }
    virtual void attAuthorizationCallback(int /*status*/) { }
};

class TarvikSdk {
public:
    static TarvikSdk* getInstance();

    // --- Start ----------------------------------------------------------------------------------------------------
    void setLogMode(bool on);
    bool isLogMode() const;
    void init(TarvikDelegate* delegate, int levelType, int userGroup);
    void requestDeviceId();
    void requestConfigDataFromServer();

    TarvikDelegate* getTarvikDelegate() const; // may be null
    int getUserGroup() const { return userGroup; }
    int getAdGroup() const { return adGroup; }
    bool isApplovinConfigured() const { return _needsAppLovinMAXPreInit(); }

    // --- The application's life -----------------------------------------------------------------------------------
    void applicationDidEnterBackground();
    void applicationWillEnterForeground();
    void applicationDidBecomeActive();

    // --- Levels, as the level statistics report them --------------------------------------------------------------
    void levelStart(int level);
    void levelEnd(int level, int result); // 1 won, 2 failed, 3 quit
    void levelShootStart();
    void levelShootEnd();

    // --- Privacy --------------------------------------------------------------------------------------------------
    bool isPrivacySettingsButtonEnabled() const;
    void showGDPRPrivacySettings();
    void requestATTPermission();
    int getATTAuthorizationStatus() const;

    // --- Switches -------------------------------------------------------------------------------------------------
    void setIsUserBehaviorData(bool on) { sendsUserBehavior = on; }
    bool isUserBehaviorData() const { return sendsUserBehavior; }
    void setAdDebugMod(bool on) { adDebugMode = on; }
    bool isAdDebugMod() const { return adDebugMode; }

private:
    void _initBaseComponents();
    void _addOnAskUpgradeTrigger();
    bool _needsAppLovinMAXPreInit() const;
    void _initGDPRAndRemaining();

    vestra::Watched<TarvikDelegate> delegate;
    int userGroup = 0;
    int adGroup = 0;
    int levelType = 0;
    bool pausedForBackground = false;
    bool sendsUserBehavior = false;
    bool adDebugMode = false;
    vestra::Lifetime lifetime;
};

// The form of every number in the conversion reports.
template <typename Number> std::string to_string_unityonly(const Number& number) { return std::to_string(number); }
