#include "src/activity_lib/cart_rush/cart_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/cart_rush/cart_entry.h"
#include "src/activity_lib/cart_rush/cart_page.h"
#include "src/activity_lib/pages/effects.h"

#include <algorithm>

namespace actlib {

void ShoppingCartCtlRuntime::doAfterInit()
{
    ALBaseRuntime::doAfterInit();
    raceOver = playerFinished = false;
    if (!roundIsValid())
        return;
    drawMissingTracks();
    checkBots();
    calculatePlayerRank();
}

bool ShoppingCartCtlRuntime::startANewCycle()
{
    if (!ALBaseRuntime::startANewCycle())
        return false;
    saved().setStageIdx(1);
    return true;
}

bool ShoppingCartCtlRuntime::startANewRound()
{
    const kv::Batch together;
    if (!ALBaseRuntime::startANewRound())
        return false;
    raceOver = playerFinished = false;
    clearFixedRanks();
    saved().setPlayerEntered(true);
    saved().setUserRank(1);
    drawMissingTracks();
    return true;
}

void ShoppingCartCtlRuntime::endRound(Stamp stamp)
{
    const kv::Batch together;
    clearFixedRanks();
    raceOver = playerFinished = false;
    ALBaseRuntime::endRound(stamp);
}

int ShoppingCartCtlRuntime::secondsSinceOpening() const
{
    constexpr int openingTime = 8 * secondsPerHour;
    return static_cast<int>(ActivityUtils::getUTC() - calendar::midnight(userData->getTSCycleStarted()) - openingTime);
}

void ShoppingCartCtlRuntime::checkBots()
{
    if (!roundIsValid())
        return;
    if (!saved().isCompetitionFinished())
        syncBotsWithNetworkTime();
    playerFinished = userData->getCntResourcesGot() >= raceConf().getTotalProgress();
    raceOver = playerFinished || countFinishedBots(lanes()) >= raceConf().getPlayerCountsToFinish();
    if (raceOver)
        saved().setCompetitionFinished();
}

void ShoppingCartCtlRuntime::calculatePlayerRank()
{
    saved().setUserRank(runningRankOfPlayer(lanes()));
    refreshEntry();
}

std::vector<LaneRank> ShoppingCartCtlRuntime::lanes() const
{
    std::vector<LaneRank> all { { userData->getCntResourcesGot(), saved().getWonTrackRank(0) } };
    for (const ALBotData& bot : botsOf(*this))
        all.push_back({ bot.score, saved().getWonTrackRank(static_cast<int>(all.size())) });
    return all;
}

std::vector<LaneRank> ShoppingCartCtlRuntime::giveTrackRank()
{
    const kv::Batch together;
    std::vector<LaneRank> all = lanes();
    rankLanes(all, raceConf().getPlayerCountsToFinish());
    for (int lane = 0; lane < std::ssize(all); lane++)
        saved().setWonTrackRank(lane, all[lane].fixedRank);
    saved().setUserRank(all.front().rank);
    return all;
}

void ShoppingCartCtlRuntime::playerWin()
{
    constexpr int statBeforeStages = 20;
    report(statBeforeStages + saved().getStageIdx(), 0);
    saved().setStageIdx(std::min(saved().getStageIdx() + 1, conf->getStagesCnt()));
}

ALBaseEntry* ShoppingCartCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<ShoppingCartCtlEntry>()); }

void ShoppingCartCtlRuntime::showStartupPage(Outcome done)
{
    if (isCycleTimeOut() || raceOver)
        return done ? done(CallBackType::nothingEntered) : void();
    const auto showTime = [this](const ScriptCall& call) {
        showCountdown(call.node, this, [this] { return std::max(0, conf->getDurOfCycle() - secondsSinceOpening()); });
    };
    const auto page = vestra::makeRef<StartupPage>(this, std::move(done));
    page->ownRows = { { "绑定节点", showTime }, { "详情按钮点击", [this] { showInfoPage(); } } };
    page->show();
}

void ShoppingCartCtlRuntime::showInfoPage()
{
    const auto page = vestra::makeRef<RulesPage>();
    page->ownRows = { { "详情页退出动画完毕", [page = page.get()] { page->closeAfter(0.01F); } } };
    page->openFunction = "详情页进入";
    page->show(this);
}

void ShoppingCartCtlRuntime::showDetailPage(Done closed)
{
    startupPageWanted = detailPageWanted = false;
    ALBaseDetailPage::show<ShoppingCartCtlDetailPage>(this, std::move(closed));
}

// Bots have no tracks yet when a round has just begun, or when they were made anew because the save was damaged.
void ShoppingCartCtlRuntime::drawMissingTracks()
{
    if (getBotsCnt() >= 2 && bots && std::ranges::all_of(botsOf(*this), [](const ALBotData& bot) { return bot.track.empty(); }))
        bots->initBots4SpaceLike(conf->getPlayersCnt(), raceConf().getTotalProgress(), saved().getStageIdx());
}

void ShoppingCartCtlRuntime::clearFixedRanks()
{
    for (int lane = 0; lane < conf->getPlayersCnt(); lane++)
        saved().setWonTrackRank(lane, 0);
}

}
