/*
 * Acts out on the spin page what the bones of a booked spin bring. It keeps its own step and bone
 * count, copied from the save at construction, because the save runs ahead of what is shown.
 * collectBonesAndUpdateProgress() fills the bar, claims the step's reward, shows the next step and
 * calls itself with the rest, until the bones or the steps run out. A flyBone() before it
 * lengthens the final, partial fill, so that the bar still moves while bones are in the air.
 */
#include "src/activity_lib/ruzi_fortune/views/bone_bar.h"

#include "platform/engine/action/interval_actions.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/rewards/late_packs.h"
#include "src/kiv_core/picks.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <fmt/core.h>

using kivutils::randomInt;
using vestra::Node;
using vestra::Vec2;

namespace actlib {

namespace {

constexpr float emptyBarX = -79, barLength = 639;
constexpr float shortestFill = 0.5F, secondsBetweenBones = 0.1F;
constexpr int mostBones = 10, awardZ = 1000, boneZ = 1001;

// Shifts each axis by up to 25 either way, so that the bones of one train do not leave from a
// single spot.
Vec2 scattered(Vec2 place)
{
    return place + Vec2(static_cast<float>(25 - randomInt(0, 50)), static_cast<float>(25 - randomInt(0, 50)));
}

}

ScriptScene::Texts flightBetween(Vec2 start, Vec2 end)
{
    return { { "P-startPosX", std::to_string(start.x) }, { "P-startPosY", std::to_string(start.y) },
        { "P-endPosX", std::to_string(end.x) }, { "P-endPosY", std::to_string(end.y) } };
}

BoneBar::BoneBar(ActivityPage& page, RuziCtlRuntime& runtime)
    : page(page)
    , runtime(runtime)
    , conf(runtime.ruziConf())
    , step(runtime.saved().getStepIndex())
    , bones(runtime.saved().getCurBoneCnt())
{
}

ScriptTable BoneBar::answers()
{
    // The handler holds a reference to the member and fills it when the scene reports its node, so
    // the bar must outlive the table.
    const auto bindView = [](vestra::RefPtr<CtlRewardItem>& view) {
        return [&view](const ScriptCall& call) { view = CtlRewardItem::create(ScriptScene::of(call.node).scripts()); };
    };
    const auto bindGroup = [this](const ScriptCall& call) {
        group = ScriptScene::of(call.node);
        group.run("初始化");
        showStep();
    };
    return {
        { "绑定奖励进度条组", bindGroup },
        { "绑定progressPngDown", &lowerBar },
        { "绑定progressPngUp", &upperBar },
        { "绑定骨头位置", &boneTarget },
        { "绑定进度条获得节点", &gainNode },
        { "绑定奖励", "processReward",
            [this, bind = bindView(singleView)](const ScriptCall& call) {
                // claimReward() names this node as the place from which a step's dog coins come.
                stepRewardNode = call.node;
                bind(call);
            } },
        { "绑定奖励", "processReward_1", bindView(pairViews[0]) },
        { "绑定奖励", "processReward_2", bindView(pairViews[1]) },
    };
}

void BoneBar::flyBone(int count, const Node* from)
{
    const int flying = std::min(count, mostBones);
    // For 25 bones ten fly, 0.1 s apart, which makes the delay 1 s. After several calls the
    // longest train counts, not their sum.
    collectDelay = std::max(collectDelay, secondsBetweenBones * static_cast<float>(flying));
    // The start is worked out now, so a later launch does not depend on `from` still being there.
    for (int bone = 1; bone <= flying; bone++)
        page.after(secondsBetweenBones * static_cast<float>(bone), [this, start = worldPlaceOf(from)] { launchBone(start); });
}

void BoneBar::collectBonesAndUpdateProgress(int count, const Done& done)
{
    if (isFinished())
        return done();
    group.run("进度条增长");
    // With 7 of 10 bones, a count of 15 leaves a rest of 12 for the next step. If that one needs
    // 20, its rest is negative and the bar stops at 12. A count that just fills the step leaves 0,
    // which claims the reward too.
    const int rest = count - (need() - bones);
    if (rest < 0) {
        const float seconds = shortestFill + collectDelay;
        countBones(bones + count, seconds);
        // The extra 0.05 s leaves countBones() time for its last tick. The flight delay is cleared
        // only here, so whole steps filled on the way leave it standing for the partial fill.
        return page.after(seconds + 0.05F, [this, done] {
            collectDelay = 0;
            group.run("进度条变暗");
            done();
        });
    }
    countBones(need(), shortestFill);
    page.after(shortestFill + 0.05F, [this, rest, done] {
        const RewardPairs packs = claimReward();
        if (!packs.empty())
            onPackWon();
        // A pack's effect gets its time before the pack is handed over, as that will cover the
        // screen. The remaining bones wait as well, and then meet the step and the empty bar that
        // claimReward() has set up.
        page.after(packs.empty() ? 0.1F : LatePacks::secondsHeldBack, [this, packs, rest, done] {
            for (const auto& [kind, count] : packs)
                runtime.handOver(kind, count);
            collectBonesAndUpdateProgress(rest, done);
        });
    });
}

void BoneBar::launchBone(Vec2 start)
{
    const SceneEffect bone { .file = conf.getPageResName("boneCollectAnim"),
        .z = boneZ,
        .variables = flightBetween(scattered(start), worldPlaceOf(boneTarget.get())),
        .function = "骨头飞行" };
    // The callback copies the scene handle and leaves out `this`, so a bone that lands late does
    // not need the bar.
    bone.play(page.scene.node(), [group = group] { group.run("获得骨头"); });
}

void BoneBar::moveBar(int toBones, float seconds)
{
    // 5 of 10 bones put the bar at -79 + 639 * 0.5 = 240.5. The outer limit stops it at 560 when
    // full, and the inner one prevents a division by zero.
    const float x = emptyBarX + barLength * std::min(1.F, static_cast<float>(toBones) / static_cast<float>(std::max(1, need())));
    for (Node* bar : { lowerBar.get(), upperBar.get() }) {
        if (!bar)
            continue;
        // An earlier move that is still running would otherwise go on pulling at the bar.
        bar->stopAllActions();
        seconds > 0 ? void(bar->runAction(vestra::MoveTo::create(seconds, { x, bar->getPositionY() }))) : bar->setPositionX(x);
    }
}

void BoneBar::countBones(int to, float seconds)
{
    constexpr const char* key = "updateNumbers";
    moveBar(to, seconds);
    Node* timer = page.scene.node();
    // `bones` takes its new value at once, and only the shown number lags behind. From 7 to 10 in
    // 0.5 s, it reads 7 + int(1.5) = 8 after 0.25 s. `seconds` is a divisor and must be above 0.
    auto tick = [this, timer, from = std::exchange(bones, to), to, seconds, elapsed = 0.F](float passed) mutable {
        elapsed += passed;
        showNumbers(from + static_cast<int>(static_cast<float>(to - from) * std::min(1.F, elapsed / seconds)));
        if (elapsed >= seconds)
            timer->unschedule(key);
    };
    // One key serves every count, so a new one replaces a running one and two timers never write
    // the numbers in turn.
    timer->unschedule(key);
    timer->schedule(tick, 0, key);
}

void BoneBar::showNumbers(int shownBones) const
{
    group.set("P-curBoneStr", fmt::format("{}/{}", shownBones, need()));
    group.run("更新数字");
}

RewardPairs BoneBar::claimReward()
{
    const RewardPairs parts = conf.paraseRewardItemAt(step).parts();
    RewardPairs packs;
    const auto items = std::ranges::count_if(parts, [](const auto& part) { return part.first != dogCoinKind; });
    // The items lie 200 apart, centred on the gain node: three of them start at -200, 0 and +200.
    Vec2 place = placeOf(gainNode.get(), page.scene.node()) - Vec2(100 * static_cast<float>(items - 1), 0);
    for (const PicturedReward& item : conf.withPictures(parts)) {
        if (item.reward == dogCoinKind) {
            // Dog coins only go to the callback and take no place in the row, which is why `items`
            // leaves them out.
            onDogCoinsWon(kivcore::leadingInt(item.cnt), stepRewardNode.get());
            continue;
        }
        SceneEffect { .file = conf.getPageResName("rewardCollectAnim"),
            .place = place,
            .z = awardZ,
            .variables = { { "P-rewardCnt", item.cnt }, { "P-pngName", item.png }, { "P-pngPlist", item.plist } },
            .function = "初始化",
            .endsWith = "获得动画完成" }
            .play(page.scene.node());
        place.x += 200;
        // Packs go back to the caller, who hands them over after a wait; other items are handed
        // over right away.
        if (LatePacks::isPack(item.reward))
            packs.emplace_back(item.reward, item.cnt);
        else
            runtime.handOver(item.reward, item.cnt);
    }
    // Only now may the step move on, since the reward above was read by the old one. The caller's
    // next round relies on both new values.
    step++;
    bones = 0;
    showStep();
    return packs;
}

// When the track is finished, its last step stays on show with a full bar.
void BoneBar::showStep()
{
    const int last = conf.getTotalSteps(), shownBones = isFinished() ? need() : bones;
    const ALRewardItem reward = conf.paraseRewardItemAt(std::min(step, last));
    const bool isDouble = reward.content.size() == 2;
    // A view that the scene has not bound yet is passed over, so the order in which the scene
    // reports its nodes does not matter here.
    const auto show = [this](CtlRewardItem* view, const ALRewardItem& item) {
        if (!view)
            return;
        view->setFinished(isFinished());
        view->doOwnInit(&runtime, item);
    };
    if (!isDouble)
        show(singleView, reward);
    for (size_t i = 0; isDouble && i < 2; i++) {
        const auto& [kind, count] = reward.content[i];
        show(pairViews[i], { kind, kind == "coin" ? "coin" : "normal", count, {} });
    }
    group.set("P-curStep", std::min(step, last));
    group.set("P-totalStep", last);
    group.set("P-双奖励组", int { isDouble });
    moveBar(shownBones, 0);
    showNumbers(shownBones);
    group.run("更新");
}

}
