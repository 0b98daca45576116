// A pour: the lifted bottle flies and tilts, its liquid arrives in another one, and it flies back.
#include "src/audio/kiv_wise.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/bottle/board_item_view.h"
#include "src/tullo/views/game_view.h"

#include <cmath>

namespace tullo {
namespace {

using vestra::Vec2;

void tellFlight(const kivutils::ScriptScene& scene, Vec2 from, Vec2 to)
{
    scene.set("P-飞行起点坐标X", from.x);
    scene.set("P-飞行起点坐标Y", from.y);
    scene.set("P-飞行终点坐标X", to.x);
    scene.set("P-飞行终点坐标Y", to.y);
}

}

// --- The giver ------------------------------------------------------------------------------------------------------

void BoardItemView::playPourAnimation(ColorId color, int count, Vec2 target, int level, std::function<void(bool)> reached,
    Done over, std::function<bool(Done)> mayWait)
{
    // The flight begins where the lifted bottle is drawn, so that it does not jump. The bottom
    // centre of the resting place serves when there is no such node. This must be read before the
    // lifted layer is let go.
    Vec2 start = bottomCentre();
    if (tlo_assert(selectedLayer.get(), "selectedLayer 不能为空") && selectedLayer->getBottleNode())
        start = selectedLayer->getBottleNode()->convertToWorldSpaceAR({});
    resortUnknownViews();
    selectedLayer.letGo();

    std::vector<ColorId> colors = getModel()->getColorIds(); // the model has given the units away already
    // With 1 unit left in the model and 2 given away, the layer starts with 3 colours, the given
    // ones on top. The size of this list is also the level told to the scene.
    colors.insert(colors.end(), static_cast<size_t>(count), color);
    BottleSpineView* layer = openLayer("水瓶类型A_开始倒水", colors);
    pourLayer = layer;
    layer->setPosition(convertToNodeSpace(start));
    moveToAnimationNode(layer, topmost);

    // The callback may be kept by someone else until the receiver is ready, so it is tied to this
    // view and looks up the layer only when it runs.
    const auto pour = vestra::guard(this, [this, reached = std::move(reached)](bool first) {
        if (reached)
            reached(first);
        if (pourLayer)
            pourLayer->getSpineLayer().run("倒水");
    });
    auto onArrived = [pour, mayWait = std::move(mayWait)] {
        // When mayWait returns true it has taken the callback and must run it later, or the bottle
        // hangs in the air. Otherwise the pour starts here. The flag passed on is true for a pour
        // that did not have to wait.
        if (!mayWait || !mayWait([pour] { pour(false); }))
            pour(true);
    };
    auto onOver = [this, layer, over = std::move(over)] {
        // The place is noted before the callback below, since playGoBackAnimation starts from it.
        // A layer that is no longer the current pour must not overwrite it.
        if (pourLayer.get() == layer)
            pourEndPosition = (layer->getBottleNode() ? layer->getBottleNode() : layer)->convertToWorldSpaceAR({});
        layer->releaseSpineLayer();
        if (over)
            over(); // begins the way back
        // If the callback has started no other movement, nothing would show the bottle, so the
        // resting one comes back.
        if (!isShownByLayer())
            backToIdle();
    };
    answer(layer, { { "开始倒水了", onArrived }, { "倒水结束了", onOver } }, "倒水");

    const kivutils::ScriptScene& script = layer->getSpineLayer();
    script.set("P-移动方向", start.x > target.x ? "左" : "右");
    tellFlight(script, start, target);
    script.set("P-倒水者可倒水位", count);
    script.set("P-接水者水位", level);
    script.set("P-水位", colors.size());
    script.set("P-水瓶排数", gameView ? gameView->getBoardItemGroupCount() : 0);
    script.run("开始倒水");
}

void BoardItemView::playGoBackAnimation(Vec2 from, Done putDown, Done idle)
{
    BottleSpineView* layer = openLayer("水瓶类型A_倒水结束", getModel()->getColorIds());
    goBackLayer = layer;
    // The new layer takes over exactly where the pouring one stopped, which needs the position
    // noted at the end of the pour.
    layer->setPosition(convertToNodeSpace(pourEndPosition));
    auto onPutDown = [this, layer, putDown = std::move(putDown)] {
        if (layer->isVisible()) // else another movement has begun
            moveUnknownViewsTo(layer);
        if (putDown)
            putDown();
    };
    ends[layer] = std::move(idle);
    auto onIdle = [this, layer] {
        endLayer(layer);
        // The callback for the end waits in the table under its layer and is told after that layer
        // has ended.
        tellEnd(layer);
    };
    answer(layer, { { "水瓶放下了", onPutDown }, { "回到待机", onIdle } }, "归位");

    const float width = GameConfigLoader::getInstance().boardItemSize.width * getModel()->getScale();
    // The target is shifted from the model position by half the scaled width. With a width of 80,
    // a scale of 0.5 and x at 100, the bottle lands at 120.
    const Vec2 home = getModel()->getPosition() + Vec2 { width / 2, 0 };
    const kivutils::ScriptScene& script = layer->getSpineLayer();
    script.set("P-移动方向", bottomCentre().x > from.x ? "左" : "右");
    script.set("P-水位", getUnitCount());
    tellFlight(script, from, getParent() ? getParent()->convertToWorldSpace(home) : home);
    moveToAnimationNode(layer, animationZOrder);
    script.run("放下");
}

// --- The receiver ---------------------------------------------------------------------------------------------------

// A pour into this bottle. If it finishes the bottle, it ends only when the liquid has arrived and the effect is over.
struct BoardItemView::Filling {
    vestra::Weak<BottleSpineView> layer; // weak, since the callbacks of the layer keep this object
    bool finishes;
    // Counts the ends still awaited: the liquid, and for a finishing pour the effect too. Either
    // may come last.
    int toCome;
};

void BoardItemView::playWaterInAnimation(
    float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled)
{
    // The covers are taken back to the resting bottle before the layer that carries them is let
    // go.
    if (selectedLayer)
        resortUnknownViews();
    selectedLayer.letGo();
    for (const PresentLayer* layer : { &goBackLayer, &rollbackLayer, &shuffleLayer, &appearLayer })
        layer->hide();
    // Earlier pours are only hidden and stay in the list until their own events end them. Their
    // listeners stop, so that the newest layer alone writes the water level.
    for (const auto& earlier : waterInLayers) {
        earlier->setVisible(false);
        earlier->stopWaterListener();
    }

    const bool finishes = controller->willFinish(color, before, count);
    BottleSpineView* layer = openLayer("水瓶类型A_接水", getModel()->getColorIds());
    // The level starts from the model only if no other pour is running. Otherwise the new layer
    // goes on from the height last reported, so the surface does not jump. This has to be checked
    // before the layer joins the list.
    if (waterInLayers.empty())
        waterLevel = static_cast<float>(before);
    waterInLayers.push_back(layer);
    layer->setWaterLevel(waterLevel);
    layer->setUpdateWaterLevelCallback([this](float level) { waterLevel = level; });
    latestWaterSkeleton = layer->getSpine();
    postPourSound(count);
    if (GameConfigLoader::getInstance().isBagMode() && positionNode)
        kivutils::changeNodeParent(layer, positionNode.get());
    layer->setLocalZOrder(-1); // behind the front of the bottle
    moveUnknownViewsTo(layer);
    // An earlier pour may already be finishing the bottle, and a later one must not clear that.
    finishing = finishing || finishes;

    const auto filling = std::make_shared<Filling>(layer, finishes, finishes ? 2 : 1);
    ends[layer] = std::move(done);
    // The filled callback reports the arrival of the liquid, and only for a pour that finishes the
    // bottle. The end of the whole pour is told separately by endFilling.
    auto onFilled = [this, filling, finishes, filled = std::move(filled)] {
        if (finishes && filled)
            filled();
        endFilling(filling);
    };
    // The bottle counts as unlocking from the breaking of the ice until the finish effect begins,
    // which keeps clicks away.
    auto onIceBreaks = [this, layer, state] {
        unlocking = true;
        playFinishAnimation(layer, "播放碎冰特效", state.isLastBottle, nullptr);
    };
    // The bottle is raised for the length of the effect and lowered in its callback, which also
    // counts as the second awaited end.
    auto onFinishes = [this, layer, state, filling] {
        unlocking = false;
        raise();
        playFinishAnimation(layer, "播放完成特效", state.isLastBottle, [this, filling] {
            lower();
            endFilling(filling);
        });
    };
    answer(layer, { { "这个瓶子接到水了", onFilled }, { "播放碎冰特效", onIceBreaks }, { "播放完成特效", onFinishes } }, "接水");

    const auto& config = GameConfigLoader::getInstance();
    const kivutils::ScriptScene& script = layer->getSpineLayer();
    script.set("P-倒水者可倒水位", count);
    script.set("P-接水者水位", before);
    script.set("P-接水颜色", ColorConfigLoader::getInstance().getColorName(color));
    script.set("P-达成同色", finishes);
    script.set("P-是否为冰底座", getModel()->getType() == BoardItemModelType::CLAY);
    script.set("P-是否为第一个水瓶倒水", state.isFirstPourer);
    script.set("P-是否最后一瓶", state.isLastBottle);
    // The starting height matters only where several pours may overlap in one bottle.
    if (config.poursOverlap())
        script.set("P-初始水位", initialHeight);
    script.run("接水");
}

void BoardItemView::endFilling(const std::shared_ptr<Filling>& filling)
{
    if (--filling->toCome)
        return;
    if (filling->finishes)
        finishing = false;
    // The layer may be gone by now. If not, the reference holds it while it leaves the list and
    // ends, since it is still needed to find its callback.
    if (const vestra::RefPtr<BottleSpineView> layer = filling->layer.get()) {
        std::erase(waterInLayers, layer);
        endLayer(layer);
        tellEnd(layer);
    }
}

void BoardItemView::postPourSound(int count) const
{
    const auto& config = GameConfigLoader::getInstance();
    using enum UiVersion::Sounds;
    const UiVersion::Sounds sounds = config.ui().sounds;
    if (sounds != secondWater && sounds != thirdWater && !config.isPourOptimize())
        return; // the scene plays its own sound
    // The level may lie between two units while an earlier pour is still rising, so it is rounded
    // up. A level of 1.3 with 2 units to come gives 2_4.
    const int from = static_cast<int>(std::ceil(waterLevel)), to = from + count;
    const std::string levels = std::to_string(from) + "_" + std::to_string(to);
    std::string event;
    // Filling an empty bottle with 4 units has an event of its own, with version 3, 2 or 1 by
    // sound set. Other pours name their two levels.
    if (from == 0 && to == 4)
        event = "au_gameplay_liquid_pourunit0tofull_v" + std::to_string(sounds == thirdWater ? 3 : sounds == secondWater ? 2 : 1);
    else if (sounds == thirdWater)
        event = "six_au_gameplay_liquid_pourunit_" + levels;
    else
        event = "Bottle_waterpour_" + levels + (sounds == secondWater ? "_v2" : "");
    KivWise::getInstance()->postEvent(event, true);
}

float BoardItemView::getWaterHeight() const
{
    // The skeleton is used only while a water layer is left, as it belongs to the latest of them.
    // At rest, or without the bone, the height is 0.
    skeleton::Bone* bone
        = latestWaterSkeleton && !waterInLayers.empty() ? latestWaterSkeleton->findBone("高度控制_程序控制") : nullptr;
    return bone ? bone->getY() : 0;
}

}
