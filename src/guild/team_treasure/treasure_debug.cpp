// The team treasure's controls in the developers' overlay. They report points in other members' names.

#include "src/guild/network/net_work_center.h"
#include "src/guild/team_treasure/team_treasure_system.h"
#include "src/guild_sdk/guild_client.h"
#include "src/guild_sdk/schema/debug.pb.h"
#include "src/guild_sdk/schema/team_treasure.pb.h"

namespace guild {

// Adds the treasure's controls to the panel. Switching the points on requests the guild's members,
// and the event with that list then triggers the reports for the others.
void TeamTreasureSystem::showDebugOnRoot()
{
    // Reports points for the given user under the current treasure. The reply is ignored.
    const auto givePoints = [this](const std::string& userId, int points) {
        kiv_service::CollectTeamTreasureItemRequest request;
        request.set_user_id(userId);
        request.set_team_treasure_id(rules.activityID());
        request.set_points(points);
        centre.getGuildClient()->collectTeamTreasureItem(request, [](auto&, auto&) {});
    };
    debugPanel.addPointsInput("宝藏收集+", 30, 25);
    debugPanel.addButton(
        35, [this](vestra::ControlButton*) { return std::string("宝藏点数+:") + (generatesPoints ? "开" : "关"); },
        [this] {
            generatesPoints = !generatesPoints;
            // Only switching on sends a request. After switching off, a member list that still
            // arrives is ignored by the listener below.
            if (generatesPoints)
                centre.getGuildMembers(rules.ownGuild.guild_id, false);
        });
    debugPanel.addInfoButton("Treasure信息面板", 40);
    debugPanel.addButton(20, "开始Treasure", [this] {
        kiv_service::StartTeamTreasureRequest request;
        request.set_value(100);
        centre.getGuildClient()->startTeamTreasure(request, debugPanel.refreshOnReply());
    });
    debugPanel.addButton(
        15, "结束Treasure", [this] { centre.getGuildClient()->endTeamTreasure({}, debugPanel.refreshOnReply()); });
    // Each call registers the listener anew. Without clearing, a second call would leave two, and
    // each member list would give the points twice.
    debugPanel.listeners.clear();
    debugPanel.listeners.onEvent(kEventForGetGuildMembers, [this, givePoints] {
        if (generatesPoints)
            debugPanel.forOtherMembers(givePoints);
    });
}

}
