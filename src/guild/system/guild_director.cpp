/*
 * Decides which page the guild tab shows and on which node the popups open, and leaves the drawing
 * to the page host in profileUI. A visit of the tab hides what is open, then passes through
 * connection, level and guidance before it comes to the page for members or outsiders. Now and
 * then such a visit also has the server confirm the membership, and the answer picks the page
 * again. The node for popups is shared state in the host's uiParams, so it is set or reset before
 * a popup opens.
 */
#include "src/guild/system/guild_director.h"

#include "platform/base/singleton.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/system/guild_profile_ui.h"

namespace guild {

namespace {

constexpr int secondsBetweenChecks = 1800;

}

GuildDirector* GuildDirector::getDirector()
{
    return os::singleton<GuildDirector>([] {
        return new GuildDirector(*DataManager::getInstance(), *NetWorkCenter::getInstance(), *PersonalSystem::getInstance());
    });
}

// guildFunc receives *this while profileUI and backgroundListener are not built yet.
// followOwnGuild therefore waits for the body, where every member exists.
GuildDirector::GuildDirector(DataManager& data, NetWorkCenter& centre, PersonalSystem& player)
    : guildFunc(guildData, *this, data, centre)
    , profileUI(vestra::makeRef<GuildProfileUI>(guildData, guildFunc))
    , data(data)
    , centre(centre)
    , player(player)
{
    // As a child of the host, this listener enters and leaves the scene together with it.
    profileUI->addChild(backgroundListener);
    guildFunc.followOwnGuild();
}

// The parent node holds a reference of its own to the host. Left in the scene, the host would
// outlive guildData and guildFunc, to which it refers.
GuildDirector::~GuildDirector() { profileUI->removeFromParent(); }

void GuildDirector::setUp(const GuildUIParams& params)
{
    profileUI->uiParams = params;
    // A node has one parent at a time. Taking the host out first lets setUp run again with another
    // parent.
    profileUI->removeFromParent();
    if (params.pageParentNode)
        params.pageParentNode->addChild(profileUI);
    profileUI->checkMembershipAndLives();
}

void GuildDirector::resetPopupNode() { profileUI->uiParams.popupNode = profileUI->uiParams.defaultPopupNode; }

// --- The guild tab ----------------------------------------------------------------------------------------------------

void GuildDirector::showUsersGuildConfigPageForMain()
{
    resetPopupNode();
    // Everything is hidden first, so each early return below leaves only the page that it opens.
    profileUI->hideGuildPage();
    // Being in a guild counts as having gone through both guidances, so a member is not stopped by
    // them further down.
    if (!guildData.userGuildConfig.guildId.empty()) {
        player.finishGuildOutGuidance();
        player.finishGuildInGuidance();
    }
    const bool hasNeverAnswered = data.getActivityConditions()->isDefault;
    if (hasNeverAnswered)
        askForConditionsAgain();
    // The exchange stands first so that it runs in any case. Behind hasNeverAnswered it could be
    // skipped, and the flag would bring up the disconnect page once more on a later visit.
    if (std::exchange(profileUI->lostConnection, false) || hasNeverAnswered)
        return profileUI->_openGuildLostConnectPage();
    if (!player.isPlayerIsReachLevelRequest())
        return profileUI->_openGuidanceUnlockPage();
    if (!player.isFinishGuildInGuidance())
        return profileUI->_openGuidanceInsidePage();
    showMembersOrOutsidersPage();
    checkMembershipIfDue();
}

void GuildDirector::showUsersGuildConfigPageForCall(const std::string& caller)
{
    profileUI->callerTag = caller;
    profileUI->game().jumpToGuildTab();
}

void GuildDirector::destoryUsersGuildConfigPageForMain() { profileUI->destoryGuildProfileUI(); }

// The retries after the start soon give up. Without this the tab would stay closed until the game is started again.
void GuildDirector::askForConditionsAgain()
{
    // Without a user id the account has to be registered first.
    if (data.getSelfData()->user_id.empty())
        centre.registerAccount();
    else
        centre.getActivityRequireConditions();
}

void GuildDirector::showMembersOrOutsidersPage()
{
    if (!isInGuild())
        return profileUI->_openGuildOutsidePage();
    profileUI->clearMainIcon();
    profileUI->_openGuildInsidePage();
}

void GuildDirector::checkMembershipIfDue()
{
    const int64_t now = DorlFunc::getCurrentLocalTime();
    // With a last check at 10000, a visit at 11800 returns here and one at 11801 asks the server.
    if (lastCheckTime >= now - secondsBetweenChecks)
        return;
    // Set before the answer comes, so a failed check also holds back the next one for the full
    // interval.
    lastCheckTime = now;
    const auto onSuccess = [this] {
        showMembersOrOutsidersPage();
        profileUI->_deleteGeneralLoading();
    };
    const auto onFail = [this, onSuccess](int code) {
        // These codes are a clear answer, not a lost connection: the player has no guild. The
        // usual choice of page then applies.
        if (code == NotInGuild || code == GuildNotFound || code == NoCurrentGuild)
            return onSuccess();
        profileUI->_openGuildLostConnectPage();
        profileUI->_deleteGeneralLoading();
    };
    // Stands before the request, so that the loading sign is there for either callback to delete.
    profileUI->_createGeneralLoading();
    guildFunc.checkCurrentGuild({ profileUI, onSuccess, onFail });
}

// --- Popups -----------------------------------------------------------------------------------------------------------

void GuildDirector::showUsersGuildConfigPage(vestra::Node* node)
{
    openPopupsOn(node);
    profileUI->_openUserGuildConfigPageByNet();
}

void GuildDirector::showOtherGuildConfigPage(const std::string& guildId, vestra::Node* node)
{
    openPopupsOn(node);
    profileUI->_openGuildConfigProcess(guildId);
}

void GuildDirector::showSearchPopup()
{
    resetPopupNode();
    profileUI->_openGuildSearchPopup();
}

void GuildDirector::showLeaveGuildPopup()
{
    resetPopupNode();
    profileUI->leaveConfirm();
}

// A fresh node lies above all that the caller's screen holds so far, and goes with that screen.
void GuildDirector::openPopupsOn(vestra::Node* node)
{
    // Without a node the popups go back to the default one and do not stay on the screen of an
    // earlier caller.
    if (!node)
        return resetPopupNode();
    vestra::Node* midNode = vestra::Node::create();
    // Gives popups on the new node the same area as the caller's screen.
    midNode->setContentSize(node->getContentSize());
    node->addChild(midNode);
    profileUI->uiParams.popupNode = midNode;
}

bool GuildDirector::isInGuild() const { return player.isPlayerIsInGuild(); }

// --- For the commands -------------------------------------------------------------------------------------------------

// A node has only one listener for each kind of call. Calls that no page has asked for listen on a node of their own, so that
// they do not replace the listener of a page that waits for its answer.
vestra::Node* GuildDirector::backgroundNode() { return backgroundListener; }

void GuildDirector::reloadChatCells() { profileUI->chatPage.reloadCells(); }

void GuildDirector::clearMainIcon() { profileUI->clearMainIcon(); }

void GuildDirector::kickedFromGuild() { profileUI->_kickedFromGuild(); }

void GuildDirector::initConfigByGuildInfo() { player.initConfigByGuildInfo(); }

void GuildDirector::initRoleByGuildInfo(int roleCode) { player.initRoleByGuildInfo(roleCode); }

void GuildDirector::quitConfigCurrentGuild() { player.quitConfigCurrentGuild(); }

void GuildDirector::setFreeLifeCounts(int count) { profileUI->game().setFreeLifeCounts(count); }

}
