/*
 * Runs the button that asks the guild for lives, from the shared model's canRequestEnergy and
 * energyRequestTime. The node must be handed over before the first refresh, which starts a
 * countdown on it. Each tick updates the model and redraws the button, and a server answer starts
 * the countdown afresh.
 */
#include "src/guild/chat_page/request_button.h"

#include "src/guild/core/dorl_func.h"
#include "src/guild/screen/count_down.h"

namespace guild {

namespace {

constexpr int mostUncollectedLives = 10; // With more the player may not ask.

}

void RequestButton::_editGuildRequestEnergyButton(vestra::Node* node)
{
    button = ScriptScene::of(node, { { "点击请求体力按钮", [this] { pressed(); } } });
}

void RequestButton::_refreshRequestEnergyButton()
{
    countDown(button.node(), [this] { return tick(); });
}

void RequestButton::checkStatus(PageHost::Refusal refusal)
{
    const auto show = [this] {
        _refreshRequestEnergyButton();
        host.clearMainIcon();
    };
    host.commands.checkRequestEnergyStatus(host.asking(show, refusal));
}

// Returns true while the player has to wait.
bool RequestButton::tick()
{
    GuildData& model = host.model;
    const auto secondsLeft = static_cast<int64_t>(model.energyRequestTime - DorlFunc::getCurrentTime());
    // Either the server's permission or the end of the wait is enough, and a time already past
    // counts as zero left. Both also set the notice for the main icon.
    if (model.canRequestEnergy || secondsLeft <= 0) {
        model.canRequestEnergy = true;
        model.requestNoticeCount = 1;
        host.clearMainIcon();
    } else {
        showTimeLeft(button, secondsLeft);
    }
    button.set("P-按钮颜色", model.canRequestEnergy ? "绿色" : "灰色");
    button.run("展示页面");
    return !model.canRequestEnergy;
}

void RequestButton::pressed()
{
    // Exactly 10 uncollected lives still allow a request; 11 do not, even when the wait is over.
    if (host.commands.reportHelpCounts() > mostUncollectedLives)
        host.notify("key67");
    else if (host.model.canRequestEnergy)
        _sendEnergyRequest();
    else
        host.notify("key68");
}

void RequestButton::_sendEnergyRequest()
{
    host.commands.requestEnergy(host.asking([this] {
        _refreshRequestEnergyButton();
        checkStatus(PageHost::Refusal::ErrorText);
    }));
}

}
