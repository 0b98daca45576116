/*
 * Decides where an extra bottle comes from and where it stands. Two strategies leave the work to
 * the layout, which reveals or picks a bottle the level already has; the third creates one when no
 * invisible bottle is left. For that it chooses a column by the bottle counts, gives the bottle a
 * position there and only then hands it to the layout, because the column layout sorts and
 * measures by that position.
 */
#include "src/tullo/rules/add_bottle_strategy.h"

#include "src/tullo/assert.h"

#include <algorithm>

namespace tullo {
namespace {

constexpr int maxRows = 4;

bool hasInvisible(const BoardItemLayout& layout)
{
    return layout.hasBoardItem([](const BoardItemModel& item) { return !item.isVisible(); });
}

bool hasOfType(const BoardItemLayout& layout, BoardItemModelType type)
{
    return layout.hasBoardItem([type](const BoardItemModel& item) { return item.getType() == type; });
}

// The middle first, then the outermost pair, then inwards: 3, 0, 6, 1, 5, 2, 4 for seven columns.
int nextColumn(int columns, int column)
{
    // With an even number the left of the two middle columns starts: six columns give 2, 3, 0, 5,
    // 1, 4. The step after the last leads back to the first, so a search can begin at any column
    // and still try each one once.
    const int half = columns / 2;
    if (column < 0)
        return columns % 2 ? half : half - 1;
    if (column == half)
        return 0;
    return column < half ? columns - 1 - column : columns - column;
}

// Mirrored columns are filled left first and then kept level.
bool canTakeBottle(const std::vector<int>& counts, int column)
{
    const int columns = static_cast<int>(counts.size());
    const int count = counts[column];
    const int mirrored = counts[columns - 1 - column];
    if (count >= maxRows)
        return false;
    if (columns % 2 && column == columns / 2)
        return true;
    // At counts 3 and 3 only the left column may grow, at 4 and 3 only the right one.
    return column < columns / 2 ? mirrored >= count : mirrored > count;
}

struct Place {
    vestra::Vec2 inLevel;
    vestra::Vec2 onScreen;

    Place above(float distance) const
    {
        return { inLevel + vestra::Vec2 { 0, distance }, onScreen + vestra::Vec2 { 0, distance } };
    }
};

Place placeOf(const BoardItemModel& item) { return { item.getOriginalPosition(), item.getPosition() }; }

void put(BoardItemModel& item, const Place& place)
{
    item.setOriginalPosition(place.inLevel);
    item.setPosition(place.onScreen);
}

// Where the lowest bottles of the full columns stand; 0 without such a column.
float baseLine(const BoardItemLayout& layout, float top)
{
    float base = top;
    for (int i = 0; i < layout.getGroupCount(); ++i)
        if (const BoardItems group = layout.getGroupItems(i); group.size() == maxRows)
            base = std::min(base, group.front()->getOriginalPosition().y);
    return base == top ? 0 : base;
}

// Puts the new bottle into the widest gap of the column, or stacks the column anew when no gap is wide enough.
void placeInColumn(const BoardItemLayout& layout, const BoardItems& column, BoardItemModel& added)
{
    if (!tlo_assert(!column.empty(), "target group is full"))
        return;
    constexpr float rowGap = 20;
    const float height = layout.getItemSize().height;
    // The highest y, in unscaled level units, at which a bottle still fits into the area.
    const float top = layout.getContentSize().height / layout.getScale() - height;
    const float slot = height + rowGap;
    const float base = baseLine(layout, top);
    const size_t count = column.size();
    const auto y = [&](size_t i) { return column[i]->getOriginalPosition().y; };

    // Entry i is the free room below bottle i, the last entry the room above the top bottle. Inner
    // gaps already leave out the lower bottle and its spacing. The index of a gap is also the new
    // bottle's place in the stack.
    std::vector<float> gaps { y(0) - base };
    for (size_t i = 1; i < count; ++i)
        gaps.push_back(y(i) - y(i - 1) - slot);
    gaps.push_back(top - y(count - 1));
    const size_t widest = std::ranges::max_element(gaps) - gaps.begin();
    const float gap = gaps[widest];

    if (gap > slot) {
        if (widest == 0) {
            // Continues the spacing of the neighbours if the gap allows: with height 100 and
            // bottles at 400 and 550, gaps[1] is 30 and the distance 150, so the new one stands at
            // 250.
            const float distance = (count == 1 ? height : slot) + gaps[1];
            put(added, placeOf(*column.front()).above(-(gap > distance ? distance : slot)));
        } else if (widest == count) {
            const float distance = (count == 1 ? height : slot) + gaps[count - 1];
            put(added, placeOf(*column.back()).above(gap > distance ? distance : slot));
        } else {
            // With slot 120, a gap of 160 gives 20, which puts the bottle 140 from both
            // neighbours. From two slots on, the room is split in three so that another bottle can
            // follow: a gap of 300 also gives 20 and leaves 160 free below.
            const double inner = gap < 2 * slot ? (gap - slot) / 2.0 : (gap - 2.0 * slot) / 3;
            put(added, placeOf(*column[widest]).above(-static_cast<float>(slot + inner)));
        }
        return;
    }

    BoardItems stacked = column;
    stacked.insert(stacked.begin() + static_cast<ptrdiff_t>(widest), &added);
    // With slot 120, top 600 and three bottles the step is 200, so the four stand 0, 200, 400 and
    // 600 above the base.
    const float step = top >= slot * static_cast<float>(count) ? top / static_cast<float>(count) : slot;
    // Taken before the loop, which moves the front bottle too.
    const Place lowest = placeOf(*column.front()).above(base - y(0));
    for (size_t i = 0; i < stacked.size(); ++i)
        put(*stacked[i], lowest.above(step * static_cast<float>(i)));
}

}

int UseBackupAddStrategy::add(BoardItemLayout& layout, const CreateBottle&) { return layout.useBackup(); }

bool UseBackupAddStrategy::canAdd(const BoardItemLayout& layout) const
{
    return hasOfType(layout, BoardItemModelType::BACKUP_BOTTLE);
}

int UseInvisibleAddStrategy::add(BoardItemLayout& layout, const CreateBottle&) { return layout.useNewItemFromInvisible(); }

bool UseInvisibleAddStrategy::canAdd(const BoardItemLayout& layout) const
{
    return hasInvisible(layout) || hasOfType(layout, BoardItemModelType::AD_BOTTLE);
}

bool SevenByFourAddStrategy::canAdd(const BoardItemLayout& layout) const
{
    // The total is enough while no column holds more than four: of two mirrored columns the
    // emptier one, or the left one when they are level, can take a bottle.
    return hasInvisible(layout) || layout.getBoardItemCount() < layout.getGroupCount() * maxRows;
}

int SevenByFourAddStrategy::add(BoardItemLayout& layout, const CreateBottle& create)
{
    tlo_assert(create != nullptr, "createFunc is nullptr");
    if (hasInvisible(layout))
        return layout.useNewItemFromInvisible();

    std::vector<int> counts;
    for (int i = 0; i < layout.getGroupCount(); ++i)
        counts.push_back(static_cast<int>(layout.getGroupItems(i).size()));
    const int column = _pickTargetGroup(counts);
    const vestra::RefPtr<BoardItemModel> added = column >= 0 && create ? create() : nullptr;
    if (!added)
        return 0;

    placeInColumn(layout, layout.getGroupItems(column), *added);
    if (!layout.addBoardItem(added, column))
        return 0;
    // Kept only after success, so a failed attempt does not shift the order.
    lastColumn = column;
    return added->getId();
}

int SevenByFourAddStrategy::_pickTargetGroup(const std::vector<int>& counts) const
{
    int column = lastColumn;
    for (size_t tried = 0; tried < counts.size(); ++tried) {
        column = nextColumn(static_cast<int>(counts.size()), column);
        if (canTakeBottle(counts, column))
            return column;
    }
    return -1;
}

std::unique_ptr<IAddBottleStrategy> AddBottleStrategyFactory::createStrategy(GameConfigLoader::PlayMode mode, LayoutType)
{
    switch (mode) {
    case GameConfigLoader::PlayMode::PLAIN: return std::make_unique<UseBackupAddStrategy>();
    case GameConfigLoader::PlayMode::BAGS: return std::make_unique<UseInvisibleAddStrategy>();
    }
    return nullptr;
}

}
