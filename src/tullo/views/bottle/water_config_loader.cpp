/*
 * Reads the water configuration once into a map sorted by level and answers with the place of the
 * bones for a level, also between two rows. The first getInstance() loads the file, so the game
 * configuration has to be able to name it by then.
 */
#include "src/tullo/views/bottle/water_config_loader.h"

#include "platform/base/json.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tullo/config/game_config_loader.h"

#include <iterator>
#include <memory>

namespace tullo {
namespace {

std::unique_ptr<WaterConfigLoader> instance;

float numberOf(const json11::Json& value) { return static_cast<float>(value.number_value()); }
Frames framesOf(const json11::Json& value) { return { value[0].int_value(), value[1].int_value() }; }

}

WaterConfigLoader& WaterConfigLoader::getInstance()
{
    if (!instance) {
        instance = std::make_unique<WaterConfigLoader>();
        instance->_load();
    }
    return *instance;
}

// References from getInstance() are invalid after this.
void WaterConfigLoader::destroyInstance() { instance = nullptr; }

void WaterConfigLoader::_load()
{
    const std::string& file = GameConfigLoader::getInstance().getWaterConfigFileName();
    const auto root = kivcore::readJsonFile(file);
    for (const auto& row : root["属性"].array_items()) {
        const float level = numberOf(row["层"]);
        const auto &scale = row["缩放"], &offset = row["偏移"];
        levels[level]
            = { level, numberOf(row["高度"]), numberOf(scale[0]), numberOf(scale[1]), numberOf(offset[0]), numberOf(offset[1]) };
    }
    rise = framesOf(root["时间线起止帧"]["上涨"]);
    riseOfFullColumn = framesOf(root["时间线起止帧"]["满水柱上涨"]);
    fall = framesOf(root["时间线起止帧"]["回退"]);
}

WaterLevelProperty WaterConfigLoader::getWaterLevelProperty(float level) const
{
    // The first row at or above the level. Below the lowest row or above the highest, that row is
    // returned unchanged; an empty table gives the default place.
    const auto above = levels.lower_bound(level);
    if (levels.empty())
        return { .level = level };
    if (above == levels.end())
        return std::prev(above)->second;
    if (above == levels.begin() || above->first == level)
        return above->second;
    const WaterLevelProperty &a = std::prev(above)->second, &b = above->second;
    // Rows have distinct levels, so the divisor is not zero. Level 2.25 between rows 2 and 3 gives
    // 0.25, and heights 40 and 60 then give 45.
    const float share = (level - a.level) / (b.level - a.level);
    const auto between = [share](float from, float to) { return from + (to - from) * share; };
    return { level, between(a.height, b.height), between(a.scaleX, b.scaleX), between(a.scaleY, b.scaleY),
        between(a.offsetX, b.offsetX), between(a.offsetY, b.offsetY) };
}

}
