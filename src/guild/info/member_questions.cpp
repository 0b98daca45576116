#include "src/guild/info/member_questions.h"

#include "src/guild/data/data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/screen/guild_text.h"

namespace guild {

void MemberQuestions::askToLeave()
{
    Wording wording { .titleKey = "key003", .textKey = "key112" };
    const std::optional<std::string> activity = host.warningActivity();
    if (activity) {
        wording.file = "公会系统_活动中_离开公会.quendo";
        wording.showFunction = "展示界面";
    }
    ask(wording, "Yourself", [this] { leave(); });
    if (activity)
        question.set("P-活动类型", *activity);
}

void MemberQuestions::askToRemove(const std::string& userId, const std::string& name)
{
    const auto remove
        = [this, userId] { host.commands.removeMember(userId, host.awaiting(closeAndRefresh(), PageHost::Refusal::ErrorText)); };
    ask({ .titleKey = "key96", .textKey = "key99" }, name, [this, name, remove] {
        ask({ nullptr, "key101", "公会系统_公会操作_踢出成员再次确认.quendo", "展示页面" }, name, remove);
    });
}

void MemberQuestions::askToPromote(const std::string& userId, const std::string& name)
{
    ask({ .titleKey = "key92", .textKey = "key93" }, name, [this, userId] {
        host.commands.assignRole(userId, GuildConfig::coLeaderCode, host.asking(closeAndRefresh(), PageHost::Refusal::ErrorText));
    });
}

void MemberQuestions::askToDemote(const std::string& userId, const std::string& name)
{
    ask({ .titleKey = "key94", .textKey = "key95" }, name,
        [this, userId] { host.commands.revokeRole(userId, host.asking(closeAndRefresh(), PageHost::Refusal::ErrorText)); });
}

void MemberQuestions::ask(const Wording& wording, const std::string& name, PageHost::Action onConfirmed)
{
    question.open(host.popupParent(), wording.file, { { "点击确认按钮", std::move(onConfirmed) } });
    question.set("P-用户名", name);
    question.set("P-内容", guildText(wording.textKey, name));
    if (wording.titleKey)
        question.set("P-标题", guildText(wording.titleKey));
    question.run(wording.showFunction);
}

void MemberQuestions::leave()
{
    const auto onSuccess = [this] {
        isLeaveCallOut = false;
        if (DataManager::getInstance()->guildMgr()->isJoinedGuild())
            host.notify("key120");
        onLeft();
    };
    const auto onFail = [this](int code) {
        isLeaveCallOut = false;
        onStayed();
        host.reportFailure(code, PageHost::Refusal::GeneralText);
    };
    isLeaveCallOut = true;
    const Overlays::Callbacks answer = host.overlays.await({ onSuccess, onFail });
    host.commands.quitCurrentGuild({ &host, answer.onSuccess, answer.onFail });
}

PageHost::Action MemberQuestions::closeAndRefresh()
{
    return [this] {
        dismiss();
        onMembersChanged();
    };
}

}
