#include "src/guild/system/guild_system.h"

#include "platform/base/singleton.h"
#include "src/guild/pages/guild_profile_ui.h"

namespace guild {

GuildSystem* GuildSystem::getInstance()
{
    return os::singleton<GuildSystem>([] { return new GuildSystem(*GuildDirector::getDirector()); });
}

int GuildSystem::helpReceiveCounts()
{
    const int count = director.guildData.userHelpCounts();
    director.profileUI->game().setFreeLifeCounts(count);
    return count;
}

}
