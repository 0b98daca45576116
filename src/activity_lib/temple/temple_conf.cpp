/*
 * Loads the stage table once and hands out its entries by reference.
 */
#include "src/activity_lib/temple/temple_conf.h"

#include "platform/base/json.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/text.h"

namespace actlib {

HTempleStageConf::HTempleStageConf()
{
    const json11::Json table = kivcore::readJsonFile("隐藏神庙_阶段配置表.json");
    for (const json11::Json& entry : table["stage"].array_items()) {
        StageConf& stage = stages.emplace_back(StageConf { entry["level"].string_value(), {} });
        // JSON keys are text, so the ids are turned into numbers here. If two keys give the same
        // number, the first one read stays.
        for (const auto& [id, name] : entry["slots"].object_items())
            stage.slots.emplace(kivcore::leadingInt(id), name.string_value());
    }
}

const StageConf& HTempleStageConf::getStageConfig(int index) const
{
    // Being static, the empty stage outlives the call, so a reference to it stays valid.
    static const StageConf none;
    return index >= 0 && index < getStageCount() ? stages[index] : none;
}

}
