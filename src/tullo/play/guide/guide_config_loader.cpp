/*
 * Reads the tutorial steps from JSON into lists keyed by level number. The first access loads
 * them, and lookups then hand out pointers into the stored map, which load() and clear()
 * invalidate.
 */
#include "src/tullo/play/guide/guide_config_loader.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tullo/config/game_config_loader.h"

#include <charconv>

namespace tullo {
namespace {

GuideStep readStep(const json11::Json& json)
{
    // Missing keys give json11's null value, so an absent number becomes 0 and an absent text
    // becomes empty.
    const json11::Json& scene = json["quendo表现"];
    GuideStep step { .type = json["类型"].int_value(),
        .fileName = scene["文件名"].string_value(),
        .timeline = scene["时间线"].string_value(),
        .clickable = kivcore::jsonToIntArray(json["可点击"]),
        .action = json["动作"].int_value() };
    for (const auto& [name, value] : scene["参数"].object_items())
        step.params.emplace_back(name, value.string_value());
    return step;
}

}

GuideConfigLoader& GuideConfigLoader::getInstance()
{
    GuideConfigLoader& loader = *os::singleton<GuideConfigLoader>([] { return new GuideConfigLoader; });
    // After clear(), the next access reads the file again.
    if (loader.levels.empty())
        loader.load();
    return loader;
}

void GuideConfigLoader::load()
{
    levels.clear();
    const std::string& file = GameConfigLoader::getInstance().getTutorialConfigFileName();
    if (file.empty())
        return;
    const json11::Json root = kivcore::readJsonFile(file);
    for (const auto& [key, steps] : (root["levels"].is_object() ? root["levels"] : root).object_items()) {
        int level = 0;
        const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), level);
        // The whole key must be a number: "12" is level 12, while "12a" stops before its end and
        // is skipped.
        if (error != std::errc() || end != key.data() + key.size())
            continue;
        std::vector<GuideStep> list;
        for (const json11::Json& step : steps.array_items())
            list.push_back(readStep(step));
        // The first entry wins if two keys give the same number, such as "01" and "1".
        levels.emplace(level, std::move(list));
    }
}

const std::vector<GuideStep>* GuideConfigLoader::getStepsForLevel(int level) const
{
    const auto found = levels.find(level);
    return found == levels.end() ? nullptr : &found->second;
}

}
