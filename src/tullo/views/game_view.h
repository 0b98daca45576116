// The board on the screen: the scene around the bottles, and whatever stands, flies or lies over it.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/tullo/views/board_views.h"

namespace tullo {

class BoardItemsView;
class BoardItemView;
class GameController;
class PackageBagJMView;
class SpareAreaView;

class GameView final : public IGameView {
public:
    static IGameView* create(GameController& game); // for the game controller
    ~GameView() override;
    GameController& getGame() const { return *game; } // The controller removes the view from the stage before it is destroyed.

    IBoardItemsView* createBoardItemsView() override;
    IBoardItemView* createBoardItemView(BoardItemController* bottle) override;
    IAreaView* createSpareAreaView() override;
    ISpareSlotView* createSpareSlotView(SpareSlotController* slot) override;
    vestra::Node* createPackageBagAreaView() override { return Node::create(); } // the bags stand in the scene
    IPackageBagView* createPackageBagView(PackageBagController* bag) override;
    IWaterView* createWaterView(ItemModel* unit) override;
    ITutorialGuideView* createTutorialGuideView() override;

    void initView(int levelId) override;
    void setBoardItemGroupCount(int count) override { groupCount = count; }
    int getBoardItemGroupCount() const { return groupCount; } // rows or columns of bottles
    void setButtonClickCallback(std::function<void(ButtonClickEvent)> callback) override { clicked = std::move(callback); }
    void addBoardItem();
    void setItemAnimationNode(vestra::Node* node) override { animationNode = node; }
    void initUI() override;
    void playEnterAnimation(Done done) override;

    vestra::Node* getItemAnimationNode() override;
    vestra::Node* getItemsNode() override { return mainNode.get(); }
    vestra::Node* getSwapEffectLayer() override;
    vestra::Node* getSwapLabel() override;
    vestra::Node* getPackageBagNode(int index) override;

    void onExit() override; // the guide goes, too

private:
    void openScene();
    void bindMainNode(vestra::Node* node);
    void bindSpareNode(vestra::Node* node);
    void bindBottlesNode(vestra::Node* node);

    GameController* game = nullptr;
    kivutils::ScriptScene scene, swapHint;
    vestra::Weak<vestra::Node> mainNode, spareNode, bottlesNode, animationNode;
    std::vector<vestra::Weak<vestra::Node>> bagNodes;
    vestra::RefPtr<BoardItemsView> bottles;
    vestra::RefPtr<SpareAreaView> spareArea;
    std::vector<vestra::Weak<BoardItemView>> bottleViews;
    std::vector<vestra::Weak<PackageBagJMView>> bagViews;
    vestra::RefPtr<vestra::Node> swapEffectLayer, swapLabel; // on the running scene, over everything
    std::function<void(ButtonClickEvent)> clicked;
    int groupCount = 0;
};

}
