/*
 * Shows the pause button during a level and, on a tap, pauses the game and opens the window. From
 * there the player resumes, replays or goes home, and flips the sound and vibration switches,
 * whose state lives in KivWise and is passed on to the protocol. isPlaying guards the button: it
 * is set at the start and cleared as soon as the level ends.
 */
#include "src/marbo_game/hud/pause_adapter.h"

#include "platform/engine/device/audio_engine.h"
#include "platform/engine/file/user_defaults.h"
#include "src/audio/kiv_wise.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/common/game_notify.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptScene;

namespace z5 {
namespace {

constexpr char pauseDataKey[] = "PauseModuleData_2025_05_21";

const char* pauseWindowFile()
{
    // The vibration group is asked first, so its window is used whatever the template type is.
    const KivABTest& group = *KivABTest::getInstance();
    if (group.isClickVibration())
        return "JRQ_暂停模块_弹窗_暂停页.quendo";
    if (group.getTemplateType() != 0)
        return "JRQ_暂停模块_弹窗_暂停页_改为主页按钮.quendo";
    return "JRQ_暂停模块_弹窗_暂停页_删除震动按钮.quendo";
}

}

void z5GamePauseAdapter::onStart(const z5GameStartParams&)
{
    isPlaying = true;
    // A restart may come without onQuit, so a window left over from the last attempt is closed
    // here.
    window.close();
    button = openCentred(
        nodes.pauseButton.get(), "JRQ_暂停模块_按钮_暂停.quendo", { { "点击暂停按钮", [this] { onClickPauseButton(); } } });
}

void z5GamePauseAdapter::onQuit()
{
    isPlaying = false;
    button.close();
    destoryWindow();
}

void z5GamePauseAdapter::onClickPauseButton()
{
    // Also refuses while the revive tasks run, so that the pause window does not open in the
    // middle of them.
    if (!isPlaying || notify().isRunGameReliveTasks())
        return;
    vibrateForTap();
    protocol().pauseGame();
    createWindow();
}

void z5GamePauseAdapter::createWindow()
{
    // For the ways out of the level: the window is gone before the action runs, and the game is
    // not resumed.
    const auto leaveAnd = [this](Done action) {
        return [this, action] {
            window.closeSoftly();
            destoryWindow();
            action();
        };
    };
    const auto goOn = [this] { // Called after the window's exit animation.
        destoryWindow();
        protocol().resumeGame();
    };
    // Each switch sends one of two notifications, for on and for off. Either one flips the setting.
    window = ScriptScene::openOnce(popupLayer(), pauseWindowFile(),
        {
            { "按钮被点击了", vibrateForTap },
            { "音乐开启", [this] { switchBGMEnable(); } },
            { "音乐关闭", [this] { switchBGMEnable(); } },
            { "音效开启", [this] { switchSFXEnable(); } },
            { "音效关闭", [this] { switchSFXEnable(); } },
            { "震动开启", [this] { switchVibrateEnable(); } },
            { "震动关闭", [this] { switchVibrateEnable(); } },
            { "游戏继续", goOn },
            { "游戏重玩", leaveAnd([this] { notify().onBeforeQuitTasks(); }) },
            { "返回主页", leaveAnd([this] { notify().onBackHome(); }) },
        });
    const KivWise& sound = *KivWise::getInstance();
    // The script gets the switch states as the numbers 0 and 1, hence the conversion from bool.
    window.set("P-音乐按钮状态", int { sound.isBGMEnable() });
    window.set("P-音效按钮状态", int { sound.isSFXEnable() });
    window.set("P-震动按钮状态", int { sound.isVibrateEnable() });
    // The loss of a life is announced only if the player's group plays with lives and there is one
    // to lose.
    window.set("P-是否扣除生命", KivABTest::getInstance()->isPlayedWithLives() && host().getLifeInfo().canLoseOne());
    window.run("暂停页面初始化");
}

void z5GamePauseAdapter::destoryWindow()
{
    // The scene goes first, so that its pictures are no longer shown when their texture is
    // removed.
    window.close();
    _LibTexture.removeTexture("JRQ_暂停模块_图片资源.plist", true);
}

void z5GamePauseAdapter::switchBGMEnable()
{
    // The new state comes from the stored one and not from the notification's name, so the setting
    // decides even if the window shows something else.
    const bool on = !KivWise::getInstance()->isBGMEnable();
    KivWise::getInstance()->setBGMEnable(on);
    protocol().onMusicSwitch();
    protocol().setMusicEnable(on);
}

void z5GamePauseAdapter::switchSFXEnable()
{
    const bool on = !KivWise::getInstance()->isSFXEnable();
    KivWise::getInstance()->setSFXEnable(on);
    // Effects that are played through the engine's own audio need the switch too, besides KivWise.
    vestra::AudioEngine::setEnabled(on);
    protocol().setSoundEnable(on);
}

void z5GamePauseAdapter::switchVibrateEnable()
{
    const bool on = !KivWise::getInstance()->isVibrateEnable();
    protocol().setVibrateEnable(on);
    KivWise::getInstance()->setVibrateEnable(on);
}

void PauseModuleData::loadData()
{
    std::string error;
    const auto record = json11::Json::parse(vestra::UserDefaults::getInstance()->getStringForKey(pauseDataKey, ""), error);
    // If the text cannot be parsed, isVibrate keeps its value, which is false in a new object. A
    // record without the key reads as false.
    if (error.empty())
        isVibrate = record["isVibrate"].bool_value();
}

void PauseModuleData::saveData() const
{
    const json11::Json record = json11::Json::object { { "isVibrate", isVibrate } };
    vestra::UserDefaults::getInstance()->setStringForKey(pauseDataKey, record.dump());
    vestra::UserDefaults::getInstance()->flush();
}

}
