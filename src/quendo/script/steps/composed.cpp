// The steps from which the content tool composes scenes. They take values, not names of variables, and an empty path means
// the script's own file.

#include "platform/base/device.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/action/progress_actions.h"
#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/object/log.h"
#include "src/engine_ext/layout/stack_node.h"
#include "src/engine_ext/text/any_label.h"
#include "src/quendo/script/kiv_tressil_tree.h"
#include "src/quendo/timeline/eases.h"

#include <algorithm>
#include <cmath>

namespace kiv {

namespace {

// Turns an empty path into the default File, which is how find() is told to use the script's own
// file.
KivTressilTree::File fileAt(const Text& path) { return path.empty() ? KivTressilTree::File() : path; }

// An action that somebody else stops ends the wait as well, so that no script hangs on it.
class ActionWaiter : public quendo::WaitableStateBase {
public:
    using WaitableStateBase::WaitableStateBase;
    // The weak pointer becomes null once the action is destroyed, and that counts as success. It
    // is null before it is set, too, so the action must be assigned before a script waits on this.
    Status getRunningState() override { return action ? runningState : runningState = tressil::Success; }

    // Weak, because a strong reference would keep a stopped action alive and the wait would not
    // end.
    vestra::Weak<vestra::Action> action;
};

// Ends the wait when the last of several branches has ended. For two awaited branches the count
// goes from 1 to 3; the two ends and endBranches() take it back to 0, in whatever order they come.
class BranchWaiter : public quendo::WaitableStateBase {
public:
    using WaitableStateBase::WaitableStateBase;
    void leave()
    {
        if (--unfinished == 0)
            onSuccessEnd();
    }

    // Without this extra one, a first branch that ends at once would bring the count to 0 before
    // the second is started.
    int unfinished = 1; // The script that starts the branches counts until it has started them all.
};

// One row for each kind of change that changeNode() knows. The target is two plain numbers, and
// each row reads them in its own way: "turn" uses only x, "count" runs from x to y, "wait" ignores
// both.
struct NodeChange {
    std::string_view name;
    vestra::ActionInterval* (*make)(Node& node, float seconds, vestra::Vec2 target); // Null for a node of the wrong class.
};

using vestra::ActionInterval;
using vestra::Vec2;

constexpr NodeChange nodeChanges[] = {
    { "turn", [](Node&, float seconds, Vec2 to) -> ActionInterval* { return vestra::RotateTo::create(seconds, to.x); } },
    { "scale", [](Node&, float seconds, Vec2 to) -> ActionInterval* { return vestra::ScaleTo::create(seconds, to.x); } },
    { "place", [](Node&, float seconds, Vec2 to) -> ActionInterval* { return vestra::MoveTo::create(seconds, to); } },
    { "move",
        [](Node& node, float seconds, Vec2 to) -> ActionInterval* {
            // The target of "move" is in world coordinates and that of "place" in those of the
            // parent. It is converted once, at the start, so a parent that moves meanwhile carries
            // the target along.
            return vestra::MoveTo::create(seconds, node.getParent() ? node.getParent()->convertToNodeSpace(to) : to);
        } },
    { "fade",
        [](Node&, float seconds, Vec2 to) -> ActionInterval* {
            // Opacity comes as 0 to 1 and is clamped so that it fits a byte: 0.5 gives 127.5,
            // rounded to 128.
            return vestra::FadeTo::create(seconds, static_cast<uint8_t>(std::lround(std::clamp(to.x, 0.f, 1.f) * 255)));
        } },
    { "tint",
        [](Node&, float seconds, Vec2 to) -> ActionInterval* {
            // The colour is one number with red in the high byte: 16744448 is 0xFF8000 and gives
            // 255, 128, 0. A float holds whole numbers up to 24 bits exactly, so no colour is
            // lost.
            const int color = os::toInt(to.x);
            return vestra::TintTo::create(seconds, color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF);
        } },
    { "bar",
        [](Node& node, float seconds, Vec2 to) -> ActionInterval* {
            const auto* bar = dynamic_cast<vestra::ProgressTimer*>(&node);
            // Starts from what the bar shows now. The target is a fraction and the timer wants
            // percent, so 0.25 becomes 25.
            return bar ? vestra::ProgressFromTo::create(seconds, bar->getPercentage(), std::clamp(to.x, 0.f, 1.f) * 100)
                       : nullptr;
        } },
    { "count",
        [](Node& node, float seconds, Vec2 range) -> ActionInterval* {
            // The node is held weakly, because it runs the action that owns this callback, and a
            // strong reference would close a circle.
            return vestra::FloatTo::create(seconds, range.x, range.y, [weak = vestra::Weak<Node>(&node)](float number) {
                changeAnyLabel(weak.get(), [&](auto& label) { label.setString(std::to_string(std::llround(number))); });
            });
        } },
    { "wait", [](Node&, float seconds, Vec2) -> ActionInterval* { return vestra::DelayTime::create(seconds); } },
};

ZappetErrorInfo wrongClass(const Text& key, const char* wanted)
{
    return { ZappetErrorInfo::NotFound, key + " is no " + wanted };
}

}

// --- Values -----------------------------------------------------------------------------------------------------------

bool KivTressilTree::hasVariable(const Text& name)
{
    // Stays local: an unknown name is an answer here, not a fault to be reported.
    ZappetErrorInfo error;
    manager->getCoderString(name, error);
    return error.type == ZappetErrorInfo::None;
}

Text KivTressilTree::readVariable(const Text& blockId, const Text& name)
{
    ZappetErrorInfo error;
    Text value = manager->getCoderString(name, error);
    // An unknown name is reported under the block, and the script goes on with an empty text.
    processError(blockId, error);
    return value;
}

float KivTressilTree::calculate(float a, const Text& sign, float b)
{
    // Dividing by zero gives 0 instead of infinity, so that no such value gets into later steps.
    if (sign == "/")
        return b == 0 ? 0 : a / b;
    // A sign other than these counts as plus.
    return sign == "*" ? a * b : sign == "-" ? a - b : a + b;
}

// Eight significant digits hide the rounding of a float: 0.1f becomes "0.1" and 3 becomes "3".
// From 100000000 on the text has an exponent, "1e+08".
Text KivTressilTree::numberText(float number) { return vestra::format("%.8g", number); }

// --- Nodes ------------------------------------------------------------------------------------------------------------

void KivTressilTree::setShown(const Text& blockId, const Text& path, const Text& key, bool shown)
{
    stepOn(blockId, fileAt(path), key, [&](Node* node) {
        node->setVisible(shown);
        // Comes after the change, so that the stack is arranged with the new visibility. For a
        // node without a parent the cast gives null and nothing is arranged.
        if (auto* stack = dynamic_cast<StackNode*>(node->getParent()))
            stack->arrange();
    });
}

void KivTressilTree::restartParticles(const Text& blockId, const Text& path, const Text& key)
{
    constexpr int clearAndPlay = 1;
    stepOn(blockId, fileAt(path), key, [](Node* node) { node->triggerQuendoTimelineEvent(clearAndPlay); });
}

void KivTressilTree::showText(const Text& blockId, const Text& path, const Text& key, const Text& table, const Text& text)
{
    step(blockId, [&](auto& error) {
        auto show = [&](auto& label) {
            // The model is replaced only when the table differs from the label's present one; the
            // text is set in either case.
            if (table != label.getLocalizationModelV2().lanFile)
                label.setLocalizationModelV2({ !table.empty(), table, text });
            label.setLocalizationString(text);
        };
        // Only a node that was found can be of the wrong class; otherwise the error from find()
        // stands.
        if (Node* node = find(fileAt(path), key, error); node && !changeAnyLabel(node, show))
            error = wrongClass(key, "text");
    });
}

// A name without an extension is that of a PNG; a picture without a sheet is a file, or lies on a sheet that is loaded.
void KivTressilTree::showPicture(const Text& blockId, const Text& path, const Text& key, const Text& sheet, const Text& name)
{
    step(blockId, [&](auto& error) {
        Node* node = find(fileAt(path), key, error);
        // An empty name keeps the present picture and is no fault. The node is looked up first, so
        // a missing one is still reported.
        if (!node || name.empty())
            return;
        // "coin" becomes "coin.png" and "coin.jpg" stays. A dot anywhere counts as an extension,
        // so "coin.2" stays as well.
        const Text frameName = name.find('.') == Text::npos ? name + ".png" : name;
        vestra::SpriteFrame* frame = manager->getKIVAnimationManager()->getSpriteFrameByName(frameName, sheet, false);
        if (!frame)
            error = { ZappetErrorInfo::NotFound, "no such picture: " + frameName + (sheet.empty() ? "" : " in " + sheet) };
        else if (auto* sprite = dynamic_cast<vestra::Sprite*>(node))
            sprite->setSpriteFrame(frame);
        else if (auto* stretched = dynamic_cast<vestra::Scale9Sprite*>(node))
            stretched->setSpriteFrame(frame);
        else
            error = wrongClass(key, "picture");
    });
}

// A change ends an earlier one of the same kind. The colour of a text is that of its front layer.
void KivTressilTree::changeNode(
    const Text& blockId, const Text& path, const Text& key, const Text& change, float seconds, float x, float y, const Text& ease)
{
    constexpr int firstTag = 0x6b697400;
    // Drops the wait of an earlier step. Without this, a change that returns early or is done at
    // once would leave the script waiting for the old one.
    waitFor(nullptr);
    step(blockId, [&](auto& error) {
        Node* node = find(fileAt(path), key, error);
        const NodeChange* row = std::ranges::find(nodeChanges, change, &NodeChange::name);
        // An unknown kind of change is skipped without a report.
        if (!node || row == std::end(nodeChanges))
            return;
        // From here on the front layer is the node, so the tag is looked up and the action run on
        // it as well.
        if (auto* text = dynamic_cast<KivLabel*>(node); text && change == "tint")
            node = text->getFrontLabel();
        ActionInterval* action = row->make(*node, std::max(seconds, 0.f), { x, y });
        if (!action) {
            error = wrongClass(key, change.c_str());
            return;
        }
        // The tag follows from the row: "turn" has firstTag and "tint" firstTag + 5. Changes of
        // different kinds can therefore run on one node side by side.
        const int tag = firstTag + static_cast<int>(row - nodeChanges);
        // Waits do not change the node, so a new one leaves those of other scripts on the same
        // node running.
        if (change != "wait")
            node->stopActionByTag(tag);
        // Nothing is left to wait for, so the change is carried to its end here, without easing
        // and without a waiter.
        if (seconds <= 0) {
            action->startWithTarget(node);
            action->update(1);
            action->stop();
            return;
        }

        const auto arrival = vestra::makeRef<ActionWaiter>(this);
        // The call comes last in the sequence and ends the wait on arrival. It holds the waiter
        // weakly, since the script may have dropped it by then.
        auto* whole = vestra::Sequence::create(
            BTCurveActionFactory::createEaseAction(action, ease, 0), vestra::CallFunc::create([weak = vestra::Weak(arrival)] {
                if (const vestra::RefPtr<ActionWaiter> live = weak.get())
                    live->onSuccessEnd();
            }));
        // The whole sequence carries the tag, as it is what runs on the node and what
        // stopActionByTag() has to find.
        whole->setTag(tag);
        // Set before waitFor(), since a waiter without an action reports success.
        arrival->action = node->runAction(whole);
        waitFor(arrival);
    });
}

// --- Branches ---------------------------------------------------------------------------------------------------------

void KivTressilTree::beginBranches() { waitFor(vestra::makeRef<BranchWaiter>(this)); }

void KivTressilTree::startBranch(const Text& treeKey, bool awaited)
{
    const vestra::RefPtr<KivTressilTree> branch = manager->createTressilTree(treeKey, parameterFlags, parameterTexts);
    // A branch that does not exist is not counted, so endBranches() does not wait for it.
    if (!branch)
        return;
    // A branch that is not awaited runs uncounted, and so does an awaited one when the script is
    // not waiting on a BranchWaiter.
    if (auto* all = awaited ? dynamic_cast<BranchWaiter*>(waiter.get()) : nullptr) {
        // Counted and registered before the run, because the branch may end inside
        // runTressilTree().
        all->unfinished++;
        branch->whenEnded([weak = vestra::Weak<BranchWaiter>(all)] {
            if (const vestra::RefPtr<BranchWaiter> live = weak.get())
                live->leave();
        });
    }
    branch->runTressilTree();
}

// Gives up the count of the starting script. Call it once, after the last startBranch(); with no
// awaited branch the count falls from 1 to 0 and the wait ends at once. No step that sets another
// wait, such as changeNode(), may come between, or the BranchWaiter is no longer found here.
void KivTressilTree::endBranches()
{
    if (auto* all = dynamic_cast<BranchWaiter*>(waiter.get()))
        all->leave();
}

}
