// The guild tab of a member: the head, the messages, the button that asks for lives, and the field to write in.
#pragma once

#include "src/guild/chat_page/chat_input.h"
#include "src/guild/chat_page/chat_list.h"
#include "src/guild/chat_page/request_button.h"

namespace guild {

class ChatPage {
public:
    explicit ChatPage(PageHost& host) : host(host) { }

    void open(); // Builds the page or shows it again, and joins the chat.
    void hide() const { page.setVisible(false); }
    void dismiss(); // Also drops a line that was being written for this guild.
    void close() { page.close(); }
    bool isAlive() const { return page && page.node()->getParent(); }

    void reloadCells() { list._runCellMsgReload(); }
    void showCollectCoinAni() const { header._showCollectCoinAni(); }
    void showCollectLifeAni() const { header._showCollectLifeAni(); }
    void _addChatDebugButtons(bool& isInGameRefill);

private:
    void build();
    void _editScrollMessageAreaProcess();
    void joined();
    void joinFailed(int errorCode);
    void join();

    PageHost& host;
    Page page;
    ChatHeader header { host, page };
    MessageActions actions { host, header, [this] { list.reloadSoon(); } };
    MessageCells cells { host, actions };
    ChatList list { host, cells };
    ChatInput input { host };
    RequestButton requestButton { host };
    vestra::Weak<vestra::Node> chatLogoNode;
    bool isWaitingChatJoin = false;
    bool isCutOff = false; // The player has been told that the chat cannot be reached.
};

}
