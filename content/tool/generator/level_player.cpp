/*
 * Applies the rules of pouring to its own copy of a level's bottles. countToPour joins what the
 * source can give with what the target can take, and pour moves that many units, uncovers the new
 * top and passes a target that is now finished to onFinished, which may open closed bottles. The
 * flag hasHeart is settled while the level is copied; from then on it decides which bottles can
 * finish at all, and so when the game is won.
 */
#include "content/tool/generator/level_player.h"

#include <algorithm>

namespace content {

using namespace tullo;

namespace {

// Units lie lowest first, so the count runs from the back. A hidden unit ends the run even if its
// colour matches, and a hidden top gives 0.
int topRun(const BoardItemModel& item)
{
    const Items& units = item.getItems();
    int run = 0;
    for (auto unit = units.rbegin(); unit != units.rend(); ++unit, ++run)
        if ((*unit)->isUnknown() || (*unit)->getColor() != units.back()->getColor())
            break;
    return run;
}

// Uncovers hidden units from the top down while they share the top one's colour: of c, a, a, all
// hidden, both a become visible and c stays hidden. If the top is already visible nothing changes.
void revealTop(BoardItemModel& item)
{
    const Items& units = item.getItems();
    for (auto unit = units.rbegin(); unit != units.rend(); ++unit) {
        if (!(*unit)->isUnknown() || (*unit)->getColor() != units.back()->getColor())
            break;
        (*unit)->setUnknown(false);
    }
}

}

LevelPlayer::LevelPlayer(const GameModel& level, bool bags) : bags(bags)
{
    for (const auto& original : level.getBoardItems()) {
        auto item = vestra::makeRef<BoardItemModel>(*original);
        // Each unit is replaced by a copy of its own, because revealTop changes units in place and
        // the same level is played again and again.
        for (auto& unit : item->getItems())
            unit = vestra::makeRef<ItemModel>(*unit);
        // Closed bottles keep their hidden tops until open() reveals them.
        if (item->getType() == BoardItemModelType::BOTTLE)
            revealTop(*item);
        hasHeart = hasHeart || item->getType() == BoardItemModelType::COMPLICATED;
        items.push_back(item);
    }
}

int LevelPlayer::countToPour(int from, int to) const
{
    const BoardItemModel& source = *items[from];
    // With three units on top and room for two, two move and one stays behind.
    return from != to && isPickable(source) ? std::min(topRun(source), countCanBePushed(*items[to], source.getTopItemColor()))
                                            : 0;
}

// Call it only where countToPour is above 0. Otherwise a target that was finished before would
// count as finished once more and bring the curtains down by another step.
void LevelPlayer::pour(int from, int to)
{
    items[to]->push(items[from]->pop(countToPour(from, to)));
    if (items[from]->getType() == BoardItemModelType::BOTTLE)
        revealTop(*items[from]);
    if (isFinished(*items[to]))
        onFinished(to);
}

// With a heart on the board only hearts count.
bool LevelPlayer::isWon() const
{
    return std::ranges::all_of(items, [this](const BoardItemModel* item) {
        return hasHeart ? item->getType() != BoardItemModelType::COMPLICATED || isFinished(*item)
                        : item->isEmpty() || isFinished(*item);
    });
}

bool LevelPlayer::isFinished(const BoardItemModel& item) const
{
    // Beside a heart a full bottle of one colour does not count, so it sets off nothing in
    // onFinished and can still be poured from.
    const bool counts = !hasHeart || item.getType() == BoardItemModelType::COMPLICATED;
    return counts && item.isFull() && item.isUniformFilled();
}

bool LevelPlayer::isPickable(const BoardItemModel& item) const
{
    return item.isVisible() && item.isPickable() && !item.isEmpty() && !isFinished(item) && !item.getItems().back()->isUnknown();
}

int LevelPlayer::countCanBePushed(const BoardItemModel& item, ColorId color) const
{
    if (!item.isVisible() || !item.isDroppable())
        return 0;
    const bool isBound = item.getType() == BoardItemModelType::COMPLICATED && item.getComplicatedColorId() != noColor;
    // An empty bottle has no top unit to compare with, so the colour it is bound to is checked
    // here.
    if (item.isEmpty() && isBound && item.getComplicatedColorId() != color)
        return 0;
    // A colour belongs to the clay bottle that took it first.
    if (item.getType() == BoardItemModelType::CLAY)
        for (const BoardItemModel* other : items)
            if (other != &item && other->getType() == BoardItemModelType::CLAY && !other->isEmpty()
                && other->getTopItemColor() == color)
                return 0;
    return item.canPush(color);
}

void LevelPlayer::onFinished(int index)
{
    BoardItemModel& finished = *items[index];
    // Once open it is no longer of type CLAY, and its colour is free again for other clay bottles.
    if (finished.getType() == BoardItemModelType::CLAY)
        open(finished);
    for (int i = 0; i < static_cast<int>(items.size()); ++i) {
        BoardItemModel& item = *items[i];
        // The last bottle of one group and the first of the next also have adjoining indices, so
        // the group must match too.
        if (item.getType() == BoardItemModelType::PLASTER && std::abs(i - index) == 1
            && item.getGroupId() == finished.getGroupId())
            open(item);
        if (item.getType() != BoardItemModelType::CURTAIN)
            continue;
        const bool fits = item.getColor() == finished.getTopItemColor();
        // With bags a curtain counts down, for its own colour or, if it has none, for any: from 2
        // it takes two finished bottles. Without bags the first one of its colour opens it,
        // whatever its number.
        if (bags && (fits || item.getColor() == noColor) && item.getNumber() > 0) {
            item.setNumber(item.getNumber() - 1);
            if (item.getNumber() == 0)
                open(item);
        } else if (!bags && fits) {
            open(item);
        }
    }
}

void LevelPlayer::open(BoardItemModel& item)
{
    item.setType(BoardItemModelType::BOTTLE);
    item.setLocked(false);
    revealTop(item);
}

}
