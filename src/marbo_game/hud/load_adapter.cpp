/*
 * Runs the transition as a small state machine: none, covering, uncovering and back to none,
 * driven by the two animation events of the window. The protocol is called once the screen is
 * covered, and onDidStart follows when it is clear again, except after quitting. The window-less
 * start does both at once.
 */
#include "src/marbo_game/hud/load_adapter.h"

#include "src/marbo_game/common/game_notify.h"
#include "src/marbo_game/common/game_protocol.h"

namespace z5 {
namespace {

constexpr float transitionLingersSeconds = 0.2F;

}

void z5GameLoadAdapter::loadingBeforeStartGame(bool startAtOnce, bool restart)
{
    startAtOnce ? startWithoutWindow() : beginLoad(restart ? Purpose::restart : Purpose::start);
}

void z5GameLoadAdapter::loadingBeforeQuitGame(bool startAtOnce) { startAtOnce ? startWithoutWindow() : beginLoad(Purpose::quit); }

void z5GameLoadAdapter::startWithoutWindow()
{
    protocol().startGame();
    notify().onDidStart(start);
}

// While the screen is being covered, a further request only changes what will happen behind it.
void z5GameLoadAdapter::beginLoad(Purpose newPurpose)
{
    // Ends the running transition first, with its onDidStart if it led into a level. This must
    // precede the change of purpose, which onUncovered still reads.
    if (motion == Motion::uncovering) {
        window.close();
        onUncovered();
    }
    purpose = newPurpose;
    if (motion == Motion::covering && window)
        return;

    motion = Motion::covering;
    window = kivutils::ScriptScene::open(nodes.rootNode.get(), "JRQ_游戏加载模块_过渡动画.quendo",
        { { "加载动画进入播放完毕", [this] { onCovered(); } }, { "加载动画退出播放完毕", [this] { onUncovered(); } } });
    // Without a window no animation event will arrive, so both steps are taken here and the level
    // still starts or ends.
    if (!window) {
        onCovered();
        return onUncovered();
    }
    window.set("P-游戏难度", difficultyName(protocol().getHardLevel()));
    window.set("P-是否进入关卡", purpose != Purpose::quit);
    window.run("加载页面进入");
}

void z5GameLoadAdapter::onCovered()
{
    // Ignores an event that does not fit the present state, so the level is not started twice.
    if (motion != Motion::covering)
        return;
    motion = Motion::uncovering;
    switch (purpose) {
    case Purpose::start: protocol().startGame(); break;
    case Purpose::restart: protocol().restartGame(true); break;
    case Purpose::quit: protocol().quitGame(); break;
    }
    if (motion == Motion::uncovering) // The host may have begun the next transition meanwhile.
        window.run("加载页面退出");
}

void z5GameLoadAdapter::onUncovered()
{
    if (motion != Motion::uncovering)
        return;
    motion = Motion::none;
    window.closeAfter(transitionLingersSeconds);
    if (purpose != Purpose::quit)
        notify().onDidStart(start);
}

}
