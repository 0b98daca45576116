// The confirmations before the player leaves the guild, or removes, promotes or demotes a member.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class MemberQuestions {
public:
    explicit MemberQuestions(PageHost& host) : host(host) { }

    // A question stays open if the server refuses.
    void leaveConfirm(); // Opens one of the next two.
    void _openLeaveGuildConfirmPopup();
    void _openLeaveGuildConfirmPopupInActivity(const std::string& activity);
    void _openKickMemberConfirmPopup(const std::string& userId, const std::string& name); // Leads to the next.
    void _openKickMemberDoubleConfirmPopup(const std::string& userId, const std::string& name);
    void _openMakeCoLeaderfirmPopup(const std::string& userId, const std::string& name);
    void _openDemoteCoLeaderfirmPopup(const std::string& userId, const std::string& name);
    void dismiss() const { question.dismiss(); }

    bool isLeaving() const { return isLeaveCallOut; }

    PageHost::Action onLeft, onStayed, onMembersChanged;

private:
    struct Wording {
        const char* titleKey; // Null if the scene has a title of its own.
        const char* textKey;
        const char* file = "公会系统_公会操作_二次确认.quendo";
        const char* showFunction = "手动设置内容";
    };

    void ask(const Wording& wording, const std::string& name, PageHost::Action onConfirmed, ScriptTable table = {});
    void askToLeave(const Wording& wording);
    void leave();
    PageHost::Action closeAndRefresh();

    PageHost& host;
    Page question;
    bool isLeaveCallOut = false;
};

}
