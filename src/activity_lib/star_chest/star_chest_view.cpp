/*
 * Drives two script scenes, the entry and the window, from one remembered pair of count and need.
 * A step of the chest stores its callback in stepDone and starts an animation, and the window's
 * report of the animation's end runs that callback. Where a node or the window is absent, the
 * callback runs at once, so the caller's sequence does not stall.
 */
#include "src/activity_lib/star_chest/star_chest_view.h"

#include "src/activity_lib/pages/effects.h"

using actlib::ScriptScene;

void StarChestViewCtrl::setProgress(int count, int need)
{
    // Surplus stars are cut off for display: 130 of 100 shows as 100 of 100.
    shownCount = std::min(count, need);
    shownNeed = need;
    showProgressIn(entry);
    showProgressIn(window);
}

void StarChestViewCtrl::showProgressIn(const ScriptScene& scene) const
{
    scene.set("P-所需星星数", shownNeed);
    scene.set("P-星星数", shownCount);
}

void StarChestViewCtrl::showEntranceButton()
{
    if (entry)
        return;
    entry = ScriptScene::open(
        nodes.entryParent.get(), "星星宝箱活动_活动入口.quendo", { { "点击星星宝箱", [this] { createWindow(); } } });
    actlib::centreInParent(entry.node());
    showProgressIn(entry);
}

void StarChestViewCtrl::createFlyStarAni(int stars, const Done& done)
{
    vestra::Node* layer = nodes.flyParent.get();
    if (!layer)
        return done();
    const vestra::Vec2 end = actlib::worldPlaceOf(nodes.entryParent.get());
    const actlib::SceneEffect flight {
        .file = "星星宝箱活动_收集物飞行.quendo",
        .place = { layer->getContentSize().width / 2, layer->getContentSize().height / 2 },
        .variables = { { "P-收集物飞行终点X", std::to_string(end.x) }, { "P-收集物飞行终点Y", std::to_string(end.y) },
            { "P-星星数", std::to_string(stars) } },
        .function = "播放星星飞行",
        .endsWith = "收集物飞行动画完毕",
    };
    flight.play(layer, [entry = ScriptScene::of(entry.node()), done] {
        entry.run("动画_收集反馈");
        done();
    });
}

void StarChestViewCtrl::createWindow()
{
    // A window still playing its exit is dropped at once and a fresh one opened, since its exit
    // would otherwise take away the chest about to be shown.
    if (std::exchange(isClosing, false))
        window.close();
    if (window)
        return;
    const auto removed = [this] {
        window.close();
        actlib::callIfSet(onWindowRemoved);
    };
    window = ScriptScene::open(nodes.windowParent.get(), "星星宝箱活动_活动弹窗.quendo",
        {
            { "点击关闭", [this] { closeable ? closeWindow() : void(); } },
            { "退出完成", removed },
            { "动画完毕", [this] { actlib::callIfSet(std::exchange(stepDone, nullptr)); } },
        });
    showProgressIn(window);
    window.run("动画_进入");
}

void StarChestViewCtrl::closeWindow()
{
    if (window && !std::exchange(isClosing, true))
        window.run("动画_退出");
}

void StarChestViewCtrl::showFullChest(const Done& done)
{
    createWindow();
    if (!window)
        return done();
    stepDone = [this, done] {
        window.node()->setVisible(false);
        done();
    };
    window.run("宝箱已满");
}

void StarChestViewCtrl::showNextChest(int count, int need, const Done& done)
{
    // This comes before the window check, so the entry also drops to 0 when there is no window.
    setProgress(0, need);
    if (!window)
        return done();
    stepDone = done;
    window.node()->setVisible(true);
    window.set("P-目标星星数", std::min(count, need));
    window.run("填充进度");
}
