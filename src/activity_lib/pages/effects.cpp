/*
 * Gives pages their timers, changes of coordinates, label texts and one-time scenes. Delays and
 * the count-up run as timers under a key on the node they concern, so a second one with the same
 * key takes the place of the first. SceneEffect::play() builds on these: it opens a scene, centres
 * it, and lets a notification or a timer end it, whichever comes first.
 */
#include "src/activity_lib/pages/effects.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/qcore_layer.h"

#include <cmath>

using vestra::Node;
using vestra::Vec2;

namespace actlib {

// Timers are used in place of actions, because a timeline that starts stops the actions of its nodes.
void runAfter(Node* node, float seconds, Done step)
{
    // A fresh number for each call keeps several steps on one node from replacing each other.
    static unsigned stepsSoFar = 0;
    runAfter(node, seconds, "SCH_After_" + std::to_string(stepsSoFar++), std::move(step));
}

void runAfter(Node* node, float seconds, const std::string& key, Done step)
{
    // Without a node the step is dropped, not run.
    if (!node)
        return;
    node->unschedule(key);
    node->scheduleOnce([step = std::move(step)](float) { callIfSet(step); }, seconds, key);
}

Vec2 worldPlaceOf(const Node* node) { return node ? node->convertToWorldSpaceAR({}) : Vec2(); }

Vec2 placeOf(const Node* node, const Node* inSpaceOf)
{
    return inSpaceOf ? inSpaceOf->convertToNodeSpace(worldPlaceOf(node)) : worldPlaceOf(node);
}

void changeNodeParent(Node* node, Node* newParent, int z)
{
    if (!node || !newParent)
        return;
    // The old parent may hold the only reference, so the node is kept alive between leaving one
    // parent and joining the other.
    const vestra::RefPtr<Node> kept = node;
    if (const Node* parent = node->getParent())
        node->setPosition(newParent->convertToNodeSpace(parent->convertToWorldSpace(node->getPosition())));
    // `false` leaves the node's timers and actions in place for the new parent.
    node->removeFromParentAndCleanup(false);
    newParent->addChild(node, z);
}

void centreOn(Node* node, Vec2 place)
{
    if (!node)
        return;
    // A node that ignores its anchor would be put with its corner at the place, not with its
    // middle.
    node->setIgnoreAnchorPointForPosition(false);
    node->setAnchorPoint({ 0.5F, 0.5F });
    node->setPosition(place);
}

void centreInParent(Node* node)
{
    if (const Node* parent = node ? node->getParent() : nullptr)
        centreOn(node, { parent->getContentSize().width / 2, parent->getContentSize().height / 2 });
}

vestra::FiniteTimeAction* flightTo(Vec2 end, Vec2 control1, Vec2 control2, float seconds)
{
    vestra::BezierConfig curve;
    curve.endPosition = end;
    curve.controlPoint1 = control1;
    curve.controlPoint2 = control2;
    return vestra::EaseIn::create(vestra::BezierTo::create(seconds, curve), 1.8F);
}

void showWord(Node* label, const std::string& key)
{
    const auto show = [&key](auto* localised) {
        localised->setLocalizationModelV2({ true, "activities.plist", key });
        localised->setLocalizationString(key);
    };
    if (auto* twoLayers = dynamic_cast<KivLabel*>(label))
        show(twoLayers);
    else if (auto* plain = dynamic_cast<vestra::Label*>(label))
        show(plain);
}

void showCountdown(Node* label, vestra::Ref* owner, std::function<int()> secondsLeft, const std::string& endWord)
{
    const auto ask = [label, alive = vestra::Weak<vestra::Ref>(owner), secondsLeft = std::move(secondsLeft), endWord] {
        if (!alive)
            return -1;
        const int seconds = secondsLeft();
        // An empty word leaves the label to `secondsLeft`, which may have written a word of its
        // own there.
        if (seconds < 0 && !endWord.empty())
            showWord(label, endWord);
        return seconds;
    };
    constexpr bool showHours = true, padHours = true;
    kivutils::showTimingInLable(label, ask, showHours, padHours);
}

void countUp(Node* label, int from, int to, float seconds, const std::function<std::string(int)>& textOf)
{
    constexpr const char* key = "SCH_CountUp";
    if (!label)
        return;
    auto show = [=, elapsed = 0.F](float step) mutable {
        elapsed += step;
        // A duration of 0 gives a share of 1 at once. From 100 to 50, a quarter of the way is 100
        // + lround(-12.5) = 87. The product is taken in double, so that large differences still
        // end exactly on `to`.
        const float share = elapsed < seconds ? elapsed / seconds : 1;
        const int value = from + static_cast<int>(std::lround(double { share } * (to - from)));
        kivutils::setKivLabelOrLabelString(label, textOf ? textOf(value) : std::to_string(value));
        if (share >= 1)
            label->unschedule(key);
    };
    label->unschedule(key);
    // Fills the label at once, before the timer's first tick.
    show(0);
    label->schedule(show, 0, key);
}

Node* playOnce(Node* parent, const std::string& file, const std::string& timeline)
{
    kivutils::QCoreLayer* effect = parent ? kivutils::QCoreLayer::Layer(file) : nullptr;
    if (!effect)
        return nullptr;
    parent->addChild(effect);
    effect->playAnimAndRemoveSelf(timeline);
    return effect;
}

ScriptScene SceneEffect::play(Node* parent, Done done) const
{
    // The handlers have to exist before the scene does, so they share a holder that is filled once
    // the scene is open.
    const auto root = std::make_shared<vestra::Weak<Node>>();
    const vestra::Once<void()> end = [root, done] {
        if (*root)
            vestra::keepForFrame(root->get())->removeFromParent();
        callIfSet(done);
    };
    ScriptScene scene = ScriptScene::open(parent, file, { { endsWith, [end] { end(); } } });
    if (!scene) {
        end();
        return scene;
    }
    *root = scene.node();
    scene.detach();
    scene.node()->setLocalZOrder(z);
    centreOn(scene.node(), place);
    runAfter(scene.node(), longest, end);
    // The variables are set before the function runs, so that it starts with their values.
    for (const auto& [name, value] : variables)
        scene.set(name, value);
    scene.run(function);
    return scene;
}

}
