// The whole game with one race and a network, which a race needs to start and to end.
#pragma once

#include "platform/base/clock.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {

constexpr int levelOfAllRaces = 39;

inline void goToADayOf(const std::string& race)
{
    constexpr int wednesday = 4, friday = 6, sunday = 8; // Of March 2026.
    std::tm noon {};
    noon.tm_year = 126, noon.tm_mon = 2, noon.tm_hour = 12;
    noon.tm_mday = race == "Socks" ? sunday : race == "ShoppingCartRush" ? friday : wednesday;
    os::clock::freeze(static_cast<double>(os::clock::fromLocalTime(noon)));
}

inline void settleWins(int count)
{
    for (int level = levelOfAllRaces; level < levelOfAllRaces + count; level++)
        ActivityManager::getInstance()->onLevelFinished({ .levelId = level, .won = true, .stars = 7 });
}

// Needed again after every launch.
inline void goOnline()
{
    actlib::ActivityPlatform::get().isNetworkAvailable = [] { return true; };
    actlib::ActivityPlatform::get().networkTime = actlib::ActivityUtils::getUTC;
}

class RacingProject : public PlayedProject {
protected:
    // The race's invitation opens by itself.
    void launchWith(const std::string& race)
    {
        allowedOffer = race;
        goToADayOf(race);
        launch(levelOfAllRaces);
        goOnline();
    }

    void comeBackAfter(int seconds)
    {
        kill();
        os::clock::shiftWall(seconds);
        launch();
        goOnline();
        manager().checkUpdateActivitys();
    }

    static ActivityManager& manager() { return *ActivityManager::getInstance(); }
};

}
