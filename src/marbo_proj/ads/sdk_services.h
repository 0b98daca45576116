// What the game reports to the SDK's analytics and statistics. A test may register its own.
#pragma once

#include "platform/base/json.h"
#include "src/marbo_proj/ads/ad_service.h"
#include "src/marbo_proj/features/feature_locator.h"

#include <map>
#include <string>

namespace z5 {

class IAnalyticsService : public IFeature {
public:
    virtual void onRVReward(int level, int price, const std::string& productId);
    virtual void onIAP(int level, const std::string& productId, float dollars);
    virtual void onRoomTaskEnd(const std::string& taskId, int level, int roomId, int dayId, int haveStar);
    virtual void onGotSkin(int level, int coins, int price, int item);
    virtual void onRelive(int level, int byType, int reliveType);
};

struct LevelEndReport {
    enum class Kind { fail, finish, quit, replay }; // The values are the states of an uploaded replay.

    Kind kind;
    std::string text;
    json11::Json::object properties;
    int first, second; // Two numbers of the board's own, for the replay; a finished level also reports the first.
    int group = 0, level = 0;
};

class IStatisticsService : public IFeature {
public:
    using Items = std::map<int, int>; // Counts by event item.

    // --- The daily user report ----------------------------------------------------------------------------------------
    virtual void customInt(int index, int value);
    virtual void setCustomInt(int index, int value);
    virtual void userAlterGem(int coins);
    virtual void updatePropNum(int placement, int item, int count, int level, const Items& linked);
    virtual void purchase(int placement, int serial, float dollars, int level, const Items& linked);
    virtual void pauseDailyReport();
    virtual void resumeDailyReport();

    // --- Levels -------------------------------------------------------------------------------------------------------
    virtual void levelStart(int group, int level);
    virtual void levelEnd(const LevelEndReport& report); // Both the level's statistics and its replay entry.
};

}
