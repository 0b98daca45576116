/*
 * Connects the guild pages with each other and moves the player between them when the membership
 * changes. The pages do not know one another: they report through callbacks that the constructor
 * sets, and the handlers here close, reload or open the others. Most popups first have a command
 * ask the server and open from its success callback, so they read the model after it was
 * refreshed. Where a change affects the whole tab, the game is told to jump to it, which leaves
 * the choice of page to the tab's own logic.
 */
#include "src/guild/system/guild_profile_ui.h"

#include "platform/engine/object/log.h"
#include "src/guild/data/data_manager.h"

namespace guild {

GuildProfileUI::GuildProfileUI(GuildData& model, GuildFunc& commands) : PageHost(model, commands)
{
    ownInfo.onManage = [this] { openConfigEditPopup(); };
    otherInfo.onJoin = [this](const GuildConfig& guild) { joinRoad.start(guild); };
    // The constructor's parameter hides the member of the same name and is not captured, hence
    // this->model.
    settings.onSaved = [this] { ownInfo.update(this->model.userGuildConfig); };
    questions.onLeft = [this] { afterLeaving(); };
    questions.onMembersChanged = [this] { _refreshGuildConfigInfoPageByNet(); };
    // A failed leave and a failed switch share one handler, since both leave the player in the old
    // guild.
    questions.onStayed = joinRoad.onStayed = [this] { afterStaying(); };
    joinRoad.onJoined = [this] { afterJoining(); };
    joinRoad.onApplied = [this](const std::string& guildId) { afterApplying(guildId); };
    joinRoad.onTurnedAway = [this] { dismissInfoPages(); };
}

void GuildProfileUI::checkMembershipAndLives()
{
    if (!model.userGuildConfig.guildId.empty()) {
        // The stored guild id may be out of date. Watching starts below without waiting for the
        // server, and either outcome of the check stops it if the id has become empty.
        const auto stopIfOutside = [this] {
            if (model.userGuildConfig.guildId.empty())
                commands.stopGuildChatNotification();
        };
        commands.checkCurrentGuildAndInit({ this, stopIfOutside, [stopIfOutside](int) { stopIfOutside(); } });
        watchChatNotification();
    }
    // Energies are asked for outside a guild as well.
    commands.checkRequestEnergyStatus({ .node = this });
    commands.getRequiredEnergies({ .node = this });
}

// --- The guild tab ----------------------------------------------------------------------------------------------------

void GuildProfileUI::openGuidancePage()
{
    // The hint leads to the welcome page, and that one to the outside page.
    guidance.openHint(pageParent(), [this] { _openGuidanceInsidePage(); });
}

void GuildProfileUI::_openGuidanceInsidePage()
{
    guidance._deleteGuildGuidancePage();
    guidance.openWelcome([this] { _openGuildOutsidePage(); });
}

void GuildProfileUI::_openGuildOutsidePage()
{
    guidance._deleteGuildGuidancePage();
    chatPage.hide();
    outsidePage.open();
}

void GuildProfileUI::_openGuildInsidePage()
{
    guidance._deleteGuildGuidancePage();
    outsidePage.hide();
    // Must be read before open(), after which the page is alive in any case. It keeps the debug
    // buttons from being added a second time to a page that was only hidden.
    const bool isNew = !chatPage.isAlive();
    chatPage.open();
    if (isNew)
        chatPage._addChatDebugButtons(lifeHelp.isInGameRefill);
}

void GuildProfileUI::hideGuildPage()
{
    guidance.hide();
    chatPage.hide();
    outsidePage.hide();
}

// Closes the two pages that hideGuildPage merely hides, and leaves the guidance alone.
void GuildProfileUI::destoryGuildProfileUI()
{
    outsidePage.close();
    chatPage.close();
}

// --- Popups -----------------------------------------------------------------------------------------------------------

// The player may have left while the server was being asked.
void GuildProfileUI::_openUserGuildConfigPageByNet()
{
    commands.checkCurrentGuildAndInit(awaiting([this] {
        if (!questions.isLeaving() && !model.userGuildConfig.guildId.empty())
            _createGuildConfigInfoPage();
        vestra::log("guild_test: _openUserGuildConfigPageByNet  false");
    }));
}

void GuildProfileUI::_openGuildConfigProcess(const std::string& guildId)
{
    // A player without a guild has an empty id. An empty guildId then takes the first branch,
    // which opens no page.
    if (guildId == model.userGuildConfig.guildId)
        _openUserGuildConfigPageByNet();
    else
        _openOtherGuildConfigPage(guildId);
}

void GuildProfileUI::_refreshGuildConfigInfoPageByNet()
{
    commands.checkCurrentGuildAndInit(awaiting([this] { ownInfo.update(model.userGuildConfig); }));
}

void GuildProfileUI::_openOtherGuildConfigPage(const std::string& guildId)
{
    // The command fills this object and the callback reads it later. Sharing it keeps it alive
    // until then.
    const auto guild = std::make_shared<GuildConfig>();
    commands.initByLubRank(guild, guildId, awaiting([this, guild] { otherInfo.open(*guild); }));
}

// --- Membership -------------------------------------------------------------------------------------------------------

bool GuildProfileUI::processErrCode(int errorCode)
{
    const auto showTabAnew = [this] { game().jumpToGuildTabForRefresh(); };
    if (meansNotInGuild(errorCode)) {
        dismissInfoPages();
        settings.dismiss();
        // Only a failed check shows the tab anew from here; success has no handler in this call.
        commands.checkCurrentGuild({ .node = this, .onFail = [showTabAnew](int) { showTabAnew(); } });
        return true;
    }
    if (errorCode != AlreadyInGuild)
        return false;
    dismissInfoPages();
    watchChatNotification();
    // Runs once the model knows the guild, so the chat notification is fetched for the right one
    // before the tab is shown.
    const auto enter = [this, showTabAnew] {
        commands.getGuildChatNotification();
        showTabAnew();
    };
    commands.checkCurrentGuildAndInit({ .node = this, .onSuccess = enter });
    return true;
}

void GuildProfileUI::_kickedFromGuild()
{
    clearMainIcon();
    dismissInfoPages();
    settings.dismiss();
    chatPage.dismiss();
    game().jumpToGuildTabForRefresh();
}

// Does nothing while the player's data holds no guild id. It keeps no note of having acted, so
// each further call with an id closes the pages and jumps again.
void GuildProfileUI::pollingFunction()
{
    if (DataManager::getInstance()->getSelfData()->guild_id.empty())
        return;
    dismissInfoPages();
    game().jumpToGuildTabForRefresh();
}

void GuildProfileUI::jumpToDisconnectPage()
{
    // Set before the jump, because the visit that follows reads and clears it.
    lostConnection = true;
    game().jumpToGuildTabForRefresh();
}

// The questions that these pages have opened go with them.
void GuildProfileUI::dismissInfoPages()
{
    ownInfo.dismiss();
    otherInfo.dismiss();
    questions.dismiss();
    joinRoad.dismiss();
}

void GuildProfileUI::afterLeaving()
{
    game().jumpToGuildTabForRefresh();
    dismissInfoPages();
    chatPage.dismiss();
}

// Leaving or switching has failed, but its command has already emptied the chat. An open chat page is opened again to fill
// it.
void GuildProfileUI::afterStaying()
{
    if (!model.isInChat)
        return watchChatNotification();
    // The chat still counts as entered here. Leaving it first lets open() enter it afresh.
    commands.leaveGuildChat();
    chatPage.open();
}

void GuildProfileUI::afterJoining()
{
    // Without a guild id in the model the player is not led into a guild, but the popups below
    // close all the same.
    if (!model.userGuildConfig.guildId.empty()) {
        enterNewGuild();
        outsidePage.dismiss();
    }
    dismissInfoPages();
    searchPopup.dismiss();
}

void GuildProfileUI::afterApplying(const std::string& guildId)
{
    // Marked before the lists reload, so that their rows can already show the application.
    commands.markApplied(guildId);
    outsidePage.reloadLists();
    searchPopup.reloadList();
    dismissInfoPages();
}

}
