/*
 * Runs one board through a GameController and answers its requests by way of the level's protocol,
 * notifier and host. Buttons of the board are translated to booster types and back through one
 * small table. A win or dead end is not passed on at once: it is stored as an outcome and reported
 * from a callback on the layer, and only while the game is not paused. After a dead end the
 * board's choice callback is kept until the player revives.
 */
#include "src/marbo_game/board/core_game.h"

#include "platform/base/random.h"
#include "platform/engine/scene/layer.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/common/game_notify.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/tullo/views/game_view.h"

#include <algorithm>

using tullo::ButtonClickEvent;

namespace z5 {
namespace {

constexpr int unitsInFullBottle = 4;
// Model ids from here on are bags and lower ones are bottles: 19999 is a bottle, 20000 a bag.
constexpr int firstBagModelId = 20000;
constexpr int goldSheetsForWin = 3;
constexpr size_t debugLogBytes = 200;

struct BoardBooster {
    ButtonClickEvent button;
    ItemType type;
};

// Read in both directions, so each button and each type may appear only once. The debug log names
// a booster by its place here, counted from 1.
constexpr BoardBooster boardBoosters[] = {
    { ButtonClickEvent::UNDO, ItemType::Hammer },
    { ButtonClickEvent::SWAP, ItemType::MagicBar },
    { ButtonClickEvent::ADD_BOTTLE, ItemType::Clock },
};

ItemType boosterOfButton(ButtonClickEvent button)
{
    const auto found = std::ranges::find(boardBoosters, button, &BoardBooster::button);
    // A button that is not in the table becomes None, which the callers pass on to the protocol as
    // it is.
    return found == std::end(boardBoosters) ? ItemType::None : found->type;
}

}

TulloCoreGame::TulloCoreGame(const z5GameAdapterParams& level, const LevelNodes& nodes)
    : protocol(*level.protocol)
    , notify(*level.notify)
    , host(*level.gameDelegate)
    , layer(vestra::Layer::create())
    , animationLayer(nodes.animationLayer)
    , controller(tullo::GameView::create)
{
    // The delegate is set before start() can run, since the board may call back as soon as it has
    // a level.
    controller.setGameDelegate(this);
    if (nodes.board)
        nodes.board->addChild(layer);
}

TulloCoreGame::~TulloCoreGame()
{
    layer->removeFromParent();
    // The pending report captures this object, and the layer is reference counted and may outlive
    // it. Without this line the callback could run on a destroyed game.
    layer->unscheduleAllCallbacks();
}

bool TulloCoreGame::start(int levelId, bool replay) { return controller.startGame(levelId, layer, replay, unitsInFullBottle); }

bool TulloCoreGame::useBoostInGame(z5GameAssetType booster, std::function<void(bool)> onResult, Done onDone)
{
    const auto found = std::ranges::find(boardBoosters, costType(booster), &BoardBooster::type);
    if (found != std::end(boardBoosters)) {
        appendDebugLog("useBoostInGame: " + std::to_string(found - std::begin(boardBoosters) + 1));
        return controller.useBoostInGame(found->button, std::move(onResult), std::move(onDone));
    }
    if (onResult)
        onResult(false);
    return false;
}

void TulloCoreGame::reviveFromFail(ReliveType type)
{
    // The callback is taken out before it is called, so it serves one revival only, and a new dead
    // end that comes up during the call can store its own.
    if (const auto choose = std::exchange(revive, nullptr))
        choose(type == ReliveType::addBottle ? ADD_BOTTLE : OPEN_AD_BOTTLE);
    appendDebugLog("CoreGame::reliveFromFail");
}

void TulloCoreGame::setPaused(bool paused)
{
    appendDebugLog(paused ? "pauseGame" : "resumeGame");
    isPaused = paused;
    // Resuming schedules an outcome that was held back. Scheduling on a pause does no harm,
    // because the callback checks isPaused again.
    scheduleReport();
}

void TulloCoreGame::appendDebugLog(const std::string& line)
{
    // The layer owns the label and this is only a weak pointer, so the label is made again if it
    // is gone.
    if (!debugLog) {
        debugLog = vestra::Label::create("", "", 40);
        debugLog->setPosition(540.8F, 1014);
        debugLog->setVisible(false);
        layer->addChild(debugLog.get(), 0, "debugLog");
    }
    const std::string text = debugLog->getString() + "\n" + line;
    // Keeps the last 200 bytes. With 190 bytes there and a line of 30, the text has 221 and the
    // first 21 are cut; a shorter text is kept whole.
    debugLog->setString(text.substr(text.size() - std::min(text.size(), debugLogBytes)));
}

// --- Wins and dead ends -----------------------------------------------------------------------------------------------

void TulloCoreGame::onGameSuccessed(const int&, const std::function<void()>&)
{
    // Captures the protocol itself instead of this object, because succeedGame() may end the game
    // while the function is still running.
    report([&protocol = protocol] {
        const vestra::Vec2 somewhere(static_cast<float>(os::randomInt(10, 909)), static_cast<float>(os::randomInt(300, 1499)));
        // The sheets are collected before the win is declared, so they are already in the bar when
        // the level ends.
        for (int sheet = 0; sheet < goldSheetsForWin; ++sheet)
            protocol.collect(StashElemType::goldSheet, 0, somewhere, 1);
        protocol.succeedGame();
    });
}

void TulloCoreGame::onGameFailed(const int&, int options, const std::function<void(int)>& choose)
{
    // The options are bit flags. If the extra bottle is on offer and the clock booster is in use,
    // the board gets its bottle without a fail window, and revive stays untouched.
    if (options & CAN_ADD_BOTTLE && protocol.isInUse(ItemType::Clock))
        return report([choose] { choose(ADD_BOTTLE); }); // instead of selling it
    revive = choose;
    report([&protocol = protocol, &notify = notify, options] {
        z5GameOverParams over = protocol.makeOverParams(z5GameOverType::noMove);
        over.reviveOptions = options;
        notify.onBeforeFailTasks(over);
    });
}

void TulloCoreGame::report(Done newOutcome)
{
    // Only one outcome is kept, so a newer one replaces one that is still waiting.
    outcome = std::move(newOutcome);
    scheduleReport();
}

// An outcome may be the end of this game, so it is never reported from inside a call of the board.
void TulloCoreGame::scheduleReport()
{
    const auto reportNow = [this](float) {
        // The outcome is emptied before it runs. Nothing of this object may be used after the
        // call, since the call may have destroyed it.
        if (outcome && !isPaused)
            std::exchange(outcome, nullptr)();
    };
    if (outcome)
        layer->scheduleOnce(reportNow, 0, "outcome");
}

// --- Stars, boosters and videos ---------------------------------------------------------------------------------------

// The board calls this when an undo takes stars back or a saved game restores them. It counts and saves its own stars, which
// the double stars have counted twice in the bar; the activities' bonus is left out here as there.
void TulloCoreGame::addStar(int count) { protocol.hardAddStarNum(count * protocol.getStarFactor()); }

// A negative count only asks the star bar to show its total; it is no step of a combo.
void TulloCoreGame::collectStar(const int& count, const vestra::Vec2& worldPos)
{
    // A count of 0 or more goes to the combo bar when combos are on. A count of -1, or combos
    // being off, leads to the star bar with the count unchanged.
    if (count >= 0 && KivABTest::getInstance()->isComboEnabled())
        protocol.collect(StashElemType::combo, 0, worldPos, 0);
    else
        protocol.collect(StashElemType::star, 0, worldPos, count);
}

// Undoes the multiplication in addStar(): 10 stars in the bar with a factor of 2 are 5 for the
// board.
int TulloCoreGame::getStarCount() { return protocol.getElemNums()[StashElemType::star] / protocol.getStarFactor(); }

void TulloCoreGame::setPropLocked(ButtonClickEvent button, bool locked)
{
    protocol.setPropLocked(boosterOfButton(button), locked);
}

void TulloCoreGame::setPropBtnEnable(ButtonClickEvent button, bool enabled)
{
    protocol.setPropBtnEnable(boosterOfButton(button), enabled);
}

vestra::Vec2 TulloCoreGame::getPropTipWorldPos(ButtonClickEvent button)
{
    return protocol.getPropTipWorldPos(boosterOfButton(button));
}

// A booster that was free is not owed to the player.
void TulloCoreGame::addPropCount(ButtonClickEvent button, int count)
{
    if (protocol.isInUse(boosterOfButton(button)))
        return;
    protocol.saveTogether([&] { protocol.addPropCount(boosterOfButton(button), count); });
}

void TulloCoreGame::showAddBottleWnd(Done confirmed)
{
    if (protocol.isInUse(ItemType::Clock))
        confirmed();
    else
        host.showAddBottleWnd(std::move(confirmed));
}

// The board asks this about its ad bottle, which may be free.
bool TulloCoreGame::isHaveVideoAD()
{
    return protocol.isInUse(ItemType::Clock) || host.isNoADs() || host.isHaveVideoAD(z5GameADType::gift);
}

void TulloCoreGame::onLevelUnreadable() { protocol.leaveUnreadableLevel(); }

void TulloCoreGame::tryShowVideoAD(int modelId, Done onReward, Done onFailed, Done onNoVideo)
{
    const z5GameEventItem item = modelId >= firstBagModelId ? z5GameEventItem::adBag : z5GameEventItem::adBottle;
    // A free bottle returns before the event is sent, so it shows up neither as an offer nor as a
    // video.
    if (item == z5GameEventItem::adBottle && protocol.isInUse(ItemType::Clock))
        return onReward();
    host.sendPropItemInfo(z5GameEventPlacement::inLevel, item, 1, protocol.getLevelID(), {});
    // Players without ads get the reward directly, but the event above has been sent for them too.
    if (host.isNoADs())
        onReward();
    else
        host.tryShowVideoAD(z5GameADType::gift, std::move(onReward), std::move(onFailed), std::move(onNoVideo));
}

void TulloCoreGame::rewardedAdOpportunity() { host.trackAdEvent("rewarded_ad_opportunity"); }

}
