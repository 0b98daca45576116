/*
 * Shows and hides the box in which the player writes to the guild, and sends the text. The page
 * hands over the panel, the field and the button, and reports the presses that open or leave the
 * box. The return key and the send button end in the same routine, which checks the text, sends it
 * at most once and empties the field.
 */
#include "src/guild/chat_page/chat_input.h"

#include "platform/engine/widget/control.h"
#include "src/guild/core/dorl_func.h"

namespace guild {

ScriptTable ChatInput::rows()
{
    const auto takePanel = [this](const ScriptCall& call) {
        chatTextBoxNode = call.node;
        show(false);
    };
    return {
        { reportNodes, "聊天文本框", takePanel },
        { reportNodes, "输入消息", [this](const ScriptCall& call) { bindField(call.node); } },
        { reportNodes, "点击发送按钮", [this](const ScriptCall& call) { bindSendButton(call.node); } },
        { "点击发送聊天信息按钮", [this] { open(); } },
        { "点击聊天输入退出按钮", [this] { exitPressed(); } },
    };
}

void ChatInput::close()
{
    chatInputDelegate.setText({});
    if (chatEditBox)
        chatEditBox->closeKeyboard();
    show(false);
}

void ChatInput::bindField(vestra::Node* field)
{
    chatEditBox = dynamic_cast<vestra::EditBox*>(field);
    chatInputDelegate.bind(field, { .minLength = 1, .maxLength = NormalGuildMsg::longestText });
    chatInputDelegate.setText({});

    // The filter also reports a pasted line break as a return, but the box is then still being edited.
    chatInputDelegate.onReturn = [this] {
        if (chatEditBox && !chatEditBox->isEditing())
            _sendMessageLogic();
    };
}

void ChatInput::bindSendButton(vestra::Node* button)
{
    using vestra::Control;
    // A finger that slides off the button before lifting sends as well.
    if (auto* control = dynamic_cast<Control*>(button))
        control->addTarget(
            &host, [this](vestra::Ref*, int) { _sendMessageLogic(); }, Control::TouchUpInside | Control::TouchUpOutside);
}

void ChatInput::open()
{
    // _sendMessageLogic sends only while this flag is false, and sets it when it does.
    chatInputDelegate.isSent = false;
    isChatExitPressed = false;
    show(true);
    if (chatEditBox)
        chatEditBox->openKeyboard();
}

// While there is an unsent text, the first press only puts the keyboard away.
void ChatInput::exitPressed()
{
    // With a text, the first press turns the flag to true and the panel stays; the second turns it
    // back and hides the panel. With an empty field the first press hides it.
    isChatExitPressed = !isChatExitPressed && !chatInputDelegate.inputText.empty();
    show(isChatExitPressed);
}

void ChatInput::show(bool isShown) const
{
    if (chatTextBoxNode)
        chatTextBoxNode->setVisible(isShown);
}

void ChatInput::_sendMessageLogic()
{
    const TextVerdict verdict = chatInputDelegate.verdict();
    if (verdict == TextVerdict::sensitive)
        host.notify("key82");
    // A refused text stays in the field and the panel is left as it is, so the player can correct
    // it.
    if (verdict != TextVerdict::fine)
        return;
    // The return key and the button may both report one text; the exchange lets only the first
    // through.
    if (!std::exchange(chatInputDelegate.isSent, true))
        _sendNormalMessage(chatInputDelegate.getQuaInputText());
    chatInputDelegate.setText({});
    show(false);
}

// The message shows when it comes back through the chat stream.
void ChatInput::_sendNormalMessage(const std::string& text) { host.commands.sendChatMessage(text, host.asking()); }

}
