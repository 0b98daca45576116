/*
 * Opens the offer as a page over the given parent and hands a tap on buy to the host. The host may
 * answer much later, so its callback holds the runtime strongly and the page only weakly. A
 * purchase is saved first, and only then are the entry, the offer and the detail page brought up
 * to date.
 */
#include "src/activity_lib/tile_pass/views/buy_page.h"

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/tile_pass/views/pass_entry.h"
#include "src/activity_lib/tile_pass/views/pass_page.h"

namespace actlib {

namespace {

constexpr float buyPageWayOut = 0.2F;

// The pass is saved at once. Either page may be gone by now, and so only shows the purchase if it is still there.
void onPassBought(TPCtlRuntime& pass, ActivityPage* buyPage)
{
    // Read before activatePass(), so that it tells how the season stood at the purchase, whatever
    // the activation changes.
    const bool isForNextSeason = pass.isOver();
    pass.activatePass();
    pass.refreshEntry();
    if (buyPage)
        buyPage->scene.run("关闭");
    auto* details = static_cast<TPCtlDetailPage*>(pass.detailPage.get());
    if (details && isForNextSeason)
        details->quit();
    else if (details)
        details->after(0.5F, "SCH_Update_After_Activated", [details] { details->updateAfterActivated(); });
}

}

void TPUIUtils::showPage4Activate(vestra::Node* parent, TPCtlRuntime& pass)
{
    const TPConf& conf = pass.passConf();
    if (!parent || pass.isOver() || parent->getChildByName(conf.getBuyPageResName()))
        return;
    const auto kept = vestra::makeRef<ActivityPage>();
    ActivityPage* page = kept;
    const auto buy = [page, runtime = vestra::RefPtr(&pass)] {
        // The offer can still be tapped once the pass is active, and such a tap must not start a
        // second purchase.
        if (runtime->saved().passActivated())
            return;
        // The season can run out while the offer is open.
        if (runtime->isOver())
            return page->scene.run("关闭");
        runtime->delegate->userWantToBuy(
            runtime->passConf().getIAPId(), runtime->passConf().getCosts(), 0, 0,
            [runtime, page = vestra::Weak<ActivityPage>(page)] { onPassBought(*runtime, page.get()); }, [] {});
    };
    page->open(parent, conf.getBuyPageResName(),
        { seasonCountdown(pass), { "点击购买", buy }, { "点击关闭", [page] { page->closeAfter(buyPageWayOut); } } });
    page->scene.set("P-tCosts", conf.getCosts());
    page->scene.run("初始化");
}

}
