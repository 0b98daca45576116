/*
 * Parses the bytes of a saved board into vectors of records and refuses what fails its checks,
 * before a model is built from them. The check runs from header to sections to spare units, each
 * step using offsets that the one before has checked. Moves are treated more gently: where they do
 * not fit, the history is cut short and the board still passes. Whether the board belongs to a
 * level is a question of its own, answered by adding up its units and bags.
 */
#include "src/tullo/rules/saved_board.h"

#include "src/tullo/config/package_bag_config_loader.h"
#include "src/tullo/rules/level_generator.h"
#include "src/tullo/rules/spare_count_manager.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <ranges>
#include <set>

namespace tullo {
namespace {

// Records that lie one after the other; none when they reach beyond the bytes.
template <typename Record>
std::optional<std::vector<Record>> readRecords(std::span<const uint8_t> bytes, size_t offset, size_t count)
{
    // The offset is compared first so that the subtraction cannot wrap, and a division stands in
    // for count * sizeof(Record), which might overflow: at offset 90 of 100 bytes, one record of 8
    // bytes fits and two do not.
    if (offset > bytes.size() || count > (bytes.size() - offset) / sizeof(Record))
        return {};
    std::vector<Record> records(count);
    if (count)
        std::memcpy(records.data(), bytes.data() + offset, count * sizeof(Record));
    return records;
}

bool isKind(uint8_t type)
{
    switch (static_cast<BoardItemModelType>(type)) {
    case BoardItemModelType::BOTTLE:
    case BoardItemModelType::CURTAIN:
    case BoardItemModelType::CLAY:
    case BoardItemModelType::PLASTER:
    case BoardItemModelType::COMPLICATED:
    case BoardItemModelType::AD_BOTTLE:
    case BoardItemModelType::BACKUP_BOTTLE: return true;
    }
    return false;
}

bool isItem(const BoardItemData& item)
{
    const float numbers[] = { item.x, item.y, item.originalX, item.originalY, item.anchorX, item.anchorY };
    return item.id && isKind(item.type) && item.itemCount <= item.fullCount
        && std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); });
}

bool isBag(const PackageBagData& bag)
{
    return bag.type <= static_cast<uint8_t>(PackageBagType::BAG_AD)
        && bag.idx < PackageBagConfigLoader::getInstance().getPackageBagCount() && bag.color >= noColor;
}

template <typename Records, typename Field> bool areDifferent(const Records& records, Field field)
{
    // insert reports false for a value already seen, so 3, 5, 3 fails at the third record.
    std::set<int> seen;
    return std::ranges::all_of(records, [&](const auto& record) { return seen.insert(record.*field).second; });
}

// The sections follow each other without a gap, so that none can reach into another.
bool readSections(std::span<const uint8_t> bytes, SavedBoard& saved)
{
    const SavedHeader& header = saved.header;
    // The serializer later copies the bytes up to movesOffset, so it must lie within them.
    if (header.movesOffset > bytes.size() || !std::isfinite(header.scale) || header.scale <= 0)
        return false;
    for (const auto& section : { header.items, header.bags, header.colors })
        if (section.count > section.capacity)
            return false;
    if (header.items.offset != sizeof(SavedHeader)
        || header.colors.offset != header.bags.offset + header.bags.capacity * sizeof(PackageBagData)
        || header.movesOffset != header.colors.offset + header.colors.capacity * sizeof(BagColorData))
        return false;

    const auto items = readRecords<BoardItemData>(bytes, header.items.offset, header.items.count);
    const auto bags = readRecords<PackageBagData>(bytes, header.bags.offset, header.bags.count);
    const auto colors = readRecords<BagColorData>(bytes, header.colors.offset, header.colors.count);
    if (!items || items->empty() || !bags || !colors || !std::ranges::all_of(*items, isItem) || !std::ranges::all_of(*bags, isBag)
        || !areDifferent(*items, &BoardItemData::id) || !areDifferent(*bags, &PackageBagData::idx))
        return false;

    // The units begin after the room for all records, used or not, and each bottle takes fullCount
    // places even if it holds fewer: 2 units in a bottle of 4 still move the offset by 4 units.
    size_t offset = header.items.offset + header.items.capacity * sizeof(BoardItemData);
    for (const auto& item : *items) {
        const auto units = readRecords<ItemData>(bytes, offset, item.itemCount);
        if (item.itemsOffset != offset || !units
            || std::ranges::any_of(*units, [](const ItemData& unit) { return unit.color < 0; }))
            return false;
        saved.units.push_back(*units);
        offset += item.fullCount * sizeof(ItemData);
    }
    saved.items = *items;
    saved.bags = *bags;
    saved.colors = *colors;
    // Not an equality, because room reserved for bottles still to be added may lie before the
    // bags.
    return offset <= header.bags.offset;
}

bool readSpareItems(std::span<const uint8_t> bytes, SavedBoard& saved)
{
    const size_t offset = saved.header.movesOffset + saved.header.moveCount * sizeof(ItemMoveData);
    if (offset >= bytes.size()) // written before spare units were
        return true;
    const auto count = readRecords<uint16_t>(bytes, offset, 1);
    const auto items = readRecords<SpareItemData>(bytes, offset + sizeof(uint16_t), count ? count->front() : 0);
    if (!count || !items || !areDifferent(*items, &SpareItemData::slotId))
        return false;
    saved.spareItems = *items;
    return std::ranges::all_of(*items, [](const SpareItemData& spare) {
        return SpareCountManager::getInstance().isSpareId(spare.slotId) && spare.item.color >= 0;
    });
}

// The newest moves, as far back as they can be undone one after the other.
void readMoves(std::span<const uint8_t> bytes, SavedBoard& saved)
{
    const auto moves = readRecords<ItemMoveData>(bytes, saved.header.movesOffset, saved.header.moveCount);
    if (!moves)
        return;
    struct Fill {
        int count, capacity;
    };
    std::map<int, Fill> fills;
    for (const auto& item : saved.items)
        fills[item.id] = { item.itemCount, item.fullCount };

    // Undoes the moves on the counts alone, newest first. With 1 of 4 in A and 4 in B, a move of 2
    // from A to B goes back to 3 and 2; one that would leave a bottle below zero or overfull ends
    // the walk, and it and all older moves are dropped.
    auto oldest = moves->end();
    for (; oldest != moves->begin(); --oldest) {
        const ItemMoveData& move = *(oldest - 1);
        const auto from = fills.find(move.fromId);
        const auto to = fills.find(move.toId);
        if (!move.isMove() || from == fills.end() || to == fills.end() || from == to)
            break;
        to->second.count -= move.count;
        from->second.count += move.count;
        if (to->second.count < 0 || from->second.count > from->second.capacity)
            break;
    }
    saved.moves.assign(oldest, moves->end());
}

}

std::optional<SavedHeader> SavedBoard::readHeader(std::span<const uint8_t> bytes)
{
    const auto header = readRecords<SavedHeader>(bytes, 0, 1);
    if (!header || header->front().magic != SavedHeader::expectedMagic || header->front().version != SavedHeader::currentVersion)
        return {};
    return header->front();
}

std::optional<SavedBoard> SavedBoard::read(std::span<const uint8_t> bytes)
{
    const auto header = readHeader(bytes);
    SavedBoard saved;
    if (!header)
        return {};
    saved.header = *header;
    // Order matters: the spare units are found through movesOffset, which readSections has
    // checked.
    if (!readSections(bytes, saved) || !readSpareItems(bytes, saved))
        return {};
    readMoves(bytes, saved);
    return saved;
}

bool SavedBoard::canComeFrom(const ColorCounts& levelUnits, bool bagMode) const
{
    ColorCounts unitsLeft, bagsToCome;
    for (const ItemData& unit : std::views::join(units))
        ++unitsLeft[unit.color];
    for (const SpareItemData& spare : spareItems)
        ++unitsLeft[spare.item.color];
    const auto isSpecial
        = [](const BoardItemData& item) { return item.type == static_cast<int>(BoardItemModelType::COMPLICATED); };
    // Nothing can have been packed here, so the units must match the level's exactly.
    if (!bagMode || std::ranges::any_of(items, isSpecial))
        return unitsLeft == levelUnits;

    for (const PackageBagData& bag : bags)
        ++bagsToCome[bag.color];
    for (const BagColorData& color : colors)
        bagsToCome[color.color] += color.count;
    bagsToCome.erase(noColor);
    // A colour with 12 units at first and 8 left has packed 4, one bag, and needs 8 / 4 = 2 bags
    // to come. With 7 left it has packed 5, which is no whole number of bags, and is refused.
    for (const auto& [color, atFirst] : levelUnits) {
        const int packed = atFirst - unitsLeft[color];
        if (packed < 0 || packed % unitsInABag != 0 || bagsToCome[color] != unitsLeft[color] / unitsInABag)
            return false;
    }
    // The loop has made an entry in both maps for each colour of the level, so a greater size
    // means a colour that the level does not have.
    return unitsLeft.size() == levelUnits.size() && bagsToCome.size() == levelUnits.size();
}

}
