#include "src/activity_lib/temple/temple_conf.h"

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/text.h"

namespace actlib {

HTempleStageConf::HTempleStageConf()
{
    std::string error;
    const json11::Json table
        = json11::Json::parse(vestra::FileUtils::getInstance()->getStringFromFile("隐藏神庙_阶段配置表.json"), error);
    for (const json11::Json& entry : table["stage"].array_items()) {
        StageConf& stage = stages.emplace_back(StageConf { entry["level"].string_value(), {} });
        for (const auto& [id, name] : entry["slots"].object_items())
            stage.slots.emplace(kivcore::leadingInt(id), name.string_value());
    }
}

const StageConf& HTempleStageConf::getStageConfig(int index) const
{
    static const StageConf none;
    return index >= 0 && index < getStageCount() ? stages[index] : none;
}

}
