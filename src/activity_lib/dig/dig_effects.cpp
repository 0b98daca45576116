/*
 * Plays the three effects of a dig: the pickaxe coming down, the brick bursting, and the collected
 * object flying to its target. Each play function takes a scene from the shared cache, which puts
 * it under a parent, and arranges for it to be given back when it has played. The pools do not
 * track scenes in use; they load another one whenever they are empty. A collect effect rides on a
 * holder node, and it is the holder that flies.
 */
#include "src/activity_lib/dig/dig_effects.h"

#include "platform/base/singleton.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/qcore_layer.h"
#include "src/quendo/timeline/quendo_anim.h"

using vestra::Node;
using vestra::Vec2;

namespace actlib {

namespace {

struct DigEffectPool {
    const char* file;
    size_t size;
};

// Indexed by Kind, so the rows must keep the order of that enum. The sizes say how many are loaded
// up front and are no limit.
constexpr DigEffectPool digEffectPools[DigEffectCache::kinds] {
    { "挖掘游戏_动画_基础块", 20 },
    { "挖掘游戏_动画_镐挖掘", 3 },
    { "挖掘游戏_动画_宝石收集动画", 3 },
};

Node* loadDigEffect(int kind)
{
    // This pool must hold core layers, since playBrickBurst casts what it takes from it.
    if (kind == DigEffectCache::brick)
        return kivutils::QCoreLayer::Layer(digEffectPools[kind].file);
    kivutils::ZappetCompt* scripts = kivutils::ZappetCompt::LoadZappetComptFile(digEffectPools[kind].file);
    return scripts ? scripts->getOwner() : nullptr;
}

// The table takes the place of the one from the effect's last use.
ScriptScene listenToEffect(Node* effect, ScriptTable table)
{
    ScriptScene scene = ScriptScene::of(effect, std::move(table));
    scene.detach();
    return scene;
}

void flyToTarget(Node* holder, Node* effect, int objectId, DigDelegate& delegate)
{
    using namespace vestra;
    const auto arrive = [effect, objectId, &delegate] {
        // Runs before RemoveSelf in the sequence below, so the effect has already left the holder
        // when that goes.
        DigEffectCache::getInstance()->giveBack(DigEffectCache::collect, effect);
        delegate.onCollected(objectId);
    };
    const DigTargetInfo target = delegate.getTargetInfo(objectId);
    // Remains the whole flight if the path cannot be loaded; the arrival is then still reported,
    // just without a journey.
    FiniteTimeAction* flight = DelayTime::create(0);
    if (quendo::QuendoAnim* path = quendo::QuendoAnim::createFromAnimFile("挖掘游戏_动画文件_宝石收集动画.anim")) {
        path->startPos = holder->getPosition();
        path->endPos = holder->getParent()->convertToNodeSpace(target.position);
        flight = Spawn::create(path->getAction(false), ScaleTo::create(path->duration, target.scale));
    }
    holder->runAction(Sequence::create(flight, CallFunc::create(arrive), RemoveSelf::create()));
}

}

DigEffectCache* DigEffectCache::getInstance() { return os::singleton<DigEffectCache>(); }

DigEffectCache::DigEffectCache()
{
    for (int kind = 0; kind < kinds; kind++) {
        for (size_t i = 0; i < digEffectPools[kind].size; i++)
            pools[kind].push_back(loadDigEffect(kind));
    }
}

Node* DigEffectCache::take(Kind kind, Node* parent)
{
    if (pools[kind].empty())
        pools[kind].push_back(loadDigEffect(kind));
    // Held here because the pool's reference ends with pop_back, before the parent has taken its
    // own.
    const vestra::RefPtr<Node> effect = pools[kind].back();
    pools[kind].pop_back();
    if (effect)
        parent->addChild(effect);
    return effect;
}

void DigEffectCache::giveBack(Kind kind, Node* effect)
{
    // The pool takes its reference first, as leaving the parent could otherwise destroy the
    // effect.
    pools[kind].push_back(effect);
    effect->removeFromParentAndCleanup(false);
}

void playPickaxe(Node* parent, Vec2 place, Done hit)
{
    Node* effect = DigEffectCache::getInstance()->take(DigEffectCache::pickaxe, parent);
    if (!effect)
        return hit();
    effect->setPosition(place);
    effect->setLocalZOrder(1);
    const auto giveBackSoon = [effect] {
        // Put off with a zero delay, on the parent, because the effect is still in the timeline
        // that sent this event.
        runAfter(effect->getParent(), 0, [effect] { DigEffectCache::getInstance()->giveBack(DigEffectCache::pickaxe, effect); });
    };
    listenToEffect(effect, { { "碎裂特效", std::move(hit) }, { "挖掘完成", giveBackSoon } }).run("挖掘");
}

void playBrickBurst(Node* parent, Vec2 place)
{
    constexpr const char* timeline = "动画_基础块破裂";
    auto* effect = static_cast<kivutils::QCoreLayer*>(DigEffectCache::getInstance()->take(DigEffectCache::brick, parent));
    if (!effect)
        return;
    effect->setPosition(place);
    effect->playAnim(timeline);
    runAfter(parent, effect->getAnimTime(timeline),
        [effect] { DigEffectCache::getInstance()->giveBack(DigEffectCache::brick, effect); });
}

void playCollect(Node* sprite, const DigItem& object, DigDelegate& delegate)
{
    Node* top = delegate.getTopEffectNode();
    if (!top)
        return;
    Node* holder = Node::create();
    top->addChild(holder);
    holder->setPosition(placeOf(sprite, top));
    // Measures how long one unit of the sprite is on the top node: a sprite at 0.5 on a board at
    // 0.8 gives 0.4 if the top node is unscaled. This needs the sprite still in its parent.
    holder->setScale(top->convertToNodeSpace(sprite->convertToWorldSpaceAR({ 1, 0 })).distance(holder->getPosition()));
    sprite->removeFromParent();

    Node* effect = DigEffectCache::getInstance()->take(DigEffectCache::collect, holder);
    if (!effect)
        return delegate.onCollected(object.instanceId);
    // The id is copied because the effect lives on the host's node and can outlast the board that
    // owns the object.
    const ScriptScene scene = listenToEffect(effect,
        { { "动画结束", [holder, effect, id = object.instanceId, &delegate] { flyToTarget(holder, effect, id, delegate); } } });
    scene.set("P-Plist路径", object.look.plist);
    scene.set("P-图片名", object.look.texture);
    scene.run("获得宝石");
}

}
