/*
 * Carries out the profile's actions for the rest of the game. Pages are opened through
 * director.pagesOn(parent), while the entrance, the notices and the avatars on show belong to
 * director.profileUI. Whatever changes the player's face or guild updates the data first and
 * redraws the avatars afterwards, or they would be painted from the old values.
 */
#include "src/guild/profile/personal_system.h"

#include "platform/base/singleton.h"
#include "src/guild/profile_pages/personal_profile_ui.h"

namespace guild {

PersonalSystem* PersonalSystem::getInstance()
{
    // The function that builds the object is handed over with the request, and the object works on
    // the director that PersonalDirector provides.
    return os::singleton<PersonalSystem>([] { return new PersonalSystem(*PersonalDirector::getDirector()); });
}

void PersonalSystem::showUsersConfigPage(vestra::Node* parent) { director.pagesOn(parent).openConfigPage(); }

void PersonalSystem::showOthersConfigPage(const std::string& uid, vestra::Node* parent)
{
    director.pagesOn(parent).openOthersConfigProcess(uid);
}

void PersonalSystem::showCreateNamePopup(vestra::Node* parent) { director.pagesOn(parent).openNameCreatePopupOrConfigPage(); }

void PersonalSystem::showChangeNamePopup(vestra::Node* parent) { director.pagesOn(parent).openNameEditPopup(); }

void PersonalSystem::closePersonalConfig() { director.profileUI->closePersonalConfig(); }

void PersonalSystem::addPersonalEntrance() { director.profileUI->createPersonalEntrance(); }

void PersonalSystem::destoryPersonalEntrance() { director.profileUI->destoryPersonalEntrance(); }

void PersonalSystem::removeGeneralNotify() { director.profileUI->removeGeneralNotify(); }

int PersonalSystem::coinsCounts(int added)
{
    // The sign selects the label for the booking. An amount of 0 goes out as coinsSpent.
    return center.game().addCoins(added, added > 0 ? PersonalPlacementType::coinsGained : PersonalPlacementType::coinsSpent);
}

void PersonalSystem::registRandomAccount()
{
    director.func.registRandomAccount();
    director.profileUI->refreshAllAvatar();
}

// The player's card may stand under the guild page on which the membership changes.
void PersonalSystem::initConfigByGuildInfo()
{
    own.initByGuildInfo();
    director.profileUI->refreshAllAvatar();
}

void PersonalSystem::quitConfigCurrentGuild()
{
    own.quitCurrentGuild();
    director.profileUI->refreshAllAvatar();
}

}
