/*
 * Turns taps on bottles and spare slots into moves of water and plays them. Touches and slot
 * clicks meet in onItemClick, which selects, cancels or calls move. begin() then changes the model
 * at once, and pour() or fly() lets the views catch up, so the model may be several moves ahead of
 * the screen. The pours list holds the moves still on their way and decides which containers are
 * busy and which pour waits for which. openActions holds the ids of moves not yet ended, and the
 * game is told when the last one is gone.
 */
#include "src/tullo/play/item_pick_manager.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/log.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/rules/item_solver.h"

#include <algorithm>
#include <set>

namespace tullo {
namespace {

using kivcore::LogLevel;
using vestra::Vec2;

constexpr int PICK_WATER = 0; // the select mode in which the units are lifted instead of the bottle
constexpr float FLIGHT_SECONDS = 0.5F;
constexpr float WATER_ABOVE_BOTTLE = 20;
constexpr float WATER_IN_SLOT = 60;

// Null means the container is no bottle. The code below tells bottles from spare slots by this
// alone.
BoardItemController* asBottle(ContainerController* container) { return dynamic_cast<BoardItemController*>(container); }
const BoardItemController* asBottle(const ContainerController* container)
{
    return dynamic_cast<const BoardItemController*>(container);
}
SpareSlotController* asSlot(ContainerController* container) { return dynamic_cast<SpareSlotController*>(container); }

// A clay bottle keeps its colour for itself: no second one may begin with it.
bool isTakenByOtherClay(const SortController& bottles, const BoardItemController* clay, ColorId color)
{
    return std::ranges::any_of(bottles.getBoardItemControllers(), [&](const BoardItemController* other) {
        // Empty clay bottles have claimed no colour yet, so they do not count.
        return other != clay && other->getModel()->getType() == BoardItemModelType::CLAY && !other->isEmpty()
            && other->getModel()->getTopItemColor() == color;
    });
}

// Pours into one bottle may overlap instead of waiting for each other.
bool poursOverlap()
{
    const auto& config = GameConfigLoader::getInstance();
    return config.isPourOptimize() || config.getUIVersion() == 8;
}

bool hasClickAnimation() { return std::set { 3, 7, 8 }.contains(GameConfigLoader::getInstance().getUIVersion()); }

// Where picked-up water floats, and where flying water arrives.
Vec2 pointOfWater(const ContainerController* container, const vestra::Node* node)
{
    const vestra::Size size = container->getBaseModel()->getSize();
    // For a bottle of 80 by 200 the point is (40, 220) in its own space, just over the neck. A
    // slot uses a fixed height, whatever its size.
    const float y = asBottle(container) ? size.height + WATER_ABOVE_BOTTLE : WATER_IN_SLOT;
    return node->convertToNodeSpace(container->getContainerView()->convertToWorldSpace({ size.width * 0.5F, y }));
}

// The point, in world space, to which a pouring bottle flies.
Vec2 pointOfPour(const BoardItemController* target)
{
    const BoardItemModel* model = target->getModel();
    const bool centred = model->getType() == BoardItemModelType::COMPLICATED;
    // The position of a COMPLICATED bottle already marks its middle. For others half the width is
    // added: x 100 and width 80 give 140.
    const Vec2 point = model->getPosition() + Vec2 { centred ? 0 : model->getSize().width * 0.5F, 0 };
    // The model's position is in the space of the view's parent, so without a parent it is
    // returned unconverted.
    const vestra::Node* area = target->getView()->getParent();
    return area ? area->convertToWorldSpace(point) : point;
}

}

ItemPickManager::ItemPickManager(GameController& game, IGameView* gameView) : game(game), gameView(gameView) { listen(); }

// The touch callback holds a bare this, so the listener must not outlive the manager.
ItemPickManager::~ItemPickManager()
{
    if (touches)
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(touches);
}

// --- Taps -----------------------------------------------------------------------------------------------------------

void ItemPickManager::listen()
{
    if (auto* slots = game.getSpareAreaController())
        slots->getView()->setClickCallback(game.guard([this](ContainerController* slot) {
            // Slots report clicks through their own callback and never pass onTouch, so they need
            // an input check of their own.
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

// True keeps the touch. A touch beside all bottles puts the selection down and passes on. A single
// hit goes straight to onItemClick, which refuses what it cannot use; only overlapping hits are
// ranked.
bool ItemPickManager::onTouch(Vec2 point)
{
    if (!GameInputManager::getInstance().canInput())
        return false;
    const auto hits = game.getSortController()->getView()->tryHit(point);
    if (hits.empty()) {
        cancelPick();
        return false;
    }
    if (hits.size() == 1) {
        onItemClick(hits.front());
        return true;
    }
    // Among equals the first hit wins. If even the best has priority 0, the touch is not taken.
    const auto best = std::ranges::max_element(hits, {}, [this](auto* container) { return getClickPriority(container); });
    if (getClickPriority(*best) == 0)
        return false;
    onItemClick(*best);
    return true;
}

// Ranks overlapping containers from 0, not to be tapped, to 2, preferred. With a lifted red bottle
// selected, a neighbour that can take red gets 2 and one that cannot gets 1, so the tap goes to
// the move that works.
int ItemPickManager::getClickPriority(const ContainerController* container) const
{
    if (!container)
        return 0;
    const BoardItemController* bottle = asBottle(container);
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::AD_BOTTLE)
        return 1;
    // The bool becomes 1 or 0: without a selection only a container that can be picked counts.
    if (!selection)
        return canPick(container);
    if (container == selection)
        return 1;
    if (isSource(container))
        return 0;
    if (!bottle || !asBottle(selection.get()) || countToMove(selection, container) == 0)
        return 1;
    // When only the water is picked up, a fitting bottle gets no preference over the others.
    return lifts(selection) ? 2 : 1;
}

// The order of the tests matters: a second tap on the selection cancels it, and an ad bottle opens
// its offer even while something is selected, which then stays selected.
void ItemPickManager::onItemClick(ContainerController* clicked)
{
    if (!clicked || clicked == selection)
        return cancelPick();
    BoardItemController* bottle = asBottle(clicked);
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::AD_BOTTLE)
        return openAdBottle(bottle);

    // A container that is still giving water cannot receive any; the tap does nothing and the
    // selection stays. One that is only receiving may be given more.
    if (selection) {
        if (!isSource(clicked))
            move(selection, clicked);
    } else if (isSource(clicked) || isTarget(clicked)) {
        kivcore::log(LogLevel::Info, LOG_TAG, "[{}] onItemClick 当前正在运行的动画包含该控制器，不进行操作");
    } else if (canPick(clicked)) {
        pick(clicked);
    } else if (bottle && bottle->getView() && bottle->getModel()->getType() == BoardItemModelType::BOTTLE
        && hasClickAnimation()) {
        bottle->getView()->playClickAnimation(nullptr);
    }
}

void ItemPickManager::openAdBottle(BoardItemController* bottle)
{
    // The RefPtr keeps the bottle alive until the answer comes. Its type is tested again then,
    // because it may have changed in the meantime.
    auto opened = game.guard([this, bottle = vestra::RefPtr<BoardItemController>(bottle)] {
        if (bottle->getModel()->getType() != BoardItemModelType::AD_BOTTLE)
            return; // a booster was faster
        kivcore::log(LogLevel::Info, LOG_TAG, "[{}] [stat]: ad success - add board item");
        bottle->changeType(BoardItemModelType::BOTTLE);
        game.getTransactionManager()->addTransaction(createActionId(), bottle, ButtonClickEvent::NONE, false, false);
        StatManager::getInstance().onAction(-1, ButtonClickEvent::AD_ADD_BOARD_ITEM);
    });
    const auto& config = GameConfigLoader::getInstance();
    if (config.isCoinBottleEnabled() && config.hasPaid)
        return game.showAddBottleWnd(opened);
    auto failed = [] { kivcore::log(LogLevel::Info, LOG_TAG, "[{}] [stat]: ad failed - board item remains as AD type"); };
    game.tryShowVideoAD(bottle->getId(), opened, failed, failed);
}

// --- Selection ------------------------------------------------------------------------------------------------------

bool ItemPickManager::lifts(const ContainerController* container) const
{
    // Slots count as lifted in each mode. So where this is false the container is a bottle, and
    // cancelPick can use asBottle without a null test.
    return !asBottle(container) || GameConfigLoader::getInstance().selectMode != PICK_WATER;
}

bool ItemPickManager::canPick(const ContainerController* container) const
{
    // A container in a running move is not picked, because its view has yet to catch up with its
    // model.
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

// Shows the top run floating over the bottle as one water view. Only the picture changes: the
// model keeps the units until begin() pops them, which lets cancelPick ask for the same run again.
// The run must not be empty, as its last unit gives the view.
void ItemPickManager::pickWater(ContainerController* container)
{
    const Items run = container->pickItems();
    container->getContainerView()->playPopAnimation(static_cast<int>(run.size()), nullptr);
    IWaterView* water = gameView->createWaterView(run.back());
    water->initUI();
    vestra::Node* node = gameView->getItemAnimationNode();
    node->addChild(water);
    water->setPosition(pointOfWater(container, node));
    pickedWater = water;
}

void ItemPickManager::cancelPick()
{
    if (!selection)
        return;
    // The selection is cleared before the callback, which therefore already finds nothing
    // selected.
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
        // The units flow back onto what stayed in the bottle: of 4 units with a run of 3, below is
        // 1 and count is 3.
        const int below = static_cast<int>(bottle->getModel()->getItems().size()) - count;
        bottle->getView()->playWaterInAnimation(0, run.back()->getColor(), below, count, {}, nullptr, nullptr);
    }
}

// --- Moves ----------------------------------------------------------------------------------------------------------

void ItemPickManager::move(ContainerController* from, ContainerController* to)
{
    const BoardItemController* target = asBottle(to);
    // A target that is unlocking or shuffling ignores the tap, and the selection stays for another
    // try.
    if (!to->getContainerView() || (target && (target->getView()->isUnlocking() || target->getView()->isShuffling())))
        return;
    const bool bothBottles = target && asBottle(from);
    const bool bothSlots = !target && !asBottle(from);
    // Water does not go from slot to slot, so a tap on a second slot always counts as a move that
    // does not fit.
    const int count = bothSlots ? 0 : countToMove(from, to);
    if (count <= 0) {
        const Container next(to);
        cancelPick();
        // The tapped container becomes the new selection when a slot is involved. Between two
        // bottles that happens only if the config says so; otherwise the tap just cancels.
        if ((!bothBottles || GameConfigLoader::getInstance().isNotMatchUp()) && canPick(next))
            pick(next);
        return;
    }
    if (bothBottles && lifts(from))
        return pour(begin(from, to, count));
    // Read before begin() takes units out of the model, since the run is shorter afterwards.
    const int runLength = static_cast<int>(from->pickItems().size());
    const bool wasPicked = pickedWater.get();
    if (asBottle(from) && !wasPicked)
        pickWater(from);
    fly(begin(from, to, count), wasPicked ? runLength : count);
}

// Takes the smaller of the run on top and the room for its colour: a run of 3 with room for 2
// moves 2. It changes nothing, so getClickPriority can use it to look ahead.
int ItemPickManager::countToMove(const ContainerController* from, const ContainerController* to) const
{
    const Items run = from->pickItems();
    if (run.empty())
        return 0;
    const ColorId color = run.back()->getColor();
    const BoardItemController* bottle = asBottle(to);
    // The colour is claimed with the first unit, so only an empty clay bottle needs this test.
    if (bottle && bottle->getModel()->getType() == BoardItemModelType::CLAY && bottle->isEmpty()
        && isTakenByOtherClay(*game.getSortController(), bottle, color))
        return 0;
    const int count = std::min(to->countCanBePushed(color), static_cast<int>(run.size()));
    tlo_assert(count >= 0, "count is error!");
    // Keeps a negative count from reaching pop().
    return std::max(count, 0);
}

// What a move changes at once: the model, its record, the selection.
ItemPickManager::Move ItemPickManager::begin(ContainerController* from, ContainerController* to, int count)
{
    const int before = static_cast<int>(to->getBaseModel()->getItems().size());
    // The count before and the colour are read while the model is still untouched; after the pop
    // another colour may lie on top of the source.
    Move move { createActionId(), from, to, count, from->getBaseModel()->getTopItemColor(), before, false, false };
    to->push(from->pop(count));
    const BoardItemController* bottle = asBottle(to);
    move.finishes = bottle && bottle->isFinished();
    // The action is open before the game hears of the finished bottle, so it counts as running by
    // then.
    openAction(move.id, move.finishes);
    move.wins = move.finishes && game.onBoardItemFinishing() == ItemSolver::WON;

    // Queues this pour behind the last one into the same target. While A pours into T, a move from
    // B sets A's next to B; a move from C then finds A taken and sets B's next to C. A pour that
    // is already over gets no follower.
    for (Pour& earlier : pours)
        if (earlier.to == to && earlier.from != from && !earlier.next && !earlier.poured)
            earlier.next = from;
    pours.push_back({ move.id, from, to, nullptr, false, nullptr });
    game.getTransactionManager()->addTransaction(move.id, from, to, count, move.finishes);
    selection = nullptr;
    if (selectChanged && bottle)
        selectChanged(to->getId(), ActionState::RECEIVED);
    return move;
}

// The game hears only of the end of the last open action, with that action's own flag. Late
// callbacks of stopped moves find their id gone and change nothing.
void ItemPickManager::endAction(int id, bool finishedBottle)
{
    if (!openActions.erase(id))
        return; // it was stopped
    if (openActions.empty())
        game.onActionsEnded(finishedBottle);
}

// --- A lifted bottle pours ------------------------------------------------------------------------------------------

void ItemPickManager::pour(const Move& move)
{
    const Vec2 target = pointOfPour(asBottle(move.to.get()));
    // Gives the target's water line in units of the source, as if both tops were level. A target
    // for 4 holding 1 has 3 free units, so a source for 5 gets 5 + 1 - 4 = 2.
    const int level = move.from->getBaseModel()->getFullCount() + move.before - move.to->getBaseModel()->getFullCount();
    // The water has arrived, and the source is back. A finished bottle ends the move by itself.
    const Done half = kivcore::afterAll(2, game.guard([this, move] {
        if (!move.finishes)
            endAction(move.id, false);
    }));
    asBottle(move.from.get())
        ->getView()
        ->playPourAnimation(move.color, move.count, target, level,
            game.guard([this, move, half](bool first) { onPourReached(move, first, half); }),
            game.guard([this, move, target, half] { onPourOver(move, target, half); }),
            game.guard([this, move](const Done& next) { return letWait(move, next); }));
}

void ItemPickManager::onPourReached(const Move& move, bool first, const Done& half)
{
    BoardItemController* target = asBottle(move.to.get());
    IBoardItemView* view = target->getView();
    if (!view || !move.from->getContainerView())
        return;
    target->changeLocked(true);
    // An overlapping pour starts from the height the moving water has reached, instead of from 0.
    // This holds for a plain BOTTLE only.
    const bool onRunningWater = !first && target->getModel()->getType() == BoardItemModelType::BOTTLE && poursOverlap();
    const float height = onRunningWater ? view->getWaterHeight() : 0;
    view->push(move.from->getContainerView()->pop(move.count));
    view->playWaterInAnimation(
        height, move.color, move.before, move.count, { first, move.wins }, half, game.guard([this, move] { onFilled(move); }));
    // Asks with the numbers of this move, because the model may already contain units of later
    // ones.
    if (target->willFinish(move.color, move.before, move.count))
        view->onFinished(true);
    game.onOneAction(move.finishes ? ActionType::FINISHING_MOVE : ActionType::MOVE);
}

void ItemPickManager::onPourOver(const Move& move, Vec2 target, const Done& half)
{
    // A finished bottle stays locked after its last pour.
    if (!move.finishes)
        asBottle(move.to.get())->changeLocked(false);
    // Comes before the test of the view, so a waiting pour goes on even if this source has lost
    // its view.
    startNextPour(move.from);
    BoardItemController* source = asBottle(move.from.get());
    if (!source->getView())
        return;
    auto putDown = game.guard([this, move, source = vestra::RefPtr<BoardItemController>(source)] {
        if (const int revealed = source->showTopUnknownItems(); revealed && source->getView()) {
            // The id stays listed until the reveal has been played.
            revealing.push_back(move.id);
            source->getView()->playUnknownUnlockAnimation(
                revealed, game.guard([this, id = move.id] { std::erase(revealing, id); }));
        }
        // Only now does the source stop counting as busy. Dropped earlier, it could be tapped
        // while still on its way back.
        std::erase_if(pours, [&](const Pour& pour) { return pour.from == move.from; });
    });
    source->getView()->playGoBackAnimation(target, putDown, half);
}

void ItemPickManager::onFilled(const Move& move)
{
    // Only the move that completes the bottle goes on from here, and only if its action is still
    // open. It is not ended here: its id goes to the game together with the bottle.
    if (!move.finishes || !openActions.contains(move.id))
        return;
    BoardItemController* bottle = asBottle(move.to.get());
    if (bottle->getView())
        game.collectStar(1, bottle->getView()->getStarStartWorldPos());
    // Set before the game is told, so its handler already finds the bottle ready for packing.
    bottle->setCanBePacked(true);
    game.onBoardItemFinished(bottle, move.id);
}

// Whether the pour has to wait for another one into the same bottle. `next` lets it go on.
bool ItemPickManager::letWait(const Move& move, const Done& next)
{
    const auto earlier = std::ranges::find_if(
        pours, [&](const Pour& pour) { return pour.to == move.to && pour.next == move.from && !pour.poured; });
    // Nobody pours ahead of this move, so next is left unused and false lets the animation run on.
    if (earlier == pours.end())
        return false;
    const bool special = asBottle(move.to.get())->getModel()->getType() == BoardItemModelType::COMPLICATED;
    // True means that next has been taken care of: called at once where pours may overlap, or kept
    // until startNextPour calls it.
    if (special || poursOverlap())
        next();
    else
        earlier->startNext = next;
    return true;
}

void ItemPickManager::startNextPour(const ContainerController* from)
{
    const auto pour = std::ranges::find_if(pours, [&](const Pour& pour) { return pour.from == from; });
    if (pour == pours.end())
        return;
    // Marks the pour as over, so begin() queues no further move behind it.
    pour->poured = true;
    pour->next = nullptr;
    // The callback is taken out of the entry before it runs, so it cannot run twice.
    if (const Done next = std::exchange(pour->startNext, nullptr))
        next();
}

// --- Water flies by itself: in the water-picking mode, and to and from spare slots ----------------------------------

void ItemPickManager::fly(const Move& move, int runLength)
{
    vestra::Node* node = gameView->getItemAnimationNode();
    WaterViews units;
    vestra::RefPtr<IWaterView> water;
    if (BoardItemController* source = asBottle(move.from.get())) {
        // Ownership passes to this flight, so a later cancelPick or pick cannot remove this water.
        water = std::exchange(pickedWater, nullptr).get();
        if (lifts(source))
            source->setSelected(false);
        units = source->getView()->pop(move.count);
        // Water that was lifted but did not fit flows back. Of 4 units with a run of 3, moving 2
        // leaves 2 in the model, so left is 1 and below is 1.
        if (const int left = runLength - move.count; left > 0) {
            const int below = static_cast<int>(source->getModel()->getItems().size()) - left;
            source->getView()->playWaterInAnimation(0, move.color, below, left, {}, nullptr, nullptr);
        }
    } else {
        move.from->setSelected(false);
        water = asSlot(move.from.get())->getView()->detachWaterView(node);
        units.push_back(water);
    }
    // With nothing to show in flight, the move still has to arrive and be settled.
    if (!water)
        return onFlown(move, units, nullptr);
    water->runAction(vestra::Sequence::create(vestra::MoveTo::create(FLIGHT_SECONDS, pointOfWater(move.to, node)),
        vestra::CallFunc::create(game.guard([this, move, units, water = water.get()] { onFlown(move, units, water); }))));
}

void ItemPickManager::onFlown(const Move& move, const WaterViews& units, IWaterView* water)
{
    // Holds the view while it changes from one parent to another or leaves the scene.
    const vestra::RefPtr<IWaterView> kept(water);
    startNextPour(move.from);
    // Must follow startNextPour, which looks for this very entry.
    std::erase_if(pours, [&](const Pour& pour) { return pour.id == move.id; });
    if (BoardItemController* source = asBottle(move.from.get()))
        if (const int revealed = source->showTopUnknownItems(); revealed && source->getView())
            source->getView()->playUnknownUnlockAnimation(revealed, nullptr);
    game.onOneAction(move.finishes ? ActionType::FINISHING_MOVE : ActionType::MOVE);

    if (SpareSlotController* slot = asSlot(move.to.get())) {
        // In a slot the flown view itself stays as the water, and there is no filling to wait for,
        // so the move ends here.
        if (water)
            slot->getView()->setWaterView(water);
        return endAction(move.id, false);
    }
    if (water)
        water->removeFromParent();
    IBoardItemView* view = asBottle(move.to.get())->getView();
    if (!view)
        return;
    view->push(units);
    // As in pour(), a finishing move is left open here and goes on in onFilled.
    auto arrived = game.guard([this, move] {
        if (!move.finishes)
            endAction(move.id, false);
    });
    view->playWaterInAnimation(
        0, move.color, move.before, move.count, { true, move.wins }, arrived, game.guard([this, move] { onFilled(move); }));
    if (move.finishes)
        view->onFinished(true);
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

// Drops all running moves without undoing them: the model has had their units since begin(), and
// settle is handed to the bottle views.
void ItemPickManager::stopAllActions(bool settle)
{
    for (const auto& bottle : game.getSortController()->getBoardItemControllers())
        if (bottle->getView())
            bottle->getView()->stopAllActionsAndBackToIdle(settle);
    if (pickedWater)
        pickedWater->removeFromParent();
    // A selected bottle has been set back by the loop above; only a slot still has to be put down.
    if (selection && !asBottle(selection.get()))
        selection->setSelected(false);
    // Pours that were waiting go too, together with their kept callbacks.
    pours.clear();
    revealing.clear();
    // Actions that finish a bottle stay open, so the game does not take the board for idle before
    // they end.
    std::erase_if(openActions, [](const auto& action) { return !action.second; });
    selection = nullptr;
}

// Forgets one pour and unlocks its target. The open action with its id is not touched.
void ItemPickManager::removeAction(const ContainerController* from, ContainerController* to)
{
    if (BoardItemController* bottle = asBottle(to))
        bottle->changeLocked(false);
    std::erase_if(pours, [&](const Pour& pour) { return pour.from == from && pour.to == to; });
}

}
