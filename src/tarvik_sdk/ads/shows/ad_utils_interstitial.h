// Shows interstitials on the game's pages, and tells the game how each show has ended.
#pragma once

#include "src/tarvik_sdk/ads/shows/show_part.h"

#include <set>

namespace ad {

// The outcome handed to the game. Success is reported when the ad closes, not when it appears;
// otherwise `code` holds the reason and `message` a text for it.
struct InterstitialShowResult {
    enum Code {
        Shown = 1,
        NotInitialized = 2,
        PageDisabled = 3,
        LowMemory = 4,
        Refused = 5,
        Failed = 6,
        PageNotFound = 9,
        SystemDisabled = 10
    };

    bool isSuccess = false;
    Code code = Failed;
    std::string message;
};

class AdUtilsInterstitial : public FullScreenPart, private AdIntersitialShowListener {
public:
    using Result = InterstitialShowResult;

    AdUtilsInterstitial() : FullScreenPart(AdShowType::Interstitial) { }

    // Each call ends in exactly one callback, which may be empty.
    virtual void show(const std::string& page, std::function<void(Result)> onResult);
    // The same function goes in for both outcomes, so it runs whichever way the show ends.
    void show(const std::string& page, std::function<void()> onDone) { show(page, onDone, onDone); }
    void show(const std::string& page, std::function<void()> onSuccess, std::function<void()> onFail);
    // The show itself goes on; its end then has nothing to call.
    void cancelShowCallback() { _showCallback = nullptr; }

    void disableAdPage(const std::string& page) { _disabledPages.insert(page); } // For the rest of this run.
    std::vector<std::string> getPageNames() const;

private:
    std::optional<Result> refusal(const std::string& page) const;
    void _showInterstitial(const AdBiddable& best);
    void setShowing(bool on);

    void onIntersitialAdShown(AdAdapter* unit) override;
    void onIntersitialAdClicked(AdAdapter* unit) override;
    void onIntersitialAdShowFailed(const std::string& reason) override;
    void onIntersitialAdClosed(AdAdapter* unit) override;

    // Filled once a request has passed `refusal`, and called by the failure or the close.
    vestra::Once<void(Result)> _showCallback;
    std::set<std::string> _disabledPages;
};

// Overriding the one virtual overload is enough: called through the base class, the others forward
// to it and so end in failure.
class AdUtilsInterstitialDisabledProxy : public AdUtilsInterstitial {
public:
    void show(const std::string& page, std::function<void(Result)> onResult) override;
};

}
