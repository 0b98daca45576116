// The game as the engine sees it. vestraStart() makes the one object; a host then calls its launch().
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/gl_view.h"

#include <thread>

namespace z5 {

// Nothing that matters lies outside 1080 x 2080 points within the safe area.
struct DesignResolution {
    vestra::Size size;
    vestra::ResolutionPolicy policy;

    static DesignResolution forScreen(vestra::Size pixels, vestra::Vec2 safeAreaShares);
};

class z5Application : public vestra::Application {
public:
    ~z5Application() override;

    void onGLContext() override;
    bool onLaunch() override;
    void onBackground() override;
    void onForeground() override;
    void onTerminate() override;

protected:
    bool setUpEngine(); // False when there is no window to be had.

private:
    std::jthread regionCheck;
};

}
