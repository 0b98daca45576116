/*
 * Decides which units a bottle takes and how many, and turns the bottle into a saved record and
 * back. The record holds only the number of units; the units themselves come from a separate array
 * when the bottle is read.
 */
#include "src/tullo/model/board_item_model.h"

#include "platform/base/device.h"

#include <algorithm>

namespace tullo {

BoardItemModel* BoardItemModel::createBoardItem(int fullCount, vestra::Size size, vestra::Size clickSize)
{
    auto* item = vestra::keepForFrame(vestra::makeRef<BoardItemModel>(fullCount));
    item->size = size;
    item->clickSize = clickSize;
    return item;
}

bool BoardItemModel::isDroppable() const
{
    switch (type) {
    case BoardItemModelType::BOTTLE:
    case BoardItemModelType::CLAY: return true;
    // Shape 18 refuses units only while its popping flag is set; other special shapes take them.
    case BoardItemModelType::COMPLICATED: return !(complicatedType == poppingShape && complicatedPopping);
    default: return false;
    }
}

int BoardItemModel::canPush(ColorId offered) const
{
    // isEmpty() is asked first because getTopItemColor() asserts on an empty bottle. A hidden top
    // unit is compared by its real colour.
    bool matches = isEmpty() || getTopItemColor() == offered;
    // With room for 4 and 3 units inside, 1 fits. push() does not check the room, so max() keeps
    // an overfilled bottle from giving a negative number.
    return matches ? std::max(fullCount - static_cast<int>(items.size()), 0) : 0;
}

bool BoardItemModel::isUniformFilled() const
{
    // For an empty bottle the lambda is not called, so front() is not touched and the answer is
    // true.
    return !hasUnknownItem()
        && std::ranges::all_of(items, [this](const ItemModel* item) { return item->getColor() == items.front()->getColor(); });
}

bool BoardItemModel::hasUnknownItem() const
{
    return std::ranges::any_of(items, [](const ItemModel* item) { return item->isUnknown(); });
}

std::vector<ColorId> BoardItemModel::getColorIds() const
{
    std::vector<ColorId> colors;
    for (const ItemModel* item : items)
        colors.push_back(item->getDisplayColor());
    return colors;
}

// The scale, the lock, the popping flag and the packable flag are not in the record, and
// itemsOffset stays 0 here.
BoardItemData BoardItemModel::serialize() const
{
    BoardItemData data;
    data.id = static_cast<uint16_t>(id);
    data.x = position.x;
    data.y = position.y;
    data.originalX = originalPosition.x;
    data.originalY = originalPosition.y;
    data.visible = visible;
    data.width = os::toInt<uint16_t>(size.width);
    data.height = os::toInt<uint16_t>(size.height);
    data.type = static_cast<uint8_t>(type);
    data.fullCount = static_cast<uint8_t>(fullCount);
    data.groupId = static_cast<uint8_t>(groupId);
    data.itemCount = static_cast<uint8_t>(items.size());
    data.color = static_cast<int8_t>(color);
    data.number = static_cast<uint8_t>(number);
    data.complicatedType = static_cast<uint16_t>(complicatedType);
    data.anchorX = anchorPoint.x;
    data.anchorY = anchorPoint.y;
    data.clickWidth = os::toInt<uint16_t>(clickSize.width);
    data.clickHeight = os::toInt<uint16_t>(clickSize.height);
    data.complicatedColorId = static_cast<int8_t>(complicatedColorId);
    return data;
}

// The array must hold at least data.itemCount units, bottom first. Fields that the record lacks
// keep the values they had.
void BoardItemModel::deserialize(const BoardItemData& data, const ItemData* units)
{
    id = data.id;
    position = { data.x, data.y };
    originalPosition = { data.originalX, data.originalY };
    visible = data.visible;
    size = { static_cast<float>(data.width), static_cast<float>(data.height) };
    type = static_cast<BoardItemModelType>(data.type);
    fullCount = data.fullCount;
    groupId = data.groupId;
    color = data.color;
    number = data.number;
    complicatedType = data.complicatedType;
    anchorPoint = { data.anchorX, data.anchorY };
    clickSize = { static_cast<float>(data.clickWidth), static_cast<float>(data.clickHeight) };
    complicatedColorId = data.complicatedColorId;

    // Without this, reading into a bottle that already has units would add to them.
    items.clear();
    for (int i = 0; i < data.itemCount; ++i) {
        auto item = vestra::makeRef<ItemModel>();
        item->deserialize(units[i]);
        items.push_back(item);
    }
}

}
