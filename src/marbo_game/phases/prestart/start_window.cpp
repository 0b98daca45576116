/*
 * Opens the shared start window and turns the data of a booster into the variables of its slot
 * scene.
 */
#include "src/marbo_game/phases/prestart/start_window.h"

using kivutils::ScriptScene;

namespace z5 {

ScriptScene openStartWindow(vestra::Node* parent, PhaseDelegate& delegate, kivutils::ScriptTable table)
{
    // The second file is for levels that can be left without losing a life.
    const char* file = delegate.losesLifeByLeaving() ? "JRQ_游戏开始前模块_弹窗_游戏失败.quendo"
                                                     : "JRQ_游戏开始前模块_弹窗_游戏失败_删除体力图标.quendo";
    ScriptScene window = ScriptScene::open(parent, file, std::move(table));
    window.set("P-关卡数", delegate.getLevelID());
    window.set("P-关卡难度", difficultyName(delegate.getHardLevel()));
    return window;
}

const char* prestartPropName(PrestartPropType type)
{
    switch (type) {
    case PrestartPropType::hammer: return "锤子";
    case PrestartPropType::addTime: return "加时间";
    case PrestartPropType::doubleStar: return "双倍星星";
    }
    // Reached only by a value outside the enum.
    return "魔术帽";
}

const char* slotState(const PrestartPropInfo& info)
{
    // The order ranks the states: a booster with 30 unlimited seconds and a count of 0 is 限时无限,
    // not 无余量.
    if (info.limitedSeconds > 0)
        return "限时无限";
    if (info.showFree)
        return "免费";
    return info.count > 0 ? "有余量" : info.count == 0 ? "无余量" : "";
}

void setSlotVariables(const ScriptScene& slot, const SlotLook& look)
{
    slot.set("P-道具是否解锁", look.isUnlocked);
    slot.set("P-道具状态", look.state);
    slot.set("P-道具类型", prestartPropName(look.type));
    slot.set("P-道具余量", look.count);
    slot.set("P-道具是否启用", look.isOn);
}

}
