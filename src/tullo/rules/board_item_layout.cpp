/*
 * Sorts bottles into rows or columns, finds the one scale at which the visible ones fit the area,
 * and turns their level positions into positions on the board. calculate() forms the groups, and
 * for a fresh board update() then measures and places them; revealing a bottle later runs update()
 * again. The two subclasses differ in how they sort, measure and centre, and createLayout()
 * chooses between them by the original positions. Neighbours and extents are read from the order
 * within a group, so groups have to stay sorted.
 */
#include "src/tullo/rules/board_item_layout.h"

#include "platform/base/random.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace tullo {
namespace {

constexpr float lowestFloat = std::numeric_limits<float>::lowest();
constexpr float highestFloat = std::numeric_limits<float>::max();

// Starts inverted, so the first include() sets both ends. Left empty, its length is negative,
// which fittingScale() treats as no extent at all.
struct Range {
    float min = highestFloat;
    float max = lowestFloat;

    void include(float from, float to)
    {
        min = std::min(min, from);
        max = std::max(max, to);
    }
    float length() const { return max - min; }
};

// Groups are rows, each centred by itself.
class HBoardItemLayout : public BoardItemLayout {
public:
    LayoutType getLayoutType() const override { return LayoutType::HORIZONTAL; }

private:
    void _sortGroupItems(BoardItems& group) const override
    {
        std::ranges::stable_sort(group, {}, [](const BoardItemModel* item) { return item->getOriginalPosition().x; });
    }

    float _calcScale() override
    {
        rows.assign(groups.size(), {});
        float widest = 0;
        for (size_t i = 0; i < groups.size(); ++i) {
            bool isFirst = true;
            for (const BoardItemModel* item : groups[i]) {
                if (!item->isVisible())
                    continue;
                vestra::Vec2 corner = item->getOriginalPosition();
                vestra::Size size = itemSize;
                if (item->getType() == BoardItemModelType::COMPLICATED) { // placed by its middle
                    size = item->getSize();
                    corner -= { size.width / 2, size.height / 2 };
                }
                // Relies on the row being sorted by x: the first visible bottle sets the left end,
                // and each one overwrites the right end. Bottles 100 wide at 10.6 and 130.6 give
                // 10 to 230.
                if (isFirst)
                    rows[i].min = std::trunc(corner.x);
                rows[i].max = std::trunc(corner.x + size.width);
                isFirst = false;
                height.include(corner.y, corner.y + size.height);
            }
            if (!isFirst)
                widest = std::max(widest, rows[i].length());
        }
        return fittingScale(widest, height.length());
    }

    void _layoutGroup(int groupIndex) override
    {
        const Range row = rows[groupIndex];
        const float offsetX = (contentSize.width - row.length() * scale) / 2;
        const float offsetY = (contentSize.height - height.length() * scale) / 2;
        const bool isOnlyRow = _getVisibleGroupCount() == 1;
        const float onlyRowY = (contentSize.height - itemSize.height * std::max(scale, 1.F)) / 2;
        for (BoardItemModel* item : groups[groupIndex]) {
            if (!item->isVisible())
                continue;
            const vestra::Vec2 place = item->getOriginalPosition();
            item->setPosition(
                { (place.x - row.min) * scale + offsetX, isOnlyRow ? onlyRowY : (place.y - height.min) * scale + offsetY });
        }
    }

    std::vector<Range> rows;
    Range height; // kept from one layout to the next, so it never shrinks
};

// Groups are columns; the board is centred as a whole.
class VBoardItemLayout : public BoardItemLayout {
public:
    LayoutType getLayoutType() const override { return LayoutType::VERTICAL; }

    bool addBoardItem(BoardItemModel* item, int groupIndex) override
    {
        // Set before update(), which would otherwise centre the level again and move the place
        // just chosen for the bottle.
        hasAddedItem = true;
        if (!BoardItemLayout::addBoardItem(item, groupIndex))
            return false;
        // The base class has appended the bottle at the end, whatever its height in the column.
        _sortGroupItems(groups[groupIndex]);
        update();
        return true;
    }

private:
    void _sortGroupItems(BoardItems& group) const override
    {
        std::ranges::stable_sort(group, {}, [](const BoardItemModel* item) { return item->getOriginalPosition().y; });
    }

    void _detectGroups(bool fresh) override
    {
        BoardItemLayout::_detectGroups(fresh);
        if (fresh)
            _initLayout();
    }

    // Also gives a place to the bottles that are not visible yet.
    void _initLayout()
    {
        Range x, y;
        for (const BoardItemModel* item : items) {
            const vestra::Vec2 place = item->getOriginalPosition();
            x.include(place.x, place.x + item->getSize().width);
            y.include(place.y, place.y + item->getSize().height);
        }
        // An area 700 wide and bottles from 50 to 450 give a shift of 100, which leaves 150 on
        // both sides. The scale is not applied here; update() places the visible bottles again
        // with it.
        const vestra::Vec2 shift { (contentSize.width - x.length()) / 2 - x.min, (contentSize.height - y.length()) / 2 - y.min };
        for (BoardItemModel* item : items)
            item->setPosition(item->getOriginalPosition() + shift);
    }

    float _calcScale() override
    {
        Range height;
        for (const BoardItemModel* item : items) {
            if (!item->isVisible())
                continue;
            const vestra::Vec2 place = item->getOriginalPosition();
            width.include(place.x, place.x + itemSize.width);
            height.include(place.y, place.y + itemSize.height);
        }
        const float fitting = fittingScale(width.length(), height.length());

        // The level is centred until a bottle is added. Invisible bottles move too, so that they stand in line when they appear.
        const float spaceAbove = contentSize.height / fitting - height.max;
        // Compares the room above and below in level units. In an area 1000 high at scale 1,
        // bottles from 100 to 700 leave 300 above and 100 below, so all move up by 100. The
        // original positions themselves change, so the next update() finds both sides equal unless
        // other bottles have become visible.
        if (spaceAbove != height.min && !hasAddedItem && height.length() > 0)
            for (BoardItemModel* item : items)
                item->setOriginalPosition(item->getOriginalPosition() + vestra::Vec2 { 0, (spaceAbove - height.min) / 2 });
        return fitting;
    }

    void _layoutGroup(int groupIndex) override
    {
        const float offsetX = (contentSize.width - width.length() * scale) / 2;
        for (BoardItemModel* item : groups[groupIndex])
            if (item->isVisible()) {
                const vestra::Vec2 place = item->getOriginalPosition();
                // Only x gets an offset; y relies on _calcScale() having centred the original
                // positions.
                item->setPosition({ (place.x - width.min) * scale + offsetX, place.y * scale });
            }
    }

    bool hasAddedItem = false;
    Range width; // kept from one layout to the next, so it never shrinks
};

std::map<int, BoardItems> byGroupId(const BoardItems& items)
{
    // The map orders the groups by id, and the place in that order becomes the group index: ids 2,
    // 5 and 9 get 0, 1 and 2.
    std::map<int, BoardItems> groups;
    for (const auto& item : items)
        groups[item->getGroupId()].push_back(item);
    return groups;
}

BoardItemModel* pickOne(const BoardItems& items) { return items[os::randomInt(0, static_cast<int>(items.size()) - 1)]; }

}

void BoardItemLayout::calculate(const BoardItems& boardItems, bool fresh)
{
    items = boardItems;
    groups.clear();
    if (items.empty())
        return;
    itemSize = GameConfigLoader::getInstance().boardItemSize;
    _detectGroups(fresh);
    // update() would place a restored board anew. As all bottles share one scale, the first one
    // can supply it.
    if (fresh)
        update();
    else
        scale = items.front()->getScale();
}

void BoardItemLayout::update()
{
    // Has to come first: it also sets the extents that _layoutGroup() reads and, for columns, may
    // move the original positions.
    const float fitting = _calcScale();
    if (fitting != scale) {
        scale = fitting;
        for (BoardItemModel* item : items)
            item->setScale(scale);
    }
    for (int i = 0; i < getGroupCount(); ++i)
        _layoutGroup(i);
}

bool BoardItemLayout::addBoardItem(BoardItemModel* item, int groupIndex)
{
    if (!item || groupIndex < 0 || groupIndex >= getGroupCount())
        return false;
    BoardItems& group = groups[groupIndex];
    // update() passes the scale on only when it changes, so a new bottle must get the current one
    // here.
    item->setScale(scale);
    // Index and id of a group can differ, so the id comes from a bottle already in it.
    item->setGroupId(group.empty() ? groupIndex : group.front()->getGroupId());
    items.push_back(item);
    group.push_back(item);
    return true;
}

int BoardItemLayout::useBackup()
{
    // show() turns the backup into a plain bottle, so the next call finds the next one.
    const auto backup
        = std::ranges::find(items, BoardItemModelType::BACKUP_BOTTLE, [](const BoardItemModel* item) { return item->getType(); });
    return backup == items.end() ? 0 : show(**backup);
}

int BoardItemLayout::useNewItemFromInvisible()
{
    BoardItems invisible, ads;
    for (const auto& item : items) {
        if (!item->isVisible())
            invisible.push_back(item);
        if (item->getType() == BoardItemModelType::AD_BOTTLE)
            ads.push_back(item);
    }
    if (!invisible.empty())
        return show(*pickOne(invisible));
    // An ad bottle is only named, not changed: the caller gets its id, and the board stays as it
    // is.
    return ads.empty() ? 0 : pickOne(ads)->getId();
}

int BoardItemLayout::show(BoardItemModel& item)
{
    // The order matters: a backup first becomes a plain bottle and is then unlocked by the next
    // check as well. Other types keep their lock.
    if (item.getType() == BoardItemModelType::BACKUP_BOTTLE)
        item.setType(BoardItemModelType::BOTTLE);
    if (item.getType() == BoardItemModelType::BOTTLE)
        item.setLocked(false);
    item.setVisible(true);
    // A bottle that has become visible counts in the extents, so the scale of the whole board may
    // change.
    update();
    return item.getId();
}

bool BoardItemLayout::hasBoardItem(const std::function<bool(const BoardItemModel&)>& predicate) const
{
    return std::ranges::any_of(items, [&](const BoardItemModel* item) { return predicate(*item); });
}

BoardItems BoardItemLayout::getGroupItems(int groupIndex) const
{
    return groupIndex >= 0 && groupIndex < getGroupCount() ? groups[groupIndex] : BoardItems {};
}

// The lower or left neighbour comes first, invisible ones included. A bottle at the end of its
// group has one neighbour at most, and one that is in no group has none.
BoardItems BoardItemLayout::getAdjacentBoardItems(const BoardItemModel* item) const
{
    for (const BoardItems& group : groups) {
        auto found = std::ranges::find(group, item, [](const auto& other) { return other.get(); });
        if (found == group.end())
            continue;
        BoardItems adjacent;
        if (found != group.begin())
            adjacent.push_back(*(found - 1));
        if (found + 1 != group.end())
            adjacent.push_back(*(found + 1));
        return adjacent;
    }
    return {};
}

void BoardItemLayout::updateItemPosition(BoardItemModel& item, int from)
{
    Items& units = item.getItems();
    // Multiplies a unit's own height by its index, so the units of a bottle need equal heights to
    // stack without gaps: at 40 high, index 3 gets y 120. A negative start counts as 0.
    for (size_t i = std::max(from, 0); i < units.size(); ++i)
        units[i]->setPosition({ 0, units[i]->getSize().height * static_cast<float>(i) });
}

void BoardItemLayout::_detectGroups(bool)
{
    groups.clear();
    for (auto& [id, group] : byGroupId(items)) {
        _sortGroupItems(group);
        groups.push_back(group);
    }
}

int BoardItemLayout::_getVisibleGroupCount() const
{
    return static_cast<int>(std::ranges::count_if(groups, [](const BoardItems& group) {
        return std::ranges::any_of(group, [](const BoardItemModel* item) { return item->isVisible(); });
    }));
}

float BoardItemLayout::fittingScale(float width, float height) const
{
    // An area of 700 by 1000 and a board of 1000 by 1250 give 0.7 and 0.8, so the result is 0.7
    // unless the configured maximum is lower. Without a visible bottle both ratios are 1.
    const float byWidth = width > 0 ? contentSize.width / width : 1;
    const float byHeight = height > 0 ? contentSize.height / height : 1;
    const float fitting = std::min({ byWidth, byHeight, GameConfigLoader::getInstance().boardItemMaxScale });
    return fitting > 0 ? fitting : 1; // an area without a size
}

std::unique_ptr<BoardItemLayout> LayoutFactory::createLayout(const BoardItems& boardItems)
{
    if (boardItems.empty())
        return nullptr;
    // A single bottle more than 1 away in x from the first of its group makes the whole board
    // rows. Groups of one bottle each therefore count as columns.
    for (const auto& [id, group] : byGroupId(boardItems))
        for (const BoardItemModel* item : group)
            if (std::abs(item->getOriginalPosition().x - group.front()->getOriginalPosition().x) > 1)
                return std::make_unique<HBoardItemLayout>();
    return std::make_unique<VBoardItemLayout>();
}

}
