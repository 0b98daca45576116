// The whole game with one race and a network, which a race needs to start and to end.
#pragma once

#include "platform/base/clock.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {

class RacingProject : public PlayedProject {
protected:
    static constexpr int firstLevel = 39; // All races are open.

    // The race's invitation opens by itself.
    void launchWith(const std::string& race)
    {
        allowedOffer = race;
        launch(firstLevel);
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

    static void settleWins(int count)
    {
        for (int level = firstLevel; level < firstLevel + count; level++)
            manager().onLevelFinished({ .levelId = level, .won = true, .stars = 7 });
    }

    static ActivityManager& manager() { return *ActivityManager::getInstance(); }

private:
    static void goOnline()
    {
        actlib::ActivityPlatform::get().isNetworkAvailable = [] { return true; };
        actlib::ActivityPlatform::get().networkTime = actlib::ActivityUtils::getUTC;
    }
};

}
