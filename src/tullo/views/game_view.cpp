/*
 * Assembles the board's screen around a script scene. Opening the scene hands the script a table
 * of callbacks, and through these it delivers the nodes for the main area, the spare slots, the
 * bottles and the bags. The create methods make the part views and remember them; initView then
 * hangs the bottles and the spare area under the delivered nodes, and initUI fills the views, so
 * the bottles' view must exist before either. Scene nodes, single bottles and bags are held
 * weakly, which is why they are checked before use. The swap layer and its label are made on first
 * use and hang on the running scene.
 */
#include "src/tullo/views/game_view.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/scene/scene.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/config/package_bag_config_loader.h"
#include "src/tullo/rules/user_model.h"
#include "src/tullo/views/area_views.h"
#include "src/tullo/views/bottle/bottle_kinds.h"
#include "src/tullo/views/package_bag_view.h"
#include "src/tullo/views/scene_files.h"
#include "src/tullo/views/spare_slot_view.h"
#include "src/tullo/views/tutorial_guide_view.h"

namespace tullo {
namespace {

using kivutils::ScriptCall;

constexpr int aboveBoard = 10;

template <typename View, typename... Arguments> View* make(Arguments... arguments)
{
    return vestra::adoptForFrame(new View(arguments...));
}

}

IGameView* GameView::create(GameController& game)
{
    auto* view = make<GameView>();
    view->game = &game;
    view->openScene();
    return view;
}

// Bottles and layers that were moved to nodes outside the board would otherwise stay behind.
GameView::~GameView()
{
    for (const auto& bottle : bottleViews)
        if (bottle)
            bottle->removeFromParent();
    for (const auto& layer : { swapEffectLayer, swapLabel })
        if (layer)
            layer->removeFromParent();
}

void GameView::onExit()
{
    // The animation node may have been set from outside and then need not leave the stage with
    // this view, so the guide is taken off it by name.
    if (animationNode)
        animationNode->removeChildByName("guideView");
    IGameView::onExit();
}

// --- The scene ------------------------------------------------------------------------------------------------------

void GameView::openScene()
{
    const auto bind = [this](void (GameView::*function)(vestra::Node*)) {
        return vestra::guard(this, [this, function](const ScriptCall& call) { (this->*function)(call.node); });
    };
    kivutils::ScriptTable table {
        { "绑定主节点", bind(&GameView::bindMainNode) },
        { "绑定备用节点", bind(&GameView::bindSpareNode) },
        { "绑定花盆区节点", bind(&GameView::bindBottlesNode) },
    };
    // All four names share one callback that appends, so a bag's index is its place in the order
    // of the script's calls, not the number in its name.
    for (const char* bag : { "手提袋节点1", "手提袋节点2", "手提袋节点3", "手提袋节点4" })
        table.emplace_back(
            "绑定节点", bag, vestra::guard(this, [this](const ScriptCall& call) { bagNodes.emplace_back(call.node); }));
    scene = kivutils::ScriptScene::open(this, mainSceneFile(), std::move(table));

    const UserModel& user = UserModel::getDefaultInstance();
    // The parameters are set before "初始化" runs, so that the script finds them when it builds the
    // screen.
    scene.set("P-当前金币数量", user.getAssetCount(GameAssetType::COIN));
    scene.set("P-当前回退卡数量", user.getAssetCount(GameAssetType::UNDO_CARD));
    scene.set("P-当前交换卡数量", user.getAssetCount(GameAssetType::SWAP_CARD));
    scene.set("P-当前花盆卡数量", user.getAssetCount(GameAssetType::ADD_BOTTLE_CARD));
    scene.set("P-关卡名称", "第0关");
    scene.set("P-难度等级", 0);
    scene.set("P-收集节点数", PackageBagConfigLoader::getInstance().getPackageBagCount());
    scene.set("P-当前平台", "安卓");
    scene.run("初始化");
}

void GameView::bindMainNode(vestra::Node* node)
{
    mainNode = node;
    // The bottles' node takes over this size only if it was bound earlier; binding it later does
    // not make up for that. The order of the calls in the script therefore matters.
    if (node && bottlesNode && !GameConfigLoader::getInstance().spareAreaShown)
        bottlesNode->setContentSize(node->getContentSize());
}

void GameView::bindSpareNode(vestra::Node* node)
{
    spareNode = node;
    // The node is hidden but stays bound, so initView can still hang the spare area under it.
    if (node && !GameConfigLoader::getInstance().spareAreaShown)
        node->setVisible(false);
}

void GameView::bindBottlesNode(vestra::Node* node)
{
    bottlesNode = node;
    const auto& config = GameConfigLoader::getInstance();
    const bool collects = !LevelsConfigLoader::hasComplicatedBottle();
    // The shift is added to the position that the scene gave the node, so each further call for
    // the same node would move it again.
    if (node)
        node->setPositionY(
            node->getPositionY() + (collects ? config.boardItemsNodeDeltaY : config.boardItemsNodeDeltaYWithoutCollectArea));
}

// --- Its parts ------------------------------------------------------------------------------------------------------

IBoardItemsView* GameView::createBoardItemsView() { return bottles = make<BoardItemsView>(); }

IBoardItemView* GameView::createBoardItemView(BoardItemController* bottle)
{
    IBoardItemView* view = tullo::createBoardItemView(bottle, this);
    // The cast is unchecked: whatever the free function of the same name returns has to be a
    // BoardItemView. The weak entry lets the destructor find bottles that hang elsewhere by then.
    if (view)
        bottleViews.emplace_back(static_cast<BoardItemView*>(view));
    return view;
}

IAreaView* GameView::createSpareAreaView() { return spareArea = make<SpareAreaView>(); }

ISpareSlotView* GameView::createSpareSlotView(SpareSlotController* slot) { return make<SpareSlotView>(slot); }

IPackageBagView* GameView::createPackageBagView(PackageBagController* bag)
{
    auto* view = make<PackageBagJMView>(bag);
    bagViews.emplace_back(view);
    return view;
}

// Floor 0 stands for a unit in flight, so it counts neither as bottom nor as top.
IWaterView* GameView::createWaterView(ItemModel* unit) { return WaterView::create(unit, 0, 0); }

ITutorialGuideView* GameView::createTutorialGuideView() { return TutorialGuideView::create(); }

void GameView::initView(int)
{
    // Without a bound node the bottles stay off the stage, though their view lives on through the
    // reference held here.
    if (bottlesNode)
        bottlesNode->addChild(bottles);
    if (spareArea && spareNode)
        spareNode->addChild(spareArea);
}

void GameView::initUI()
{
    bottles->initUI();
    if (spareArea)
        spareArea->initUI();
    // The bags are not attached by this class. They have to stand in their places before this
    // runs.
    for (const auto& bag : bagViews)
        if (bag)
            bag->initUI();
}

void GameView::playEnterAnimation(Done done) { bottles->playEnterAnimation(std::move(done)); }

void GameView::addBoardItem()
{
    // The copy keeps the function alive during the call, even if the call replaces or clears the
    // stored one.
    if (const auto callback = clicked)
        callback(ButtonClickEvent::ADD_BOTTLE);
}

// --- Its nodes ------------------------------------------------------------------------------------------------------

vestra::Node* GameView::getItemAnimationNode()
{
    // The reference is weak, so this also makes a new node after an earlier one was destroyed.
    if (!animationNode) {
        animationNode = Node::create();
        addChild(animationNode.get(), aboveBoard);
    }
    return animationNode.get();
}

vestra::Node* GameView::getPackageBagNode(int index)
{
    // Null comes back for an index out of range, and also for a bag node that was bound but is
    // gone by now.
    return index >= 0 && static_cast<size_t>(index) < bagNodes.size() ? bagNodes[static_cast<size_t>(index)].get() : nullptr;
}

vestra::Node* GameView::getSwapEffectLayer()
{
    constexpr float fadeSeconds = 0.2F;
    constexpr uint8_t darkness = 200;
    if (!swapEffectLayer) {
        swapEffectLayer = vestra::LayerColor::create({ 0, 0, 0, darkness });
        swapEffectLayer->setVisible(false);
        // It is not a child of this view, so the destructor has to remove it.
        vestra::Director::getInstance()->getRunningScene()->addChild(swapEffectLayer, 0);
    }
    // A hidden layer starts its fade from clear. One that is still visible keeps its present
    // opacity, so asking again in the middle of a fade goes on from there without a jump.
    if (!swapEffectLayer->isVisible())
        swapEffectLayer->setOpacity(0);
    swapEffectLayer->setVisible(true);
    // An earlier fade would otherwise run beside the new one and change the same opacity.
    swapEffectLayer->stopAllActions();
    swapEffectLayer->runAction(vestra::FadeTo::create(fadeSeconds, darkness));
    return swapEffectLayer;
}

vestra::Node* GameView::getSwapLabel()
{
    if (!swapLabel) {
        swapLabel = Node::create();
        // Order 1 puts the label above the swap layer, which has order 0.
        vestra::Director::getInstance()->getRunningScene()->addChild(swapLabel, 1);
        swapHint = kivutils::ScriptScene::open(swapLabel, sceneFile("道具使用_提示"));
    }
    swapLabel->setVisible(true);
    // Runs at each request, so the hint starts afresh even when the label already exists.
    swapHint.run("初始化"); // does nothing if the scene is missing
    return swapLabel;
}

}
