/*
 * Shows a bottle at rest, with one view for each unit of liquid and a cover over each hidden one,
 * and manages the layers that replace this picture during a movement. The scene at rest hands out
 * its nodes through script callbacks, and units and covers are built once all the places for water
 * are bound. A layer hides the resting bottle, may borrow its covers, and gives both back when no
 * visible layer remains. Callbacks that the board waits for are kept in `ends`, and stopLayers()
 * drops them uncalled, so a movement that replaces another must go through interrupt() to keep
 * them.
 */
#include "src/tullo/views/bottle/board_item_view.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/kiv_core/log.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/debug_label.h"
#include "src/tullo/views/game_view.h"
#include "src/tullo/views/scene_files.h"

#include <algorithm>

namespace tullo {
namespace {

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using vestra::Vec2;

// How far the touch area of a selected bottle moves up.
constexpr float liftHeight = 90;
constexpr int aboveNeighbours = 1000;
constexpr int moveTag = 1;
constexpr std::array earlyBindings { "绑定第二层水节点时，必须已经绑定第一层水节点",
    "绑定第三层水节点时，必须已经绑定第一层和第二层水节点", "绑定第四层水节点时，必须已经绑定第一层、第二层和第三层水节点" };

int nextAnimationZOrder = 0; // the latest bottle flies above the others

// Keeps the node's local position, so it takes the same offset within its new parent.
void giveParent(vestra::Node* node, vestra::Node* parent)
{
    if (node->getParent() != parent)
        kivutils::changeNodeParent(node, parent, node->getPosition());
}

}

BoardItemView::BoardItemView(BoardItemController* controller, GameView* gameView) : controller(controller), gameView(gameView) { }

// A flying layer is not a child of this view, so it would not be removed with it.
BoardItemView::~BoardItemView()
{
    for (const auto& layer : layers)
        layer->releaseSpineLayer();
}

// --- At rest --------------------------------------------------------------------------------------------------------

void BoardItemView::initUI()
{
    addDebugLabel(this, *getModel());
    if (scene) {
        // On a further call the scene is kept and only the state of earlier movements is reset. If
        // the scene could not be opened, the next call tries again.
        finishing = unlocking = clickAnimPlaying = shuffling = beingCollected = false;
    } else {
        scene = ScriptScene::open(this, sceneFile("水瓶类型A_待机"), idleTable());
        // The origin of the scene is the middle of the bottle's bottom edge, the same point that
        // bottomCentre() returns in world space.
        if (scene)
            scene.node()->setPosition(GameConfigLoader::getInstance().boardItemSize.width * 0.5F, 0);
    }
    const BoardItemModel* model = getModel();
    // The variables are set before the script is told to initialise, so that it starts from the
    // model's current state.
    scene.set("P-接水者水位", getUnitCount());
    scene.set("P-水位", getUnitCount());
    scene.set("P-倒水者可倒水位", controller->pickItems().size());
    scene.set("P-水瓶排数", gameView ? gameView->getBoardItemGroupCount() : 0);
    scene.set("P-接水颜色",
        model->isEmpty() ? "空" : ColorConfigLoader::getInstance().getColorName(model->getItems().back()->getColor()));
    scene.run("初始化");
    setScale(model->getScale());
    // Comes after the initialisation, which would otherwise have the last word on how the bottle
    // looks.
    if (controller->isFinished())
        onFinished(true);
}

kivutils::ScriptTable BoardItemView::idleTable()
{
    // Makes a handler that stores the node in the given member and then tells the subclass. The
    // nodes arrive one by one, so onIdleSceneBound() cannot count on the others being there.
    const auto place = [this](vestra::Weak<vestra::Node> BoardItemView::*node) {
        return vestra::guard(this, [this, node](const ScriptCall& call) {
            this->*node = call.node;
            onIdleSceneBound();
        });
    };
    return {
        { "水瓶前层绑定节点", place(&BoardItemView::frontLayerNode) },
        { "水瓶后层绑定节点", place(&BoardItemView::backLayerNode) },
        { "绑定显隐瓶子", place(&BoardItemView::idleBottleNode) },
        { "绑定坐标位置", place(&BoardItemView::positionNode) },
        { "绑定节点", "星星起始位置", place(&BoardItemView::starStartNode) },
        { "水瓶被点击了",
            vestra::guard(this,
                [this] {
                    if (const Done callback = clicked)
                        callback();
                }) },
        { "瓶子开始收集", vestra::guard(this, [this] { beingCollected = true; }) },
        { "瓶子到达袋子上方", vestra::guard(this, [this] { takeAndRun(over.above); }) },
        { "瓶子到达袋子内", vestra::guard(this, [this] { onInsideBag(); }) },
        { "瓶子收集完退出", vestra::guard(this, [this] { onCollected(); }) },
        { "", vestra::guard(this, [this](const ScriptCall& call) { bindWaterLayer(call); }) },
    };
}

void BoardItemView::bindWaterLayer(const ScriptCall& call)
{
    // Waits until all unitsShown places are bound, as a unit can only be added to a place that
    // exists. Both builders discard their former views first, so binding again does not double
    // them.
    if (!waterLayerNodes.bind(call, earlyBindings) || waterLayerNodes.size() != unitsShown)
        return;
    initWaterViews();
    initUnknownViews();
}

void BoardItemView::onFinished(bool finished) { scene.run(finished ? "待机_已完成" : "待机"); }

void BoardItemView::refresh()
{
    setVisible(true);
    // Drops views from the top until there are no more than the model has units: with four views
    // and three units, the topmost goes. Missing views are not added.
    while (waterViews.size() > getModel()->getItems().size()) {
        waterViews.back()->removeFromParent();
        waterViews.pop_back();
    }
    scene.run("瓶子归位");
}

Vec2 BoardItemView::getStarStartWorldPos() const { return kivutils::worldPosition(starStartNode.get()); }

float BoardItemView::getDistanceToClickCenter(Vec2 worldPoint) const
{
    const BoardItemModel* model = getModel();
    // The model's size is divided by the scale, because the touch is compared in the unscaled
    // space of this view: a width of 160 at scale 0.8 becomes 200.
    const vestra::Size size = model->getSize() * (1 / getScale()); // in the space of this view
    const vestra::Size area = model->getClickSize();
    // Centres the touch area on the bottle: an area 240 wide on a bottle 200 wide starts at x =
    // -20.
    Vec2 corner { (size.width - area.width) / 2, (size.height - area.height) / 2 + (isSelected() ? liftHeight : 0) };
    // An anchor other than zero replaces the whole corner, including the shift for a selected
    // bottle.
    if (const Vec2 anchor = model->getAnchorPoint(); anchor != Vec2())
        corner = { -size.width * anchor.x, -size.height * anchor.y };
    const Vec2 point = convertToNodeSpace(worldPoint);
    if (!vestra::Rect(corner, area).containsPoint(point))
        return -1;
    // Measured to the middle of the bottle at rest, even when the touch area is lifted, and in
    // this view's own units.
    return point.distance({ size.width / 2, size.height / 2 });
}

// --- Units ----------------------------------------------------------------------------------------------------------

void BoardItemView::initWaterViews()
{
    for (const auto& water : std::exchange(waterViews, {}))
        water->removeFromParent();
    const Items& items = getModel()->getItems();
    // Index 0 is the bottom unit, while floors count from 1. Units beyond the last bound place get
    // no view.
    for (size_t i = 0; i < items.size() && waterLayerNodes.get(i); ++i) {
        waterViews.push_back(WaterView::create(items[i], static_cast<int>(i) + 1, getUnitCount()));
        waterViews.back()->initUI();
        waterLayerNodes.get(i)->addChild(waterViews.back());
    }
}

WaterViews BoardItemView::pop(int count)
{
    // Asking for too many units returns nothing and leaves the bottle unchanged.
    if (!tlo_assert(count <= static_cast<int>(waterViews.size()), "BoardItemView::pop count larger than _waterViews.size()"))
        return {};
    WaterViews popped;
    for (; count > 0; --count) {
        waterViews.back()->removeFromParentAndCleanup(false); // its script goes on
        // The result takes hold of the view before waterViews lets go, since its parent no longer
        // keeps it alive.
        popped.push_back(waterViews.back());
        waterViews.pop_back();
    }
    renumberWaters();
    return popped;
}

// The views are listed from the top down, so they are added in reverse.
void BoardItemView::push(const WaterViews& added)
{
    for (auto water = added.rbegin(); water != added.rend(); ++water) {
        // The number of units already here is the index of the next free place: with two units,
        // index 2 is the third from the bottom.
        vestra::Node* place = waterLayerNodes.get(waterViews.size());
        if (!place)
            break; // the scene has no place for it
        // Every unit passed in must really be a WaterView, as the cast does not check it.
        waterViews.push_back(static_cast<WaterView*>(water->get()));
        giveParent(*water, place);
    }
    renumberWaters();
}

// Each unit knows its floor and the total, so both must be renewed after any change: taking one of
// four leaves floors 1 to 3 of 3.
void BoardItemView::renumberWaters()
{
    int floor = 0;
    for (const auto& water : waterViews)
        water->setWaterFloor(++floor, static_cast<int>(waterViews.size()));
}

// --- Covers of hidden units -----------------------------------------------------------------------------------------

void BoardItemView::initUnknownViews()
{
    for (const auto& cover : std::exchange(unknownViews, {}))
        cover->removeFromParent();
    const Items& items = getModel()->getItems();
    tlo_assert(items.size() <= unitsShown, "BoardItemView::_initUnknownViews items.size() > _waterLayerNodes.size()");
    for (size_t i = 0; i < items.size() && waterLayerNodes.get(i); ++i) {
        // Known units get no cover, so an index in unknownViews is not a floor. Covers are
        // therefore looked up by the id of their unit.
        if (!items[i]->isUnknown())
            continue;
        unknownViews.push_back(UnknownView::create(items[i]));
        unknownViews.back()->initUI();
        waterLayerNodes.get(i)->addChild(unknownViews.back());
    }
}

// Null when the unit has no cover.
UnknownView* BoardItemView::findUnknownView(int itemId) const
{
    const auto cover = std::ranges::find_if(unknownViews, [&](const auto& view) { return view->getModel()->getId() == itemId; });
    return cover == unknownViews.end() ? nullptr : cover->get();
}

// Moves the covers back to the bottle at rest. Hidden units never leave a bottle, so each cover finds its place.
void BoardItemView::resortUnknownViews()
{
    const Items& items = getModel()->getItems();
    for (size_t i = 0; i < items.size() && waterLayerNodes.get(i); ++i)
        if (UnknownView* cover = findUnknownView(items[i]->getId()))
            giveParent(cover, waterLayerNodes.get(i));
}

// Uses the units as the model has them now. The other overload takes a list of ids, for a layer
// whose order differs from the model.
void BoardItemView::moveUnknownViewsTo(BottleSpineView* layer)
{
    std::vector<int> ids;
    for (const ItemModel* item : getModel()->getItems())
        ids.push_back(item->getId());
    moveUnknownViewsTo(layer, ids);
}

void BoardItemView::moveUnknownViewsTo(BottleSpineView* layer, const std::vector<int>& itemIds)
{
    int place = 0;
    for (const int id : itemIds) {
        if (UnknownView* cover = findUnknownView(id))
            layer->setLayerNode(place, cover);
        // Units without a cover still take up a place: if only the third id has one, it goes to
        // place 2.
        ++place;
    }
}

// --- Layers ---------------------------------------------------------------------------------------------------------

BottleSpineView* BoardItemView::addLayer(const std::string& name, const std::vector<ColorId>& colors)
{
    // Layers that have ended stay in the list until the next one is added.
    std::erase_if(layers, [](const auto& layer) { return layer->isReleased(); });
    layers.push_back(BottleSpineView::create(sceneFile(name)));
    layers.back()->initUI(this, colors);
    if (idleBottleNode)
        idleBottleNode->setVisible(false);
    return layers.back();
}

BottleSpineView* BoardItemView::openLayer(const std::string& name, const std::vector<ColorId>& colors)
{
    BottleSpineView* layer = addLayer(name, colors);
    layer->getSpineLayer().run("初始化");
    return layer;
}

void BoardItemView::endLayer(BottleSpineView* layer)
{
    // The bottle at rest comes back only when no other layer is visible, as movements may overlap.
    layer->releaseSpineLayer();
    if (!isShownByLayer())
        backToIdle();
}

void BoardItemView::tellEnd(const BottleSpineView* layer)
{
    // The entry is taken out before it is called, so it runs once at most and may itself register
    // a new end.
    if (const auto end = ends.extract(layer); end && end.mapped())
        end.mapped()();
}

// `movement` is kept as a bare pointer for the log, so it must outlive the handler, as a string
// literal does. Without it, unknown notifications are ignored silently.
void BoardItemView::answer(BottleSpineView* layer, Answers answers, const char* movement)
{
    layer->setNotifyHandler(vestra::guard(this, [answers = std::move(answers), movement](const ScriptCall& call) {
        if (const auto found = answers.find(call.name); found != answers.end())
            found->second();
        else if (movement)
            kivcore::log(kivcore::LogLevel::Error, logTag, "[{}] {}动画通知未处理: {}", movement, call.name);
    }));
}

// Opens a scene that plays once and is removed when it sends the notification `end`.
ScriptScene BoardItemView::openEffect(vestra::Node* host, const std::string& name, const std::string& end, Done done)
{
    const std::string file = sceneFile(name);
    // The host is held weakly, because it may be gone before the effect ends; `done` is called
    // even then. The file name also serves to find the effect among the host's children.
    auto onEnd = [host = vestra::Weak<vestra::Node>(host), file, done = std::move(done)] {
        if (host)
            host->removeChildByName(file);
        if (done)
            done();
    };
    ScriptScene effect = ScriptScene::open(host, file, { { end, vestra::guard(this, onEnd) } });
    effect.detach();
    if (!effect)
        onEnd(); // without a scene there is no notification
    return effect;
}

void BoardItemView::moveToAnimationNode(BottleSpineView* layer, int zOrder)
{
    if (!gameView)
        return;
    kivutils::changeNodeParent(layer, gameView->getItemAnimationNode());
    // Takes the next number and remembers it in animationZOrder: if the counter stands at 7, this
    // bottle flies at 7 and the next one at 8.
    if (zOrder == topmost)
        zOrder = animationZOrder = nextAnimationZOrder++;
    layer->setLocalZOrder(zOrder);
    // Outside this view the layer no longer inherits its scale, so it is given the same one.
    layer->setScale(getScale());
}

bool BoardItemView::isShownByLayer() const
{
    return std::ranges::any_of(layers, [](const auto& layer) { return layer->isVisible(); });
}

void BoardItemView::backToIdle()
{
    if (idleBottleNode)
        idleBottleNode->setVisible(true);
    // Covers may have been moved into a layer and must return to their places here.
    resortUnknownViews();
}

Vec2 BoardItemView::bottomCentre() const
{
    return convertToWorldSpace({ GameConfigLoader::getInstance().boardItemSize.width * 0.5F, 0 });
}

void BoardItemView::raise()
{
    // Only the first call remembers the order. A second one would store the raised value, and
    // lower() would then leave the bottle above its neighbours.
    if (!zOrderAtRest)
        zOrderAtRest = getLocalZOrder();
    setLocalZOrder(aboveNeighbours);
}

void BoardItemView::lower()
{
    // Forgets the stored order as it restores it, so a further call does nothing.
    if (zOrderAtRest)
        setLocalZOrder(*std::exchange(zOrderAtRest, std::nullopt));
}

// --- Back to rest at once -------------------------------------------------------------------------------------------

void BoardItemView::stopLayers()
{
    // The waiting callbacks are dropped here without being called; interrupt() takes them out
    // beforehand.
    ends.clear();
    backToIdle();
    for (const auto& layer : std::exchange(waterInLayers, {}))
        layer->releaseSpineLayer();
    // The layers of a pour, a shuffle, a click, an appearance and an entrance are not let go here.
    // stopAllActionsAndBackToIdle() adds those of the shuffle and the click.
    for (const PresentLayer* layer : { &selectedLayer, &rollbackLayer, &goBackLayer })
        layer->letGo();
}

// The board is judged when all movements have reported their end, so those that are cut short here must still do so.
Done BoardItemView::interrupt()
{
    // Must come before the stop, which empties `ends`.
    auto missed = std::exchange(ends, {});
    stopAllActionsAndBackToIdle(false);
    return [missed = std::move(missed)] {
        for (const auto& [layer, end] : missed)
            if (end)
                end();
    };
}

void BoardItemView::clearToIdle() { stopLayers(); }

void BoardItemView::playPopAnimation(int, Done)
{
    // An unlock under way is not cut short.
    if (!unlocking)
        stopLayers();
}

void BoardItemView::stopAllActionsAndBackToIdle(bool settle)
{
    // Hidden units that are still fading in are shown at once. This comes before the early return
    // below, so it also happens in a bottle that is left to go on.
    if (settle && pendingUnlockCount > 0) {
        unschedule("showTopUnknownItemsAlpha");
        showTopUnknownItems(pendingUnlockCount);
    }
    if (settle && (finishing || shuffling || appearLayer))
        return;
    // Only a full stop ends a collection into a bag; with `settle` it continues.
    if (!settle && beingCollected)
        stopPackaging();
    stopLayers();
    shuffleLayer.letGo();
    clickLayer.letGo();
    shuffling = clickAnimPlaying = false;
    // A bottle that is being unlocked stays raised above its neighbours.
    if (!unlocking)
        lower();
}

// --- To another place on the board ------------------------------------------------------------------------------------

void BoardItemView::moveTo(Vec2 position, float scale, float seconds, Done done)
{
    // Ends a move still under way and reports it before its callback is replaced. A rearrangement
    // that counts on that report would otherwise wait forever.
    finishMove();
    arrived = std::move(done);
    // Position and scale change together, and the end is reported after both.
    auto* way = vestra::Spawn::create(vestra::MoveTo::create(seconds, position), vestra::ScaleTo::create(seconds, scale));
    auto* move = vestra::Sequence::create(way, vestra::CallFunc::create([this] { finishMove(); }));
    move->setTag(moveTag);
    runAction(move);
}

void BoardItemView::finishMove()
{
    // Serves both the natural end and an interruption. An interrupted bottle stays where it has
    // got to, and the next move starts from there.
    stopActionByTag(moveTag);
    takeAndRun(arrived);
}

}
