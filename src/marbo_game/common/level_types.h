// The records and codes that the modules of a level, and the application around it, hand to each other.
#pragma once

#include "platform/engine/object/ref.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace vestra {
class Node;
}

namespace z5 {

using Done = std::function<void()>;

// What the bars above the board count.
enum class StashElemType : int { goldSheet = 0, cardPack = 1, star = 2, combo = 3 };
using CollectedElements = std::map<StashElemType, int>;

// What running activities want collected in a level. All codes up to lastGoldSheet are kinds of gold sheets.
enum class z5GameCollectType : int { goldSheet = 0, lastGoldSheet = 3, cardPack = 7 };

enum class z5GameBoardType : int { none = 0, bottleSort = 1, unset = 2 };
enum class z5GameHardType : int { none = 0, normal = 1, hard = 2, superHard = 3 };
enum class z5GameOverType : int { finalFailure = 0, noMove = 1, outOfTime = 2, success = 3, userBreak = 4, otherFailure = 5 };

enum class z5GameADType : int {
    before = 0, // these two are interstitials, the others rewarded videos
    after = 1,
    prelevelItem = 2,
    item = 3,
    booster = 4,
    gift = 5,
    reliveTime = 6,
    reliveRefresh = 7,
    rewardBefore = 8,
};

const char* difficultyName(z5GameHardType type); // as the scenes call it; empty for none

// The host's part of a level's start.
struct z5GameStartInfo {
    int backgroundIndex = 1;
    int spareValue = 1;
    int cardScore = 0;
    int removeAdsLevel = 0;
    std::vector<z5GameCollectType> collectTypes;
};

struct z5GameStartParams : z5GameStartInfo {
    int levelID = 0;
    bool isRestart = false;
    bool isRecover = false; // the player comes back to a board that was left for the home page
    bool isSilentRestart = false; // a restart without it is reported as a replay
    bool isNoBoard = false;
};

enum class ReliveType : int { addBottle = 1, openAdBottle = 2 }; // paid with coins; with a video

struct z5GameReliveParams {
    int spareValue = 0;
    ReliveType reliveType = ReliveType::addBottle;
};

struct z5GameOverParams {
    enum ReviveOption : int { canAddBottle = 1, canOpenAdBottle = 2 };

    vestra::Weak<vestra::Node> popupNode;
    z5GameOverType overType = z5GameOverType::finalFailure;
    z5GameHardType hardType = z5GameHardType::none;
    CollectedElements collectedElements;
    int levelID = 0;
    int winStreakCount = 0;
    int rewardFactor = 1;
    bool isBackHome = false; // of a break: the board is kept, to be taken up again
    int rewardCoins = 0; // these two are filled when the win is settled
    bool isDoubleReward = false;
    int reviveOptions = 0; // bits of ReviveOption
};

struct z5GameSkinInfo {
    int skinID = 0;
    std::string pictureName1, pictureName2, pictureName3; // the first is the level's background
};

struct z5GameTileInfo {
    int tileID = 0;
    std::string pictureName;
};

}
