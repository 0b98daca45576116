/*
 * Loads the duration of each animation type from a YAML file and serves it from a map.
 * getInstance() loads while the map is empty, so getActionTime() finds it filled.
 */
#include "src/tullo/views/action_time_config_loader.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/yaml_helper.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"

namespace tullo {
namespace {

constexpr double fallbackSeconds = 0.5;
// The position decides the type: the first key belongs to value 1 and the last to 11, so the order
// must follow ActionTimeType.
constexpr const char* actionTimeKeys[]
    = { "入场", "成功", "失败", "item选中", "item移动", "BOARDITEM完成", "回退", "解锁", "交换", "加盆", "BOARDITEM移动" };

}

ActionTimeConfigLoader& ActionTimeConfigLoader::getInstance()
{
    ActionTimeConfigLoader& instance = *os::singleton<ActionTimeConfigLoader>([] { return new ActionTimeConfigLoader; });
    if (instance.times.empty())
        instance._loadData();
    return instance;
}

void ActionTimeConfigLoader::_loadData()
{
    const std::string text = vestra::FileUtils::getInstance()->getStringFromFile("动画时间配置.yaml");
    const kivcore::YamlTree tree = kivcore::YamlHelper::loadYamlFromString(text);
    const kivcore::YamlNode root = kivcore::YamlHelper::getRoot(tree);
    int type = 0;
    for (const char* key : actionTimeKeys)
        times[static_cast<ActionTimeType>(++type)]
            = static_cast<float>(kivcore::YamlHelper::readDouble(root, key, fallbackSeconds));
}

float ActionTimeConfigLoader::getActionTime(ActionTimeType type) const
{
    // find() adds no entry for an unknown type, which is logged as an error and gets half a
    // second.
    if (const auto time = times.find(type); time != times.end())
        return time->second;
    kivcore::log(kivcore::LogLevel::Error, logTag, "[{}] 找不到类型{}的时间", static_cast<int>(type));
    return static_cast<float>(fallbackSeconds);
}

}
