// What follows a tap on "Join": the checks, the application, or for a member of another guild the question whether to switch.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class JoinRoad {
public:
    explicit JoinRoad(PageHost& host) : host(host) { }

    void start(const GuildConfig& guild);
    void dismiss() const { switchPopup.dismiss(); }

    PageHost::Action onJoined; // The model has the player's guild as the server now reports it.
    std::function<void(const std::string& guildId)> onApplied; // The application waits for approval.
    PageHost::Action onTurnedAway;
    PageHost::Action onStayed; // A switch has failed.

private:
    void apply(const std::string& guildId);
    void learnOutcome(const std::string& guildId);
    void showApplied(const std::string& guildId);
    void _changeGuildPopupForSetting(const GuildConfig& guild);
    void _changeGuildPopupInActivity(const GuildConfig& guild, const std::string& activity);
    void askToSwitch(const GuildConfig& guild, const std::string& file);
    void confirmSwitch(const std::string& guildId);
    void switchTo(const GuildConfig& guild);

    PageHost& host;
    Page switchPopup;
};

}
