// A bottle. At rest it is a scene with a picture for each unit. Every movement is played by a layer of its own, which shows
// the bottle instead: the scene at rest is hidden until no layer moves the bottle any more.
//
//   board_item_view.cpp           at rest, units, covers, layers
//   board_item_view_pours.cpp     a pour, the way back, liquid that arrives
//   board_item_view_moves.cpp     lifted, clicked, added, revealed, finished, undone, shuffled
//   board_item_view_bags.cpp      bag mode: enters the board, leaves it in a bag
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tullo/play/board_item_controller.h"
#include "src/tullo/views/bottle/bottle_spine_view.h"
#include "src/tullo/views/bottle/water_view.h"

namespace tullo {

class GameView;

// The latest layer of a kind; null when it has ended.
class PresentLayer {
public:
    void operator=(BottleSpineView* newLayer) { layer = newLayer; }
    BottleSpineView* get() const { return layer && !layer->isReleased() ? layer.get() : nullptr; }
    BottleSpineView* operator->() const { return layer; }
    explicit operator bool() const { return get(); }
    bool isVisible() const { return get() && layer->isVisible(); }
    void hide() const
    {
        if (layer)
            layer->setVisible(false);
    }
    void letGo() const
    {
        if (layer)
            layer->releaseSpineLayer();
    }

private:
    vestra::RefPtr<BottleSpineView> layer;
};

class BoardItemView : public IBoardItemView {
public:
    BoardItemView(BoardItemController* controller, GameView* gameView);
    ~BoardItemView() override;
    BoardItemController* getController() const { return controller; }

    // --- At rest ------------------------------------------------------------------------------------------------------
    void initUI() override; // a further call builds the units anew
    void setClickCallback(Done callback) { clicked = std::move(callback); } // for a bottle whose scene has a button of its own
    void onFinished(bool finished) override;
    void refresh(); // after it was taken back onto the board
    WaterViews pop(int count) override;
    void push(const WaterViews& added) override;
    vestra::Vec2 getStarStartWorldPos() const override;
    // From a touch in world space to the middle of the bottle; below 0 when it misses.
    virtual float getDistanceToClickCenter(vestra::Vec2 worldPoint) const;

    void clearToIdle();
    void stopAllActionsAndBackToIdle(bool settle) override;
    void playPopAnimation(int count, Done done) override; // rests, without the units that pop() took
    void moveTo(vestra::Vec2 position, float scale, float seconds, Done done); // on the board

    bool isPouringIn() const override { return finishing; }
    bool isShuffling() const override { return shuffling; }
    bool isUnlocking() const override { return unlocking; }

    // --- A pour -------------------------------------------------------------------------------------------------------
    void playPourAnimation(ColorId color, int count, vestra::Vec2 target, int level, std::function<void(bool first)> reached,
        Done over, std::function<bool(Done next)> mayWait) override;
    void playGoBackAnimation(vestra::Vec2 from, Done putDown, Done idle) override;
    void playWaterInAnimation(
        float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled) override;
    float getWaterHeight() const override;

    // --- Other movements ----------------------------------------------------------------------------------------------
    bool isSelected() const override { return static_cast<bool>(selectedLayer); }
    void setSelected(bool selected) override;
    void playClickAnimation(Done done) override;
    void playAppearEffect(Done done);
    void showTopUnknownItems(int count) override;
    void playUnknownUnlockAnimation(int count, Done done) override;
    void playUnlockAnimation(Done done) override;
    void playRollbackAnimation(ColorId color, int change, Done done) override;
    void playShuttleAnimation(
        const std::vector<ColorId>& oldColors, const std::vector<int>& oldItemIds, int revealed, Done done) override;

    // --- Bag mode -----------------------------------------------------------------------------------------------------
    virtual bool canEnter() const; // whether it can come by itself, apart from the board
    void playEnterAnimation(bool fromLeft, Done done);
    void playPackageAnim(vestra::Vec2 above, vestra::Vec2 inside, Done isAbove, Done isInside, Done done) override;
    bool isPlayingPackageAnim() const { return over.above || over.inside || over.left; }
    void updateNumber(Done done) override;

protected:
    using Answers = std::map<std::string, Done>; // to what the script of a layer tells

    virtual void onIdleSceneBound() { } // after each node that the scene at rest hands out
    virtual void backToIdle(); // shows the bottle at rest
    virtual bool canPlayClickAnim() const;
    virtual void playFinishAnimation(BottleSpineView* layer, const std::string& effect, bool isLastBottle, Done done);

    // A layer shows the bottle from now on, until it ends.
    BottleSpineView* addLayer(const std::string& scene, const std::vector<ColorId>& colors);
    BottleSpineView* openLayer(const std::string& scene, const std::vector<ColorId>& colors); // addLayer(), then "初始化"
    void endLayer(BottleSpineView* layer);
    void tellEnd(const BottleSpineView* layer);
    void answer(BottleSpineView* layer, Answers answers, const char* movement = nullptr); // `movement`: log what has no answer
    kivutils::ScriptScene openEffect(vestra::Node* host, const std::string& scene, const std::string& end, Done done);
    void stopLayers();
    Done interrupt(); // Stops everything for the next movement, which calls the result once it has begun.
    static bool takeAndRun(Done& function); // it may begin the next movement; false for an empty one
    void raise(); // above its neighbours
    void lower();

    const BoardItemModel* getModel() const { return controller->getModel(); }
    int getUnitCount() const { return static_cast<int>(getModel()->getItems().size()); }
    vestra::Node* getIdleBottleNode() const { return idleBottleNode.get(); }

    const vestra::RefPtr<BoardItemController> controller;
    const vestra::Weak<GameView> gameView;
    kivutils::ScriptScene scene; // at rest
    vestra::Weak<vestra::Node> frontLayerNode, backLayerNode; // for what stands before and behind the bottle
    vestra::RefVector<BottleSpineView> waterInLayers; // still filling, the newest one last
    vestra::RefVector<WaterView> waterViews; // bottom first
    bool clickAnimPlaying = false;
    bool unlocking = false;

private:
    struct Filling;

    // --- At rest ---
    kivutils::ScriptTable idleTable();
    void bindWaterLayer(const kivutils::ScriptCall& call);
    void initWaterViews();
    void initUnknownViews();
    void renumberWaters();
    UnknownView* findUnknownView(int itemId) const;
    void resortUnknownViews();
    void moveUnknownViewsTo(BottleSpineView* layer);
    void moveUnknownViewsTo(BottleSpineView* layer, const std::vector<int>& itemIds); // one a unit, bottom first

    // --- Layers ---
    void moveToAnimationNode(BottleSpineView* layer, int zOrder); // where bottles fly; topmost: above all others
    bool isShownByLayer() const;
    vestra::Vec2 bottomCentre() const; // in world space
    void finishMove();

    // --- Movements ---
    void postPourSound(int count) const;
    void endFilling(const std::shared_ptr<Filling>& filling);
    void endShuffle(BottleSpineView* layer, const Done& done);
    void revealStep(int count, int step);
    void onEntered();
    void onInsideBag();
    void onCollected();
    void stopPackaging();
    static constexpr int topmost = -1;

    vestra::Weak<vestra::Node> idleBottleNode, starStartNode;
    vestra::Weak<vestra::Node> positionNode; // in the bag mode liquid arrives here
    WaterLayerNodes waterLayerNodes;
    vestra::RefVector<UnknownView> unknownViews;

    vestra::RefVector<BottleSpineView> layers; // all that have not ended
    std::map<const BottleSpineView*, Done> ends; // what the board waits for
    PresentLayer selectedLayer, pourLayer, goBackLayer, shuffleLayer, rollbackLayer, appearLayer, clickLayer, enterLayer;
    vestra::Weak<skeleton::SkeletonAnimation> latestWaterSkeleton;
    vestra::Vec2 pourEndPosition; // in world space
    int animationZOrder = 0;
    float waterLevel = -1; // passed on from one filling to the next
    Done clicked;
    int pendingUnlockCount = 0; // hidden units that fade in
    Done revealed; // called when they have faded in
    std::optional<int> zOrderAtRest; // while it is raised
    Done arrived; // of a move on the board

    bool lifted = false; // if not, the selected layer may still be putting the bottle back
    bool finishing = false, shuffling = false, beingCollected = false;
    struct {
        Done above, inside, left;
    } over; // what the bags wait for
    Done entered;
};

}
