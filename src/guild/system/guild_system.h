// The application's way to the guild pages, also from a player's profile. It has no state of its own.
#pragma once

#include "src/guild/system/guild_director.h"

namespace guild {

// Passes each call on to the director, so the rules on pages and popups stay in one place. The
// director is held by reference and has to outlive this object.
class GuildSystem {
public:
    static GuildSystem* getInstance();
    explicit GuildSystem(GuildDirector& director) : director(director) { }

    void setUp(const GuildUIParams& params) { director.setUp(params); }
    void resetPopupNode() { director.resetPopupNode(); }
    // Static because the sheet does not depend on a director, so it can be asked for before one
    // exists.
    static std::set<std::string> getImageRes() { return { GuildConfig::publicPlist }; }

    // --- Pages --------------------------------------------------------------------------------------------------------
    void showUsersGuildConfigPageForMain() { director.showUsersGuildConfigPageForMain(); }
    void destoryUsersGuildConfigPageForMain() { director.destoryUsersGuildConfigPageForMain(); }
    void showUsersGuildConfigPageForCall(const std::string& caller) { director.showUsersGuildConfigPageForCall(caller); }
    // A null node is allowed and puts the popup on the default popup node.
    void showUsersGuildConfigPage(vestra::Node* node) { director.showUsersGuildConfigPage(node); }
    // The player's own guild id is allowed too: it leads to the page for the own guild.
    void showOtherGuildConfigPage(const std::string& guildId, vestra::Node* node)
    {
        director.showOtherGuildConfigPage(guildId, node);
    }
    void showSearchPopup() { director.showSearchPopup(); }
    void showLeaveGuildPopup() { director.showLeaveGuildPopup(); }
    // This and the next three are defined in the source file.
    void showRefillEnergyPopup();
    void showRefillEnergyListPopup();
    void showCollectCoinAni();
    void showCollectLifeAni();

    // --- The player ---------------------------------------------------------------------------------------------------
    bool isInGuild() const { return director.isInGuild(); }
    // The chat mode belongs to GuildData as a whole, hence no instance is needed.
    static bool isChatOn() { return GuildDirector::isChatOn(); }
    static void changeChatMode() { GuildDirector::changeChatMode(); }
    int helpReceiveCounts() { return director.guildFunc.reportHelpCounts(); } // Given by members and not collected yet.
    void receiveHelpCounts(int count) { director.guildFunc.claimEnergies(count); }

private:
    GuildDirector& director;
};

}
