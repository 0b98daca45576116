/*
 * Lets the player choose one bottle and has the sort controller swap its units. startSwap() lifts
 * the views of the suitable bottles onto the effect node and waits for a touch, which onTouch()
 * turns into a choice or a cancellation. Either way _endSwap() first returns the views and the
 * input, and only then do the callbacks run. `touches` is set just during the choice, which tells
 * the destructor whether there is anything to put back.
 */
#include "src/tullo/play/moves/swap_manager.h"

#include "platform/base/completion.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/play/game_input_manager.h"

#include <algorithm>

namespace tullo {
namespace {

bool _isSwappable(const BoardItemController* bottle)
{
    const BoardItemModel* model = bottle->getModel();
    return model->getType() == BoardItemModelType::BOTTLE && !model->isEmpty() && !model->isUniformFilled() && bottle->getView()
        && !bottle->isBusy();
}

}

SwapManager::~SwapManager()
{
    if (touches)
        _endSwap();
}

bool SwapManager::hasSwappableBoardItem() const
{
    return std::ranges::any_of(sortController.getBoardItemControllers(), _isSwappable);
}

void SwapManager::startSwap(vestra::Node* effects, vestra::Node* label, Callback whenFinished, Callback whenSwapped)
{
    effectNode = effects;
    labelNode = label;
    finished = std::move(whenFinished);
    swapped = std::move(whenSwapped);

    BoardItemControllers candidates;
    std::ranges::copy_if(sortController.getBoardItemControllers(), std::back_inserter(candidates), _isSwappable);
    // Nothing has been changed yet at this point, so _endSwap() is not needed.
    if (candidates.empty())
        return finished(nullptr);

    // _endSwap() switches the input on again, so each way out of the choice must pass through it.
    GameInputManager::getInstance().enableInput(false, GameInputType::SWAP);
    for (BoardItemController* bottle : candidates)
        kivutils::changeNodeParent(bottle->getView(), effects);
    touches = vestra::TouchListener::create();
    touches->setSwallowTouches(true);
    touches->onTouchBegan = [this, candidates](vestra::Touch* touch, vestra::Event* event) {
        event->stopPropagation();
        onTouch(candidates, touch->getLocation());
        return true;
    };
    vestra::Director::getInstance()->getEventDispatcher()->addListener(touches, effects);
}

void SwapManager::onTouch(const BoardItemControllers& candidates, vestra::Vec2 point)
{
    const BoardItemControllers choice = candidates; // a copy, since _endSwap() destroys the listener that holds the list
    const auto hit = std::ranges::find_if(choice, [&](const auto& bottle) { return bottle->containsPoint(point); });
    if (hit != choice.end())
        return onClick(*hit);
    _endSwap();
    finished(nullptr);
}

void SwapManager::onClick(BoardItemController* bottle)
{
    _endSwap();
    // Checked again, since the bottle may have become busy or changed since the candidates were
    // collected.
    if (!_isSwappable(bottle))
        return finished(nullptr);
    // One count is for the animation, the other for the end() below. Even if the swap ends at
    // once, `finished` cannot run before `swapped` has returned.
    const Done end
        = os::afterAll(2, [finished = finished, bottle = vestra::RefPtr<BoardItemController>(bottle)] { finished(bottle); });
    sortController.swap(bottle->getId(), end);
    swapped(bottle);
    end();
}

void SwapManager::_endSwap()
{
    GameInputManager::getInstance().enableInput(true, GameInputType::SWAP);
    vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(std::exchange(touches, nullptr));
    if (labelNode)
        labelNode->setVisible(false);
    if (!effectNode)
        return;
    effectNode->setVisible(false);
    // The loop runs over a copy of the children, because changing a parent alters the list of the
    // effect node.
    if (sortController.getView())
        for (const auto& bottle : vestra::RefVector<vestra::Node>(effectNode->getChildren()))
            kivutils::changeNodeParent(bottle, sortController.getView());
}

}
