/*
 * Shows a spare slot and at most one unit view in it. The view arrives by push, which only records
 * it, or by setWaterView, which also moves it under this node; it leaves by pop or
 * detachWaterView. For a rollback the slot does not move a view but builds a new one from the
 * model, so the model has to be up to date before that.
 */
#include "src/tullo/views/spare_slot_view.h"

#include "platform/engine/object/callbacks.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/assert.h"
#include "src/tullo/views/debug_label.h"

namespace tullo {

void SpareSlotView::initUI()
{
    addDebugLabel(this, *controller->getModel());
    auto onClick = [this] {
        if (const Done callback = clicked)
            callback();
    };
    scene = kivutils::ScriptScene::openOnce(this, "备用格子", { { "水瓶被点击了", vestra::guard(this, onClick) } });
    const vestra::Size size = controller->getModel()->getSize();
    if (scene)
        scene.node()->setPosition(size.width / 2, size.height / 2);
    updateUI();
    // Colour and count are ignored by the rollback, which reads the unit from the model, so
    // placeholders will do.
    if (!water && !controller->getModel()->isEmpty())
        playRollbackAnimation(noColor, 1, nullptr); // a resumed board may have a unit here
}

void SpareSlotView::updateUI()
{
    scene.set("P-显示广告图标", controller->getModel()->isUnlocked() ? "false" : "true");
    scene.run("更新UI");
}

void SpareSlotView::setSelected(bool value)
{
    selected = value;
    scene.set("P-选中", selected ? "true" : "false");
    scene.run("更新选中");
}

WaterViews SpareSlotView::pop(int count)
{
    tlo_assert(count == 1, "备用格子只能弹出一个水视图");
    // The slot may be empty here; the caller then gets an empty list.
    if (!tlo_assert(water, "备用格子没有水视图"))
        return {};
    // The local reference keeps the view alive when its parent lets go of it.
    const vestra::RefPtr<IWaterView> popped = std::exchange(water, nullptr);
    popped->removeFromParentAndCleanup(false);
    return { popped };
}

void SpareSlotView::push(const WaterViews& added)
{
    tlo_assert(!water, "备用格子只能有一个水视图");
    tlo_assert(added.size() == 1, "备用格子只能添加一个水视图");
    if (!added.empty())
        water = added.front();
}

void SpareSlotView::playPopAnimation(int, Done)
{
    if (const vestra::RefPtr<IWaterView> gone = std::exchange(water, nullptr))
        gone->removeFromParent();
}

void SpareSlotView::playRollbackAnimation(ColorId, int, Done)
{
    // The old view goes first in any case, so an empty model leaves an empty slot.
    playPopAnimation(1, nullptr);
    if (controller->getModel()->isEmpty())
        return;
    water = WaterView::create(controller->getModel()->getItems().front(), 0, 0);
    water->initUI();
    addChild(water);
    placeWater();
}

void SpareSlotView::setWaterView(IWaterView* view)
{
    // The slot takes its reference before the view leaves its old parent, which might have held
    // the last one.
    water = view;
    kivutils::changeNodeParent(view, this);
    placeWater();
}

void SpareSlotView::placeWater() { water->setPosition(controller->getModel()->getSize().width / 2, 100); }

IWaterView* SpareSlotView::detachWaterView(vestra::Node* newParent)
{
    // Held until the move is done. Afterwards the slot has no claim on the view, and the caller
    // gets a plain pointer.
    const vestra::RefPtr<IWaterView> detached = std::exchange(water, nullptr);
    kivutils::changeNodeParent(detached.get(), newParent);
    return detached;
}

}
