/*
 * Turns the animations of a board into callbacks that wait in one shared queue. A view sets its
 * state as the animation is asked for and puts the callback in the queue with owe(). When give()
 * runs it, the state is set back and the next stage, if there is one, is owed in turn. With atOnce
 * the whole chain runs inside the first owe(), so state has to be set before that call.
 */
#include "tests/support/board/fake_board_views.h"

namespace tullo {

void Answers::owe(const vestra::Ref* view, Done answer, bool canBeStopped)
{
    // An empty callback is dropped here, so the entries in the queue can be called unchecked.
    if (!answer)
        return;
    if (atOnce)
        answer();
    else
        owed.push_back({ view, std::move(answer), canBeStopped });
}

bool Answers::give(size_t index)
{
    if (index >= owed.size())
        return false;
    // The entry is taken out before it runs, because the callback may owe or stop others and so
    // change the queue. With A, B, C waiting, give(1) runs B, and what B owes comes after C.
    const Done answer = std::move(owed[index].answer);
    owed.erase(owed.begin() + static_cast<std::ptrdiff_t>(index));
    answer();
    return true;
}

void Answers::giveAll()
{
    // Also gives what is added along the way, so it ends only when no callback owes another.
    while (give()) { }
}

void Answers::stop(const vestra::Ref* view)
{
    // The entries go without being called. The view is only compared, never used.
    std::erase_if(owed, [view](const Owed& entry) { return entry.view == view && entry.canBeStopped; });
}

void FakeBoardItemView::initUI()
{
    setContentSize(bottle->getModel()->getSize());
    setPosition(bottle->getModel()->getPosition());
}

WaterViews FakeBoardItemView::pop(int count)
{
    // A failed expectation doesn't end the function, so the count is cut down to keep the
    // iterators in range.
    EXPECT_LE(count, static_cast<int>(waters.size())) << "the view lacks units";
    count = std::min(count, static_cast<int>(waters.size()));
    // The top unit is the last one and comes out first: pop(2) on a, b, c gives c, b and leaves a.
    WaterViews popped(waters.rbegin(), waters.rbegin() + count);
    waters.resize(waters.size() - static_cast<size_t>(count));
    return popped;
}

void FakeBoardItemView::playPourAnimation(
    ColorId, int, vestra::Vec2, int, std::function<void(bool)> reached, Done over, std::function<bool(Done)> mayWait)
{
    EXPECT_TRUE(selected) << "only a lifted bottle pours";
    selected = false;
    // The queue itself has only a plain pointer. This reference keeps the view alive until the
    // callback has run.
    const vestra::RefPtr<FakeBoardItemView> self(this);
    answers->owe(
        this,
        [self, reached, over, mayWait] {
            const auto flow = [self, reached, over](bool first) {
                reached(first);
                self->answers->owe(self, over, false);
            };
            // When mayWait returns true, it has kept the callback and the pour goes on once that
            // is called, with reached(false). When it returns false, the pour goes on here with
            // reached(true). It must not do both, or reached and over would come twice.
            if (!mayWait([flow] { flow(false); }))
                flow(true);
        },
        false);
}

void FakeBoardItemView::playGoBackAnimation(vestra::Vec2, Done putDown, Done idle)
{
    const vestra::RefPtr<FakeBoardItemView> self(this);
    answers->owe(this, [self, putDown, idle] {
        putDown();
        // Both stages can be stopped. A stop between them leaves the bottle put down, but idle is
        // never called.
        self->answers->owe(self, idle);
    });
}

void FakeBoardItemView::playWaterInAnimation(float, ColorId color, int before, int count, PourState, Done done, Done filled)
{
    if (!bottle->willFinish(color, before, count))
        return answers->owe(this, std::move(done));
    // Counted before owe(): with atOnce the callbacks run inside that call, and done would
    // otherwise see -1, which isPouringIn() takes for true.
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
                    --self->finishing;
                    if (done)
                        done();
                },
                false);
        },
        false);
}

void FakeBoardItemView::playUnlockAnimation(Done done)
{
    unlocking = true;
    answers->owe(
        this,
        [self = vestra::RefPtr<FakeBoardItemView>(this), done] {
            self->unlocking = false;
            // owe() can't see that done is empty once it is wrapped in a lambda, so it is checked
            // here.
            if (done)
                done();
        },
        false);
}

void FakeBoardItemView::playShuttleAnimation(const std::vector<ColorId>&, const std::vector<int>&, int, Done done)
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

void FakeBoardItemView::playPackageAnim(vestra::Vec2, vestra::Vec2, Done isAbove, Done isInside, Done done)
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
                    self->answers->owe(self, done, false);
                },
                false);
        },
        false);
}

void FakeBoardItemView::stopAllActionsAndBackToIdle(bool settle)
{
    // A bottle that is being finished or shuffled is left as it is when settle is set. Unlocking
    // doesn't hold this back.
    if (settle && (finishing || shuffling))
        return;
    selected = false;
    answers->stop(this);
}

FakeSpareSlotView::FakeSpareSlotView(SpareSlotController* slot)
{
    if (!slot->getModel()->isEmpty())
        water = makeView<FakeWaterView>();
}

IWaterView* FakeSpareSlotView::detachWaterView(vestra::Node* newParent)
{
    // Holds the unit while it changes parents, since the slot has already let go of it.
    const vestra::RefPtr<IWaterView> detached = std::exchange(water, nullptr);
    kivutils::changeNodeParent(detached, newParent);
    return detached;
}

void FakeBoardItemsView::playRearrangeAnimation(const BoardItemControllers&, int)
{
    GameInputManager::getInstance().enableInput(false, GameInputType::BOARD_ANIMATION);
    // The input stays off until this is given. Dropping the entry instead leaves it off, for later
    // users of the one manager too.
    answers->owe(this, [] { GameInputManager::getInstance().enableInput(true, GameInputType::BOARD_ANIMATION); });
}

void FakeGuideView::setGuideStep(const GuideStep& step)
{
    setVisible(true);
    steps.push_back(step);
}

IBoardItemView* FakeGameView::createBoardItemView(BoardItemController* bottle)
{
    return makeView<FakeBoardItemView>(bottle, answers);
}

void FakeGameView::initView(int)
{
    items->addChild(game.getSortController()->getView());
    // A game may lack the spare slots or the bags, but the sort controller has to exist.
    if (game.getSpareAreaController())
        addChild(game.getSpareAreaController()->getView());
    if (game.getPackageBagAreaController())
        addChild(game.getPackageBagAreaController()->getView());
}

void FakeGameView::initUI()
{
    for (const auto& bottle : game.getSortController()->getBoardItemControllers())
        if (bottle->getView())
            bottle->getView()->initUI();
}

}
