/*
 * Plays a scene that asks for its contents through handlers. playAnim() stores the list and the
 * callback, opens the scene if there is none yet, and starts it; the handlers then supply the
 * number of rewards, and the picture and count for each place asked for. playAt() wraps this in a
 * node that lives for one showing.
 */
#include "src/activity_lib/pages/rewards/reward_float.h"

#include "src/kiv_core/text.h"
#include "src/zaroz/reward/prop_info_loader.h"

namespace actlib {

RewardCollectFloatAnim::InputParams RewardCollectFloatAnim::paramsOf(const std::string& prop, std::string count)
{
    const kivcomps::PropInfo& info = kivcomps::PropInfoLoader::getInstance()->getPropInfo(prop);
    return { info.plistName, info.pictureName, std::move(count) };
}

void RewardCollectFloatAnim::playAt(Node* parent, vestra::Vec2 fromInWorld, const std::vector<InputParams>& rewards, Done done)
{
    constexpr int overEverything = 10000;
    if (!parent)
        return callIfSet(done);
    RewardCollectFloatAnim* node = create();
    const vestra::Vec2 offset { rewards.size() <= 1 ? -100.F : -145.F, 20 }; // The scene draws so far right of its origin.
    node->setPosition(parent->convertToNodeSpace(fromInWorld) + offset);
    parent->addChild(node, overEverything);
    // The node stores this callback itself, so a counted reference to the node in it would be a
    // cycle that keeps both alive.
    node->playAnim(rewards, [node, done = std::move(done)] {
        vestra::keepForFrame(node)->removeFromParent();
        callIfSet(done);
    });
}

void RewardCollectFloatAnim::playAnim(const std::vector<InputParams>& shown, const Done& done)
{
    // Stored before the scene is opened, because its handlers read `rewards` whenever they are
    // asked.
    rewards = shown;
    onDone = done;
    if (!scene) {
        scene = ScriptScene::open(this, "奖励物获得漂浮动画.quendo",
            {
                { "设置奖励数量",
                    [this](const ScriptCall& call) {
                        call.scripts->setCoderDataVar("P-奖励数量", std::to_string(rewards.size()));
                    } },
                { "设置奖励表现", [this](const ScriptCall& call) { showReward(call); } },
                { "动画播放完成", [this] { callIfSet(Done(onDone)); } }, // The callback may replace itself.
            });
    }
    // If the scene could not be opened, the callback comes at once, and the next playAnim() tries
    // to open it again.
    scene ? scene.run("播放动画") : callIfSet(done);
}

// A place beyond the list gets the last reward, so that the scene may ask for all of its places.
void RewardCollectFloatAnim::showReward(const ScriptCall& call) const
{
    // With 3 rewards, place "5" shows reward 3, but under the variable names of place 5. An empty
    // list gives 0 and sets nothing.
    const int number = std::min(kivcore::leadingInt(call.value), static_cast<int>(rewards.size()));
    if (number < 1)
        return;
    const InputParams& reward = rewards[number - 1];
    const std::string prefix = "P-奖励" + call.value;
    call.scripts->setCoderDataVar(prefix + "图集", reward.atlas);
    call.scripts->setCoderDataVar(prefix + "纹理", reward.texture);
    call.scripts->setCoderDataVar(prefix + "数量", reward.count);
}

}
