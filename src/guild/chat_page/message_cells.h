// The cells of the chat: how large each message is, and the scene that shows it.
#pragma once

#include "src/guild/chat_page/message_actions.h"

namespace guild {

class MessageCells {
public:
    MessageCells(PageHost& host, MessageActions& actions) : host(host), actions(actions) { }

    vestra::Size _createOneMessageSize(GuildMessage& message); // Zero for a message that is not shown.
    vestra::Node* _createOneMessageUI(GuildMessage& message, vestra::Node* cell); // Returns the scene's root, or null.
    static void showAge(const GuildMessage& text, vestra::Node* layer);
    static void _refreshIndexCell(const GuildMessage& request, vestra::Node* cell);
    vestra::Size _getLabelSize(const std::string& text);

    bool isChatOn = true; // Without the chat, texts and notices are not shown.

private:
    float labelHeightOf(GuildMessage& message);

    void fillText(GuildMessage& message, vestra::Node* layer);
    void fillLifeRequest(const GuildMessage& message, vestra::Node* layer);
    static void fillNotice(const GuildMessage& message, vestra::Node* layer);
    void fillJoinRequest(const GuildMessage& message, vestra::Node* layer);
    void fillGift(const GuildMessage& message, vestra::Node* layer);
    void countGiftDown(vestra::Node* node, int64_t end);
    kivutils::ScriptRow buttonPosition(const char* notification);

    PageHost& host;
    MessageActions& actions;
    vestra::RefPtr<vestra::Node> textRangeParent; // The measuring scene never enters the screen.
    ScriptScene textRange;
    vestra::Weak<vestra::Node> textContentNode;
};

}
