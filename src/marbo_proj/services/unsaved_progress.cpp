/*
 * Checks once a second whether the player's store has refused a write, and at the first refusal
 * shows a notice and ends its own timer.
 */
#include "src/marbo_proj/services/unsaved_progress.h"

#include "platform/store/store.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/kivutils/script_scene.h"

#include <limits>

namespace z5 {

namespace {

constexpr float secondsBetweenLooks = 1, secondsOfNotice = 6;
constexpr const char* timerKey = "watchForUnsavedProgress";

}

void watchForUnsavedProgress(vestra::Node* scene)
{
    // Captures the bare scene pointer, so the timer must not outlive the scene.
    const auto look = [scene](float) {
        if (!DataSave::getInstance()->SyncSpace()->getMMKV()->hasRefusedWrites())
            return;
        kivutils::ScriptScene notice = kivutils::ScriptScene::open(scene, "Z5P_存储模块_提示_无法保存.quendo");
        if (notice) // No window may cover it.
            notice.node()->setLocalZOrder(std::numeric_limits<int>::max());
        notice.run("显示提示");
        notice.closeAfter(secondsOfNotice);
        // Without this, each later look would open another notice, since the check runs every
        // second.
        scene->unschedule(timerKey);
    };
    scene->schedule(look, secondsBetweenLooks, timerKey);
}

}
