/*
 * Applies the rules of one bottle to its model and then lets the view, if there is one, show the
 * change. Units lie from bottom to top, so the last item is the top one. Hidden units block
 * picking and matching until showTopUnknownItems() reveals them, which happens on construction,
 * after a shuffle and on unlocking.
 */
#include "src/tullo/play/board_item_controller.h"

#include "platform/base/random.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/board_item_layout.h"

#include <algorithm>

namespace tullo {
namespace {

constexpr int shuffleAttempts = 11;

// Splits the units into runs of neighbours that look the same. All hidden units do.
std::vector<Items> runsOf(const Items& items)
{
    std::vector<Items> runs;
    for (ItemModel* item : items) {
        if (runs.empty() || runs.back().back()->getDisplayColor() != item->getDisplayColor())
            runs.emplace_back();
        runs.back().push_back(item);
    }
    return runs;
}

}

BoardItemController::BoardItemController(BoardItemModel* model) : model(model) { showTopUnknownItems(); }

void BoardItemController::initView(IGameView* gameView)
{
    if (model->isVisible() && !view)
        view = gameView->createBoardItemView(this);
}

bool BoardItemController::isPickable() const
{
    const bool done = !LevelsConfigLoader::hasComplicatedBottle() && model->isFull() && model->isUniformFilled();
    // The test for emptiness must stand before the look at the last unit, which an empty bottle
    // does not have.
    return model->isPickable() && !done && !model->isEmpty() && view && !isBusy() && !model->getItems().back()->isUnknown();
}

Items BoardItemController::pickItems() const
{
    const Items& items = model->getItems();
    // Walks down from the top. Red, blue, blue from the bottom gives the two blues; if the lower
    // blue is hidden, only the top one is picked.
    auto first = items.end();
    while (first != items.begin() && !first[-1]->isUnknown() && first[-1]->getColor() == items.back()->getColor())
        --first;
    return { first, items.end() };
}

int BoardItemController::countCanBePushed(ColorId color) const
{
    if (!model->isDroppable() || model->isFull())
        return 0;
    // The bound colour is checked here only for an empty bottle. Once there are units, canPush()
    // of the model decides.
    const bool bound = model->getType() == BoardItemModelType::COMPLICATED && model->getComplicatedColorId() != noColor;
    if (model->isEmpty() && bound && model->getComplicatedColorId() != color)
        return 0;
    return model->canPush(color);
}

bool BoardItemController::isFinished() const
{
    if (model->getType() == BoardItemModelType::BOTTLE && LevelsConfigLoader::hasComplicatedBottle())
        return false;
    return model->isFull() && model->isUniformFilled();
}

bool BoardItemController::willFinish(ColorId color, int unitsBefore, int unitsPoured) const
{
    if (model->getType() == BoardItemModelType::BOTTLE && LevelsConfigLoader::hasComplicatedBottle())
        return false;
    // The caller gives the counts. With a full count of 4, 3 units and 1 poured pass this test,
    // while 2 and 1 do not.
    if (unitsBefore + unitsPoured != model->getFullCount())
        return false;
    return model->isEmpty() || (model->getTopItemColor() == color && model->isUniformFilled());
}

bool BoardItemController::isBusy() const { return view && (view->isPouringIn() || view->isShuffling()); }

bool BoardItemController::containsPoint(vestra::Vec2 worldPos) const
{
    if (!view)
        return false;
    const vestra::Vec2 point = view->convertToNodeSpace(worldPos);
    const vestra::Size size = model->getSize();
    return point.x >= 0 && point.y >= 0 && point.x <= size.width && point.y <= size.height;
}

Items BoardItemController::pop(int count)
{
    tlo_assert(count <= static_cast<int>(model->getItems().size()), "pop count is too large");
    return model->pop(count);
}

int BoardItemController::showTopUnknownItems()
{
    // These two keep their units hidden until unlock() or changeType() has changed the type.
    const bool covered = model->getType() == BoardItemModelType::CURTAIN || model->getType() == BoardItemModelType::PLASTER;
    if (model->isEmpty() || covered)
        return 0;
    int revealed = 0;
    Items& items = model->getItems();
    // Stops at the first visible unit or other colour. A hidden blue under two hidden reds gives
    // 2, and a visible top gives 0.
    for (auto item = items.rbegin(); item != items.rend(); ++item, ++revealed) {
        if (!(*item)->isUnknown() || (*item)->getColor() != items.back()->getColor())
            break;
        (*item)->setUnknown(false);
    }
    return revealed;
}

void BoardItemController::shuttleItems(Done done)
{
    Items& items = model->getItems();
    if (items.empty())
        return done();

    // The old look is kept before the reordering, because the view animates from it. In the list
    // of ids, -1 marks a visible unit.
    const std::vector<ColorId> oldColors = model->getColorIds();
    std::vector<int> oldHiddenIds;
    for (const ItemModel* item : items)
        oldHiddenIds.push_back(item->isUnknown() ? item->getId() : -1);

    const std::vector<Items> runs = runsOf(items);
    // Each attempt reorders the original runs until another colour shows on top. With two runs of
    // different looks an attempt fails half the time, so all 11 fail about once in 2048 cases. A
    // single run cannot change and uses up every attempt.
    for (int attempt = 0; attempt < shuffleAttempts && items.back()->getDisplayColor() == oldColors.back(); ++attempt) {
        std::vector<Items> shuffled = runs;
        std::shuffle(shuffled.begin(), shuffled.end(), os::randomEngine());
        items.clear();
        for (const Items& run : shuffled)
            items.insert(items.end(), run.begin(), run.end());
    }
    BoardItemLayout::updateItemPosition(*model, 0);
    // A hidden run may have come to the top. It is revealed in the model first, and the view gets
    // the number of units to uncover.
    const int revealed = showTopUnknownItems();
    if (view)
        view->playShuttleAnimation(oldColors, oldHiddenIds, revealed, std::move(done));
    else
        done();
}

bool BoardItemController::canUnlock() const
{
    // Only a curtain in the bag mode has to count down to 0 first; everything else may be unlocked
    // at once.
    const bool counts = GameConfigLoader::getInstance().isBagMode() && model->getType() == BoardItemModelType::CURTAIN;
    return !counts || model->getNumber() == 0;
}

void BoardItemController::unlock()
{
    const bool wasClay = model->getType() == BoardItemModelType::CLAY;
    // The type must change before the reveal, since showTopUnknownItems() refuses a curtain or
    // plaster.
    model->setType(BoardItemModelType::BOTTLE);
    if (wasClay || !view)
        return changeLocked(false);
    if (const int revealed = showTopUnknownItems())
        view->showTopUnknownItems(revealed);
    // The bottle stays locked until the animation ends. The callback holds the model itself, so it
    // does not depend on this controller.
    view->playUnlockAnimation([model = model] { model->setLocked(false); });
}

void BoardItemController::modifyNumber(int change, Done done)
{
    if (model->getType() != BoardItemModelType::CURTAIN)
        return;
    model->setNumber(model->getNumber() + change);
    if (model->getNumber() >= 0 && view)
        view->updateNumber(std::move(done));
}

void BoardItemController::changeType(BoardItemModelType type)
{
    if (model->getType() == type)
        return;
    model->setType(type);
    changeLocked(type != BoardItemModelType::BOTTLE);
    if (view)
        view->playUnlockAnimation(nullptr);
}

void BoardItemController::onFinished()
{
    if (!GameConfigLoader::getInstance().isBagMode())
        return;
    model->clear();
    model->setVisible(false);
    model->setCanBePacked(false);
    if (view)
        view->setVisible(false);
}

}
