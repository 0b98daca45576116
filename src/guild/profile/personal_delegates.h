// The profile reaches the game, the guild pages and the server only through these interfaces.
// The defaults are what it sees before the game has registered its own.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/guild/profile/personal_records.h"

namespace vestra {
class Node;
}

namespace guild {

class PersonalGameDelegate : public vestra::Watchable {
public:
    virtual ~PersonalGameDelegate() = default;

    virtual int addLife(int /*count*/, PersonalPlacementType) { return 0; } // Returns the lives afterwards.
    virtual int getLife() { return 0; }
    virtual int getMaxLife() { return 0; }
    virtual int addCoins(int /*count*/, PersonalPlacementType) { return 0; } // Returns the coins afterwards.
    virtual int getCoins() { return 0; }
    virtual int getLevelID() { return 0; }
    virtual int getUserOnceClearLevel() { return 0; } // The number of levels won at the first try.
    virtual void jumpToGuildTab() { }
    virtual bool isEnablePersonalGuidance() { return false; }
    virtual bool isEnableGuildOutsideGuidance() { return true; }
    virtual bool isEnableGuildInsideGuidance() { return true; }
};

class PersonalGuildDelegate : public vestra::Watchable {
public:
    virtual ~PersonalGuildDelegate() = default;

    virtual void showUserGuildConfigPage(vestra::Node* /*parent*/) { }
    virtual void showOtherGuildConfigPage(const std::string& /*guildId*/, vestra::Node* /*parent*/) { }
    virtual void releaseGuildSingleRes() { }
    virtual int getGuildMemberTypeInt() { return 0; } // The player's own role.
};

class PersonalDataDelegate : public vestra::Watchable {
public:
    virtual ~PersonalDataDelegate() = default;

    // --- Requests. Each is answered through PersonalSystem::onCallback() or onFail(). ---------------------------------
    virtual void updateUserName(const std::string& /*name*/) { }
    virtual void updateAvatar(const PersonalUpdateAvatar&) { }
    virtual void updatePlayerInfo(const std::string& /*name*/, const PersonalUpdateAvatar&) { }
    virtual void updateGameData(const PersonalUpdateGameData&) { }
    virtual void getPlayerInfo(const std::string& /*uid*/) { } // For a nameless player's own id there is no answer.

    // --- What is stored -----------------------------------------------------------------------------------------------
    virtual std::string getUserUID() { return {}; }
    virtual PersonalPlayerData getSelfData() { return {}; } // The server's record of the player.
    virtual PersonalPlayerData getSelfLocalData() { return {}; } // What the player last chose.
    virtual PersonalPlayerData getPlayerData(const std::string& /*uid*/) { return {}; }
    virtual std::string getGuildUID() { return {}; }
    virtual int getGuildIcon() { return 0; }
    virtual std::string getGuildName() { return {}; }
    virtual uint64_t getServerCurrentTime() { return 0; }
    virtual int getGuildSystemAvtiveLevel() { return 1; }
    virtual bool isUpdateNameSucceed() { return true; }
    virtual bool isUpdateAvatarSucceed() { return true; }
};

class PersonalTrigger : public vestra::Watchable {
public:
    virtual ~PersonalTrigger() = default;

    virtual void onOpenSelfPersonalConfig() { }
    virtual void onOpenOtherPersonalConfig() { }
    virtual void onClosePersonalConfig() { }
    virtual void onChangePersonalAvatar() { }
};

}
