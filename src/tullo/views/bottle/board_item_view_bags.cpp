// The bag mode: a bottle enters the board by itself, and leaves it in a bag of its colour.
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/bottle/board_item_view.h"

namespace tullo {
namespace {

using vestra::Vec2;

// What stands before and behind the bottle goes with it.
void moveChildren(vestra::Node* from, vestra::Node* to)
{
    // A missing source or target leaves the children where they are, so callers need not check
    // whether both layers are bound.
    if (!from || !to)
        return;
    // The loop runs over a copy of the child list, since taking a child off its parent changes the
    // original. The references in the copy also keep the child alive between its two parents.
    for (const auto& child : vestra::RefVector<vestra::Node>(from->getChildren())) {
        child->removeFromParentAndCleanup(false);
        to->addChild(child);
    }
}

}

bool BoardItemView::takeAndRun(Done& function)
{
    // The member is emptied before the call, so the callback may store a new one there and a
    // second event finds nothing to run. The result tells whether there was one.
    const Done taken = std::exchange(function, nullptr);
    if (taken)
        taken();
    return static_cast<bool>(taken);
}

bool BoardItemView::canEnter() const { return GameConfigLoader::getInstance().isBagMode(); }

void BoardItemView::playEnterAnimation(bool fromLeft, Done done)
{
    // Kept until one of the two entry events reaches onEntered; the scene is told a single
    // direction, yet both events lead to the same place.
    entered = std::move(done);
    BottleSpineView* layer = addLayer("水瓶类型A_入场", getModel()->getColorIds());
    enterLayer = layer;
    answer(layer, { { "左入场动画播放完毕", [this] { onEntered(); } }, { "右入场动画播放完毕", [this] { onEntered(); } } });
    moveToAnimationNode(layer, topmost);
    const kivutils::ScriptScene& script = layer->getSpineLayer();
    script.set("P-入场方向", fromLeft ? "左" : "右");
    script.set("P-水位", getUnitCount());
    script.set("P-是否同色", controller->isFinished());
    script.run("初始化");
    moveUnknownViewsTo(layer);
    moveChildren(frontLayerNode.get(), layer->getFrontNode());
    moveChildren(backLayerNode.get(), layer->getBackNode());
}

void BoardItemView::onEntered()
{
    setVisible(true);
    if (enterLayer) {
        // The children go back to the resting bottle before the layer ends, or they would go with
        // it.
        moveChildren(enterLayer->getFrontNode(), frontLayerNode.get());
        moveChildren(enterLayer->getBackNode(), backLayerNode.get());
        endLayer(enterLayer.get());
    }
    takeAndRun(entered);
}

// The bags have taken this view off the board already.
void BoardItemView::playPackageAnim(Vec2 above, Vec2 inside, Done isAbove, Done isInside, Done done)
{
    finishMove();
    // Interrupt hands back the callbacks that the stopped movements still owe. They are told last,
    // when the new scene already runs and its own callbacks are in place.
    const Done tellMissed = interrupt();
    over = { std::move(isAbove), std::move(isInside), std::move(done) };
    scene.set("P-瓶子飞行上方X", above.x);
    scene.set("P-瓶子飞行上方Y", above.y);
    scene.set("P-瓶子飞行终点X", inside.x);
    scene.set("P-瓶子飞行终点Y", inside.y);
    scene.run("瓶子收集");
    tellMissed();
}

void BoardItemView::onInsideBag()
{
    // The bottle is hidden only if someone was waiting for this moment. After stopPackaging the
    // callback is gone, so a late event leaves the bottle visible.
    if (takeAndRun(over.inside))
        setVisible(false);
}

void BoardItemView::onCollected()
{
    beingCollected = false;
    takeAndRun(over.left);
}

void BoardItemView::stopPackaging()
{
    // The callbacks are dropped untold.
    over = {};
    beingCollected = false;
    if (scene)
        scene.scripts()->stopAllTressilTree();
}

void BoardItemView::updateNumber(Done done)
{
    if (done)
        done();
}

}
