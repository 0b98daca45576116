// The transition into and out of a level: it covers the screen, the level starts or ends behind it, and it uncovers again.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/common/level_module.h"

namespace z5 {

class z5GameLoadAdapter : public LevelModule {
public:
    void loadingBeforeStartGame(bool startAtOnce, bool restart);
    void loadingBeforeQuitGame(bool startAtOnce);

    void onStart(const z5GameStartParams& given) override { start = given; }

private:
    enum class Purpose { start, restart, quit };
    enum class Motion { none, covering, uncovering };

    void startWithoutWindow();
    void beginLoad(Purpose newPurpose);
    void onCovered();
    void onUncovered();

    z5GameStartParams start;
    Purpose purpose = Purpose::start;
    Motion motion = Motion::none;
    kivutils::ScriptScene window;
};

}
