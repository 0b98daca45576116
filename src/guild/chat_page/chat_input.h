// The field in which the player writes to the guild, and its send button.
#pragma once

#include "src/guild/input/social_edit_box_delegate.h"
#include "src/guild/pages/page_host.h"

namespace guild {

class ChatInput {
public:
    explicit ChatInput(PageHost& host) : host(host) { }

    ScriptTable rows(); // What the page tells about the input.
    void close(); // What was being written is dropped.

private:
    void bindField(vestra::Node* field);
    void bindSendButton(vestra::Node* button);
    void open();
    void exitPressed();
    void show(bool isShown) const;
    void _sendMessageLogic();
    void _sendNormalMessage(const std::string& text);

    PageHost& host;
    SocialEditBoxDelegate chatInputDelegate;
    vestra::Weak<vestra::Node> chatTextBoxNode;
    vestra::Weak<vestra::EditBox> chatEditBox;
    bool isChatExitPressed = false;
};

}
