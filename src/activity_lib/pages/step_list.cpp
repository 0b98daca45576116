/*
 * Fills a list with one row per step, from the last step down to the first, and scrolls it to the
 * opening step. Rows are created asleep and woken after the scrolling, so that only those in view
 * load their scenes; the others load when they enter. The rows share the tips object of the list,
 * which opens a bubble through a callback into the row.
 */
#include "src/activity_lib/pages/step_list.h"

#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/rewards/reward_item.h"

#include <algorithm>

namespace actlib {

namespace {

constexpr float stepListMargin = 20;

class StepRow : public vestra::Node {
public:
    StepRow(ALBaseRuntime* runtime, CtlTableViewTip* tips, StepTrack track, int step)
        : runtime(runtime)
        , tips(tips)
        , track(std::move(track))
        , step(step)
    {
        setCascadeOpacityEnabled(true);
    }

    // Covers the rows that come into view after wake(); wake() itself covers those already in
    // view.
    void onEnter() override
    {
        Node::onEnter();
        if (isAwake)
            load();
    }

    // Until the list has scrolled to its opening place, the rows that pass through the view load nothing.
    void wake()
    {
        isAwake = true;
        if (isRunning())
            load();
    }

    // Loads the scene even while the row is asleep, as the height is known only from the node that
    // the scene reports. Without such a node the height is 0.
    float measure()
    {
        load();
        return area ? area->getContentSize().height : 0;
    }

private:
    void load()
    {
        // measure(), wake() and onEnter() can each lead here, and onEnter() again after every
        // return to the view.
        if (scene)
            return;
        scene = ScriptScene::open(this, track.rowFile,
            {
                { "绑定区域节点", &area },
                { "绑定奖励", [this](const ScriptCall& call) { reward = CtlRewardItem::create(call.scripts); } },
                { "绑定按钮", [this](const ScriptCall& call) { bindTipButton(call.node); } },
                { "绑定card", [this](const ScriptCall& call) { card = ScriptScene::of(call.scripts->getRootNode()); } },
            });
        centreInParent(scene.node());
        scene.run("初始化");

        // With current = 4 and not done, steps 1 to 3 are done, 4 is the current one, and 5 and
        // above are locked.
        const bool isDone = step < track.current || (step == track.current && track.isCurrentDone);
        if (reward) {
            reward->setFinished(isDone);
            reward->doOwnInit(runtime, track.rewardOf(step));
        }
        // Step 1 is tested first, so a track with a single step gets "0".
        scene.set("P-tPosition", step == 1 ? "0" : step == track.total ? "2" : "1");
        scene.set("P-tFinished", isDone ? "1" : "0");
        scene.set("P-tIsNow", step == track.current && !isDone ? "1" : "0");
        scene.set("P-tStepIdx", step);
        card.set("P-tLocked", step > track.current ? "1" : "0");
        scene.run("刷新");
    }

    void bindTipButton(Node* button)
    {
        // The row owns the tips object, so the callback holds the row only weakly; a strong
        // reference would keep both alive for good.
        tips->addItemClickable(dynamic_cast<vestra::Control*>(button),
            [row = vestra::Weak<StepRow>(this), button] { return row ? row->showTip(button) : nullptr; });
    }

    CtlTip* showTip(Node* button) const
    {
        if (step < track.current || !runtime->delegate)
            return nullptr;
        Node* parent = runtime->delegate->getActivityScene();
        CtlTip* tip = CtlTip::create();
        tip->setBGRect({ 50, 50, 68, 68 });
        tip->setContent({}, track.tip);
        tip->setBoxItems(runtime->conf->withPictures(track.rewardOf(step).content));
        tip->showAt(parent, placeOf(button, parent) + vestra::Vec2 { 0, 50 }, TipPos::middle);
        return tip;
    }

    const vestra::RefPtr<ALBaseRuntime> runtime;
    const vestra::RefPtr<CtlTableViewTip> tips;
    const StepTrack track;
    const int step;
    bool isAwake = false;
    ScriptScene scene, card;
    vestra::Weak<Node> area;
    vestra::RefPtr<CtlRewardItem> reward;
};

}

void StepList::show(ALBaseRuntime* runtime, vestra::Node* area, const StepTrack& track)
{
    if (!area)
        return;
    float height = track.rowHeight;
    vestra::RefVector<StepRow> rows;
    list.addSpacer(stepListMargin);
    for (int step = track.total; step >= 1; step--) {
        StepRow* row = rows.emplace_back(vestra::makeRef<StepRow>(runtime, &list.tips(), track, step));
        // Only the first row, that of the last step, is measured. Its height then serves for all
        // rows.
        if (height <= 0)
            height = row->measure();
        row->setPosition(area->getContentSize().width / 2, height / 2);
        list.addRow(height)->addChild(row);
    }
    list.addSpacer(stepListMargin);
    list.show(area);
    list.view()->setOutSightClean(false);

    // The step after the opening one stands at the top of the view, as far as the ends of the list allow.
    const float top = static_cast<float>(std::max(track.current, track.lowestOpeningStep) + 1) * height + stepListMargin;
    const float atLastStep = list.view()->getContentOffset().y;
    // Offset 0 shows the lower end. With rows of 100, a view of 500 and step 4 as the opening one,
    // top is 5 * 100 + 20 = 520 and the offset 500 - 520 = -20, which puts the upper edge of step
    // 5 at the top of the view.
    list.view()->setContentOffset({ 0, std::max(atLastStep, std::min(0.F, area->getContentSize().height - top)) });
    for (const auto& row : rows)
        row->wake();
}

void StepList::stopTips()
{
    // Switched off first, so that a tap while the page is closing cannot open another tip.
    list.tips().isEnabled = false;
    hideTip();
}

}
