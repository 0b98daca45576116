/*
 * Supplies the player's profile with the game's lives, coins and level progress, and opens guild
 * pages on its behalf. setPosNodes has to run first: it builds the link to the guild server and
 * registers this object and the link as the profile's delegates. After that the profile calls the
 * delegate methods, which change the game's features in a saved batch and answer with the new
 * total. Tab changes decide when the profile's entrance appears and disappears.
 */
#include "src/marbo_proj/guild/person_adapter.h"

#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/system/guild_system.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/guild/guild_placements.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/saved_together.h"

using guild::GuildSystem;
using guild::PersonalPlacementType;
using guild::PersonalSystem;

namespace z5 {

void z5PersonAdaper::setPosNodes(const z5PosNodes& nodes)
{
    PersonalSystem& profile = *PersonalSystem::getInstance();
    // emplace replaces a link from an earlier call, inside the same storage, so the pointer handed
    // out below keeps its address.
    serverLink.emplace(*guild::DataManager::getInstance(), *guild::NetWorkCenter::getInstance(), profile);
    profile.setGameDelegate(this);
    profile.setGuildDelegate(this);
    profile.setDataDelegate(&*serverLink);
    // Comes last, because the profile may ask its delegates as soon as it is set up.
    profile.setUp({ .entranceParent = nodes.home.avatar, .popupParent = nodes.navigator.popups });
}

void z5PersonAdaper::onTabChange(z5NavTabType, z5NavTabType to)
{
    // Only leaving the scene removes the entrance. A change to another tab leaves it in place, so
    // a return to the home tab asks for it again.
    if (to == z5NavTabType::none)
        PersonalSystem::getInstance()->destoryPersonalEntrance();
    else if (to == z5NavTabType::home && KivABTest::getInstance()->getTemplateType() == 0) // Only the full layout has a face.
        PersonalSystem::getInstance()->addPersonalEntrance();
}

// --- PersonalGameDelegate ---------------------------------------------------------------------------------------------

int z5PersonAdaper::addLife(int count, PersonalPlacementType)
{
    // A count of 0 is a plain query and causes no save. Gained and spent lives are reported under
    // the same placement.
    if (count != 0)
        saveTogether([count] { feature<ILifeFeature>().addLifeCount(count, guildLives); });
    return getLife();
}

int z5PersonAdaper::getLife() { return feature<ILifeFeature>().getLifeCount(); }

int z5PersonAdaper::getMaxLife() { return feature<ILifeFeature>().getMaxLifeCount(); }

int z5PersonAdaper::addCoins(int count, PersonalPlacementType type)
{
    // Every other type is reported as spent. The type only chooses the placement; the count itself
    // is passed on unchanged.
    const bool isGain = type == PersonalPlacementType::coinsGained;
    if (count != 0)
        saveTogether([&] { feature<ICoinFeature>().addCoin(count, isGain ? guildCoinsGained : guildCoinsSpent, false); });
    return getCoins();
}

int z5PersonAdaper::getCoins() { return z5DataCenter::getInstance()->getCoin(); }

int z5PersonAdaper::getLevelID() { return feature<IGamePlayFeature>().getMaxLevelID(); }

int z5PersonAdaper::getUserOnceClearLevel() { return feature<IGamePlayFeature>().getFirstPlaySucceedCount(); }

// --- PersonalGuildDelegate --------------------------------------------------------------------------------------------

void z5PersonAdaper::showUserGuildConfigPage(vestra::Node* parent)
{
    GuildSystem::getInstance()->showUsersGuildConfigPage(parent);
}

void z5PersonAdaper::showOtherGuildConfigPage(const std::string& guildId, vestra::Node* parent)
{
    GuildSystem::getInstance()->showOtherGuildConfigPage(guildId, parent);
}

void z5PersonAdaper::releaseGuildSingleRes() { guild::GuildConfig::releaseSingleRes(); }

int z5PersonAdaper::getGuildMemberTypeInt()
{
    // The role is looked up in the player's own guild by the user id from the server link. The
    // link must exist, so this cannot be asked before setPosNodes().
    return guild::GuildDirector::getDirector()->guildData.userGuildConfig.getUserRole(serverLink->getUserUID());
}

}
