// Starts the services of the game in their order, then the navigator behind the loading screen.
#pragma once

#include "src/marbo_proj/start/loading_tool.h"

#include <memory>

namespace z5 {

class z5Navigator;

class z5Launcher {
public:
    static z5Launcher* getInstance();
    z5Launcher();
    ~z5Launcher();

    void startGame();
    void applicationDidEnterBackground();
    void applicationWillEnterForeground();

    // These two are all that a scene file needs in order to play.
    static void _initTressil();
    static void _initVestra();

private:
    void _initGameEnvironment();
    void _initCoreTools();

    std::unique_ptr<z5Navigator> navigator;
    z5LoadingTool loading;
};

}
