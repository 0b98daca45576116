/*
 * Leads a level from its start to the quit and tells the modules of each event in a fixed order.
 * The stage guards the course: onStart sets it to playing, the first of win, failure and break
 * moves it on, and onQuit sets it back to outside. Modules hear of an end before the host does, so
 * the host can rely on their updated state. Setting up comes first, since the modules, the
 * protocol and the notifier share the parameters, and the modules get their anchors from the
 * layout.
 */
#include "src/marbo_game/control/game_control.h"

#include "platform/engine/scene/node.h"
#include "platform/store/batch.h"

#include <algorithm>

namespace z5 {

z5GameControl::z5GameControl(LevelPhases phases) { static_cast<LevelPhases&>(modules) = std::move(phases); }

z5GameControl::~z5GameControl() = default;

// --- The orders in which the modules hear of an event -----------------------------------------------------------------

z5GameControl::Modules z5GameControl::allModules()
{
    auto& m = modules;
    // This list alone holds the two prestart modules. They take part in setting up, but the orders
    // below leave them out of the level's events.
    return { m.winStreak.get(), &m.pause, &m.board, m.succeed.get(), m.fail.get(), &m.bars, m.status.get(), &m.loading,
        &m.boosters, m.prestartOuter.get(), m.prestartInner.get(), m.prequit.get(), m.prefail.get() };
}

z5GameControl::Modules z5GameControl::usualOrder()
{
    auto& m = modules;
    return { m.winStreak.get(), &m.pause, m.prequit.get(), m.prefail.get(), &m.board, m.succeed.get(), m.fail.get(),
        m.status.get(), &m.bars, &m.loading, &m.boosters };
}

// The win streak comes last, so that all others see the count from before this level.
z5GameControl::Modules z5GameControl::boardFirstOrder()
{
    auto& m = modules;
    return { &m.board, m.fail.get(), &m.pause, m.prefail.get(), m.prequit.get(), &m.loading, &m.bars, m.status.get(),
        m.succeed.get(), &m.boosters, m.winStreak.get() };
}

// --- Setting up -------------------------------------------------------------------------------------------------------

void z5GameControl::prepareData()
{
    for (LevelModule* module : allModules())
        module->prepareData(dataCenter);
    // Reading waits until all modules have been given the data center.
    dataCenter.readData();
}

void z5GameControl::setUp(const z5GameSystemParams& given)
{
    // The object is assigned in place, because the notifier and the debug panel hold references to
    // it.
    params = { given };
    // The flags are set even when the game is not open. A group id outside 1 to 5 leaves them all
    // inactive.
    for (z5GameGroupFlag* flag : { &_z5GameGroup1, &_z5GameGroup2, &_z5GameGroup3, &_z5GameGroup4, &_z5GameGroup5 })
        flag->active = flag->id == params.groupID;
    if (!params.isOpen)
        return;
    params.view = &view;
    params.recorder = &recorder;
    params.protocol = &protocol;
    params.notify = &notify;
    params.dataCenter = &dataCenter;
    for (LevelModule* module : allModules())
        module->setUp(params);
}

std::vector<std::string> z5GameControl::getPreloadRes() const
{
    std::vector<std::string> files;
    // The element type is spelled out because the three pointers differ in type.
    for (const LevelModule* module :
        std::initializer_list<const LevelModule*> { &modules.board, modules.status.get(), modules.prestartOuter.get() })
        std::ranges::copy(module->getPreloadRes(), std::back_inserter(files));
    return files;
}

void z5GameControl::setPosNodes(const z5GameSystemNodes& given)
{
    nodes = given;
    view.createLayout(nodes.rootNode.get());
    // The anchors come from the layout, which therefore has to be created first.
    const LevelNodes anchors = view.getPosNodes(nodes);
    for (LevelModule* module : allModules())
        module->setPosNodes(anchors);
}

// --- A level ----------------------------------------------------------------------------------------------------------

void z5GameControl::onStart(z5GameStartParams start)
{
    // Only the base part of the start is replaced by what the host returns; the fields added by
    // the derived type keep the caller's values.
    static_cast<z5GameStartInfo&>(start) = params.gameDelegate->onGameStart();
    start.isNoBoard = params.boardType == z5GameBoardType::none;
    // The stage is set before the modules are told, since end() turns down an end reported in any
    // other stage.
    stage = Stage::playing;

    // Loading hears of the start ahead of the others and before the background is shown, so the
    // loop skips it.
    modules.loading.onStart(start);
    view.show(modules.board.getSkinInfoByID(start.backgroundIndex).pictureName1);
    for (LevelModule* module : usualOrder()) {
        if (module != &modules.loading)
            module->onStart(start);
    }
    debugPanel.addDebugNodes(nodes.rootNode.get());
    if (!modules.board.hasGame())
        leaveUnreadableLevel();
}

// The player must not lose a life for a damaged level, so neither a failure nor a break is reported. The host is still inside
// its call that starts the level, so the level is left in the next frame.
void z5GameControl::leaveUnreadableLevel()
{
    stage = Stage::unreadable;
    vestra::runOnEngineThread(life.guard([this] {
        // By the next frame the level may have been quit or started anew, and then this late call
        // must not close it.
        if (stage != Stage::unreadable)
            return;
        onQuit();
        // The notice comes after the quit, because onQuit takes down the game view.
        view.showUnreadableNotice();
    }));
}

void z5GameControl::onPause()
{
    for (LevelModule* module : usualOrder())
        module->onPause();
}

void z5GameControl::onResume()
{
    Modules order = usualOrder();
    // Swaps two entries of the usual order: on a resume the bars come before the status, while on
    // a pause the status comes first.
    std::iter_swap(std::ranges::find(order, modules.status.get()), std::ranges::find(order, &modules.bars));
    for (LevelModule* module : order)
        module->onResume();
}

// Only the board is told. The protocol resumes the modules afterwards.
void z5GameControl::onRelive(const z5GameReliveParams& relive) { modules.board.onRelive(relive); }

bool z5GameControl::end(Stage outcome)
{
    if (stage != Stage::playing)
        return false;
    // The stage changes before any module is told, so an end reported from within a module's
    // handler is turned down.
    stage = outcome;
    return true;
}

void z5GameControl::onFail(const z5GameOverParams& over)
{
    if (!end(Stage::lost))
        return;
    for (LevelModule* module : usualOrder())
        module->onFail(over);
    notify.onDidFail();
    params.gameDelegate->onGameFail(over);
}

void z5GameControl::onSucceed(z5GameOverParams over)
{
    if (!end(Stage::won))
        return;
    for (LevelModule* module : boardFirstOrder())
        module->onSucceed(over);
    // The modules were given the count from before the win. It is read anew here for the host,
    // after the win streak has heard of the win as the last in the order.
    over.winStreakCount = modules.winStreak->getWinStreakCount();
    params.gameDelegate->onGameSucceed(over);
    notify.onDidSucceed();
}

void z5GameControl::onUserBreak(const z5GameOverParams& over)
{
    // A break counts as a loss for the stage, so the quit after it asks for the ad too.
    if (!end(Stage::lost))
        return;
    for (LevelModule* module : boardFirstOrder())
        module->onUserBreak(over);
    params.gameDelegate->onGameBreak(over);
}

void z5GameControl::onQuit()
{
    // The stage is reset first, so a second quit, even one made from a handler below, returns at
    // once. A level that was won or could not be read asks for no ad.
    const Stage left = std::exchange(stage, Stage::outside);
    if (left == Stage::outside)
        return;
    if (left == Stage::playing || left == Stage::lost)
        params.gameDelegate->showInterAD(
            z5GameADType::after, [] {}, [] {});
    for (LevelModule* module : usualOrder())
        module->onQuit();
    view.destoryGameView();
    debugPanel.removeDebugNodes();
    params.gameDelegate->onGameQuit();
}

void z5GameControl::saveTogether(const Done& change)
{
    // The batch lives until the function returns, so the change and the three saves after it all
    // fall within its life.
    const kv::Batch together;
    change();
    modules.board.saveNow();
    dataCenter.saveDataNoDelay();
    params.gameDelegate->saveNow();
}

void z5GameControl::removePlayerNodes()
{
    if (nodes.rootNode)
        nodes.rootNode->removeChildByName("z5GameControl播放器定位点");
}

}
