#include "src/marbo_proj/guild/guild_tab.h"

#include "src/guild/core/guild_system_manager.h"
#include "src/marbo_proj/features/events.h"

using guild::GuildSystemManager;

namespace z5 {

void z5GuildTab::createSubSystems(bool)
{
    FeatureLocator::getInstance()->addFeature<IGuildFeature>(this);
    listen<GameFlowEvent::NavigatorFirstEnterDone>([](auto&) { GuildSystemManager::getInstance()->applicationStart(); });
}

void z5GuildTab::onTabChange(z5NavTabType, z5NavTabType to)
{
    if (to == z5NavTabType::home)
        GuildSystemManager::getInstance()->onEnterMainView();
}

void z5GuildTab::changeChatMode() { GuildSystemManager::changeChatMode(); }

bool z5GuildTab::isChatOn() { return GuildSystemManager::isChatOn(); }

}
