/*
 * Plays the way from the last saved position to the present one, then opens the page to taps.
 * showAt() works out both positions and the stretches between them and builds the rows. Timers
 * then lead from updateTopProgBarOnce() through updateAllItems() and updateItem() to
 * allProgUpdated(), which saves the position. Until then progressApplied is false, which locks
 * scrolling, tips and the safe, and tells closed() that the saving is left to it.
 */
#include "src/activity_lib/tile_pass/views/pass_page.h"

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/tile_pass/views/buy_page.h"
#include "src/activity_lib/tile_pass/views/pass_entry.h"
#include "src/activity_lib/tile_pass/views/pass_tutorial.h"
#include "src/kivutils/node_helpers.h"

#include <algorithm>

namespace actlib {

namespace {
constexpr float safeHeight = 800, footHeight = 100;
constexpr float topBarSeconds = 0.25F, topBarRest = 0.3F, scrollSecondsPerStep = 0.22F, safeSeconds = 1;
}

void TPCtlDetailPage::showAt(vestra::Node* parent)
{
    const TPUserData& saved = pass().saved();
    track = pass().passConf().track();
    // A saved current step of 0 means that this season's track has not been shown yet.
    isFirstShowing = saved.getCurrentStep() == 0;
    atOpen = track.positionOf(saved.getCntResourcesUpdated());
    target = pass().positionOfAllKeys();
    stretches = track.stretchesBetween(atOpen, target);

    ALBaseDetailPage::showAt(pass().parentNode ? pass().parentNode.get() : parent);
    if (!scene)
        return;
    constructPassItems();
    list.show(tableArea.get());
    if (list.view())
        list.view()->setOutSightClean(false);
    // The header is row 0, so a step's row has the step's own number and the safe comes at steps()
    // + 1. With 30 steps, any position past the last one scrolls to row 31.
    list.scrollTo(std::min(atOpen.step, track.steps() + 1));
    showTopArea(atOpen);
    // Empty stretches alone are not enough: on a first showing the saved step is 0 and differs
    // from the target even without new keys, so the run still takes place and saves the position.
    setProgressApplied(stretches.empty() && saved.getCurrentStep() == target.step);
}

void TPCtlDetailPage::updateAfterActivated()
{
    initZappetVars();
    scene.run("激活");
    for (const auto& item : passItems)
        item->displayPassClaim();
    safeLayer.set("P-激活pass", "Yes");
    safeLayer.set("P-播放激活动画", "Yes");
    safeLayer.run("刷新");
}

void TPCtlDetailPage::closed()
{
    // The page was left before allProgUpdated() could save. Without this the same keys would run
    // again at the next opening.
    if (!progressApplied)
        pass().setResUpdated();
    if (!pass().maySettle()) {
        if (runtime->entry)
            static_cast<TPCtlEntry&>(*runtime->entry).updateProgress(false);
        return ALBaseDetailPage::closed();
    }
    close();
    // The strong reference keeps the page alive until the settling calls back, which may be after
    // close() has taken it off the screen. The closing of the base class comes last, once the
    // entry is removed.
    pass().settleSeason([self = vestra::RefPtr(this)] {
        if (self->runtime->system)
            self->runtime->system->removeEntry();
        self->ALBaseDetailPage::closed();
    });
}

ScriptTable TPCtlDetailPage::answers()
{
    const auto offerPass = [this] {
        list.tips().hideTip();
        if (pass().isOver())
            quit(); // The way to the next season, whose pass can be bought.
        else if (!pass().saved().passActivated())
            TPUIUtils::showPage4Activate(scene.node()->getParent(), pass());
    };
    return {
        { "点击激活", offerPass },
        { "底部按钮被点击", [this] { list.tips().hideTip(); } },
        seasonCountdown(pass()),
        { "绑定滑动区域", &tableArea },
        { "绑定进度条", &topBar.bar },
        { "绑定进度数字", &topBar.label },
        { "绑定等级数字", &levelLabel },
        { "绑定等级标识", &levelMark },
        { "绑定金币标识", &coinMark },
    };
}

void TPCtlDetailPage::initZappetVars()
{
    scene.set("P-是否激活", pass().saved().passActivated() ? "yes" : "no");
    scene.set("P-活动是否结束", yesOrNo(pass().isOver())); // Then there is no pass to sell.
}

void TPCtlDetailPage::doAfterDisplayed()
{
    if (!progressApplied)
        after(0.3F, "SCH_UPDATE_TOPBAR", [this] { updateTopProgBarOnce(0); });
}

void TPCtlDetailPage::pageClicked(bool isLeaving)
{
    list.tips().hideTip();
    // A page on its way out must not open new tips.
    if (isLeaving)
        list.tips().isEnabled = false;
}

void TPCtlDetailPage::constructPassItems()
{
    const TPConf& conf = pass().passConf();
    list.addRow(conf.getHdrItemResName(), static_cast<float>(conf.getHeaderHeight()));
    const vestra::Size rowSize { tableArea ? tableArea->getContentSize().width : 0,
        static_cast<float>(conf.getPassItemHeight()) };
    // Steps are added in order, because itemOf() looks for step n at passItems[n - 1]. Each row
    // gets its size here, as its scene is not loaded until it enters.
    for (int step = 1; step <= track.steps(); step++) {
        CtlPassItem* item = passItems.emplace_back(vestra::makeRef<CtlPassItem>(pass(), step, list.tips()));
        item->setContentSize(rowSize);
        list.addRow(rowSize.height)->addChild(item);
    }
    if (track.safe.exists()) {
        safeLayer = list.addRow("tp_奖励_保险箱", safeHeight,
            { { "绑定进度条", &safeBar.bar }, { "绑定进度", &safeBar.label },
                { "领取金币", [this] { claimCoinsInSteelSafe(); } } });
        safeLayer.set("P-激活pass", yesOrNo(pass().saved().passActivated()));
        safeLayer.set("P-播放激活动画", "No");
        safeLayer.run("初始化");
        // Coins saved earlier are shown at once. The updateSteelSafe() below then finds nothing to
        // run and only sets the number.
        coinsShown = std::min(pass().saved().getCntCoins(), track.safe.capacity);
        safeBar.show(coinsShown, track.safe.capacity);
        updateSteelSafe();
    }
    list.addSpacer(footHeight);
}

void TPCtlDetailPage::setProgressApplied(bool isApplied)
{
    progressApplied = isApplied;
    // A page that is already closing stays without tips, even if the catching up ends now.
    list.tips().isEnabled = isApplied && !isClosing;
    list.tips().setTableViewScrollable(isApplied);
}

// --- Catching up ------------------------------------------------------------------------------------------------------

void TPCtlDetailPage::showTopArea(TrackPosition position)
{
    const bool isInSafe = position.step > track.steps();
    if (coinMark && levelMark) {
        coinMark->setVisible(isInSafe);
        levelMark->setVisible(!isInSafe);
    }
    // As on the rows, the number is that of the step before the one being filled.
    kivutils::setKivLabelOrLabelString(levelLabel.get(), std::to_string(position.step - 1));
    topBar.show(position.keys, track.needOf(position.step));
}

// Fills of a safe that is full already are not worth watching.
void TPCtlDetailPage::updateTopProgBarOnce(size_t index)
{
    // Coins earned on the way are not saved yet, so they are added to the saved ones: 700 saved
    // and 300 earned fill a safe of 1000.
    const auto isSafeFull = [this](int step) {
        return step > track.steps() && pass().saved().getCntCoins() + track.coinsEarned(atOpen.step, step) >= track.safe.capacity;
    };
    // The first stretch is played even if the safe is full, so that new keys are seen to arrive.
    // Later ones are skipped and the top jumps straight to the target.
    if (index >= stretches.size() || (index > 0 && isSafeFull(stretches[index].step))) {
        showTopArea(target);
        return after(0.05F, "SCH_UPDATE_PASSITEMS", [this] { updateAllItems(); });
    }
    // Each stretch stays within one step. At 3 of 5 keys, 4 more give a stretch from 3 to 5 and
    // then one from 0 to 2 in the next step.
    const TrackStretch stretch = stretches[index];
    showTopArea({ stretch.step, stretch.from });
    topBar.run(stretch.from, stretch.to, stretch.need, topBarSeconds);
    if (stretch.isCompleted()) {
        after(topBarSeconds, [this] {
            scene.run("播放进度更新");
            vestra::Node* parent = delegate->getActivityScene();
            SceneEffect { .file = "tp_进度条_光", .place = placeOf(levelLabel.get(), parent), .z = 10'000'000 }.play(parent);
        });
    }
    // A stretch takes 0.25 + 0.3 = 0.55 seconds; the rest at the end leaves time for the light of
    // a completed step.
    after(topBarSeconds + topBarRest, "SCH_BarUpdated", [this, index] { updateTopProgBarOnce(index + 1); });
}

void TPCtlDetailPage::updateAllItems()
{
    const int lastRow = std::min(target.step, track.steps() + 1);
    // From step 3 to row 6 the list scrolls for 3 * 0.22 = 0.66 seconds. A page that opened at the
    // safe has no row to leave and is already in place.
    if (CtlPassItem* left = itemOf(atOpen.step); left && target.step > atOpen.step) {
        left->playOutAnim();
        list.scrollTo(lastRow, static_cast<float>(lastRow - atOpen.step) * scrollSecondsPerStep);
    }
    updateItem(0);
}

// The page keeps the time, so that a row that is out of sight holds nothing up.
void TPCtlDetailPage::updateItem(size_t index)
{
    // Stretches in the safe have no row. They come after those of the steps, so the first one
    // without a row ends the run.
    CtlPassItem* item = index < stretches.size() ? itemOf(stretches[index].step) : nullptr;
    if (!item)
        return allProgUpdated();
    item->updateProgress(stretches[index]);
    after(CtlPassItem::secondsToFill, [this, index] { updateItem(index + 1); });
}

void TPCtlDetailPage::allProgUpdated()
{
    // This must come first, since the rows and the safe below read the saved state.
    pass().setResUpdated();
    // A first showing refreshes the rows from step 1 on, otherwise only those from the old
    // position on can have changed.
    for (int step = isFirstShowing ? 1 : atOpen.step; step <= std::min(target.step, track.steps()); step++)
        itemOf(step)->displayClaim();
    if (CtlPassItem* current = itemOf(target.step); current && (isFirstShowing || target.step > atOpen.step))
        current->playEnterAnim();
    updateSteelSafe();
    setProgressApplied(true);
    if (isFirstShowing && !isClosing)
        showTutorial();
}

// --- The safe and the tutorial ----------------------------------------------------------------------------------------

void TPCtlDetailPage::updateSteelSafe()
{
    const int goal = std::min(pass().saved().getCntCoins(), track.safe.capacity);
    safeLayer.set("P-金币数", goal);
    // With 200 shown, 1300 saved and room for 1000, the bar runs from 200 to 1000. The new value
    // is stored at once, so that a repeated call starts no second run.
    if (goal > coinsShown)
        safeBar.run(std::exchange(coinsShown, goal), goal, track.safe.capacity, safeSeconds);
}

void TPCtlDetailPage::claimCoinsInSteelSafe()
{
    // The claim stands last in the condition, so nothing is paid out while the page is catching up
    // or closing.
    if (!progressApplied || isClosing || pass().claimCoinsInSteelSafe() == 0)
        return;
    safeLayer.run("领取");
    // The bar starts again from zero, and coins that remain saved after the claim run in from
    // there.
    coinsShown = 0;
    safeBar.show(0, track.safe.capacity);
    updateSteelSafe();
}

void TPCtlDetailPage::showTutorial()
{
    // The second half follows only if the first was the last thing shown, which also keeps it from
    // starting twice.
    if (pass().tutorialShown != TPCtlRuntime::TutorialStage::entry)
        return;
    // The first row has to be in sight, because the tutorial takes the places of its reward nodes.
    // The track needs at least one step for this.
    list.scrollTo(0);
    vestra::makeRef<TilePassTutorial>(pass())->showAtTrack(*passItems.front(), coinMark ? coinMark->getParent() : nullptr);
}

}
