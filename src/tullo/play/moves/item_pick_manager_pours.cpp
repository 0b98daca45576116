// How water gets from one container into another.
#include "platform/base/completion.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/moves/item_pick_manager.h"
#include "src/tullo/play/moves/transaction_manager.h"

#include <algorithm>

namespace tullo {
namespace {

using vestra::Vec2;

constexpr float flightSeconds = 0.5F;
constexpr float waterAboveBottle = 20;
constexpr float waterInSlot = 60;

SpareSlotController* asSlot(ContainerController* container) { return dynamic_cast<SpareSlotController*>(container); }

// Where picked-up water floats, and where flying water arrives.
Vec2 pointOfWater(const ContainerController* container, const vestra::Node* node)
{
    // A bottle's water floats 20 above its full height, so a bottle 200 high gives y = 220; a
    // container that is not a bottle uses the fixed height of 60. The result is in the space of
    // `node`, where the flying view is a child.
    const vestra::Size size = container->getBaseModel()->getSize();
    const float y = asBottle(container) ? size.height + waterAboveBottle : waterInSlot;
    return node->convertToNodeSpace(container->getContainerView()->convertToWorldSpace({ size.width * 0.5F, y }));
}

// The point, in world space, to which a pouring bottle flies.
Vec2 pointOfPour(const BoardItemController* target)
{
    // The COMPLICATED type is aimed at by its position alone, the others half a width further
    // right: at x = 100 with a width of 80 the point is x = 140.
    const BoardItemModel* model = target->getModel();
    const bool centred = model->getType() == BoardItemModelType::COMPLICATED;
    const Vec2 point = model->getPosition() + Vec2 { centred ? 0 : model->getSize().width * 0.5F, 0 };
    const vestra::Node* area = target->getView()->getParent();
    return area ? area->convertToWorldSpace(point) : point;
}

}

// --- A lifted bottle pours ------------------------------------------------------------------------------------------

void ItemPickManager::pour(const Move& move)
{
    const Vec2 target = pointOfPour(asBottle(move.to.get()));
    // With equal full counts this is just `move.before`. Otherwise the difference shifts it: a
    // source of 6, a target of 4 and 1 unit before give 6 + 1 - 4 = 3.
    const int level = move.from->getBaseModel()->getFullCount() + move.before - move.to->getBaseModel()->getFullCount();
    // Called twice: when the water has arrived, and when the source is back. onFilled() ends a move that finishes a bottle.
    const Done half = os::afterAll(2, life.guard([this, move] {
        if (!move.finishes)
            actions.end(move.id, false);
    }));
    // One `half` is shared by both callbacks: onPourReached() passes it to the filling animation,
    // onPourOver() to the way back of the source.
    asBottle(move.from.get())
        ->getView()
        ->playPourAnimation(move.color, move.count, target, level,
            life.guard([this, move, half](bool first) { onPourReached(move, first, half); }),
            life.guard([this, move, target, half] { onPourOver(move, target, half); }),
            life.guard([this, move](const Done& next) { return letWait(move, next); }));
}

void ItemPickManager::onPourReached(const Move& move, bool first, const Done& half)
{
    BoardItemController* target = asBottle(move.to.get());
    IBoardItemView* view = target->getView();
    // The views can be gone by the time the animation calls back; then no unit changes hands.
    if (!view || !move.from->getContainerView())
        return;
    // The lock is taken when the water arrives and released in onPourOver(), except by a finishing
    // move, which leaves it set.
    target->changeLocked(true);
    // Only a later pour into an ordinary bottle, with overlapping pours switched on, starts from
    // the present water height. In the other cases the animation gets 0.
    const bool onRunningWater
        = !first && target->getModel()->getType() == BoardItemModelType::BOTTLE && GameConfigLoader::getInstance().poursOverlap();
    const float height = onRunningWater ? view->getWaterHeight() : 0;
    view->push(move.from->getContainerView()->pop(move.count));
    view->playWaterInAnimation(
        height, move.color, move.before, move.count, { first, move.wins }, half, life.guard([this, move] { onFilled(move); }));
    if (target->willFinish(move.color, move.before, move.count))
        view->onFinished(true);
    listener.onOneAction(move.finishes ? ActionType::FINISHING_MOVE : ActionType::MOVE);
}

void ItemPickManager::onPourOver(const Move& move, Vec2 target, const Done& half)
{
    // A bottle that this move finishes stays locked, so nothing more is poured into it while it is
    // being reported.
    if (!move.finishes)
        asBottle(move.to.get())->changeLocked(false);
    // This comes before the check of the view, so a waiting pour goes on even if this source has
    // lost its view.
    startNextPour(move.from);
    BoardItemController* source = asBottle(move.from.get());
    if (!source->getView())
        return;
    // The callback holds its own reference to the source, which therefore lives until the bottle
    // has been put down.
    auto putDown = life.guard([this, move, source = vestra::RefPtr<BoardItemController>(source)] {
        // The id enters `revealing` before the pour leaves `pours` below. In the other order
        // hasActions() could be false for a moment, and a booster could start in between.
        if (const int revealed = source->showTopUnknownItems(); revealed && source->getView()) {
            revealing.push_back(move.id);
            source->getView()->playUnknownUnlockAnimation(
                revealed, life.guard([this, id = move.id] { std::erase(revealing, id); }));
        }
        std::erase_if(pours, [&](const Pour& pour) { return pour.from == move.from; });
    });
    source->getView()->playGoBackAnimation(target, putDown, half);
}

void ItemPickManager::onFilled(const Move& move)
{
    // An animation may end after its action has been closed. The check keeps it from giving a star
    // and reporting the bottle.
    if (!move.finishes || !actions.isOpen(move.id))
        return;
    BoardItemController* bottle = asBottle(move.to.get());
    if (bottle->getView())
        listener.collectStar(1, bottle->getView()->getStarStartWorldPos());
    // Set before the report, because onBoardItemFinished() looks for a bag at once.
    bottle->setCanBePacked(true);
    transactions.onBoardItemFinished(bottle, move.id);
}

// Whether the pour has to wait for another one into the same bottle. `next` lets it go on.
bool ItemPickManager::letWait(const Move& move, const Done& next)
{
    // If A and then B pour into C, the entry of A has B as its `next`. B has to wait as long as
    // that entry is not marked as poured.
    const auto earlier = std::ranges::find_if(
        pours, [&](const Pour& pour) { return pour.to == move.to && pour.next == move.from && !pour.poured; });
    if (earlier == pours.end())
        return false;
    // Here `next` runs before this method returns, yet the result is still true: it means that
    // `next` is taken care of, not that time will pass. After false the caller must go on by
    // itself.
    const bool special = asBottle(move.to.get())->getModel()->getType() == BoardItemModelType::COMPLICATED;
    if (special || GameConfigLoader::getInstance().poursOverlap())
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
    // From now on letWait() no longer finds this entry, so a pour that asks later starts without
    // waiting.
    pour->poured = true;
    pour->next = nullptr;
    // The callback is taken out before the call and the entry is not touched afterwards, so it
    // runs once and may itself change `pours`.
    if (const Done next = std::exchange(pour->startNext, nullptr))
        next();
}

// --- Water flies by itself: in the water-picking mode, and to and from spare slots ----------------------------------

void ItemPickManager::pickWater(ContainerController* container)
{
    // The run must not be empty, since its last unit is used below. One view stands for the whole
    // run, however many units it has.
    const Items run = container->pickItems();
    container->getContainerView()->playPopAnimation(static_cast<int>(run.size()), nullptr);
    IWaterView* water = gameView->createWaterView(run.back());
    water->initUI();
    vestra::Node* node = gameView->getItemAnimationNode();
    node->addChild(water);
    water->setPosition(pointOfWater(container, node));
    // This reference is weak; the floating view lives on as a child of the animation node.
    pickedWater = water;
}

void ItemPickManager::fly(const Move& move, int runLength)
{
    vestra::Node* node = gameView->getItemAnimationNode();
    WaterViews units;
    vestra::RefPtr<IWaterView> water;
    // From a bottle, the floating view flies while the real units are popped separately. From a
    // slot, the slot's own view is both the flying water and the only unit.
    if (BoardItemController* source = asBottle(move.from.get())) {
        water = std::exchange(pickedWater, nullptr).get();
        if (lifts(source))
            source->setSelected(false);
        units = source->getView()->pop(move.count);
        // Units of the run that found no room sink back. With a run of 3 of which 2 move, 1 is
        // left; if the model now holds 2 units, it is played in above 2 - 1 = 1 unit.
        if (const int left = runLength - move.count; left > 0) {
            const int below = static_cast<int>(source->getModel()->getItems().size()) - left;
            source->getView()->playWaterInAnimation(0, move.color, below, left, {}, nullptr, nullptr);
        }
    } else {
        move.from->setSelected(false);
        water = asSlot(move.from.get())->getView()->detachWaterView(node);
        units.push_back(water);
    }
    // Without a floating view there is no flight, but the units must still reach the target.
    if (!water)
        return onFlown(move, units, nullptr);
    water->runAction(vestra::Sequence::create(vestra::MoveTo::create(flightSeconds, pointOfWater(move.to, node)),
        vestra::CallFunc::create(life.guard([this, move, units, water = water.get()] { onFlown(move, units, water); }))));
}

void ItemPickManager::onFlown(const Move& move, const WaterViews& units, IWaterView* water)
{
    // Keeps the view alive while it changes its parent below.
    const vestra::RefPtr<IWaterView> kept(water);
    // The waiting pour must be started before the entry is erased, because its callback is stored
    // there.
    startNextPour(move.from);
    std::erase_if(pours, [&](const Pour& pour) { return pour.id == move.id; });
    if (BoardItemController* source = asBottle(move.from.get()))
        if (const int revealed = source->showTopUnknownItems(); revealed && source->getView())
            source->getView()->playUnknownUnlockAnimation(revealed, nullptr);
    listener.onOneAction(move.finishes ? ActionType::FINISHING_MOVE : ActionType::MOVE);

    // A slot keeps the flying view itself, and nothing has to fill up, so the action ends at once.
    if (SpareSlotController* slot = asSlot(move.to.get())) {
        if (water)
            slot->getView()->setWaterView(water);
        return actions.end(move.id, false);
    }
    // Water from a slot is also in `units`, so it has to leave the animation node before the
    // bottle's view takes it.
    if (water)
        water->removeFromParent();
    IBoardItemView* view = asBottle(move.to.get())->getView();
    if (!view)
        return;
    view->push(units);
    // A finishing move is left open here; its action ends through onFilled() and the transaction
    // manager.
    auto arrived = life.guard([this, move] {
        if (!move.finishes)
            actions.end(move.id, false);
    });
    view->playWaterInAnimation(
        0, move.color, move.before, move.count, { true, move.wins }, arrived, life.guard([this, move] { onFilled(move); }));
    if (move.finishes)
        view->onFinished(true);
}

}
