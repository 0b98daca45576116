/*
 * Shows a dig level, turns taps into digs and plays what follows from them. The rules object
 * decides and saves each dig first; the screen catches up later, when the pickaxe effect reports
 * its hit. That hit bursts the brick, sends off the objects that were uncovered and, once no
 * object is left, blows up the remaining bricks. Items of the rules and sprites on the screen are
 * tied together by the item's address. The board itself is loaded through a chooser scene, so code
 * that needs its load point has to allow for there being none.
 */
#include "src/activity_lib/dig/dig_game_layer.h"

#include "platform/engine/draw/sprite.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/activity_lib/dig/dig_effects.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"

#include <algorithm>
#include <fmt/core.h>

using kivutils::QCoreLayer;
using vestra::Node;
using vestra::Vec2;

namespace actlib {

namespace {

constexpr float secondsUntilDigGuide = 10, secondsBetweenCollects = 0.1F;
constexpr const char* digGuideKey = "SCH_DigGuide";

}

// --- Setting up -------------------------------------------------------------------------------------------------------

DigGameLayer* DigGameLayer::create(const CreateParams& params)
{
    std::optional<DigLevel> level = DigLevel::load(params.levelFile, *DigModule::getInstance());
    if (!level)
        return nullptr;
    DigGameLayer* layer = vestra::keepForFrame(vestra::makeRef<DigGameLayer>(params, std::move(*level)));
    layer->setCascadeOpacityEnabled(true);
    layer->chooseBoardScene();
    layer->listenToTaps();
    // The key lets hideGuide cancel the timer when the player digs before it has run out.
    if (params.isShowGuide)
        runAfter(layer, secondsUntilDigGuide, digGuideKey, [layer] { layer->showGuide(); });
    // Fills the effect pools now, so that the first dig does not have to load them.
    DigEffectCache::getInstance();
    return layer;
}

DigGameLayer::DigGameLayer(const CreateParams& params, DigLevel level)
    : params(params)
    , rules(*DigModule::getInstance(), params.levelFile, std::move(level), params.isRandomPosition)
{
}

void DigGameLayer::chooseBoardScene()
{
    // The chooser scene is told the size of the level, such as 6x8, and answers with this event,
    // whose value names the board to load. Its removal is put off because its own script is still
    // running here.
    const auto load = [this](const ScriptCall& call) {
        loadBoard(call.value);
        Node* chooser = call.scripts->getRootNode();
        runAfter(chooser, 0, [chooser] { chooser->removeFromParent(); });
    };
    ScriptScene chooser = ScriptScene::open(this, "挖掘游戏_棋盘", { { "加载棋盘", load } });
    chooser.detach();
    chooser.run("初始化", {}, { { "棋盘大小", fmt::format("{}x{}", rules.level().width, rules.level().height) } });
}

void DigGameLayer::loadBoard(const std::string& file)
{
    QCoreLayer* frame = QCoreLayer::Layer(file);
    Node* loadPoint = frame ? frame->getByName("加载点") : nullptr;
    if (!loadPoint)
        return;
    addChild(frame);
    frame->playAnim("常态");
    counterCard = frame->getCoreLayer("次数牌");
    if (counterCard)
        counterCard->playAnim(params.isCounterShown ? "弹出常态" : "回收常态");
    showPickaxesCount();

    // Makes the columns fill the width of the load point: 8 columns of 100 in a width of 600 give
    // a scale of 0.75. The height plays no part.
    loadPoint->setScale(loadPoint->getContentSize().width / (params.gridSize.width * static_cast<float>(rules.level().width)));
    // Added from bottom to top: objects, shadows, bricks, effects. An item's layerZorder therefore
    // sorts it only among those in its own layer.
    for (Node* layer : { itemLayer.get(), shadowLayer.get(), brickLayer.get(), effectLayer.get() }) {
        layer->setCascadeOpacityEnabled(true);
        loadPoint->addChild(layer);
    }
    for (const DigItem& item : rules.level().items)
        addItem(item);
    // A second pass, so that the sheets loaded by addItem are in the frame cache before a shadow
    // looks for its picture. A brick always has a first grid here, because the rules drop items
    // without grids as gone.
    for (const DigItem& item : rules.level().items) {
        if (item.type == DigItemType::brick)
            addBrickShadow(item.occupyGrids.front());
    }
}

// An item whose picture is missing still needs a node, or it could not be collected.
void DigGameLayer::addItem(const DigItem& item)
{
    vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile(item.look.plist);
    Node* sprite = vestra::Sprite::createWithFrameName(item.look.texture);
    sprite = sprite ? sprite : Node::create();
    sprite->setScale(item.look.scale);
    sprite->setPosition(middleOf(item));
    (item.type == DigItemType::brick ? brickLayer : itemLayer)->addChild(sprite, item.layerZorder);
    // The address can serve as the key because the rules never change their item list once the
    // board is set up.
    sprites[&item] = sprite;
}

void DigGameLayer::addBrickShadow(DigGrid grid)
{
    const BrickShadowInfo info = DigModule::getInstance()->getBrickShadowInfo(rules.level().outerSidesOf(grid));
    // Bricks stacked in one grid share a single shadow.
    Node* piece = info.pic.empty() || shadows.contains(grid) ? nullptr : vestra::Sprite::createWithFrameName(info.pic);
    if (!piece)
        return;
    piece->setScaleX(info.flip ? -1 : 1);
    piece->setPosition(gridToLocal(grid));
    shadowLayer->addChild(piece);
    shadows[grid] = piece;
}

void DigGameLayer::listenToTaps()
{
    auto* touches = vestra::TouchListener::create();
    // Claiming the touch is what brings its end to onTouchEnded.
    touches->onTouchBegan = [](vestra::Touch*, vestra::Event*) { return true; };
    touches->onTouchEnded = [this](vestra::Touch* touch, vestra::Event*) { onTap(touch->getLocation()); };
    vestra::Director::getInstance()->getEventDispatcher()->addListener(touches, this);
}

// --- Playing ----------------------------------------------------------------------------------------------------------

void DigGameLayer::gameStart()
{
    if (counterCard && !params.isCounterShown)
        counterCard->playAnim("弹出");
}

// Breaks a brick without spending a pickaxe, so nothing is reported as spent.
bool DigGameLayer::breakBrick(DigGrid grid) { return showDig(grid, rules.breakBrick(grid)); }

void DigGameLayer::breakAllBricks()
{
    // Has to be asked before quickPass, which leaves no bricks to count.
    const int cost = rules.getBricksLeftInLevel();
    hideGuide();
    burstAll(rules.quickPass());
    collectDigObjects();
    reportSpent(cost);
}

// The last object counts as collected before the pickaxe has come down; a further tap would only waste one.
void DigGameLayer::onTap(Vec2 location)
{
    if (rules.isEverythingCollected())
        return;
    if (DigModule::getInstance()->getPickaxesCount() <= 0)
        return showNoPickaxes();
    const Vec2 point = brickLayer->convertToNodeSpace(location);
    const float side = params.gridSize.width;
    // Rows count from the top but y grows upwards, hence the subtraction. With a side of 100 and a
    // height of 8, the point (250, 130) gives column 2 and row 8 - 1 - 1 = 6.
    const DigGrid grid { static_cast<int>(point.x / side), rules.level().height - 1 - static_cast<int>(point.y / side) };
    if (!showDig(grid, rules.dig(grid)))
        return;
    hideGuide();
    reportSpent(1);
}

bool DigGameLayer::showDig(DigGrid grid, const DigItem* brick)
{
    // A grid that was dug earlier is still known, so a second tap on it stays silent.
    if (delegate && !rules.isKnownGrid(grid))
        delegate->onAlreadyCleared();
    if (!brick)
        return false;
    playPickaxe(effectLayer, middleOf(*brick), vestra::guard(this, [this, brick] { onBrickHit(*brick); }));
    // The shadow goes at once, while the brick stands until the pickaxe hits it.
    if (Node* piece = shadows[grid].get())
        piece->removeFromParent();
    return true;
}

void DigGameLayer::onBrickHit(const DigItem& brick)
{
    burst(brick);
    collectDigObjects();
    // Several pickaxes can be in the air when the last object leaves the board; the exchange lets
    // only the first hit after that finish the level. It is not reached while objects remain, so
    // the flag is not set too early.
    if (rules.hasObjectsOnBoard() || std::exchange(isFinished, true))
        return;
    burstAll(rules.explodeAllBricks());
    if (counterCard)
        counterCard->playAnim("回收");
}

void DigGameLayer::burst(const DigItem& brick)
{
    // Emptying the entry makes each brick burst only once, even if explodeAllBricks lists it for
    // several grids.
    if (Node* sprite = std::exchange(sprites[&brick], nullptr).get()) {
        sprite->removeFromParent();
        playBrickBurst(effectLayer, middleOf(brick));
    }
}

void DigGameLayer::burstAll(const DigBoard::Items& bricks)
{
    for (const DigItem* brick : bricks)
        burst(*brick);
    shadowLayer->removeAllChildren();
    // One sound for the whole batch, and none if the last dig left no bricks to blow up.
    if (!bricks.empty())
        playSound("Dig_collapse");
}

void DigGameLayer::collectDigObjects()
{
    float delay = 0;
    // The rules hand out each object just once, so all of them must be scheduled here. Three
    // objects set off after 0, 0.1 and 0.2 seconds.
    for (const DigItem* object : rules.takeCollectedObjects()) {
        runAfter(this, delay, [this, object] {
            if (Node* sprite = sprites[object].get(); sprite && delegate)
                playCollect(sprite, *object, *delegate);
        });
        delay += secondsBetweenCollects;
    }
}

void DigGameLayer::reportSpent(int pickaxes)
{
    showPickaxesCount();
    if (!delegate)
        return;
    // With 12 pickaxes and a quick pass that costs 5, the host gets 7 and then -5.
    delegate->onPickaxesCountChanged(DigModule::getInstance()->getPickaxesCount());
    delegate->onPickaxesCountChanged(-pickaxes);
}

void DigGameLayer::showPickaxesCount()
{
    if (counterCard)
        kivutils::setKivLabelOrLabelString(
            counterCard->getByName("镐子数"), std::to_string(DigModule::getInstance()->getPickaxesCount()));
}

void DigGameLayer::showNoPickaxes()
{
    if (!delegate)
        return;
    delegate->onPickaxesNotEough();
    playOnce(delegate->getTopEffectNode(), "挖掘游戏_全屏反馈_文本反馈", "文本反馈_镐子不足");
}

// --- The finger for a player who hesitates ----------------------------------------------------------------------------

void DigGameLayer::showGuide()
{
    guideMask = QCoreLayer::Layer("挖掘游戏_黑遮罩");
    guideFinger = QCoreLayer::Layer("挖掘游戏_动画_手指动画");
    // The layers have no parent if the board could not be loaded, and then there is nothing to
    // point at.
    Node* loadPoint = brickLayer->getParent();
    if (!guideMask || !guideFinger || !loadPoint)
        return;
    // The negative order draws the mask behind the board, which stays bright.
    addChild(guideMask.get(), -1);
    guideMask->playAnim("进入");
    const std::optional<DigGrid> target = rules.firstBrick();
    loadPoint->addChild(guideFinger.get());
    guideFinger->setPosition(target ? gridToLocal(*target) : Vec2());
    // Cancels the scale of the load point, so the finger has the same size on every board: at 0.75
    // it is scaled by about 1.33.
    guideFinger->setScale(1 / loadPoint->getScaleX());
    guideFinger->playAnim("动画_手指动画");
}

void DigGameLayer::hideGuide()
{
    // Also stops a guide that has not appeared yet. With no guide on the screen both exchanges
    // give null, so this can be called after every dig.
    unschedule(digGuideKey);
    if (QCoreLayer* mask = std::exchange(guideMask, nullptr).get())
        mask->playAnimAndRemoveSelf("退出");
    if (QCoreLayer* finger = std::exchange(guideFinger, nullptr).get())
        finger->removeFromParent();
}

// --- Places -----------------------------------------------------------------------------------------------------------

Vec2 DigGameLayer::gridToLocal(DigGrid grid) const
{
    // Gives the middle of the grid, the reverse of the sum in onTap. In a level 8 rows high with a
    // side of 100, column 2 of row 0 lies at (250, 750).
    return Vec2 { static_cast<float>(grid.column) + 0.5F, static_cast<float>(rules.level().height - grid.row) - 0.5F }
    * params.gridSize.width;
}

// Takes in the place and scale of the load point only once loadBoard has put the brick layer
// there.
Vec2 DigGameLayer::gridToWorld(DigGrid grid) const { return brickLayer->convertToWorldSpace(gridToLocal(grid)); }

// The middle of the box around its grids.
Vec2 DigGameLayer::middleOf(const DigItem& item) const
{
    if (item.occupyGrids.empty())
        return {};
    const auto [left, right] = std::ranges::minmax(item.occupyGrids, {}, &DigGrid::column);
    const auto [top, bottom] = std::ranges::minmax(item.occupyGrids, {}, &DigGrid::row);
    // Averages two opposite corner grids. With 8 rows and a side of 100, an object over columns 1
    // to 2 and rows 0 to 2 has corners at (150, 750) and (250, 550), so its middle is (200, 650).
    return (gridToLocal({ left.column, top.row }) + gridToLocal({ right.column, bottom.row })) * 0.5F;
}

}
