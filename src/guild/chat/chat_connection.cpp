/*
 * Drives the chat stream through joining, writing and leaving, with timers for the retries.
 * Opening the view joins the stream; once it is joined, a join request names the guild, and its
 * success makes the connection Ready. From then on the front of the queue is written, and its
 * outcome starts the next write or a retry. Join requests and queue entries share writeUnderWay,
 * so that one write at a time is out. Lines that were written but not seen again are kept, and
 * after a break they are queued once more if the missed messages do not contain them.
 */
#include "src/guild/chat/chat_connection.h"

#include "src/zaroz/tools/call_back_node.h"

#include <algorithm>

namespace guild {

namespace {

// In seconds.
constexpr float idleLeaveDelay = 1800;
constexpr float alreadyJoinedDelay = 0.5F;
constexpr float joinRetryDelay = 1;
constexpr float joinRequestRetryDelay = 3;
constexpr float nextWriteDelay = 1;
constexpr float writeRetryDelay = 1.5F;
constexpr float recoveryDelay = 0.1F;
constexpr float catchUpPatience = 10;

// Two failures in a row are followed by new writes after 1.5 and 3 seconds; the third makes the
// stream be left.
constexpr int toleratedSendFailures = 2;

}

void ChatConnection::Timer::start(float seconds, const char* debugText, std::function<void()> call)
{
    // Disarms the call that still waits before the new one is guarded.
    life.end();
    zaroz::addCallBack(life.guard(std::move(call)), seconds)->setDebugLog(debugText);
}

ChatConnection::ChatConnection(std::function<ChatStream&()> stream, ChatRanges& ranges)
    : stream(std::move(stream))
    , ranges(ranges)
{
}

// --- The view ---------------------------------------------------------------------------------------------------------

void ChatConnection::openView()
{
    if (std::exchange(viewOpen, true))
        return;
    viewTimer.stop();
    // While Joining, the outcome is still to come. While Leaving, leaveGuildChatEnd finds the view
    // open and joins anew.
    if (state == State::Closed) {
        if (!tryToJoin())
            _joinGuildChat(joinRetryDelay);
    } else if (state == State::Started || state == State::Ready) {
        // The guild has changed since the last join request. Going back to Started holds the queue
        // until the new request has succeeded.
        if (state == State::Ready && joinedGuildId != stream().chatGuildId())
            beginJoinRequests();
        viewTimer.start(alreadyJoinedDelay, "joinGuildChat 1", [this] { stream().__joinGuildChatEnd(true); });
    }
}

void ChatConnection::closeView()
{
    if (!std::exchange(viewOpen, false))
        return;
    joinRetriesLeft = leaveRetriesLeft = connectionRetries;
    // Shares its timer with the report in openView, so closing the view at once cancels that
    // report, and opening it again cancels the leaving.
    viewTimer.start(idleLeaveDelay, "_leaveViewLeaveChat", [this] { tryToLeave(); });
}

void ChatConnection::quitGuild()
{
    outgoing.clear();
    sentLines.clear();
    joinedGuildId.clear();
    // The entry being written is no longer in the queue. Its outcome must not reach frontEnd,
    // which would read and remove the front.
    if (writeUnderWay == Write::Front)
        writeUnderWay = Write::Dropped;
    if ((state == State::Started || state == State::Ready) && !tryToLeave())
        joinAnew();
}

// --- Joining and leaving ----------------------------------------------------------------------------------------------

bool ChatConnection::tryToJoin()
{
    connectionTimer.stop();
    if (!stream().joinGuildChat())
        return false;
    state = State::Joining;
    return true;
}

// When the view opens and the first attempt is refused, three more follow, after 1, 3 and 4 seconds. Then the stream is left
// and joined anew.
void ChatConnection::_joinGuildChat(float delay)
{
    if (joinRetriesLeft <= 0) {
        if (!tryToLeave())
            leaveAndJoinAgain(joinRetryDelay);
        return;
    }
    --joinRetriesLeft;
    connectionTimer.start(delay, "_joinGuildChat 2", [this] {
        // With two retries left the next wait is 3 seconds, with one left 4. With none left the
        // delay is not used, as the call goes on to leave the stream.
        if (!tryToJoin())
            _joinGuildChat(static_cast<float>(5 - joinRetriesLeft));
    });
}

void ChatConnection::joinGuildChatEnd(bool success)
{
    if (!success) {
        state = State::Closed;
        _joinGuildChat(joinRetryDelay);
        return;
    }
    // The pages hear of the success now, before the join request is answered.
    beginJoinRequests();
    stream().__joinGuildChatEnd(true);
}

void ChatConnection::beginJoinRequests()
{
    state = State::Started;
    joinRequestRetriesLeft = connectionRetries;
    sendJoinGuildChatRequest(0);
}

// Makes three attempts, at 0, 3 and 6 seconds if each is refused at once, then leaves the stream.
// A write still under way uses up an attempt too.
void ChatConnection::sendJoinGuildChatRequest(float delay)
{
    if (joinRequestRetriesLeft <= 0) {
        leaveAndJoinAgain(recoveryDelay);
        return;
    }
    --joinRequestRetriesLeft;
    connectionTimer.start(delay, "sendJoinGuildChatRequest", [this] {
        if (writeUnderWay != Write::None || !stream().sendJoinGuildChatRequest()) {
            sendJoinGuildChatRequest(joinRequestRetryDelay);
            return;
        }
        writeUnderWay = Write::JoinRequest;
        joinedGuildId = stream().chatGuildId();
        // Forgets the run and the answers of the last connection, so that messages on both sides
        // of a break are not taken for one unbroken run.
        ranges.beginConnection();
    });
}

void ChatConnection::joinRequestEnd(bool success)
{
    // The stream may have been left in the meantime; then the outcome no longer matters.
    if (state != State::Started)
        return;
    if (!success) {
        sendJoinGuildChatRequest(0);
        return;
    }
    state = State::Ready;
    sendRetriesLeft = sendRetries;
    leaveRetriesLeft = connectionRetries;
    catchUpTimer.stop();
    // Some lines may be lost, so the marker goes before everything that waits. If a break came
    // during a catch-up, the marker is still there and serves again.
    if (!sentLines.empty() && !isCatchingUp())
        outgoing.emplace_front(CatchUp());
    sendLastMessageInDeque(nextWriteDelay);
}

// A stream that refuses to be left is closed already.
bool ChatConnection::tryToLeave()
{
    connectionTimer.stop();
    state = stream().leaveGuildChat() ? State::Leaving : State::Closed;
    return state == State::Leaving;
}

void ChatConnection::leaveAndJoinAgain(float delay)
{
    // With the view closed nothing is joined again. With no retries left the pages are told, and
    // no further call is scheduled.
    if (!viewOpen) {
        tryToLeave();
    } else if (leaveRetriesLeft <= 0) {
        stream().__joinGuildChatEnd(false);
    } else {
        --leaveRetriesLeft;
        connectionTimer.start(delay, "leaveGuildChat", [this] {
            if (!tryToLeave())
                joinAnew();
        });
    }
}

void ChatConnection::leaveGuildChatEnd(bool success)
{
    if (state == State::Joining) // the late end of the stream before
        return;
    // joinAnew does nothing while the view is closed, so an intended leave ends here.
    state = State::Closed;
    if (success)
        joinAnew();
    else
        leaveAndJoinAgain(joinRetryDelay);
}

void ChatConnection::joinAnew()
{
    connectionTimer.stop();
    if (!viewOpen)
        return;
    joinRetriesLeft = connectionRetries;
    _joinGuildChat(0);
}

// --- The queue --------------------------------------------------------------------------------------------------------

// Without a guild, a line would wait for the next one and be posted there.
void ChatConnection::sendChatMessage(const std::string& text)
{
    if (stream().chatGuildId().empty())
        stream().__sendChatMessageEnd(false);
    else
        enqueue(text);
}

void ChatConnection::enqueue(OutgoingEntry entry)
{
    const bool isText = std::holds_alternative<std::string>(entry);
    // Texts are exempt, since the same line may be sent twice on purpose.
    if (!isText && std::ranges::find(outgoing, entry) != outgoing.end()) // a list asks for its page at every scroll step
        return;
    outgoing.push_back(std::move(entry));
    // An entry behind others is reached when those are done. One queued before the connection is
    // Ready waits for joinRequestEnd.
    if (outgoing.size() == 1 && state == State::Ready && !tryToWriteFront())
        sendLastMessageInDeque(writeRetryDelay);
}

// The queue must not be empty. The entry stays at the front until its outcome is known, so a
// refused write can simply be repeated.
bool ChatConnection::tryToWriteFront()
{
    if (writeUnderWay != Write::None)
        return false;
    writeTimer.stop();
    bool isBegun = false;
    if (const auto* text = std::get_if<std::string>(&outgoing.front())) {
        isBegun = stream().sendChatMessage(*text);
        if (isBegun)
            sentLines.push_back(*text);
    } else if (isCatchingUp()) { // The answer to any request comes behind the missed messages.
        // Indexes begin at 1, which also serves when no message is known yet.
        isBegun = stream().updateEnergyChatMessage({ std::max<int64_t>(ranges.newest(), 1) });
        // Started at each attempt, even a refused one, so that the queue is not held for ever if
        // no messages come.
        catchUpTimer.start(catchUpPatience, "missedMessagesCame", [this] { missedMessagesCame(); });
    } else if (const auto* window = std::get_if<ChatRanges::Window>(&outgoing.front())) {
        // Announced before the request, so that the answer finds its window. A repeated attempt
        // does no harm, as expect ignores a window it already has.
        ranges.expect(*window);
        isBegun = stream().askMoreMessage(window->newest, window->count);
    } else {
        isBegun = stream().updateEnergyChatMessage(std::get<std::vector<int64_t>>(outgoing.front()));
    }
    if (isBegun)
        writeUnderWay = Write::Front;
    return isBegun;
}

// The wait doubles with each refusal: 1, 2, 4, 8, 16 and 32 seconds, and the sixth refusal makes
// the stream be left. The five retries are shared by all entries of a connection, as only a
// successful join request refills them.
void ChatConnection::sendLastMessageInDeque(float delay)
{
    if (outgoing.empty())
        return;
    writeTimer.start(delay, "sendLastMessageInDeque", [this, delay] {
        // If the front is being written, its outcome carries the queue on.
        if (state != State::Ready || outgoing.empty() || writeUnderWay == Write::Front || tryToWriteFront())
            return;
        if (sendRetriesLeft <= 0) {
            leaveAndJoinAgain(recoveryDelay);
            return;
        }
        --sendRetriesLeft;
        sendLastMessageInDeque(2 * delay);
    });
}

void ChatConnection::sendMessageEnd(bool success)
{
    // A dropped write does nothing more than make way for the next one.
    const Write ended = std::exchange(writeUnderWay, Write::None);
    if (ended == Write::JoinRequest)
        joinRequestEnd(success);
    else if (ended == Write::Front)
        frontEnd(success);
}

void ChatConnection::frontEnd(bool success)
{
    const bool wasText = std::holds_alternative<std::string>(outgoing.front());
    // Lines are added at the back when they are written and removed from the front, so the one
    // that failed is the last.
    if (wasText && !success && !sentLines.empty())
        sentLines.pop_back();
    if (success) {
        sendFailures = 0;
        // The marker stays at the front and holds the queue until missedMessagesCame removes it.
        if (isCatchingUp())
            return;
        outgoing.pop_front();
        sendLastMessageInDeque(nextWriteDelay);
    } else if (++sendFailures <= toleratedSendFailures) {
        sendLastMessageInDeque(static_cast<float>(sendFailures) * writeRetryDelay);
    } else {
        leaveRetriesLeft = connectionRetries;
        leaveAndJoinAgain(recoveryDelay);
    }
    if (wasText)
        stream().__sendChatMessageEnd(success);
}

// --- Lines that a break may have swallowed --------------------------------------------------------------------------------

// The server takes the lines in order, so those before this one have arrived too, or were refused. It may have changed a text.
void ChatConnection::lineReturned(const std::string& text)
{
    if (sentLines.empty())
        return;
    const auto line = std::ranges::find(sentLines, text);
    // If a, b and c were sent and b returns, c remains. A text that is not found stands for the
    // oldest line.
    sentLines.erase(sentLines.begin(), line == sentLines.end() ? sentLines.begin() + 1 : line + 1);
    // With no line left in doubt, a catch-up need not wait any longer.
    if (sentLines.empty())
        missedMessagesCame();
}

// The lines may be in the hole. One that is shown twice would be worse than one that is lost.
void ChatConnection::missedMessagesLeaveAHole() { sentLines.clear(); }

void ChatConnection::missedMessagesCame()
{
    if (state != State::Ready || !isCatchingUp())
        return;
    catchUpTimer.stop();
    outgoing.pop_front();
    // The catch-up request may still be out. Its outcome must not remove the line that now comes
    // first.
    if (writeUnderWay == Write::Front)
        writeUnderWay = Write::Dropped;
    // The lines still in doubt go before the waiting entries, in their old order. tryToWriteFront
    // notes each one again when it is written.
    outgoing.insert(outgoing.begin(), sentLines.begin(), sentLines.end());
    sentLines.clear();
    sendLastMessageInDeque(nextWriteDelay);
}

}
