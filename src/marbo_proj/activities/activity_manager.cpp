/*
 * Makes an adapter for each activity that can run and passes the events of the game on to them.
 * setUp() fills the context the adapters are made with, setNodes() then gives them their places on
 * the screen, and until both have run no activity is checked. The task lists for launch and game
 * over are put together from the same adapters in a fixed order, and an activity without an
 * adapter drops out of them. The holiday and the doubled time are worked out here, from the
 * configuration and the shared data.
 */
#include "src/marbo_proj/activities/activity_manager.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/widget/control_button.h"
#include "platform/store/batch.h"
#include "src/debug/lib_debug.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"

#include <algorithm>

using actlib::ActivityUtils;

namespace z5 {

namespace {

constexpr int goldSheetsOfClover = 1; // A z5GameCollectType.
constexpr int largestDebugMultiplier = 100;

// "12-18" gives 1218, so that dates compare as numbers.
int dateNumberOf(const std::string& monthAndDay)
{
    const std::vector<std::string> parts = kivcore::split(monthAndDay, "-");
    return kivcore::leadingInt(parts.front()) * 100 + kivcore::leadingInt(parts.back());
}

}

ActivityManager* ActivityManager::getInstance() { return os::singleton<ActivityManager>(); }

// --- The start --------------------------------------------------------------------------------------------------------

ActivityData* ActivityManager::getDataInterface(ActivityManagerDelegate* keeper)
{
    context.data.keepWith(keeper);
    return &context.data;
}

void ActivityManager::setUp(const ActivityManagerParams& params, bool areActivitiesOn)
{
    // The context is filled before the loop below, because the adapters are made with it.
    context.host = params.delegate;
    context.areActivitiesOn = areActivitiesOn;
    context.actConf.emplace("actConf.json");
    context.appConf.emplace("appConf.json");
    if (!context.actConf->isValid()) {
        kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] actConf.json is missing or damaged; activities are off");
        context.areActivitiesOn = false;
    }
    // A repeated setUp() starts from an empty list instead of adding to the old one.
    adapters.clear();
    for (const ActivityRow& row : params.rows) {
        // With the activities off, by the parameter or by a damaged actConf.json, the offer
        // against ads still gets its adapter.
        if (!context.areActivitiesOn && row.type != ActivityType::simpleNoAds)
            continue;
        // An adapter whose setUp() fails is not kept. adapterOf() then finds nothing for its type,
        // as if the activity did not exist.
        if (const auto adapter = row.makeAdapter(row, context); adapter->setUp())
            adapters.push_back(adapter);
    }
}

void ActivityManager::setNodes(const ActivityManagerNodes& nodes)
{
    context.nodes = nodes;
    // The columns are set before the adapters get their turn, since their entries are placed
    // through the context.
    context.entries.setAnchors(nodes.leftColumn, nodes.rightColumn);
    for (const auto& adapter : adapters)
        adapter->setNodes();
    // Set last: until then checkUpdateActivitys() returns at once.
    hasNodes = true;
}

// --- The course of the game -------------------------------------------------------------------------------------------

void ActivityManager::checkUpdateActivitys()
{
    if (!hasNodes || !context.areActivitiesOn)
        return;
    for (const auto& adapter : adapters) {
        // A busy adapter is passed over and gets its turn at a later check.
        if (!adapter->isBusy())
            adapter->check();
    }
}

void ActivityManager::onEnterMainScene()
{
    for (const auto& adapter : adapters)
        adapter->loadPagesAfter(0); // After a level. At the start no entry is placed yet.
    checkUpdateActivitys();
    // The handle is weak and emptied on leaving the scene, so coming back makes a new button, but
    // never a second one beside the first.
    if (debugButton || !context.nodes.testPage)
        return;
    // Goes from 1 to 10 to 100 and then back to 1.
    const auto raise = [this] { debugMultiplier = debugMultiplier < largestDebugMultiplier ? debugMultiplier * 10 : 1; };
    const auto title = [this](vestra::ControlButton*) { return "奖励物倍率:" + std::to_string(debugMultiplier); };
    debugButton = zaroz::LibDebug::getInstance()->addClickButton(
        "活动", context.nodes.testPage.get(), { 50, 75 }, { 0.5F, 0.5F }, raise, title);
}

void ActivityManager::onExitMainScene()
{
    // Emptying the handle first lets the next onEnterMainScene() make a new button. If the node is
    // already gone, there is nothing to remove.
    if (vestra::Node* button = std::exchange(debugButton, nullptr).get())
        button->removeFromParent();
}

void ActivityManager::onEnterMainTab()
{
    for (const auto& adapter : adapters)
        adapter->onEnterMainTab();
}

void ActivityManager::onExitMainTab()
{
    for (const auto& adapter : adapters)
        adapter->onExitMainTab();
}

void ActivityManager::onLevelFinished(ActivitySettleParam result)
{
    // The activities are brought up to date before the result is settled with them.
    checkUpdateActivitys();
    // `result` is a copy, so the caller's multiplier stays as it was.
    result.multiplier *= debugMultiplier;
    for (const auto& adapter : adapters)
        adapter->settle(result);
}

bool ActivityManager::checkReward(ActivitySettleParam result)
{
    // The same factor as in onLevelFinished(), so that the answer fits what will be settled.
    result.multiplier *= debugMultiplier;
    return std::ranges::any_of(adapters, [&](const auto& adapter) { return adapter->hasRewardUnlock(result); });
}

Tasks ActivityManager::getGameLaunchTaskList(bool withNoAdsOffer)
{
    using enum ActivityType;
    checkUpdateActivitys();
    // Debts are paid before the list is made, and without a window.
    payOwedRewards();
    Tasks tasks;
    // The order here is the order of the tasks. `none` fills the offer's place when it is not
    // wanted, and types without an adapter are skipped.
    addTasks(tasks, Steps::both,
        { starChest, cloverTreasure, lavaTreasure, hiddenTemple, magicCauldron, ruziFortune, starsRush, shoppingCartRush, socks,
            tilePass, roulette, withNoAdsOffer ? simpleNoAds : none, endlessEnergy, islandTreasure });
    return tasks;
}

Tasks ActivityManager::getGameEnterForegroundTaskList()
{
    // Coming back to the foreground brings the activities up to date but adds no tasks.
    checkUpdateActivitys();
    return {};
}

Tasks ActivityManager::getGameOverTaskList(const GameOverInsertTask& inserted)
{
    using enum ActivityType;
    Tasks tasks;
    // Each of these three shows its window directly after its own collecting. The activities below
    // first all collect, and their windows come later.
    for (const ActivityType type : { starChest, cloverTreasure, lavaTreasure }) {
        addTasks(tasks, Steps::collect, { type });
        addTasks(tasks, Steps::popup, { type });
    }
    addTasks(tasks, Steps::collect,
        { hiddenTemple, magicCauldron, ruziFortune, piggyBank, starsRush, shoppingCartRush, socks, tilePass });
    // The caller's task stands between the last collecting and the remaining windows.
    if (inserted)
        tasks.push_back(*inserted);
    // The last four types here have a window but no collecting; piggyBank above has collecting but
    // no window.
    addTasks(tasks, Steps::popup,
        { hiddenTemple, magicCauldron, ruziFortune, starsRush, shoppingCartRush, socks, tilePass, simpleNoAds, roulette,
            endlessEnergy, islandTreasure });
    return tasks;
}

void ActivityManager::addTasks(Tasks& tasks, Steps steps, std::initializer_list<ActivityType> types) const
{
    // The suffix tells the tasks of one activity apart, since at game over it can have both a
    // collecting task and a window task.
    const char* suffix = steps == Steps::both ? "_游戏启动弹窗任务"
        : steps == Steps::collect             ? "_游戏结束收集任务"
                                              : "_游戏结束弹窗任务";
    for (const ActivityType type : types) {
        if (ActBaseDelegateImpl* adapter = adapterOf(type))
            tasks.push_back(adapter->makeTask(suffix, steps));
    }
}

void ActivityManager::payOwedRewards()
{
    // Checked before takeAll(), so that without a host the debts are not taken with nobody to pay
    // them out.
    if (!context.host)
        return;
    // Lives to the end of the function, so that taking the debts and giving the rewards fall into
    // the same batch.
    const kv::Batch together;
    for (const auto& [kind, count] : actlib::owed::takeAll())
        context.host->giveRewardSilently(kind, count, ActivityType::none, false);
}

// --- Single activities ------------------------------------------------------------------------------------------------

ActBaseDelegateImpl* ActivityManager::adapterOf(ActivityType type) const
{
    // The pointer belongs to the list. It must not be kept across a setUp(), which clears that
    // list.
    const auto found = std::ranges::find(adapters, type, [](const auto& adapter) { return adapter->row.type; });
    return found != adapters.end() ? found->get() : nullptr;
}

bool ActivityManager::ask(ActivityType type, bool (ActBaseDelegateImpl::*question)()) const
{
    ActBaseDelegateImpl* adapter = adapterOf(type);
    // For an activity without an adapter the answer is no.
    return adapter && (adapter->*question)();
}

std::set<int> ActivityManager::getActivityResources() const
{
    // Being active is not enough: the sheets count only once the player takes part.
    if (ask(ActivityType::cloverTreasure, &ActBaseDelegateImpl::isActive)
        && ask(ActivityType::cloverTreasure, &ActBaseDelegateImpl::participated))
        return { goldSheetsOfClover };
    return {};
}

void ActivityManager::showActivityAtPlayGameBanner(vestra::Node* parent)
{
    for (const auto& adapter : adapters) {
        // The first active adapter that shows a banner ends the search, so there is at most one
        // from each call.
        if (adapter->isActive() && adapter->showBanner(parent))
            return;
    }
}

void ActivityManager::clearActivityBanner()
{
    // Which adapter showed the banner is not remembered, so all of them are told to clear.
    for (const auto& adapter : adapters)
        adapter->clearBanner();
}

void ActivityManager::showNoADsPurchasePage(vestra::Node* parent, Done closed)
{
    if (ActBaseDelegateImpl* offer = adapterOf(ActivityType::simpleNoAds))
        offer->showPurchasePage(parent, vestra::Once<void()>(std::move(closed)));
    else
        callIfSet(closed);
}

void ActivityManager::sendActivityCoin(ActivityType type, int count)
{
    if (ActBaseDelegateImpl* adapter = adapterOf(type))
        adapter->addActivityCoin(count);
}

// --- Holidays and doubling --------------------------------------------------------------------------------------------

HolidayType ActivityManager::getHolidayType() const
{
    // The configuration exists only after setUp(); a question before that gets no holiday.
    if (!context.actConf)
        return HolidayType::none;
    const std::tm now = os::clock::localTime(ActivityUtils::getUTC());
    // tm_mon counts from 0, so 5 December is (11 + 1) * 100 + 5 = 1205.
    const int today = (now.tm_mon + 1) * 100 + now.tm_mday;
    for (const HolidayType holiday : { HolidayType::halloween, HolidayType::thanksgiving, HolidayType::christmas }) {
        const auto dates = kivcore::split(context.actConf->getConf("holidays", std::to_string(static_cast<int>(holiday))), ",");
        // Both ends belong to the holiday: with "12-18,12-31" it begins on 18 December, as 1218 <=
        // 1218 <= 1231. The year is not compared, so the first date must not be later in the year
        // than the last.
        if (dateNumberOf(dates.front()) <= today && today <= dateNumberOf(dates.back()))
            return holiday;
    }
    return HolidayType::none;
}

void ActivityManager::addDoubleCollectedTime(int seconds)
{
    // Time that is still running is prolonged, and time that has run out starts from now. With 60
    // seconds added at 900, an end of 1000 becomes 1060 and an end of 500 becomes 960.
    context.data.doubleEnd = std::max(context.data.doubleEnd, ActivityUtils::getUTC()) + seconds;
    context.data.save();
}

DoubleCollectInfo ActivityManager::getDoubleCollectedInfo() const
{
    // An end in the past gives 0 and not a negative number, and the upper limit keeps the cast to
    // int in range.
    const auto left = static_cast<int>(
        std::clamp<int64_t>(context.data.doubleEnd - ActivityUtils::getUTC(), 0, std::numeric_limits<int>::max()));
    return { .isActive = left > 0, .multiple = 2, .secondsLeft = left, .timeText = ActivityUtils::formatTimeAsString(left) };
}

bool ActivityManager::addAEntryRetained(int id, bool leftColumn, int order, const std::string& name)
{
    return context.entries.place(id, leftColumn, order, name);
}

}
