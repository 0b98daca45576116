/*
 * Fills a scene's reward slots and shows them in a popup in which the coins count up.
 * showRewardsIn first lets the scene report its slots, then gives them out in order and returns
 * the one with the coins. EventRewardPopup keeps that slot, and when the scene asks for it,
 * rollCoinsUp runs the number up there.
 */
#include "src/guild/team_event/event_reward_popup.h"

#include "platform/engine/scene/node.h"

#include <algorithm>

namespace guild {

ScriptScene showRewardsIn(vestra::Node* root, const std::vector<Reward>& rewards, const RewardTable& kinds, ScriptTable table)
{
    const auto slots = std::make_shared<std::vector<ScriptScene>>();
    table.emplace_back(reportNodes, [slots](const ScriptCall& call) {
        if (call.value.find("奖励物") != std::string::npos)
            slots->push_back(ScriptScene::of(call.node));
    });
    ScriptScene scene = ScriptScene::of(root, std::move(table));
    scene.detach();
    scene.run(reportNodes);

    ScriptScene coinSlot;
    size_t shown = 0;
    for (const Reward& reward : rewards) {
        const RewardTable::Item& item = kinds.getItem(reward.type);
        // A reward without a picture uses up no slot: if the second of three has none, the third
        // goes into slot 2 and the scene is told 2.
        if (item.picture.empty() || shown == slots->size())
            continue;
        const ScriptScene& slot = (*slots)[shown++];
        slot.set("P-类型", item.type);
        slot.set("P-Plist图", item.plist);
        slot.set("P-图片", item.picture);
        slot.set("P-个数", reward.count);
        slot.run("展示页面");
        if (reward.type == coinRewardType && !coinSlot)
            coinSlot = slot;
    }
    scene.set("P-奖励个数", shown);
    return coinSlot;
}

void EventRewardPopup::open(vestra::Node* parent, const std::string& file, const std::vector<Reward>& rewards,
    const RewardTable& kinds, std::function<void()> onLeft)
{
    const auto coins = std::ranges::find(rewards, coinRewardType, &Reward::type);
    // The popup is closed before onLeft is called, so the caller may open the next screen from
    // there.
    const auto leave = [this, onLeft] {
        popup.close();
        onLeft();
    };
    popup.open(parent, file);
    coinSlot = showRewardsIn(popup.node(), rewards, kinds,
        {
            { "数字开始滚动", [this, count = coins == rewards.end() ? 0 : coins->count] { rollCoinsUp(count); } },
            { "点击浮层退出按钮", leave },
        });
    // The slot was filled with the full count; it goes back to 0 before the page is shown, so that
    // the roll starts from there.
    coinSlot.set("P-个数", 0);
    popup.run("展示页面");
}

void EventRewardPopup::rollCoinsUp(int count) const
{
    static constexpr double seconds = 0.66;
    if (!coinSlot)
        return;
    // The time is kept in the closure. Halfway, at 0.33 of 0.66 seconds, a count of 300 shows 150.
    // The cap makes the last step land exactly on the end, so the full count appears and the
    // comparison below holds.
    const auto step = [slot = coinSlot, count, elapsed = 0.0](float passed) mutable {
        elapsed = std::min(elapsed + passed, seconds);
        slot.run("设置数量", {}, { { "数量", std::to_string(static_cast<int>(count * (elapsed / seconds))) } });
        if (elapsed == seconds)
            slot.node()->unschedule("rollCoinsUp");
    };
    coinSlot.node()->schedule(step, 0, "rollCoinsUp");
}

}
