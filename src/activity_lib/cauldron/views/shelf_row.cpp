/*
 * Binds the nodes of a scripted shelf scene to slots and moves bottles through them. A collected
 * bottle flies to its slot, and one that set off with the puzzle full starts settleBottls() when
 * it lands. That discards a repeated attempt, or shows the new verdicts one after another and then
 * either pours the bottles or hands control back to the page. Which potions are right, and which
 * were found before, is asked of the page's puzzle; the slots just tie nodes and bottles to its
 * positions.
 */
#include "src/activity_lib/cauldron/views/shelf_row.h"

#include "src/activity_lib/cauldron/views/puzzle_page.h"
#include "src/activity_lib/pages/effects.h"

using vestra::Vec2;
using Move = actlib::MagicBottleCtl::Move;

namespace actlib {

namespace {

constexpr int zOfPouring = 101, zOfFlyingBottle = 10005;
constexpr float secondsPerVerdict = 0.2F, secondsAfterVerdicts = 0.5F, liftedScale = 1.16F, pouringScale = 0.6F;

}

MagicBottleStepInfo* MagicBottleStepInfo::create(MagicCtlDetailPage& page, const Potions& row, bool isPastAttempt)
{
    MagicBottleStepInfo* made = vestra::keepForFrame(vestra::makeRef<MagicBottleStepInfo>());
    made->page = &page;
    // The scene's handlers write into the slots and drop reports beyond their number, so the slots
    // must exist before the scene opens.
    made->slots.resize(row.size());
    made->setCascadeOpacityEnabled(true);
    made->shelf = ScriptScene::open(made, page.conf().getShelfPageResName(), made->answers());
    centreInParent(made->shelf.node());
    made->shelf.set("P-药瓶数量", row.size());
    made->shelf.run("初始化");
    for (int slot = 0; slot < std::ssize(row); slot++) {
        if (row[slot] == noPotion)
            continue;
        made->makeBottle(slot, row[slot])->standOn(made->slots[slot].place.get());
        // A bottle of a past attempt, or one in a slot found before, gets its verdict at once and
        // without animation. settleBottls() counts on this when it skips the slots found before.
        if (isPastAttempt || page.puzzle().wasFoundBefore(slot))
            made->showVerdict(slot, false, 0);
    }
    return made;
}

void MagicBottleStepInfo::collectBottle(int slot, int colour, Vec2 fromInWorld, float fromScale)
{
    MagicBottleCtl* bottle = makeBottle(slot, colour);
    page->getDetialNode()->addChild(bottle, zOfFlyingBottle);
    bottle->setPosition(page->getDetialNode()->convertToNodeSpace(fromInWorld));
    // isLast is read as the bottle sets off, not as it lands. A bottle that left before the puzzle
    // was full therefore lands without settling the shelf, even if the puzzle has filled up
    // meanwhile.
    const auto land = vestra::guard(this, [this, bottle, slot, isLast = page->puzzle().isFull()] {
        bottle->standOn(slots[slot].place.get());
        if (isLast)
            settleBottls();
    });
    bottle->bottleAnimation(Move::placement, fromInWorld, worldPlaceOf(slots[slot].place.get()), land);
    bottle->resize(fromScale, 1, 0.2F);
}

void MagicBottleStepInfo::settleBottls()
{
    if (!page->puzzle().isFull())
        return;
    if (page->puzzle().isRepeat())
        return discardRepeat();
    float delay = 0;
    for (int slot = 0; slot < std::ssize(slots); slot++) {
        // With three new slots the verdicts come at 0.2, 0.4 and 0.6 seconds, and the page goes on
        // at 1.1. Slots found before add no delay.
        if (!page->puzzle().wasFoundBefore(slot))
            showVerdict(slot, true, delay += secondsPerVerdict);
    }
    page->after(delay + secondsAfterVerdicts, "afterSettleBottle",
        vestra::guard(this, [this] { page->puzzle().isSolved() ? playAnimBottleDumping() : page->afterSettleBottle(false); }));
}

void MagicBottleStepInfo::upOrder(bool rightOne, Node* overShade)
{
    // Undoes an earlier lift first, so that lifts do not pile up. This happens even when the call
    // then lifts nothing, for want of a shade or of enough slots.
    recoverOrder();
    const size_t first = rightOne ? 0 : 1, last = rightOne ? 0 : 2;
    if (!overShade || last >= slots.size())
        return;
    for (size_t slot = first; slot <= last; slot++) {
        if (Node* board = slots[slot].board.get()) {
            changeNodeParent(board, overShade);
            board->setScale(liftedScale);
        }
    }
    // The marker hangs on the last lifted slot. For the pair it shifts 40 to the left, towards the
    // other one.
    marker = ScriptScene::open(slots[last].place.get(), page->conf().getPageResName(rightOne ? "correctPage" : "wrongPage"));
    centreOn(marker.node(), { rightOne ? 0.F : -40.F, 0 });
    marker.run("教程动画");
}

void MagicBottleStepInfo::recoverOrder()
{
    marker.close();
    for (const Slot& slot : slots) {
        // A board that still has its own parent was not lifted and is left alone, so calling this
        // without a lift moves nothing.
        if (Node* board = slot.board.get(); board && board->getParent() != boardParent.get()) {
            changeNodeParent(board, boardParent.get());
            board->setPosition(slot.boardPosition);
            board->setScale(1);
        }
    }
}

// The scene reports its slots in order, each kind of node by itself.
ScriptTable MagicBottleStepInfo::answers()
{
    const auto eachSlot = [this](auto take) {
        // Every handler carries its own counter: the third place and the third board both go to
        // slots[2], however the two kinds of report are mixed. A report without a node uses up no
        // slot.
        return [this, take, next = size_t { 0 }](const ScriptCall& call) mutable {
            if (next < slots.size() && call.node)
                take(slots[next++], call.node);
        };
    };
    const auto takeBoard = [this](Slot& slot, Node* node) {
        slot.board = node;
        // Position and parent are noted while the board is still at home; recoverOrder() needs
        // both to put it back.
        slot.boardPosition = node->getPosition();
        boardParent = node->getParent();
    };
    return {
        { "绑定置物架", eachSlot([](Slot& slot, Node* node) { slot.verdict = ScriptScene::of(node); }) },
        { "绑定药瓶位置", eachSlot([](Slot& slot, Node* node) { slot.place = node; }) },
        { "绑定置物架Node", eachSlot(takeBoard) },
        { "点击置物架按钮", [this](const ScriptCall& call) { showTip("匹配错误", std::atoi(call.value.c_str())); } },
    };
}

MagicBottleCtl* MagicBottleStepInfo::makeBottle(int slot, int colour)
{
    MagicBottleCtl* bottle = MagicBottleCtl::create(page->conf(), colour);
    bottle->onTapped = vestra::guard(this, [this, slot] { onBottleTapped(slot); });
    bottle->onMarkTapped = vestra::guard(this, [this, slot] { showTip("匹配错误2", slot); });
    slots[slot].bottle = bottle;
    return bottle;
}

void MagicBottleStepInfo::onBottleTapped(int slot)
{
    MagicBottleCtl* bottle = slots[slot].bottle.get();
    if (!bottle || !page->userCanInput())
        return;
    if (bottle->getHasSettle())
        return showTip("匹配正确", slot);
    // An unsettled bottle goes back to the page. Its place on the screen has to be read before the
    // bottle is released.
    page->rebackBottle(slot, worldPlaceOf(bottle));
    bottle->safeRelease();
    slots[slot].bottle = nullptr;
}

void MagicBottleStepInfo::showTip(const std::string& name, int slot) const
{
    // With five slots half is 2, so slots 0 and 1 are left, 2 is the middle, and 3 and 4 are
    // right. The side completes the name of the tip.
    const int half = static_cast<int>(slots.size()) / 2;
    const char* side = slot < half ? "左" : slot == half ? "中" : "右";
    if (page->userCanInput() && slot >= 0 && slot < std::ssize(slots))
        page->showTip(name + side, worldPlaceOf(slots[slot].place.get()) + Vec2 { 0, 25 });
}

void MagicBottleStepInfo::showVerdict(int slot, bool animate, float delay)
{
    const Slot& shown = slots[slot];
    // A slot without a bottle counts as wrong. The bottle and the scene are given the same delay,
    // which keeps the two in step.
    const bool isRight = shown.bottle && shown.bottle->settleBottle(page->puzzle().getCorrectSort()[slot], animate, delay);
    shown.verdict.set("P-验证成功", isRight ? "1" : "0");
    shown.verdict.set("P-delay", delay);
    shown.verdict.run("刷新");
}

void MagicBottleStepInfo::discardRepeat()
{
    page->puzzle().discardRepeat();
    for (int slot = 0; slot < std::ssize(slots); slot++) {
        // Bottles in slots found before stay on the shelf; the others are removed before the page
        // generates bottles again.
        if (MagicBottleCtl* bottle = slots[slot].bottle.get(); bottle && !page->puzzle().wasFoundBefore(slot))
            bottle->safeRelease();
    }
    page->showTip("提示重复尝试", {});
    page->generateBottle(true);
}

void MagicBottleStepInfo::playAnimBottleDumping()
{
    // The counter lives in the handler, so the first place that the scene reports gets the bottle
    // of slot 0, the next that of slot 1. Reports beyond the last slot are ignored.
    const auto pourNext = [this, next = 0](const ScriptCall& call) mutable {
        if (next < std::ssize(slots))
            pour(next++, call.node);
    };
    pouring
        = ScriptScene::open(page->getDetialNode(), page->conf().getDumpingPageResName(), { { "绑定药剂倾倒位置", pourNext } });
    if (pouring)
        pouring.node()->setLocalZOrder(zOfPouring);
    pouring.set("P-cntStep", slots.size());
    pouring.run("初始化");
    // Five slots give 4 * 0.15 + 3 = 3.6 seconds. The timer is set even if the scene did not open,
    // so the page still hears that the shelf is solved.
    page->after(static_cast<float>(slots.size() - 1) * 0.15F + 3, vestra::guard(this, [this] {
        pouring.close();
        page->afterSettleBottle(true);
    }));
}

// The bottles set off in turns from both ends of the shelf, and tilt towards the middle of the cauldron.
void MagicBottleStepInfo::pour(int slot, Node* stage)
{
    MagicBottleCtl* bottle = slots[slot].bottle.get();
    if (!bottle || !stage)
        return;
    const int count = static_cast<int>(slots.size());
    const bool isLeft = slot < (count + 1) / 2;
    // The left half gets even turns and the right half odd ones. Of five bottles, slots 0, 1 and 2
    // take turns 0, 2 and 4, while slots 4 and 3 take 1 and 3. They leave in the order 0, 4, 1, 3,
    // 2, a sixth of a second apart.
    const int turn = isLeft ? 2 * slot : 2 * (count - 1 - slot) + 1;
    const auto fly = vestra::guard(this, [=, this] {
        pouring.run("播放第二阶段动画");
        bottle->bottleAnimation(
            Move::flight, worldPlaceOf(stage), page->pouringPlace(slot), [bottle, isLeft] { bottle->playAnimDumping(!isLeft); });
        // The bottle is a child of the stage by now and is scaled along with it. Dividing cancels
        // that: on a stage of scale 1.2 the bottle shrinks to 0.5, which looks like 0.6.
        bottle->resize(1, pouringScale / stage->getScale(), 0.633F, 0.2F);
    });
    changeNodeParent(bottle, stage);
    bottle->bottleAnimation(Move::show, worldPlaceOf(bottle), worldPlaceOf(stage), fly, static_cast<float>(turn) / 6);
}

}
