// The task chains of the home page, which show its popups one after another: at the start, after the background, after a level.
#pragma once

#include "src/marbo_proj/features/events.h"

namespace z5 {

class z5MainTabTaskHandler {
public:
    void onNavigatorFirstEnterDone();
    void onApplicationDidEnterForeground(const GameFlowEvent::ApplicationDidEnterForeground& event);
    void onGameQuit(const z5GamePlayData& playData);

    bool isRunAppDidLaunchTasks() const { return isLaunching; }
    bool isRunGameQuitTasks() const { return isSettling; }

private:
    bool isLaunching = false;
    bool isSettling = false;
    vestra::Lifetime lifetime;
};

}
