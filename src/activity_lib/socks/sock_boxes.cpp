/*
 * Tracks which gift boxes the socks have reached, draws their states and hands out their contents.
 * One saved number tells how far the player has come, and a saved flag for each box tells whether
 * it was opened. The track passes its embedded scenes to topBarOnSubNotifyDevelopment, which binds
 * them so that taps lead back to closeBubble and openBox. takeReachedBoxes leaves the giving to
 * its caller, while openBox gives the rewards itself.
 */
#include "src/activity_lib/socks/sock_boxes.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/rewards/reward_float.h"
#include "src/activity_lib/race/race_prizes.h"
#include "src/kiv_core/text.h"

namespace actlib {

void CTSockDelegateImpl::countReachedBoxes()
{
    const int socks = track.saved().getProgressInStep() + saved.getCnt2Collect();
    // Starts after the boxes already counted and stops at the first one out of reach, so the
    // number never falls here. With 8 socks on the track, 4 waiting and boxes at 5, 10 and 20, the
    // sum of 12 stores 2.
    for (int box = saved.isBoxCanCollectCounts() + 1; box <= sockBoxCount && socks >= paramsOf(box).cnt; box++)
        saved.setBoxCanCollectCounts(box);
}

RewardPairs CTSockDelegateImpl::takeReachedBoxes()
{
    RewardPairs rewards;
    for (int box = 1; box <= saved.isBoxCanCollectCounts(); box++) {
        if (saved.isCollectedBox(box))
            continue;
        // The box is marked at once, so a second call does not return its rewards again; the
        // caller must not drop them.
        saved.collectBox(box);
        std::ranges::copy(paramsOf(box).reward_content, std::back_inserter(rewards));
    }
    return rewards;
}

void CTSockDelegateImpl::refreshBox()
{
    for (int box = 1; box <= sockBoxCount; box++) {
        scenes[box - 1].box.set("P-礼盒状态", stateOf(box));
        scenes[box - 1].box.run("刷新");
    }
}

// Boxes count from 1, so a keep of 0 closes all the bubbles.
void CTSockDelegateImpl::closeBubble(int keep)
{
    for (int box = 1; box <= sockBoxCount; box++) {
        if (box != keep)
            scenes[box - 1].bubble.run("气泡退出");
    }
}

void CTSockDelegateImpl::topBarOnSubNotifyDevelopment(const std::string& name, const ScriptScene& embedded)
{
    for (int box = 1; box <= sockBoxCount; box++) {
        if (name == "奖励物_" + std::to_string(box))
            bindBox(box, embedded);
    }
}

void CTSockDelegateImpl::bindBox(int box, const ScriptScene& scene)
{
    scenes[box - 1].box = ScriptScene::of(scene.node(),
        {
            { "文本弹框", [this, box](const ScriptScene& bubble) { bindBubble(box, bubble); } },
            { "文本弹框按钮点击", [this, box] { closeBubble(box); } },
            { "空白区域点击", [this] { closeBubble(0); } },
            { "礼盒奖励领取", [this, box](const ScriptCall& call) { openBox(box, call.node); } },
        });
    scene.set("P-礼盒等级", box);
    scene.set("P-礼盒状态", stateOf(box));
    scene.set("P-解锁数", paramsOf(box).cnt);
}

void CTSockDelegateImpl::bindBubble(int box, const ScriptScene& scene)
{
    scenes[box - 1].bubble = ScriptScene::of(scene.node(),
        {
            { "绑定节点", [this, box](const ScriptCall& call) { createRewardOnPos(box, call); } },
            { "空白区域点击", [this] { closeBubble(0); } },
        });
    scene.set("P-礼盒等级", box);
    scene.set("P-奖励数量", paramsOf(box).reward_content.size());
}

// A slot calls itself "2_3" when it is the third of box 2.
void CTSockDelegateImpl::createRewardOnPos(int box, const ScriptCall& call) const
{
    constexpr PrizeWords words { .typeOfLives = "生命", .typeOfUnknown = "道具", .gradeOfWildCard = "超级" };
    const RewardPairs rewards = paramsOf(box).reward_content;
    const std::vector<std::string> numbers = kivcore::split(call.value, "_");
    // A slot of another box or with a malformed name becomes 0 and is left unfilled, as is one
    // beyond the last reward. For box 2, "2_3" gives slot 3 and thus index 2.
    const int slot = numbers.size() == 2 && numbers[0] == std::to_string(box) ? kivcore::leadingInt(numbers[1]) : 0;
    if (slot < 1 || slot > std::ssize(rewards))
        return;
    const auto& reward = rewards[slot - 1];
    // A reward that is a duration is shown in minutes, any other by its leading number.
    words.fill(call.node, "飞镖活动_文本弹框_奖励物气泡_奖励物.quendo", track.trackConf(), reward)
        .set("P-生命时间", isDuration(reward.second) ? minutesOf(reward.second) : kivcore::leadingInt(reward.second));
}

void CTSockDelegateImpl::openBox(int box, vestra::Node* node)
{
    if (saved.isCollectedBox(box))
        return;
    // The batch spans both the opened mark and the rewards, so that they are stored together.
    const kv::Batch together;
    const RewardPairs rewards = paramsOf(box).reward_content;
    saved.collectBox(box);
    race.giveSilently(rewards);

    std::vector<RewardCollectFloatAnim::InputParams> shown;
    for (const auto& [kind, count] : rewards)
        shown.push_back(RewardCollectFloatAnim::paramsOf(kind, count));
    RewardCollectFloatAnim::playAt(node, worldPlaceOf(node), shown);
    refreshBox();
}

const char* CTSockDelegateImpl::stateOf(int box) const
{
    if (saved.isCollectedBox(box))
        return "已领取";
    // Waiting socks do not count here, unlike in countReachedBoxes. With 8 on the track, 4 waiting
    // and a box at 10, the box is already counted as reached but still looks locked until the page
    // moves the socks over.
    return track.saved().getProgressInStep() < paramsOf(box).cnt ? "未解锁" : "未领取";
}

}
