/*
 * Books the boosters as owed before the page opens, and on closing swaps that debt for the claim
 * page. If the page cannot open, show() claims at once.
 */
#include "src/activity_lib/pages/settle_page.h"

#include "platform/store/batch.h"

namespace actlib {

void SettlePage::show(int tokens)
{
    owed::add(runtime->conf->withPictures(boost.parts()));
    const auto showBoost = [this](const ScriptCall& call) {
        boostView = CtlRewardItem::create(ScriptScene::of(call.node).scripts());
        boostView->doOwnInit(runtime, boost);
    };
    if (!open(runtime->delegate->getActivityScene(), runtime->conf->getPageResName("settle2Page"),
            { { "绑定奖励", showBoost }, { "点击关闭", [this] { claimResGot2Reward(); } } }))
        return claimResGot2Reward();
    scene.set("P-resGot", tokens);
    scene.run("初始化弹窗");
}

void SettlePage::claimResGot2Reward()
{
    close();
    // The batch lasts until the claim page has been opened, so the debt is not struck off on its
    // own.
    const kv::Batch together;
    owed::remove(runtime->conf->withPictures(boost.parts()));
    runtime->showClaimPage(runtime->conf->getPageResName("collectPage"), boost.parts(), {});
}

}
