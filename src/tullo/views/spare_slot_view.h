// A slot beside the board. It shows the unit that it holds, and an advertisement as long as it is locked.
#pragma once

#include "src/tullo/play/spare_area_controller.h"
#include "src/tullo/views/bottle/water_view.h"

namespace tullo {

class SpareSlotView final : public ISpareSlotView {
public:
    explicit SpareSlotView(SpareSlotController* controller) : controller(controller) { }
    SpareSlotController* getController() const { return controller; }

    void initUI() override;
    void updateUI() override;
    void setClickCallback(Done callback) { clicked = std::move(callback); }
    bool isSelected() const override { return selected; }
    void setSelected(bool value) override;

    WaterViews pop(int count) override;
    void push(const WaterViews& added) override; // whoever pours moves the view here
    void playPopAnimation(int count, Done done) override; // the unit is gone at once
    void playRollbackAnimation(ColorId color, int change, Done done) override; // it is there again at once
    IWaterView* detachWaterView(vestra::Node* newParent) override;
    void setWaterView(IWaterView* view) override;

private:
    void placeWater();

    const vestra::RefPtr<SpareSlotController> controller;
    kivutils::ScriptScene scene;
    vestra::RefPtr<IWaterView> water;
    bool selected = false;
    Done clicked;
};

}
