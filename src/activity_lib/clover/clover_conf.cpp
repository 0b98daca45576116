/*
 * Builds the parameters of a step or box from its row in a sheet, joining row name and column into
 * one key, such as "step_3:cnt".
 */
#include "src/activity_lib/clover/clover_conf.h"

#include "src/kiv_core/value_lists.h"

namespace actlib {

vestra::Size CTTreasureConf::getStepInfoPageSize() const
{
    return { static_cast<float>(number("resources", "stepInfoPage.width")),
        static_cast<float>(number("resources", "stepInfoPage.height")) };
}

StepParams CTTreasureConf::paramsAt(Text sheet, Text row) const
{
    StepParams params { text(sheet, row + ":task"), number(sheet, row + ":cnt"), text(sheet, row + ":reward"),
        text(sheet, row + ":reward_style"), text(sheet, row + ":reward_cnt"), {} };
    // For other rewards the content stays empty, even if the row has some.
    if (Text content = text(sheet, row + ":reward_content"); params.reward == "box" && !content.empty())
        params.reward_content = kivutils::parseAsPairStringList(content);
    return params;
}

}
