/*
 * Answers the scene's calls about boxes from the saved stage and the saved claims. A box is earned
 * once the stage has moved past its number, and its claim is stored together with the rewards.
 * Tips and flying rewards are drawn on the effects node, with one tip remembered at a time.
 */
#include "src/activity_lib/temple/temple_boxes.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/text.h"

namespace actlib {

void HTempleBoxes::showState(const ScriptCall& call) const
{
    const int box = kivcore::leadingInt(call.value);
    const HTempleUserData& saved = runtime.saved();
    const ScriptScene view = ScriptScene::of(call.scripts->getRootNode());
    // The saved stage is the one being played, so at stage 3 box 2 is earned and box 3 is not.
    view.set("P-宝箱状态", box >= saved.getStage() ? "未获得" : saved.isBoxCollected(box) ? "已领取" : "已获得");
    view.run("刷新宝箱状态");
}

void HTempleBoxes::toggleTip(const ScriptCall& call)
{
    const int box = kivcore::leadingInt(call.value);
    // Read this before hideTip() clears the tip. A second tap on the same box then just closes it,
    // while a tap on another box moves the tip there.
    const bool wasShown = tip && box == tipBox;
    hideTip();
    if (wasShown)
        return;
    if (runtime.saved().isBoxCollected(box)) {
        playOnce(&effects, "隐藏神庙活动_全屏反馈_文本反馈", "文本反馈_奖励已领取");
        return;
    }
    tipBox = box;
    tip = CtlTip::create();
    tip->setBoxItems(runtime.conf->withPictures(runtime.templeConf().getRewardAtStage(box).parts()));
    tip->showAt(&effects, placeOf(call.node, &effects), TipPos::onScreen);
}

void HTempleBoxes::hideTip()
{
    if (CtlTip* shown = std::exchange(tip, nullptr).get())
        shown->disappear(true);
}

void HTempleBoxes::claim(const ScriptCall& call)
{
    hideTip();
    const int box = kivcore::leadingInt(call.value);
    // A repeated tap on a claimed box ends here, before anything is paid or shown.
    if (!call.node || !runtime.delegate || runtime.saved().isBoxCollected(box))
        return;
    const RewardPairs rewards = runtime.templeConf().getRewardAtStage(box).parts();
    showFlyOut(runtime.conf->withPictures(rewards), placeOf(call.node, &effects));
    // The batch spans the payment and the claim mark, so the two are stored together. Apart, a
    // kill between them could leave a paid box open to a second claim.
    const kv::Batch together;
    packs.give(runtime, rewards, effects);
    runtime.saved().setIsBoxCollected(box, true);
}

void HTempleBoxes::showFlyOut(const PicturedRewards& rewards, vestra::Vec2 place) const
{
    constexpr float longestFlyOut = 3;
    const std::string count = std::to_string(rewards.size());
    ScriptScene flyOut = ScriptScene::open(&effects, "隐藏神庙活动_动画_奖励上飞总");
    flyOut.run("初始化", {}, { { "物品数量", count } });
    centreOn(flyOut.node(), place);
    int index = 0;
    for (const PicturedReward& item : rewards) {
        // The script counts items from 1, hence the increment before use.
        flyOut.run("物品设置", {},
            { { "物品数量", count }, { "索引", std::to_string(++index) }, { "png", item.png }, { "plist", item.plist },
                { "数量", item.cnt } });
    }
    flyOut.closeAfter(longestFlyOut);
}

}
