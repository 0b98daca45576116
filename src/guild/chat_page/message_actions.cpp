/*
 * Carries out the button presses of the chat's cells on the message list and the server. Each
 * press finds its message by id, turns away a repeat, marks the message as done and then sends the
 * command, so the list is ahead of the server until the answer comes. A refusal takes the mark
 * back, save for a join request that is gone. One flag per kind of action stays up from the press
 * to the answer, and both callbacks lower it.
 */
#include "src/guild/chat_page/message_actions.h"

#include <algorithm>

namespace guild {

namespace {

constexpr int coinsForALife = 5;

}

void showRequestProgress(const ScriptScene& cell, const GuildMessage& request)
{
    cell.set("P-是否可以帮助", request.isHelpful());
    cell.set("P-当前进度", request.givenCount);
    cell.set("P-总进度", request.requiredCount);
}

// The cell and the coins change at once, and change back if the server refuses.
void MessageActions::giveLife(const std::string& requestId, const ScriptScene& cell)
{
    GuildMessage* request = find(&GuildMessage::askRequestId, requestId);
    // The exchange comes last, so isGiving goes up only when the press is carried out; one turned
    // away by the earlier tests leaves the flag as it was.
    if (!request || request->isHelpedBySelf || std::exchange(isGiving, true))
        return;
    request->isHelpedBySelf = true;
    ++request->givenCount;
    showRequestProgress(cell, *request);
    for (const char* function : { "更新帮助按钮", "更新进度", "获取帮助按钮位置" })
        cell.run(function);
    changeNoticeCount(-1);
    // The loop above comes first because its last function has the button's position stored in
    // pressedButton, where the coins start. The result is kept since only a payment made now is
    // taken back on refusal.
    const bool isPaidNow = host.commands.payForLife(requestId, [this] { header.collectCoins(coinsForALife, pressedButton); });

    const auto given = [this] {
        isGiving = false;
        host.game().OnGuildChangeDataWithPlacement(
            E_Reward_Resource_Type::Coin, E_Change_Resource_Reasion::GiveLife, coinsForALife);
    };
    const auto refused = [this, requestId, isPaidNow](int code) {
        isGiving = false;
        if (isPaidNow)
            host.commands.takeBackPay(requestId, [this] { host.game().addCoins(-coinsForALife, GuildPlacementType::Gained); });
        undoLife(requestId, meansRequestIsGone(code));
        host.reportFailure(code, PageHost::Refusal::ErrorText);
    };
    host.commands.giveEnergy(requestId, { &host, given, refused });
}

void MessageActions::answerJoinRequest(const std::string& applicationId, bool accept)
{
    GuildMessage* request = find(&GuildMessage::applicationId, applicationId);
    if (!request || request->isApplyHandled || std::exchange(isAnswering, true))
        return;
    request->isApplyHandled = true;

    // A refusal that means the request is gone is passed in as answered, so the message stays
    // handled. After other refusals it can be answered again.
    const auto settle = [this, applicationId, accept](bool isAnswered) {
        isAnswering = false;
        if (GuildMessage* message = find(&GuildMessage::applicationId, applicationId)) {
            message->isApplyHandled = isAnswered;
            message->isApplyClosed |= isAnswered && accept;
        }
        reloadList();
    };
    const auto refused = [this, settle](int code) {
        settle(meansRequestIsGone(code));
        host.reportFailure(code, PageHost::Refusal::ErrorText);
    };
    host.commands.respondToJoinRequest(applicationId, accept, { &host, [settle] { settle(true); }, refused });
}

void MessageActions::claimGift(const std::string& purchaseId, const ScriptScene& cell)
{
    GuildMessage* gift = find(&GuildMessage::giftPurchaseId, purchaseId);
    if (!gift || gift->isGiftClaimed || static_cast<int64_t>(DorlFunc::getCurrentTime()) >= gift->giftEnd()) {
        host.overlays.notify("You can't claim this gift.");
        reloadList();
        return;
    }
    if (std::exchange(isClaiming, true))
        return;
    gift->isGiftClaimed = true;

    // The minutes are copied now because the gift pointer may no longer hold when the answer
    // arrives.
    const auto claimed = [this, cell, minutes = gift->giftAmount] {
        isClaiming = false;
        cell.run("播放已领取动画");
        cell.run("获取领取按钮位置");
        changeNoticeCount(-1);
        header.collectUnlimitedLives(minutes, pressedButton);
    };
    const auto refused = [this, purchaseId](int code) {
        isClaiming = false;
        if (GuildMessage* message = find(&GuildMessage::giftPurchaseId, purchaseId))
            message->isGiftClaimed = false;
        reloadList();
        host.reportFailure(code, PageHost::Refusal::ErrorText);
    };
    const Overlays::Callbacks answer = host.overlays.await({ claimed, refused });
    host.commands.claimTeamGiftGuildGift(purchaseId, { &host, answer.onSuccess, answer.onFail });
}

void MessageActions::giftHasExpired()
{
    // This is reached from inside a cell's countdown, so reloadList must put the reload off and
    // not rebuild the cell whose callback is still running.
    reloadList();
    changeNoticeCount(-1);
}

GuildMessage* MessageActions::find(std::string GuildMessage::*field, const std::string& id) const
{
    const auto found = std::ranges::find(host.model.guildMessages, id, field);
    // Without the test for an empty id, the search would match the first message that leaves this
    // field empty. The pointer holds only until the list changes.
    return id.empty() || found == host.model.guildMessages.end() ? nullptr : &*found;
}

void MessageActions::undoLife(const std::string& requestId, bool isGone)
{
    if (!isGone)
        changeNoticeCount(+1);
    GuildMessage* request = find(&GuildMessage::askRequestId, requestId);
    // The count goes down only if the mark is still set: 3 goes back to 2, but a message loaded
    // anew without the mark keeps its number.
    if (request && std::exchange(request->isHelpedBySelf, false)) {
        --request->givenCount;
        request->isHelpable &= !isGone;
    }
    reloadList();
}

void MessageActions::changeNoticeCount(int change)
{
    host.model.helpNoticeCount = std::max(host.model.helpNoticeCount + change, 0);
    host.clearMainIcon();
}

}
