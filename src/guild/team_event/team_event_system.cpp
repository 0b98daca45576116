/*
 * Runs the course of a team event from a one-second timer and from the server's results. collect()
 * takes the points of a won level, keeps them for the animation and hands them to the store;
 * runCollectAni() plays them later. The last confirmed report tells whether another is due. The
 * main page opens once its results have arrived, or at once from a fresh prefetch. Claims pass
 * through a ledger, so that a late answer or the next status can still grant them. setUp() comes
 * first, as it starts the timer and the listeners.
 */
#include "src/guild/team_event/team_event_system.h"

#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/model/guild_config.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/profile/personal_config.h"
#include "src/guild/screen/count_down.h"
#include "src/zaroz/node/compo_event.h"
#include "src/zaroz/tools/lib_texture.h"
#include "src/zaroz/tools/lib_time.h"

#include <fmt/core.h>

namespace guild {

namespace {

constexpr int pauseAfterSettling = 300; // Seconds for which the entry stays.
constexpr int secondsBetweenAsking = 15;
constexpr int secondsPrepared = 60; // After these the rankings that a won level has fetched are too old to show.

}

// The overlays get a function instead of a node, because the popup node arrives only with setUp()
// and may change with a later one. The ledger is named after the event, which keeps the two
// events' claims apart.
TeamEventSystem::TeamEventSystem(
    const Kind& kind, DataManager& data, NetWorkCenter& centre, GuildPages& guildPages, TeamEventStore& store)
    : data(data)
    , centre(centre)
    , guildPages(guildPages)
    , kind(kind)
    , store(store)
    , overlays([this] { return popupNode(); }, {})
    , ledger(std::string(kind.name) + "_claims")
{
}

TeamEventSystem::~TeamEventSystem() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

// May be called again to move the entry to another node. Reports and claims in flight are kept, so that their answers still
// count.
void TeamEventSystem::setUp(const TeamActivityParams& given)
{
    params = given;
    entryButton.close();
    // An empty value differs from both true and false, so the next comparison in isShowButton()
    // tells the game the state even if it has not changed.
    lastShown.reset();
    knownGuildId = eventRules().ownGuild.guild_id;
    rewardTable.setUp();
    // The old listeners and, below, the old timer go before new ones are added. Otherwise a second
    // call would handle each result and each second twice.
    listeners.clear();
    listenToServer();
    vestra::Director::getInstance()->getScheduler()->unscheduleAll(this);
    vestra::Director::getInstance()->getScheduler()->schedule([this](float) { tick(); }, this, 1, false, "updateEntryButton");
}

void TeamEventSystem::listenToServer()
{
    listeners.onSuccess(kind.statusEvent, [this] { onStatus(); });
    hearForPage(kind.statusEvent);
    // Failures are heard too, since they also have to empty reportOut; otherwise no further report
    // would go out.
    listeners.onResult(kind.collectEvent, [this](const NetWorkEndData& result) { onPointsAnswered(result.isSuccess); });
    listeners.onSuccess(kEventFor_getActivityStartLevel, [this] {
        if (eventRules().activityID() == 0) // A new player had no account when the entry first asked.
            refreshStatus();
        else
            updateLocalData();
        updateEntryButton();
    });
    for (const ResultEvent* event : { &kEventForQuitCurrentGuild, &kEventFor_switchGuild })
        listeners.onSuccess(*event, [this] { onGuildMayHaveChanged(); });
    listeners.onEvent(zaroz::CompoEvent::ToForegroundEvent, [this] {
        if (mainLayer())
            refreshAll();
        else
            refreshStatus();
    });
}

GuildSystemDelegate& TeamEventSystem::game() const
{
    static GuildSystemDelegate absent;
    return params.delegate ? *params.delegate : absent;
}

std::string TeamEventSystem::getDebugInfo()
{
    return fmt::format("客户端当前等级:{}\n服务器开启等级:{}\n服务器是否开始:{:d}\n", game().getLevelID(),
        eventMemory().requireLevelID, eventRules().isJoinedGuild());
}

// --- The entry --------------------------------------------------------------------------------------------------------

void TeamEventSystem::createEntryButton()
{
    if (!entryButton)
        createOrFillEntryButton();
}

void TeamEventSystem::createOrFillEntryButton()
{
    if (!entryButton && params.entryNode) {
        const auto onTap = [this] {
            if (pageWait.isRunning() || mainLayer())
                return;
            eventMemory().setRedComplete();
            onEntryTapped();
            updateEntryButton();
        };
        entryButton.open(params.entryNode.get(), kind.entryFile,
            { { "点击按钮", onTap }, { kind.collectEnded, [this] { onCollectAniEnded(); } } });
        entryButton.setVisible(false);
        if (entryButton)
            entryButton.node()->setAnchorPoint({ 0.5F, 0.5F });
        if (params.isDebug && popupNode())
            showDebugOnRoot();
    }
    if (entryButton)
        refreshStatus();
}

bool TeamEventSystem::isShowButton()
{
    if (game().getTemplateType() != 0)
        return false;
    const bool isShown = isLevelValid() && eventRules().showsEntry();
    if (std::exchange(lastShown, isShown) != isShown)
        (game().*kind.onEntryVisibleChange)(isShown);
    return isShown;
}

bool TeamEventSystem::isLevelValid()
{
    takeConditions();
    return eventMemory().isLevelValid(game().getLevelID());
}

void TeamEventSystem::updateEntryButton()
{
    const bool isShown = isShowButton();
    entryButton.setVisible(isShown);
    if (!isShown)
        return;
    entryButton.set("P-是否显示红点", eventMemory().isShowRed);
    fillEntry();
    tickEntry();
    entryButton.run("展示页面");
}

void TeamEventSystem::tick()
{
    // Comes before the visibility check, so that a change of guild is noticed while the entry is
    // absent or hidden.
    onGuildMayHaveChanged(); // Joining, and being removed, have no result of their own.
    askIfOverdue();
    if (!entryButton || !entryButton.node()->isVisible())
        return;
    // A tick can only hide the entry. Showing it again is left to updateEntryButton(), which also
    // fills it.
    entryButton.setVisible(isShowButton());
    tickEntry();
}

void TeamEventSystem::onStatus()
{
    // A claim whose answer got lost is settled here, as the fresh status shows which chests the
    // server has paid.
    grantUnansweredClaims();
    if (eventRules().isEnded())
        preparedUntil = 0;
    updateLocalData();
    updateEntryButton();
    reportPoints();
}

void TeamEventSystem::onGuildMayHaveChanged()
{
    if (std::exchange(knownGuildId, eventRules().ownGuild.guild_id) == eventRules().ownGuild.guild_id)
        return;
    // The confirmed total and the prefetched data belong to the former guild. A report in flight
    // is left alone: its note keeps the old guild's id and so does not count for the new one.
    confirmedReport = {};
    preparation.cancel();
    preparedUntil = 0;
    refreshStatus();
    if (startPage)
        destoryStartLayer();
    destoryMainLayer();
}

// The server does not announce the end of an event, and after a failed report nothing tells that it can be reached again.
// Both are found out by asking from time to time.
void TeamEventSystem::askIfOverdue()
{
    const TeamEventRules& rules = eventRules();
    const bool isPastEnd = rules.isRunning() && lastShown == true && DorlFunc::getCurrentTime() >= rules.event.endTime;
    if (!isPastEnd && (reportOut || !hasUnreportedPoints())) {
        secondsUntilAsking = 0;
    } else if (--secondsUntilAsking < 0) {
        // From 15 the counter reaches 0 after fifteen ticks and drops below it on the sixteenth,
        // which sends the next request.
        secondsUntilAsking = secondsBetweenAsking;
        if (mainLayer())
            refreshAll();
        else
            refreshStatus();
    }
}

std::string TeamEventSystem::getCountdownText() const { return eventRules().getCountdownText(zaroz::LibTime::currentUTC()); }

void TeamEventSystem::showTimeLeftOn(const ScriptScene& clock, const char* function)
{
    countDown(clock.node(), life.guard([this, clock, function] {
        clock.set("P-倒计时", getCountdownText());
        clock.run(eventRules().isEnded() ? "倒计时结束" : function);
        return true;
    }));
}

// --- Points -----------------------------------------------------------------------------------------------------------

void TeamEventSystem::collect(int points)
{
    // Empties what an earlier level left if runCollectAni() returned early, so old points are not
    // played for this level.
    cache = {};
    if (points < 1)
        return;
    const TeamEventRules& rules = eventRules();
    if (rules.isJoinedGuild() && !rules.isEnded())
        eventMemory().updateActivityIDWhenPlayerJoin(static_cast<int>(rules.activityID()));
    // The flag is cleared at once, so this happens for one won level after the end. While the
    // settlement is awaited, the main page then opens before any animation.
    if (rules.isEnded() && eventMemory().isInstantEnd) {
        eventMemory().setNotInstantEnd();
        cache.openMainLayerFirst = rules.isWaitingSettlement();
    }
    takeConditions();
    onLevelWon(points);
    if (!rules.countsPoints())
        return;
    cache.points = points;
    // While a report is in flight, the network centre drops this one. onPointsAnswered() then reports the new total.
    if (!reportOut)
        notePointsAsSent(rules.event.totalPoints + points);
    // The report is noted before this call, because an answer that finds no note is treated as a
    // failure. With a total of 40 and 5 new points the note says 45.
    store.levelFinishAndGotPoint(points);
}

void TeamEventSystem::runCollectAni()
{
    if (!isShowButton())
        return;
    if (cache.openMainLayerFirst)
        createMainLayer();
    if (cache.points > 0) {
        entryButton.set("P-收集数量", cache.points);
        playCollectAni();
    }
    cache = {};
}

bool TeamEventSystem::hasUnreportedPoints() const
{
    // A confirmed total of 40 against a current 45 leaves points to report. After a change of
    // event or guild the comparison is with 0 instead, so any positive total is due.
    const TeamEventRules& rules = eventRules();
    const bool isOfThisEvent
        = confirmedReport.eventId == rules.activityID() && confirmedReport.guildId == rules.ownGuild.guild_id;
    return rules.countsPoints() && rules.event.totalPoints > (isOfThisEvent ? confirmedReport.total : 0);
}

void TeamEventSystem::notePointsAsSent(int total)
{
    reportOut = { eventRules().activityID(), eventRules().ownGuild.guild_id, total };
}

// The server gets totals, so a report may be repeated without harm.
void TeamEventSystem::reportPoints()
{
    if (reportOut || !hasUnreportedPoints())
        return;
    notePointsAsSent(eventRules().event.totalPoints);
    (centre.*kind.reportPoints)();
}

void TeamEventSystem::onPointsAnswered(bool isSuccess)
{
    const std::optional<Report> report = std::exchange(reportOut, std::nullopt);
    if (!report || !isSuccess) {
        secondsUntilAsking = secondsBetweenAsking;
        return;
    }
    confirmedReport = *report;
    // If 45 was confirmed and a level has since raised the total to 52, the new total is reported
    // before the page is fetched, as its rankings would otherwise lack the difference.
    if (hasUnreportedPoints())
        return reportPoints();
    cache.confirmed = true;
    if (lastShown == true)
        preCreateMainLayer();
}

// --- The main page ----------------------------------------------------------------------------------------------------

// Only the page's data is fetched ahead. Building its scene would cost the end of the level a frame.
void TeamEventSystem::preCreateMainLayer()
{
    preparedUntil = 0;
    preparation.start(refreshAll(), [this](bool isReady) {
        if (isReady && eventRules().isRunning())
            preparedUntil = zaroz::LibTime::currentUTC() + secondsPrepared;
    });
}

void TeamEventSystem::createMainLayer()
{
    destoryMainLayer();
    preparation.cancel();
    // The prefetch is used up by one opening. If it was ready at second 1000, it serves until
    // 1059, and from 1060 the server is asked.
    if (zaroz::LibTime::currentUTC() < std::exchange(preparedUntil, 0))
        return openMainLayer();
    overlays.showLoading();
    pageWait.start(refreshAll(), [this](bool isReady) {
        overlays.hideLoading();
        if (isReady)
            return openMainLayer();
        createGlobalTip("key120");
        // No page has opened whose closing could settle an ended event, so it is done here.
        settleOnClose();
    });
}

void TeamEventSystem::destoryMainLayer()
{
    // While the page is still awaited there is only the loading overlay to take away.
    // settleOnClose() below is for a page that was really open.
    if (pageWait.isRunning())
        overlays.hideLoading();
    pageWait.cancel();
    if (!mainLayer())
        return;
    mainLayer().fadeAway();
    settleOnClose();
    releasePopupResources();
}

void TeamEventSystem::hearForPage(const ResultEvent& event)
{
    listeners.onSuccess(event, [this, &event] {
        preparation.hear(event);
        pageWait.hear(event);
    });
}

void TeamEventSystem::startPauseAfterSettling()
{
    // A pause that still runs is not started anew, so repeated calls cannot stretch it beyond its
    // 300 seconds.
    if (eventMemory().isDelayComplete())
        eventMemory().setDelayStart(pauseAfterSettling);
    eventMemory().setRedComplete();
}

void TeamEventSystem::createGlobalTip(const std::string& key) { overlays.notify(guildText(key)); }

void TeamEventSystem::releasePopupResources() const
{
    _LibTexture.removeTexture(kind.sheet, true);
    PersonalConfig::releaseSingleRes();
    GuildConfig::releaseSingleRes();
}

// --- The start page ---------------------------------------------------------------------------------------------------

void TeamEventSystem::joinGuildFromStartLayer()
{
    createOrFillEntryButton();
    destoryStartLayer();
    guildPages.showUsersGuildConfigPageForCall(kind.name);
}

void TeamEventSystem::playFromStartLayer()
{
    destoryStartLayer();
    // Also cancels a page that is still awaited, which would otherwise open over the started
    // level.
    destoryMainLayer();
    (game().*kind.startGame)();
}

void TeamEventSystem::continueFromStartLayer()
{
    destoryStartLayer();
    createMainLayer();
}

void TeamEventSystem::closeStartLayer()
{
    destoryStartLayer();
    mainLayer().setVisible(true);
}

void TeamEventSystem::destoryStartLayer()
{
    startPage.close();
    releasePopupResources();
}

// --- Claims -----------------------------------------------------------------------------------------------------------

void TeamEventSystem::claim(const std::vector<Claim>& claims, OnPaid onPaid, std::function<void()> onFailed)
{
    if (claims.empty() || isClaiming())
        return;
    std::set<std::string> answers;
    for (const Claim& one : claims)
        answers.insert(std::to_string(one.chestId));
    showPayment = std::move(onPaid);
    overlays.showLoading();
    // The wait starts before the claims are sent, so that an answer which comes at once is
    // awaited. It knows each chest by its id as text.
    claimWait.start(answers, [this, onFailed](bool allPaid) {
        overlays.hideLoading();
        if (allPaid)
            return;
        onFailed();
        createGlobalTip("key120");
    });

    const int64_t eventId = eventRules().activityID();
    for (const Claim& one : claims) {
        const auto onAnswer
            = [this, eventId, id = one.chestId](const ClaimAnswer& answer) { onClaimAnswered(eventId, id, answer); };
        // The ledger has the claim before it is sent. If the answer never comes,
        // grantUnansweredClaims() can still find it.
        if (ledger.begin(eventId, one))
            sendClaim(one.chestId, life.guard(onAnswer));
    }
}

void TeamEventSystem::onClaimAnswered(int64_t eventId, int chestId, const ClaimAnswer& answer)
{
    const bool isDue = grantIfDue(eventId, chestId, answer);
    // Asked before hear(), which may end the wait. An answer that comes after the wait is granted
    // but not shown.
    const bool isShown = isDue && claimWait.awaits(std::to_string(chestId));
    if (isShown)
        showPayment(chestId, answer);
    claimWait.hear(std::to_string(chestId), isDue);
    if (!isShown)
        refreshStatus();
}

// The ledger's entry and the goods are stored in one batch, so that a kill between them cannot lose the goods.
bool TeamEventSystem::grantIfDue(int64_t eventId, int chestId, const ClaimAnswer& answer)
{
    const kv::Batch allOrNothing;
    if (!ledger.finish(eventId, chestId, answer))
        return false;
    std::vector<Reward> rewards = answer.guildRewards;
    rewards.insert(rewards.end(), answer.rewards.begin(), answer.rewards.end());
    grant(chestId, rewards);
    return true;
}

void TeamEventSystem::grantUnansweredClaims()
{
    const kv::Batch allOrNothing;
    // Without an answer the server's amounts are not known, so the rewards offered at the time of
    // the claim are granted.
    for (const Claim& one : ledger.takeUnanswered(eventRules().activityID(), [this](int id) { return hasServerPaid(id); }))
        grant(one.chestId, one.offered);
}

void TeamEventSystem::grant(int chestId, const std::vector<Reward>& rewards)
{
    GuildActivityReward granted { .rewards = {}, .countsForDailyTask = chestId != Claim::forRank };
    for (const Reward& reward : rewards) {
        // Rewards of the same item add up, so 3 from the guild's part and 5 from the player's own
        // become 8. Counts of 0 or less are dropped.
        if (reward.count > 0)
            granted.rewards[rewardTable.getItem(reward.type).name] += reward.count;
    }
    (game().*kind.onGetReward)(granted);
}

}
