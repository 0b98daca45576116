/*
 * Lets the player edit the guild's description and terms of entry, starting from the values in the
 * model. Nothing typed or chosen reaches the model until save(), which puts it there for the
 * command and sets it for good when the server agrees.
 */
#include "src/guild/forms/settings_popup.h"

#include "src/guild/forms/create_form.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

// The popup is declared before the terms in the class because they are built with a reference to
// it.
SettingsPopup::SettingsPopup(PageHost& host)
    : host(host)
    , terms(host, popup,
          { "点击上一个类型按钮", "点击下一个类型按钮", "点击上一个等级条件按钮", "点击下一个等级条件按钮", "更新公会类型",
              "更新加入条件" })
{
}

void SettingsPopup::open()
{
    GuildConfig& guild = host.model.userGuildConfig;
    const auto bindDescription = [this, &guild](const ScriptCall& call) {
        description.bind(call.node,
            { .minLength = 0,
                .maxLength = longestGuildDescription,
                .hintScene = popup,
                .hideHint = "隐藏默认描述",
                .showHint = "显示默认描述" });
        description.setText(guild.selectDesc);
    };
    const auto showLogo = [&guild](const ScriptCall& call) { paintGuildIcon(call.node, guild.logoId, "在个人信息合集页上展示"); };
    popup.open(host.popupParent(), "公会系统_公会操作_公会信息修改.quendo",
        terms.withArrows({
            { reportNodes, "公会描述文本", bindDescription },
            { reportNodes, "公会系统_公会图标", showLogo },
            { "点击保存按钮", [this] { save(); } },
        }));
    popup.run(reportNodes);
    terms.show(guild);
    popup.set("P-是否已经有描述", !guild.guildDesc.empty());
    popup.set("P-公会名称", guild.guildName);
    popup.run("更新页面");
}

// The command sends what the model holds. The model keeps the new settings only once the server has taken them.
void SettingsPopup::save()
{
    if (SocialEditBoxDelegate::checkSensitiveWords(description.inputText))
        return host.notify("key81");
    GuildConfig& guild = host.model.userGuildConfig;
    // Holds copies of the text and the terms, so what is kept after the answer is what was sent,
    // even if the player goes on editing meanwhile.
    const auto edit = [&guild, text = description.getQuaInputText(), chosen = terms] {
        guild.guildDesc = text;
        chosen.applyTo(guild);
    };
    const auto keep = [this, &guild, edit] {
        // The model was put back right after sending, so the edit has to be made a second time.
        edit();
        guild.stageToSelect();
        onSaved();
        dismiss();
    };
    // These three steps belong in this order. The command has to read the model before it returns,
    // because selectToStage() follows at once without waiting for the answer.
    edit();
    host.commands.updateGuildSettings(host.awaiting(keep, PageHost::Refusal::ErrorText));
    guild.selectToStage();
}

}
