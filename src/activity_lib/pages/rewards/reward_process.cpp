/*
 * Shows a set of rewards and pays them out. initWith() stores them as owed and opens the scene, a
 * timer brings them in one by one, and the scene's "领取奖励" leads to acceptItems(), which pays them
 * and sends them to their counters. `pending` counts those still to be collected, and the last one
 * to report through someCollected() leads to finish(). Items and places are matched by index.
 */
#include "src/activity_lib/pages/rewards/reward_process.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/callbacks.h"
#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/text.h"

using vestra::Node;
using vestra::Vec2;

namespace actlib {

namespace {

constexpr const char* nextItemKey = "SCH_AddRewardItem";
constexpr float secondsBetweenFlights = 0.2F, secondsPerPoint = 0.0013F, swingBack = 80, claimFadeSeconds = 0.2F;

}

// `delegate` and `finished` have to be set before this call: an empty list, or a scene that does
// not open, can lead to finish() before it returns.
void CtlRewardProcess::initWith(
    const std::string& file, PicturedRewards rewards, const std::function<void(const ScriptScene&)>& setUp)
{
    items = std::move(rewards);
    mergeRewards(items);
    if (items.empty())
        return finish();
    owed::add(items);
    const ScriptTable table {
        { "开始绑定奖励",
            [this](const ScriptCall& call) { call.scripts->setCoderDataVar("P-奖励数量", std::to_string(items.size())); } },
        { "绑定奖励", [this](const ScriptCall& call) { places.push_back({ call.node }); } },
        { "领取奖励", [this] { acceptItems(); } },
    };
    if (!open(delegate->getActivityScene(), file, table))
        return acceptItems();
    if (setUp)
        setUp(scene);
    scene.run("初始化");
    scene.run("开始");
    // The repeat count leaves out the first run: 3 items give 2 repeats, so three calls.
    scene.node()->schedule([this](float) { showNextItem(); }, 0.1F, static_cast<int>(items.size()) - 1, 0.2F, nextItemKey);
    playSound("Act_reward_showup");
}

void CtlRewardProcess::acceptItems()
{
    // The scene may ask again, but the rewards are paid once.
    if (std::exchange(isClaimed, true))
        return;
    // Without a scene, the last pay() can reach finish(), whose callback may release this object.
    const vestra::RefPtr<Ref> stillHere = this;
    // Items that the timer has not brought in yet get their scenes now, because an item without
    // one cannot fly. A later tick finds `nextItem` past the end and does nothing.
    while (nextItem < items.size())
        showNextItem();
    places.resize(items.size());
    // Set before the loop, because pay() may report an item as collected at once.
    pending = items.size();
    const kv::Batch together;
    owed::remove(items);
    for (size_t i = 0; i < items.size(); i++)
        pay(items[i], places[i], static_cast<float>(i) * secondsBetweenFlights);
}

// A reward for which the page has bound no place is paid without being shown.
void CtlRewardProcess::showNextItem()
{
    const size_t index = nextItem++;
    if (index >= items.size() || index >= places.size())
        return;
    const RewardItem& item = items[index];
    const ScriptScene& layer = places[index].layer = ScriptScene::open(places[index].node.get(), "common_奖励_结算");
    centreInParent(layer.node());
    layer.set("P-plist", item.plist);
    layer.set("P-png", item.png);
    layer.set("P-label", isDuration(item.cnt) ? durationText(minutesOf(item.cnt)) : item.cnt);
    layer.set("P-是金币", yesOrNo(isCoins(item.reward)));
    layer.run("入场");
}

void CtlRewardProcess::pay(const RewardItem& item, const NdReward& place, float delay)
{
    // "30m" gives a count of 0 and its minutes; "3" gives a count of 3.
    const int minutes = minutesOf(item.cnt), count = isDuration(item.cnt) ? 0 : kivcore::leadingInt(item.cnt);
    if (isCoins(item.reward)) {
        const Done landed = [self = vestra::RefPtr(this)] { self->someCollected(); };
        delegate->giveReward2Coin(worldPlaceOf(place.node.get()), count, landed);
        return place.layer.run("开始领取");
    }
    const bool isLife = item.reward == "life";
    if (item.reward == "reward_double")
        delegate->giveReward2RewardDouble(minutes);
    else if (isLife && minutes > 0)
        delegate->giveReward2Life(minutes);
    else
        delegate->giveReward2MetaGame(item.reward, count, minutes);
    // The reward has been given by now; the flight only shows it.
    acceptItem(place, isLife ? delegate->getNd4Life() : delegate->getNd4MetaGame(), delay);
}

// The reward first swings away from its target.
void CtlRewardProcess::acceptItem(const NdReward& place, Node* target, float delay)
{
    Node* flying = place.layer.node();
    // Counted at once, or `pending` would never get down to 0 and the page would stay open.
    if (!flying || !target)
        return someCollected();
    const Vec2 start = flying->getPosition(), end = placeOf(target, flying->getParent());
    // From (100, 100) to a target at (100, 500), the curve is first drawn towards (100, 20). The
    // flight takes 400 * 0.0013 = 0.52 seconds.
    const Vec2 swing = start + (start - end).normalized() * swingBack;
    const auto arrive = vestra::guard(this, [this, flying, counter = vestra::Weak(target)] {
        playSound("Act_reward_collect");
        if (withDoubleEffect)
            centreInParent(playOnce(counter.get(), "efx_双倍", "in"));
        flying->setVisible(false);
        someCollected();
    });
    const auto flight = [=] {
        flying->runAction(vestra::Sequence::create(
            flightTo(end, swing, swing, start.distance(end) * secondsPerPoint), vestra::CallFunc::create(arrive)));
    };
    runAfter(flying, delay, [flying] { ScriptScene::of(flying).run("开始领取"); });
    // It starts a little after the scene's own timeline, whose start would stop the flight's
    // action.
    runAfter(flying, delay + 0.05F, flight);
}

void CtlRewardProcess::someCollected()
{
    if (--pending > 0)
        return;
    if (!scene)
        return finish();
    // Lets the fade of the root reach the nodes below it.
    scene.node()->setCascadeOpacityEnabled(true);
    scene.node()->runAction(vestra::FadeOut::create(claimFadeSeconds));
    after(claimFadeSeconds, [this] { finish(); });
}

void CtlRewardProcess::finish()
{
    close();
    // Cleared before it is called, so a second finish() calls nothing. The callback may release
    // this object, so no member is used after it.
    callIfSet(std::exchange(finished, nullptr));
}

}
