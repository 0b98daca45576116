/*
 * Runs a three-reel machine from the press of a button to the winnings. Script nodes bind reels,
 * buttons and bars through the answer table. A press reaches startSpin, which stores the result in
 * turning and locks input. When the script reports the end of rolling, afterSpin takes the result
 * out of turning and picks one kind of award, and those routes end in finishSpin, which unlocks
 * input and may start the next automatic spin. Winnings already saved but not yet shown are held
 * back from the display by freeSpinsToCome and dogCoinsToCome.
 */
#include "platform/engine/draw/sprite.h"
#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/ruzi_fortune/views/spin_page.h"
#include "src/kiv_core/picks.h"

using vestra::Control;
using vestra::Node;

namespace actlib {

namespace {

constexpr size_t reelCount = 3, middleReel = 1;
constexpr int payline = 2; // Among the sprites of a reel.
constexpr int jackpotZ = 1003, dogCoinZ = 1000;
constexpr float jackpotSeconds = 2.33F;
constexpr SpinResult guidedSpin { SpinClass::allDifferent, { 1, 2, 3 } };

}

ScriptTable RuziCtlDetailPage::spinningAnswers()
{
    const auto bindSpinArea = [this](const ScriptCall& call) {
        spinArea = ScriptScene::of(call.node);
        spinArea.run("初始化");
    };
    // Sprites, collect nodes and count views go to reels.back(), so a reel must be bound before
    // them. At the guide's spin button step the end of rolling moves the guide on and leaves
    // turning filled.
    return {
        { "绑定滚动节点", [this](const ScriptCall& call) { bindReel(call); } },
        { "png",
            [this](const ScriptCall& call) { reels.back().sprites.emplace_back(dynamic_cast<vestra::Sprite*>(call.node)); } },
        { "绑定老虎机收集物节点", [this](const ScriptCall& call) { reels.back().collectNode = call.node; } },
        { "绑定动画收集物数量", [this](const ScriptCall& call) { reels.back().countView = ScriptScene::of(call.node); } },
        { "绑定滚动按钮", bindSpinArea },
        { "绑定spinBtn", [this](const ScriptCall& call) { bindSpinButton(call.node, false); } },
        { "绑定freeBtn", [this](const ScriptCall& call) { bindSpinButton(call.node, true); } },
        { "绑定倍数按钮", &timesButton },
        { "绑定倍数栏", &timesBar },
        { "绑定全屏大奖反馈", &jackpotFeedback },
        { "绑定免费次数反馈", &freeFeedback },
        { "点击倍数按钮", [this] { saved().getIsNewUser() ? void() : onClickTimesBtn(); } },
        { "自动状态", [this] { isAuto = true; } },
        { "停止自动", [this] { stopAuto(); } },
        { "滚动完成", [this] { guide.isAt(SpinGuide::Step::spinButton) ? guide.updateGuideStep() : afterSpin(); } },
    };
}

// The reel reports its own nodes while its function runs, so they belong to the last one bound.
void RuziCtlDetailPage::bindReel(const ScriptCall& call)
{
    reels.emplace_back().scene = ScriptScene::of(call.node);
    ScriptScene::of(call.node).run("初始化");
    // The reel count serves as the opening symbol, so the first reel shows 1, the second 2 and the
    // third 3. It must follow the script's run, which delivers the sprites.
    showSymbols(reels.back(), static_cast<int>(reels.size()), static_cast<int>(reels.size()));
}

void RuziCtlDetailPage::bindSpinButton(Node* node, bool isFree)
{
    // Only the paid button is kept, since awardFreeSpins uses its place as the end of the flight.
    if (!isFree)
        spinButton = node;
    if (auto* button = dynamic_cast<Control*>(node)) {
        button->addTarget(
            this, [this, isFree](Ref*, int event) { onSpinTouch(isFree, event == Control::TouchDown); },
            Control::TouchDown | Control::TouchUpInside | Control::TouchUpOutside | Control::TouchCancel);
    }
}

void RuziCtlDetailPage::onSpinTouch(bool isFree, bool isDown)
{
    // A release during automatic spinning changes nothing, so the button keeps its automatic look.
    if (!isDown)
        return isAuto ? void() : showFreeSpins("动画抬起");
    hideTip();
    // While a spin is under way, a press only plays the pressed animation.
    if (!userCanInput)
        return showFreeSpins("动画按下");
    if (!startSpin(isFree))
        return;
    // A free press goes on to the automatic animation only if free spins remain besides those just
    // won: with 5 saved and 5 still to come, none is left to use.
    if (guide.isAt(SpinGuide::Step::spinButton))
        guide.hide();
    else if (!isFree || saved().getFreeCnt() > freeSpinsToCome)
        showFreeSpins("动画自动");
}

// While the page spins by itself, this button stops it.
void RuziCtlDetailPage::onClickTimesBtn()
{
    hideTip();
    // The stage stays as it is during a spin, in automatic mode and while free spins are saved.
    if (!userCanInput || isAuto || saved().getFreeCnt() > 0) {
        if (isAuto)
            stopAuto();
        return showStage(timesButton, "播放动画不变");
    }
    showStage(timesBar, "显示倍数栏");
    // Stages run from 1 to the highest and wrap around: if the highest were 4, stage 2 would
    // become 3 and stage 4 would become 1. The bar is shown before this step with the old stage
    // and animated after it with the new one.
    saved().setRewardTimesStage(saved().getRewardTimesStage() % highestRewardTimesStage + 1);
    showStage(timesButton, "播放动画");
    showStage(timesBar, "播放动画");
}

void RuziCtlDetailPage::stopAuto()
{
    isAuto = false;
    showFreeSpins("动画抬起");
}

bool RuziCtlDetailPage::startSpin(bool isFree)
{
    // Spinning needs all three reels bound, as the loop below indexes each of them. At the guide's
    // step the result is fixed to three different symbols.
    if (reels.size() == reelCount)
        turning = ruzi().spin(isFree, guide.isAt(SpinGuide::Step::spinButton) ? std::optional(guidedSpin) : std::nullopt);
    // A refused spin also ends automatic mode. The tip appears only for a paid spin on an
    // unfinished track.
    if (!turning) {
        stopAuto();
        if (!isFree && !ruzi().isTrackFinished())
            showTip(runtime->isRoundTimeout() ? timeIsUp : "代币不足");
        return false;
    }
    userCanInput = false;
    freeSpinsToCome = turning->freeSpins;
    // Added rather than assigned, because coins of an earlier award may still be on their way to
    // the bar.
    dogCoinsToCome += turning->dogCoins;
    showDogCoins();
    showStage(timesButton, "刷新");
    showFreeSpins("刷新免费次数");
    // Automatic mode ends with the last free spin that was there before this result; newly won
    // ones do not keep it going.
    if (isFree && saved().getFreeCnt() <= freeSpinsToCome)
        stopAuto();

    // The delayed changes carry their own copy, because afterSpin empties turning. They come after
    // 0.3, 0.4 and 0.5 seconds.
    const std::array<int, 3> symbols = turning->symbols;
    for (size_t i = 0; i < reelCount; i++) {
        reels[i].scene.set("P-前两个相同", int { symbols[0] == symbols[1] });
        reels[i].scene.run("播放spin");
        // The symbols change while the reel is a blur, so that nobody sees the change.
        after(0.3F + 0.1F * static_cast<float>(i), "changeJackPot" + std::to_string(i),
            [this, i, symbols] { showSymbols(reels[i], symbols[i], symbols[2]); });
    }
    return true;
}

// Puts the result on the payline and random symbols elsewhere. The places directly above and below
// are drawn again while they equal neverBeside, so the configuration must offer more than one
// symbol. For a result of 4, 4, 7 no reel shows a 7 right next to its payline.
void RuziCtlDetailPage::showSymbols(const Reel& reel, int onPayline, int neverBeside) const
{
    const RuziConf& conf = ruzi().ruziConf();
    for (int place = 0; place < std::ssize(reel.sprites); place++) {
        int symbol = place == payline ? onPayline : kivutils::randomInt(1, conf.getJackPotTotalType());
        while (std::abs(place - payline) == 1 && symbol == neverBeside)
            symbol = kivutils::randomInt(1, conf.getJackPotTotalType());
        // A node that was no sprite is stored as null and skipped; a symbol without a picture
        // leaves the old one in place.
        if (const std::string& picture = conf.getJackPotParam(symbol, "sp_normal"); reel.sprites[place] && !picture.empty())
            reel.sprites[place]->setSpriteFrame(picture);
    }
}

// --- The winnings -----------------------------------------------------------------------------------------------------

void RuziCtlDetailPage::afterSpin()
{
    if (!turning)
        return;
    // Emptying turning first means that a repeated report of the end of rolling pays nothing more.
    const Spin won = *std::exchange(turning, std::nullopt);
    // Free spins are checked first, and their award takes the whole turn.
    if (won.freeSpins > 0) {
        freeFeedback.run("获得动画");
        return after(1, "SCH_freeReward", [this] { awardFreeSpins(); });
    }
    if (won.coins == 0 && won.allBones() == 0)
        return finishSpin();
    // Only three alike plays the big feedback; the award waits until it is over, and coins go
    // before bones.
    if (won.outcome != SpinClass::threeAlike)
        return awardBones(won);
    jackpotFeedback.set("P-typeId", won.symbols[0]);
    jackpotFeedback.run("播放反馈动画");
    after(jackpotSeconds, [this, won] { won.coins > 0 ? awardCoins(won.coins) : awardBones(won); });
}

void RuziCtlDetailPage::awardFreeSpins()
{
    SceneEffect { .file = runtime->conf->getPageResName("freeRewardAnim"),
        .z = jackpotZ,
        .variables = flightBetween(worldPlaceOf(freeFeedback.node()), worldPlaceOf(spinButton.get())),
        .function = "收集动画" }
        .play(scene.node());
    after(0.5F, [this] {
        // If the saved count equals what was just won, the player had none before. With 5 saved
        // and 5 to come, the button turns into the free one and automatic mode stops; with 7 saved
        // and 5 to come, 2 were there already and it goes on. Clearing freeSpinsToCome before
        // showFreeSpins lets the full count appear.
        const bool hadNone = saved().getFreeCnt() == std::exchange(freeSpinsToCome, 0);
        isAuto &= !hadNone;
        showFreeSpins(hadNone ? "转为免费按钮" : "只刷新免费次数");
        finishSpin();
    });
}

void RuziCtlDetailPage::awardCoins(int coins)
{
    ruzi().handOver("coin", std::to_string(coins));
    // The next spin has to wait for this effect, because finishSpin runs only when it reports its
    // end.
    SceneEffect { .file = runtime->conf->getPageResName("coinRewardAnim"),
        .place = placeOf(reels[middleReel].collectNode.get(), scene.node()),
        .z = jackpotZ,
        .variables = { { "P-数量", std::to_string(coins) } },
        .function = "初始化" }
        .play(scene.node(), vestra::guard(this, [this] { finishSpin(); }));
}

void RuziCtlDetailPage::awardBones(const Spin& won)
{
    for (size_t i = 0; i < reelCount; i++) {
        if (won.bones[i] == 0)
            continue;
        reels[i].countView.set("P-数量", won.bones[i]);
        reels[i].countView.run("播放收集物数量动画");
        boneBar->flyBone(won.bones[i], reels[i].collectNode.get());
    }
    // The sum is captured by value, since won refers to a spin that may be gone when the timer
    // fires. The bar itself calls finishSpin once it has collected.
    after(0.5F, "collectBonesAndUpdateProgress",
        [this, bones = won.allBones()] { boneBar->collectBonesAndUpdateProgress(bones, [this] { finishSpin(); }); });
}

// The coins first come to the middle of the reels to be seen, and then fly to their bar.
void RuziCtlDetailPage::awardDogCoins(int count, const Node* from)
{
    const vestra::Vec2 middle = worldPlaceOf(reels[middleReel].collectNode.get());
    SceneEffect award { .file = runtime->conf->getPageResName("dogCoinCollectAnim"),
        .z = dogCoinZ,
        .variables = flightBetween(worldPlaceOf(from), middle),
        .function = "播放展示动画",
        .endsWith = "获得动画完成" };
    award.variables["P-rewardCnt"] = std::to_string(count);
    // The coins leave dogCoinsToCome only when the flight ends, so the bar does not count them
    // while they are in the air.
    const ScriptScene flying = award.play(scene.node(), vestra::guard(this, [this, count] {
        dogCoinsToCome -= count;
        dogCoinBar.run("获得代币");
        showDogCoins();
    }));
    // The second leg reuses the same scene: its flight variables are overwritten to lead from the
    // middle to the bar before the collecting animation runs.
    after(1.33F, [this, flying, middle] {
        for (const auto& [name, value] : flightBetween(middle, worldPlaceOf(coinFlyEnd.get())))
            flying.set(name, value);
        flying.run("播放收集动画");
    });
}

void RuziCtlDetailPage::finishSpin()
{
    // Input is unlocked before the automatic restart, because startSpin locks it again. A finished
    // track takes precedence over automatic mode, and free spins are used before paid ones.
    userCanInput = true;
    guide.updateGuideStep();
    if (ruzi().isTrackFinished()) {
        stopAuto();
        scene.run("浮层结算界面");
    } else if (isAuto) {
        startSpin(saved().getFreeCnt() >= 1);
    }
}

// --- What the buttons and bars show -----------------------------------------------------------------------------------

void RuziCtlDetailPage::showFreeSpins(const char* function) const
{
    // With 7 free spins saved and 5 still to come, the button shows 2 until awardFreeSpins clears
    // the rest.
    const int shown = saved().getFreeCnt() - freeSpinsToCome;
    spinArea.set("P-免费", int { shown > 0 });
    spinArea.set("P-免费次数", shown);
    spinArea.run(function);
}

void RuziCtlDetailPage::showDogCoins() const
{
    // With 50 saved and 8 on the way the bar shows 42; it does not go below zero.
    dogCoinBar.set("P-cntDogCoin", std::max(0, saved().getCntResourcesGot() - dogCoinsToCome));
    dogCoinBar.run("刷新");
}

void RuziCtlDetailPage::showStage(const ScriptScene& on, const char* function) const
{
    const int stage = saved().getRewardTimesStage();
    on.set("P-当前倍数档", stage);
    on.set("P-倍数", ruzi().ruziConf().getRewardTimes(stage));
    on.run(function);
}

}
