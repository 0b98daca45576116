// The rank tab of a registered player, with lists of any length from the local server.
#pragma once

#include "src/guild/system/guild_system_manager.h"
#include "src/guild_sdk/schema/rank.pb.h"
#include "tests/support/guild/guild_screen_fixture.h"

// Acts as the guild system's delegate without overriding any of its methods, so their inherited
// behaviour applies.
class RanksTest : public GuildScreenTest, protected guild::GuildSystemDelegate {
protected:
    void launch()
    {
        // The profile made below needs an account, so signing up comes first.
        if (userId().empty())
            signUp();
        vestra::Node *ranks = addLayer(), *pages = addLayer(), *listBottom = addLayer(), *popups = addLayer();
        listBottom->setPositionY(220);
        profile.emplace(guild::PersonalSystemParams { .popupParent = popups });
        manager().setUp(
            { .delegate = this, .rankNode = ranks, .pageParentNode = pages, .popupNode = popups, .listBottomNode = listBottom });
        pass();
    }

    // From now on the world's players are "Player 1." to "Player COUNT.", and the server leaves out the rank `skipped`.
    void serveWorld(int count, int ownRank, int skipped = 0)
    {
        kiv_service::UserGlobalRankResponse response;
        response.set_user_rank(ownRank);
        // Ranks are the map's keys and start at 1.
        for (int rank = 1; rank <= count; ++rank) {
            kiv_service::PlayerBasicInfo& player = (*response.mutable_rankings())[rank];
            player.set_user_id("id-" + std::to_string(rank));
            player.set_nick_name("Player " + std::to_string(rank) + ".");
            // Levels fall as ranks rise: of 100 players, rank 1 has level 100 and rank 100 has
            // level 1.
            player.set_level(count + 1 - rank);
            player.set_avatar_id(rank % 12);
            // Ranks 4, 8, 12 and so on have no guild name, though they still get a guild avatar.
            // Team numbers repeat after 30, so ranks 1 and 31 are both in "Team 1".
            player.set_guild_name(rank % 4 == 0 ? "" : "Team " + std::to_string(rank % 30));
            player.set_guild_avatar_id(rank % 30);
        }
        // The default of 0 erases nothing, since no player has that rank. A skipped rank leaves a
        // gap; the others keep their numbers.
        response.mutable_rankings()->erase(skipped);
        guildServer().script("GetGlobalUserRank", { .response = response.SerializeAsString() });
    }

    static guild::GuildSystemManager& manager() { return *guild::GuildSystemManager::getInstance(); }

private:
    vestra::Node* addLayer()
    {
        vestra::Node* layer = vestra::Node::create();
        layer->setContentSize(Screen::phone.size);
        scene->addChild(layer);
        return layer;
    }
};
