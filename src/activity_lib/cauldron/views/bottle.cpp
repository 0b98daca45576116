/*
 * Plays a potion's looks and moves through its scene: variables are set first, then one of the
 * scene's functions runs and reports back when it ends. A move blocks taps and holds one callback
 * until arrive() clears both; verdicts and tilts run without that block. Size changes are an
 * action on the skeleton's parent, so they can run beside a move. standOn() ends them and puts the
 * bottle back to its plain position and scale.
 */
#include "src/activity_lib/cauldron/views/bottle.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/skeleton/skeleton_node.h"
#include "src/activity_lib/pages/effects.h"

using vestra::Vec2;

namespace actlib {

namespace {

// The scene's function for each kind of move, and what it tells at the end.
constexpr std::pair<const char*, const char*> bottleMoves[] { { "入场动画", "入场完成" }, { "放置动画", "放置完成" },
    { "返回动画", "返回完成" }, { "展示动画", "展示完成" }, { "飞行动画", "飞行完成" } };

}

MagicBottleCtl* MagicBottleCtl::create(const MagicConf& conf, int colour)
{
    MagicBottleCtl* bottle = vestra::keepForFrame(vestra::makeRef<MagicBottleCtl>());
    const auto bindSkeleton = [bottle, skin = conf.getBottleSkinName(colour)](const ScriptCall& call) {
        if (auto* potion = dynamic_cast<skeleton::SkeletonRenderer*>(call.node)) {
            potion->setSkin(skin);
            bottle->skeletonHolder = potion->getParent();
        }
    };
    ScriptTable table {
        { "绑定spine", bindSkeleton },
        { "绑定bottle4Anim", &bottle->movedNode },
        { "点击瓶子", [bottle] { bottle->isMoving ? void() : callIfSet(bottle->onTapped); } },
        { "点击印记", [bottle] { callIfSet(bottle->onMarkTapped); } },
        { "播放完成", [bottle] { bottle->safeRelease(); } },
    };
    // The moves share one end, so whichever finishes frees the taps and calls the callback that
    // was set last.
    for (const auto& [function, end] : bottleMoves)
        table.emplace_back(end, [bottle] { bottle->arrive(); });
    bottle->colour = colour;
    bottle->setCascadeOpacityEnabled(true);
    bottle->scene = ScriptScene::open(bottle, conf.getBottlePageResName(), std::move(table));
    centreInParent(bottle->scene.node());
    bottle->scene.set("P-color", colour);
    bottle->scene.run("初始化");
    return bottle;
}

bool MagicBottleCtl::settleBottle(int correctColour, bool animate, float delay)
{
    // Set for either verdict; the verdict itself is returned but not kept.
    isSettled = true;
    scene.set("P-动画", animate ? "1" : "0");
    scene.set("P-delay", delay);
    scene.run(colour == correctColour ? "验证成功" : "验证失败");
    return colour == correctColour;
}

void MagicBottleCtl::bottleAnimation(Move move, Vec2 from, Vec2 to, Done arrived, float delay)
{
    // The flag and the callback are set before the scene runs, so a move that ends at once still
    // finds both.
    isMoving = true;
    onArrived = std::move(arrived);
    scene.set("P-startPosX", from.x);
    scene.set("P-startPosY", from.y);
    scene.set("P-endPosX", to.x);
    scene.set("P-endPosY", to.y);
    scene.set("P-delay", delay);
    // The enum's value picks the row, so both must keep the same order: Move::back is 2 and takes
    // the third pair.
    scene.run(bottleMoves[static_cast<int>(move)].first);
}

void MagicBottleCtl::resize(float from, float to, float seconds, float delay)
{
    if (!skeletonHolder)
        return;
    // The first size applies at once and holds through the delay.
    skeletonHolder->setScale(from);
    skeletonHolder->runAction(vestra::Sequence::create(vestra::DelayTime::create(delay), vestra::ScaleTo::create(seconds, to)));
}

void MagicBottleCtl::standOn(Node* place)
{
    if (getParent() != place)
        changeNodeParent(this, place);
    setPosition({});
    setScale(1);
    if (movedNode)
        movedNode->setPosition({});
    if (skeletonHolder) {
        // A resize still under way would overwrite the scale that is set next.
        skeletonHolder->stopAllActions();
        skeletonHolder->setScale(1);
    }
}

void MagicBottleCtl::playAnimDumping(bool tiltLeft) { scene.run(tiltLeft ? "药剂左倾" : "药剂右倾"); }

// Kept for the frame, since leaving the parent may drop the last reference while a callback of the
// bottle is still running.
void MagicBottleCtl::safeRelease() { vestra::keepForFrame(this)->removeFromParent(); }

void MagicBottleCtl::arrive()
{
    isMoving = false;
    // The callback is taken out before it is called, so it can start another move without losing
    // that move's callback.
    callIfSet(std::exchange(onArrived, nullptr));
}

}
