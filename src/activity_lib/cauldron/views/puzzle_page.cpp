/*
 * Turns taps into moves of the puzzle and shows what follows from them. A tap on a pool bottle
 * places its potion through the rules, and the live shelf takes over the picture. Once a shelf is
 * judged, afterSettleBottle() either starts another attempt or sets off the timed end of the step,
 * which leads to the next step or the finished track. Input is closed by a flag during animations
 * and by a full shelf until its verdict. Leaving goes from startLeaving() through the exit
 * animation to finishLeaving().
 */
#include "src/activity_lib/cauldron/views/puzzle_page.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/step_list.h"
#include "src/audio/kiv_wise.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"

using vestra::Node;
using vestra::Vec2;

namespace actlib {

namespace {

// Seconds since the last potion of a step was poured.
constexpr float rewardRises = 1.83F, stepCloses = 3.69F, nextCauldronComes = 5.69F, nextStepBegins = 6.69F;

// The guide's popup lies at 1000 under the same parent. So tips stay beneath it, while the reward
// list, which the guide opens itself, covers it.
constexpr int zOfTipBubble = 200, zOfRetention = 1001, zOfLackOfTokens = 1003, zOfRewardList = 10000;
constexpr float roomAroundShelves = 550;

// The list of the steps' rewards, as a popup that lives apart from the detail page.
class MagicRewardListPage : public ActivityPage {
public:
    void show(MagicCtlRuntime& runtime, Node* parent)
    {
        const MagicConf& conf = runtime.magicConf();
        const StepTrack steps { .rowFile = conf.getStepInfoPageResName(),
            .total = conf.getTotalSteps(),
            .current = runtime.saved().getStepIndex(),
            .lowestOpeningStep = 5,
            .rewardOf = [&conf](int step) { return conf.paraseRewardItemAt(step); },
            .tip = conf.getTip() };
        const auto onCloseCliked = [this] {
            // The tips are stopped before the scene that shows them begins to close.
            list.stopTips();
            closeAfter(1);
        };
        const ScriptTable table {
            { "绑定奖励列表", [this, &runtime, steps](const ScriptCall& call) { list.show(&runtime, call.node, steps); } },
            { "底部按钮被点击", [this] { list.hideTip(); } },
            { "点击关闭按钮", onCloseCliked },
        };
        if (!open(parent, conf.getRewardPageResName(), table))
            return;
        scene.node()->setLocalZOrder(zOfRewardList);
        scene.run("初始化");
    }

private:
    StepList list;
};

}

// --- Opening ----------------------------------------------------------------------------------------------------------

void MagicCtlDetailPage::init(ALBaseRuntime* owner)
{
    ALBaseDetailPage::init(owner);
    // Both need the runtime, so they are built after the base has taken the owner. answers() uses
    // the track and initZappetVars() the rules, so neither may run earlier.
    rules.emplace(conf(), magic().saved());
    track.emplace(magic());

    // The first use of a bank or a scene reads its files, which should not happen while a potion flies.
    KivWise::getInstance()->retainBank("Adventures");
    kivutils::ZappetCompt::LoadZappetComptFile(conf().getDumpingPageResName());
}

ScriptTable MagicCtlDetailPage::answers()
{
    const auto bindGameArea = [this](const ScriptCall& call) {
        gameArea = call.node;
        // The shelves get the height two levels up, less the fixed room: 1334 leaves 784. Without
        // such an ancestor the scene's own size stays.
        if (const Node* room = gameArea && gameArea->getParent() ? gameArea->getParent()->getParent() : nullptr)
            gameArea->setContentSize({ gameArea->getContentSize().width, room->getContentSize().height - roomAroundShelves });
    };
    return track->answers()
        + ScriptTable {
              { "绑定游戏区", bindGameArea },
              { "绑定药瓶放置区", &poolArea },
              { "绑定药瓶入场位置",
                  [this](const ScriptCall& call) { poolPlaces[kivcore::leadingInt(call.value)].emplace_back(call.node); } },
              { "绑定魔法锅提示节点", &cauldronTipPlace },
              { "绑定最后的提示位置", &lastChancePlace },
              { "绑定倒计时",
                  [this](const ScriptCall& call) { showCountdown(call.node, this, [this] { return magic().getLeftTime(); }); } },
              { "点击宝箱奖励物详情", [this](const ScriptCall& call) { showTip("宝箱奖励物详情", worldPlaceOf(call.node)); } },
              { "点击次数指示牌", [this](const ScriptCall& call) { explainTokens(worldPlaceOf(call.node)); } },
              { "点击魔法锅", [this] { showTip("魔法坩锅", worldPlaceOf(cauldronTipPlace.get())); } },
              { "点击空白区域", [this] { hideTip(); } },
              { "显示奖励物列表", [this] { showRewardList(); } },
              { "开始退出", [this] { startLeaving(); } },
              { "退出完成", [this] { finishLeaving(); } },
          };
}

void MagicCtlDetailPage::initZappetVars()
{
    // Granted before the count is read, so that the first number shown includes the guide's
    // tokens.
    rules->grantGuideTokens();
    scene.set("P-resGot", rules->tokens());
}

void MagicCtlDetailPage::doAfterDisplayed()
{
    // Comes first, since the shelves, the pool and the checks below all read the step that it
    // takes up.
    rules->open();
    if (rules->isTrackFinished())
        return showFinishedTrack();
    shelves.show(gameArea.get(), static_cast<float>(conf().getShelfHeight()), [this] { hideTip(); });
    constructTableData(0.5F);

    // A kill may have come between the last potion of an attempt and its verdict.
    after(0.55F, "SCH_newUserGuideInput", [this, wasFull = rules->isFull()] {
        // The guide opens before the verdict, because a failed one is reported to it and would be
        // ignored while it has no scene.
        if (rules->isGuided())
            guide.newUserGuide(shelves.first(), poolArea.get());
        if (wasFull)
            shelves.live()->settleBottls();
    });
    if (runtime->isRoundTimeout())
        after(0.3F, [this] { showLastChance(); });
}

void MagicCtlDetailPage::constructTableData(float seconds)
{
    std::vector<MagicBottleStepInfo*> rows;
    // Rows are told apart by address, not by content, since two attempts may hold the same order.
    // Every row but the last, live one counts as past.
    for (const Potions& row : rules->getOperates())
        rows.push_back(MagicBottleStepInfo::create(*this, row, &row != &rules->getOperates().back()));
    shelves.constructTableData(rows, seconds);
    // In a guided attempt the pool stands there at once, because the guide lifts it after 0.55
    // seconds. Sliding in, a sixth potion would start only at 1.02.
    generateBottle(!rules->isGuided());
    blockInputFor(seconds + 0.1F);
}

// --- An attempt -------------------------------------------------------------------------------------------------------

bool MagicCtlDetailPage::userCanInput() const { return !isInputBlocked && !rules->isFull(); }

// Closes taps and scrolling for a while, then calls what is to follow. Scrolling comes back only
// if the shelf still has room.
void MagicCtlDetailPage::blockInputFor(float seconds, Done then)
{
    isInputBlocked = true;
    shelves.allowScrolling(false);
    after(seconds, "SCH_setContentOffsetInDuration", [this, then] {
        isInputBlocked = false;
        shelves.allowScrolling(!rules->isFull());
        callIfSet(then);
    });
}

// A potion that slides in is made only when its turn comes, so that no frame has to build a shelf and a whole pool.
void MagicCtlDetailPage::generateBottle(bool animated)
{
    const Potions& pool = rules->getPool();
    float delay = 0.02F;
    for (int index = 0; index < std::ssize(pool); index++) {
        if (rules->isOnShelf(pool[index]))
            continue;
        // Potions on the shelf use up no turn: the others start at 0.02, 0.22, 0.42 seconds and so
        // on, without gaps.
        if (animated)
            after(std::exchange(delay, delay + 0.2F), [this, index] { slidePoolBottleIn(index); });
        else
            addPoolBottle(index);
    }
    shelves.allowScrolling(userCanInput());
}

void MagicCtlDetailPage::slidePoolBottleIn(int poolIndex)
{
    if (MagicBottleCtl* bottle = addPoolBottle(poolIndex)) {
        const Vec2 place = worldPlaceOf(bottle);
        // Starts 600 to the right of its place and ends on it.
        bottle->bottleAnimation(MagicBottleCtl::Move::entry, place + Vec2 { 600, 0 }, place, {});
    }
}

MagicBottleCtl* MagicCtlDetailPage::addPoolBottle(int poolIndex)
{
    // The scene has a set of places for each pool size. An unknown size gives an empty list here,
    // which the check below turns into a null result.
    const auto& places = poolPlaces[rules->getPool().size()];
    if (poolIndex >= std::ssize(places) || !places[poolIndex]) {
        kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] error!magic save data was wrong");
        return nullptr;
    }
    MagicBottleCtl* bottle = MagicBottleCtl::create(conf(), rules->getPool()[poolIndex]);
    bottle->onTapped = vestra::guard(this, [=, this] { clickOneBottle(poolIndex, bottle); });
    places[poolIndex]->addChild(bottle);
    return bottle;
}

// A tap passes three gates: open input, a token to pay with, and a list scrolled back to the live
// shelf. The rules are asked last and may still refuse.
void MagicCtlDetailPage::clickOneBottle(int poolIndex, MagicBottleCtl* bottle)
{
    if (!userCanInput())
        return;
    hideTip();
    if (rules->tokens() < 1)
        return showLackOfTokens();
    const Done place = vestra::guard(bottle, [=, this] {
        // The rules decide when the scrolling has ended, not at the tap. After a refusal the
        // bottle stays in the pool and nothing is redrawn.
        const int slot = rules->place(bottle->getColor());
        if (slot < 0)
            return;
        shelves.allowScrolling(!rules->isFull());
        // Place and scale are read while the bottle still has its parent, so the release has to
        // come after.
        shelves.live()->collectBottle(slot, bottle->getColor(), worldPlaceOf(bottle), bottle->getParent()->getScale());
        bottle->safeRelease();
        guide.onBottlePlaced(poolIndex);
        refreshUI();
    });
    const float scrolling = shelves.scrollBack();
    // A scroll of 0.3 seconds closes input for 0.8 and then places the potion; without a scroll it
    // is placed at once.
    scrolling > 0 ? blockInputFor(scrolling + 0.5F, place) : place();
}

void MagicCtlDetailPage::rebackBottle(int slot, Vec2 fromInWorld)
{
    const Potions& pool = rules->getPool();
    // Looked up before takeBack(), which clears the slot that names the potion.
    const auto poolIndex = std::ranges::find(pool, rules->getOperates().back()[slot]) - pool.begin();
    rules->takeBack(slot);
    refreshUI();
    if (MagicBottleCtl* bottle = addPoolBottle(static_cast<int>(poolIndex))) {
        bottle->bottleAnimation(MagicBottleCtl::Move::back, fromInWorld, worldPlaceOf(bottle), {});
        // Cancels the parent's scale at the start: under a parent of 0.8 it begins at 1.25, so it
        // looks full-sized, and then shrinks to the pool's size.
        bottle->resize(1 / bottle->getParent()->getScale(), 1, 0.2F);
    }
}

void MagicCtlDetailPage::refreshUI()
{
    scene.set("P-resGot", rules->tokens());
    scene.run("刷新");
    guide.showTokens();
}

void MagicCtlDetailPage::afterSettleBottle(bool allRight)
{
    if (allRight) {
        // Stays closed through all the timers below. The next step's shelves or the finished track
        // open it again.
        isInputBlocked = true;
        track->boil();
        after(rewardRises, [this] { claimReward(); });
        // The step is captured now, because claimReward() runs at 1.83 seconds and moves the rules
        // on before this comes at 3.69.
        after(stepCloses, [this, solved = rules->step()] { track->closeStep(solved); });
        after(nextCauldronComes, [this] {
            shelves.slideAway(0.7F);
            track->bringNextCauldron();
        });
        return after(nextStepBegins, [this] { goToNextStep(); });
    }
    guide.onAttemptFailed();
    // Must come before the shelf is made, which shows the last row of the history; until this call
    // that is the failed attempt.
    rules->beginNextAttempt();
    blockInputFor(0.5F);

    // The shelf is built in this frame and joins the list in the next.
    const vestra::RefPtr<MagicBottleStepInfo> shelf = MagicBottleStepInfo::create(*this, rules->getOperates().back(), false);
    // The captured reference keeps the shelf alive until the list takes it.
    after(0.01F, [this, shelf] {
        shelves.append(shelf);
        generateBottle(true);
    });
}

// --- The end of a step ------------------------------------------------------------------------------------------------

// The grand reward is owed from the moment the last step is done, though its chest opens only later.
void MagicCtlDetailPage::claimReward()
{
    // Read before finishStep(), after which step() no longer names the solved one.
    const int solved = rules->step();
    track->yield(solved);
    // Lasts to the end of the method, so that the finished step, the debt for the grand reward and
    // the step's own reward are stored together.
    const kv::Batch together;
    rules->finishStep();
    if (rules->isTrackFinished())
        owed::add(conf().withPictures(conf().paraseRewardItemAt(MagicConf::grandStep).parts()));
    packs.give(*runtime, conf().paraseRewardItemAt(solved).parts(), *scene.node());
}

void MagicCtlDetailPage::goToNextStep()
{
    // With steps left, the rules open the next one before the board and the shelves are drawn from
    // it.
    if (!rules->isTrackFinished()) {
        rules->open();
        track->showCurrentStep();
        return constructTableData(0.7F);
    }
    shelves.constructTableData({}, 0.01F);
    showFinishedTrack();
    // The debt goes and the reward comes in one batch, so a stop between the two can neither lose
    // the reward nor give it twice. The list removed is built just as claimReward() built it.
    const kv::Batch together;
    const RewardPairs grand = conf().paraseRewardItemAt(MagicConf::grandStep).parts();
    owed::remove(conf().withPictures(grand));
    packs.give(*runtime, grand, *scene.node());
}

void MagicCtlDetailPage::showFinishedTrack()
{
    scene.run("浮层结算界面");
    track->openChest();
    // Without this the exit would stay dead, since startLeaving() ignores taps while input is
    // closed.
    isInputBlocked = false;
}

// --- Tips and popups --------------------------------------------------------------------------------------------------

void MagicCtlDetailPage::showTip(const std::string& name, Vec2 placeInWorld)
{
    // One bubble serves all tips: it is opened at the first, hidden in between and reused. If it
    // cannot be opened, the next tip tries again.
    if (!tipBubble) {
        tipBubble = openPopup(
            "textPage", zOfTipBubble, { { "绑定奖励", [this](const ScriptCall& call) { track->bindGrandReward(call); } } });
        tipBubble.run("奖励物详情初始化");
    }
    if (!tipBubble)
        return;
    // The tip for a repeated attempt belongs to no spot and is centred, whatever place is passed.
    // Other places are converted from the world to the page, the bubble's parent.
    name == "提示重复尝试" ? centreInParent(tipBubble.node())
                           : centreOn(tipBubble.node(), scene.node()->convertToNodeSpace(placeInWorld));
    tipBubble.node()->setVisible(true);
    tipBubble.set("P-TipName", name);
    tipBubble.run("播放Tip");
}

void MagicCtlDetailPage::hideTip() const
{
    if (tipBubble)
        tipBubble.node()->setVisible(false);
}

void MagicCtlDetailPage::showLackOfTokens()
{
    if (runtime->isRoundTimeout()) // Won levels bring no more.
        return magic().showCooldown4Failure({});
    // Further taps on the pool do not stack a second popup.
    if (lackOfTokens)
        return;
    lackOfTokens = openPopup("tipsPage", zOfLackOfTokens, { { "退出", [this] { lackOfTokens.close(); } } });
    lackOfTokens.run("数量不足");
}

void MagicCtlDetailPage::explainTokens(Vec2 placeInWorld)
{
    // While the round runs, the sign is explained. After it, 3 tokens left bring the last-chance
    // tip and 0 the cooldown notice, through showLackOfTokens().
    if (!runtime->isRoundTimeout())
        showTip("次数指示牌", placeInWorld);
    else
        rules->tokens() > 0 ? showLastChance() : showLackOfTokens();
}

void MagicCtlDetailPage::showLastChance() { showTip("最后的机会", worldPlaceOf(lastChancePlace.get())); }

void MagicCtlDetailPage::showRewardList()
{
    hideTip();
    vestra::makeRef<MagicRewardListPage>()->show(magic(), scene.node());
}

// Gives an empty scene when the popup cannot be opened, so callers that need its node have to
// check.
ScriptScene MagicCtlDetailPage::openPopup(const std::string& page, int z, ScriptTable table)
{
    ScriptScene popup = ScriptScene::open(scene.node(), conf().getPageResName(page), std::move(table));
    if (popup)
        popup.node()->setLocalZOrder(z);
    return popup;
}

// --- Leaving ----------------------------------------------------------------------------------------------------------

void MagicCtlDetailPage::startLeaving()
{
    if (!userCanInput())
        return;
    // Say 3 tokens are left. On an unfinished track after the round's end, the player is asked
    // first; on a finished one, the page leaves and the round is settled or ended. In other cases
    // it just leaves.
    const bool hasTokens = rules->tokens() > 0, isFinished = rules->isTrackFinished();
    if (hasTokens && !isFinished && runtime->isRoundTimeout())
        return showRetentionPage();
    leave();
    if (hasTokens && isFinished)
        conf().getGlobalParam("needSettle") == "1" ? magic().showSetlePage() : magic().endRoundAndLeave();
}

void MagicCtlDetailPage::showRetentionPage()
{
    if (retention)
        return;
    const auto giveUp = [this] {
        retention.close();
        magic().endRoundAndLeave();
        leave();
    };
    retention
        = openPopup("retentionPage", zOfRetention, { { "点击退出", giveUp }, { "点击保留", [this] { retention.close(); } } });
    retention.set("P-resGot", rules->tokens());
    retention.run("初始化");
}

// Closing input first makes a second press on the exit do nothing. Packs still held are handed
// over before the exit animation, whose end calls finishLeaving().
void MagicCtlDetailPage::leave()
{
    isInputBlocked = true;
    hideTip();
    packs.giveHeldPacks(*runtime);
    scene.run("退出");
}

void MagicCtlDetailPage::finishLeaving()
{
    // Only a valid round whose time is below zero closes the cycle; otherwise the page just
    // closes. The batch ends with this block, before closed() is called.
    if (runtime->roundIsValid() && magic().getLeftTime() < 0) {
        const kv::Batch together;
        runtime->userData->setRewardClaimed();
        magic().endRoundAndLeave();
        runtime->endCycle(0);
    }
    closed();
}

}
