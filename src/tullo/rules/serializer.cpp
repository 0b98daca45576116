/*
 * Keeps one board in the user defaults as a flat block of bytes and restores a model from it. The
 * block is laid out as header, bottle records, units, bags and colours; after that, change
 * handlers overwrite single records in place, which is why offsets and room sizes must stay fixed.
 * Saving copies the block, adds the moves and spare units, and schedules a write that a newer save
 * puts off again. Some handlers just change the block, so commit or another saving call has to
 * follow them. The handlers need a block that build or deserialize has laid out.
 */
#include "src/tullo/rules/serializer.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/director.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/level_generator.h"
#include "src/tullo/rules/saved_board.h"

#include <algorithm>
#include <cstring>
#include <fmt/core.h>
#include <set>
#include <span>
#include <utility>

namespace tullo {
namespace {

constexpr int columnHeight = 4; // bottles that a column can grow to
constexpr int reservedItems = 28;

vestra::Data storedBytes() { return vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey); }

std::span<const uint8_t> bytesOf(const vestra::Data& data) { return { data.getBytes(), data.getSize() }; }

void writeHash(int level, int seed, char (&hash)[16])
{
    // copy writes at most 16 characters and no terminator, and leaves the array behind a shorter
    // hash as it was, so belongsTo starts from a zeroed one.
    LevelsConfigLoader::Instance().getLevelHash(level, seed).copy(hash, sizeof hash);
}

bool belongsTo(const SavedBoard& saved, int level)
{
    const SavedHeader& header = saved.header;
    char hash[sizeof header.levelHash] = {};
    writeHash(level, header.seed, hash);
    if (header.level != level || !std::equal(hash, std::end(hash), header.levelHash))
        return false;
    // The board can be continued without its level's file; it then cannot be compared with it.
    const auto& levels = LevelsConfigLoader::Instance();
    const std::string path = levels.getLevelFilePath(levels.getReferenceLevel(level), header.seed);
    const ColorCounts units = countUnitsOfLevel(vestra::FileUtils::getInstance()->getStringFromFile(path));
    return units.empty() || saved.canComeFrom(units, GameConfigLoader::getInstance().isBagMode());
}

template <typename Record> void append(std::vector<uint8_t>& bytes, const Record* records, size_t count)
{
    const auto* start = reinterpret_cast<const uint8_t*>(records);
    bytes.insert(bytes.end(), start, start + count * sizeof(Record));
}

// Room for every bottle that may still be added.
int _capacity(const BoardItems& items)
{
    const int count = static_cast<int>(items.size());
    if (!GameConfigLoader::getInstance().isSevenByFourAddStrategy())
        return count;
    std::set<int> columns;
    for (const BoardItemModel* item : items)
        columns.insert(item->getGroupId());
    // Each column counts at its full height: 30 bottles in 8 columns give max(28, 30, 4 * 8) = 32
    // records.
    return std::max({ reservedItems, count, columnHeight * static_cast<int>(columns.size()) });
}

// Restores those properties of a bottle that are not saved.
void _normalizeBoardItemModel(BoardItemModel& item, float scale)
{
    const bool plain = item.getType() == BoardItemModelType::BOTTLE;
    const bool open = item.getType() == BoardItemModelType::COMPLICATED && item.getComplicatedType() == poppingShape;
    item.setScale(scale);
    item.setLocked(!plain && !open);
    item.setCanBePacked(GameConfigLoader::getInstance().isBagMode() && plain && item.isFull() && item.isUniformFilled());
}

}

// A copy by value of a bottle and its units, so it keeps their state while the model moves on.
BoardItemDataWithItems::BoardItemDataWithItems(const BoardItemModel& item) : data(item.serialize())
{
    for (const ItemModel* unit : item.getItems())
        items.push_back(unit->serialize());
}

bool Serializer::canDeserialize(int level)
{
    const vestra::Data stored = storedBytes();
    const auto saved = SavedBoard::read(bytesOf(stored));
    return saved && belongsTo(*saved, level);
}

// The key holds the object's address, as storeAhead has two serializers alive at once, and one
// must not cancel the other's save. The block starts as a bare header so that header() has
// something to point to.
Serializer::Serializer(GameModel& model, int level, int fullCount)
    : model(model)
    , level(level)
    , fullCount(fullCount)
    , scheduleKey(fmt::format("SerializerSave-{}", static_cast<void*>(this)))
    , board(sizeof(SavedHeader))
{
}

// The scheduled write captures this, so it must not outlive the object. A save still waiting is
// dropped; call flush first to keep it.
Serializer::~Serializer() { cancelSave(); }

bool Serializer::deserialize()
{
    const vestra::Data stored = storedBytes();
    // A board of another level is removed from the store; the copy in stored then fails belongsTo,
    // and false is returned.
    if (const auto header = SavedBoard::readHeader(bytesOf(stored)); header && header->level != level)
        vestra::UserDefaults::getInstance()->deleteValueForKey(kGameDataKey);
    const auto saved = SavedBoard::read(bytesOf(stored));
    if (!saved || !belongsTo(*saved, level))
        return false;

    // Moves and spare units are left out here, since each save appends them anew from the undo
    // history and spareItems.
    board.assign(stored.getBytes(), stored.getBytes() + saved->header.movesOffset);
    seed = saved->header.seed;
    starCount = saved->header.starCount;
    spareItems = saved->spareItems;

    model.reset();
    for (size_t i = 0; i < saved->items.size(); ++i) {
        BoardItemModel* item = createPlainBottle(saved->items[i].fullCount);
        item->deserialize(saved->items[i], saved->units[i].data());
        _normalizeBoardItemModel(*item, saved->header.scale);
        if (item->getType() == BoardItemModelType::COMPLICATED)
            LevelsConfigLoader::setHasComplicatedBottle(true);
        model.addBoardItem(item);
    }
    for (const auto& data : saved->bags) {
        auto bag = vestra::makeRef<PackageBagModel>();
        bag->deserialize(data);
        bag->setLocked(bag->getType() == PackageBagType::BAG_AD);
        model.addPackageBag(bag);
    }
    ColorCounts colors;
    for (const auto& color : saved->colors)
        if (color.count)
            colors[color.color] = color.count;
    auto area = vestra::makeRef<PackageBagAreaModel>();
    area->setUnusedColorsForPackageBags(colors);
    model.setPackageBagAreaModel(area);
    model.getUndoModel()._setUndoData(saved->moves.data(), static_cast<int>(saved->moves.size()));
    return true;
}

void Serializer::restoreSpareSlots()
{
    // Run this after deserialize, once the model has its spare slots; a unit whose slot is not
    // there is passed over. A slot with a unit is taken as unlocked.
    for (const auto& spare : spareItems)
        for (SpareSlotModel* slot : model.getSpareSlots())
            if (slot->getId() == spare.slotId) {
                auto item = vestra::makeRef<ItemModel>();
                item->deserialize(spare.item);
                slot->pushItem(item);
                slot->setColor(item->getColor());
                slot->setOccupied(true);
                slot->setUnlock(true);
            }
}

void Serializer::serialize(int levelSeed)
{
    // A write of the old board may still be waiting, so it goes together with the stored bytes.
    // The new block is stored by a later save, not here.
    removeSaveData();
    build(levelSeed);
}

void Serializer::storeAhead(GameModel& settled, int stars)
{
    // A waiting save goes out first; its timer could otherwise fire later and overwrite the board
    // stored here.
    flush();
    Serializer ahead(settled, level, fullCount);
    // build clears stars and spare units, so both are set after it. The last flush must come
    // before ahead is destroyed, which would cancel its save.
    ahead.build(seed);
    ahead.setStarCount(stars);
    ahead.onSpareItemsChanged(spareItemsOf(model.getSpareSlots()));
    ahead.commit();
    ahead.flush();
}

void Serializer::build(int levelSeed)
{
    seed = levelSeed;
    starCount = 0;
    spareItems.clear();

    const BoardItems& items = model.getBoardItems();
    const auto& bags = model.getPackageBags();
    const PackageBagAreaModel* area = model.getPackageBagAreaModel();
    const ColorCounts colors = area ? area->getUnusedColorsForPackageBags() : ColorCounts {};
    // For counts and offsets a cut-off value is caught by the size check at the end: a block of at
    // most UINT16_MAX bytes has none beyond 16 bits.
    const auto count16 = [](size_t count) { return static_cast<uint16_t>(count); };
    const auto capacity = static_cast<size_t>(_capacity(items));

    SavedHeader head;
    head.level = count16(level);
    head.seed = static_cast<uint8_t>(seed);
    writeHash(level, seed, head.levelHash);
    head.scale = items.empty() ? 1 : items.front()->getScale();

    std::vector<BoardItemData> records(capacity);
    std::vector<ItemData> units;
    const size_t unitsOffset = sizeof head + capacity * sizeof(BoardItemData);
    for (size_t i = 0; i < items.size(); ++i) {
        const BoardItemDataWithItems saved(*items[i]);
        records[i] = saved.data;
        records[i].itemsOffset = static_cast<uint32_t>(unitsOffset + units.size() * sizeof(ItemData));
        // Fills the bottle's places up to its full count, so it can gain units later without
        // moving others: 3 units in a bottle of 4 leave one blank.
        const size_t end = units.size() + saved.data.fullCount;
        units.insert(units.end(), saved.items.begin(), saved.items.end());
        units.resize(end);
    }
    // Room for the units of bottles still to come: with 28 records, 20 bottles and a full count of
    // 4, that is 8 * 4 = 32 units.
    units.resize(units.size() + (capacity - items.size()) * fullCount);

    head.items = { count16(capacity), count16(items.size()), sizeof head };
    // Bags and colours get no spare room, so a handler can replace or shorten these sections but
    // not lengthen them.
    head.bags = { count16(bags.size()), count16(bags.size()), count16(unitsOffset + units.size() * sizeof(ItemData)) };
    head.colors
        = { count16(colors.size()), count16(colors.size()), count16(head.bags.offset + bags.size() * sizeof(PackageBagData)) };
    head.movesOffset = count16(head.colors.offset + colors.size() * sizeof(BagColorData));

    board.clear();
    board.reserve(2048);
    append(board, &head, 1);
    append(board, records.data(), records.size());
    append(board, units.data(), units.size());
    for (const PackageBagModel* bag : bags) {
        const PackageBagData data = bag->serialize();
        append(board, &data, 1);
    }
    for (auto [color, count] : colors) {
        const BagColorData data { static_cast<int8_t>(color), count16(count) };
        append(board, &data, 1);
    }
    // An oversized block is replaced by a zeroed header; with counts of zero the handlers find no
    // bottle record to write.
    if (!tlo_assert(board.size() <= UINT16_MAX, "the board is too large to be saved"))
        board.assign(sizeof head, 0);
}

void Serializer::commit()
{
    header().starCount = starCount;
    if (!model.getBoardItems().empty())
        header().scale = model.getBoardItems().front()->getScale();
    _delaySave();
}

void Serializer::onBoardItemChanged(const BoardItemModel* item)
{
    onBoardItemsChanged({ item });
    _delaySave();
}

// Updates the block without scheduling a save; bottles without a record are skipped.
void Serializer::onBoardItemsChanged(const std::vector<const BoardItemModel*>& items)
{
    if (!items.empty())
        header().scale = items.front()->getScale();
    for (const BoardItemModel* item : items)
        if (BoardItemData* record = recordOf(item->getId()))
            writeItem(*record, BoardItemDataWithItems(*item));
}

void Serializer::onBoardItemsChanged(const std::map<int, BoardItemDataWithItems>& items)
{
    for (const auto& [id, item] : items)
        if (BoardItemData* record = recordOf(id))
            writeItem(*record, item);
}

void Serializer::onBoardItemAdded(const BoardItemModel* item)
{
    SavedHeader& head = header();
    // A first bottle is required because the new one's units are placed right behind those of the
    // last.
    if (!tlo_assert(
            head.items.count > 0 && head.items.count < head.items.capacity, "no room for another bottle in the saved board"))
        return;
    auto* record = reinterpret_cast<BoardItemData*>(&board[head.items.offset]) + head.items.count;
    const BoardItemData& last = record[-1];
    const uint32_t offset = last.itemsOffset + last.fullCount * sizeof(ItemData);
    if (!tlo_assert(
            offset + item->getFullCount() * sizeof(ItemData) <= head.bags.offset, "no room for the units of another bottle"))
        return;
    // Both fields come first: writeItem compares the full count and keeps the offset.
    record->itemsOffset = offset;
    record->fullCount = static_cast<uint8_t>(item->getFullCount());
    writeItem(*record, BoardItemDataWithItems(*item));
    ++head.items.count;
}

void Serializer::onPackageBagChanged(const PackageBagModel* bag)
{
    const int index = model.getPackageBagIndex(bag);
    const PackageBagData data = bag->serialize();
    if (index < header().bags.count)
        std::memcpy(&board[header().bags.offset + index * sizeof data], &data, sizeof data);
}

void Serializer::onPackageAreaChanged(const ColorCounts& unusedColors)
{
    std::vector<BagColorData> records;
    for (auto [color, count] : unusedColors)
        if (count > 0)
            records.push_back({ static_cast<int8_t>(color), static_cast<uint16_t>(count) });
    auto& section = header().colors;
    tlo_assert(records.size() <= section.capacity, "no room for another colour in the saved board");
    section.count = std::min(static_cast<uint16_t>(records.size()), section.capacity);
    // Blank records overwrite the old ones behind the new: with room for 5 and 3 colours left, 3
    // are counted and 2 are blank.
    records.resize(section.capacity);
    if (!records.empty())
        std::memcpy(&board[section.offset], records.data(), records.size() * sizeof(BagColorData));
}

std::vector<SpareItemData> Serializer::spareItemsOf(const vestra::RefVector<SpareSlotModel>& slots)
{
    std::vector<SpareItemData> items;
    for (const SpareSlotModel* slot : slots)
        if (!slot->isEmpty())
            items.push_back({ static_cast<uint16_t>(slot->getId()), slot->getItems().front()->serialize() });
    return items;
}

void Serializer::addPropUsage(int prop, int amount, bool saveNow)
{
    if (amount == 0 || prop < 0 || prop >= static_cast<int>(std::size(header().propUsage)))
        return;
    header().propUsage[prop] += static_cast<uint8_t>(amount);
    if (saveNow)
        _delaySave();
}

int Serializer::getPropUsage(int prop) const
{
    const SavedHeader& head = const_cast<Serializer*>(this)->header();
    return prop >= 0 && prop < static_cast<int>(std::size(head.propUsage)) ? head.propUsage[prop] : 0;
}

void Serializer::flush()
{
    cancelSave();
    // An empty blob, which means that nothing is waiting, has no header and ends here.
    if (!SavedBoard::readHeader(saveBlob))
        return;
    auto* defaults = vestra::UserDefaults::getInstance();
    defaults->setDataForKey(kGameDataKey, vestra::Data(std::exchange(saveBlob, {})));
    defaults->flush();
}

void Serializer::removeSaveData()
{
    cancelSave();
    // Without this a later flush would store the removed board again.
    saveBlob.clear();
    vestra::UserDefaults::getInstance()->deleteValueForKey(kGameDataKey);
}

// The reference points into board and goes stale when board is rebuilt.
SavedHeader& Serializer::header() { return *reinterpret_cast<SavedHeader*>(board.data()); }

BoardItemData* Serializer::recordOf(int id)
{
    auto* records = reinterpret_cast<BoardItemData*>(board.data() + header().items.offset);
    auto* end = records + header().items.count;
    auto* found = std::find_if(records, end, [id](const BoardItemData& record) { return record.id == id; });
    return found == end ? nullptr : found;
}

// A record's units keep their place in the saved bytes, so their greatest number cannot change.
void Serializer::writeItem(BoardItemData& record, const BoardItemDataWithItems& item)
{
    if (!tlo_assert(
            item.data.fullCount == record.fullCount && item.items.size() <= record.fullCount, "a bottle has outgrown its record"))
        return;
    std::vector<ItemData> units = item.items;
    // Padding to full length blanks the places of units that have left.
    units.resize(record.fullCount);
    if (!units.empty())
        std::memcpy(&board[record.itemsOffset], units.data(), units.size() * sizeof(ItemData));
    // item.data brings an offset of its own that knows nothing of this block, so the record's is
    // kept.
    const uint32_t offset = record.itemsOffset;
    record = item.data;
    record.itemsOffset = offset;
}

void Serializer::_delaySave()
{
    const UndoModel& undo = model.getUndoModel();
    // Keeps the newest moves when there are too many for the 16-bit count: of 70000, the first
    // 4465 are skipped.
    const int moves = std::min(undo.getOperationHistorySize(), 0xFFFF);
    const auto spares = static_cast<uint16_t>(spareItems.size());
    header().moveCount = static_cast<uint16_t>(moves);
    saveBlob = board;
    append(saveBlob, undo._getUndoData() + undo.getOperationHistorySize() - moves, moves);
    if (spares) {
        append(saveBlob, &spares, 1);
        append(saveBlob, spareItems.data(), spares);
    }
    // Replaces a waiting write, so a quick run of changes ends in one.
    cancelSave();
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this](float) { flush(); }, this, 0, 0, saveDelay, false, scheduleKey);
}

void Serializer::cancelSave() { vestra::Director::getInstance()->getScheduler()->unschedule(scheduleKey, this); }

}
