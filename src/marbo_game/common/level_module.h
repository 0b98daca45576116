// The base of everything that takes part in a level: the board, the buttons and bars around it, and the phases before and
// after it. The level control calls the hooks; a module reaches the others only through the protocol and the notifier.
#pragma once

#include "src/marbo_game/common/game_delegate.h"

class z5PlayerBase;

namespace z5 {

class z5GameDataCenter;
class z5GameLayout;
class z5GameNotify;
class z5GameProtocol;
class z5GameRecorder;

// How the host wants its levels.
struct z5GameSystemParams {
    bool isDebug = false;
    bool isOpen = false; // without it no module is set up
    bool isTeachOpen = true;
    z5GameBoardType boardType = z5GameBoardType::unset;
    z5GameDelegate* gameDelegate = nullptr;
    z5PlayerBase* player = nullptr;
    int groupID = 0;
    int winStreakOpenLevel = 6;
    int interAdOpenLevel = 6; // a win brings an interstitial only above this level
    int spareLevel = 3;
    bool spareFlag = false;
    std::string beforeAdPage = "Before", afterAdPage = "After", prelevelItemAdPage = "PrelevelItem";
    std::string extraAdPage, giftAdPage, itemAdPage, reliveTimeAdPage, reliveRefreshAdPage;
};

// What every module is set up with.
struct z5GameAdapterParams : z5GameSystemParams {
    z5GameLayout* view = nullptr;
    z5GameRecorder* recorder = nullptr;
    z5GameProtocol* protocol = nullptr;
    z5GameNotify* notify = nullptr;
    z5GameDataCenter* dataCenter = nullptr;
    int outerTasksOpenLevel = 3; // levels up to this one start without any window before them
};

// The host's places for the level.
struct z5GameSystemNodes {
    vestra::Weak<vestra::Node> rootNode; // for the level's screen and the transition
    vestra::Weak<vestra::Node> startButtonNode; // on the home page
    vestra::Weak<vestra::Node> outerPanelNode; // for windows over the home page
};

// With the anchors of the level's screen. One that the screen does not have is null.
struct LevelNodes : z5GameSystemNodes {
    using Anchor = vestra::Weak<vestra::Node>;

    Anchor popupLayer; // for every window in a level
    Anchor board, animationLayer, flyLayer, starFlyLayer;
    Anchor pauseButton, timeBar, coinBar, levelBar;
    Anchor goldSheetBar, cardPackBar, starBar, comboBar;
    std::vector<Anchor> boosterButtons;
};

class LevelModule {
public:
    virtual ~LevelModule() = default;

    // --- Once, in this order ------------------------------------------------------------------------------------------
    virtual void prepareData(z5GameDataCenter&) { } // registers the module's saved record, which is read afterwards
    void setUp(const z5GameAdapterParams& given);
    virtual std::vector<std::string> getPreloadRes() const { return {}; }
    void setPosNodes(const LevelNodes& given);

    // --- For every level: a start, at most one of the three ends, and perhaps another start before the quit -----------
    virtual void onStart(const z5GameStartParams&) { }
    virtual void onPause() { }
    virtual void onResume() { }
    virtual void onFail(const z5GameOverParams&) { }
    virtual void onSucceed(const z5GameOverParams&) { }
    virtual void onUserBreak(const z5GameOverParams&) { }
    virtual void onQuit() { }

    // --- News that the notifier hands to the modules that show them ---------------------------------------------------
    virtual void updateCoinUI() { }
    virtual void updateLifeUI() { }

protected:
    virtual void onSetUp() { }
    virtual void onPlaced() { } // the nodes are known

    z5GameDelegate& host() const { return *params.gameDelegate; }
    z5GameProtocol& protocol() const { return *params.protocol; }
    z5GameNotify& notify() const { return *params.notify; }
    vestra::Node* popupLayer() const { return nodes.popupLayer.get(); }
    void saveData() const; // soon: many changes in one frame make one save

    z5GameAdapterParams params;
    LevelNodes nodes;
};

void vibrateForTap();

}
