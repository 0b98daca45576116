/*
 * Connects the application's events to the guild and the profile. createSubSystems registers the
 * guild feature and subscribes to launch, foreground and game over, while layout and tab changes
 * run through both adapters in a fixed order. The remaining methods pass the game's requests
 * straight to the guild's manager and keep no state of their own.
 */
#include "src/marbo_proj/guild/guild_tab.h"

#include "src/guild/system/guild_system_manager.h"
#include "src/marbo_proj/features/events.h"

using guild::GuildSystemManager;

namespace z5 {

void z5GuildTab::createSubSystems(bool)
{
    FeatureLocator::getInstance()->addFeature<IGuildFeature>(this);
    // The guild starts only once the navigator has been entered for the first time, not when the
    // module is created.
    listen<GameFlowEvent::NavigatorFirstEnterDone>([](auto&) { GuildSystemManager::getInstance()->applicationStart(); });
    // A player who returns into a level needs no news of the team events yet. The end of the level fetches them anyway.
    listen<GameFlowEvent::ApplicationDidEnterForeground>([](auto& event) {
        if (event.sceneType == z5SceneType::home)
            z5GuildAdapter::applicationWillEnterForeground();
    });
    // Comes for won and lost levels alike, and the adapter tells them apart by the first argument.
    listen<GamePlayEvent::GameOver>(
        [this](auto& event) { guildAdapter.onGameOver(event.playData.isSucceed, event.playData.hardType); });
}

// The profile comes first, because the guild asks it about the player at once.
void z5GuildTab::setPosNodes(const z5PosNodes& nodes)
{
    runStep({ &personAdapter, &guildAdapter }, &z5Module::setPosNodes, nodes);
}

void z5GuildTab::onTabChange(z5NavTabType from, z5NavTabType to)
{
    // The reverse of the order in setPosNodes: the guild changes its views first, the profile's
    // entrance follows.
    runStep({ &guildAdapter, &personAdapter }, &z5Module::onTabChange, from, to);
}

int z5GuildTab::getDonateLifeCounts() { return GuildSystemManager::getInstance()->helpReceiveCounts(); }

void z5GuildTab::receiveHelpCounts(int count) { GuildSystemManager::getInstance()->receiveHelpCounts(count); }

void z5GuildTab::showLeaveTeamView() { GuildSystemManager::getInstance()->showLeaveGuildPopup(); }

void z5GuildTab::showChangeNameView() { GuildSystemManager::getInstance()->showChangeNamePopup(nullptr); }

void z5GuildTab::changeChatMode() { GuildSystemManager::changeChatMode(); }

void z5GuildTab::showSearchTeamView() { GuildSystemManager::getInstance()->showSearchPopup(); }

bool z5GuildTab::isInGuild() { return GuildSystemManager::getInstance()->isInGuild(); }

bool z5GuildTab::isCanChangeUserName() { return GuildSystemManager::getInstance()->canChangeName(); }

bool z5GuildTab::isChatOn() { return GuildSystemManager::isChatOn(); }

}
