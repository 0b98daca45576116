// The page about one guild, the player's own or another: an overview above the list of members.
#pragma once

#include "src/guild/info/member_list.h"

namespace guild {

class InfoPage {
public:
    InfoPage(PageHost& host, MemberQuestions& questions) : host(host), questions(questions) { }

    void open(const GuildConfig& shown);
    void update(const GuildConfig& shown);
    void dismiss() const { page.dismiss(); }

    PageHost::Action onManage = [] {};
    std::function<void(const GuildConfig&)> onJoin = [](const GuildConfig&) {};

private:
    void _editGuildConfig(vestra::Node* root);
    void _refreshGuildConfig() const;

    PageHost& host;
    MemberQuestions& questions;
    GuildConfig guild;
    MemberList members { host, questions, guild };
    ScriptScene overview;
    Page page;
};

}
