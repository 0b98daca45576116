/*
 * Plays one jump of the lava race and pays the prize when the race is won. The scene binds its
 * stands and labels, initZappetVars() picks the stage to start from, and doAfterDisplayed() puts
 * the figures there. If the race has moved on, advance() stores the progress, the survivors jump
 * one after another, the rest fall, and finishShow() opens the settlement or lets the page be
 * closed. The order of `figures` carries their roles: the player first, if shown, then the bots
 * that jump, then those that fall.
 */
#include "src/activity_lib/lava/lava_page.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/store/batch.h"
#include "src/activity_lib/lava/elimination.h"
#include "src/activity_lib/lava/leaps.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/picks.h"
#include "src/kivutils/node_helpers.h"

#include <algorithm>
#include <fmt/core.h>

using kivutils::randomInt;
using vestra::Node;

namespace actlib {

namespace {

constexpr int lavaPrize = 10000, facesInSettlement = 6;

void fadeInAfter(Node* node, float delay, float seconds)
{
    if (!node)
        return;
    // Visible but at opacity 0, the node does not flash up during the delay. Cascading lets its
    // children fade in with it.
    node->setVisible(true);
    node->setCascadeOpacityEnabled(true);
    node->setOpacity(0);
    node->runAction(vestra::Sequence::create(vestra::DelayTime::create(delay), vestra::FadeIn::create(seconds)));
}

}

// --- Showing the race -------------------------------------------------------------------------------------------------

ScriptTable LavaCtlDetailPage::answers()
{
    // Place 0 holds the starting points and the others a pillar each, so a stage number leads
    // straight to its stands.
    const auto addStand
        = [this](int stage) { return [this, stage](const ScriptCall& call) { stands[stage].emplace_back(call.node); }; };
    ScriptTable table {
        { "绑定初始点", addStand(0) },
        { "绑定掉落点", [this](const ScriptCall& call) { dropPoints.emplace_back(call.node); } },
        { "绑定背景图", [](const ScriptCall& call) { call.node ? kivutils::smartScaleHeight(call.node, {}) : void(); } },
        { "绑定玩家数字", &playersLabel },
        { "绑定阶段数字", &stageLabel },
        { "绑定底部关闭按钮", &bottomButton },
    };
    for (int pillar = 1; pillar <= mostLavaPillars; pillar++)
        table.emplace_back(fmt::format("绑定石柱{}站立点", pillar), addStand(pillar));
    return table;
}

// Each opening shows one jump, even when several levels were played since the last. A race that is won or lost has no further
// opening, so it shows the jump that decided it.
void LavaCtlDetailPage::initZappetVars()
{
    const LavaUserData& saved = lava().saved();
    const int stage = saved.getCurrentStage();
    // If the last opening ended at 2 and the player has reached 5, this one shows the jump from 2
    // to 3. If the race is decided at 5, it shows the one from 4 to 5.
    shownStage = std::min(saved.getProgressUpdated(), stage);
    hasMovedOn = shownStage < stage;
    if (hasMovedOn && lava().isDecided())
        shownStage = stage - 1;
    scene.set("P-当前阶段", shownStage);
    scene.set("P-是否立即出现", yesOrNo(hasMovedOn));
    scene.set("P-是否失败", yesOrNo(saved.isFailed() || (runtime->isRoundTimeout() && !saved.isWon())));
    // Holds the page open until the deciding jump has been shown. finishShow() lifts this when no
    // prize is due; otherwise the payout closes the page.
    scene.set("P-禁止关闭", yesOrNo(runtime->roundIsValid() && lava().isDecided()));
}

void LavaCtlDetailPage::doAfterDisplayed()
{
    const LavaUserData& saved = lava().saved();
    // A player who has failed still stands at the old stage before the jump, but is gone when
    // there is no jump to show.
    const bool withPlayer = hasMovedOn || !saved.isFailed();
    const int reached = lava().botsThatReached(shownStage) + (withPlayer ? 1 : 0);
    // No more figures than survived the last jump, so the crowd does not grow between two
    // openings. The number of stands is a limit too, because addFigure() takes one for each figure
    // by index.
    const int count = std::min({ saved.getBotsShowedLastTime(), reached, static_cast<int>(standsOf(shownStage).size()) });
    const LavaCrowd crowd { .figures = count,
        .playersBefore = reached,
        .playersAfter = playersHere(),
        .isAtStart = shownStage == 0,
        .playerFalls = saved.isFailed() };
    // Without a jump all figures count as survivors, so none gets the falling face.
    survivors = hasMovedOn ? std::min(crowd.figuresThatJump(), static_cast<int>(standsOf(shownStage + 1).size())) : count;
    refreshNums(shownStage, reached);
    after(showPlayersAtStage(count, withPlayer) + 0.5F, "SCH_Showing", [this] { hasMovedOn ? advance() : finishShow(); });
}

float LavaCtlDetailPage::showPlayersAtStage(int count, bool withPlayer)
{
    LavaUserData& saved = lava().saved();
    if (withPlayer && count > 0)
        addFigure(delegate->getUserPictureId(), true, saved.isFailed());
    // With 8 figures and 6 survivors, 6 and 7 fall. If the player fails, 0 and 7 fall and 1 to 6
    // jump.
    const int firstToFall = survivors + (withPlayer && saved.isFailed() ? 1 : 0);
    for (const ALBotData& bot : lava().racers()) {
        if (std::ssize(figures) < count)
            addFigure(bot.pictureId, false, std::ssize(figures) >= firstToFall);
    }
    if (saved.alreadyAppeared())
        return 0.2F;
    // Set after the figures are added, because addFigure() reads it to decide whether they fade
    // in. With the caller's 0.5 the first showing waits 1 second, later ones 0.7.
    saved.setAlreayAppeared();
    return 0.5F;
}

void LavaCtlDetailPage::addFigure(int pictureId, bool isPlayer, bool falls)
{
    const int index = static_cast<int>(figures.size());
    const Node* stand = standsOf(shownStage)[index].get();
    // A scene that did not open still keeps its place in the list, since the jumps and falls find
    // figures by index.
    const ScriptScene& figure
        = figures.emplace_back(ScriptScene::open(stand->getParent(), falls ? "lava_face_drop.quendo" : "lava_face.quendo"));
    if (!figure)
        return;
    centreOn(figure.node(), stand->getPosition());
    // The stands are sorted by height, so lower figures cover those behind them, and the player,
    // at index 0, is in front of all.
    figure.node()->setLocalZOrder(10000 - index);
    figure.node()->setScale(isPlayer ? 0.8F : 0.6F);
    figure.set("P-头像plist", delegate->getPicturesPlist());
    figure.set("P-头像png", delegate->getPictureName(pictureId));
    figure.set("P-是自己", isPlayer);
    figure.run("初始化");
    if (!lava().saved().alreadyAppeared())
        fadeInAfter(figure.node(), 0.3F + (isPlayer ? 0 : 0.015F * static_cast<float>(randomInt(0, 9))), 0.2F);
}

// --- Jumps and falls --------------------------------------------------------------------------------------------------

void LavaCtlDetailPage::advance()
{
    // Stored before anything moves, so a page that goes away in mid-jump does not show the same
    // jump again.
    const kv::Batch together;
    lava().saved().setBotsShowedLastTime(survivors);
    lava().saved().setProgressUpdated(shownStage + 1);
    fadeInAfter(bottomButton.get(), 0.8F, 0.3F);
    // The falls start from the last landing. With no survivors there is none, so they are started
    // here.
    survivors > 0 ? jump2NextStage(0) : checkAndDropFailedPlayer();
}

void LavaCtlDetailPage::jump2NextStage(int jumper)
{
    const bool playerStays = runtime->userData->isFailed();
    // A failed player holds index 0, so the jumpers start at 1, while their stands still count
    // from 0.
    const ScriptScene& figure = figures[playerStays ? jumper + 1 : jumper];
    const Done land = vestra::guard(this, [this, figure] {
        figure.run("落地");
        if (++landed == survivors)
            checkAndDropFailedPlayer();
    });
    // A figure without a scene lands at once; otherwise `landed` would not reach `survivors` and
    // the show would stop here.
    figure ? playerJump(figure.node(), placeOf(standsOf(shownStage + 1)[jumper].get(), figure.node()->getParent()), land)
           : land();
    if (jumper == 0)
        playSound("Lava_jump");
    // A jumping player goes ahead, with 0.6 seconds before the first bot follows. The bots then
    // leave in quick succession, a little unevenly.
    const float pause = jumper == 0 && !playerStays ? 0.6F : 0.05F + 0.015F * static_cast<float>(randomInt(0, 2));
    if (jumper + 1 < survivors)
        after(pause, [this, jumper] { jump2NextStage(jumper + 1); });
}

void LavaCtlDetailPage::checkAndDropFailedPlayer()
{
    const int firstJumper = runtime->userData->isFailed() ? 1 : 0;
    size_t falls = 0;
    for (int index = 0; index < std::ssize(figures) && !dropPoints.empty(); index++) {
        const ScriptScene& figure = figures[index];
        if (figure && (index < firstJumper || index >= firstJumper + survivors)) {
            // The points are used in turn: with three of them, five falls go to 0, 1, 2, 0 and 1.
            const Node* point = dropPoints[falls++ % dropPoints.size()].get();
            dropPlayer(figure.node(), placeOf(point, figure.node()->getParent()), [figure] { figure.run("融化"); });
        }
    }
    after(0.1F, "SCH_Update", [this] {
        scene.run("数字变化");
        after(0.045F, [this] { refreshNums(lava().saved().getCurrentStage(), playersHere()); });
    });
    after(falls > 0 ? 1.5F : 0.1F, "SCH_Check_After_Drop", [this] { finishShow(); });
}

void LavaCtlDetailPage::refreshNums(int stage, int players)
{
    kivutils::setKivLabelOrLabelString(stageLabel.get(), fmt::format("{}/{}", stage, runtime->conf->getStagesCnt()));
    kivutils::setKivLabelOrLabelString(playersLabel.get(), fmt::format("{}/{}", players, runtime->conf->getPlayersCnt()));
}

// --- The end of the race ----------------------------------------------------------------------------------------------

void LavaCtlDetailPage::finishShow()
{
    if (runtime->roundIsValid() && runtime->userData->isWon() && !runtime->userData->isRewardClaimed())
        claimReward();
    else
        scene.set("P-禁止关闭", "No");
}

void LavaCtlDetailPage::claimReward()
{
    // A whole division: three winners get 3333 each and one coin is left over. The minimum of one
    // winner keeps the divisor above zero.
    const int winners = std::max(1, playersHere()), share = lavaPrize / winners;
    settlement = ScriptScene::open(scene.node()->getParent(), "lava_结算_1",
        { { "绑定金币节点", &coinIcon }, { "点击关闭", [this, share] { payPrize(share); } } });
    // The prize is otherwise paid by a tap on the settlement, so without that scene it is paid
    // right away.
    if (!settlement)
        return payPrize(share);
    settlement.set("P-金币数量", share);
    settlement.set("P-玩家头像plist", delegate->getPicturesPlist());
    settlement.set("P-当前玩家头像png", delegate->getPictureName(delegate->getUserPictureId()));
    for (int bot = 0; bot < facesInSettlement && bot < std::ssize(lava().racers()); bot++)
        settlement.set(fmt::format("P-玩家{}头像png", bot + 1), delegate->getPictureName(lava().racers()[bot].pictureId));
    settlement.set("P-其他玩家数量", winners - 1);
    settlement.run("初始化");
    scene.run("消失");
}

void LavaCtlDetailPage::payPrize(int share)
{
    // The settlement stays open until the coins are handed over, so it may be tapped again. The
    // mark lets the prize be paid once.
    if (runtime->userData->isRewardClaimed())
        return;
    const Done quitPage = vestra::guard(this, [this] {
        settlement.close();
        after(0.05F, [this] { closed(); });
    });
    // The mark and the end of the round are set before the coins are given, all within one batch.
    const kv::Batch together;
    runtime->userData->setRewardClaimed();
    runtime->endRound(0);
    delegate->giveReward2Coin(worldPlaceOf(coinIcon.get()), share, quitPage);
}

void LavaCtlDetailPage::closed()
{
    ALBaseUserData& saved = *runtime->userData;
    // A race that ran out of time is stored as failed here. A won one is not ended, so
    // finishShow() can still offer an unclaimed prize at a later opening.
    if (runtime->roundIsValid() && !saved.isWon() && (saved.isFailed() || runtime->isRoundTimeout())) {
        const kv::Batch together;
        saved.setFailed(true);
        runtime->endRound(0);
    }
    ALBaseDetailPage::closed();
}

void LavaCtlDetailPage::doWhileTimeOut()
{
    if (runtime->roundIsValid())
        runtime->endRound(0);
}

LavaCtlDetailPage::Places& LavaCtlDetailPage::standsOf(int stage)
{
    Places& places = stands[stage];
    std::erase_if(places, [](const auto& place) { return !place; });
    // Lowest first. Stands of equal height keep the order in which they were bound, so an index
    // means the same stand from call to call while none of them goes away.
    std::ranges::stable_sort(places, {}, [](const auto& place) { return place->getPosition().y; });
    return places;
}

int LavaCtlDetailPage::playersHere() const
{
    // Counts at the current stage, not at shownStage: 12 bots make 13 players, or 12 when the
    // player has failed.
    return lava().botsThatReached(lava().saved().getCurrentStage()) + (runtime->userData->isFailed() ? 0 : 1);
}

}
