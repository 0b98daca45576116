/*
 * Moves single units in and out of the spare slots and counts how many slots get unlocked. After a
 * push or a pop that moved a unit, the occupied flag is set again from the model's contents, so
 * that the two agree. The area connects the slots to its counter on construction and gives them
 * views in initView().
 */
#include "src/tullo/play/spare_area_controller.h"

#include "src/tullo/assert.h"

#include <algorithm>

namespace tullo {

Items SpareSlotController::pop(int count)
{
    tlo_assert(count == 1, "SpareSlotController::pop only support count == 1");
    tlo_assert(model->getItems().size() <= 1, "SpareSlotController model items.size() should be <= 1");
    // An empty slot yields an empty list, whatever count was asked for.
    if (model->isEmpty())
        return {};
    Items popped = model->pop(1);
    model->setOccupied(!model->isEmpty());
    return popped;
}

void SpareSlotController::push(const Items& items)
{
    tlo_assert(items.size() == 1, "spare slot can only push one item");
    tlo_assert(model->isEmpty(), "spare slot can only push unknown item");
    model->push(items);
    model->setOccupied(!model->isEmpty());
}

void SpareSlotController::unlock()
{
    // The model changes first, so the view and the callback already find the slot unlocked.
    model->setUnlock(true);
    if (view)
        view->updateUI();
    if (unlockCallback)
        unlockCallback();
}

SpareAreaController::SpareAreaController(const vestra::RefVector<SpareSlotModel>& slots)
{
    for (SpareSlotModel* slot : slots) {
        controllers.push_back(vestra::makeRef<SpareSlotController>(slot));
        // Runs on each unlock() call, so unlocking the same slot twice would count 2.
        controllers.back()->setUnlockCallback([count = newUnlockCount] { ++*count; });
    }
}

void SpareAreaController::initView(IGameView* gameView)
{
    view = gameView->createSpareAreaView();
    for (SpareSlotController* controller : controllers) {
        controller->initView(gameView);
        view->addChild(controller->getView());
    }
}

SpareSlotController* SpareAreaController::getController(int id) const
{
    auto found = std::find_if(controllers.begin(), controllers.end(), [&](auto& slot) { return slot->getId() == id; });
    return found == controllers.end() ? nullptr : found->get();
}

}
