// Stand-ins for the views of a board. They show nothing, and give each answer at once or when the test asks for it.
#pragma once

#include "src/kivutils/node_parent.h"
#include "src/tullo/play/game_controller.h"

#include <deque>
#include <gtest/gtest.h>

namespace tullo {

// The callbacks that the views still have to call. A test may have them called in any order.
class Answers {
public:
    // Decides for each owe() at the time of the call. Setting it back to true doesn't give what is
    // already waiting; that takes give() or giveAll().
    bool atOnce = true;

    // With atOnce the answer runs before this returns, and canBeStopped has no effect.
    void owe(const vestra::Ref* view, Done answer, bool canBeStopped = true);
    // Counts from the oldest entry. False means that there was none at this index and that nothing
    // was called.
    bool give(size_t index = 0);
    void giveAll();
    // Drops only those answers of the view that were owed as stoppable. The other views keep
    // theirs.
    void stop(const vestra::Ref* view);
    // Calls nothing. A waiting callback may hold its view, and the view holds this object, so
    // entries left at the end of a test keep both alive until they are given or forgotten.
    void forget() { owed.clear(); }
    size_t size() const { return owed.size(); }

private:
    struct Owed {
        // Says whose answer it is, for stop(). It doesn't keep the view alive; the callbacks that
        // need the view hold it themselves.
        const vestra::Ref* view;
        Done answer;
        bool canBeStopped;
    };
    // New answers go to the back, so give() without an index keeps the order in which they were
    // owed.
    std::deque<Owed> owed;
};
using SharedAnswers = std::shared_ptr<Answers>;

// Nobody owns the result yet: its first reference is left to the autorelease pool. A caller that
// needs it for longer has to keep it in a RefPtr or add it to a parent.
template <typename View, typename... Arguments> View* makeView(Arguments&&... arguments)
{
    auto* view = new View(std::forward<Arguments>(arguments)...);
    view->autorelease();
    return view;
}

class FakeWaterView : public IWaterView {
public:
    void initUI() override { }
};

class FakeBoardItemView : public IBoardItemView {
public:
    FakeBoardItemView(BoardItemController* bottle, SharedAnswers answers) : bottle(bottle), answers(std::move(answers))
    {
        // One unit for each item of the model, so the later pop() calls can be checked against
        // what the model believes is there.
        for (size_t i = 0; i < bottle->getModel()->getItems().size(); ++i)
            waters.push_back(makeView<FakeWaterView>());
    }
    void initUI() override;
    bool isSelected() const override { return selected; }
    void setSelected(bool value) override { selected = value; }
    WaterViews pop(int count) override;
    // Appends in the order given, so the last one added becomes the top. Moving c, b from one
    // bottle onto d gives d, c, b.
    void push(const WaterViews& added) override { waters.insert(waters.end(), added.begin(), added.end()); }
    // Stoppable, as owe() has it by default: stopAllActionsAndBackToIdle() can drop the callback
    // for good.
    void playPopAnimation(int, Done done) override { answers->owe(this, std::move(done)); }
    void playRollbackAnimation(ColorId, int, Done done) override { answers->owe(this, std::move(done)); }

    // Needs a selected bottle and deselects it at once, before the stream has reached the other
    // one.
    void playPourAnimation(ColorId, int, vestra::Vec2, int, std::function<void(bool)> reached, Done over,
        std::function<bool(Done)> mayWait) override;
    void playGoBackAnimation(vestra::Vec2, Done putDown, Done idle) override;
    // Calls filled only when the pour finishes the bottle, and then before done. Any other pour
    // owes just done, and that one can be stopped.
    void playWaterInAnimation(float, ColorId color, int before, int count, PourState, Done done, Done filled) override;
    float getWaterHeight() const override { return 0; }
    void onFinished(bool value) override { looksFinished = value; }

    void playClickAnimation(Done done) override { answers->owe(this, std::move(done)); }
    void showTopUnknownItems(int) override { }
    void playUnknownUnlockAnimation(int, Done done) override { answers->owe(this, std::move(done)); }
    void playUnlockAnimation(Done done) override;
    void playShuttleAnimation(const std::vector<ColorId>&, const std::vector<int>&, int, Done done) override;
    // Not stoppable, unlike the click and the pop: done still comes after the bottle was sent back
    // to idle.
    void updateNumber(Done done) override { answers->owe(this, std::move(done), false); }
    // Takes three answers, one each for above, inside and done. Each stage is owed only when the
    // one before it was given.
    void playPackageAnim(vestra::Vec2, vestra::Vec2, Done isAbove, Done isInside, Done done) override;
    void stopAllActionsAndBackToIdle(bool settle) override;
    // True only for pours that finish the bottle. An ordinary pour isn't counted, even while its
    // answer waits.
    bool isPouringIn() const override { return finishing; }
    bool isShuffling() const override { return shuffling; }
    bool isUnlocking() const override { return unlocking; }
    vestra::Vec2 getStarStartWorldPos() const override { return { 1, 1 }; }

    const vestra::RefPtr<BoardItemController> bottle;
    const SharedAnswers answers;
    // From the bottom to the top: pop() takes from the end and push() adds there.
    WaterViews waters;
    bool selected = false, shuffling = false, unlocking = false, looksFinished = false;
    // A number and not a flag, so that when two such pours overlap the end of the first leaves 1
    // and isPouringIn() stays true.
    int finishing = 0;
};

// Holds one unit at most; a null water means that the slot is empty.
class FakeSpareSlotView : public ISpareSlotView {
public:
    explicit FakeSpareSlotView(SpareSlotController* slot);
    void initUI() override { }
    bool isSelected() const override { return selected; }
    void setSelected(bool value) override { selected = value; }
    // Ignores the count. The result has one entry even when the slot was empty, and that entry is
    // then null.
    WaterViews pop(int) override { return { std::exchange(water, nullptr) }; }
    // Needs at least one unit, and keeps the first only.
    void push(const WaterViews& added) override { water = added.front(); }
    // Empties the slot without calling Done, neither now nor later, and so nothing is added to the
    // answers.
    void playPopAnimation(int, Done) override { water = nullptr; }
    void playRollbackAnimation(ColorId, int, Done) override { }
    void updateUI() override { }
    IWaterView* detachWaterView(vestra::Node* newParent) override;
    void setWaterView(IWaterView* view) override { water = view; }

    vestra::RefPtr<IWaterView> water;
    bool selected = false;
};

// Serves both the board and the spare slots. In either case a hit is looked for among the bottles
// of the sort controller.
template <typename Interface> class FakeAreaView : public Interface {
public:
    explicit FakeAreaView(GameController& game) : game(game) { }
    void addView(ContainerController* container) override
    {
        // A view that already has a parent stays where it is, so adding it twice does no harm. The
        // this-> below is needed because the base class depends on the template argument.
        if (!container->getContainerView()->getParent())
            this->addChild(container->getContainerView());
    }
    void setClickCallback(std::function<void(ContainerController*)> callback) override { clicked = std::move(callback); }
    // Gives every bottle at the point, in the order of the controllers, and an empty list when
    // there is none.
    std::vector<ContainerController*> tryHit(vestra::Vec2 point) const override
    {
        std::vector<ContainerController*> hits;
        for (const auto& bottle : game.getSortController()->getBoardItemControllers())
            if (containsPoint(bottle, point))
                hits.push_back(bottle);
        return hits;
    }
    bool containsPoint(const ContainerController* container, vestra::Vec2 point) const override
    {
        // A spare slot isn't a BoardItemController, so the cast gives null and the answer is
        // false. A bottle without a view, or with a hidden one, can't be hit either.
        const auto* bottle = dynamic_cast<const BoardItemController*>(container);
        return bottle && bottle->getView() && bottle->getView()->isVisible() && bottle->containsPoint(point);
    }

    GameController& game;
    std::function<void(ContainerController*)> clicked;
};

class FakeBoardItemsView : public FakeAreaView<IBoardItemsView> {
public:
    FakeBoardItemsView(GameController& game, SharedAnswers answers) : FakeAreaView(game), answers(std::move(answers)) { }
    void playRearrangeAnimation(const BoardItemControllers&, int) override;
    const SharedAnswers answers;
};

class FakePackageBagView : public IPackageBagView {
public:
    explicit FakePackageBagView(SharedAnswers answers) : answers(std::move(answers)) { }
    void displayColor() override { }
    void playInAnim(Done done) override { answers->owe(this, std::move(done)); }
    void playOutAnim(Done done) override { answers->owe(this, std::move(done)); }
    void playOpenAnim(Done done) override { answers->owe(this, std::move(done)); }
    // The bag itself takes the bottles, so what is put there becomes a child of this view.
    vestra::Node* getBottleNode() override { return this; }
    vestra::Vec2 getUpNodeWorldPos() const override { return {}; }
    vestra::Vec2 getEndNodeWorldPos() const override { return {}; }
    void setButtonClickCallback(Done callback) override { clicked = std::move(callback); }
    void playCoverOutAnim(Done done) override { answers->owe(this, std::move(done)); }

    const SharedAnswers answers;
    // Empty until the game sets it. A test calls it in place of a press on the button.
    Done clicked;
};

class FakeGuideView : public ITutorialGuideView {
public:
    void setGuideStep(const GuideStep& step) override;
    void setClickDelegate(std::function<bool(vestra::Vec2)> delegate) override { blocks = std::move(delegate); }
    void setDisableNodes(bool) override { }

    // Every step that was shown, oldest first, so a test can look at the whole course and not just
    // the last one.
    std::vector<GuideStep> steps;
    std::function<bool(vestra::Vec2)> blocks;
};

class FakeGameView : public IGameView {
public:
    FakeGameView(GameController& game, SharedAnswers answers) : game(game), answers(std::move(answers))
    {
        // The members are set up before this body runs, so the five nodes exist here. Being
        // children of the view, they are part of its tree from the start.
        for (vestra::Node* node : { items.get(), animations.get(), effects.get(), label.get(), bags.get() })
            addChild(node);
    }
    IBoardItemsView* createBoardItemsView() override { return makeView<FakeBoardItemsView>(game, answers); }
    IBoardItemView* createBoardItemView(BoardItemController* bottle) override;
    IAreaView* createSpareAreaView() override { return makeView<FakeAreaView<IAreaView>>(game); }
    ISpareSlotView* createSpareSlotView(SpareSlotController* slot) override { return makeView<FakeSpareSlotView>(slot); }
    vestra::Node* createPackageBagAreaView() override { return vestra::Node::create(); }
    IPackageBagView* createPackageBagView(PackageBagController*) override { return makeView<FakePackageBagView>(answers); }
    IWaterView* createWaterView(ItemModel*) override { return makeView<FakeWaterView>(); }
    ITutorialGuideView* createTutorialGuideView() override { return makeView<FakeGuideView>(); }

    void initView(int) override;
    void setBoardItemGroupCount(int) override { }
    void setButtonClickCallback(std::function<void(ButtonClickEvent)> callback) override { clicked = std::move(callback); }
    void setItemAnimationNode(vestra::Node*) override { }
    void initUI() override;
    void playEnterAnimation(Done done) override { answers->owe(this, std::move(done)); }
    vestra::Node* getItemAnimationNode() override { return animations; }
    vestra::Node* getItemsNode() override { return items; }
    vestra::Node* getSwapEffectLayer() override { return effects; }
    vestra::Node* getSwapLabel() override { return label; }
    // All bags share one node, whatever the index.
    vestra::Node* getPackageBagNode(int) override { return bags; }

    // Only a reference: the game has to outlive this view and the areas made by it.
    GameController& game;
    const SharedAnswers answers;
    std::function<void(ButtonClickEvent)> clicked;
    const vestra::RefPtr<vestra::Node> items { vestra::Node::create() }, animations { vestra::Node::create() },
        effects { vestra::Node::create() }, label { vestra::Node::create() }, bags { vestra::Node::create() };
};

}
