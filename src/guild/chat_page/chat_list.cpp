#include "src/guild/chat_page/chat_list.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/zaroz/list/compo_table.h"

namespace guild {

namespace {

constexpr float pullForHistory = 100;
constexpr float growSeconds = 0.3F;
constexpr int64_t freshSeconds = 4; // A request or gift that is older has been counted by the poll already.

}

ScriptTable ChatList::nodes()
{
    return {
        { reportNodes, "滚动区域上", &chatListTopNode },
        { reportNodes, "聊天边缘区域下", &chatEdgeNode },
        { reportNodes, "滚动区域", [this](const ScriptCall& call) { setUp(call.node); } },
    };
}

void ChatList::_runCellMsgReload()
{
    if (!table())
        return;
    if (messages().empty()) { // The chat was left; the next visit may be to another guild, or under another name.
        bubbles.clear();
        spareBubbles.clear();
    }
    cells.isChatOn = GuildData::isChatOn();
    setBubblesAside();
    table()->reloadData({ .bottomInsetNode = chatEdgeNode.get() });
}

void ChatList::reloadSoon()
{
    if (chatTableNode && !chatTableNode->isScheduled("settle"))
        chatTableNode->scheduleOnce([this](float) { settle(); }, 0, "settle");
}

void ChatList::showNewest()
{
    _runCellMsgReload();
    if (!table() || messages().empty())
        return;
    table()->getTableView()->stopDeaccelerateScrolling();
    const int64_t row = table()->isVerticalEnough() ? std::ssize(messages()) - 1 : 0;
    table()->scrollToPosInView(row, { 50, 0 }, { 50, 50 }, -1);
}

// Older messages, such as those fetched for a hole in the history, leave the reader where they are.
void ChatList::messageArrived(int64_t msgIndex)
{
    const GuildMessage* message = host.model.findMessage(msgIndex);
    if (!table() || !message || applyUpdate(*message))
        return;
    reloadSoon();
    if (message != &messages().back())
        return;
    hasNewMessage = true;
    const bool asksForAction
        = message->msgKind == GuildMessage::OthersLifeRequest || message->msgKind == GuildMessage::OthersGift;
    if (asksForAction && static_cast<int64_t>(DorlFunc::getCurrentTime()) - message->sendTimestamp <= freshSeconds) {
        ++host.model.helpNoticeCount;
        host.clearMainIcon();
    }
}

// The list keeps the cells that it has built until its next reload, since it asks for them in every frame while one grows.
void ChatList::setUp(vestra::Node* area)
{
    using vestra::TableView;
    chatTableNode = area;
    bubbles.clear();
    zaroz::CompoTable::GetOrCreateFrom(area)->setUp({
        .zOrder = 4,
        .bounceable = true,
        .prebuildCells = true,
        .topEdgeNode = chatListTopNode.get(),
        .bottomEdgeNode = host.uiParams.listBottomNode.get(),
        .topInsetNode = chatListTopNode.get(),
        .bottomInsetNode = chatEdgeNode.get(),
        .onScrollToTop = [this](float distance, bool) { pulledDown(-distance); },
        .numberOfCells = [this](TableView*) { return std::ssize(messages()); },
        .cellSizeForIndex =
            [this](TableView*, int64_t row) {
                return row < std::ssize(messages()) ? cells._createOneMessageSize(messages()[row]) : vestra::Size();
            },
        .cellAtIndex =
            [this](TableView*, vestra::TableViewCell* cell, int64_t row) {
                fill(cell, row);
                return cell;
            },
    });
    CompoGuild::GetOrCreateFrom(area)->addOneListener(kEventForUgetPlayerInfo, [this](NetWorkEndData* result) {
        if (const auto& sender = static_cast<PlayerInfoEndData*>(result)->playerData; result->isSuccess && sender)
            takeSender(*sender);
    });
}

void ChatList::fill(vestra::TableViewCell* cell, int64_t row)
{
    if (row >= std::ssize(messages()))
        return;
    GuildMessage& message = messages()[row];
    cell->setVisible(!std::exchange(message.isResizeMark, false));
    if (!message.isText() || cells._createOneMessageSize(message).height == 0) {
        cells._createOneMessageUI(message, cell);
        return;
    }

    vestra::Weak<vestra::Node>& bubble = bubbles[message.msgIndex];
    if (bubble && !bubble->getParent()) {
        cell->addChild(bubble.get());
        std::erase(spareBubbles, vestra::RefPtr<vestra::Node>(bubble.get()));
        MessageCells::showAge(message, bubble.get());
    } else {
        bubble = cells._createOneMessageUI(message, cell);
    }
}

// Takes the text bubbles out of their cells before a reload, which reuses those in view. The others are released one per
// frame, since releasing a whole page at once would cause a visible stutter.
void ChatList::setBubblesAside()
{
    std::erase_if(bubbles, [](const auto& entry) { return !entry.second; });
    for (const auto& [index, bubble] : bubbles) {
        if (!bubble->getParent())
            continue;
        spareBubbles.push_back(bubble.get());
        bubble->removeFromParentAndCleanup(false);
    }
    const auto releaseOne = [this](float) {
        if (spareBubbles.empty())
            return chatTableNode->unschedule("release");
        spareBubbles.pop_back();
    };
    if (!chatTableNode->isScheduled("release"))
        chatTableNode->schedule(releaseOne, 0, "release");
}

void ChatList::pulledDown(float distance)
{
    if (!table())
        return;
    if (table()->isDragging()) {
        isPullingHistory = distance > pullForHistory;
    } else if (std::exchange(isPullingHistory, false)) {
        const auto readOlderPage = [this](float) {
            host.commands.getHistoryMessage();
            _runCellMsgReload();
        };
        chatTableNode->scheduleOnce(readOlderPage, 0, "history");
    }
}

// The first message of an unknown player arrives before the player's profile, so name and avatar are filled in afterwards.
void ChatList::takeSender(const PlayerData& sender)
{
    for (GuildMessage& message : messages()) {
        const bool differs = message.senderName != sender.nickname || message.avatarId != sender.avatar_id;
        if (message.isUserSelf(sender.user_id) && message.msgKind != GuildMessage::Notice && differs) {
            message.takeSender(sender);
            bubbles.erase(message.msgIndex);
            reloadSoon();
        }
    }
}

// Returns true if an update or a deletion of this message has arrived. The model has already applied it; this refreshes the
// list.
bool ChatList::applyUpdate(const GuildMessage& message)
{
    bool isAskerGone = false;
    const auto takeOut = [&](const GuildMessage& update) {
        const bool isAboutMessage = update.isOperateDone && update.msgIndex == message.msgIndex;
        isAskerGone |= isAboutMessage && update.isAskerGone;
        return isAboutMessage;
    };
    if (std::erase_if(host.model.operateMessages, takeOut) == 0)
        return false;
    if (isAskerGone)
        host.commands.getGuildChatNotification();
    if (message.isHidden || message.isFulled())
        reloadSoon();
    else if (message.isLifeRequest())
        MessageCells::_refreshIndexCell(message, table()->getUsedCellAtIndex(&message - messages().data()));
    return true;
}

void ChatList::settle()
{
    if (std::exchange(hasNewMessage, false) && !messages().empty())
        growNewest();
    else
        _runCellMsgReload();
}

// The player's own messages grow from the right, those of members from the left, and notices from the middle.
void ChatList::growNewest()
{
    using namespace vestra;
    GuildMessage& message = messages().back();
    const int64_t row = std::ssize(messages()) - 1;
    const Size size = cells._createOneMessageSize(message);
    if (size.height == 0)
        return _runCellMsgReload();

    const float side = message.msgKind == GuildMessage::Notice ? 0.5F : message.isOwn() ? 1 : 0;
    message.isResizeMark = true;
    showNewest();
    const float downwards = table()->isVerticalEnough() ? 0 : 1; // In a full list it pushes the others up instead.
    const auto show = [this, row] {
        if (Node* cell = table()->getUsedCellAtIndex(row))
            cell->setVisible(true);
    };
    auto* growth = Sequence::create(
        ResizeTo::create(0, { size.width / 10, size.height / 10 }), CallFunc::create(show), ResizeTo::create(growSeconds, size));
    table()->runCellAni(row, { side, 1 - downwards }, { 0, downwards }, EaseSineOut::create(growth));
}

zaroz::CompoTable* ChatList::table() const
{
    const bool isBuilt = chatTableNode && chatTableNode->getChildByName(zaroz::CompoTableView::Name);
    return isBuilt ? zaroz::CompoTable::GetOrCreateFrom(chatTableNode.get()) : nullptr;
}

}
