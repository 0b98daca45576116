/*
 * Builds the chat page once, fills it at each opening and keeps the player joined to the guild's
 * chat. open() registers the message listener before it joins, behind a loading overlay that the
 * first answer takes away, be it success or failure. Later answers only reload the list or
 * schedule another try. isWaitingChatJoin tells the first answer from later ones, and isCutOff
 * keeps repeated failures from repeating the notice.
 */
#include "src/guild/chat_page/chat_page.h"

#include "src/debug/lib_debug.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

namespace {

constexpr float rejoinSeconds = 10;

}

void ChatPage::open()
{
    header.reset();
    if (!page)
        build();
    requestButton._refreshRequestEnergyButton();
    paintGuildIcon(chatLogoNode.get(), host.model.userGuildConfig.logoId);
    page.set("P-当前公会名称", host.model.userGuildConfig.guildName);
    page.setVisible(true);
    page.run("展示页面");
    _editScrollMessageAreaProcess();
}

void ChatPage::dismiss()
{
    input.close();
    page.dismiss();
}

void ChatPage::_addChatDebugButtons(bool& isInGameRefill)
{
    if (!host.uiParams.isDebug || !page)
        return;
    const auto copyMessages
        = [this] { [[maybe_unused]] const std::vector<GuildMessage> placeForABreakpoint = host.model.guildMessages; };
    const auto refillTitle
        = [&isInGameRefill](vestra::ControlButton*) { return isInGameRefill ? "切换收集体力:游戏内" : "切换收集体力:游戏外"; };
    zaroz::LibDebug& debug = *zaroz::LibDebug::getInstance();
    debug.addClickButton("公会个人", page.node(), { 0, 95 }, { 0, 0.5F }, copyMessages, "下断点");
    debug.addClickButton(
        "公会个人", page.node(), { 0, 90 }, { 0, 0.5F }, [&isInGameRefill] { isInGameRefill = !isInGameRefill; }, refillTitle);
}

void ChatPage::build()
{
    ScriptTable table {
        { reportNodes, "公会系统_公会图标", &chatLogoNode },
        { reportNodes, "体力按钮", [this](const ScriptCall& call) { requestButton._editGuildRequestEnergyButton(call.node); } },
        { "点击公会信息按钮", [this] { host._openUserGuildConfigPageByNet(); } },
        { "离开聊天页面", [this] { host.commands.leaveGuildChat(); } },
    };
    // One table serves the whole page, so each part has to add its rows here, before the table is
    // moved into open().
    for (const ScriptTable& part : { header.nodes(), list.nodes(), input.rows() })
        table.insert(table.end(), part.begin(), part.end());
    page.open(host.pageParent(), "公会系统_聊天界面_合集页.quendo", std::move(table));
    // The rows for reportNodes receive their nodes through this run. It belongs in build() because
    // open() uses the logo and the request button right afterwards.
    page.run(reportNodes);
}

void ChatPage::_editScrollMessageAreaProcess()
{
    requestButton.checkStatus(PageHost::Refusal::GeneralText);
    host.overlays.showLoading();
    host.commands.readChatMessage(
        &host, [this](uint64_t index) { list.messageArrived(static_cast<int64_t>(index)); },
        [this](int code) { host.reportFailure(code, PageHost::Refusal::ErrorText); });
    isWaitingChatJoin = true;
    isCutOff = false;
    join();
}

// Its callbacks also hear of the stream's later reconnections.
void ChatPage::join()
{
    host.commands.joinGuildChat({ &host, [this] { joined(); }, [this](int code) { joinFailed(code); } });
}

void ChatPage::joined()
{
    isCutOff = false;
    // exchange clears the flag as it reads it, so the overlay shown once is also hidden once,
    // although this callback fires again after reconnections.
    if (!std::exchange(isWaitingChatJoin, false))
        return list.reloadSoon();
    host.overlays.hideLoading();
    list.showNewest();
}

// The connection has given up. For as long as the player stays in the chat, it is tried again without a further notice.
void ChatPage::joinFailed(int errorCode)
{
    if (std::exchange(isWaitingChatJoin, false))
        host.overlays.hideLoading();
    if (!page || !host.model.isInChat)
        return;
    // The flags are read when the timer fires, ten seconds on. If the chat has been joined by
    // then, isCutOff is false and no second join is made.
    const auto rejoin = [this](float) {
        if (isCutOff && host.model.isInChat)
            join();
    };
    page.node()->scheduleOnce(rejoin, rejoinSeconds, "rejoin");
    if (!std::exchange(isCutOff, true))
        host.reportFailure(errorCode, PageHost::Refusal::ErrorText);
}

}
