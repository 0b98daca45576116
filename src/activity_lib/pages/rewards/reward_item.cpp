/*
 * Ties a reward to the variables of an embedded scene and of the number tip that belongs to it.
 * The tip is known only once the scene has reported it. doOwnInit() has to come before goIn(),
 * since refreshVars() sets nothing without the conf that it stores.
 */
#include "src/activity_lib/pages/rewards/reward_item.h"

namespace actlib {

CtlRewardItem* CtlRewardItem::create(quendo::ZappetKivManager* scripts)
{
    // Nothing else holds the item yet, so the caller has to take a reference of its own to keep it
    // beyond this frame.
    CtlRewardItem* item = vestra::keepForFrame(vestra::makeRef<CtlRewardItem>());
    item->scene = ScriptScene::of(scripts ? scripts->getRootNode() : nullptr,
        {
            { "绑定数字提示",
                [item](const ScriptCall& call) { item->numberTip = ScriptScene::of(call.scripts->getRootNode()); } },
            { "消失动画播放完成", [item] { callIfSet(Done(item->gone)); } }, // The callback may replace itself.
        });
    return item;
}

void CtlRewardItem::setStepParam(int ownStep, int playersStep) { setFinished(ownStep < playersStep); }

void CtlRewardItem::doOwnInit(ALBaseRuntime* runtime, const ALRewardItem& shown)
{
    conf = runtime->conf;
    reward = shown;
    scene.run("本地初始化");
    refreshVars();
    scene.run("刷新");
}

void CtlRewardItem::refreshVars()
{
    if (!conf)
        return;
    scene.set("P-tFinished", isFinished ? "1" : "0");
    scene.set("P-tType", reward.style == "box" ? "3" : reward.style == "coin" ? "2" : "1");
    scene.set("P-tPlist", conf->getRewardResPlist(reward.reward));
    scene.set("P-tResPng", conf->getRewardResPng(reward.reward));
    // "15m" is shown as it stands, with type 2; "5" becomes "x5", with type 1.
    const bool isTime = reward.reward != "coin" && isDuration(reward.cnt);
    numberTip.set("P-tType", isTime ? "2" : "1");
    numberTip.set("P-tNumStr", isTime ? reward.cnt : "x" + reward.cnt);
}

void CtlRewardItem::goIn()
{
    refreshVars();
    scene.run("出现");
}

void CtlRewardItem::goOut(Done done)
{
    // Set before the scene runs, so that the end of the animation finds its callback. A second
    // goOut() replaces one that is still waiting.
    gone = std::move(done);
    scene.run("消失");
}

}
