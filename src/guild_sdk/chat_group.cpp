/*
 * Drives one gRPC chat stream at a time through asynchronous operations. A public method or a
 * handler starts an operation with a new Tag; the event thread takes its completion from the
 * queue, and handleCompletion moves the stream's state on, reports to the callbacks and starts
 * what follows. Reads chain themselves until one fails, which leads to Finish, while a leave leads
 * to WritesDone. Both threads share the stream and the callbacks, so they are touched only under
 * chatMutex.
 */
#include "src/guild_sdk/chat_group.h"

#include "platform/base/completion.h"
#include "src/guild_sdk/chat_traffic.h"

namespace GuildSDK {

using os::callIfSet;

namespace {

const grpc::Status& statusFor(bool ok) { return ok ? grpc::Status::OK : grpc::Status::CANCELLED; }

}

// Holds what belongs to one call. A grpc::ClientContext cannot be used for a second call, so each
// new join makes a new Stream.
struct ChatGroup::Stream {
    // Messages are written only in Open. LeaveWanted waits for a write to complete, Closing for
    // the half-close, and Closed lets a new stream take its place.
    enum class State { Starting, Open, LeaveWanted, Closing, Closed };

    State state = State::Starting;
    bool writePending = true; // a write, the start or the half-close
    bool readEnded = false;
    bool finishRequested = false;
    grpc::ClientContext context;
    std::unique_ptr<grpc::ClientAsyncReaderWriter<kiv_service::SendChatMessageRequest, kiv_service::ChatMessage>> call;
    kiv_service::ChatMessage incoming;
    grpc::Status finalStatus;
};

// Keeps its stream's buffers alive until the operation has completed.
struct ChatGroup::Tag {
    std::shared_ptr<Stream> stream;
    Operation operation;
    // Empty for Read and Finish, which are started without one.
    std::optional<os::Errand> errand;
};

// The thread is the last member, so the mutex and the queue that it uses exist before it starts.
ChatGroup::ChatGroup(kiv_service::GuildChatService::Stub& stub, std::string serviceName)
    : stub(stub)
    , serviceName(std::move(serviceName))
    , eventThread([this] { processEvents(); })
{
}

// The order matters: cancel, drop the stream, shut the queue down, join. With stream null, the
// event thread handles no more completions and so starts no operation on the closed queue. The
// lock must be released before the join, because the thread takes it for each completion.
ChatGroup::~ChatGroup()
{
    {
        const std::lock_guard lock(chatMutex);
        // Replaced streams may still have operations pending; cancelling them too lets the queue
        // drain, which the join waits for.
        for (const auto& known : allStreams) {
            if (const auto living = known.lock())
                living->context.TryCancel();
        }
        if (std::exchange(stream, nullptr))
            chatTraffic.isLive = false;
    }
    chatQueue.Shutdown();
    eventThread.join();
}

// --- Operations -------------------------------------------------------------------------------------------------------

bool ChatGroup::joinChat(ChatCallbacks newCallbacks)
{
    const os::Errand errand;
    const std::lock_guard lock(chatMutex);
    // The new callbacks take over even if no new stream is started.
    callbacks = std::move(newCallbacks);
    return _initStream(errand);
}

bool ChatGroup::rejoinChat()
{
    const os::Errand errand;
    const std::lock_guard lock(chatMutex);
    return callbacks && _initStream(errand);
}

bool ChatGroup::sendMessage(const kiv_service::SendChatMessageRequest& request)
{
    const os::Errand errand;
    const std::lock_guard lock(chatMutex);
    if (!stream || stream->state != Stream::State::Open)
        return false;
    // The refusal is reported at once on the caller's thread, with chatMutex held, so a callback
    // that called back into this class would deadlock. The answer is true because onWriteDone has
    // been called.
    if (stream->writePending || stream->readEnded) {
        callIfSet(callbacks->onWriteDone, grpc::Status::CANCELLED);
        return true;
    }
    stream->writePending = true;
    ++chatTraffic.written;
    // gRPC serializes the request during this call, so it need not outlive it.
    stream->call->Write(request, tagFor(Operation::Write, errand));
    return true;
}

bool ChatGroup::leaveChat()
{
    const os::Errand errand;
    const std::lock_guard lock(chatMutex);
    if (!stream || stream->state != Stream::State::Open)
        return false;
    // From here on sendMessage answers false. If a write is under way, continueAfterWrite does
    // nothing yet and is run again when that write completes.
    stream->state = Stream::State::LeaveWanted;
    chatTraffic.isLeaving = true;
    continueAfterWrite(errand);
    return true;
}

bool ChatGroup::_initStream(const os::Errand& errand)
{
    // A stream in use is kept, and the answer tells whether it is Open and idle: a second join
    // gives false during the start, true on an idle open stream and false during a write.
    if (stream && (stream->writePending || stream->state != Stream::State::Closed))
        return !stream->writePending && stream->state == Stream::State::Open;

    stream = std::make_shared<Stream>();
    std::erase_if(allStreams, [](const auto& known) { return known.expired(); });
    allStreams.push_back(stream);
    chatTraffic.written = chatTraffic.read = 0;
    chatTraffic.isLeaving = false;
    chatTraffic.isLive = true;
    // Metadata has to be added before the call starts. The new stream must also be in place by
    // then, since tagFor puts the current one into the tag.
    stream->context.AddMetadata("x-service-name", serviceName);
    stream->call = stub.AsyncJoinGuildChat(&stream->context, &chatQueue, tagFor(Operation::Start, errand));
    return true;
}

ChatGroup::Tag* ChatGroup::tagFor(Operation operation, std::optional<os::Errand> errand) const
{
    // The queue carries the bare pointer; processEvents takes ownership back when the operation
    // completes.
    return new Tag { stream, operation, std::move(errand) };
}

// The half-close and the final status wait for the write under way, so a write's outcome is always reported before the close.
void ChatGroup::continueAfterWrite(const std::optional<os::Errand>& errand)
{
    if (stream->writePending || stream->finishRequested)
        return;
    // Comes before the leave: once reading has ended, the final status is fetched without a
    // half-close. finishRequested keeps Finish from being started twice.
    if (stream->readEnded) {
        stream->finishRequested = true;
        stream->call->Finish(&stream->finalStatus, tagFor(Operation::Finish));
    } else if (stream->state == Stream::State::LeaveWanted) {
        stream->state = Stream::State::Closing;
        stream->writePending = true;
        stream->call->WritesDone(tagFor(Operation::WritesDone, errand));
    }
}

// --- Completions ------------------------------------------------------------------------------------------------------

void ChatGroup::processEvents()
{
    void* address = nullptr;
    bool ok = false;
    // Blocks until a completion arrives, and gives false only after the shutdown, when the queue
    // is empty.
    while (chatQueue.Next(&address, &ok)) {
        // Declared before the lock, so the tag and perhaps the last reference to its stream are
        // released after the mutex.
        const std::unique_ptr<Tag> tag(static_cast<Tag*>(address));
        const std::lock_guard lock(chatMutex);
        // Late completions of a replaced stream only free their tag and reach no callback.
        if (tag->stream == stream)
            handleCompletion(*tag, ok);
    }
}

void ChatGroup::handleCompletion(const Tag& tag, bool ok)
{
    switch (tag.operation) {
    case Operation::Start: handleStart(ok); break;
    case Operation::Read: handleRead(ok); break;
    case Operation::Write:
        stream->writePending = false;
        // A failed write means that the stream is broken; Closed stops further writes and permits
        // a rejoin.
        if (!ok)
            stream->state = Stream::State::Closed;
        callIfSet(callbacks->onWriteDone, statusFor(ok));
        break;
    case Operation::WritesDone:
        stream->writePending = false;
        stream->state = Stream::State::Closed;
        callIfSet(callbacks->onClosed, statusFor(ok));
        break;
    case Operation::Finish:
        stream->state = Stream::State::Closed;
        callIfSet(callbacks->onClosed, stream->finalStatus);
        chatTraffic.isLive = false;
        break;
    }
    // Starts a half-close or Finish that had to wait for this completion, handing on the completed
    // operation's errand to the half-close.
    continueAfterWrite(tag.errand);
}

void ChatGroup::handleStart(bool ok)
{
    stream->writePending = false;
    stream->state = ok ? Stream::State::Open : Stream::State::Closed;
    if (ok)
        stream->call->Read(&stream->incoming, tagFor(Operation::Read));
    callIfSet(callbacks->onStarted, statusFor(ok));
    chatTraffic.isLive = ok;
}

// Reading goes on after a leave as well, since the final status comes only behind the last message.
void ChatGroup::handleRead(bool ok)
{
    if (!ok) {
        // No more messages will come. The callback gets an empty message with CANCELLED, and the
        // call to continueAfterWrite that follows asks for the final status.
        stream->readEnded = true;
        callIfSet(callbacks->onMessage, kiv_service::ChatMessage(), grpc::Status::CANCELLED);
        return;
    }
    callIfSet(callbacks->onMessage, stream->incoming, grpc::Status::OK);
    ++chatTraffic.read;
    // Must stay behind the callback, since the next read overwrites incoming.
    stream->call->Read(&stream->incoming, tagFor(Operation::Read));
}

}
