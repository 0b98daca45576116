/*
 * Feeds the race's rank and claim state to the home page entry and flies a token to its middle.
 * The start and end of the flight come from nodes that the scene binds through answers().
 */
#include "src/activity_lib/cart_rush/cart_entry.h"

#include "src/activity_lib/cart_rush/cart_runtime.h"
#include "src/activity_lib/pages/effects.h"

namespace actlib {

void ShoppingCartCtlEntry::showCollectAnim(int, bool, Done done)
{
    // The caller waits for done, so it is called even when there is nothing to animate.
    if (!runtime->active || !scene)
        return callIfSet(done);
    collectDone = std::move(done);
    // An entry at the left edge receives the token from its right side, and the other way round.
    const vestra::Node* side = runtime->entryOnLeft ? right.get() : left.get();
    const vestra::Vec2 start = worldPlaceOf(side), end = worldPlaceOf(middle.get());
    const SceneEffect flight { .file = "赛车竞赛活动_收集物",
        .place = placeOf(side, layer),
        .variables = { { "P-飞行起点X", std::to_string(start.x) }, { "P-飞行起点Y", std::to_string(start.y) },
            { "P-飞行终点X", std::to_string(end.x) }, { "P-飞行终点Y", std::to_string(end.y) },
            { "P-是否在左侧", runtime->entryOnLeft ? "是" : "否" } },
        .function = "收集物飞行",
        .endsWith = "收集物飞行动画完毕" };
    flight.play(layer, vestra::guard(this, [this] {
        scene.run("收集反馈");
        // The member is emptied before the call, so the callback runs once and may itself start
        // another flight.
        runAfter(layer, 0.017F, "购物车冲刺_收集反馈延迟一帧执行",
            vestra::guard(this, [this] { callIfSet(std::exchange(collectDone, nullptr)); }));
    }));
}

ScriptTable ShoppingCartCtlEntry::answers()
{
    return { { "绑定节点", "M", &middle }, { "绑定节点", "L", &left }, { "绑定节点", "R", &right } };
}

void ShoppingCartCtlEntry::setZappetVars()
{
    const ShoppingCartCtlRuntime& race = ShoppingCartCtlRuntime::of(*runtime);
    ALBaseEntry::setZappetVars();
    scene.set("P-排名", race.saved().getUserRank());
    scene.set("P-入口图标位置", "左");
    scene.set("P-是否可领取", race.playerFinished);
}

}
