/*
 * Decides a race by the player's rank among the bots. When the time is up, an open page has the
 * bots synchronised and then calls confirmRank(), which stores the rank and whether the round was
 * won. prizeOfPlayer() derives the prize from these stored values. The rules page leads on to a
 * level through leaveForLevel().
 */
#include "src/activity_lib/race/race_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/race/race_page.h"

namespace actlib {

// The base class makes no bot here if there is only one. doAfterInit() does.
bool PPCtlRuntime::startANewRound()
{
    const kv::Batch together;
    // The last round's bots go first, so that their scores cannot reach the new round.
    bots = nullptr;
    if (!ALBaseRuntime::startANewRound())
        return false;
    doAfterInit();
    return true;
}

void PPCtlRuntime::roundTimeout()
{
    // Without an open page nothing has to be done, since a page opened later synchronises the bots
    // itself.
    if (detailPage)
        syncBotsWithNetworkTime();
}

void PPCtlRuntime::showDetailPage(Done closed) { ALBaseDetailPage::show<PPCtlDetailPage>(this, std::move(closed)); }

void PPCtlRuntime::confirmRank()
{
    constexpr int statWon = 5, statLost = 6, statBeforeRanks = 20;
    const kv::Batch together;
    if (bots)
        bots->updateBotsData(secondsOfBotsInRound()); // A clock that was set forward must not cut their race short.
    const int rank = rankOfPlayer(*this);
    userData->setRankConfirmed();
    userData->setRank(rank);
    rank == 1 ? userData->setWon(true) : userData->setFailed(true);
    report(rank == 1 ? statWon : statLost, 0);
    // Rank 1 reports 5 and 21, rank 3 reports 6 and 23.
    report(statBeforeRanks + rank, 0);
}

ALRewardItem PPCtlRuntime::prizeOfPlayer() const
{
    // A rank alone is not enough: with all bots at 0, a player without tokens would stand on rank
    // 1.
    const bool isEarned = userData->isRankConfirmed() && userData->getCntResourcesGot() > 0;
    return isEarned ? conf->getRewardItemForRank(userData->getRank()) : ALRewardItem();
}

void PPCtlRuntime::showRules(const std::string& openFunction)
{
    const auto made = vestra::makeRef<RulesPage>();
    // The page keeps these callbacks in its rows, so they hold a plain pointer. A counted one
    // would make the page keep itself alive.
    RulesPage* page = made;
    const auto play = [this, page] {
        page->after(0.05F, "SCH_Play", vestra::guard(this, [this, page] {
            page->close();
            leaveForLevel();
        }));
    };
    const auto showTime = vestra::guard(this,
        [this](const ScriptCall& call) { showCountdown(call.node, this, [this] { return std::max(0, secondsLeftInRound()); }); });
    page->ownRows = {
        { "点击play", play },
        { "点击start", play },
        { "详情页退出动画完毕", [page] { page->closeAfter(0.01F); } },
        { "绑定倒计时", showTime },
    };
    // The rows and the opening label are set before show(), the variable below after it, because
    // it needs the opened scene.
    page->openFunction = openFunction;
    page->show(this);
    page->scene.set("P-是开始提示", "No");
}

void PPCtlRuntime::leaveForLevel()
{
    // dismiss() skips the claim page, so nothing comes between the player and the level. The cast
    // gives null if no such page is open.
    if (auto* page = dynamic_cast<PPCtlDetailPage*>(detailPage.get()))
        page->dismiss();
    delegate->playMetaGame();
}

}
