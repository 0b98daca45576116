/*
 * Keeps the saved state of the dig game in one protobuf message and reads its picture tables from
 * CSV files. DigLevelData holds a key and no data of its own: its methods look up the record in
 * the module's message, and its setters save through the module. The shadow table is read in the
 * constructor and an item table when it is first asked for. Both go through readDigTable().
 */
#include "src/activity_lib/dig/dig_module.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/dig/dig_data.pb.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/kiv_core/log.h"

#include <algorithm>
#include <stdexcept>

namespace actlib {

namespace {

void readDigTable(const std::string& path, const std::function<void(const kivcore::CsvTable&, size_t row)>& readRow)
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    // A file that does not exist is read as empty text instead of being opened.
    const kivcore::CsvTable table(files->isFileExist(path) ? files->getStringFromFile(path) : "", { .rowLabels = true });
    for (size_t row = 0; row < table.rows().size(); row++) {
        try {
            // std::stof throws std::invalid_argument or std::out_of_range for a bad number. Both
            // are logic errors, so a bad scale costs its row and not the rest of the table.
            readRow(table, row);
        } catch (const std::logic_error& error) {
            kivcore::log(kivcore::LogLevel::Error, "Dig", "[{}] Row {} of {} is left out: {}", row, path, error.what());
        }
    }
}

}

// --- The record of a level --------------------------------------------------------------------------------------------

bool DigLevelData::isObjectCollected(int instanceId) const { return std::ranges::count(record().objects(), instanceId) > 0; }

// A second call with the same id stores it twice. isObjectCollected() gives the same answer, as it
// asks whether the count is above zero.
void DigLevelData::setObjectCollected(int instanceId)
{
    record().add_objects(instanceId);
    module.saveData();
}

bool DigLevelData::isItemCleared(DigGrid grid, int layerZorder) const
{
    const auto& grids = record().grids();
    // The key packs both coordinates: column 2, row 3 becomes 2 * 65536 + 3 = 131075. find() adds
    // no entry for an untouched grid, as operator[] would.
    const auto cleared = grids.find(DigGrids::gridToIndex(grid));
    return cleared != grids.end() && std::ranges::count(cleared->second.tiled_arr(), layerZorder) > 0;
}

void DigLevelData::setItemCleared(DigGrid grid, int layerZorder)
{
    (*record().mutable_grids())[DigGrids::gridToIndex(grid)].add_tiled_arr(layerZorder);
    module.saveData();
}

DigLayout DigLevelData::getRandomPostionMap() const
{
    DigLayout layout;
    for (const auto& [id, indexes] : record().random_pos())
        std::ranges::transform(indexes.tiled_arr(), std::back_inserter(layout[id]), DigGrids::indexToGrid);
    return layout;
}

void DigLevelData::setRandomPostion(const DigLayout& layout)
{
    for (const auto& [id, grids] : layout) {
        ProtoDigData::IntArr& indexes = (*record().mutable_random_pos())[id];
        // Without this the new grids would be appended to those of an earlier layout. Objects that
        // `layout` does not name keep their old grids.
        indexes.Clear();
        for (const DigGrid grid : grids)
            indexes.add_tiled_arr(DigGrids::gridToIndex(grid));
    }
    module.saveData();
}

// Looks the record up anew on each call, because reset() destroys the records, so do not keep the
// reference across one. operator[] adds an empty record for an unknown key, and the getters
// therefore work for a new level.
ProtoDigData::Level& DigLevelData::record() const { return (*module.state->mutable_levels())[key]; }

// --- The module -------------------------------------------------------------------------------------------------------

DigModule* DigModule::getInstance() { return os::singleton<DigModule>(); }

// `file` gets a raw pointer to the message that `state` owns, so `state` must stay declared before
// `file` in the class.
DigModule::DigModule() : state(std::make_unique<ProtoDigData::DigData>()), file("data_file_digger_1.dat", state.get())
{
    readDigTable("砖块阴影配置表.csv", [this](const kivcore::CsvTable& table, size_t row) {
        using enum BrickShadowInfo::Side;
        const auto has = [&](const char* column, int side) { return table.integer(row, column) > 0 ? side : 0; };
        // Builds the same sum as DigLevel::outerSidesOf(). A row with left and top set is stored
        // under 2 + 8 = 10, and a later row with the same sides replaces it.
        const int sides = has("left", left) | has("right", right) | has("top", top) | has("bottom", bottom);
        shadows[sides] = { table.text(row, "pic"), table.integer(row, "flip") > 0 };
    });
}

// Defined here because the header only declares DigData, and the unique_ptr needs the full type to
// delete it.
DigModule::~DigModule() = default;

int DigModule::getPickaxesCount() const { return state->pickaxes(); }

void DigModule::setPickaxesCount(int count)
{
    state->set_pickaxes(count);
    saveData();
}

void DigModule::reset()
{
    state->Clear();
    saveData();
}

BrickShadowInfo DigModule::getBrickShadowInfo(int outerSides) const
{
    return shadows.contains(outerSides) ? shadows.at(outerSides) : BrickShadowInfo();
}

const DigModule::DigConfMap& DigModule::getDigConfMap(const std::string& tablePath)
{
    // The entry is made before the table is read, so a missing or empty table is not tried again.
    // References into the map stay valid when other tables are added.
    const auto [entry, isNew] = itemTables.try_emplace(tablePath);
    DigConfMap& items = entry->second;
    if (!isNew)
        return items;
    readDigTable(tablePath, [&items](const kivcore::CsvTable& table, size_t row) {
        const DigConf item { static_cast<int>(row), table.integer(row, "tiled_id"), std::stof(table.text(row, "scale")),
            table.text(row, "texture"), table.text(row, "plist") };
        // emplace() keeps the first row of a repeated tiled id.
        items.emplace(item.tiled_id, item);
    });
    return items;
}

}
