// What every guild page may use: the model and its commands, the game, the overlays, and the ways to other pages.
//
//     host.commands.removeMember(userId, host.awaiting([this] { refresh(); }, PageHost::Refusal::ErrorText));
#pragma once

#include "src/guild/commands/error_codes.h"
#include "src/guild/commands/guild_func.h"
#include "src/guild/core/team_activity.h"
#include "src/guild/screen/overlays.h"

namespace guild {

struct GuildUIParams {
    vestra::Weak<vestra::Node> pageParentNode;
    vestra::Weak<vestra::Node> popupNode; // Where popups open now, which may be inside another feature's screen.
    vestra::Weak<vestra::Node> defaultPopupNode;
    vestra::Weak<vestra::Node> listBottomNode; // The lower edge of the lists on the guild tab.
    std::shared_ptr<TeamActivity> battleSystem, treasureSystem;
    vestra::Watched<GuildSystemDelegate> delegate;
    bool isDebug = false;
};

// The host is the node that hears the answers to all pages' calls, so an answer also comes when its page has gone.
class PageHost : public vestra::Node {
public:
    // The notice for an error code that processErrCode() does not take: one text for all codes, or the code's own.
    enum class Refusal { GeneralText, ErrorText };
    using Action = std::function<void()>;

    PageHost(GuildData& model, GuildFunc& commands);

    GuildSystemDelegate& game() const;
    vestra::Node* pageParent() const { return uiParams.pageParentNode.get(); }
    vestra::Node* popupParent() const; // The default one, once a caller's screen has gone.
    void _createGeneralLoading() { overlays.showLoading(); }
    void _deleteGeneralLoading() { overlays.hideLoading(); }
    void _createGeneralNotify(const std::string& text) { overlays.notify(text); }
    void notify(const std::string& key, const std::string& value = {}); // The notice with a text of guildText().

    // --- Callers for the commands. A failure goes to processErrCode() first. ----------------------------------------------
    // These show the loading overlay until the first answer.
    GuildFunc::Caller awaiting(Action onSuccess, Refusal refusal = Refusal::GeneralText);
    GuildFunc::Caller awaiting(Action onSuccess, std::function<void(int errorCode)> onRefused);
    GuildFunc::Caller asking(Action onSuccess = {}, Refusal refusal = Refusal::GeneralText); // This one shows no overlay.
    void reportFailure(int errorCode, Refusal refusal);
    virtual bool processErrCode(int errorCode) = 0; // Repairs the pages if the code says that the membership has changed.

    // For buying and collecting lives. Tells the player when they are full, and then returns false.
    bool requireMissingLives();
    // Adds lives that members have given, and then runs `claim`, which tells the server.
    void addGivenLives(int count, E_Change_Resource_Reasion reason, std::function<void()> claim);

    // --- Membership ---------------------------------------------------------------------------------------------------
    bool requireNameAndLevel(); // For founding and joining. Tells the player what is missing, and then returns false.
    void clearMainIcon() const { game().refreshMainPageIcon(0, 0); }
    void watchChatNotification(); // Starts the poll for what waits in the chat.
    void enterNewGuild(); // After founding, joining or switching: polls, and shows the guild tab anew.
    std::optional<std::string> warningActivity() const; // What a change of guild would cost the player.

    // --- Other pages --------------------------------------------------------------------------------------------------
    virtual void _openUserGuildConfigPageByNet() = 0; // The information page of the player's guild.
    virtual void _openGuildConfigProcess(const std::string& guildId) = 0; // That of any guild.

    GuildData& model;
    GuildFunc& commands;
    GuildUIParams uiParams;
    Overlays overlays;
    std::string callerTag; // The team event whose page has asked for the guild tab: "TeamBattle" or "TeamTreasure".

private:
    void showRefusal(int errorCode, Refusal refusal);
};

}
