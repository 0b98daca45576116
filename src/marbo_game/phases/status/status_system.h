// The player's place in the row of levels, and what shows it: the start button at home, and in a level its number, the
// coins, the timer and the offer to remove ads. It also tells the background music what is going on.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/marbo_game/phases/phase_record.h"
#include "src/marbo_game/phases/status/level_timer.h"
#include "src/marbo_game/phases/status/status_delegate.h"

namespace z5 {

class Imp_data_status : public PhaseRecord {
public:
    Imp_data_status();

    void initByString(const std::string& text) override; // A field that the text lacks starts afresh.

    int getLevelID() const { return levelID; } // The level that is being played, or is played next.
    void setLevelID(int level) { change(levelID, level); }
    void handleInvalidLevelId(int tutorialLevelNum); // A tutorial that was left halfway starts again.

    bool isThisLevelFail() const { return thisLevelFail; }
    void setThisLevelFail(bool failed) { change(thisLevelFail, failed); }
    int getFirstPlayScceedCount() const { return firstPlaySucceedCount; } // The levels that were won without a loss.
    void triggerFirstPlaySucceed() { change(firstPlaySucceedCount, firstPlaySucceedCount + 1); }
    bool isBoardLeftForHome() const { return boardLeftForHome; } // A saved board without this was interrupted.
    void setBoardLeftForHome(bool left) { change(boardLeftForHome, left); }

private:
    int levelID = 1;
    int firstPlaySucceedCount = 0;
    bool thisLevelFail = false, boardLeftForHome = false;
};

struct StatusSystemNodes {
    vestra::Weak<vestra::Node> popupLayer, startButton, timer, coinBar, levelLabel, noAdButton;
};

class StatusSystem {
public:
    explicit StatusSystem(StatusDelegate& delegate) : delegate(delegate) { record.setDelegate(&delegate); }

    Imp_data_status& getDataInterface() { return record; }
    void setUp() { record.handleInvalidLevelId(delegate.getVariants().tutorialLevelNum); }
    void setNodes(const StatusSystemNodes& anchors);

    int getLevelID() const { return record.getLevelID(); }
    void setLevelID(int level);
    int getFirstPlaySucceedCount() const { return record.getFirstPlayScceedCount(); }

    // At home.
    void showButtonView();
    void updateMainButton();
    void playCollectAni();
    void destoryButtonView();

    // In a level.
    void onGameStart(bool hasRoomForNoAdButton);
    void createOrRefreshCoinBar();
    void onMusicSwitch() { onMusicEventChange(delegate.getMusicEnable() ? "音乐开" : "音乐关"); }
    void onGameFail() { record.setThisLevelFail(true); }
    void onGameSucceed();
    void onGameQuit();

    LevelTimer& timer() { return levelTimer; }
    const LevelTimer& timer() const { return levelTimer; }

private:
    void createOrRefreshLevelLabel();
    void initNoAdButton();
    void offerNoAds();
    void onMusicEventChange(const std::string& event);

    StatusDelegate& delegate;
    Imp_data_status record;
    StatusSystemNodes nodes;
    kivutils::ScriptScene startButton, coinBar, levelLabel, noAdButton, music;
    LevelTimer levelTimer { delegate };
    vestra::Lifetime lifetime;
};

}
