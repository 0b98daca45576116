/*
 * Takes the player from the ranking to the prize. Once displayed, the page asks for the network
 * time, and botsUpdated() receives the answer: a running round gets its list, while a finished one
 * first gets its rank confirmed. The prize is taken by the claim button or on closing, waits in
 * the held rewards, and is handed out by claimRewards() when the page closes.
 */
#include "src/activity_lib/race/race_page.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/store/batch.h"
#include "src/activity_lib/framework/base_system.h"

#include <algorithm>

namespace actlib {

namespace {
// Both the wait before the list is shown without an answer and the pause before a failed
// synchronisation is tried again.
constexpr float networkPatience = 3; // Seconds.
}

void PPCtlDetailPage::botsUpdated(bool isUpdated)
{
    // With no rank at stake the list is shown even after a failed synchronisation, unless the
    // timer from doAfterDisplayed() has built it already.
    if (!isRankDue()) {
        if (!botsList)
            showAllPlayers();
    } else if (isUpdated) {
        awaitingRank = false;
        checkAndShowRank();
    } else {
        // A rank is confirmed only after a successful synchronisation, so each failure leads to
        // another try.
        after(networkPatience, "SCH_SyncTimeAgain", [this] { runtime->syncBotsWithNetworkTime(); });
    }
}

void PPCtlDetailPage::closed()
{
    constexpr int statLeftWaiting = 7;
    pageClicked(true);
    if (awaitingRank)
        runtime->report(statLeftWaiting, 0);
    if (!scene)
        return ALBaseDetailPage::closed();
    // The base class closes the page only when the claim page has finished, or after a short delay
    // if there is nothing to claim.
    claimRewards(vestra::guard(this, [this] { ALBaseDetailPage::closed(); }));
}

ScriptTable PPCtlDetailPage::answers()
{
    return {
        { "绑定滚动区域", &scrollArea },
        { "绑定加载动画", &loadingAnim },
        { "绑定网络错误提示", [](const ScriptCall& call) { call.node ? call.node->setVisible(false) : void(); } },
        { "点击结算", [this] { btnClaimClicked(); } },
        { "底部按钮被点击", [this] { pageClicked(false); } },
    };
}

void PPCtlDetailPage::doAfterDisplayed()
{
    if (!ActivityPlatform::get().isNetworkAvailable())
        return;
    // With the round over and the rank confirmed, newer scores would change nothing, so the list
    // needs no network time.
    if (runtime->isRoundTimeout() && !isRankDue())
        return showAllPlayers();
    // Set before the request, because botsUpdated() clears it. In the other order an immediate
    // answer would be overwritten.
    awaitingRank = isRankDue();
    runtime->syncBotsWithNetworkTime();
    if (!awaitingRank)
        after(networkPatience, "SCH_WaitNetwork", [this] { botsList ? void() : showAllPlayers(); });
}

void PPCtlDetailPage::pageClicked(bool closing)
{
    if (!botsList)
        return;
    botsList->tips().hideTip();
    if (closing)
        botsList->tips().isEnabled = false;
}

void PPCtlDetailPage::showAllPlayers()
{
    // Without bots there is no ranking to show, and the loading animation stays.
    if (botsOf(*runtime).empty())
        return;
    if (loadingAnim)
        loadingAnim->runAction(vestra::FadeOut::create(0.2F));
    // emplace() destroys the old list, so its open tip has to go first.
    if (botsList)
        botsList->tips().hideTip();
    botsList.emplace(scrollArea.get(), runtime);
    // The player's row is kept in sight only while the round runs. Afterwards it scrolls with the
    // others.
    botsList->initBots(
        standings(botsOf(*runtime), playerOf(*runtime)), runtime->conf->alwaysShowMe() && !runtime->isRoundTimeout());
    botsList->whenTouched([this] { tableViewClicked(); });
}

void PPCtlDetailPage::checkAndShowRank()
{
    // The order matters: updateZappetVars() shows a result only for a confirmed rank, and the
    // label that is run next works with those variables.
    race().confirmRank();
    updateZappetVars();
    scene.run("刷新");
    showAllPlayers();
}

void PPCtlDetailPage::claimRewards(Done done)
{
    const kv::Batch together;
    // Closing the page without the claim button still takes a prize that is due.
    takePrize();
    const RewardPairs rewards = prize.take();
    if (rewards.empty())
        return after(0.01F, "SCH_Close", std::move(done));

    const std::string& ownFile = runtime->conf->getPageResName("rewardPage");
    // Without a file of its own the race uses one that is chosen by the number of rewards: two
    // rewards open pp_结算_2.quendo.
    if (ownFile.empty())
        return runtime->showClaimPage("pp_结算_" + std::to_string(rewards.size()) + ".quendo", rewards, std::move(done));
    runtime->showClaimPage(ownFile, rewards, std::move(done), [&](const ScriptScene& page) {
        page.set("P-奖励物个数", rewards.size());
        page.set("P-宝箱类型", runtime->userData->getRank());
        page.set("P-有无宝箱", yesOrNo(rewards.size() >= 2));
    });
}

void PPCtlDetailPage::updateZappetVars()
{
    const bool hasResult = runtime->isRoundTimeout() && runtime->userData->isRankConfirmed();
    if (hasResult) {
        const ALRewardItem item = race().prizeOfPlayer();
        scene.set("P-排名", runtime->userData->getRank());
        scene.set("P-显示奖励", yesOrNo(!item.reward.empty()));
        if (!item.reward.empty()) {
            // Only the first "life" entry counts. A prize without one sets an empty text.
            const auto lives = std::ranges::find(item.content, "life", &RewardPairs::value_type::first);
            scene.set("P-礼盒plist", runtime->conf->getRewardResPlist(item.reward));
            scene.set("P-礼盒png", runtime->conf->getRewardResPng(item.reward));
            scene.set("P-无限生命时间", lives != item.content.end() ? lives->second : "");
        }
    }
    scene.set("P-显示结算", yesOrNo(hasResult));
}

// The prize is taken together with the end of the round, since after that no page would offer it again.
void PPCtlDetailPage::btnClaimClicked()
{
    const kv::Batch together;
    pageClicked(false);
    takePrize();
    runtime->endRound(0);
    quit();
    runtime->system->removeEntry();
}

void PPCtlDetailPage::takePrize()
{
    const RewardPairs rewards = race().prizeOfPlayer().parts();
    // The button and the closing of the page both come here. The mark set below makes the second
    // call add nothing.
    if (rewards.empty() || runtime->userData->isRewardClaimed())
        return;
    runtime->userData->setRewardClaimed();
    prize.add(rewards);
    onPrizeTaken();
}

}
