/*
 * Chooses the view for a board item from its type and the bag mode, and gives bottles in paper, on
 * ice, in ice or behind an advertisement their own behaviour. The covers are scenes opened on the
 * front and back nodes of the bottle once its idle scene is bound. From there, clicks, number
 * changes and unlocking run functions in these scenes, whose events come back as callbacks. The
 * flags for clicking and unlocking are shared with BoardItemView, which refuses clicks while they
 * are set. Whatever a cover does not change is passed on to the base class.
 */
#include "src/tullo/views/bottle/bottle_kinds.h"

#include "platform/base/completion.h"
#include "src/kiv_core/log.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/scene_files.h"
#include "src/tullo/views/special/heart_view.h"

#include <cstdlib>

namespace tullo {
namespace {

using enum BoardItemModelType;
using kivutils::ScriptCall;
using kivutils::ScriptScene;

const std::string& colorNameOf(const BoardItemModel* bottle)
{
    return ColorConfigLoader::getInstance().getColorName(bottle->getColor());
}

template <typename View> IBoardItemView* make(BoardItemController* controller, GameView* gameView)
{
    return vestra::adoptForFrame(new View(controller, gameView));
}

}

IBoardItemView* createBoardItemView(BoardItemController* controller, GameView* gameView)
{
    const bool bags = GameConfigLoader::getInstance().isBagMode();
    const BoardItemModel* model = controller->getModel();
    switch (model->getType()) {
    case BOTTLE: return make<BottleView>(controller, gameView);
    case AD_BOTTLE: return make<ADView>(controller, gameView);
    case CURTAIN:
        // In the bag mode a curtain with a colour is shown as a block of ice, so PlasterView can
        // meet a model of type CURTAIN.
        if (bags && model->getColor() != noColor)
            return make<PlasterView>(controller, gameView);
        return make<CurtainView>(controller, gameView);
    case CLAY:
        if (!bags)
            return make<ClayView>(controller, gameView);
        break;
    case PLASTER:
        if (!bags)
            return make<PlasterView>(controller, gameView);
        break;
    case COMPLICATED:
        if (bags)
            return make<HeartView>(controller, gameView);
        break;
    default: break;
    }
    // Reached by unlisted types and by those that do not exist in the current mode, such as CLAY
    // with bags or COMPLICATED without. The caller then gets null.
    tlo_assert(false, "BoardItemModel type error!");
    return nullptr;
}

// --- In a paper bag ---------------------------------------------------------------------------------------------------

void CurtainView::tell(const ScriptScene& part) const
{
    part.set("P-标签水瓶颜色", colorNameOf(getModel()));
    part.set("P-解锁颜色", colorNameOf(getModel()));
    part.set("P-水瓶标签数值", getModel()->getNumber());
}

void CurtainView::onIdleSceneBound()
{
    // The idle scene may be bound while a bag is already on, or when the model is no longer a
    // curtain. In both cases no new bag is put on.
    if (!front && frontLayerNode && backLayerNode && getModel()->getType() == CURTAIN)
        showBag("_待机", "初始化", [] {});
}

// The cover's scenes report the end of the animation: both of them in the bag mode, only the front one in the plain mode.
void CurtainView::showBag(const std::string& suffix, const std::string& function, Done ended)
{
    // Both parts share one counter. In the bag mode the callback waits for the second report,
    // while in the plain mode the report of the front part is enough.
    const Done over = os::afterAll(GameConfigLoader::getInstance().isBagMode() ? 2 : 1, vestra::guard(this, std::move(ended)));
    const auto open = [&](vestra::Node* host, const std::string& name) {
        ScriptScene part = ScriptScene::open(
            host, sceneFile(name + suffix), { { "牛皮袋解锁动画播放完毕", over }, { "牛皮袋点击动画播放完毕", over } });
        tell(part);
        return part;
    };
    // The old parts are closed before the new ones open, so two bags never stand on the bottle.
    removeBag();
    front = open(frontLayerNode.get(), "纸袋前层");
    back = open(backLayerNode.get(), "纸袋后层");
    // Both parts are open and know their values before either one runs, so front and back start
    // together.
    for (const ScriptScene& part : { front, back })
        part.run(function);
}

void CurtainView::removeBag()
{
    front.close();
    back.close();
}

void CurtainView::playUnlockAnimation(Done done)
{
    unlocking = true;
    raise();
    // The bag is removed and the flag cleared before the callback, which therefore finds a free
    // bottle.
    showBag("", "初始化", [this, done = std::move(done)] {
        unlocking = false;
        lower();
        removeBag();
        if (done)
            done();
    });
}

void CurtainView::stopAllActionsAndBackToIdle(bool settle)
{
    // A bottle that merely settles must not cut off its unlocking, because the bag scenes still
    // have to report their end.
    if (settle && unlocking)
        return;
    // Outside the bag mode a full stop takes the bag off; in the bag mode it stays on.
    if (!settle && !GameConfigLoader::getInstance().isBagMode())
        removeBag();
    BoardItemView::stopAllActionsAndBackToIdle(settle);
}

void CurtainView::playClickAnimation(Done done)
{
    // Once the model is no longer a curtain there is no bag to move, and the plain click is
    // played.
    if (getModel()->getType() != CURTAIN)
        return BoardItemView::playClickAnimation(std::move(done));
    if (!canPlayClickAnim())
        return;
    clickAnimPlaying = true;
    // The click needs the full bag scenes, which replace the resting ones. When they are over, the
    // resting bag is put back on.
    showBag("", "点击", [this, done = std::move(done)] {
        clickAnimPlaying = false;
        showBag("_待机", "初始化", [] {});
        if (done)
            done();
    });
}

void CurtainView::updateNumber(Done done)
{
    // The variables are set first, since the function run next draws the label from them. The
    // callback does not wait for that.
    tell(front);
    front.run("更新水瓶数值标签");
    if (done)
        done();
}

// --- On ice -----------------------------------------------------------------------------------------------------------

void ClayView::onIdleSceneBound()
{
    // Once the ice has broken, binding the idle scene again must not bring it back.
    if (front || broken || !frontLayerNode || !backLayerNode)
        return;
    front = ScriptScene::open(frontLayerNode.get(), sceneFile("冰块_破碎版"));
    back = ScriptScene::open(backLayerNode.get(), sceneFile("冰块_破碎版_后层"));
    front.run("初始化");
    back.run("初始化");
}

// Liquid arrives on a layer behind the bottle at rest, and the ice has to stand behind that.
void ClayView::playWaterInAnimation(
    float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled)
{
    BoardItemView::playWaterInAnimation(initialHeight, color, before, count, state, std::move(done), std::move(filled));
    if (waterInLayers.empty())
        return;
    // The base class has just added the layer of this pour, so the last one in the list is the
    // right parent. The early return above covers an empty list.
    kivutils::changeNodeParent(back.node(), waterInLayers.back());
    if (back)
        back.node()->setLocalZOrder(-1);
}

void ClayView::backToIdle()
{
    // The back of the ice may still hang on a water layer. It returns to the resting bottle first,
    // or it would not be seen behind it.
    kivutils::changeNodeParent(back.node(), backLayerNode.get(), {});
    BoardItemView::backToIdle();
}

void ClayView::playFinishAnimation(BottleSpineView* layer, const std::string& effect, bool isLastBottle, Done done)
{
    if (effect != "播放碎冰特效")
        return BoardItemView::playFinishAnimation(layer, effect, isLastBottle, std::move(done));
    // This is noted for onIdleSceneBound, and the whole ice is closed before the pieces open in
    // its place.
    broken = true;
    front.close();
    back.close();
    if (!tlo_assert(layer->getFrontNode() && layer->getBackNode(), "冰块破碎特效前层或后层未绑定"))
        return;
    raise();
    const ScriptScene pieces = openEffect(layer->getFrontNode(), "冰块_破碎版碎裂_前", "破碎版冰块碎裂了", std::move(done));
    const ScriptScene behind = ScriptScene::open(layer->getBackNode(), sceneFile("冰块_破碎版碎裂_后"));
    pieces.run("初始化");
    behind.run("初始化");
}

// --- In a block of ice ------------------------------------------------------------------------------------------------

void PlasterView::onIdleSceneBound()
{
    if (ice || unlockStarted || !frontLayerNode)
        return;
    // The two values are needed in two ways: set on the scene directly, and given to a script that
    // asks for them. The setter is passed in, so both ways send the same values.
    const auto tell = [this](const auto& set) {
        set("P-标签贴纸颜色", colorNameOf(getModel()));
        set("P-标签贴纸数值", std::to_string(getModel()->getNumber()));
    };
    // The resting bottle was hidden for the click, so it is shown again before the caller is told.
    auto onClicked = [this] {
        backToIdle();
        clickAnimPlaying = false;
        takeAndRun(clicked);
    };
    ice = ScriptScene::open(frontLayerNode.get(), sceneFile("冰块_完整版"),
        {
            { "冰块点击动画结束", vestra::guard(this, onClicked) },
            { "标签贴纸动画_退出播放完毕", vestra::guard(this, [this] { takeAndRun(stickerGone); }) },
            { kivutils::ScriptRow::wantsVariables,
                vestra::guard(this,
                    [tell](const ScriptCall& call) {
                        tell([&](const char* name, const std::string& value) { call.scripts->setCoderDataVar(name, value); });
                    }) },
        });
    tell([this](const char* name, const std::string& value) { ice.set(name, value); });
    ice.run("初始化");
}

void PlasterView::updateNumber(Done done)
{
    // A change from 3 to 2 is reported at once. At 0 the sticker leaves, and the callback waits
    // for the event that says so. It is stored before the scene runs, so the event finds it.
    const bool staysOn = getModel()->getNumber() > 0;
    if (!staysOn)
        stickerGone = std::move(done); // when the sticker has left
    else if (done)
        done();
    ice.set("P-标签贴纸数值", getModel()->getNumber());
    ice.run("刷新贴纸数值");
}

void PlasterView::playUnlockAnimation(Done done)
{
    // Only the first call unlocks; later ones do nothing, and their callbacks are dropped.
    if (std::exchange(unlockStarted, true))
        return;
    ice.close();
    const auto& config = GameConfigLoader::getInstance();
    // Plain mode may be set up without breaking ice. Then the block simply disappears and the
    // unlock is over at once.
    if (!config.isBagMode() && !config.ui().plainIceBreaks) {
        if (done)
            done();
        return;
    }
    unlocking = true;
    raise();
    BottleSpineView* layer = openLayer("水瓶类型A_重置", getModel()->getColorIds());
    shudderLayer = layer;
    // The bottle shakes on a layer of its own until the scene asks for the break; breakIce then
    // swaps that layer for the flying pieces.
    answer(layer, { { "大冰块开始破碎", [this, layer, done = std::move(done)] { breakIce(layer, done); } } });
    layer->getSpineLayer().set("P-水位", getUnitCount());
    layer->getSpineLayer().run("冰块完整版_抖动");
}

// The bottle may be picked as soon as it is free, while the pieces still fly.
void PlasterView::breakIce(BottleSpineView* layer, const Done& done)
{
    endLayer(layer);
    // This comes first of the two events and frees the bottle. The one below follows when the
    // pieces have gone, and clears them away.
    auto onBroken = [this, done] {
        unlocking = false;
        if (done)
            done();
    };
    auto onOver = [this] {
        lower();
        ice.close();
        behind.close();
    };
    // From here on this member holds the front pieces and no longer the whole block.
    ice = ScriptScene::open(frontLayerNode.get(), sceneFile("冰块_完整版碎裂_前"),
        { { "完整版冰块碎裂了", vestra::guard(this, onBroken) }, { "完整版冰块碎裂播放完成了", vestra::guard(this, onOver) } });
    behind = ScriptScene::open(backLayerNode.get(), sceneFile("冰块_完整版碎裂_后"));
    ice.run("初始化");
    behind.run("初始化");
}

// While the ice shakes, another layer shows the bottle; the resting one must not appear beside it.
void PlasterView::stopAllActionsAndBackToIdle(bool settle)
{
    // Settling is ignored during the unlock, but a full stop goes on and lets the shaking layer go
    // before the base class cleans up.
    if (settle && unlocking)
        return;
    shudderLayer.letGo();
    BoardItemView::stopAllActionsAndBackToIdle(settle);
}

void PlasterView::playClickAnimation(Done done)
{
    // With the ice gone the bottle clicks like a plain one.
    if (!ice)
        return BoardItemView::playClickAnimation(std::move(done));
    if (!canPlayClickAnim())
        return;
    clickAnimPlaying = true;
    clicked = std::move(done);
    // The click scene of the ice stands in for the bottle, so the resting one is hidden until the
    // event brings it back.
    if (getIdleBottleNode())
        getIdleBottleNode()->setVisible(false);
    ice.run("点击");
}

// --- Behind an advertisement ------------------------------------------------------------------------------------------

void ADView::onIdleSceneBound()
{
    // The button is opened once, and only while the model is still an advertisement bottle, so an
    // unlocked one gets none when its scene is bound again.
    if (button || !frontLayerNode || getModel()->getType() != AD_BOTTLE)
        return;
    const auto& config = GameConfigLoader::getInstance();
    // The coin button needs all three conditions; if one is missing, the advertisement button is
    // shown.
    const bool costsCoins = config.isBagMode() && config.isCoinBottleEnabled() && config.hasPaid;
    button = ScriptScene::open(frontLayerNode.get(), sceneFile(costsCoins ? "金币瓶按钮" : "广告瓶按钮"),
        { { "绑定点击区域", vestra::guard(this, [this](const ScriptCall& call) { bindClickArea(call); }) } });
    button.run("初始化");
}

void ADView::bindClickArea(const ScriptCall& call)
{
    // The scene counts its areas from 1, so the value 2 means index 1. A value of 0, or text
    // without a number, wraps round to a huge index and is added at the end.
    const size_t index = std::strtoul(call.value.c_str(), nullptr, 10) - 1;
    // Binding a known area again replaces its node instead of adding a second one. A number beyond
    // the list is appended, so with one area the value 3 lands at index 1.
    if (index < clickAreas.size())
        clickAreas[index] = call.node;
    else
        clickAreas.push_back(call.node);
}

float ADView::getDistanceToClickCenter(vestra::Vec2 worldPoint) const
{
    if (!GameConfigLoader::getInstance().isNewADBottleClickArea() || clickAreas.empty())
        return BoardItemView::getDistanceToClickCenter(worldPoint);
    // A negative result means that the point lies in none of the areas.
    float nearest = -1;
    for (const auto& area : clickAreas) {
        // An area that was taken out of the scene has no parent to measure in and is skipped.
        if (!area || !area->getParent())
            continue;
        // Position and bounding box are given in the space of the parent, so the point is
        // converted to that space before it is compared.
        const vestra::Vec2 point = area->getParent()->convertToNodeSpace(worldPoint);
        const float distance = point.distance(area->getPosition());
        // Where areas overlap the closest centre wins: with distances 30 and 12 the result is 12.
        if (area->getBoundingBox().containsPoint(point) && (nearest < 0 || distance < nearest))
            nearest = distance;
    }
    return nearest;
}

void ADView::playUnlockAnimation(Done)
{
    button.run("按钮退出");
    // Without areas the distance is measured by the base class again, as for a plain bottle.
    clickAreas.clear();
}

}
