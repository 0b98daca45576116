// The guild's buttons in the developers' overlay.

#include "platform/engine/file/file_utils.h"
#include "src/debug/lib_debug.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/team_battle_manager.h"
#include "src/guild/data/team_treasure_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild_sdk/call_statistics.h"
#include "src/guild_sdk/guild_client.h"
#include "src/guild_sdk/schema/debug.pb.h"

#include <fmt/core.h>

namespace guild {

namespace {

// Sets the log path to the writable folder before each text, so no earlier set-up of the path is
// needed.
void showInDebugLog(const std::string& text)
{
    zaroz::LibDebug::getInstance()->setLogPath(vestra::FileUtils::getInstance()->getWritablePath());
    zaroz::LibDebug::getInstance()->visualLog(text);
}

// Gives one "name:value" line for each value and ends with a line break, so that a text logged
// afterwards starts on a line of its own.
std::string idsOfPlayerAndEvents(DataManager& data)
{
    const TeamBattleInfo& battle = *data.teamBattleMgr()->teamBattleInf();
    const TeamTreasureInfo& treasure = *data.teamTreasureMgr()->getTTInfo();
    return fmt::format(
        "user_id:{}\nbattle_start_timestamp:{}\nteam_battle_id:{}\ntreasure_start_timestamp:{}\nteam_treasure_id:{}\n",
        data.getSelfData()->user_id, battle.startTime, battle.battleId, treasure.startTime, treasure.treasureId);
}

}

// Reads params, so it comes last in setUp, after they are stored and the overlay is switched on.
void GuildSystemManager::showDebugButtons()
{
    if (!params.isDebug)
        return;
    // The overlay keeps the action beyond this call, and most actions capture this, hence the
    // guard around each of them. All buttons share x = 100 and differ in y, from 50 to 75 in steps
    // of 5.
    const auto add = [this](float y, const char* title, std::function<void()> action) {
        zaroz::LibDebug::getInstance()->addClickButton(
            "公会", params.debugNode.get(), { 100, y }, { 1, 0.5F }, life.guard(std::move(action)), title);
    };
    // Serves both gift buttons. The icon is updated whatever the reply holds, as both arguments
    // are ignored, and the guard moves the update to the engine thread.
    const auto onGiftReply = [update = life.guardOnEngineThread([this] { teamGifts.updateIcon(); })](auto&, auto&) { update(); };
    add(50, "打印日志", [this] { showInDebugLog(idsOfPlayerAndEvents(data)); });
    add(55, "图集", [] { zaroz::LibDebug::getInstance()->visualLogMemory(); });
    add(60, "SDK统计", [] { showInDebugLog(GuildSDK::Helper::CallStatistics::getInstance().printStatistics() + "\n"); });
    add(65, "刷新活动", [this] { refreshTreasureAndBattleView(); });
    add(70, "结束Gfit", [this, onGiftReply] { centre.getGuildClient()->endTeamGift({}, onGiftReply); });
    add(75, "开始Gift", [this, onGiftReply] {
        kiv_service::StartTeamGiftRequest request;
        request.set_value(100);
        centre.getGuildClient()->startTeamGift(request, onGiftReply);
    });
}

}
