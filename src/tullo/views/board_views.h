// What the board asks of its views. The rules decide, the views show.
//
// A view may answer at once or after an animation, and may outlive the board: it calls each function that it was given once,
// or never when the animation was stopped. Every view is a node. The functions that create one hand it out to the end of the
// frame; the scene keeps it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/tullo/model/board_item_model.h"

#include <functional>
#include <string>
#include <vector>

namespace tullo {

class BoardItemController;
class ContainerController;
class PackageBagController;
class SpareSlotController;
struct GuideStep;

using Done = std::function<void()>; // may be empty where a view is given one

// One unit of liquid.
class IWaterView : public vestra::Node {
public:
    virtual void initUI() = 0;
};
using WaterViews = vestra::RefVector<IWaterView>;

// A bottle or a spare slot.
class IContainerView : public vestra::Node {
public:
    virtual void initUI() = 0;

    virtual bool isSelected() const = 0;
    virtual void setSelected(bool selected) = 0;

    virtual WaterViews pop(int count) = 0; // the top units, top first
    virtual void push(const WaterViews& waters) = 0;

    virtual void playPopAnimation(int count, Done done) = 0; // units leave the top
    virtual void playRollbackAnimation(ColorId color, int change, Done done) = 0; // an undo: units return, or leave below 0
};

struct PourState {
    bool isFirstPourer = true; // the water flowed at once, without waiting for an earlier pour
    bool isLastBottle = false; // this pour wins the level
};

class IBoardItemView : public IContainerView {
public:
    // --- A pour -----------------------------------------------------------------------------------------------------
    // Flies to the target (world space) and pours. `reached` comes when water begins to flow, `over` when it ends. Before it
    // flows, `mayWait` gets a continuation; when it answers true, the pour goes on with that.
    virtual void playPourAnimation(ColorId color, int count, vestra::Vec2 target, int level,
        std::function<void(bool first)> reached, Done over, std::function<bool(Done next)> mayWait)
        = 0;
    virtual void playGoBackAnimation(vestra::Vec2 from, Done putDown, Done idle) = 0;
    // Water arrives on top of `before` units. `filled` comes only when it finishes the bottle.
    virtual void playWaterInAnimation(
        float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled)
        = 0;
    virtual float getWaterHeight() const = 0; // of the filling that runs; 0 without one
    virtual void onFinished(bool finished) = 0; // its look at rest

    // --- Everything else that happens to a bottle -------------------------------------------------------------------
    virtual void playClickAnimation(Done done) = 0; // it has nothing to give
    virtual void showTopUnknownItems(int count) = 0;
    virtual void playUnknownUnlockAnimation(int count, Done done) = 0;
    virtual void playUnlockAnimation(Done done) = 0;
    virtual void playShuttleAnimation(
        const std::vector<ColorId>& oldColors, const std::vector<int>& oldHiddenIds, int revealed, Done done)
        = 0;
    virtual void updateNumber(Done done) = 0; // of a curtain
    virtual void playPackageAnim(vestra::Vec2 above, vestra::Vec2 inside, Done isAbove, Done isInside, Done done) = 0;

    // Stops what can be stopped: with `settle`, a bottle that is just being finished or shuffled goes on.
    virtual void stopAllActionsAndBackToIdle(bool settle) = 0;

    virtual bool isPouringIn() const = 0;
    virtual bool isShuffling() const = 0;
    virtual bool isUnlocking() const = 0;
    virtual vestra::Vec2 getStarStartWorldPos() const = 0;
};

class ISpareSlotView : public IContainerView {
public:
    virtual void updateUI() = 0; // after it was unlocked
    virtual IWaterView* detachWaterView(vestra::Node* newParent) = 0; // stays where it is on the screen
    virtual void setWaterView(IWaterView* water) = 0;
};

// Holds the views of the bottles, or of the spare slots.
class IAreaView : public vestra::Node {
public:
    virtual void addView(ContainerController* container) = 0; // places it, too
    virtual void setClickCallback(std::function<void(ContainerController*)> clicked) = 0;

    // World space. The nearest click centre comes first.
    virtual std::vector<ContainerController*> tryHit(vestra::Vec2 point) const = 0;
    virtual bool containsPoint(const ContainerController* container, vestra::Vec2 point) const = 0;
};

class IBoardItemsView : public IAreaView {
public:
    // Bottles move to their new places around the one that was added; input source 1 is closed meanwhile.
    virtual void playRearrangeAnimation(const vestra::RefVector<BoardItemController>& bottles, int addedId) = 0;
};

class IPackageBagView : public vestra::Node {
public:
    virtual void displayColor() = 0; // the present one of the model
    virtual void playInAnim(Done done) = 0;
    virtual void playOutAnim(Done done) = 0;
    virtual void playOpenAnim(Done done) = 0;

    virtual vestra::Node* getBottleNode() = 0; // a bottle in the bag is its child
    virtual vestra::Vec2 getUpNodeWorldPos() const = 0;
    virtual vestra::Vec2 getEndNodeWorldPos() const = 0;

    // Of bags that a rewarded video unlocks.
    virtual void setButtonClickCallback(Done clicked) = 0;
    virtual void playCoverOutAnim(Done done) = 0;
};

class ITutorialGuideView : public vestra::Node {
public:
    virtual void setGuideStep(const GuideStep& step) = 0;
    virtual void setClickDelegate(std::function<bool(vestra::Vec2 point)> blocks) = 0;
    virtual void setDisableNodes(bool disabled) = 0; // the nodes through which the step's scene lets touches pass
};

class IGameView : public vestra::Node {
public:
    // --- The parts of the board -------------------------------------------------------------------------------------
    virtual IBoardItemsView* createBoardItemsView() = 0;
    virtual IBoardItemView* createBoardItemView(BoardItemController* bottle) = 0; // null for a kind that the mode does not know
    virtual IAreaView* createSpareAreaView() = 0;
    virtual ISpareSlotView* createSpareSlotView(SpareSlotController* slot) = 0;
    virtual vestra::Node* createPackageBagAreaView() = 0;
    virtual IPackageBagView* createPackageBagView(PackageBagController* bag) = 0;
    virtual IWaterView* createWaterView(ItemModel* unit) = 0;
    virtual ITutorialGuideView* createTutorialGuideView() = 0;

    // --- In the order of use ----------------------------------------------------------------------------------------
    virtual void initView(int levelId) = 0; // takes in the areas that the controllers have made
    virtual void setBoardItemGroupCount(int count) = 0;
    virtual void setButtonClickCallback(std::function<void(ButtonClickEvent)> clicked) = 0;
    virtual void setItemAnimationNode(vestra::Node* node) = 0;
    virtual void initUI() = 0;
    virtual void playEnterAnimation(Done done) = 0;

    virtual vestra::Node* getItemAnimationNode() = 0; // whatever flies, and the guide
    virtual vestra::Node* getItemsNode() = 0; // takes the touches on the bottles
    virtual vestra::Node* getSwapEffectLayer() = 0; // shown by each call, as is the label; callers hide them
    virtual vestra::Node* getSwapLabel() = 0;
    virtual vestra::Node* getPackageBagNode(int index) = 0; // null beyond the last one
};

}
