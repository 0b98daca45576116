// The team battle's controls in the developers' overlay. They report points in other players' names.

#include "src/guild/core/dorl_func.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/rank_data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/team_battle/battle_system.h"
#include "src/guild_sdk/guild_client.h"
#include "src/guild_sdk/schema/debug.pb.h"
#include "src/guild_sdk/schema/team_battle.pb.h"

#include <grpcpp/support/status.h>

namespace guild {

void BattleSystem::showDebugOnRoot()
{
    // Both lambdas copy the title and the mode, because they are called after this function has
    // returned. The label is worked out from generation on each call, so it needs no text of its
    // own to be kept up to date.
    const auto addSwitch = [this](float height, const std::string& title, Generation mode) {
        debugPanel.addButton(
            height, [=, this](vestra::ControlButton*) { return title + (generation == mode ? "开" : "关"); },
            [=, this] { switchGeneration(mode); });
    };
    debugPanel.addPointsInput("竞赛收集+", 20, 15);
    addSwitch(45, "竞赛团队+:", Generation::Teams);
    addSwitch(40, "竞赛点数+:", Generation::Points);
    debugPanel.addInfoButton("Battle信息面板", 35);
    debugPanel.addButton(30, "开始Battle", [this] {
        kiv_service::StartTeamBattleRequest request;
        request.set_value(100);
        centre.getGuildClient()->startTeamBattle(request, debugPanel.refreshOnReply());
    });
    debugPanel.addButton(25, "结束Battle", [this] { centre.getGuildClient()->endTeamBattle({}, debugPanel.refreshOnReply()); });
    // Without this, a second call would leave two listeners, and each fetched list of members
    // would be handled twice.
    debugPanel.listeners.clear();
    debugPanel.listeners.onEvent(kEventForGetGuildMembers, [this] { generateForFetchedMembers(); });
}

void BattleSystem::switchGeneration(Generation wanted)
{
    // If a generation is on, either switch only turns it off. With Points on, a tap on the Teams
    // switch gives Off, and a second tap starts Teams.
    generation = generation == Generation::Off ? wanted : Generation::Off;
    if (generation == Generation::Points) {
        // This only asks for the members. The points are sent from generateForFetchedMembers()
        // when each list arrives.
        for (const GuildBattleInfo& guild : store.guildInfoArr)
            centre.getGuildMembers(guild.guild_id, false);
    } else if (generation == Generation::Teams) {
        generatedTeamCount = 0;
        for (const GuildRankData* guild : data.rankMgr()->globalGuildRankList) {
            if (guild->member_count >= data.getActivityConditions()->battleMemberLimit)
                centre.getGuildMembers(guild->guild_id, false);
        }
    }
}

void BattleSystem::generateForFetchedMembers()
{
    constexpr int enoughTeams = 31;
    // The comparison adds 1 or 0, so an answer that comes after the switch was turned off is not
    // counted.
    const auto countTeam = life.guardOnEngineThread([this] { generatedTeamCount += generation == Generation::Teams; });
    const auto givePoints = [&](const std::string& userId, int points) {
        kiv_service::CollectTeamBattleItemRequest request;
        request.set_user_id(userId);
        request.set_team_battle_id(rules.activityID());
        request.set_points(points);
        centre.getGuildClient()->collectTeamBattleItem(request, [countTeam](auto&, const grpc::Status& status) {
            if (status.ok())
                countTeam();
        });
    };
    // With Points on, the fetched list is used for all the members that forOtherMembers() yields.
    // With Teams on, one member is enough to bring a guild into the battle.
    if (generation == Generation::Points)
        debugPanel.forOtherMembers(givePoints);
    if (generation != Generation::Teams)
        return;
    // Only confirmed reports are counted, so the number can pass 31: at 30, several more may
    // already be on their way.
    if (generatedTeamCount >= enoughTeams)
        zaroz::LibDebug::getInstance()->visualLog("竞赛团队生成结束");
    else if (const std::vector<std::string> members = debugPanel.shuffledMembers(); !members.empty())
        givePoints(members.front(), DorlFunc::getRandomInt(1, 100));
}

}
