/*
 * Forwards the refill popups and the collecting animations to pages inside the director's
 * profileUI. These calls need the full GuildProfileUI, which the header only knows by a forward
 * declaration.
 */
#include "src/guild/system/guild_system.h"

#include "platform/base/singleton.h"
#include "src/guild/system/guild_profile_ui.h"

namespace guild {

GuildSystem* GuildSystem::getInstance()
{
    return os::singleton<GuildSystem>([] { return new GuildSystem(*GuildDirector::getDirector()); });
}

void GuildSystem::showRefillEnergyPopup() { director.profileUI->lifeHelp._refillEnergy(); }

void GuildSystem::showRefillEnergyListPopup() { director.profileUI->lifeHelp._refillEnergyList(); }

void GuildSystem::showCollectCoinAni() { director.profileUI->chatPage.showCollectCoinAni(); }

void GuildSystem::showCollectLifeAni() { director.profileUI->chatPage.showCollectLifeAni(); }

}
