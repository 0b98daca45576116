/*
 * Puts the views of a board's containers in place, finds the bottles under a touch and plays the
 * two movements that concern the whole area. Bottles are found by position through tryHit, while
 * spare slots report taps through the callback that place() gives them. Entering and rearranging
 * both count the bottles' completion callbacks with os::afterAll, so every bottle that was counted
 * must report, even if it does not move. Rearranging also closes the board animation input until
 * enough bottles have reported.
 */
#include "src/tullo/views/area_views.h"

#include "platform/base/completion.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/director.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/play/game_input_manager.h"
#include "src/tullo/views/action_time_config_loader.h"
#include "src/tullo/views/bottle/board_item_view.h"
#include "src/tullo/views/spare_slot_view.h"

#include <algorithm>
#include <cmath>

namespace tullo {
namespace {

using vestra::Vec2;

// Null for a child that is neither a bottle nor a spare slot; initUI() skips such children.
ContainerController* controllerOf(vestra::Node* view)
{
    if (const auto* bottle = dynamic_cast<const BoardItemView*>(view))
        return bottle->getController();
    const auto* slot = dynamic_cast<const SpareSlotView*>(view);
    return slot ? slot->getController() : nullptr;
}

// From the point to the middle of the bottle; below 0 when the point misses it.
float distanceTo(vestra::Node* view, Vec2 point)
{
    // A hidden bottle counts as missed, and so does anything that is not a bottle.
    const auto* bottle = dynamic_cast<const BoardItemView*>(view);
    return bottle && bottle->isVisible() ? bottle->getDistanceToClickCenter(point) : -1;
}

}

// --- Both areas -----------------------------------------------------------------------------------------------------

template <typename Interface> void BaseAreaView<Interface>::initUI()
{
    // Loops over a copy, so the list may change while the children are being set up.
    for (const auto& child : vestra::RefVector<vestra::Node>(this->getChildren()))
        if (ContainerController* container = controllerOf(child))
            place(container);
}

template <typename Interface> void BaseAreaView<Interface>::place(ContainerController* container)
{
    IContainerView* view = container->getContainerView();
    view->initUI();
    view->setPosition(container->getBaseModel()->getPosition());
    // The callback is looked up at the time of the tap, so it may be set after the slot was
    // placed. The local copy keeps it alive if it replaces itself while running.
    if (auto* slot = dynamic_cast<SpareSlotView*>(view))
        slot->setClickCallback(vestra::guard(this, [this, slot] {
            if (const auto callback = clicked)
                callback(slot->getController());
        }));
}

template <typename Interface> void BaseAreaView<Interface>::addView(ContainerController* container)
{
    IContainerView* view = container->getContainerView();
    if (!tlo_assert(view, "BaseAreaView::addView: view is nullptr"))
        return;
    // Only a view without a parent is set up from the start. One that already has a parent is
    // moved here if needed, and a bottle is then refreshed, which keeps its existing units.
    if (!view->getParent()) {
        this->addChild(view);
        return place(container);
    }
    if (view->getParent() != this)
        kivutils::changeNodeParent(view, this, container->getBaseModel()->getPosition());
    if (auto* bottle = dynamic_cast<BoardItemView*>(view))
        bottle->refresh();
}

template <typename Interface> std::vector<ContainerController*> BaseAreaView<Interface>::tryHit(Vec2 point) const
{
    // The touch is converted to this area's space but compared with the parent's size. Without a
    // parent that size is empty.
    const vestra::Node* parent = this->getParent();
    const vestra::Size size = parent ? parent->getBoundingBox().size : vestra::Size();
    if (!vestra::Rect({}, size).containsPoint(this->convertToNodeSpace(point)))
        return {};
    std::vector<std::pair<float, ContainerController*>> hits;
    // A distance of 0 is a hit in the very middle, so only negative values are dropped.
    for (const auto& child : this->getChildren())
        if (const float distance = distanceTo(child, point); distance >= 0)
            hits.emplace_back(distance, controllerOf(child));
    // Bottles at equal distance keep their order as children: 40, 12, 40 becomes 12, then the
    // first 40, then the second.
    std::ranges::stable_sort(hits, {}, &std::pair<float, ContainerController*>::first);
    std::vector<ContainerController*> containers;
    for (const auto& [distance, container] : hits)
        containers.push_back(container);
    return containers;
}

template <typename Interface> bool BaseAreaView<Interface>::containsPoint(const ContainerController* container, Vec2 point) const
{
    // Unlike tryHit(), this does not ask whether the point lies within the area.
    return distanceTo(container->getContainerView(), point) >= 0;
}

// The member templates are defined in this source file, so each interface in use must be
// instantiated here or linking fails.
template class BaseAreaView<IAreaView>;
template class BaseAreaView<IBoardItemsView>;

// --- The bottles ----------------------------------------------------------------------------------------------------

void BoardItemsView::playEnterAnimation(Done done)
{
    if (GameConfigLoader::getInstance().enterAnimationVersion() == 2)
        enterOneByOne(std::move(done));
    else
        slideIn(std::move(done));
}

void BoardItemsView::slideIn(Done done)
{
    const float seconds = ActionTimeConfigLoader::getInstance().getActionTime(ActionTimeType::ENTER);
    // The resting place is read before the area is shifted sideways, or the slide would end where
    // it began.
    const Vec2 target = getPosition();
    setPositionX(vestra::Director::getInstance()->getVisibleSize().width);
    runAction(vestra::Sequence::create(vestra::MoveTo::create(seconds, target), vestra::CallFunc::create(std::move(done))));
}

void BoardItemsView::enterOneByOne(Done done)
{
    // The delay grows with x: a bottle at x = 400 starts after 400 / 4000 + 0.2 = 0.3 seconds, one
    // at x = 800 after 0.4.
    constexpr float firstAfter = 0.2F, pointsASecond = 4000;
    vestra::RefVector<BoardItemView> bottles;
    // Collected first, because the number of callbacks to wait for must be known before any bottle
    // starts. Bottles that cannot enter stay visible and are not waited for.
    for (const auto& child : getChildren())
        if (auto* bottle = dynamic_cast<BoardItemView*>(child.get()); bottle && bottle->canEnter())
            bottles.push_back(bottle);
    const Done entered = os::afterAll(static_cast<int>(bottles.size()), std::move(done));
    for (const auto& bottle : bottles) {
        const BoardItemModel* model = bottle->getController()->getModel();
        bottle->setVisible(false);
        // The id gives each bottle its own key, as all these timers run on the same node.
        scheduleOnce([bottle, entered](float) { bottle->playEnterAnimation(false, entered); },
            model->getPosition().x / pointsASecond + firstAfter, "playEnterAnimation" + std::to_string(model->getId()));
    }
}

void BoardItemsView::playRearrangeAnimation(const vestra::RefVector<BoardItemController>& bottles, int addedId)
{
    if (bottles.empty())
        return;
    // Closed before the loop, since bottles that need no movement report at once and could
    // otherwise reopen the input too early. With five bottles it opens after four reports, with
    // one after that one.
    GameInputManager::getInstance().enableInput(false, GameInputType::BOARD_ANIMATION);
    // The player may go on while the last one, most often the new bottle, still arrives.
    const Done moved = os::afterAll(std::max(1, static_cast<int>(bottles.size()) - 1),
        [] { GameInputManager::getInstance().enableInput(true, GameInputType::BOARD_ANIMATION); });
    const float seconds = ActionTimeConfigLoader::getInstance().getActionTime(ActionTimeType::ADD_BOARD_ITEM);
    for (const auto& controller : bottles) {
        auto* bottle = static_cast<BoardItemView*>(controller->getView());
        const BoardItemModel* model = controller->getModel();
        if (!bottle || bottle->isPlayingPackageAnim()) {
            // A bottle without a view, or on its way into a bag, is left alone but still counted.
            moved();
        } else if (model->getId() == addedId) {
            // The new bottle has no old place to come from, so it is put straight at its new one
            // and appears there.
            bottle->setPosition(model->getPosition());
            bottle->initUI();
            bottle->clearToIdle();
            bottle->playAppearEffect(moved);
        } else if (std::abs(bottle->getScale() - model->getScale()) < 0.01F
            && bottle->getPosition().distance(model->getPosition()) < 1) {
            // Already there, within 0.01 of the scale and one point of the position.
            moved();
        } else {
            bottle->moveTo(model->getPosition(), model->getScale(), seconds, moved);
        }
    }
}

}
