/*
 * Runs one reward screen at a time and turns its messages into calls to the host.
 * showRewardCollectAni picks a scene, has a loader build it, and keeps both the loader and the
 * layer; messages then come back through CollectRewardEndCallBack, which leads to
 * tellCoinsCollected or finish. screenNumber ties the message and exit handlers to the screen they
 * were made for, so late ones from an older screen do nothing. Host callbacks are taken out of
 * their members before they are called, since the host may ask for the next screen from inside
 * one.
 */
#include "src/zaroz/reward/kiv_comp_system.h"

#include "platform/base/singleton.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/zaroz/reward/prop_info_loader.h"

#include <limits>
#include <utility>

using kivcomps::CollectMess;
using kivcomps::CollectTaskSet_st;
using kivcomps::ETreasureBoxType;
using kivcomps::PropRewardData;

namespace {

// The same key serves to schedule and to cancel the delayed removal, so there is at most one to
// cancel.
constexpr const char* removalKey = "CollectRewardEndCallBack:kivcomps::CollectMess::AllCollectRewardEnd";
constexpr float removalDelay = 3;
constexpr const char* withoutVideo = "_去除广告按钮";

struct Screen {
    const char* scene;
    bool alsoWithoutVideo;
    int pageType; // 0: the page stays as it was
    ETreasureBoxType box;
};
constexpr Screen afterLevel { "rc_发放奖励_界面_发放收集_结算宝箱", true, 1, ETreasureBoxType::BoxLevel1 };
constexpr Screen stars { "rc_发放奖励_界面_发放收集_星星宝箱", true, 2, ETreasureBoxType::BoxLevel3 };
constexpr Screen dailyTasks { "rc_发放奖励_界面_发放收集_每日任务宝箱", false, 3, ETreasureBoxType::BoxLevel2 };
constexpr Screen other { "rc_发放奖励_界面_发放收集_结算宝箱", true, 0, ETreasureBoxType::NoBox };

vestra::Scheduler& scheduler() { return *vestra::Director::getInstance()->getScheduler(); }

// An empty std::function would throw when called, so it is skipped. The callback arrives as a
// temporary that lives until the call is over, even though its member is already empty.
template <typename... Arguments> void call(const std::function<void(Arguments...)>& callback, Arguments... arguments)
{
    if (callback)
        callback(arguments...);
}

}

KivCompSystem* KivCompSystem::getInstance()
{
    return os::singleton<KivCompSystem>([] { return new KivCompSystem; });
}

bool KivCompSystem::setUp(const KivCompSystemParam& param)
{
    delegate = param.delegate;
    return kivcomps::PropInfoLoader::getInstance()->loadData("MarBo道具信息.yaml");
}

// --- What there is to show --------------------------------------------------------------------------------------------

KivCompSystem::Item KivCompSystem::genCoinsReward(
    int count, const std::string& iconName, const std::string& plistName, const vestra::Vec2& endPos)
{
    // Coins take batch 1, order 1, and props take batch 2 from order 2 on: coins and two props get
    // the orders 1, 2 and 3. End points lose their fraction, so 99.7 becomes 99.
    return { { "金币", count, false, plistName, iconName, 1 }, 1, 1, static_cast<int>(endPos.x), static_cast<int>(endPos.y) };
}

KivCompSystem::Item KivCompSystem::genPropsReward(
    int count, bool isLimited, const std::string& iconName, const std::string& plistName, const vestra::Vec2& endPos)
{
    // Every prop made uses up an order until showRewardCollectAni starts again at 2, so make the
    // items of one screen together, just before showing them.
    return { { "道具", count, isLimited, plistName, iconName, 0 }, 2, nextPropOrder++, static_cast<int>(endPos.x),
        static_cast<int>(endPos.y) };
}

std::string KivCompSystem::chooseScene(int kind, CollectTaskSet_st& set)
{
    // Any other kind gets the scene used after a level, but without a box.
    const Screen& screen = kind == 1 ? afterLevel : kind == 2 ? stars : kind == 3 ? dailyTasks : other;
    set.boxType = screen.box;
    if (delegate && screen.pageType != 0)
        videoAdPageName = delegate->getVideoAdPageNameByType(screen.pageType);
    // For a paying player, kind 1 gives "rc_发放奖励_界面_发放收集_结算宝箱_去除广告按钮.quendo" unless the double
    // claim is enabled; kind 3 keeps its video button for everyone.
    const bool hidesVideo = screen.alsoWithoutVideo && !isStarTreasureDoubleClaimEnabled() && delegate && delegate->hasPaid();
    return std::string(screen.scene) + (hidesVideo ? withoutVideo : "") + ".quendo";
}

void KivCompSystem::showRewardCollectAni(vestra::Node* parent, int kind, const std::vector<Item>& items,
    std::function<void(int)> claimed, std::function<void()> coinsCollected, std::function<void()> allCollected)
{
    nextPropOrder = 2; // also after a request that comes to nothing, or the next screen has no place for its props
    if (isShowing)
        return;
    // Set before the old end callback runs, so that a request made from inside it is dropped
    // instead of starting a second screen in the middle of this one.
    isShowing = true;
    // Raised before the old layer goes: its exit handler still carries the old number and so
    // cannot finish the new screen.
    const int number = ++screenNumber;
    call(std::exchange(allCollectedCallback, nullptr)); // the props of the last screen are still on their way
    removeScreen();

    claimCallback = std::move(claimed);
    coinsCollectedCallback = std::move(coinsCollected);
    allCollectedCallback = std::move(allCollected);
    CollectTaskSet_st set;
    set.callback = [this, number](CollectMess mess, const PropRewardData& data) {
        if (number == screenNumber)
            CollectRewardEndCallBack(mess, data);
    };
    // This also writes the box type into the set, so it has to come before the loader is created
    // from it.
    const std::string scene = chooseScene(kind, set);
    loader = kivcomps::CollectLoader::CreateCollectLoader(items, set);
    kivutils::RUZappetLayer* layer = loader ? loader->LoadLayer(scene) : nullptr;
    if (!parent)
        parent = vestra::Director::getInstance()->getRunningScene();
    // With no layer kept yet, finish still makes the coin and end callbacks and clears isShowing,
    // but starts no removal timer.
    if (!layer || !parent)
        return finish();

    layerNode = layer;
    layer->registerOnExit(lifetime.guard([this, number] { // its scripts stand still from now on
        if (number == screenNumber)
            finish();
    }));
    parent->addChild(layer, std::numeric_limits<int>::max() - 1);
    // Should the animation report while it is being started, the host may ask for another screen,
    // and that empties the member; this copy keeps the loader alive until the call returns.
    const auto running = loader;
    running->RunAnimation();
    if (delegate && scene.find(withoutVideo) == std::string::npos)
        delegate->trackRewardedAdOpportunity();
}

// --- What becomes of it -----------------------------------------------------------------------------------------------

void KivCompSystem::claim(int multiplier) { call(std::exchange(claimCallback, nullptr), multiplier); }

void KivCompSystem::CollectRewardEndCallBack(CollectMess mess, const PropRewardData&)
{
    // Arrivals of single props and coins need no answer here; only the two collective messages do.
    if (mess == CollectMess::CoinCollectRewardEnd)
        tellCoinsCollected();
    else if (mess == CollectMess::AllCollectRewardEnd)
        finish();
}

void KivCompSystem::tellCoinsCollected()
{
    const int number = screenNumber;
    // isShowing is still true during this call, so a request made inside it is dropped. A second
    // pass, from finish, finds the callback empty and only clears the flag.
    call(std::exchange(coinsCollectedCallback, nullptr));
    if (number == screenNumber) // else the next one is up already
        isShowing = false;
}

void KivCompSystem::finish()
{
    // The end callback may start the next screen. If screen 4 does so, screenNumber is 5
    // afterwards and layerNode belongs to screen 5, which must be neither hidden nor timed for
    // removal.
    const int number = screenNumber;
    claimCallback = nullptr;
    const auto allCollected = std::exchange(allCollectedCallback, nullptr);
    // Coins are reported before the end even if their own message never came, and by then
    // isShowing is false, so the end callback can ask for a new screen.
    tellCoinsCollected();
    call(allCollected);
    if (number != screenNumber || !layerNode) // the host shows the next one already
        return;
    layerNode->setVisible(false);
    scheduler().schedule([this](float) { removeScreen(); }, this, 0, 0, removalDelay, false, removalKey);
}

void KivCompSystem::removeScreen()
{
    // Without this, the timer of a finished screen would take away one that was opened within its
    // three seconds.
    scheduler().unschedule(removalKey, this);
    // The members are emptied before the node is removed. If the removal sets off the exit
    // handler, finish then finds no layer and starts no new timer. The loader stays alive in its
    // local until the node is out.
    const auto node = std::exchange(layerNode, nullptr);
    const auto kept = std::exchange(loader, nullptr);
    if (node)
        node->removeFromParent();
}
