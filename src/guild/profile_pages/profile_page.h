// A player's card: face, name, level, guild and statistics. On the player's own, a tap on the face leads to the editor.
#pragma once

#include "src/guild/profile_pages/profile_host.h"

namespace guild {

class ProfilePage {
public:
    explicit ProfilePage(ProfileHost& host) : host(host) { }

    void openOwn(std::function<void()> onEdit);
    void openOther(PersonalConfig player);
    void refreshOwn();
    void dismiss() const { page.dismiss(); }
    bool isOpen() const { return static_cast<bool>(page); }

private:
    void open(PersonalConfig& player, ScriptTable table);
    void setVariables(PersonalConfig& player);
    void onClosed();

    ProfileHost& host;
    Page page;
    ScriptScene face;
    vestra::Weak<vestra::Node> guildIcon;
};

}
