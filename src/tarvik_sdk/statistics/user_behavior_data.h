// How a new player plays the first levels, shot by shot, and the three reports about it. Engine thread only.
//
// Nothing is sent unless the game has switched these reports on in TarvikSdk.
#pragma once

#include "src/tarvik_sdk/services.h"

class UserBehaviorData {
public:
    static constexpr int reportedLevelType = 6;

    static UserBehaviorData* getInstance();

    // --- The start screen -----------------------------------------------------------------------------------------
    void setStartButtonTimeMsec(int milliseconds); // the first press counts
    void addClickNumBeforeStartButton();
    void setSkipStartAnimPosition(int position);

    // --- A level --------------------------------------------------------------------------------------------------
    void beginLevel();
    void beginShot(int levelSeconds);
    void addCurMoveTimeMsecString(int milliseconds) { shot.moveTimes += std::to_string(milliseconds) + ","; }
    void setCurAreaVec2(vestra::Vec2 touched);
    void resetCurAreaVer2();
    void addLevelInfoForShootStep(int level, int play, const std::string& text) { steps[{ level, play }] += text; }
    std::string getLevelInfoForShootStep(int level, int play) { return steps[{ level, play }] + "@"; }

    // --- Reports --------------------------------------------------------------------------------------------------
    void sendUserInfo() const;
    void sendGameOutInfo(bool atStartUp);
    void sendPlayLevelInfo();

    // The game fills these in as it goes.
    tarvik::Shot shot;
    int gameLevelType = reportedLevelType;
    int gameState = 0; // 0 during the level, then its result
    int playLevelTimeSec = 0;
    int levelStar = 0;
    int shotNum = 0;
    int remainShotNum = 0;

private:
    bool isReporting() const;

    bool reportsGameOut = false;
    int startButtonTimeMsec = -1;
    int clicksBeforeStartButton = 0;
    int skipStartAnimPosition = 0;
    int skipStartAnimTimeMsec = 0;
    std::map<std::pair<int, int>, std::string> steps; // by level and play
};
