#include "app/game_start.h"

#include "app/scene_viewer.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/start/game_application.h"
#include "src/marbo_proj/start/launcher.h"

namespace {

// The game's engine and scripts, without the game.
class SceneViewerApplication : public z5::z5Application {
public:
    explicit SceneViewerApplication(GameStart start) : start(std::move(start)) { }

private:
    bool onLaunch() override
    {
        if (!setUpEngine())
            return false;
        z5::z5Launcher::_initTressil();
        z5::z5Launcher::_initVestra();
        vestra::Director::getInstance()->runScene(scenesToLookAt(start));
        return true;
    }
    void onBackground() override { }
    void onForeground() override { }

    const GameStart start;
};

}

vestra::Application& createApplication(const GameStart& start)
{
    if (start.group)
        z5::VersionConfig::current() = z5::VersionConfig::only(static_cast<int>(*start.group));
    if (start.scene.empty()) {
        vestraStart();
    } else {
        DataSave::install();
        new SceneViewerApplication(start); // It lives as long as the process.
    }
    return *vestra::Application::getInstance();
}

bool launchApplication(vestra::Application& application, const GameStart& start)
{
    if (!application.launch())
        return false;
    // No frame has run yet, so the game has read its data but not decided what to show.
    if (start.level)
        z5::feature<z5::IGamePlayFeature>().setLevelID(static_cast<int>(*start.level));
    return true;
}
