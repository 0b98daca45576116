// The spare slots below the board: each holds one unit.
#pragma once

#include "src/tullo/play/container_controller.h"

namespace tullo {

// Joins the model of one slot with its view. The view is set by initView(), while the model is
// there from the start, so the methods that move or count units work on the model alone.
class SpareSlotController : public ContainerController {
public:
    explicit SpareSlotController(SpareSlotModel* model) : model(model) { }

    void initView(IGameView* gameView) override { view = gameView->createSpareSlotView(this); }
    SpareSlotModel* getModel() const { return model; }
    ISpareSlotView* getView() const { return view.get(); }
    ContainerModel* getBaseModel() const override { return model; }
    IContainerView* getContainerView() const override { return view.get(); }

    bool isPickable() const override { return model->getItems().size() == 1; }
    Items pickItems() const override { return model->getItems(); }
    bool canPushItem() const { return model->isEmpty() && model->isUnlocked(); }
    // The bool becomes a number: 1 for an empty, unlocked slot and 0 otherwise, whatever the
    // colour.
    int countCanBePushed(ColorId) const override { return canPushItem(); }

    Items pop(int count) override; // the one unit, whatever the count
    void push(const Items& items) override;

    void unlock();
    // Holds one callback; setting another replaces the counting that SpareAreaController installs.
    void setUnlockCallback(Done callback) { unlockCallback = std::move(callback); }

private:
    const vestra::RefPtr<SpareSlotModel> model;
    vestra::Weak<ISpareSlotView> view;
    Done unlockCallback;
};

// Holds the slot controllers in the order of the models passed in. Its constructor installs the
// unlock counting, so an unlock is counted even before initView() has created the views.
class SpareAreaController {
public:
    explicit SpareAreaController(const vestra::RefVector<SpareSlotModel>& slots);
    void initView(IGameView* gameView);
    IAreaView* getView() const { return view.get(); }

    const vestra::RefVector<SpareSlotController>& getSpareSlotControllers() const { return controllers; }
    SpareSlotController* getController(int id) const; // null when there is none
    int getNewUnlockCount() const { return *newUnlockCount; } // slots unlocked during the level

private:
    vestra::RefVector<SpareSlotController> controllers;
    vestra::Weak<IAreaView> view;
    std::shared_ptr<int> newUnlockCount = std::make_shared<int>(0); // counted by the slots, which may live longer
};

}
