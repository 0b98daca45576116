// What happens to one bottle alone: lifted, clicked, added, revealed, finished, undone, shuffled.
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/bottle/board_item_view.h"
#include "src/tullo/views/game_view.h"

#include <algorithm>

namespace tullo {
namespace {

// With five steps the fade takes six calls, at alpha 0, 0.2, 0.4, 0.6, 0.8 and 1, one for each
// interval.
constexpr char revealKey[] = "showTopUnknownItemsAlpha";
constexpr float revealInterval = 0.025F;
constexpr int revealSteps = 5;

}

// --- Lifted, and put back ---------------------------------------------------------------------------------------------

void BoardItemView::setSelected(bool selected)
{
    // A bottle that has no lifted layer cannot be put back, and the code below relies on the layer
    // being there.
    if (!selected && !selectedLayer)
        return;
    // If the bottle is picked again while it is still sinking, its layer is reused and only the
    // script changes direction.
    if (selected && !selectedLayer) {
        for (const PresentLayer* layer : { &goBackLayer, &rollbackLayer, &shuffleLayer })
            layer->hide();
        for (const auto& layer : waterInLayers)
            layer->setVisible(false);
        BottleSpineView* layer = openLayer("水瓶类型A_选中倒水瓶", getModel()->getColorIds());
        selectedLayer = layer;
        // The flag is read when the event arrives, not now. A bottle that was lifted again in the
        // meantime keeps its layer.
        auto onIdle = [this, layer] {
            if (!lifted)
                endLayer(layer);
        };
        answer(layer, { { "回到待机", onIdle } }, "选中倒水者");
        moveUnknownViewsTo(layer);
    }
    lifted = selected;
    const kivutils::ScriptScene& script = selectedLayer->getSpineLayer();
    script.set("P-水位", getUnitCount());
    script.set("P-水瓶排数", gameView ? gameView->getBoardItemGroupCount() : 0);
    moveToAnimationNode(selectedLayer.get(), topmost);
    if (script)
        script.scripts()->stopAllTressilTree(); // it may still be on its way up or down
    script.run(selected ? "选中倒水者" : "取消选中");
}

// --- Clicked, with nothing to give --------------------------------------------------------------------------------------

bool BoardItemView::canPlayClickAnim() const
{
    // While a callback for leaving the board is still stored, the bottle counts as busy, as it
    // does during a click, an unlock or a shuffle.
    const bool busy = clickAnimPlaying || unlocking || shuffling || beingCollected || over.left;
    return getModel()->isVisible() && !busy && !(finishing && controller->isFinished());
}

void BoardItemView::playClickAnimation(Done done)
{
    // A refused click drops its callback, so a caller that depends on it has to ask
    // canPlayClickAnim first.
    if (!canPlayClickAnim())
        return;
    // Other movements are stopped before the flag is set and the layer opened, and their callbacks
    // are told only once the click is running.
    const Done tellMissed = interrupt();
    clickAnimPlaying = true;
    BottleSpineView* layer = openLayer("选中倒水瓶", getModel()->getColorIds());
    clickLayer = layer;
    auto onIdle = [this, layer, done = std::move(done)] {
        // The flag falls and the layer ends before the callback runs, so the callback may start
        // the next movement on this bottle.
        clickAnimPlaying = false;
        endLayer(layer);
        if (done)
            done();
    };
    answer(layer, { { "回到待机", onIdle } });
    layer->getSpineLayer().set("P-点击顺序", 1);
    layer->getSpineLayer().run(getModel()->isEmpty() ? "点击空瓶" : "点击完成瓶");
    tellMissed();
}

// --- Added to the board -------------------------------------------------------------------------------------------------

void BoardItemView::playAppearEffect(Done done)
{
    BottleSpineView* layer = openLayer("加瓶子特效", getModel()->getColorIds());
    appearLayer = layer;
    auto onShown = [this, layer, done = std::move(done)] {
        endLayer(layer);
        if (done)
            done();
    };
    answer(layer, { { "加瓶子_出现动画播放完毕了", onShown } });
}

// --- Filled with one colour ---------------------------------------------------------------------------------------------

void BoardItemView::playFinishAnimation(BottleSpineView* layer, const std::string& effectName, bool isLastBottle, Done done)
{
    // Other effects are left to the kinds that override this method, as ClayView does for breaking
    // ice. Here they are ignored and the callback is not run.
    if (effectName != "播放完成特效")
        return;
    // Without a layer the effect stands in front of the resting bottle.
    vestra::Node* host = layer ? layer->getFrontNode() : frontLayerNode.get();
    // The callback still runs when there is nowhere to show the effect, so that a pour waiting for
    // it can end.
    if (!tlo_assert(host, "倒水完成特效前层未绑定")) {
        if (done)
            done();
        return;
    }
    const auto& config = GameConfigLoader::getInstance();
    const kivutils::ScriptScene effect = openEffect(host, "倒水完成特效", "特效播放完毕", std::move(done));
    effect.set("P-是否最后一瓶", isLastBottle);
    // The colour of the top unit is used only for template type 2 with the succeed page setting
    // off; otherwise the effect has one fixed colour. An empty bottle has no top unit, so nothing
    // is set for it.
    if (config.getTemplateType() != 2 || config.isSucceedPageADEnable())
        effect.set("P-完成颜色", "青");
    else if (!getModel()->isEmpty())
        effect.set("P-完成颜色", ColorConfigLoader::getInstance().getColorName(getModel()->getColorIds().back()));
    effect.run("初始化");
}

// --- Hidden units -------------------------------------------------------------------------------------------------------

// A quick player may have poured onto the revealed units meanwhile, so they are looked for below the top as well.
void BoardItemView::showTopUnknownItems(int count)
{
    pendingUnlockCount = 0;
    for (int i = getUnitCount() - 1; i >= 0 && count > 0; --i) {
        const ItemModel* unit = getModel()->getItems()[static_cast<size_t>(i)];
        // The reference keeps the cover alive while it is erased from the list below.
        const vestra::RefPtr<UnknownView> cover(findUnknownView(unit->getId()));
        // A unit is ready to be revealed when the model no longer calls it unknown but a cover
        // still lies on it.
        if (!cover || unit->isUnknown())
            continue;
        if (static_cast<size_t>(i) < waterViews.size())
            waterViews[static_cast<size_t>(i)]->refresh();
        std::erase(unknownViews, cover);
        // The cover leaves the list at once, so a second search cannot find it, but it stays in
        // the scene until its own animation is over.
        cover->playUnlockAnimation([cover = cover.get()] { cover->removeFromParent(); });
    }
}

void BoardItemView::playUnknownUnlockAnimation(int count, Done done)
{
    if (count < 1)
        return;
    // The fade is drawn on the layer of the bottle that flies back. Without one the covers open
    // straight away and the callback follows at once.
    if (!goBackLayer) {
        showTopUnknownItems(count);
        if (done)
            done();
        return;
    }
    takeAndRun(revealed); // ends an earlier reveal, which this one replaces
    revealed = std::move(done);
    pendingUnlockCount = count;
    goBackLayer->setLayerColors(getModel()->getColorIds());
    // The timer has a fixed key, so a running fade is stopped before the new one starts. The step
    // count lives inside the new callback and begins at 0.
    unschedule(revealKey);
    schedule([this, count, step = 0](float) mutable { revealStep(count, step++); }, revealInterval, revealKey);
}

// The real colours fade in on the bottle that flies back.
void BoardItemView::revealStep(int count, int step)
{
    // If the returning layer has gone in the middle of the fade, the remaining steps are skipped
    // and the covers open now.
    if (goBackLayer) {
        const int units = getUnitCount();
        std::vector<float> alphas(static_cast<size_t>(units), 1.F);
        // The top units stand at the end of the list, so it is filled from behind. With 4 units, a
        // count of 2 and step 3 the alphas become 1, 1, 0.6, 0.6. The minimum keeps the fill
        // inside the list.
        std::fill_n(alphas.rbegin(), std::min(count, units), static_cast<float>(step) / revealSteps);
        goBackLayer->setLayerColorsAlpha(alphas);
        if (step < revealSteps)
            return;
    }
    // The timer stops before the callback is told, as the callback may begin another reveal under
    // the same key.
    unschedule(revealKey);
    showTopUnknownItems(count);
    if (goBackLayer)
        goBackLayer->getSpineLayer().run("刷新");
    takeAndRun(revealed);
}

// A plain bottle has nothing to unlock. The kinds with a cover override this.
void BoardItemView::playUnlockAnimation(Done done)
{
    if (done)
        done();
}

// --- An undo ------------------------------------------------------------------------------------------------------------

void BoardItemView::playRollbackAnimation(ColorId color, int change, Done done)
{
    if (selectedLayer)
        setSelected(false);
    goBackLayer.hide();
    rollbackLayer.hide(); // it still ends by itself

    std::vector<ColorId> colors = getModel()->getColorIds();
    const int units = getUnitCount();
    // The model already holds the state after the undo. A change of -2 with 2 units left means the
    // bottle held 4 before, so 2 units of the given colour are put back on top for the scene to
    // drain.
    colors.insert(colors.end(), static_cast<size_t>(std::max(0, -change)), color); // they are drained first
    BottleSpineView* layer = openLayer("水瓶类型A_选中倒水瓶", colors);
    rollbackLayer = layer;
    auto onIdle = [this, layer, done = std::move(done)] {
        if (done)
            done();
        endLayer(layer);
    };
    answer(layer, { { "回到待机", onIdle } }, "回退");
    moveUnknownViewsTo(layer);
    // Both directions use the same two levels. With 2 units and a change of -2 they are 4 and 2;
    // with 3 units and a change of 1 they are 3 and 2.
    layer->getSpineLayer().set("P-目标水位", std::max(units, units - change)); // the higher level
    layer->getSpineLayer().set("P-水位", std::min(units, units - change)); // the lower one
    // A positive change means that units came back, so this bottle was the giver; otherwise it was
    // the receiver and loses them.
    layer->getSpineLayer().run(change > 0 ? "倒水者回退" : "接水者回退");
}

// --- Another order of the units -----------------------------------------------------------------------------------------

void BoardItemView::playShuttleAnimation(
    const std::vector<ColorId>& oldColors, const std::vector<int>& oldItemIds, int revealed, Done done)
{
    // A second call during a shuffle is ignored together with its callback. Note that the
    // parameter for the number of revealed units hides the member of the same name, which is a
    // callback.
    if (std::exchange(shuffling, true))
        return;
    raise();
    shuffleLayer.letGo();
    BottleSpineView* layer = openLayer("水瓶类型A_重置", oldColors);
    shuffleLayer = layer;

    // The layer opens with the old colours and the covers at their old units. Only when the scene
    // begins to reorder do the colours, water views and covers take the new order from the model.
    auto onReordered = [this, layer, revealed] {
        layer->setLayerColors(getModel()->getColorIds());
        initWaterViews();
        if (revealed > 0)
            showTopUnknownItems(revealed);
        moveUnknownViewsTo(layer);
    };
    // Whether the bottle is finished is settled here, at the start of the shuffle, and not when
    // the event arrives.
    auto onOver = [this, layer, done, finishes = controller->isFinished()] {
        resortUnknownViews();
        if (!finishes)
            return endShuffle(layer, done);
        // A finished bottle goes through one more scene. The shuffle stays open until that scene
        // reports its end, so the effect itself needs no callback.
        finishing = true;
        layer->getSpineLayer().run("重置颜色_同色已完成");
        playFinishAnimation(layer, "播放完成特效", false, nullptr);
    };
    auto onFinished = [this, layer, done] {
        finishing = false; // the effect goes with the layer
        endShuffle(layer, done);
        // The local callback has the same name as the method, so the method has to be called
        // through this.
        this->onFinished(true);
    };
    answer(
        layer, { { "开始重置", onReordered }, { "重置颜色排序完成了", onOver }, { "重置颜色后水同色了", onFinished } }, "重置");
    moveUnknownViewsTo(layer, oldItemIds);
    layer->getSpineLayer().set("P-水位", getUnitCount());
    layer->getSpineLayer().run("重置颜色排序");
}

void BoardItemView::endShuffle(BottleSpineView* layer, const Done& done)
{
    // The state is put right before the callback runs, so whoever is told finds a bottle that can
    // move again.
    shuffling = false;
    endLayer(layer);
    lower();
    if (done)
        done();
}

}
