// The members of a guild, and the menu that a tap on one of them opens.
#pragma once

#include "src/guild/info/member_questions.h"
#include "src/guild/screen/row_list.h"

namespace guild {

class MemberList {
public:
    static constexpr int mostCoLeaders = 3;

    MemberList(PageHost& host, MemberQuestions& questions, const GuildConfig& guild)
        : host(host)
        , questions(questions)
        , guild(guild)
    {
    }

    void _editScrollMembersSimpleInfo(); // Also after the guild has changed.

    RowList rows;

private:
    void _editMemberSimpleInfo(vestra::Node* cell, size_t index);
    void openMenu(const ScriptScene& row, const PlayerData& member, size_t index);
    void placeMenu(const ScriptScene& row);
    void promote(const std::string& userId, const std::string& name);

    PageHost& host;
    MemberQuestions& questions;
    const GuildConfig& guild;
    vestra::Weak<vestra::Node> anchorAbove, anchorBelow, shield;
    Page menu;
};

}
