// Keeps the chat stream joined while the chat view is open, and writes the queued requests one after the other.
//
//   Closed -> Joining -> Started -> Ready -> Leaving -> Closed
//
// A step that fails is tried again a few times. Then the stream is left and joined anew, three times at most; then the
// pages hear that joining has failed, and nothing more happens until the view is opened again.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/guild/chat/chat_ranges.h"

#include <deque>
#include <string>
#include <variant>

namespace guild {

// The operations of the stream. Each answers whether it was begun; its outcome then comes to the ChatConnection.
class ChatStream {
public:
    virtual ~ChatStream() = default;

    virtual bool joinGuildChat() = 0;
    virtual bool sendJoinGuildChatRequest() = 0;
    virtual bool sendChatMessage(const std::string& text) = 0;
    virtual bool askMoreMessage(int64_t msgIdx, int count) = 0;
    virtual bool updateEnergyChatMessage(const std::vector<int64_t>& indexes) = 0;
    virtual bool leaveGuildChat() = 0;

    virtual std::string chatGuildId() const = 0; // the guild that a join request would name
    virtual void __joinGuildChatEnd(bool success) = 0; // tells the pages
    virtual void __sendChatMessageEnd(bool success) = 0;
};

class ChatConnection {
public:
    // The stream is asked for only when it is needed, since the network centre is made after the stores.
    ChatConnection(std::function<ChatStream&()> stream, ChatRanges& ranges);

    bool isViewOpen() const { return viewOpen; }
    void openView();
    void closeView(); // the stream is left half an hour later
    void quitGuild(); // leaves it at once and drops the queue

    void sendChatMessage(const std::string& text); // Not taken without a guild.
    void askMoreMessage(ChatRanges::Window window) { enqueue(window); }
    void askForCurrentState(const std::vector<int64_t>& indexes) { enqueue(indexes); }

    // --- The stream's outcomes ----------------------------------------------------------------------------------------
    void joinGuildChatEnd(bool success);
    void sendMessageEnd(bool success);
    void leaveGuildChatEnd(bool success);

    // --- What the messages tell about the lines sent ----------------------------------------------------------------------
    void lineReturned(const std::string& text); // A new message is the player's own.
    void missedMessagesLeaveAHole();
    void missedMessagesCame();

private:
    enum class State { Closed, Joining, Started, Ready, Leaving };
    enum class Write { None, JoinRequest, Front, Dropped };

    // Holds the queue back after a break, until the messages that were missed have come and tell which lines have arrived.
    struct CatchUp {
        bool operator==(const CatchUp&) const = default;
    };
    using OutgoingEntry = std::variant<std::string, ChatRanges::Window, std::vector<int64_t>, CatchUp>;

    static constexpr int connectionRetries = 3;
    static constexpr int sendRetries = 5;

    // At most one call waits; a new one replaces it.
    class Timer {
    public:
        void start(float seconds, const char* debugText, std::function<void()> call);
        void stop() { life.end(); }

    private:
        vestra::Lifetime life;
    };

    bool tryToJoin();
    void _joinGuildChat(float delay);
    void beginJoinRequests();
    void sendJoinGuildChatRequest(float delay);
    void joinRequestEnd(bool success);
    bool tryToLeave();
    void leaveAndJoinAgain(float delay);
    void joinAnew();

    void enqueue(OutgoingEntry entry);
    bool tryToWriteFront();
    void sendLastMessageInDeque(float delay);
    void frontEnd(bool success);
    bool isCatchingUp() const { return !outgoing.empty() && std::holds_alternative<CatchUp>(outgoing.front()); }

    const std::function<ChatStream&()> stream;
    ChatRanges& ranges;
    State state = State::Closed;
    Write writeUnderWay = Write::None;
    bool viewOpen = false;
    std::string joinedGuildId;
    std::deque<OutgoingEntry> outgoing;
    std::deque<std::string> sentLines; // Written, but not come back as messages yet. A break may have swallowed them.
    int joinRetriesLeft = connectionRetries;
    int leaveRetriesLeft = connectionRetries;
    int joinRequestRetriesLeft = connectionRetries;
    int sendRetriesLeft = sendRetries;
    int sendFailures = 0; // in a row
    Timer connectionTimer;
    Timer writeTimer;
    Timer catchUpTimer;
    Timer viewTimer;
};

}
