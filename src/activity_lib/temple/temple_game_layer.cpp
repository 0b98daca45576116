/*
 * Runs the temple page as an exchange between its scene, the host's dig game and the saved stage.
 * The scene asks for a stage and names its slots, the host builds the board, and a collected gem
 * flies until the scene reports its landing. When the last slot is filled, the stage number is
 * saved and the scene plays the completion. Closing goes through an exit animation, after which
 * held packs are given, the host is told and the entry is refreshed.
 */
#include "src/activity_lib/temple/temple_game_layer.h"

#include "platform/engine/widget/control.h"
#include "platform/store/batch.h"
#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <fmt/core.h>

namespace actlib {

namespace {

constexpr int templeEffectsZ = 10000;

void letTouchesThrough(const ScriptCall& call)
{
    if (auto* button = dynamic_cast<vestra::Control*>(call.node))
        button->setControlSwallowTouches(false);
}

}

HTempleGameLayer::HTempleGameLayer(HTempleRunTime* runtime, Done onClosed)
    : runtime(runtime)
    , delegate(runtime->templeDelegate())
    , onClosed(std::move(onClosed))
{
}

void HTempleGameLayer::show()
{
    if (!open(runtime->parentNode.get(), "隐藏神庙活动_活动界面", answers()))
        return callIfSet(onClosed);
    runtime->gameLayer = this;
    topEffectNode->setContentSize(scene.node()->getContentSize());
    scene.node()->addChild(topEffectNode, templeEffectsZ);
    fireworks = kivutils::QCoreLayer::Layer("隐藏神庙活动_特效层_全屏烟花");
    // The script's variables are set before its initial run, which may read them.
    scene.set("P-当前阶段", stage());
    scene.set("P-是否结束", isOver());
    scene.run("初始化");
}

vestra::Node* HTempleGameLayer::getTargetNode(int instanceId) const
{
    // The lookup takes two steps, from object id to slot name and from name to the slot on screen.
    // The second can fail while the scene has not yet added its slots, and at() would then throw.
    const auto name = stageConf().slots.find(instanceId);
    return name != stageConf().slots.end() && slots.contains(name->second) ? slots.at(name->second).node.get() : nullptr;
}

void HTempleGameLayer::onCollected(int instanceId)
{
    if (stageConf().slots.contains(instanceId))
        scene.run("获得宝石", {}, { { "宝石名字", stageConf().slots.at(instanceId) } });
    if (guide)
        guide->onCollected();
}

ScriptTable HTempleGameLayer::answers()
{
    const auto showTime
        = [this](const ScriptCall& call) { showCountdown(call.node, this, [this] { return runtime->secondsLeftToShow(); }); };
    return {
        { "绑定倒计时", showTime },
        { "加载游戏", [this](const ScriptCall& call) { loadStage(call); } },
        { "插槽", [this](const ScriptCall& call) { addSlot(call); } },
        { "游戏开始", [this](const ScriptCall& call) { startGame(call.value == "init"); } },
        { "点击揭示全部按钮", [this] { delegate ? delegate->quickPassGame() : void(); } },
        { "获得宝石结束", [this](const ScriptCall& call) { fillSlot(call.value); } },
        { "打开机关大门结束", [this] { slots.clear(); } },
        { "游戏通关", [this] { playFireworks(); } },
        { "刷新宝箱状态", [this](const ScriptCall& call) { boxes.showState(call); } },
        { "点击宝箱", [this](const ScriptCall& call) { boxes.toggleTip(call); } },
        { "点击宝箱按钮", [this](const ScriptCall& call) { boxes.claim(call); } },
        { "点击全屏按钮", [this] { boxes.hideTip(); } },
        { "允许向下穿透", letTouchesThrough },
        { "点击活动详情按钮", [this] { showRules(); } },
        { "点击关闭按钮", [this] { startClosing(); } },
        { "界面关闭", [this] { closed(); } },
    };
}

// --- A stage ----------------------------------------------------------------------------------------------------------

void HTempleGameLayer::loadStage(const ScriptCall& call)
{
    const int number = kivcore::leadingInt(call.value);
    scene.set("P-当前阶段", number);
    // The script counts stages from 1 and the table from 0, so stage 1 reads entry 0. The host
    // gets true for the page's first load and false for later ones.
    if (delegate)
        delegate->createStage(runtime->stageConf.getStageConfig(number - 1).level, std::exchange(firstLoad, false), call.node);
}

void HTempleGameLayer::addSlot(const ScriptCall& call)
{
    const auto& names = stageConf().slots;
    const auto named = std::ranges::find_if(names, [&call](const auto& slot) { return slot.second == call.value; });
    // The host knows objects by id and the scene knows slots by name, so the name is searched
    // backwards. A name outside the stage is asked about as -1.
    const bool isFilled = delegate && delegate->isObjectCollected(named != names.end() ? named->first : -1);
    slots[call.value] = { call.node, isFilled };
    ScriptScene::of(call.scripts->getRootNode())
        .run(fmt::format("机关{}更新宝石状态", stage()), {}, { { "已获得", yesOrNo(isFilled) }, { "宝石名字", call.value } });
}

void HTempleGameLayer::startGame(bool isFirstStart)
{
    // After the last stage the number is one past the table, for example 6 with five stages, and
    // there is no board to start.
    if (stage() > runtime->stageConf.getStageCount() || !delegate)
        return;
    if (isFirstStart) {
        // The player left, or the game was killed, while the last gem was flying.
        if (areAllSlotsFilled())
            completeStage();
        delegate->onGameEnter();
        if (!runtime->saved().isPlayedGuide())
            startGuide();
    }
    setQuickPassButton(delegate->isQuickPassGame());
    delegate->onGameStart();
}

// The guide waits for its gem to arrive, so it cannot run on a board that has been dug already.
void HTempleGameLayer::startGuide()
{
    // The mark is set before the checks below, so a player whose board is already dug does not get
    // the guide on a later visit either.
    runtime->saved().setIsPlayedGuide(true);
    if (stage() > 1 || std::ranges::any_of(slots, [](const auto& slot) { return slot.second.isFilled; }))
        return;
    const auto made = vestra::makeRef<HTemplePlayGuide>();
    guide = made.get();
    // The guide outlives this function through the scene, as the member is just a weak reference.
    // The guard keeps a late step from reaching a page that is gone.
    made->show(scene.node(), delegate.get(), vestra::guard(this, [this](int step) { playGuide(step); }));
}

// What lands while the page closes counts at the next visit, or with the end of the round.
void HTempleGameLayer::fillSlot(const std::string& name)
{
    // The order of the tests matters. While closing, the slot is left untouched; a second landing
    // in the same slot finds it filled and cannot complete the stage twice. With two of three
    // slots filled, the third landing sets its flag first and then finds the set full.
    if (!isClosing && !std::exchange(slots[name].isFilled, true) && areAllSlotsFilled())
        completeStage();
}

bool HTempleGameLayer::areAllSlotsFilled() const
{
    // An empty map also counts as filled, so the scene must add the slots before it reports the
    // start of the game.
    return std::ranges::all_of(slots, [](const auto& slot) { return slot.second.isFilled; });
}

void HTempleGameLayer::completeStage()
{
    const int completed = stage();
    // The new stage is saved before the animation, so a kill during it does not lose the progress.
    // The script needs the old number, which stage() no longer returns.
    runtime->saved().setStage(completed + 1);
    scene.run("全部收集完", {}, { { "当前阶段", std::to_string(completed) } });
}

void HTempleGameLayer::playFireworks()
{
    // Taking the effect out of the member lets it play once per page; later calls find null.
    if (const auto effect = std::exchange(fireworks, nullptr)) {
        topEffectNode->addChild(effect);
        effect->playAnimAndRemoveSelf("动画_烟花特效");
    }
}

// --- The buttons at the top -------------------------------------------------------------------------------------------

void HTempleGameLayer::showRules()
{
    boxes.hideTip();
    const auto rules = vestra::makeRef<ActivityPage>();
    // The page's own answer holds a plain pointer, since a counted reference there would make the
    // page keep itself alive.
    rules->open(scene.node(), "隐藏神庙活动_浮层_活动详情", { { "面板关闭", [page = rules.get()] { page->closeAfter(0); } } });
    rules->scene.set("P-是否结束", isOver());
    rules->scene.run("初始化");
}

void HTempleGameLayer::startClosing()
{
    // A second tap during the exit animation stops here, so the round is not ended twice.
    if (std::exchange(isClosing, true))
        return;
    boxes.hideTip();
    // With five stages this needs stage 6 and no box left to claim. Otherwise the round ends here
    // only when the host reports negative time left.
    const bool isAllClaimed = stage() > runtime->stageConf.getStageCount() && runtime->waitingBoxes() == 0;
    if (delegate && runtime->system && runtime->system->participated() && (isAllClaimed || isOver())) {
        // The claim mark, the end of the round and the end of the cycle are stored together, so a
        // kill cannot leave just some of them.
        const kv::Batch together;
        runtime->userData->setRewardClaimed();
        runtime->system->endRound();
        runtime->endCycle(HTempleRunTime::createEndCycleTime());
    }
    scene.run("关闭界面");
}

void HTempleGameLayer::closed()
{
    // Packs held back during the visit are given first, while the page is still open.
    boxes.onScreenClosed();
    close();
    runtime->gameLayer = nullptr;
    if (delegate) {
        delegate->onGameExit();
        delegate->onReleaseWindowRes();
    }
    runtime->refreshEntry();
    // The callback is emptied as it is taken, so it runs at most once, and it comes last so that
    // the caller finds the page closed and the entry refreshed.
    callIfSet(std::exchange(onClosed, nullptr));
}

}
