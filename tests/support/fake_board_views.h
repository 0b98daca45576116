// Stand-ins for the views of a board. They show nothing, and give each answer at once or when the test asks for it.
#pragma once

#include "src/kivutils/node_parent.h"
#include "src/tullo/play/game_controller.h"

#include <deque>
#include <gtest/gtest.h>

namespace tullo {

// What the views owe. A view's next answer is only added when its last one was given, so any order may be tried.
class Answers {
public:
    // Read at each owe(). A test that wants to look at the moments between two answers sets it to
    // false first; what was owed until then has already been called.
    bool atOnce = true;

    void owe(const vestra::Ref* view, Done answer, bool canBeStopped = true)
    {
        // Views may pass on whatever callback they were given, even an empty one. It takes no
        // place in the queue and isn't counted by size().
        if (!answer)
            return;
        // Runs inside the view's own method, so the view must have set its flags before it calls
        // owe().
        if (atOnce)
            answer();
        else
            owed.push_back({ view, std::move(answer), canBeStopped });
    }
    // Any index below size() will do, so a test can let a later animation end before an earlier
    // one. A false result lets giveAll() stop.
    bool give(size_t index = 0)
    {
        if (index >= owed.size())
            return false;
        // Moved out and erased first, since the callback may call owe(), stop() or even give() on
        // this same queue. A reference into the deque wouldn't outlast that.
        const Done answer = std::move(owed[index].answer);
        owed.erase(owed.begin() + static_cast<std::ptrdiff_t>(index));
        answer();
        return true;
    }
    // Goes on until nothing is left, with what the callbacks add in the meantime. A pour that
    // doesn't have to wait takes two rounds: the first owes over, the second calls it.
    void giveAll()
    {
        while (give()) { }
    }
    // The stopped callbacks are never called. With a stoppable and an unstoppable entry of one
    // view, only the second is left.
    void stop(const vestra::Ref* view)
    {
        std::erase_if(owed, [view](const Owed& entry) { return entry.view == view && entry.canBeStopped; });
    }
    // Drops the unstoppable ones too. Callbacks that hold their view also hold this object through
    // it, so clearing them is what lets both go when a test ends early.
    void forget() { owed.clear(); }
    size_t size() const { return owed.size(); }

private:
    struct Owed {
        // A plain pointer, used for comparison only. An entry alone doesn't keep its view alive.
        const vestra::Ref* view;
        Done answer;
        // False for the stages that have to end once begun, such as those which set a flag of the
        // view back.
        bool canBeStopped;
    };
    std::deque<Owed> owed;
};
using SharedAnswers = std::shared_ptr<Answers>;

// Makes a view whose first reference belongs to the autorelease pool. It lasts beyond that only if
// the caller stores it in a RefPtr or gives it a parent.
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
    // The answers are moved into the member, so the body must not use the parameter of the same
    // name.
    FakeBoardItemView(BoardItemController* bottle, SharedAnswers answers) : bottle(bottle), answers(std::move(answers))
    {
        // Starts with as many units as the model has items. From then on the two change
        // separately, which is how pop() can notice that they differ.
        for (size_t i = 0; i < bottle->getModel()->getItems().size(); ++i)
            waters.push_back(makeView<FakeWaterView>());
    }
    void initUI() override
    {
        setContentSize(bottle->getModel()->getSize());
        setPosition(bottle->getModel()->getPosition());
    }
    bool isSelected() const override { return selected; }
    void setSelected(bool value) override { selected = value; }
    WaterViews pop(int count) override
    {
        // Reports the difference but lets the test run on, so the next line limits the count. With
        // 2 units, pop(3) fails the test and still gives both.
        EXPECT_LE(count, static_cast<int>(waters.size())) << "the view lacks units";
        count = std::min(count, static_cast<int>(waters.size()));
        // Reads from the back, so the top unit is first in the result: a, b, c with a count of 2
        // gives c, b. The count must not be negative.
        WaterViews popped(waters.rbegin(), waters.rbegin() + count);
        waters.resize(waters.size() - static_cast<size_t>(count));
        return popped;
    }
    // The first of the added units ends up lowest and the last one on top.
    void push(const WaterViews& added) override { waters.insert(waters.end(), added.begin(), added.end()); }
    void playPopAnimation(int, Done done) override { answers->owe(this, std::move(done)); }
    void playRollbackAnimation(ColorId, int, Done done) override { answers->owe(this, std::move(done)); }

    // Runs in two stages, neither of which can be stopped: first the stream reaches the other
    // bottle, then the pour is over.
    void playPourAnimation(
        ColorId, int, vestra::Vec2, int, std::function<void(bool)> reached, Done over, std::function<bool(Done)> mayWait) override
    {
        EXPECT_TRUE(selected) << "only a lifted bottle pours";
        // Happens as the pour is asked for, so isSelected() is already false while both stages are
        // waiting.
        selected = false;
        // The callbacks use the view after this method has returned, so they hold a counted
        // reference to it.
        const vestra::RefPtr<FakeBoardItemView> self(this);
        answers->owe(
            this,
            [self, reached, over, mayWait] {
                // The second stage is owed only after reached() has returned, so what reached()
                // itself owes comes before it in the queue.
                const auto flow = [self, reached, over](bool first) {
                    reached(first);
                    self->answers->owe(self, over, false);
                };
                // Offers the rest of the pour to mayWait. True means that it took the callback and
                // calls it later, and until then over isn't even owed. False means that it did
                // not, and the stream flows now as the first.
                if (!mayWait([flow] { flow(false); }))
                    flow(true);
            },
            false);
    }
    // putDown has to be callable, while an empty idle is simply not owed.
    void playGoBackAnimation(vestra::Vec2, Done putDown, Done idle) override
    {
        const vestra::RefPtr<FakeBoardItemView> self(this);
        answers->owe(this, [self, putDown, idle] {
            // By now this stage has left the queue. A stop made from within putDown() therefore
            // doesn't keep idle from being owed on the next line.
            putDown();
            self->answers->owe(self, idle);
        });
    }
    // Asks the controller whether this pour completes the bottle, as the two cases differ in their
    // stages and in whether they can be stopped.
    void playWaterInAnimation(float, ColorId color, int before, int count, PourState, Done done, Done filled) override
    {
        // Here filled is never called, and a stop may drop done as well. Nothing has been counted
        // yet, so nothing is left to undo.
        if (!bottle->willFinish(color, before, count))
            return answers->owe(this, std::move(done));
        // Raised before the first owe() and lowered in the last stage. As neither stage can be
        // stopped, each raise is matched once both were given.
        ++finishing;
        const vestra::RefPtr<FakeBoardItemView> self(this);
        answers->owe(
            this,
            [self, done, filled] {
                if (filled)
                    filled();
                self->answers->owe(
                    self,
                    [self, done] {
                        // Lowered before done, so that the code which done calls already finds the
                        // bottle free.
                        --self->finishing;
                        if (done)
                            done();
                    },
                    false);
            },
            false);
    }
    float getWaterHeight() const override { return 0; }
    void onFinished(bool value) override { looksFinished = value; }

    void playClickAnimation(Done done) override { answers->owe(this, std::move(done)); }
    void showTopUnknownItems(int) override { }
    void playUnknownUnlockAnimation(int, Done done) override { answers->owe(this, std::move(done)); }
    // The flag stays true until the answer is given. It can't be stopped, or isUnlocking() would
    // stay true for good.
    void playUnlockAnimation(Done done) override
    {
        unlocking = true;
        answers->owe(
            this,
            [self = vestra::RefPtr<FakeBoardItemView>(this), done] {
                self->unlocking = false;
                // The lambda around done is never empty itself, so the check in owe() doesn't
                // cover this case.
                if (done)
                    done();
            },
            false);
    }
    // Works like the unlocking, but done must be callable. While it waits,
    // stopAllActionsAndBackToIdle(true) does nothing.
    void playShuttleAnimation(const std::vector<ColorId>&, const std::vector<int>&, int, Done done) override
    {
        shuffling = true;
        answers->owe(
            this,
            [self = vestra::RefPtr<FakeBoardItemView>(this), done] {
                self->shuffling = false;
                done();
            },
            false);
    }
    // Passed as unstoppable: a bottle that goes back to idle still reports that its number was
    // updated.
    void updateNumber(Done done) override { answers->owe(this, std::move(done), false); }
    // Three give() calls see it through when nothing else waits: isAbove, isInside, done. With
    // other entries waiting, each new stage goes behind them.
    void playPackageAnim(vestra::Vec2, vestra::Vec2, Done isAbove, Done isInside, Done done) override
    {
        const vestra::RefPtr<FakeBoardItemView> self(this);
        answers->owe(
            this,
            [self, isAbove, isInside, done] {
                isAbove();
                self->answers->owe(
                    self,
                    [self, isInside, done] {
                        isInside();
                        // Passed on without a lambda, so here an empty done is left out by owe().
                        self->answers->owe(self, done, false);
                    },
                    false);
            },
            false);
    }
    // With settle set it respects a running finish or shuffle; without it the bottle is deselected
    // in any case.
    void stopAllActionsAndBackToIdle(bool settle) override
    {
        if (settle && (finishing || shuffling))
            return;
        selected = false;
        // The flags for finishing, shuffling and unlocking aren't touched. Their answers survive
        // the stop and set them back when they are given.
        answers->stop(this);
    }
    // The count turns into true for anything but 0.
    bool isPouringIn() const override { return finishing; }
    bool isShuffling() const override { return shuffling; }
    bool isUnlocking() const override { return unlocking; }
    vestra::Vec2 getStarStartWorldPos() const override { return { 1, 1 }; }

    // Keeps the controller alive for as long as the view is, which includes the time that a
    // waiting callback holds the view.
    const vestra::RefPtr<BoardItemController> bottle;
    const SharedAnswers answers;
    WaterViews waters;
    bool selected = false, shuffling = false, unlocking = false, looksFinished = false;
    int finishing = 0;
};

class FakeSpareSlotView : public ISpareSlotView {
public:
    explicit FakeSpareSlotView(SpareSlotController* slot)
    {
        // An empty slot begins with a null water, the same state that pop() and detachWaterView()
        // leave behind.
        if (!slot->getModel()->isEmpty())
            water = makeView<FakeWaterView>();
    }
    void initUI() override { }
    bool isSelected() const override { return selected; }
    void setSelected(bool value) override { selected = value; }
    // Hands over the unit and empties the slot in one step. Callers get a list of length one in
    // any case, with a null entry if there was no unit.
    WaterViews pop(int) override { return { std::exchange(water, nullptr) }; }
    // Replaces what was there. The list must not be empty, and anything beyond its first unit is
    // ignored.
    void push(const WaterViews& added) override { water = added.front(); }
    // Takes effect at once, even with atOnce off, and the callback isn't called. The rollback
    // below leaves its callback out as well.
    void playPopAnimation(int, Done) override { water = nullptr; }
    void playRollbackAnimation(ColorId, int, Done) override { }
    void updateUI() override { }
    IWaterView* detachWaterView(vestra::Node* newParent) override
    {
        // The slot gives up its reference first, so this one carries the unit over to the new
        // parent. It ends with the method, and the returned pointer is then as good as the
        // parent's hold on it.
        const vestra::RefPtr<IWaterView> detached = std::exchange(water, nullptr);
        kivutils::changeNodeParent(detached, newParent);
        return detached;
    }
    void setWaterView(IWaterView* view) override { water = view; }

    vestra::RefPtr<IWaterView> water;
    bool selected = false;
};

// One template for both kinds of area, since the interfaces share these methods. The game is asked
// at each hit, so bottles added later are found too.
template <typename Interface> class FakeAreaView : public Interface {
public:
    explicit FakeAreaView(GameController& game) : game(game) { }
    void addView(ContainerController* container) override
    {
        // Keeps a view from being added a second time, and from being taken away from another
        // parent.
        if (!container->getContainerView()->getParent())
            this->addChild(container->getContainerView());
    }
    void setClickCallback(std::function<void(ContainerController*)> callback) override { clicked = std::move(callback); }
    // Overlapping bottles are all in the result; choosing among them is left to the caller.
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
        // Gives null for a null container and for one that isn't a bottle, such as a spare slot.
        // The chain below then ends with false before it uses the pointer.
        const auto* bottle = dynamic_cast<const BoardItemController*>(container);
        return bottle && bottle->getView() && bottle->getView()->isVisible() && bottle->containsPoint(point);
    }

    GameController& game;
    std::function<void(ContainerController*)> clicked;
};

class FakeBoardItemsView : public FakeAreaView<IBoardItemsView> {
public:
    FakeBoardItemsView(GameController& game, SharedAnswers answers) : FakeAreaView(game), answers(std::move(answers)) { }
    // Blocks the input of this kind at once and frees it with the answer. With atOnce both happen
    // before the method returns.
    void playRearrangeAnimation(const BoardItemControllers&, int) override
    {
        GameInputManager::getInstance().enableInput(false, GameInputType::BOARD_ANIMATION);
        // Needs nothing from the view, so it may run after the view is gone. If it is dropped by
        // stop() or forget(), the input stays blocked.
        answers->owe(this, [] { GameInputManager::getInstance().enableInput(true, GameInputType::BOARD_ANIMATION); });
    }
    const SharedAnswers answers;
};

class FakePackageBagView : public IPackageBagView {
public:
    explicit FakePackageBagView(SharedAnswers answers) : answers(std::move(answers)) { }
    void displayColor() override { }
    void playInAnim(Done done) override { answers->owe(this, std::move(done)); }
    void playOutAnim(Done done) override { answers->owe(this, std::move(done)); }
    void playOpenAnim(Done done) override { answers->owe(this, std::move(done)); }
    // No separate node is made: bottles that are put into the bag become children of this view.
    vestra::Node* getBottleNode() override { return this; }
    vestra::Vec2 getUpNodeWorldPos() const override { return {}; }
    vestra::Vec2 getEndNodeWorldPos() const override { return {}; }
    void setButtonClickCallback(Done callback) override { clicked = std::move(callback); }
    void playCoverOutAnim(Done done) override { answers->owe(this, std::move(done)); }

    const SharedAnswers answers;
    Done clicked;
};

class FakeGuideView : public ITutorialGuideView {
public:
    void setGuideStep(const GuideStep& step) override
    {
        setVisible(true);
        // Nothing is removed, so a step that is shown twice is in the list twice.
        steps.push_back(step);
    }
    void setClickDelegate(std::function<bool(vestra::Vec2)> delegate) override { blocks = std::move(delegate); }
    void setDisableNodes(bool) override { }

    std::vector<GuideStep> steps;
    std::function<bool(vestra::Vec2)> blocks;
};

class FakeGameView : public IGameView {
public:
    FakeGameView(GameController& game, SharedAnswers answers) : game(game), answers(std::move(answers))
    {
        // Adds them in this order, before any area is made. The RefPtr members hold them as well,
        // so the getters stay valid even if a node is taken out of the tree.
        for (vestra::Node* node : { items.get(), animations.get(), effects.get(), label.get(), bags.get() })
            addChild(node);
    }
    IBoardItemsView* createBoardItemsView() override { return makeView<FakeBoardItemsView>(game, answers); }
    IBoardItemView* createBoardItemView(BoardItemController* bottle) override
    {
        return makeView<FakeBoardItemView>(bottle, answers);
    }
    IAreaView* createSpareAreaView() override { return makeView<FakeAreaView<IAreaView>>(game); }
    ISpareSlotView* createSpareSlotView(SpareSlotController* slot) override { return makeView<FakeSpareSlotView>(slot); }
    // The area needs no behaviour of its own, so a plain node does.
    vestra::Node* createPackageBagAreaView() override { return vestra::Node::create(); }
    IPackageBagView* createPackageBagView(PackageBagController*) override { return makeView<FakePackageBagView>(answers); }
    IWaterView* createWaterView(ItemModel*) override { return makeView<FakeWaterView>(); }
    ITutorialGuideView* createTutorialGuideView() override { return makeView<FakeGuideView>(); }

    void initView(int) override
    {
        // The bottles go below the items node, while the two other areas become children of the
        // game view itself. The controllers must have made their views by now.
        items->addChild(game.getSortController()->getView());
        if (game.getSpareAreaController())
            addChild(game.getSpareAreaController()->getView());
        if (game.getPackageBagAreaController())
            addChild(game.getPackageBagAreaController()->getView());
    }
    void setBoardItemGroupCount(int) override { }
    void setButtonClickCallback(std::function<void(ButtonClickEvent)> callback) override { clicked = std::move(callback); }
    void setItemAnimationNode(vestra::Node*) override { }
    void initUI() override
    {
        // A bottle may have no view yet, and is then passed over.
        for (const auto& bottle : game.getSortController()->getBoardItemControllers())
            if (bottle->getView())
                bottle->getView()->initUI();
    }
    void playEnterAnimation(Done done) override { answers->owe(this, std::move(done)); }
    vestra::Node* getItemAnimationNode() override { return animations; }
    vestra::Node* getItemsNode() override { return items; }
    vestra::Node* getSwapEffectLayer() override { return effects; }
    vestra::Node* getSwapLabel() override { return label; }
    vestra::Node* getPackageBagNode(int) override { return bags; }

    // Not owned, so the game must live longer than this view. The same goes for the area views,
    // which are given the same reference.
    GameController& game;
    const SharedAnswers answers;
    std::function<void(ButtonClickEvent)> clicked;
    const vestra::RefPtr<vestra::Node> items { vestra::Node::create() }, animations { vestra::Node::create() },
        effects { vestra::Node::create() }, label { vestra::Node::create() }, bags { vestra::Node::create() };
};

}
