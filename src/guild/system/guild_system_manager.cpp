/*
 * Ties the guild feature to the life of the application: set-up, start, return to the foreground,
 * and entering or leaving the main view, the chat and the scene. It hands the nodes from params to
 * the battle, treasure and rank systems and to the guild pages, so setUp has to come before the
 * views are entered. On entering the main view it also offers the tutorials and sends profile
 * changes that the server has not confirmed. The chat and its notification take turns: entering
 * the chat view stops the notification, and leaving it starts the notification again.
 */
#include "src/guild/system/guild_system_manager.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/debug/lib_debug.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/ranks/rank_system.h"
#include "src/guild/system/guild_profile_ui.h"
#include "src/guild/team_battle/battle_system.h"
#include "src/guild/team_treasure/team_treasure_system.h"
#include "src/guild_sdk/call_statistics.h"
#include "src/zaroz/node/compo_event.h"

namespace guild {

GuildSystemManager* GuildSystemManager::getInstance()
{
    return os::singleton<GuildSystemManager>([] {
        return new GuildSystemManager(*DataManager::getInstance(), *NetWorkCenter::getInstance(), *PersonalSystem::getInstance(),
            *GuildDirector::getDirector());
    });
}

// The battle and treasure systems are shared, since setUp also hands them to the pages.
GuildSystemManager::GuildSystemManager(
    DataManager& data, NetWorkCenter& centre, PersonalSystem& personalSystem, GuildDirector& director)
    : battleSystem(std::make_shared<BattleSystem>(data, centre, director))
    , treasureSystem(std::make_shared<TeamTreasureSystem>(data, centre, director))
    , rankSystem(std::make_shared<RankSystem>(data, centre, director))
    , data(data)
    , centre(centre)
    , personalSystem(personalSystem)
    , director(director)
{
}

// --- The application --------------------------------------------------------------------------------------------------

void GuildSystemManager::setUp(const GuildSystemManagerParams& given)
{
    // Stored first, because the steps below read params and not the argument.
    params = given;
    zaroz::LibDebug::getInstance()->setEnable(params.isDebug);
    centre.setDebugMode(params.isDebug);
    initTeamGiftNode(params.teamGiftNode.get());
    initBattleNode(params.battleNode.get());
    initTeamTreasureNode(params.treasureNode.get());
    rankSystem->loadRankData();
    // popupNode and defaultPopupNode start out the same. Only the first changes when a popup opens
    // on another screen, and the second is what a reset returns to.
    guildSystem.setUp({
        .pageParentNode = params.pageParentNode,
        .popupNode = params.popupNode,
        .defaultPopupNode = params.popupNode,
        .listBottomNode = params.listBottomNode,
        .battleSystem = battleSystem,
        .treasureSystem = treasureSystem,
        .delegate = params.delegate,
        .isDebug = params.isDebug,
    });
    showDebugButtons();
}

std::set<std::string> GuildSystemManager::getPreloadImages()
{
    std::set<std::string> sheets;
    // Each set is copied because merge moves elements out of its argument and the list's own are
    // const. A sheet named by two systems ends up in the result once.
    for (std::set<std::string> some : { battleSystem->getImageRes(), treasureSystem->getImageRes(), PersonalSystem::getImageRes(),
             GuildSystem::getImageRes(), TeamGiftController::getImageRes(), rankSystem->getImageRes() })
        sheets.merge(some);
    return sheets;
}

void GuildSystemManager::applicationStart()
{
    centre.verificationServerTime();
    centre.registerAccount();
    if (data.getSelfData()->user_id.empty()) // A first registration does the rest by itself.
        return;
    centre.getActivityRequireConditions();
    updateLevelInfo(); // The server knows another level when the game's data has come back from its backup.
}

void GuildSystemManager::applicationWillEnterForeground()
{
    vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(zaroz::CompoEvent::ToForegroundEvent);
}

// Reading also clears, so a caller that drops the result loses those counts.
std::map<std::string, std::string> GuildSystemManager::getStatisticsAndClear()
{
    return GuildSDK::Helper::CallStatistics::getInstance().getStatisticsAndClear();
}

// --- Tabs -------------------------------------------------------------------------------------------------------------

bool GuildSystemManager::onEnterMainView()
{
    battleSystem->createEntryButton();
    treasureSystem->createEntryButton();
    personalSystem.checkPersonalGuidanceRefreshCreateNameState();
    // Decided before the steps below, and kept for the result.
    const bool showsTutorial = isGuildTutorialDue();
    if (showsTutorial)
        onOpenGuildTutorialView();
    resendUnconfirmedProfile();
    personalSystem.registRandomAccount();
    // Called on its own and not inside the return, where || would skip it whenever the guild
    // tutorial is shown.
    const bool showsProfileTutorial = personalSystem.showPersonalGuidance();
    teamGifts.updateIcon();
    return showsTutorial || showsProfileTutorial;
}

void GuildSystemManager::onExitMainView()
{
    // The hint is opened on the popup node by the tutorial, so leaving the view has to close it.
    director.profileUI->guidance.closeHint();
    removeGeneralNotify();
}

void GuildSystemManager::onEnterChatView()
{
    guildSystem.showUsersGuildConfigPageForMain();
    director.guildFunc.stopGuildChatNotification();
}

void GuildSystemManager::onExitChatView()
{
    removeGeneralNotify();
    onLeaveGuildChat();
}

// Leaves the chat before the notification starts. Both steps check their state first, so a second
// call neither leaves twice nor starts a notification that is already on.
void GuildSystemManager::onLeaveGuildChat()
{
    if (director.guildData.isInChat)
        director.guildFunc.leaveGuildChat();
    if (!director.guildData.isNotifyOn)
        director.guildFunc.startGuildChatNotification();
}

void GuildSystemManager::onExitProjScene()
{
    rankSystem->removeRankView();
    guildSystem.destoryUsersGuildConfigPageForMain();
    // The images are released last, after the views that may draw with them are gone.
    PersonalConfig::releaseSingleRes();
    GuildConfig::releaseSingleRes();
}

void GuildSystemManager::removeGeneralNotify()
{
    personalSystem.removeGeneralNotify();
    director.profileUI->overlays.hideNotice();
}

// Every condition must hold. The level has to lie above the required one: with guildLevel 20, a
// player at 20 gets no tutorial and one at 21 does. Default conditions do not count, as the server
// has not answered yet, and a missing key reads as false, so the personal guide has to come first.
bool GuildSystemManager::isGuildTutorialDue()
{
    const ActivityConditions& conditions = *data.getActivityConditions();
    return director.profileUI->game().getTemplateType() == 0 && !conditions.isDefault
        && personalSystem.getPlayerLevel() > conditions.guildLevel && !personalSystem.isFinishGuildOutGuidance()
        && director.guildData.userGuildConfig.guildId.empty()
        && vestra::UserDefaults::getInstance()->getBoolForKey("PersonalDirector_isShowedPersonIconGuide", false);
}

void GuildSystemManager::onOpenGuildTutorialView()
{
    // The guidance is finished before the jump, so the tutorial is not due again on the next
    // visit. The guard is there because the hint keeps a callback that captures this.
    director.profileUI->guidance.openHint(params.popupNode.get(), life.guard([this] {
        personalSystem.finishGuildOutGuidance();
        director.profileUI->game().jumpToGuildTab();
    }));
}

void GuildSystemManager::resendUnconfirmedProfile()
{
    const SelfData& self = *data.getSelfData();
    // Name and avatar are handled separately. An unconfirmed name is sent only if there is one,
    // and an avatar only if the player has chosen it.
    if (self.name_synced == 0 && !self.nickname.empty())
        centre.updateUserName();
    if (self.avatar_synced == 0 && self.avatar_id != unchosenAvatar)
        centre.updateAvatar();
}

// --- The player and the team events -----------------------------------------------------------------------------------

void GuildSystemManager::updateLevelInfo() { personalSystem.updateLevelInfo(); }

void GuildSystemManager::showChangeNamePopup(vestra::Node* node) { personalSystem.showChangeNamePopup(node); }

bool GuildSystemManager::canChangeName() const { return personalSystem.canChangeName(); }

void GuildSystemManager::refreshTreasureAndBattleView()
{
    battleSystem->createOrFillEntryButton();
    treasureSystem->createOrFillEntryButton();
}

void GuildSystemManager::setUpActivity(TeamActivity& activity, vestra::Node* entryNode)
{
    // The values go by position, so their order must match the fields of the struct. All but the
    // entry node come from params, which have to be stored by then.
    activity.setUp({ entryNode, params.popupNode, params.listBottomNode, params.delegate, params.isDebug });
    // Needs the entry node that the line above hands over.
    activity.createEntryButton();
}

}
