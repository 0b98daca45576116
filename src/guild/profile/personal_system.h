// The way into the profile for the rest of the game: who the player is, and the pages that show and change that.
#pragma once

#include "src/guild/profile/personal_director.h"

#include <set>

namespace guild {

// Gives the game one object through which it reads the player, opens the profile's pages and
// reports what has happened. It holds no data of its own: its three references lead to the
// director, the director's delegate center and the player's config, so a change made elsewhere is
// seen here at once. The adapter registers its delegates and then calls setUp(). Later the answers
// to requests enter through onCallback() and onFail() and go on to the delegate center, while the
// registration of an account goes to director.func.
class PersonalSystem {
public:
    static PersonalSystem* getInstance();
    explicit PersonalSystem(PersonalDirector& director) : director(director) { }

    // --- For the game's adapter: first the delegates, then setUp() ----------------------------------------------------
    void setGameDelegate(PersonalGameDelegate* delegate) { center.setGameDelegate(delegate); }
    void setGuildDelegate(PersonalGuildDelegate* delegate) { center.setGuildDelegate(delegate); }
    void setDataDelegate(PersonalDataDelegate* delegate) { center.setDataDelegate(delegate); }
    void setTrigger(PersonalTrigger* trigger) { center.setDelegate(trigger); }
    void removeTrigger(PersonalTrigger* trigger) { center.removeDelegate(trigger); }
    void setUp(const PersonalSystemParams& params) { director.setUp(params); }
    static std::set<std::string> getImageRes() { return { "guild_personal_ui.plist", "guild_team_ui.plist" }; }

    void onCallback(const PersonalSystemDataCallback& request) { center.onCallback(request); }
    void onFail(const PersonalSystemDataCallback& request, int code) { center.onFail(request, code); }
    void onAccountRegistered() { director.func.onAccountRegistered(); }

    // --- Pages. Without a parent they open on the game's popup node. --------------------------------------------------
    void showUsersConfigPage(vestra::Node* parent = nullptr);
    void showOthersConfigPage(const std::string& uid, vestra::Node* parent = nullptr); // Also takes the player's own id.
    void showCreateNamePopup(vestra::Node* parent = nullptr); // A player with a name gets the own page.
    void showChangeNamePopup(vestra::Node* parent = nullptr);
    void closePersonalConfig();
    void addPersonalEntrance();
    void destoryPersonalEntrance();
    // Called only for its effect on the director: choosing no parent makes the game's popup node
    // the place for pages again.
    void resetPopupNode() { director.pagesOn(nullptr); }
    void removeGeneralNotify();
    // While the switch is off the director is not asked at all, and the answer is false.
    bool showPersonalGuidance() { return PersonalStruct_usingPersonalGuidance && director.showPersonalGuidance(); }
    void checkPersonalGuidanceRefreshCreateNameState() { director.checkPersonalGuidanceRefreshCreateNameState(); }

    // --- The player ---------------------------------------------------------------------------------------------------
    int getPlayerLevel() { return center.game().getLevelID(); }
    std::string getPlayerUID() const { return own.uid; }
    std::string getPlayerName() const { return own.name; }
    PersonalUpdateAvatar getPlayerAvatar() const { return own.looks(); }
    bool canChangeName() const { return own.canChangeName(); }
    int energyCounts(int added) { return PersonalConfig::energyCounts(added); } // Returns the lives afterwards.
    int getMaxLife() { return PersonalConfig::getMaxLife(); }
    // Adding 0 lives is the way to read the present number. More lives than the maximum count as
    // full too.
    bool isEnergyFulled() { return energyCounts(0) >= getMaxLife(); }
    int coinsCounts(int added); // Returns the coins afterwards.

    void registRandomAccount(); // Gives a nameless player a name and a face. Called on every visit of the home page.
    void generateRandomNameAndAvatar() { director.func.createRandomNameAndAvatar(); }
    void updateLevelInfo() { director.func.updateGameData(); }
    // The answer comes later through onCallback() or onFail(), as a GetPlayerInfo request with
    // this uid.
    void loadPlayerInfo(const std::string& uid) { director.func.loadPlayerInfo(uid); }

    // --- The player's guild -------------------------------------------------------------------------------------------
    bool isPlayerIsInGuild() const { return own.isPlayerIsInGuild(); }
    std::string getPlayerGuildName() const { return own.guildName; }
    int getPlayerGuildIcon() const { return own.guildAvatarId; }
    // The number follows the profile's own scale, from 0 for no guild role to 3 for the leader.
    int getPlayerGuildMemberIntType() const { return own.role; }
    std::string getPlayerGuildMemberType() { return own.guildMemberType(); }
    int getPlayerLevelRequestCounts() { return PersonalConfig::playerLevelRequestCounts(); }
    // Either condition is enough, so a player who has finished the guild guidance passes even
    // below the required level.
    bool isPlayerIsReachLevelRequest() { return own.isPlayerIsReachLevelRequest() || PersonalConfig::isFinishGuidance(); }

    void initConfigByGuildInfo();
    // Takes a role on the profile's scale. A role from a stored player record has to be converted
    // first, as convInfoToDataCenter() does.
    void initRoleByGuildInfo(int role) { own.role = role; }
    void initRoleByGuildInfo(const std::vector<PersonalPlayerData>& members) { own.initRoleByGuildInfo(members); }
    void quitConfigCurrentGuild();

    // --- Guidance -----------------------------------------------------------------------------------------------------
    bool isFinishPersonalGuidance() { return PersonalConfig::isFinishPersonalGuidance(); }
    // Three guidances are tracked apart: the personal one, the one outside a guild and the one
    // inside it. PersonalConfig calls the last simply the guidance, so isFinishGuidance() and
    // finishGuidance() belong to the inside one.
    bool isFinishGuildOutGuidance() { return PersonalConfig::isFinishOutGuidance(); }
    bool isFinishGuildInGuidance() { return PersonalConfig::isFinishGuidance(); }
    void finishPersonalGuidance() { PersonalConfig::finishPersonalGuidance(); }
    void finishGuildOutGuidance() { PersonalConfig::finishOutGuidance(); }
    void finishGuildInGuidance() { PersonalConfig::finishGuidance(); }

private:
    // Has to stay the first of the three. Members are initialised in the order of their
    // declaration, and the next two are bound through this one.
    PersonalDirector& director;
    PersonalDelegateCenter& center = director.delegateCenter;
    PersonalConfig& own = director.data.config;
};

}
