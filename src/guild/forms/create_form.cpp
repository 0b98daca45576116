/*
 * Runs the form for founding a guild, from binding its fields to taking the coins. create() checks
 * the input, writes it into the model's own guild and sends the command; the guild is then read
 * back from the server, and only after that does payAndEnter() charge the player. A failure on the
 * way therefore costs nothing.
 */
#include "src/guild/forms/create_form.h"

#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

// The texts must follow the order of EntryTerms::Names, since a swap would compile and bind the
// wrong arrow. The terms keep a reference to the scene, so they also see the one assigned later in
// _openCreateGuildPopup().
CreateForm::CreateForm(PageHost& host)
    : host(host)
    , terms(host, scene,
          { "点击上一个公会类型", "点击下一个公会类型", "点击上一个加入条件", "点击下一个加入条件", "临时刷新公会类型",
              "临时刷新加入条件" })
{
}

void CreateForm::_openCreateGuildPopup(vestra::Node* root)
{
    // Both bind functions run during scene.run(reportNodes), when the scene has been assigned and
    // can serve for the hints.
    const auto bindName = [this](const ScriptCall& call) {
        name.bind(call.node,
            { .checkLetters = true,
                .onOtherKey = [this] { host.notify("key5"); },
                .hintScene = scene,
                .hideHint = "隐藏姓名输入框提示",
                .showHint = "显示姓名输入框提示" });
        name.setText({});
    };
    const auto bindDescription = [this](const ScriptCall& call) {
        description.bind(call.node,
            { .minLength = 0,
                .maxLength = longestGuildDescription,
                .hintScene = scene,
                .hideHint = "隐藏描述输入框提示",
                .showHint = "显示描述输入框提示" });
        description.setText({});
    };
    const auto pickLogo = [this] {
        logoPicker._openGuildLogoChoicePopup(host.popupParent(), [this](int chosen) { _refreshSelectedLogoIndex(chosen); });
    };
    scene = ScriptScene::of(root,
        terms.withArrows({
            { reportNodes, "公会系统_公会图标", &icon },
            { reportNodes, "公会名称输入框", bindName },
            { reportNodes, "公会描述输入框", bindDescription },
            { "打开公会系统公会操作修改公会图标", pickLogo },
            { "点击创建公会", [this] { create(); } },
        }));
    scene.run(reportNodes);
    scene.set("P-创建公会金币数", host.model.createGuildPrice);
    // Has to follow the report run, which supplies the icon node that is painted here.
    reset();
    scene.run("展示页面");
}

void CreateForm::reset()
{
    _refreshSelectedLogoIndex(0);
    terms.show({});
}

void CreateForm::_refreshSelectedLogoIndex(int chosen)
{
    logoId = chosen;
    paintGuildIcon(icon.get(), logoId);
}

const char* CreateForm::objection() const
{
    // Only the first objection is shown: the name's, then the description's, then the price. The
    // description may be empty, so its one check is for sensitive words.
    switch (name.verdict()) {
    case TextVerdict::tooShort: return "key4";
    case TextVerdict::sensitive: return "key80";
    case TextVerdict::otherCharacters: return "key5";
    case TextVerdict::fine: break;
    }
    if (SocialEditBoxDelegate::checkSensitiveWords(description.inputText))
        return "key81";
    // A change of 0 just reads the balance. With a price of 100, a player with 99 coins is refused
    // and one with 100 passes.
    return PersonalSystem::getInstance()->coinsCounts(0) < host.model.createGuildPrice ? "key84" : nullptr;
}

void CreateForm::create()
{
    if (!host.requireNameAndLevel())
        return;
    if (const char* key = objection())
        return host.notify(key);

    GuildConfig& guild = host.model.userGuildConfig;
    guild.guildName = name.getQuaInputText();
    guild.guildDesc = description.getQuaInputText();
    guild.logoId = logoId;
    terms.applyTo(guild);
    guild.stageToSelect();
    const auto readOwnGuild = [this] {
        host.commands.checkCurrentGuildAndInit(host.awaiting([this] { payAndEnter(); }, PageHost::Refusal::ErrorText));
    };
    host.commands.createGuild(host.awaiting(readOwnGuild, PageHost::Refusal::ErrorText));
}

void CreateForm::payAndEnter()
{
    // An answer without a guild id means there is no guild to pay for, so neither the coins nor
    // the page are touched.
    if (host.model.userGuildConfig.guildId.empty())
        return;
    const int price = host.model.createGuildPrice;
    PersonalSystem::getInstance()->coinsCounts(-price);
    // The game is told the same negative amount that was taken from the balance, so the two must
    // stay equal.
    host.game().OnGuildChangeDataWithPlacement(E_Reward_Resource_Type::Coin, E_Change_Resource_Reasion::CreateGuild, -price);
    host.enterNewGuild();
    onCreated();
}

}
