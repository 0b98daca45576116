// The scrolling list of the chat's messages. A new message grows in at its foot; pulling it down at its top brings older ones.
#pragma once

#include "src/guild/chat_page/message_cells.h"

namespace vestra {
class TableViewCell;
}

namespace zaroz {
class CompoTable;
}

namespace guild {

class ChatList {
public:
    ChatList(PageHost& host, MessageCells& cells) : host(host), cells(cells) { }

    ScriptTable nodes(); // The rows by which the page hands over the markers, and then the area.

    void _runCellMsgReload(); // What is in view stays in view.
    void reloadSoon(); // Before the next frame, however often it is asked for. A cell may call this.
    void showNewest();
    void messageArrived(int64_t msgIndex);

private:
    void setUp(vestra::Node* area);
    void fill(vestra::TableViewCell* cell, int64_t row);
    void setBubblesAside();
    void pulledDown(float distance);
    void takeSender(const PlayerData& sender);
    bool applyUpdate(const GuildMessage& message);
    void settle();
    void growNewest();

    zaroz::CompoTable* table() const; // Null while there is no page.
    std::vector<GuildMessage>& messages() const { return host.model.guildMessages; }

    PageHost& host;
    MessageCells& cells;
    vestra::Weak<vestra::Node> chatTableNode, chatListTopNode, chatEdgeNode;
    std::map<int64_t, vestra::Weak<vestra::Node>> bubbles; // The scenes of texts, by message index; the next reload reuses them.
    vestra::RefVector<vestra::Node> spareBubbles;
    bool isPullingHistory = false;
    bool hasNewMessage = false; // The newest message has come since the last frame.
};

}
