/*
 * Runs the page of the cart race from binding its lanes to paying the prize. The scene reports its
 * parts one after another, bindLane() makes a lane of them, and rankAllLanes() fills in the ranks
 * once all are there. A second after the page is displayed the carts drive to their present
 * scores. What happens on closing depends on isClaiming and on whether the player has finished:
 * either the prize is claimed, or a lost or expired round is ended.
 */
#include "src/activity_lib/cart_rush/cart_page.h"

#include "platform/store/batch.h"
#include "src/activity_lib/cart_rush/cart_system.h"
#include "src/activity_lib/race/race_prizes.h"

namespace actlib {

void ShoppingCartCtlDetailPage::closed()
{
    if (isClaiming && race().playerFinished)
        return claimPrize();
    // A round that the player has finished isn't ended here, as its prize is still to be claimed.
    if (runtime->roundIsValid() && !race().playerFinished && (race().raceOver || runtime->isRoundTimeout()))
        runtime->system->endRound();
    ALBaseDetailPage::closed();
}

ScriptTable ShoppingCartCtlDetailPage::answers()
{
    // nextLane is one buffer for all lanes, so the script must hand over a lane's cart and board
    // before it binds that lane.
    const auto keepIn = [](ScriptScene& place) { return [&place](const ScriptScene& embedded) { place = embedded; }; };
    return {
        { "用户_火箭节点", keepIn(nextLane.cart) },
        { "其他_火箭节点", keepIn(nextLane.cart) },
        { "用户_目标弹板", keepIn(nextLane.finishBoard) },
        { "其他_目标弹板", keepIn(nextLane.finishBoard) },
        { "文本弹框_奖励信息", keepIn(prizePopup) },
        { "绑定赛道", [this](const ScriptCall& call) { bindLane(call); } },
        { "赛道初始化完毕", [this] { rankAllLanes(); } },
        { "绑定节点", [this](const ScriptCall& call) { prizeSlots[call.value] = call.node; } },
        { "关卡按钮点击", [this] { startLevel(); } },
    };
}

void ShoppingCartCtlDetailPage::initZappetVars()
{
    constexpr float leastHeightForShelf = 2220; // On others the lanes begin right under the head.
    scene.set("P-有货架", delegate->getDesignResolutionSize().height >= leastHeightForShelf);
    race().checkBots();
    const bool isOver = race().raceOver || runtime->isRoundTimeout();
    // The same variable is set twice: the button's refresh reads the player's level here, and the
    // description below reads the length of the race. Each value must be set just before its own
    // function runs.
    scene.set("P-关卡数", delegate->getMaxLvId());
    scene.set("P-关卡按钮是否显示", !isOver);
    scene.run("刷新关卡按钮");
    scene.set("P-排名", runtime->conf->getPlayersCnt());
    scene.set("P-关卡数", race().raceConf().getTotalProgress());
    scene.set("P-玩家是否胜利", race().playerFinished);
    scene.set("P-活动是否结束", isOver);
    scene.run("更新说明文本");
}

void ShoppingCartCtlDetailPage::doAfterDisplayed()
{
    // The pause lets the player see the carts where they last stood before they move.
    if (runtime->roundIsValid())
        after(1, "SCH_UpdateProg", [this] { driveCarts(); });
}

// A lane for which there is no racer stays empty.
void ShoppingCartCtlDetailPage::bindLane(const ScriptCall& call)
{
    const std::span<const ALBotData> bots = botsOf(*runtime);
    const size_t index = lanes.size();
    // Lane 0 is the player's and lane 1 takes bots[0], so 4 bots fill lanes 0 to 4 and a sixth
    // lane is hidden.
    if (index > bots.size())
        return call.scripts->getRootNode()->setVisible(false);
    const Racer racer
        = index == 0 ? playerOf(*runtime) : Racer { bots[index - 1].name, bots[index - 1].pictureId, bots[index - 1].score };
    const int shown = race().saved().getProgressDisplayedInTrack(static_cast<int>(index) + 1);
    ShoppingCartBotTrack* lane = lanes.emplace_back(vestra::makeRef<ShoppingCartBotTrack>(race(), racer, shown));

    // Reads the rank at the tap, because it is still 0 until rankAllLanes() has run.
    const auto showHint = [this, lane] { showRewardHint(lane->rank); };
    const auto claim = [this] {
        // Does nothing on a second tap, nor once startLevel() has begun to close the page.
        // closed() later reads isClaiming.
        if (!isClosing && !std::exchange(isClaiming, true))
            quit();
    };
    nextLane.lane = ScriptScene::of(call.scripts->getRootNode());
    lane->doOwnInit(nextLane, { { "用户点击徽章", showHint }, { "用户点击奖励", racer.isMe ? Done(claim) : Done(showHint) } });
}

void ShoppingCartCtlDetailPage::rankAllLanes()
{
    const std::vector<LaneRank> ranks = race().giveTrackRank();
    for (size_t i = 0; i < lanes.size(); i++) {
        // Takes the ranks by lane index, so giveTrackRank() must return them in lane order, one
        // for each lane.
        lanes[i]->rank = ranks[i].rank;
        lanes[i]->updateTrackZappet();
    }
    prizePopup.run("绑定节点");
}

void ShoppingCartCtlDetailPage::driveCarts()
{
    const kv::Batch together;
    for (int i = 0; i < std::ssize(lanes); i++) {
        // Saved before the drive starts, so leaving the page halfway doesn't replay it next time.
        race().saved().setProgressDisplayedInTrack(i + 1, lanes[i]->racer.score);
        lanes[i]->updateProgress();
    }
}

// The popup has a row of slots for each count: "1_1" to "1_4" for four rewards, "2_…" for three and "3_…" for two.
void ShoppingCartCtlDetailPage::showRewardHint(int rank)
{
    constexpr PrizeWords words { .typeOfLives = "生命", .typeOfUnknown = "", .gradeOfWildCard = "Null", .gradeOfOthers = "Null" };
    constexpr size_t fewest = 2, most = 4;
    const RewardPairs rewards = race().raceConf().getRewardAtRank(rank).content;
    // The popup has no row for a single reward or for more than four, so no hint appears then.
    if (rewards.size() < fewest || rewards.size() > most)
        return;
    for (size_t i = 0; i < rewards.size(); i++) {
        vestra::Node* slot = prizeSlots[std::to_string(most + 1 - rewards.size()) + "_" + std::to_string(i + 1)].get();
        words.fill(slot, "赛车竞赛活动_文本弹框_奖励物.quendo", *runtime->conf, rewards[i]);
    }
    prizePopup.set("P-排名", rank);
    prizePopup.set("P-奖励物数量", rewards.size());
    prizePopup.run("文本弹框弹出");
}

void ShoppingCartCtlDetailPage::startLevel()
{
    // Blocks a claim during the 0.3 seconds until closed() runs.
    isClosing = true;
    after(0.3F, [this] { closed(); });
    if (auto* host = dynamic_cast<ShoppingCartRushDelegate*>(delegate.get()))
        host->triggerGameStart();
}

// The round ends before the claim page opens, or a kill on that page would leave the prize to be taken again.
void ShoppingCartCtlDetailPage::claimPrize()
{
    const kv::Batch together;
    // Rank and rewards are read while the round still stands, before the calls below change its
    // state.
    const RewardPairs rewards = race().raceConf().getRewardAtRank(race().saved().getUserRank()).parts();
    runtime->system->endRound();
    race().playerWin();
    // Goes to the base class's closed(), since this class's own could see isClaiming and start the
    // claim again.
    runtime->showClaimPage(
        runtime->conf->getPageResName("rewardPage"), rewards, vestra::guard(this, [this] { ALBaseDetailPage::closed(); }));
}

}
