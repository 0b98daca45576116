// Script steps that move nodes.

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/progress_timer.h"
#include "src/quendo/script/kiv_tressil_tree.h"
#include "src/quendo/script/steps/number_tweens.h"
#include "src/quendo/timeline/eases.h"
#include "src/quendo/timeline/quendo_anim.h"

using vestra::FiniteTimeAction;
using vestra::Vec2;
using vestra::Weak;

namespace kiv {

// Without an action the step never ends. When the step is given up, the node stops where it is.
void KivTressilTree::runOn(Node* node, const Form& form, FiniteTimeAction* action)
{
    // The end is announced by a callback placed behind the action in one sequence, so done is
    // called with Success once the action has run to its end.
    auto start = [&](const Ended& done) {
        if (action)
            node->runAction(vestra::Sequence::create(action, vestra::CallFunc::create([done] { done(tressil::Success); })));
    };
    // The node is held weakly because it may be destroyed before the step is given up.
    // stopAllActions ends everything that runs on the node, not just the action started here.
    begin(form, start, [node = Weak<Node>(node)] {
        if (node)
            node->stopAllActions();
    });
}

// The action is made only for a node that is there: it may report missing variables.
template <typename T, typename Make>
void KivTressilTree::tween(const Form& form, const Text& blockId, const File& file, const Text& key, const Text& ease, Make make)
{
    // Called before the search, so it also takes effect when the node is not found and runOn is
    // never reached.
    if (form.waits)
        waitFor(nullptr);
    // The order is search, make, ease, run. T decides which kind of node the search accepts.
    stepOn<T>(blockId, file, key, [&](T* node) { runOn(node, form, BTCurveActionFactory::createEaseAction(make(), ease, 0)); });
}

// --- Rotation and scale -----------------------------------------------------------------------------------------------

template <typename To> auto KivTressilTree::towards(const Text& durationVar, const Text& targetVar)
{
    // The lambda keeps references to the caller's names, not copies, so it must be used up before
    // the caller returns. The callers below hand it straight to tween.
    return [this, &durationVar, &targetVar] {
        // Read on its own so that the duration is looked up before the target; inside the argument
        // list the order would be open.
        const float duration = getLocalTreeFloat(durationVar);
        return To::create(duration, getLocalTreeFloat(targetVar));
    };
}

// This step and its two siblings differ only in the Form: this one starts the tween without
// waiting, the next waits, and the third has another script follow. RotateTo ends at the given
// angle, whatever the angle was before.
void KivTressilTree::playRotationAnim(
    const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& angleVar, const Text& ease)
{
    tween(Form(), blockId, file, key, ease, towards<vestra::RotateTo>(durationVar, angleVar));
}

void KivTressilTree::playRotationAnimWait(
    const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& angleVar, const Text& ease)
{
    tween(waiting(), blockId, file, key, ease, towards<vestra::RotateTo>(durationVar, angleVar));
}

void KivTressilTree::playRotationAnimWithCallBack(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
    const Text& angleVar, const Text& ease, const Text& callbackTree)
{
    tween(thenRun(callbackTree), blockId, file, key, ease, towards<vestra::RotateTo>(durationVar, angleVar));
}

// The single factor is the target for both axes. The three scale steps choose their Form as the
// rotation steps do.
void KivTressilTree::playScaleAnim(
    const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& scaleVar, const Text& ease)
{
    tween(Form(), blockId, file, key, ease, towards<vestra::ScaleTo>(durationVar, scaleVar));
}

void KivTressilTree::playScaleAnimWait(
    const Text& blockId, const File& file, const Text& key, const Text& durationVar, const Text& scaleVar, const Text& ease)
{
    tween(waiting(), blockId, file, key, ease, towards<vestra::ScaleTo>(durationVar, scaleVar));
}

void KivTressilTree::playScaleAnimWithCallBack(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
    const Text& scaleVar, const Text& ease, const Text& callbackTree)
{
    tween(thenRun(callbackTree), blockId, file, key, ease, towards<vestra::ScaleTo>(durationVar, scaleVar));
}

// --- Bars and numbers -------------------------------------------------------------------------------------------------

void KivTressilTree::progressBarUpdate(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
    const Text& startVar, const Text& endVar, const Text& ease)
{
    // The search asks for a ProgressTimer although the lambda takes a plain Node: the action made
    // for a bar works only on that type, and the manager it is passed to does not check.
    stepOn<vestra::ProgressTimer>(blockId, file, key, [&](Node* bar) {
        quendo::ProgressFromToZappetManager::ProgressFromToAsyn(*this, bar, readNumberTween(durationVar, startVar, endVar, ease));
    });
}

void KivTressilTree::labelNumberIncrease(const Text& blockId, const File& file, const Text& key, const Text& durationVar,
    const Text& startVar, const Text& endVar, const Text& ease)
{
    // Any node is accepted here, so it is up to the script to name one that can show a rolling
    // number.
    stepOn<Node>(blockId, file, key, [&](Node* label) {
        quendo::LBNumberIncreaseZappetManager::LBNumberIncreaseAsyn(
            *this, label, readNumberTween(durationVar, startVar, endVar, ease));
    });
}

quendo::NumberTween KivTressilTree::readNumberTween(
    const Text& durationVar, const Text& startVar, const Text& endVar, const Text& ease)
{
    // The braces fix the order of the lookups: duration, start, end. The ease is the name itself,
    // not a variable to look up.
    return { getLocalTreeFloat(durationVar), getLocalTreeFloat(startVar), getLocalTreeFloat(endVar), ease };
}

// --- Along a path -----------------------------------------------------------------------------------------------------

void KivTressilTree::fly(const Form& form, const Text& blockId, const Text& key, const Flight& flight)
{
    // As in tween, this comes before anything that can fail.
    if (form.waits)
        waitFor(nullptr);
    step(blockId, [&](auto& error) {
        // Both points are in world coordinates. They are read before the search, so missing
        // variables are noticed even if the node is missing too.
        const Vec2 start { getLocalTreeFloat(flight.startXVar), getLocalTreeFloat(flight.startYVar) };
        const Vec2 end { getLocalTreeFloat(flight.endXVar), getLocalTreeFloat(flight.endYVar) };
        Node* node = find({}, key, error);
        if (!node)
            return;
        const Node* parent = node->getParent();
        if (!parent) {
            error = { ZappetErrorInfo::NotFound, "播放动画文件的节点，没有父节点，所以他不能播放" };
            // The null action means that done is never called, so a step that waits does not go on
            // from here; the report is the only result.
            runOn(node, form, nullptr);
            return;
        }
        quendo::QuendoAnim* animation = quendo::QuendoAnim::createFromAnimFile(flight.animationFile);
        if (!animation) { // the script goes on as if the node had arrived
            // A delay of zero is a real action, so runOn still puts its callback behind it and the
            // step ends with Success. A null action would leave it open.
            runOn(node, form, vestra::DelayTime::create(0));
            return;
        }
        // The node moves in its parent's coordinates, so both ends are converted. With the
        // parent's origin at world (100, 50), unscaled and unrotated, a start of (110, 55) becomes
        // (10, 5).
        animation->startPos = parent->convertToNodeSpace(start);
        animation->endPos = parent->convertToNodeSpace(end);
        // Passes on the flag that storageTemporaryVariableBool stored last, so a script must set
        // it before this step.
        runOn(node, form, animation->getAction(temporaryVariablesBool));
    });
}

void KivTressilTree::nodeSetAnimAction(const Text& blockId, const Text& key, const Text& animationFile, const Text& startXVar,
    const Text& startYVar, const Text& endXVar, const Text& endYVar)
{
    // The Flight is filled by position: file, start x, start y, end x, end y. All five are texts,
    // so the compiler would not notice a swap.
    fly(Form(), blockId, key, { animationFile, startXVar, startYVar, endXVar, endYVar });
}

void KivTressilTree::nodeSetAnimWaitAction(const Text& blockId, const Text& key, const Text& animationFile, const Text& startXVar,
    const Text& startYVar, const Text& endXVar, const Text& endYVar)
{
    fly(waiting(), blockId, key, { animationFile, startXVar, startYVar, endXVar, endYVar });
}

// Here callbackTree stands before the coordinates, while the rotation and scale steps take it
// last.
void KivTressilTree::nodeSetAnimActionWithCallBack(const Text& blockId, const Text& key, const Text& animationFile,
    const Text& callbackTree, const Text& startXVar, const Text& startYVar, const Text& endXVar, const Text& endYVar)
{
    fly(thenRun(callbackTree), blockId, key, { animationFile, startXVar, startYVar, endXVar, endYVar });
}

}
