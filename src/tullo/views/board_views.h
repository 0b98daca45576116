// What the board asks of its views. The rules decide, the views show.
//
// A view may answer at once or after an animation, and may outlive the board. It calls each callback once, or never if the
// animation was stopped. Every view is a node. A newly created view lives until the end of the frame, unless it is added to
// the scene.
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

using Done = std::function<void()>; // A view accepts an empty callback.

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

    virtual WaterViews pop(int count) = 0; // Removes and returns the top units, topmost first.
    virtual void push(const WaterViews& waters) = 0;

    virtual void playPopAnimation(int count, Done done) = 0; // Shows units leaving the top.
    virtual void playRollbackAnimation(ColorId color, int change, Done done) = 0; // An undo; a negative change removes units.
};

struct PourState {
    bool isFirstPourer = true; // the water flowed at once, without waiting for an earlier pour
    bool isLastBottle = false; // this pour wins the level
};

class IBoardItemView : public IContainerView {
public:
    // --- A pour -----------------------------------------------------------------------------------------------------
    // Flies to the target (in world space) and pours. `reached` is called when water begins to flow, and `over` when it ends.
    // Before that, `mayWait` is given a continuation; if it returns true, the pour waits until the continuation is called.
    virtual void playPourAnimation(ColorId color, int count, vestra::Vec2 target, int level,
        std::function<void(bool first)> reached, Done over, std::function<bool(Done next)> mayWait)
        = 0;
    virtual void playGoBackAnimation(vestra::Vec2 from, Done putDown, Done idle) = 0;
    // Shows water arriving on top of `before` units. `filled` is called only if that finishes the bottle.
    virtual void playWaterInAnimation(
        float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled)
        = 0;
    virtual float getWaterHeight() const = 0; // The height of the running filling, or 0 if there is none.
    virtual void onFinished(bool finished) = 0; // Sets whether the resting bottle looks finished.

    // --- Everything else that happens to a bottle -------------------------------------------------------------------
    virtual void playClickAnimation(Done done) = 0; // Played when a tapped bottle cannot pour.
    virtual void showTopUnknownItems(int count) = 0;
    virtual void playUnknownUnlockAnimation(int count, Done done) = 0;
    virtual void playUnlockAnimation(Done done) = 0;
    virtual void playShuttleAnimation(
        const std::vector<ColorId>& oldColors, const std::vector<int>& oldHiddenIds, int revealed, Done done)
        = 0;
    virtual void updateNumber(Done done) = 0; // Updates the number on a curtain.
    virtual void playPackageAnim(vestra::Vec2 above, vestra::Vec2 inside, Done isAbove, Done isInside, Done done) = 0;

    // Returns the bottle to rest. With `settle`, a bottle that is being finished or shuffled is left to go on.
    virtual void stopAllActionsAndBackToIdle(bool settle) = 0;

    virtual bool isPouringIn() const = 0;
    virtual bool isShuffling() const = 0;
    virtual bool isUnlocking() const = 0;
    virtual vestra::Vec2 getStarStartWorldPos() const = 0;
};

class ISpareSlotView : public IContainerView {
public:
    virtual void updateUI() = 0; // Called after the slot was unlocked.
    virtual IWaterView* detachWaterView(vestra::Node* newParent) = 0; // The unit keeps its place on the screen.
    virtual void setWaterView(IWaterView* water) = 0;
};

// Holds the views of the bottles, or of the spare slots.
class IAreaView : public vestra::Node {
public:
    virtual void addView(ContainerController* container) = 0; // Adds the view and positions it.
    virtual void setClickCallback(std::function<void(ContainerController*)> clicked) = 0;

    // Points are in world space. Hits are sorted by the distance to their click centre, nearest first.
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
    virtual void displayColor() = 0; // Shows the model's current colour.
    virtual void playInAnim(Done done) = 0;
    virtual void playOutAnim(Done done) = 0;
    virtual void playOpenAnim(Done done) = 0;

    virtual vestra::Node* getBottleNode() = 0; // a bottle in the bag is its child
    virtual vestra::Vec2 getUpNodeWorldPos() const = 0;
    virtual vestra::Vec2 getEndNodeWorldPos() const = 0;

    // These apply only to bags that a rewarded video unlocks.
    virtual void setButtonClickCallback(Done clicked) = 0;
    virtual void playCoverOutAnim(Done done) = 0;
};

class ITutorialGuideView : public vestra::Node {
public:
    virtual void setGuideStep(const GuideStep& step) = 0;
    virtual void setClickDelegate(std::function<bool(vestra::Vec2 point)> blocks) = 0;
    virtual void setDisableNodes(bool disabled) = 0; // Switches the nodes through which touches may pass the guide.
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
    virtual void initView(int levelId) = 0; // Adds the areas that the controllers have made.
    virtual void setBoardItemGroupCount(int count) = 0;
    virtual void setButtonClickCallback(std::function<void(ButtonClickEvent)> clicked) = 0;
    virtual void setItemAnimationNode(vestra::Node* node) = 0;
    virtual void initUI() = 0;
    virtual void playEnterAnimation(Done done) = 0;

    virtual vestra::Node* getItemAnimationNode() = 0; // Holds everything that flies, and the guide.
    virtual vestra::Node* getItemsNode() = 0; // takes the touches on the bottles
    virtual vestra::Node* getSwapEffectLayer() = 0; // These two show the node they return; the caller hides it.
    virtual vestra::Node* getSwapLabel() = 0;
    virtual vestra::Node* getPackageBagNode(int index) = 0; // null beyond the last one
};

}
