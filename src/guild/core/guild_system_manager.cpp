/*
 * Signs the player in at the start and, when the main view opens, sends a name or an avatar again
 * that the server has not confirmed. Both steps read the player's own record and leave the calls
 * to the network centre. The chat switch is separate and is kept in the user defaults.
 */
#include "src/guild/core/guild_system_manager.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"

namespace guild {

namespace {

constexpr const char* chatSwitchKey = "GuildDirectorData_canChat";
constexpr int unchosenAvatar = -2;

}

GuildSystemManager* GuildSystemManager::getInstance()
{
    return os::singleton<GuildSystemManager>(
        [] { return new GuildSystemManager(*DataManager::getInstance(), *NetWorkCenter::getInstance()); });
}

void GuildSystemManager::applicationStart()
{
    centre.verificationServerTime();
    centre.registerAccount();
    if (!data.getSelfData()->user_id.empty()) // A first registration asks for the conditions by itself.
        centre.getActivityRequireConditions();
}

void GuildSystemManager::onEnterMainView()
{
    const SelfData& self = *data.getSelfData();
    if (self.name_synced == 0 && !self.nickname.empty())
        centre.updateUserName();
    if (self.avatar_synced == 0 && self.avatar_id != unchosenAvatar)
        centre.updateAvatar();
}

bool GuildSystemManager::isChatOn() { return vestra::UserDefaults::getInstance()->getBoolForKey(chatSwitchKey, true); }

// With nothing stored, isChatOn() returns true, so the first call stores false.
void GuildSystemManager::changeChatMode() { vestra::UserDefaults::getInstance()->setBoolForKey(chatSwitchKey, !isChatOn()); }

}
