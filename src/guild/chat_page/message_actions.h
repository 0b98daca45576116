// What the buttons in the chat's cells do: give a life, answer a join request, claim a team gift.
//
// The chat may change while the server answers, so a message is always looked up anew by the id of what it is about.
#pragma once

#include "src/guild/chat_page/chat_header.h"

namespace guild {

class MessageActions {
public:
    MessageActions(PageHost& host, ChatHeader& header, std::function<void()> reloadList)
        : host(host)
        , header(header)
        , reloadList(std::move(reloadList))
    {
    }

    void giveLife(const std::string& requestId, const ScriptScene& cell);
    void answerJoinRequest(const std::string& applicationId, bool accept);
    void claimGift(const std::string& purchaseId, const ScriptScene& cell);
    void giftHasExpired();

    vestra::Vec2 pressedButton; // On the screen, as the cell last reported it. Rewards fly from here.

private:
    GuildMessage* find(std::string GuildMessage::*field, const std::string& id) const;
    void undoLife(const std::string& requestId, bool isGone);
    void changeNoticeCount(int change);

    PageHost& host;
    ChatHeader& header;
    const std::function<void()> reloadList;

    // The network centre drops a call while another of its kind is out, so the buttons wait for that one's answer.
    bool isGiving = false, isAnswering = false, isClaiming = false;
};

void showRequestProgress(const ScriptScene& cell, const GuildMessage& request); // Sets the variables only.

}
