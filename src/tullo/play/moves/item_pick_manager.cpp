/*
 * Decides what a tap on a bottle or spare slot does and applies a move to the model before its
 * animation starts. Both kinds of tap end in onItemClick, which opens an ad bottle, picks a
 * container up, puts it down or calls move. begin() pops and pushes the units, opens an action,
 * tells the listener of a finished bottle and records the transaction; its result goes to pour()
 * or fly(). The selection and the list of pours are shared by all of this and keep a busy
 * container from being picked or giving twice.
 */
#include "src/tullo/play/moves/item_pick_manager.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/game_input_manager.h"
#include "src/tullo/play/moves/transaction_manager.h"
#include "src/tullo/rules/stat_manager.h"

#include <algorithm>

namespace tullo {
namespace {

using kivcore::LogLevel;
using vestra::Vec2;

constexpr int pickWaterMode = 0; // the select mode in which the units are lifted instead of the bottle

// No two clay bottles may collect the same colour.
bool isTakenByOtherClay(const SortController& bottles, const BoardItemController* clay, ColorId color)
{
    return std::ranges::any_of(bottles.getBoardItemControllers(), [&](const BoardItemController* other) {
        // The top colour of a clay bottle that holds anything is its claim; empty ones and the
        // asking bottle itself are passed over.
        return other != clay && other->getModel()->getType() == BoardItemModelType::CLAY && !other->isEmpty()
            && other->getModel()->getTopItemColor() == color;
    });
}

}

ItemPickManager::ItemPickManager(const Parts& parts, IGameView* gameView)
    : bottles(parts.bottles)
    , transactions(parts.transactions)
    , actions(parts.actions)
    , listener(parts.listener)
    , life(parts.life)
    , gameView(gameView)
{
    // Comes last, because a tap needs the fields set above.
    listen(parts.spareSlots);
}

// onTouchBegan captures this without a guard, so the listener has to go with the manager.
ItemPickManager::~ItemPickManager()
{
    if (touches)
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(touches);
}

// --- Taps -----------------------------------------------------------------------------------------------------------

void ItemPickManager::listen(const SpareAreaController* spareSlots)
{
    if (spareSlots)
        spareSlots->getView()->setClickCallback(life.guard([this](ContainerController* slot) {
            // These clicks do not run through onTouch, so its canInput test does not cover them.
            if (!GameInputManager::getInstance().isInState(GameInputType::BOARD_ANIMATION))
                onItemClick(slot);
        }));
    if (vestra::Node* node = gameView->getItemsNode()) {
        touches = vestra::TouchListener::create();
        touches->setSwallowTouches(true);
        touches->onTouchBegan = [this](vestra::Touch* touch, vestra::Event*) { return onTouch(touch->getLocation()); };
        vestra::Director::getInstance()->getEventDispatcher()->addListener(touches, node);
    }
}

// The result says whether the touch is swallowed. Missing all bottles cancels the selection and
// lets the touch through; one hit is handled directly, and several are ranked by getClickPriority.
bool ItemPickManager::onTouch(Vec2 point)
{
    if (!GameInputManager::getInstance().canInput())
        return false;
    const auto hits = bottles.getView()->tryHit(point);
    if (hits.empty()) {
        cancelPick();
        return false;
    }
    if (hits.size() == 1) {
        onItemClick(hits.front());
        return true;
    }
    const auto best = std::ranges::max_element(hits, {}, [this](auto* container) { return getClickPriority(container); });
    if (getClickPriority(*best) == 0)
        return false;
    onItemClick(*best);
    return true;
}

// Settles which of several overlapping containers is meant. 0 is never chosen, and 2 beats the
// rest: a bottle that can take water from the lifted selection wins over a neighbour that cannot.
int ItemPickManager::getClickPriority(const ContainerController* container) const
{
    if (!container)
        return 0;
    const BoardItemController* bottle = asBottle(container);
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::AD_BOTTLE)
        return 1;
    if (!selection)
        return canPick(container);
    // Tapping the selection again is useful, as it puts it down, but a fitting target still goes
    // before it.
    if (container == selection)
        return 1;
    if (isSource(container))
        return 0;
    if (!bottle || !asBottle(selection.get()) || countToMove(selection, container) == 0)
        return 1;
    return lifts(selection) ? 2 : 1;
}

void ItemPickManager::onItemClick(ContainerController* clicked)
{
    if (!clicked || clicked == selection)
        return cancelPick();
    BoardItemController* bottle = asBottle(clicked);
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::AD_BOTTLE)
        return openAdBottle(bottle);

    if (selection) {
        // A container still pouring out is no target. The tap is dropped without losing the
        // selection.
        if (!isSource(clicked))
            move(selection, clicked);
    } else if (isSource(clicked) || isTarget(clicked)) {
        kivcore::log(LogLevel::Info, logTag, "[{}] onItemClick 当前正在运行的动画包含该控制器，不进行操作");
    } else if (canPick(clicked)) {
        pick(clicked);
    } else if (bottle && bottle->getView() && bottle->getModel()->getType() == BoardItemModelType::BOTTLE
        && GameConfigLoader::getInstance().ui().hasClickAnimation) {
        bottle->getView()->playClickAnimation(nullptr);
    }
}

void ItemPickManager::openAdBottle(BoardItemController* bottle)
{
    // The bottle is held by a RefPtr while the player decides or watches. Only if it is still an
    // ad bottle on return is it opened and recorded, so it is not opened twice.
    auto opened = life.guard([this, bottle = vestra::RefPtr<BoardItemController>(bottle)] {
        if (bottle->getModel()->getType() != BoardItemModelType::AD_BOTTLE)
            return; // a booster has opened the bottle during the video
        kivcore::log(LogLevel::Info, logTag, "[{}] [stat]: ad success - add board item");
        bottle->changeType(BoardItemModelType::BOTTLE);
        transactions.addTransaction(actions.createId(), bottle, ButtonClickEvent::NONE);
        StatManager::getInstance().onAction(-1, ButtonClickEvent::AD_ADD_BOARD_ITEM);
    });
    const auto& config = GameConfigLoader::getInstance();
    if (config.isCoinBottleEnabled() && config.hasPaid)
        return listener.showAddBottleWnd(opened);
    // One answer serves both failure callbacks; the bottle keeps its type and can be tapped again.
    auto failed = life.guard([this] {
        kivcore::log(LogLevel::Info, logTag, "[{}] [stat]: ad failed - board item remains as AD type");
        listener.onHelpEnded();
    });
    listener.tryShowVideoAD(bottle->getId(), opened, failed, failed);
}

// --- Selection ------------------------------------------------------------------------------------------------------

bool ItemPickManager::lifts(const ContainerController* container) const
{
    // False only for a bottle in the water mode. Callers rely on this when they use asBottle on
    // the result without a null test.
    return !asBottle(container) || GameConfigLoader::getInstance().selectMode != pickWaterMode;
}

bool ItemPickManager::canPick(const ContainerController* container) const
{
    return !isSource(container) && !isTarget(container) && container->isPickable();
}

void ItemPickManager::pick(ContainerController* container)
{
    if (lifts(container))
        container->setSelected(true);
    else
        pickWater(container);
    selection = container;
    if (selectChanged)
        selectChanged(container->getId(), ActionState::SELECTED);
}

void ItemPickManager::cancelPick()
{
    if (!selection)
        return;
    // Cleared first, so a callback that looks at the selection finds none, while the local
    // Container still holds the object.
    const Container container = std::exchange(selection, nullptr);
    if (selectChanged)
        selectChanged(container->getId(), ActionState::DESELECTED);
    if (lifts(container))
        return container->setSelected(false);
    if (pickedWater)
        pickedWater->removeFromParent();
    const Items run = container->pickItems();
    BoardItemController* bottle = asBottle(container.get());
    if (!run.empty() && bottle->getView()) {
        const int count = static_cast<int>(run.size());
        // The model never lost the picked units, so they are subtracted: 5 units with a run of 2
        // refill from 3 upwards.
        const int below = static_cast<int>(bottle->getModel()->getItems().size()) - count;
        bottle->getView()->playWaterInAnimation(0, run.back()->getColor(), below, count, {}, nullptr, nullptr);
    }
}

// --- Moves ----------------------------------------------------------------------------------------------------------

void ItemPickManager::move(ContainerController* from, ContainerController* to)
{
    const BoardItemController* target = asBottle(to);
    // The tap has no effect while the target is unlocking or shuffling; the selection is kept.
    if (!to->getContainerView() || (target && (target->getView()->isUnlocking() || target->getView()->isShuffling())))
        return;
    const bool bothBottles = target && asBottle(from);
    const bool bothSlots = !target && !asBottle(from);
    // Two slots never exchange water, so for them the count is 0 without asking.
    const int count = bothSlots ? 0 : countToMove(from, to);
    if (count <= 0) {
        // Tapping something that does not fit moves the selection there if a slot takes part, or
        // between bottles if isNotMatchUp allows it. Otherwise it is only cancelled.
        const Container next(to);
        cancelPick();
        if ((!bothBottles || GameConfigLoader::getInstance().isNotMatchUp()) && canPick(next))
            pick(next);
        return;
    }
    if (bothBottles && lifts(from))
        return pour(begin(from, to, count));
    // Both are read before begin(), which shortens the run in the model and clears the selection.
    const int runLength = static_cast<int>(from->pickItems().size());
    const bool wasPicked = pickedWater.get();
    if (asBottle(from) && !wasPicked)
        pickWater(from);
    fly(begin(from, to, count), wasPicked ? runLength : count);
}

// With a run of 3 and room for 1 the answer is 1, and the rest stays behind. An empty run or a
// colour claimed by another clay bottle gives 0.
int ItemPickManager::countToMove(const ContainerController* from, const ContainerController* to) const
{
    const Items run = from->pickItems();
    if (run.empty())
        return 0;
    const ColorId color = run.back()->getColor();
    const BoardItemController* bottle = asBottle(to);
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::CLAY && bottle->isEmpty()
        && isTakenByOtherClay(bottles, bottle, color))
        return 0;
    const int count = std::min(to->countCanBePushed(color), static_cast<int>(run.size()));
    tlo_assert(count >= 0, "count is error!");
    // The caller passes this count on to pop(), so it must not be negative.
    return std::max(count, 0);
}

// What a move changes at once: the model, its record, the selection.
ItemPickManager::Move ItemPickManager::begin(ContainerController* from, ContainerController* to, int count)
{
    const int before = static_cast<int>(to->getBaseModel()->getItems().size());
    // Filled in before the pop: afterwards the source's top may show another colour and the
    // target's size has grown.
    Move move { actions.createId(), from, to, count, from->getBaseModel()->getTopItemColor(), before };
    to->push(from->pop(count));
    const BoardItemController* bottle = asBottle(to);
    move.finishes = bottle && bottle->isFinished();
    actions.open(move.id, move.finishes);
    // The listener is asked only for a finished bottle, and after the action was opened.
    move.wins = move.finishes && listener.onBoardItemFinishing();

    // Lines up pours into the same target. With A already pouring, B becomes A's next; a third
    // source C finds A's place taken and becomes B's next.
    for (Pour& earlier : pours)
        if (earlier.to == to && earlier.from != from && !earlier.next && !earlier.poured)
            earlier.next = from;
    pours.push_back({ move.id, from, to, nullptr, false, nullptr });
    transactions.addTransaction(move.id, from, to, count, move.finishes);
    selection = nullptr;
    // Only a bottle reports that it received something; a slot does not.
    if (selectChanged && bottle)
        selectChanged(to->getId(), ActionState::RECEIVED);
    return move;
}

// --- Running actions ------------------------------------------------------------------------------------------------

bool ItemPickManager::isSource(const ContainerController* container) const
{
    return std::ranges::any_of(pours, [&](const Pour& pour) { return pour.from == container; });
}

bool ItemPickManager::isTarget(const ContainerController* container) const
{
    return std::ranges::any_of(pours, [&](const Pour& pour) { return pour.to == container; });
}

// Ends the show, not the moves: units stay where begin() put them in the model.
void ItemPickManager::stopAllActions(bool settle)
{
    // Put down before the bottles are stopped, so whatever this sets going on a bottle is stopped
    // as well.
    if (selection)
        selection->setSelected(false);
    for (const auto& bottle : bottles.getBoardItemControllers())
        if (bottle->getView())
            bottle->getView()->stopAllActionsAndBackToIdle(settle);
    if (pickedWater)
        pickedWater->removeFromParent();
    // Frees all containers for new taps and drops the callbacks of waiting pours.
    pours.clear();
    revealing.clear();
    // Moves opened as finishing a bottle are left to end by themselves.
    actions.forgetAllButFinishing();
    selection = nullptr;
}

// Takes out a single pour and unlocks the bottle it was meant for; other pours into that bottle
// stay listed.
void ItemPickManager::removeAction(const ContainerController* from, ContainerController* to)
{
    if (BoardItemController* bottle = asBottle(to))
        bottle->changeLocked(false);
    std::erase_if(pours, [&](const Pour& pour) { return pour.from == from && pour.to == to; });
}

}
