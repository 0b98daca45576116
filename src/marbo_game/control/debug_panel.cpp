/*
 * Hangs a layer of test buttons on the root node of a level and lets them act on the modules, the
 * protocol or the host. addDebugNodes makes the layer and fills its columns, where DebugColumn
 * turns a side and a height into the place of a widget. Some buttons act at once; others change a
 * counter in the panel, which a further button or the end of a drag applies. The parameters must
 * be set up first, as addCheats follows the protocol pointer.
 */
#include "src/marbo_game/control/debug_panel.h"

#include "platform/base/clock.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/widget/edit_box.h"
#include "src/debug/lib_debug.h"
#include "src/kiv_core/text.h"
#include "src/marbo_game/control/game_control.h"

#include <fmt/core.h>

using vestra::Director;
using vestra::EditBox;
using vestra::Node;
using vestra::Weak;
using zaroz::LibDebug;

namespace z5 {
namespace {

constexpr int secondsAHalfHour = 1800;

// Widgets along one edge of the layer. Heights are in percent.
struct DebugColumn {
    enum Side { left, right };

    void button(float y, const LibDebug::Title& title, const Done& action) const
    {
        LibDebug::getInstance()->addClickButton(page, layer, place(y), anchor(), action, title);
    }
    // Splits the two directions into step(1) and step(-1), so a caller needs just one function
    // that adds the signed step.
    void dragButton(float y, const LibDebug::Title& title, const std::function<void(int)>& step, const Done& release) const
    {
        LibDebug::getInstance()->addDragButton(
            page, layer, place(y), anchor(), [step] { step(1); }, [step] { step(-1); }, release, title);
    }
    Weak<EditBox> input(float y) const { return LibDebug::getInstance()->addDebugInput(page, layer, place(y), anchor(), "0"); }

    // Place and anchor use the same edge: the left side gives x 0 with anchor 0, the right side x
    // 100 with anchor 1.
    vestra::Vec2 place(float y) const { return { side == left ? 0.F : 100.F, y }; }
    vestra::Vec2 anchor() const { return { side == left ? 0.F : 1.F, 0.5F }; }

    Node* layer;
    Side side;
    const char* page = "主游戏";
};

// The box is held weakly, so the text is empty once the box is gone.
std::string textOf(const Weak<EditBox>& input) { return input ? input->getText() : ""; }

void wipeAndEnd(float)
{
    Director::getInstance()->end();
    LibDebug::getInstance()->clearAppData();
}

}

void DebugPanel::addDebugNodes(Node* root)
{
    // While the layer stands, a second call adds nothing, so a restart without a quit does not
    // double the buttons.
    if (!params.isDebug || layer || !root)
        return;
    layer = Node::create();
    layer->setContentSize(Director::getInstance()->getWindowSize());
    // The panel holds the layer weakly, so it is the root that keeps it from here on.
    root->addChild(layer.get(), 0, layerName);
    addTools();
    addClock();
    addCheats();
    addStrategyPage();
}

void DebugPanel::removeDebugNodes()
{
    // The member is emptied before the node goes. With no layer left this does nothing, so the
    // destructor may call it after a quit.
    if (Node* old = std::exchange(layer, nullptr).get())
        old->removeFromParent();
}

void DebugPanel::addTools()
{
    const DebugColumn column { layer.get(), DebugColumn::right };
    column.button(90, "图集", [] { LibDebug::getInstance()->visualLogMemory(); });
    column.button(85, "删档", [this] { layer->scheduleOnce(wipeAndEnd, 0.5F, "删档"); });
    column.button(45, "消一层", [this] { modules.board.removeFrontTilesAll(); });
    column.button(40, "内存泄漏", [this] { LibDebug::getInstance()->visualLog(params.gameDelegate->getOuterLeakLog()); });
    column.button(35, "模拟消除一次", [this] { modules.bars.clearTEST(); });
    column.button(30, "模拟只有十秒", [this] { modules.status->refreshTimerLabel(10); });
    column.button(25, "模拟连胜加时间", [this] { modules.status->flyAddTimeAni(100, [] {}); });
}

void DebugPanel::addClock()
{
    const DebugColumn column { layer.get(), DebugColumn::right };
    column.button(70, "前一天", [this] { --pendingDays; });
    column.button(65, "后一天", [this] { ++pendingDays; });
    column.button(60, "-30min", [this] { --pendingHalfHours; });
    column.button(55, "+30min", [this] { ++pendingHalfHours; });
    // The title is a function, so it reads the counters when it is called and not when the button
    // is made.
    const auto pending = [this](auto*) { return fmt::format("时间:+{}day,+{}min", pendingDays, pendingHalfHours); };
    column.button(50, pending, [this] { shiftClock(); });
}

void DebugPanel::shiftClock()
{
    // Both counters return to zero as they are read, so a second press shifts nothing. One day
    // forward and two half hours back make secondsPerDay - 3600.
    const int seconds
        = std::exchange(pendingDays, 0) * os::clock::secondsPerDay + std::exchange(pendingHalfHours, 0) * secondsAHalfHour;
    if (seconds == 0)
        return;
    // The host shifts the clock before the new day is announced, so that whoever hears of it can
    // read the shifted time.
    params.gameDelegate->shiftClock(seconds);
    params.notify->onDayChange();
}

void DebugPanel::addCheats()
{
    const DebugColumn column { layer.get(), DebugColumn::left };
    // These references name objects that outlive this call, so the callbacks below may capture
    // them by reference.
    z5GameBoardTemplate& board = modules.board;
    z5GameProtocol& protocol = *params.protocol;
    vestra::Scheduler& timers = *Director::getInstance()->getScheduler();

    const auto failures = [&board](auto*) { return fmt::format("失败数:{}", board.getNowLevelFailCount()); };
    column.button(70, "重置失败", [&board] { board.setFailCounts(0); });
    column.button(65, failures, [&board] { board.setFailCounts(board.getNowLevelFailCount() + 1); });

    const auto revivals = [&protocol](auto*) { return fmt::format("复活数:{}", protocol.getReliveCounts()); };
    column.button(60, revivals, [&protocol] { protocol.addReliveCounts(); });

    const auto delta = [this](auto*) { return fmt::format("时间:{:+}", timeDelta); };
    const auto changeDelta = [this](int step) { timeDelta += step; };
    // The release applies the delta but does not reset it: after -30, a second release without a
    // step hands over -30 again.
    column.dragButton(55, delta, changeDelta, [this] { modules.board.addTime(timeDelta); });

    const auto speed = [&timers](auto*) { return fmt::format("变速{:.1f}", timers.getTimeScale()); };
    const auto changeSpeed
        = [&timers](int step) { timers.setTimeScale(timers.getTimeScale() + 0.1F * static_cast<float>(step)); };
    column.dragButton(50, speed, changeSpeed, [] {});

    const auto level = [&protocol](auto*) { return fmt::format("关卡:{}", protocol.getLevelID()); };
    // The box is made in the capture, and its text is read at the press. The level id is set
    // before the loading begins, because makeStartParams takes it from the status.
    column.button(40, level, [this, &protocol, wanted = column.input(45)] {
        modules.status->setLevelID(kivcore::leadingInt(textOf(wanted)));
        protocol.loadingBeforeStartGame(LevelStart::atOnce);
    });
}

void DebugPanel::addStrategyPage()
{
    const DebugColumn column { layer.get(), DebugColumn::left, "渥峦策略" };
    column.button(45, "信息面板", [this] { LibDebug::getInstance()->visualLog(modules.board.getDebugLog()); });
    const Weak<EditBox> skill = column.input(40);
    const auto title = [skill](auto*) { return "skillTime:" + textOf(skill); };
    column.button(35, title, [this, skill] { modules.board.setUserSkillTime(kivcore::leadingInt(textOf(skill))); });
}

}
