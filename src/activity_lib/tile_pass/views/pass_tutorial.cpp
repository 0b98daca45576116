/*
 * Guides the player from the entry to the first free reward and on to the offer of the pass. The
 * stage lives in the runtime, not in this page, and so carries over from one half to the other:
 * showAtEntry() sets `entry`, the detail page looks for it and calls showAtTrack(), and the taps
 * there move it on through advance().
 */
#include "src/activity_lib/tile_pass/views/pass_tutorial.h"

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/tile_pass/views/buy_page.h"
#include "src/activity_lib/tile_pass/views/pass_entry.h"

namespace actlib {

namespace {

constexpr const char* tutorialFile = "tp_教程界面.quendo";

kivutils::ScriptRow placeGroup(const std::string& group, vestra::Vec2 inWorld)
{
    // The copy hangs under another parent than the original, so the place goes through world
    // coordinates.
    return { "绑定节点", group,
        [inWorld](const ScriptCall& call) { call.node->setPosition(call.node->getParent()->convertToNodeSpace(inWorld)); } };
}

}

void TilePassTutorial::showAtEntry(Done done)
{
    pass->tutorialShown = Stage::entry;
    const auto openDetails = [this, done] {
        close();
        pass->saved().clicked(true);
        pass->showDetailPage(done);
    };
    const ScriptTable table {
        { "活动入口按钮点击", openDetails },
        seasonCountdown(*pass),
        placeGroup("活动入口组", worldPlaceOf(pass->entry->node())),
        { "活动入口", [](const ScriptScene& copy) { copy.set("P-打开过", "No"); } },
    };
    // Without a scene there is nothing to tap, so the caller is released here.
    if (!open(pass->delegate->getActivityScene(), tutorialFile, table))
        return callIfSet(done);
    scene.set("P-屏幕位置", pass->entryOnLeft ? "左" : "右");
    scene.run("活动入口点击引导");
}

void TilePassTutorial::showAtTrack(CtlPassItem& firstStep, vestra::Node* topArea)
{
    pass->tutorialShown = Stage::freeReward;
    // The row is held strongly, since the handler may run after the page has let it go. `done`
    // comes once for each reward that flies, so Once keeps a box of several items from starting
    // the next guide again and again.
    const auto claim = [this, row = vestra::RefPtr(&firstStep)] {
        if (advance(Stage::freeReward, Stage::progress))
            row->claimFreeReward(vestra::Once<void()>(vestra::guard(this, [this] { scene.run("奖励进度引导"); })));
    };
    const auto fillReward = [this](const ScriptCall& call) {
        // One binding serves both rewards, and the stage at the time of the call tells which to
        // fill in: the free one during `freeReward`, the premium one later.
        TPCtlRewardItem::doOwnInit(1, pass->tutorialShown == Stage::freeReward, pass->passConf(), ScriptScene::of(call.node));
    };
    const auto showPremium = [this] {
        if (advance(Stage::progress, Stage::premiumReward))
            scene.run("通行证奖励引导");
    };
    const auto end = [this] {
        close();
        TPUIUtils::showPage4Activate(pass->delegate->getActivityScene(), *pass);
    };
    open(pass->delegate->getActivityScene(), tutorialFile,
        {
            { "普通奖励按钮点击", claim },
            { "进度按钮点击", showPremium },
            { "新手引导结束", end },
            { "绑定奖励区域", fillReward },
            placeGroup("奖励组_普通", firstStep.getRewardWorldPos(true)),
            placeGroup("奖励组_金", firstStep.getRewardWorldPos(false)),
            placeGroup("进度组", worldPlaceOf(topArea)),
            { "奖励", [](const ScriptScene& copy) { copy.set("P-tState", "now"); } },
            { "奖励_金", [](const ScriptScene& copy) { copy.set("P-tState", "locked"); } },
        });
    scene.run("普通奖励领取引导");
}

bool TilePassTutorial::advance(Stage from, Stage to)
{
    // A tap counts only in its own stage. The first tap on the reward moves `freeReward` to
    // `progress`; a second one finds `progress` and does nothing.
    if (pass->tutorialShown != from)
        return false;
    pass->tutorialShown = to;
    return true;
}

}
