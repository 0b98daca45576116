/*
 * Reads the description of a special bottle in up to three steps. The table of shapes gives the
 * names of the other files, the property table gives the position and scale of the bones for each
 * part and row, and an optional JSON file gives the bone names and the stages of filling. The
 * results are added to the members without clearing them, so an object is meant for one load. The
 * getters answer with default values for parts or rows that were not read.
 */
#include "src/tullo/views/special/heart_config_loader.h"

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <cstdlib>

namespace tullo {
namespace {

using kivcore::CsvTable;

std::string readText(const std::string& file) { return vestra::FileUtils::getInstance()->getStringFromFile(file); }

const std::string& cellOf(const std::vector<std::string>& row, size_t column)
{
    static const std::string none;
    // A short row counts as one with empty cells. The shared empty string is static because a
    // reference to it is returned.
    return column < row.size() ? row[column] : none;
}

// Text that does not start with a number gives 0.
float numberOf(const std::string& cell) { return std::strtof(cell.c_str(), nullptr); }

Frames framesOf(const json11::Json& value) { return { value[0].int_value(), value[1].int_value() }; }

}

bool HeartConfigLoader::load(int shapeId)
{
    const CsvTable shapes(readText("异形瓶配置.csv"));
    for (const CsvTable::Row& row : shapes.rows()) {
        // The search does not stop at a match, so the last row with this id wins.
        if (row.size() < 3 || kivcore::leadingInt(row[0]) != shapeId)
            continue;
        propertyFile = row[1];
        skeletonName = row[2];
        stageFile = cellOf(row, 3);
    }
    // A shape without a stage file is complete with its table alone.
    return csvLoad() && (stageFile.empty() || stageJsonLoad());
}

// The table has a group of columns for each part, separated by an empty column, and a row for each level.
bool HeartConfigLoader::csvLoad()
{
    if (propertyFile.empty())
        return false;
    const CsvTable table(readText(propertyFile));
    const CsvTable::Row& names = table.columnNames();
    // The first empty column name ends the first group. With 4 named columns the width is 5, and 9
    // names in all make (9 + 1) / 5 = 2 parts. Without an empty name the whole table is one part.
    const auto named = static_cast<size_t>(std::ranges::find(names, "") - names.begin());
    const size_t width = named + 1;
    partCount = static_cast<int>((names.size() + 1) / width);
    for (int bone = 1; bone <= partCount; ++bone) {
        boneIds.push_back(bone);
        int level = -1;
        for (const CsvTable::Row& row : table.rows()) {
            // Counted before the cells are checked, so an incomplete row is left out without
            // shifting the numbers of those after it.
            ++level;
            // The first column of each group is skipped. With width 5, part 2 is read from column
            // 6.
            const size_t first = width * static_cast<size_t>(bone - 1) + 1;
            const std::string &a = cellOf(row, first), &b = cellOf(row, first + 1), &c = cellOf(row, first + 2);
            // Four columns hold x, y and scale after the skipped one, three hold only y and scale.
            // The order in the braces follows the struct, so x comes last.
            if (named == 4 && !a.empty() && !b.empty() && !c.empty())
                levels[bone][level] = { level, numberOf(b), numberOf(c), numberOf(a), true };
            else if (named == 3 && !a.empty() && !b.empty())
                levels[bone][level] = { level, numberOf(a), numberOf(b) };
        }
    }
    return true;
}

bool HeartConfigLoader::stageJsonLoad()
{
    std::string error;
    const auto root = json11::Json::parse(readText(stageFile), error);
    if (!error.empty())
        return false;
    // Absent keys read as 0 or as empty text in json11, so they do not make the load fail.
    for (const auto& bone : root["骨骼配置"].array_items())
        boneNames[bone["编号"].int_value()] = { bone["水位骨骼名"].string_value(), bone["水面骨骼名"].string_value() };
    for (const auto& item : root["分段"].array_items()) {
        HeartAnimStage stage { {}, item["本阶段"]["时间线"].int_value(), item["跨阶段时间线"].int_value() };
        for (const auto& anim : item["本阶段"]["动画"].array_items())
            stage.anims.push_back({ anim["骨骼"].int_value(), anim["水位"][0].int_value(), anim["水位"][1].int_value(),
                framesOf(anim["起止帧"]), framesOf(anim["满水柱起止帧"]) });
        stages.push_back(std::move(stage));
    }
    return true;
}

HeartWaterLevelProperty HeartConfigLoader::getWaterProperty(int bone, int level) const
{
    const auto part = levels.find(bone);
    // A row can be absent although its part is known, namely when its cells were incomplete.
    if (part == levels.end() || !part->second.contains(level))
        return {};
    return part->second.at(level);
}

HeartBoneNames HeartConfigLoader::getBoneNames(int bone) const
{
    const auto names = boneNames.find(bone);
    return names == boneNames.end() ? HeartBoneNames() : names->second;
}

}
