/*
 * Shows the life bar and brings it up to date once a second. A refresh writes the countdown
 * directly, but runs the scene's script only if one of its parameters differs from the last
 * redraw. Calling show() on an open bar or remove() on a closed one does nothing.
 */
#include "src/marbo_proj/lives/life_bar.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_proj/rewards/flights.h"
#include "src/zaroz/tools/lib_texture.h"

namespace z5 {

void LifeBar::show(vestra::Node* parent, std::function<void()> tapped)
{
    if (scene)
        return;
    // Forgets the last redraw, so that the first refresh of the new scene differs from it and
    // draws.
    shown.clear();
    scene = openCentred(parent, "Z5P_体力模块_收集栏_生命栏.quendo",
        {
            { "主页生命栏被点击", std::move(tapped) },
            { "设置程序节点", "生命栏文本信息", &countdown },
        });
    // Binds the countdown label, on which the timer below is placed, so the order matters.
    scene.run("设置程序节点");
    kivutils::nowAndEvery(
        1, countdown.get(), "vesqa4MainN::updateLifeSystemNode-lifesystemLabelTimerName", lifetime.guard([this] { refresh(); }));
}

void LifeBar::refresh()
{
    if (!scene || !lives.delegate)
        return;
    if (lives.isInfinity())
        kivutils::setKivLabelOrLabelString(countdown.get(), lives.getInfinityTimeString());
    else if (!lives.lifeIsFull())
        kivutils::setKivLabelOrLabelString(countdown.get(), lives.getNextLifeTimeString());

    const kivutils::ScriptScene::Texts state {
        { "红点_免费生命数", std::to_string(lives.delegate->friendGiftLifeCounts()) },
        { "当前生命数量", std::to_string(lives.getLife(Impl_data_life::ItemType::count)) },
        { "生命栏状态", lives.isInfinity() ? "无限生命" : "普通生命" },
        { "生命是否满", lives.lifeIsFull() ? "是" : "否" },
    };
    // Stores the new state and compares it with the old one in a single step.
    if (std::exchange(shown, state) != state)
        scene.run("生命栏刷新", {}, state);
}

void LifeBar::remove()
{
    if (!scene)
        return;
    scene.close();
    _LibTexture.removeTexture("Z5P_体力模块_图片资源_入口.plist", true);
}

vestra::Vec2 LifeBar::worldCentre() const { return flightTargetOf(scene.node()); }

}
