/*
 * Runs the icon of an activity: its state, its countdown, what a tap opens, and the tokens that
 * fly into it after a level. The scene is filled in when its layer first enters the stage, and
 * later by refresh(). A collection is launched token by token from a timer; each arrival is
 * counted, and the last one updates the icon and calls back. The counters in `collecting` and the
 * callback in `collectDone` belong to one collection at a time. exit() and skipCollecting() both
 * cut it short, but only exit() still calls back.
 */
#include "src/activity_lib/pages/base_entry.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/race/ranking.h"
#include "src/kiv_core/picks.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/qcore_layer.h"

#include <algorithm>

using kivutils::QCoreLayer;
using kivutils::randomInt;
using vestra::Node;
using vestra::Vec2;

namespace actlib {

namespace {

constexpr int flyingTag = 241758;
// Limits the tokens that fly, not the number that is shown.
constexpr int mostTokens = 10;
constexpr const char *tokenKey = "SCH_Collect", *doubleKey = "SCH_Collect_Double", *arrivedKey = "SCH_Coll_Done";

// Puts off the first filling of the scene until the layer has been added to a running one.
class EntryLayer : public Node {
public:
    void onEnter() override
    {
        Node::onEnter();
        onFirstEnter();
    }

    vestra::Once<void()> onFirstEnter;
};

// The holder flies, so that the timelines of the scene are free to move everything in it.
QCoreLayer* addFlyingScene(const std::string& file, const Node& icon, Vec2 place, int above)
{
    // The holder becomes a sibling of the icon, so an icon without a parent can have none. Places
    // are therefore in the space of the icon's parent, and the tag lets skipCollecting() find the
    // holder there.
    QCoreLayer* flying = icon.getParent() ? QCoreLayer::Layer(file) : nullptr;
    if (!flying)
        return nullptr;
    Node* holder = Node::create();
    holder->setPosition(place);
    holder->addChild(flying);
    centreInParent(flying);
    icon.getParent()->addChild(holder, icon.getLocalZOrder() + above, flyingTag);
    return flying;
}

void playAndRemoveHolder(QCoreLayer* flying, const std::string& timeline)
{
    Node* holder = flying->getParent();
    if (flying->isValidAnim(timeline))
        flying->playAnim(timeline);
    // The removal is scheduled even when the timeline is missing, so that no holder is left
    // behind.
    runAfter(holder, flying->getAnimTime(timeline), [holder] { holder->removeFromParent(); });
}

}

ALBaseEntry::~ALBaseEntry()
{
    if (layer)
        layer->removeFromParent();
}

void ALBaseEntry::init(ALBaseRuntime* owner)
{
    runtime = owner;
    const auto holder = vestra::makeRef<EntryLayer>();
    layer = holder;
    const auto onEmbedded = [this](const ScriptCall& call) { onSubNotifyDevelopment(call.value, ScriptScene::of(call.node)); };
    scene = ScriptScene::open(layer, runtime->conf->getEntryResName(),
        answers()
            + ScriptTable {
                { kivutils::ScriptRow::wantsVariables, onEmbedded },
                { "", vestra::guard(this, [this](const ScriptCall& call) { onNotifyDevelopment(call); }) },
            });
    centreInParent(scene.node());
    holder->onFirstEnter = vestra::guard(this, [this] {
        setZappetVars();
        scene.run("初始化");
        doWhileDisplayed();
    });
}

void ALBaseEntry::refresh()
{
    // The variables go in first, because the timeline that follows shows them.
    setZappetVars();
    scene.run("刷新");
}

void ALBaseEntry::exit()
{
    vestra::keepForFrame(this); // It may be leaving from one of its own callbacks.
    // The hook runs while the layer and the scene are still there.
    doBeforeExit();
    if (layer)
        layer->unscheduleAllCallbacks();
    layer = nullptr;
    scene = {};
    // A caller that still waits for a collection is released here. The callback is emptied before
    // it runs, so it cannot run twice.
    callIfSet(std::exchange(collectDone, nullptr));
}

void ALBaseEntry::showCollectAnim(int count, bool isDouble, Done done)
{
    if (!layer || !layer->getParent() || runtime->conf->getTokenAnimResName().empty())
        return callIfSet(done);
    const bool showsDouble = isDouble && runtime->conf->isDoubleEnabled();
    // Four doubled tokens make eight, seven doubled are cut from fourteen to ten, and 25 without
    // doubling also give ten.
    const int tokens = std::min(std::min(count, mostTokens) * (showsDouble ? 2 : 1), mostTokens);
    collectDone = std::move(done);
    collecting = { .count = count,
        .showsDouble = showsDouble,
        .isDoublePending = true,
        .toLaunch = tokens,
        .toArrive = tokens,
        .ticksToLaunch = randomInt(3, 40),
        .launchInterval = 10 };
    // With nothing to fly the callback still comes a moment later rather than inside this call. It
    // uses the key of the launch timer, so skipCollecting() cancels it as well.
    if (tokens < 1)
        return runAfter(layer, 0.02F, tokenKey, vestra::guard(this, [this] { callIfSet(std::exchange(collectDone, nullptr)); }));
    layer->unschedule(tokenKey);
    layer->schedule(vestra::guard(this, [this](float) { tickCollecting(); }), 0.015F, tokenKey);
}

void ALBaseEntry::skipCollecting()
{
    if (!layer)
        return;
    layer->unschedule(tokenKey);
    layer->unschedule(doubleKey);
    // The lookup gives one node at a time, so it is repeated until no token or doubling effect is
    // left.
    while (Node* flying = layer->getParent() ? layer->getParent()->getChildByTag(flyingTag) : nullptr)
        flying->removeFromParent();
    // Dropped without a call: whoever skips the collection must not count on the callback.
    collectDone = nullptr;
    scene.run("刷新");
}

void ALBaseEntry::onNotifyDevelopment(const ScriptCall& call)
{
    if (call.name == "点击")
        onTapped();
    else if (call.name == "绑定倒计时")
        showCountdown(
            call.node, this, [this, label = call.node] { return showTimeLeft(label); }, "");
}

void ALBaseEntry::setZappetVars()
{
    scene.set("P-打开过", yesOrNo(runtime->userData->isClicked()));
    scene.set("P-活动未开启", yesOrNo(!runtime->isRoundRunning()));
    // The rank is left as it was when no round is running.
    if (runtime->isRoundRunning())
        scene.set("P-排名", rank());
}

void ALBaseEntry::doBeforeExit()
{
    if (runtime->delegate)
        runtime->delegate->onReleaseEntryRes();
}

void ALBaseEntry::onTapped()
{
    // Taps are ignored while a page of the activity is open.
    if (ActivityPage::isAnyOpenOn(runtime->delegate->getActivityScene()))
        return;
    runtime->userData->clicked(true);
    // After the end of the cycle a tap only makes a sound. Without a running round the startup
    // page comes, provided there is a guide page; every other case goes to the main page.
    if (runtime->userData->getTSCycleEnded() > runtime->userData->getTSCycleStarted())
        playSound("Common_click");
    else if (!runtime->isRoundRunning() && !runtime->conf->getGuidePageResName().empty())
        runtime->showStartupPage({});
    else
        runtime->showDetailPage({});
    // The tap has been recorded above, so the icon now shows itself as opened.
    refresh();
}

// Gives the seconds to count down, or -1 after writing a word on the label itself.
int ALBaseEntry::showTimeLeft(Node* label)
{
    const ALBaseUserData& saved = *runtime->userData;
    int seconds = 0;
    if (runtime->isRoundRunning()) {
        seconds = secondsLeftToPlay();
    } else if (saved.getTSCycleEnded() < saved.getTSCycleStarted()) {
        // The activation may be left over from an earlier cycle: with a cycle started at 1000 and
        // an activation at 700, the player has not begun this one and the label says START.
        if (saved.getTSActivated() < saved.getTSCycleStarted()) {
            runtime->delegate->onTimeLabelShowStart();
            showWord(label, "START");
            return -1;
        }
        seconds = runtime->isInRoundCooldown() ? runtime->secondsLeftInCooldown() : runtime->secondsLeftInCycle();
    }
    if (seconds > 0)
        return seconds;
    showWord(label, "Finished");
    return -1;
}

// Without bots there is nobody to compare with, and the player is first.
int ALBaseEntry::rank() const { return runtime->userData->getTSBotsCreated() == 0 ? 1 : rankOfPlayer(*runtime); }

void ALBaseEntry::tickCollecting()
{
    if (--collecting.ticksToLaunch > 0)
        return;
    // The gap is used before it shrinks. Whole-number division makes the gaps 10, 9, 8, 7, 6 and
    // then 5 ticks, where they stay.
    collecting.ticksToLaunch = collecting.launchInterval;
    collecting.launchInterval = std::max(5, collecting.launchInterval * 95 / 100);
    // Launched before the count goes down, because the count also sets the drawing order: of eight
    // tokens the first lies 8 above the icon and the last 1.
    launchToken();
    if (--collecting.toLaunch <= 0)
        layer->unschedule(tokenKey);
}

// A token appears on the side of the icon that faces the middle of the screen, and hops into it.
void ALBaseEntry::launchToken()
{
    const float side = runtime->entryOnLeft ? 1 : -1;
    const Vec2 icon = layer->getPosition(), hop { 0, 100 };
    const Vec2 start = icon + Vec2 { side * static_cast<float>(randomInt(120, 160)), static_cast<float>(25 - randomInt(0, 50)) };
    QCoreLayer* token = addFlyingScene(runtime->conf->getTokenAnimResName(), *layer, start, collecting.toLaunch);
    // A token that cannot be shown counts as arrived, or the collection would never finish.
    if (!token)
        return onTokenArrived();
    token->playAnim("in");
    playSound("Act_custombonus_showup");

    // Without doubling each token waits 0.2 seconds. With it the first waits 0.4, leaving time for
    // the doubling effect, and the later ones 0.1.
    float wait = collecting.isDoublePending ? 0.2F : 0.1F;
    if (collecting.showsDouble && std::exchange(collecting.isDoublePending, false)) {
        wait = 0.4F;
        runAfter(layer, 0.1F, doubleKey, vestra::guard(this, [=, this] { showDoubleEffect(start + Vec2 { side * 50, 0 }); }));
    }
    const auto setOff = [token] { token->isValidAnim("collect") ? token->playAnim("collect") : void(); };
    // This runs as an action of the holder, so a token removed on the way neither sounds nor
    // counts.
    const auto arrive = [token, count = vestra::guard(this, [this] { onTokenArrived(); })] {
        playSound("Act_custombonus_collect");
        playAndRemoveHolder(token, "out");
        count();
    };
    token->getParent()->runAction(
        vestra::Sequence::create(vestra::DelayTime::create(wait + token->getAnimTime("in")), vestra::CallFunc::create(setOff),
            vestra::DelayTime::create(0.03F), flightTo(icon, start + hop, icon + hop, 0.2F), vestra::CallFunc::create(arrive)));
}

void ALBaseEntry::showDoubleEffect(Vec2 place)
{
    QCoreLayer* effect = addFlyingScene("common_双倍奖励动画", *layer, place, 100);
    if (!effect)
        return;
    // The real count is shown, whatever the limit on tokens: 25 gives +25 and +50 although ten
    // fly.
    kivutils::setKivLabelOrLabelString(effect->getByName("原始数字"), "+" + std::to_string(collecting.count));
    kivutils::setKivLabelOrLabelString(effect->getByName("新的数字"), "+" + std::to_string(2 * collecting.count));
    playAndRemoveHolder(effect, runtime->entryOnLeft ? "动画_左" : "动画_右");
}

void ALBaseEntry::onTokenArrived()
{
    scene.run("收集");
    // Tested for exactly zero, so the end is scheduled by the last arrival alone.
    if (--collecting.toArrive == 0)
        runAfter(layer, 0.1F, arrivedKey, vestra::guard(this, [this] { finishCollecting(); }));
}

void ALBaseEntry::finishCollecting()
{
    // The variables are set again so that the closing timeline shows the state after the
    // collection. The callback is taken out before it runs, which lets it start a new collection
    // without losing that one's callback.
    setZappetVars();
    scene.run("收集完成");
    callIfSet(std::exchange(collectDone, nullptr));
}

}
