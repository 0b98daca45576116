// The game's one front to the SDK: ads by the name of their page, counters, and reports of what the player does.
//
// While ads are not enabled, as before setUp(), nothing is shown or reported, no callback is called, and answers are false or 0.
// Any callback may be empty.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_game/common/game_delegate.h"
#include "src/marbo_proj/ads/game_tarvik_tool_data.h"

#include <memory>

namespace z5 {

struct z5TarvikParams {
    bool adsEnabled = false;
    bool debugLog = false;
    int group = 0;
    bool analyticsOn = false;
};

// The indices of the custom counters of the daily user report.
struct CustomInt {
    enum : int {
        adBottles = 6,
        colorChanges = 7,
        addedBottles = 8,
        stepsBack = 9,
        last5LevelsScore = 10,
        last10LevelsScore = 11,
        chinaRegion = 12,
        levelsStarted = 15,
        reviveSpends = 16,
        boostersBought = 20,
        videosWatched = 21,
        noAdsPopups = 49,
    };
};

class z5TarvikTool {
public:
    using EventItems = z5GameDelegate::EventItems;

    static z5TarvikTool* getInstance();
    z5TarvikTool();
    ~z5TarvikTool();

    void setUp(const z5TarvikParams& params); // Also starts the SDK.
    void setNodes(vestra::Node* noticeParent) { hintParent = noticeParent; }

    // --- Ads ----------------------------------------------------------------------------------------------------------
    void showBannerAD(bool noAds);
    void hideBannerAD();
    void showInterAD(const std::string& page, Done shown, Done notShown);
    bool isHaveVideoAD(const std::string& page);
    void showVideoAD(const std::string& page, Done rewarded, Done failed);
    void tryShowVideoAD(const std::string& page, Done rewarded, Done failed, Done noVideo); // Tells the player if there is none.
    void showNoADBanner();
    void destoryNoADBanner() { hint.close(); }

    // --- Reports (game_tarvik_tool_reports.cpp) -----------------------------------------------------------------------
    int getCustomInt(int index);
    void setCustomInt(int index, int value);
    void addCustomInt(int index, int delta);
    void onANAEventPush(z5GameGAGameType type, json11::Json::object properties);
    void sendGameCoinInfo(int coins);
    void sendPropItemInfo(z5GameEventPlacement, z5GameEventItem item, int count, int level, const EventItems& linked);
    void sendPurchaseInfo(z5GameEventPlacement, int serial, float dollars, int level, const EventItems& linked);

private:
    struct SdkDelegates;

    z5TarvikParams params;
    z5TarvikToolData data;
    std::unique_ptr<SdkDelegates> delegates;
    vestra::Weak<vestra::Node> hintParent;
    kivutils::ScriptScene hint;
    vestra::Lifetime lifetime;
};

// Reports a change of an asset at the player's level. Nothing is reported under the placement `unreported`.
void reportItemChange(
    z5GameEventPlacement placement, z5GameAssetType asset, int count, const z5TarvikTool::EventItems& linked = {});

// A rewarded video that the player asked for. It counts for the daily tasks before `rewarded` is called.
void showVideoForPlayer(const std::string& page, Done rewarded, Done failed, Done noVideo);

}
