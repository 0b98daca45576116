/*
 * Closes a round and turns its leftover tokens into boosters. Both endRound and showSetlePage go
 * through exchangeTokens, the first paying silently and the second with a page. The exchange must
 * come before userData is reset, since it reads the token count from there.
 */
#include "src/activity_lib/framework/days_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/runtime_pages.h"
#include "src/activity_lib/pages/settle_page.h"

#include <algorithm>

namespace actlib {

int DaysRuntime::getLeftTime() const
{
    // A delegate that is missing or is no DaysDelegate gives -1, which isRoundTimeout takes as the
    // end of the days.
    auto* host = dynamic_cast<DaysDelegate*>(delegate.get());
    return host ? host->getLeftTime() : -1;
}

// The end must lie after the start, also with a clock that was set back.
void DaysRuntime::endRound(Stamp)
{
    const kv::Batch together;
    giveSilently(exchangeTokens()); // The player may not have been back since the track was finished.
    const Stamp start = userData->getTSActivated();
    userData->reset();
    // With a start of 1000 and a duration of 600, a clock at 1200 gives 1200, one at 5000 gives
    // 1600, and one at 900 gives 1001.
    ALBaseRuntime::endRound(std::max(start + 1, std::min(start + conf->getDurOfRound(), ActivityUtils::getUTC())));
}

void DaysRuntime::endRoundAndLeave()
{
    if (system)
        system->removeEntry();
    endRound(0);
}

void DaysRuntime::showStartupPage(Outcome done)
{
    const auto page = vestra::makeRef<StartupPage>(this, std::move(done));
    page->outcomeOfPlay = CallBackType::nothingEntered;
    page->ownRows = { { "绑定倒计时",
        [this](const ScriptCall& call) { showCountdown(call.node, this, [this] { return std::max(0, getLeftTime()); }); } } };
    page->show();
}

void DaysRuntime::showSetlePage()
{
    const kv::Batch together;
    const int tokens = userData->getCntResourcesGot();
    // This exchange takes the tokens away, so the one inside endRound finds none and does not pay
    // the boosters again. The count for the page is therefore read before it.
    const RewardPairs boosts = exchangeTokens();
    endRoundAndLeave();
    if (!boosts.empty())
        vestra::makeRef<SettlePage>(*this, ALRewardItem { boosts[0].first, "normal", boosts[0].second, {} })->show(tokens);
}

RewardPairs DaysRuntime::exchangeTokens()
{
    const int tokens = userData->getCntResourcesGot(), price = conf->number("global", "resGot2Boost");
    // At a price of 10 and a maximum of 3, 47 tokens give 3 boosters, and all 47 are spent. A
    // price of 0 or less gives none.
    const int boosts = price > 0 ? std::min(tokens / price, conf->number("global", "resGot2BoostMax")) : 0;
    if (boosts < 1 || !isTrackFinished() || !conf->flag("global", "needSettle"))
        return {};
    userData->someResourcesGot(-tokens);
    return { { conf->text("global", "boostName"), std::to_string(boosts) } };
}

}
