// The pause button and its window, with the switches for music, sounds and vibration and the ways out of the level.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_game/common/level_module.h"

namespace z5 {

class z5GamePauseAdapter : public LevelModule {
public:
    void onStart(const z5GameStartParams&) override;
    void onFail(const z5GameOverParams&) override { isPlaying = false; }
    void onSucceed(const z5GameOverParams&) override { isPlaying = false; }
    void onUserBreak(const z5GameOverParams&) override { isPlaying = false; }
    void onQuit() override;

private:
    void onClickPauseButton();
    void createWindow();
    void destoryWindow();
    void switchBGMEnable();
    void switchSFXEnable();
    void switchVibrateEnable();

    bool isPlaying = false; // a level that has ended cannot be paused
    kivutils::ScriptScene button, window;
};

// The pause window's own stored switch. The window shows that of the sound engine instead.
struct PauseModuleData {
    PauseModuleData() { loadData(); }
    void loadData();
    void saveData() const;

    bool isVibrate = false;
};

}
