/*
 * Links the level's events to the FailSystem, which counts the revives. A fresh start, a loss and
 * a win clear the count, while a restart or recovery keeps it. It also reports how often each
 * revive window has popped up.
 */
#include "src/marbo_game/phases/fail/fail_adapter.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"
#include "src/debug/lib_debug.h"
#include "src/marbo_game/common/game_notify.h"

namespace z5 {

namespace {

constexpr const char* debugLayerName = "z5GameFailAdapter::DebugLayer";

}

// A restart and a return to the saved board belong to the same attempt.
void z5GameFailAdapter::onStart(const z5GameStartParams& start)
{
    if (!start.isRestart && !start.isRecover)
        system.clearReliveCounts();
    // The name is looked up first, so a restart without onQuit does not add a second layer.
    if (zaroz::LibDebug::getInstance()->isEnable() && popupLayer() && !popupLayer()->getChildByName(debugLayerName)) {
        vestra::Node* layer = vestra::Node::create();
        layer->setContentSize(vestra::Director::getInstance()->getWindowSize());
        popupLayer()->addChild(layer, 0, debugLayerName);
    }
}

void z5GameFailAdapter::onQuit()
{
    if (popupLayer())
        popupLayer()->removeChildByName(debugLayerName);
}

// Translates the way a level was lost into the kind of revive offered for it. Other types are not
// counted.
void z5GameFailAdapter::addRelivePopCounts(z5GameOverType type)
{
    if (type == z5GameOverType::otherFailure)
        system.addRelivePopCounts(FailSysReliveType::enhance);
    else if (type == z5GameOverType::noMove)
        system.addRelivePopCounts(FailSysReliveType::refresh);
    else if (type == z5GameOverType::outOfTime)
        system.addRelivePopCounts(FailSysReliveType::time);
}

void z5GameFailAdapter::onClickRetryButton() { notify().onBeforeStartTasksInner(PlayAgain::fromFailPage); }

void z5GameFailAdapter::sendRelivePopCounts(FailSysReliveType type, int total)
{
    struct Line {
        const char *platform, *event, *parameter;
    };
    static constexpr Line lines[] {
        { "GT", "customInt11", "加强复活弹出次数" },
        { "统计", "customInt10", "刷新复活弹出次数" },
        { "统计", "customInt9", "加时复活弹出次数" },
    };
    // The enum value is the index, so the rows above must stay in the order of FailSysReliveType,
    // and a new kind needs a row of its own.
    const Line& line = lines[static_cast<size_t>(type)];
    zaroz::LibDebug::getInstance()->visualLog(line.platform, line.event, { { line.parameter, std::to_string(total) } });
}

}
