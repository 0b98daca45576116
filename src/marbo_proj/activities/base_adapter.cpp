/*
 * Runs an activity's collect and popup steps as tasks, keeps its entry on the home page, and
 * answers its common questions about settings, days, rewards, purchases and pictures. A task from
 * makeTask() enters runSteps(), which calls itself again once a step has answered; isTaskWaiting
 * marks the time between. An entry goes through addEntry() into the slot, which placeSlot() puts
 * into a column or onto the gold sheets' bar. The flag isSlotPlaced is what the default isActive()
 * and the preloading go by.
 */
#include "src/marbo_proj/activities/base_adapter.h"

#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "src/activity_lib/pages/effects.h"
#include "src/guild/profile/personal_system.h"
#include "src/kiv_core/text.h"
#include "src/zaroz/tools/lib_texture.h"

#include <numeric>

using actlib::ActivityUtils;
using actlib::CallBackType;
using vestra::Node;

namespace z5 {

namespace {

constexpr float preloadDelay = 1; // Keeps the preloading from slowing down the start of the game.

}

ActBaseDelegateImpl::ActBaseDelegateImpl(const ActivityRow& row, ActivityContext& context) : row(row), context(context) { }

// --- Tasks ------------------------------------------------------------------------------------------------------------

void ActBaseDelegateImpl::setNodes()
{
    // The node is kept by this object and moves from one home page to the next. Without a parent
    // it stays off stage, but onNodesSet() is called all the same.
    pages->removeFromParentAndCleanup(false);
    if (Node* parent = context.nodes.activityScenes.get()) {
        pages->setContentSize(parent->getContentSize());
        parent->addChild(pages, 0, row.name);
    }
    onNodesSet();
}

Task ActBaseDelegateImpl::makeTask(const std::string& nameSuffix, Steps steps)
{
    // Steps::collect becomes (true, false), Steps::popup (false, true) and Steps::both (true,
    // true).
    return Task::create(taskName() + nameSuffix,
        vestra::guard(this, [this, steps](TaskPtr* task) { runSteps(*task, steps != Steps::popup, steps != Steps::collect); }));
}

// If a step calls back late, the next step begins only in the following frame: the page of the first may still ask for a level
// right after its callback. It also waits for the packs of cards that the page has given, or its own page would open over them.
void ActBaseDelegateImpl::runSteps(TaskPtr task, bool withCollect, bool withPopup)
{
    // This is also the regular end: after the last step runSteps() is called with both flags
    // false. If the collect has left a page open, isBusy() ends the task here and the popup is
    // skipped.
    if ((!withCollect && !withPopup) || !context.areActivitiesOn || isBusy() || !host().isInMainTabScene())
        return task.finishCurrentTask("");

    const auto goOn = vestra::guard(this, [this, task, popupFollows = withCollect && withPopup](CallBackType outcome) {
        // Cleared first, or isBusy() would make the next runSteps() finish the task without its
        // popup.
        isTaskWaiting = false;
        if (outcome == CallBackType::entered || wasLevelAskedFor)
            task.finishCurrentTaskAndStopTaskTree("");
        else
            runSteps(task, false, popupFollows);
    });
    const auto goOnAfterPacks = vestra::guard(
        this, [this, goOn](CallBackType outcome) { host().afterOpenCardPacks([goOn, outcome] { goOn(outcome); }); });
    // Tells an answer given while the step is still being called from one given after it has
    // returned. The early one is stored and handled at the end of this method, the late one goes
    // through the engine thread and the card packs. It is shared, because a late answer comes when
    // this call is long over.
    struct Answer {
        bool isLate = false;
        std::optional<CallBackType> early;
    };
    const auto answer = std::make_shared<Answer>();
    const vestra::Once<void(CallBackType)> done = [answer, goOnAfterPacks](CallBackType outcome) {
        if (answer->isLate)
            vestra::runOnEngineThread([goOnAfterPacks, outcome] { goOnAfterPacks(outcome); });
        else
            answer->early = outcome;
    };

    isTaskWaiting = true;
    // Reset before the step starts, since the step itself may call playMetaGame() and that request
    // must survive until goOn reads it.
    wasLevelAskedFor = false;
    if (withCollect)
        collect([done] { done(CallBackType::nothingEntered); });
    else
        popup(done);
    // From here on an answer counts as late. An early one goes on at once, in the same frame and
    // without waiting for card packs.
    answer->isLate = true;
    if (answer->early)
        goOn(*answer->early);
}

bool ActBaseDelegateImpl::hasOpenPage() { return actlib::ActivityPage::isAnyOpenOn(pages); }

void ActBaseDelegateImpl::playMetaGame()
{
    // Makes goOn stop the whole task tree, even if the step then answers nothingEntered.
    wasLevelAskedFor = true;
    host().playMetaGame();
}

// --- Settings and days ------------------------------------------------------------------------------------------------

int ActBaseDelegateImpl::numberSetting(const std::string& key) const { return kivcore::leadingInt(setting(key)); }

std::string ActBaseDelegateImpl::configFile() const
{
    return *row.fileWithCards && host().isCardActivityActive() ? row.fileWithCards : row.file;
}

std::optional<std::pair<int, int>> ActBaseDelegateImpl::days() const
{
    if (setting("days").empty())
        return {};
    const std::vector<std::string> range = kivcore::split(setting("days"), "-");
    // "2-5" gives 2 and 5. A single "3" gives 3 and 3, since front and back are then the same
    // part.
    return std::pair(kivcore::leadingInt(range.front()), kivcore::leadingInt(range.back()));
}

bool ActBaseDelegateImpl::isOnItsDays() const { return !days() || startOfDays(); }

std::optional<actlib::Stamp> ActBaseDelegateImpl::startOfDays() const
{
    const actlib::Stamp now = ActivityUtils::getUTC();
    const int today = actlib::calendar::weekday(now);
    const auto range = days();
    // Both ends belong to the range. The first day must not be greater than the last: "6-2"
    // matches no day.
    if (!range || today < range->first || today > range->second)
        return {};
    // For "2-5" on weekday 4 the shift is 2 - 4 = -2 days, which leads back to the midnight that
    // began day 2.
    return actlib::calendar::midnight(now, range->first - today);
}

int ActBaseDelegateImpl::secondsLeftOfDays() const
{
    const std::optional<actlib::Stamp> start = startOfDays();
    if (!start)
        return -1;
    // For "2-5" the end lies 5 - 2 + 1 = 4 days after the start, so the last day counts in full.
    return static_cast<int>(actlib::calendar::midnight(*start, days()->second - days()->first + 1) - ActivityUtils::getUTC());
}

// --- The entry --------------------------------------------------------------------------------------------------------

bool ActBaseDelegateImpl::addEntry(Node* entry)
{
    if (!placeSlot())
        return false;
    slot->addChild(entry);
    return true;
}

void ActBaseDelegateImpl::entryRemoved(Node*)
{
    slot->removeAllChildren(); // Tokens that are still flying go too.
    removeSlot();
}

// Tells whether the slot stands. If it already does, nothing is moved, so addEntry() may call this
// freely.
bool ActBaseDelegateImpl::placeSlot()
{
    if (isSlotPlaced || !context.areActivitiesOn)
        return isSlotPlaced;
    isSlotPlaced = true; // An entry that comes on stage may ask for its own removal.
    if (!setting("side").empty()) {
        // The slot is retained once and keeps its id for later placings. Ids count from 1, so 0
        // means that it has none yet.
        slotId = slotId != 0 ? slotId : context.entries.retain(slot);
        if (!context.entries.place(slotId, isOnLeft(), numberSetting("order"), taskName() + "入口"))
            isSlotPlaced = false;
    } else if (Node* bar = context.nodes.goldSheetProgress.get(); bar && row.type == ActivityType::cloverTreasure) {
        slot->setPosition(bar->getContentSize().width / 2, bar->getContentSize().height / 2);
        bar->addChild(slot);
    } else {
        isSlotPlaced = false;
    }
    loadPagesAfter(preloadDelay);
    // The member is read again, because the entry may have been removed while it was being placed.
    return isSlotPlaced;
}

// These sheets take too long to decode for loading them only when the activity's page opens.
void ActBaseDelegateImpl::loadPagesAfter(float seconds)
{
    if (!isSlotPlaced || setting("preload").empty())
        return;
    actlib::runAfter(slot, seconds, "preload", vestra::guard(this, [this] {
        if (!host().isInMainTabScene())
            return; // A level has no use for them. They are loaded on the way home.
        for (const std::string& sheet : kivcore::split(setting("preload"), ","))
            _LibTexture.loadTexture(sheet, true, [](vestra::Texture2D*) {});
    }));
}

void ActBaseDelegateImpl::removeSlot()
{
    isSlotPlaced = false;
    // A slot that stood on the gold sheets' bar has the id 0, for which this does nothing. The
    // line below takes it off the bar.
    context.entries.remove(slotId, isOnLeft());
    slot->removeFromParentAndCleanup(false);
}

vestra::Size ActBaseDelegateImpl::getDesignResolutionSize() { return vestra::Director::getInstance()->getWindowSize(); }

// --- Rewards and purchases --------------------------------------------------------------------------------------------

void ActBaseDelegateImpl::giveReward2MetaGame(const std::string& kind, int count, int minutes)
{
    host().giveRewardToMetaGame(kind, count, row.type, minutes);
}

void ActBaseDelegateImpl::giveReward2Coin(const vestra::Vec2& from, int count, Done landed)
{
    host().giveRewardToCoin(from, count, row.type, std::move(landed));
}

void ActBaseDelegateImpl::giveRewardSilently(const std::string& kind, const std::string& count)
{
    if (!kind.empty())
        host().giveRewardSilently(kind, count, row.type, true);
}

void ActBaseDelegateImpl::giveWithFlyingCoins(const std::map<std::string, std::string>& rewards, vestra::Vec2 from, Done done)
{
    // All coins go into one flight, and done is handed to it: 50 and 30 coins fly as 80. Without
    // coins done is called at once.
    int coins = 0;
    for (const auto& [kind, count] : rewards) {
        if (actlib::isCoins(kind))
            coins += kivcore::leadingInt(count);
        else
            giveRewardSilently(kind, count);
    }
    if (coins > 0)
        giveReward2Coin(from, coins, std::move(done));
    else
        callIfSet(done);
}

void ActBaseDelegateImpl::userWantToBuy(const std::string& productId, const std::string&, int, int, Done bought, Done failed)
{
    buy(productId, [bought, failed](bool success) { callIfSet(success ? bought : failed); });
}

void ActBaseDelegateImpl::buy(const std::string& productId, Bought done)
{
    if (std::exchange(isBuying, true))
        return;
    purchase(productId, vestra::guard(this, [this, done](bool success) {
        // Cleared before the answer, so that done may start another purchase.
        isBuying = false;
        done(success);
    }));
}

void ActBaseDelegateImpl::purchaseLadderStep(const std::string& productId, Bought done)
{
    // Takes the digits after the last character that is not one: "step_12" gives 12. In an id of
    // digits only, npos + 1 wraps to 0 and the whole id is read.
    const int number = kivcore::leadingInt(productId.substr(productId.find_last_not_of("0123456789") + 1));
    host().onPurchaseEndlessTreasure(row.type, number, std::move(done));
}

// --- People -----------------------------------------------------------------------------------------------------------

std::string ActBaseDelegateImpl::getUserName()
{
    const std::string name = guild::PersonalSystem::getInstance()->getPlayerName();
    return !name.empty() ? name : context.appConf->getConf("player", "name");
}

int ActBaseDelegateImpl::getUserPictureSize() { return kivcore::leadingInt(context.appConf->getConf("avatars", "size")); }

void ActBaseDelegateImpl::fetchPictureIds(std::vector<int>& ids)
{
    // The ids are positions in avatars(), so three pictures give 0, 1 and 2, and getPictureName()
    // takes them back.
    ids.resize(avatars().size());
    std::iota(ids.begin(), ids.end(), 0);
}

std::string ActBaseDelegateImpl::getPictureName(int id)
{
    const std::vector<std::string> pictures = avatars();
    if (id >= 0 && id < std::ssize(pictures))
        return pictures[id];
    // Any id outside the list, such as the -1 from getUserPictureId(), stands for the player's own
    // picture, or the configured one if none was chosen.
    const int chosen = guild::PersonalSystem::getInstance()->getPlayerAvatar().avatarId;
    return chosen != guild::unchosenAvatar ? guild::PersonalConfig::convAvatarPng(chosen)
                                           : context.appConf->getConf("player", "picture");
}

std::vector<std::string> ActBaseDelegateImpl::avatars() const
{
    return kivcore::split(context.appConf->getConf("avatars", "pictures"), ",");
}

}
