/*
 * Plays one movement of a bottle by answering the calls of a scene's script. hear() sorts them:
 * bindNode() keeps nodes, numbers are stored until a play call hands them to playLevel(),
 * bindSlotColor() paints slots of liquid, and other calls go to the handler. initUI() has to come
 * before the script runs, because slots are painted and bones placed at the moment the script
 * names them. waterLevel is the state shared by the bones, the running rise or fall and the
 * callback.
 */
#include "src/tullo/views/bottle/bottle_spine_view.h"

#include "platform/engine/action/instant_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/kiv_core/text.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"

#include <cstdlib>
#include <set>

namespace tullo {
namespace {

using kivutils::ScriptCall;

// The position in this array is the index into layerColors, so the order must stay bottom first.
constexpr std::array layerSlots { "水_层级1_调色", "水_层级2_调色", "水_层级3_调色", "水_层级4_调色" };
constexpr std::array surfaceSlots { "水_水面上层_调色", "水_水面下层_调色" };
constexpr std::array lightSlots { "水_水面光_调色", "水_水面光2_调色" };

// Slots in the colour of the top unit.
const std::set<std::string> topSlots { "出水口_调色", "水_水面上层_调色", "水_水面下层_调色", "水_水面上层_调色2", "倒出_调色",
    "水花_1_调色", "水花_2_调色" };
// With a baked animation these names are not painted and reach the handler instead.
const std::set<std::string> topSlotsOfSkeletons { "水花_3_调色", "水花_4_调色", "水滴_调色" };

constexpr std::array layerOrderComplaints { "第二层水节点绑定时，必须已经绑定第一层水节点",
    "第三层水节点绑定时，必须已经绑定第二层水节点", "第四层水节点绑定时，必须已经绑定第三层水节点" };

}

BottleSpineView* BottleSpineView::create(const std::string& sceneFile)
{
    auto* view = vestra::createWith<BottleSpineView>(&Node::init);
    auto hear = vestra::guard(view, [view](const ScriptCall& call) { view->hear(call); });
    view->scene = kivutils::ScriptScene::open(view, sceneFile, { { "", hear } });
    return view;
}

// Whoever creates a layer has to call releaseSpineLayer() before the last reference goes.
BottleSpineView::~BottleSpineView() { tlo_assert(released, "not destroyed!"); }

void BottleSpineView::initUI(vestra::Node* bottle, const std::vector<ColorId>& colors)
{
    bottle->addChild(this);
    setPosition(GameConfigLoader::getInstance().boardItemSize.width * 0.5F, 0);
    layerColors = colors;
    // Each colour is one unit, so three colours stand at level 3.
    waterLevel = static_cast<float>(colors.size());
}

void BottleSpineView::releaseSpineLayer()
{
    // A second call does nothing. The removal is an action, so it has to be started after
    // stopAllActions(), which would cancel it. Unscheduling also ends a running rise or fall
    // without its last step.
    if (std::exchange(released, true))
        return;
    setVisible(false);
    unscheduleAllCallbacks();
    stopAllActions();
    runAction(vestra::RemoveSelf::create());
}

// --- What the script tells ------------------------------------------------------------------------------------------

void BottleSpineView::hear(const ScriptCall& call)
{
    if (released || bindNode(call))
        return;
    // These numbers only wait here, so the script has to send them before the play call that uses
    // them.
    if (call.name == "接水者水位" || call.name == "回退初始水位")
        receiverLevel = kivcore::leadingInt(call.value);
    else if (call.name == "倒水者可倒水位" || call.name == "水位改变值")
        levelChange = kivcore::leadingInt(call.value);
    else if (call.name == "水位上升动画播放") {
        // The rise starts from the present waterLevel; the stored numbers give only its target,
        // cut at the units a scene has places for. A receiver at 3 that gets 2 more ends at 4, not
        // 5.
        const bool normal = call.value == "是";
        playLevel(normal ? "水位上升_程序控制" : "满水柱水位上升_程序控制",
            WaterConfigLoader::getInstance().getWaterInFrames(normal),
            std::min(receiverLevel + levelChange, static_cast<int>(unitsShown)));
    } else if (call.name == "水位回退动画播放") {
        // Unlike a rise, this first jumps to the stored start. The change is added here too, so a
        // start of 3 goes down to 1 with a change of -2.
        waterLevel = static_cast<float>(receiverLevel);
        playLevel("回退_程序控制", WaterConfigLoader::getInstance().getRollbackFrames(), receiverLevel + levelChange);
    } else if (call.name != "初始水位" && !bindSlotColor(call.name)) {
        // Only names that bindSlotColor() has not painted arrive here. The copy keeps the running
        // function alive while it replaces the member.
        if (const Handler kept = handler) // it may set another one
            kept(call);
    }
}

bool BottleSpineView::bindNode(const ScriptCall& call)
{
    if (call.name == "绑定bake节点")
        bakeHelper.setBake(call.node);
    else if (call.name == "绑定spine节点") {
        // A level set before the skeleton was bound has moved no bones yet, so it is applied now.
        spineHelper.setSpine(call.node);
        showLevel();
    } else if (call.name == "绑定位置坐标")
        bottleNode = call.node;
    else if (call.name == "水瓶前层绑定节点")
        frontNode = call.node;
    else if (call.name == "水瓶后层绑定节点")
        backNode = call.node;
    else
        return layerNodes.bind(call, layerOrderComplaints);
    return true;
}

void BottleSpineView::setLayerNode(int index, vestra::Node* node)
{
    // A negative index turns into a huge size_t and finds no place, just like one that is too
    // high.
    vestra::Node* place = layerNodes.get(static_cast<size_t>(index));
    if (!tlo_assert(place, "水层索引超出范围"))
        return;
    // Without this reference, leaving the parent could destroy the node before it is added again.
    const vestra::RefPtr<vestra::Node> kept(node);
    node->removeFromParentAndCleanup(false); // its script goes on
    place->addChild(node);
}

// --- Colours --------------------------------------------------------------------------------------------------------

vestra::Color4F BottleSpineView::colorOf(size_t layer) const
{
    vestra::Color4F color = ColorConfigLoader::getInstance().getColor(layerColors[layer]);
    // Alphas count only for skeletons, and a unit beyond the end of the list keeps the alpha of
    // its configured colour.
    if (!bakeHelper.getBake() && layer < layerColorsAlpha.size())
        color.a = layerColorsAlpha[layer];
    return color;
}

// Colours a slot that shows liquid. Returns false for any other name.
bool BottleSpineView::bindSlotColor(const std::string& slot)
{
    // A baked animation takes precedence when both are bound. With neither, the name is left for
    // the handler.
    const bool isBaked = bakeHelper.getBake();
    if (!isBaked && !spineHelper.getSpine())
        return false;
    const bool isLight = std::ranges::count(lightSlots, slot);
    const bool isTop = isLight || topSlots.contains(slot) || (!isBaked && topSlotsOfSkeletons.contains(slot));
    // Equals layerSlots.size() when the name is not a unit's slot.
    const auto layer = static_cast<size_t>(std::ranges::find(layerSlots, slot) - layerSlots.begin());
    if (!isTop && layer == layerSlots.size())
        return false;

    SlotPainter& painter = isBaked ? static_cast<SlotPainter&>(bakeHelper) : spineHelper;
    // Slots without liquid are hidden: with two colours, the slots of the third and fourth unit
    // go. The check also keeps the indices below inside layerColors.
    if (layerColors.empty() || (!isTop && layer >= layerColors.size()))
        painter.hideSlot(slot);
    else if (isLight)
        painter.setColor(slot, ColorConfigLoader::getInstance().getSurfaceColor(layerColors.back()));
    else
        painter.setColor(slot, colorOf(isTop ? layerColors.size() - 1 : layer));
    return true;
}

void BottleSpineView::setLayerColorsAlpha(const std::vector<float>& alphas)
{
    // Kept even without a skeleton, so that slots bound later still get their alpha.
    layerColorsAlpha = alphas;
    if (!spineHelper.getSpine() || layerColors.empty())
        return;
    for (size_t i = 0; i < std::min({ layerColors.size(), alphas.size(), layerSlots.size() }); ++i)
        bindSlotColor(layerSlots[i]);
    // The surface has the alpha of the top unit, so it is repainted only if the list reaches that
    // far. With three colours and two alphas, just the two lower units change.
    if (alphas.size() >= layerColors.size())
        for (const char* slot : surfaceSlots)
            bindSlotColor(slot);
    for (const char* slot : lightSlots)
        bindSlotColor(slot);
}

// --- The level ------------------------------------------------------------------------------------------------------

void BottleSpineView::setWaterLevel(float level)
{
    waterLevel = level;
    showLevel();
}

void BottleSpineView::showLevel()
{
    skeleton::SkeletonAnimation* spine = spineHelper.getSpine();
    if (!spine)
        return;
    // waterLevel may lie between two units; the configuration interpolates the place. A skeleton
    // that lacks one of the bones still gets the other one set.
    const WaterLevelProperty place = WaterConfigLoader::getInstance().getWaterLevelProperty(waterLevel);
    if (skeleton::Bone* height = spine->findBone("高度控制_程序控制"))
        height->setY(place.height);
    if (skeleton::Bone* surface = spine->findBone("缩放控制_程序控制")) {
        surface->setScaleX(place.scaleX);
        surface->setScaleY(place.scaleY);
        surface->setX(place.offsetX);
        surface->setY(place.offsetY);
    }
}

void BottleSpineView::playLevel(const char* animation, Frames frames, int target)
{
    skeleton::SkeletonAnimation* spine = spineHelper.getSpine();
    if (!spine)
        return;
    // Puts the bones at the starting level at once, as the first step of the run comes only after
    // the start frame.
    showLevel();
    const PlayedTrack track { spine, spine->setAnimation(0, animation, false) };
    const float from = waterLevel, way = static_cast<float>(target) - from;
    // Goes from the starting level to the target in proportion to the share: from 1 to 3, a share
    // of 0.25 gives 1.5. The key is the one stopWaterListener() uses, and stopping there leaves
    // the liquid at the level it has reached.
    runWithTrack(this, "waterListener", track, frames, [this, from, way](float share) {
        waterLevel = from + way * share;
        if (levelChanged)
            levelChanged(waterLevel);
        showLevel();
    });
}

}
