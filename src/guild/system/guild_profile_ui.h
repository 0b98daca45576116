// The page host: it owns every guild page and leads from one to the next.
#pragma once

#include "src/guild/chat_page/chat_page.h"
#include "src/guild/finding/join_road.h"
#include "src/guild/finding/outside_page.h"
#include "src/guild/finding/search_popup.h"
#include "src/guild/forms/settings_popup.h"
#include "src/guild/info/info_page.h"
#include "src/guild/life_help/life_help_popups.h"
#include "src/guild/pages/guidance_pages.h"

namespace guild {

class GuildProfileUI : public PageHost {
public:
    GuildProfileUI(GuildData& model, GuildFunc& commands);

    void checkMembershipAndLives(); // Once, when the host has been put into the scene.

    // --- The guild tab ------------------------------------------------------------------------------------------------
    void openGuidancePage();
    void _openGuildLostConnectPage() { guidance.openLostConnection(); }
    void _openGuidanceUnlockPage() { guidance.openLocked(); }
    void _openGuidanceInsidePage();
    void _openGuildOutsidePage();
    void _openGuildInsidePage();
    bool isInsidePageAlive() const { return chatPage.isAlive(); }
    void hideGuildPage();
    void destoryGuildProfileUI();

    // --- Popups -------------------------------------------------------------------------------------------------------
    void _openUserGuildConfigPageByNet() override;
    void _openGuildConfigProcess(const std::string& guildId) override;
    void _createGuildConfigInfoPage() { ownInfo.open(model.userGuildConfig); }
    void _refreshGuildConfigInfoPageByNet();
    void openConfigEditPopup() { settings.open(); }
    void _openGuildSearchPopup() { searchPopup.open(); }
    void leaveConfirm() { questions.leaveConfirm(); }

    // --- When the membership is not what the pages assume -----------------------------------------------------------------
    bool processErrCode(int errorCode) override;
    void _kickedFromGuild();
    void pollingFunction();
    void jumpToDisconnectPage();

    GuidancePages guidance { *this };
    ChatPage chatPage { *this };
    LifeHelpPopups lifeHelp { *this };
    bool lostConnection = false; // The next visit of the guild tab shows the page without a connection.

private:
    void _openOtherGuildConfigPage(const std::string& guildId);
    void dismissInfoPages();
    void afterLeaving();
    void afterStaying();
    void afterJoining();
    void afterApplying(const std::string& guildId);

    OutsidePage outsidePage { *this };
    SearchPopup searchPopup { *this };
    JoinRoad joinRoad { *this };
    MemberQuestions questions { *this };
    InfoPage ownInfo { *this, questions }, otherInfo { *this, questions };
    SettingsPopup settings { *this };
};

}
