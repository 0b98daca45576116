/*
 * Keeps the revive counts in a stored record and shows the failure window. A count belongs to the
 * level number stored beside it, so moving on to a higher level makes it read as zero without any
 * reset.
 */
#include "src/marbo_game/phases/fail/fail_system.h"

#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

namespace z5 {

// The base is constructed before these fields, so its constructor can keep the addresses but must
// not use the values behind them yet.
Imp_data_fail::Imp_data_fail()
    : PhaseRecord("2025_1_7_11_45_FailModuleData",
        {
            { "nowlevelCounts", &nowlevelCounts },
            { "reliveCounts", &reliveCounts },
            { "failCounts", &failCounts },
            { "enhanceAllCounts", &enhanceAllCounts },
            { "refreshAllCounts", &refreshAllCounts },
            { "timeAllCounts", &timeAllCounts },
            { "purchaseBannerWeight", &purchaseBannerWeight },
        })
{
}

int Imp_data_fail::addRelivePopCounts(FailSysReliveType type)
{
    int& total = type == FailSysReliveType::enhance ? enhanceAllCounts
        : type == FailSysReliveType::refresh        ? refreshAllCounts
                                                    : timeAllCounts;
    change(total, total + 1);
    return total;
}

int FailSystem::getReliveCounts() const
{
    // With 2 revives stored for level 7, level 7 reads 2 and level 8 reads 0.
    return record.getNowLevelCounts() < delegate.getLevelID() ? 0 : record.getReliveCounts();
}

void FailSystem::addReliveCounts()
{
    // The count must be written before the level. In that example level 8 stores 0 + 1; with the
    // level raised first, the old 2 would count and give 3.
    record.setReliveCounts(getReliveCounts() + 1);
    record.setNowLevelCounts(std::max(record.getNowLevelCounts(), delegate.getLevelID()));
}

void FailSystem::createWindow()
{
    auto leaveBy = [this](void (FailDelegate::*button)()) {
        return [this, button] {
            destoryWindow();
            (delegate.*button)();
        };
    };
    window = kivutils::ScriptScene::openOnce(parent.get(), "Z5G_失败模块_界面_游戏结算_失败.quendo",
        {
            { "游戏失败重玩", leaveBy(&FailDelegate::onClickRetryButton) },
            { "失败返回主页发生了", leaveBy(&FailDelegate::onClickQuitButton) },
        });
    window.set("P-关卡数", delegate.getLevelID());
    window.run("游戏失败");
}

void FailSystem::destoryWindow()
{
    window.close();
    _LibTexture.removeTexture("Z5G_失败模块_图片资源.plist", true);
}

}
