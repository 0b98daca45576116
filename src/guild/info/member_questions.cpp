/*
 * Asks before a change to the guild's membership and sends the command once the player confirms.
 * Each question goes through ask, which fills the single question page, so a new question takes
 * the place of the one before. The commands on other members end in closeAndRefresh, while leaving
 * reports through onLeft or onStayed. The owner has to set these callbacks before a command is
 * answered, as they start out empty.
 */
#include "src/guild/info/member_questions.h"

#include "platform/engine/object/log.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/guild_data_manager.h"

namespace guild {

namespace {

void logLeaving(const char* step) { vestra::log("guild_test: %s", step); }

}

void MemberQuestions::leaveConfirm()
{
    if (const std::optional<std::string> activity = host.warningActivity())
        _openLeaveGuildConfirmPopupInActivity(*activity);
    else
        _openLeaveGuildConfirmPopup();
}

void MemberQuestions::_openLeaveGuildConfirmPopup() { askToLeave({ .titleKey = "key003", .textKey = "key112" }); }

void MemberQuestions::_openLeaveGuildConfirmPopupInActivity(const std::string& activity)
{
    askToLeave({ "key003", "key112", "公会系统_活动中_离开公会.quendo", "展示界面" });
    // The variable belongs to the page that askToLeave has just opened, so it cannot be set any
    // sooner.
    question.set("P-活动类型", activity);
}

void MemberQuestions::_openKickMemberConfirmPopup(const std::string& userId, const std::string& name)
{
    // Confirming sends nothing yet. The id and name are copied into the handler, since the
    // caller's references may be gone by the time of the tap.
    ask({ .titleKey = "key96", .textKey = "key99" }, name, [=, this] { _openKickMemberDoubleConfirmPopup(userId, name); });
}

void MemberQuestions::_openKickMemberDoubleConfirmPopup(const std::string& userId, const std::string& name)
{
    // The null title makes ask skip the title variable.
    ask({ nullptr, "key101", "公会系统_公会操作_踢出成员再次确认.quendo", "展示页面" }, name,
        [this, userId] { host.commands.removeMember(userId, host.awaiting(closeAndRefresh(), PageHost::Refusal::ErrorText)); });
}

void MemberQuestions::_openMakeCoLeaderfirmPopup(const std::string& userId, const std::string& name)
{
    ask({ .titleKey = "key92", .textKey = "key93" }, name, [this, userId] {
        host.commands.assignRole(userId, GuildConfig::coLeaderCode, host.asking(closeAndRefresh(), PageHost::Refusal::ErrorText));
    });
}

void MemberQuestions::_openDemoteCoLeaderfirmPopup(const std::string& userId, const std::string& name)
{
    ask({ .titleKey = "key94", .textKey = "key95" }, name,
        [this, userId] { host.commands.revokeRole(userId, host.asking(closeAndRefresh(), PageHost::Refusal::ErrorText)); });
}

void MemberQuestions::ask(const Wording& wording, const std::string& name, PageHost::Action onConfirmed, ScriptTable table)
{
    // Added to whatever handlers the caller brought, and before the table is moved into the page.
    table.emplace_back("点击确认按钮", std::move(onConfirmed));
    question.open(host.popupParent(), wording.file, std::move(table));
    question.set("P-用户名", name);
    question.set("P-内容", guildText(wording.textKey, name));
    if (wording.titleKey)
        question.set("P-标题", guildText(wording.titleKey));
    question.run(wording.showFunction);
}

void MemberQuestions::askToLeave(const Wording& wording)
{
    logLeaving("_openLeaveGuildConfirmPopup  false");
    // There is no other member to name, so this word fills the place of the name in the scene and
    // in the text.
    ask(wording, "Yourself", [this] { leave(); },
        {
            { "点击关闭按钮", [] { logLeaving("isLeaveGuild  关闭"); } },
            { "点击取消按钮", [] { logLeaving("isLeaveGuild  取消"); } },
        });
}

void MemberQuestions::leave()
{
    // The flag falls before onLeft runs, so an owner who asks isLeaving() there gets false. onLeft
    // runs even if the local data still reports a guild.
    const auto onSuccess = [this] {
        isLeaveCallOut = false;
        if (DataManager::getInstance()->guildMgr()->isJoinedGuild())
            host.notify("key120");
        onLeft();
    };
    // Clears the flag first as well, then lets the owner react before the failure is shown.
    const auto onFail = [this](int code) {
        isLeaveCallOut = false;
        onStayed();
        host.reportFailure(code, PageHost::Refusal::GeneralText);
    };
    logLeaving("isLeaveGuild  true");
    // Set before the request goes out, so that even an immediate answer finds it set and its reset
    // is the last word.
    isLeaveCallOut = true;
    const Overlays::Callbacks answer = host.overlays.await({ onSuccess, onFail });
    host.commands.quitCurrentGuild({ &host, answer.onSuccess, answer.onFail });
}

PageHost::Action MemberQuestions::closeAndRefresh()
{
    // Given to the host as the success action alone, which is why a refusal leaves the question
    // open.
    return [this] {
        dismiss();
        onMembersChanged();
    };
}

}
