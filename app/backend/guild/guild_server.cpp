/*
 * Answers the guild services' gRPC calls and moves their world along. Calls arrive on gRPC's
 * threads: those on the chat path go to the chat streams, the others are recorded and answered
 * from a script or from the table of methods. Answers that a script delays wait in a list until
 * step() finds them due. step() also gives the made-up players their turns, starts due events,
 * runs the chat and marks the state as changed. Handlers, step(), saving and the test functions
 * meet in one set of data and take the same mutex, which must not be locked twice by one thread.
 */
#include "app/backend/guild/guild_server.h"

#include "app/backend/guild/chat_streams.h"
#include "app/backend/guild/rules/made_up_players.h"
#include "app/backend/guild/rules/methods.h"
#include "platform/base/clock.h"

#include <deque>

namespace backend {

namespace {

constexpr char chatPath[] = "/kiv_service.GuildChatService/JoinGuildChat";
constexpr double secondsBetweenActs = 0.25;
constexpr size_t keptCalls = 1000;

}

// The mutex guards everything except the gRPC server itself, whose threads call start() and read().
struct GuildServer::Parts {
    // Copies the request and the script on arrival, so a later script() does not alter an answer
    // that is already waiting.
    struct HeldCall {
        std::shared_ptr<GrpcCall> call;
        std::string request;
        Script script;
        double dueAt = 0;
    };

    // The handlers capture this and may run as soon as a port is open, which addTo() asks for
    // after the whole GuildServer is built.
    explicit Parts(Backend& backend)
        : backend(backend)
        , server(backend.keys(),
              { .onStart = [this](const auto& call) { start(call); },
                  .onRead = [this](const auto& call, const std::string* message) { read(call, message); } })
    {
    }

    void start(const std::shared_ptr<GrpcCall>& call)
    {
        const std::lock_guard lock(mutex);
        if (call->path == chatPath)
            chat.open(call);
    }

    // In the chat, null means the client has sent its last message, and the stream ends with Ok.
    // For other calls null is ignored, because the answer follows from the message itself.
    void read(const std::shared_ptr<GrpcCall>& call, const std::string* message)
    {
        const std::lock_guard lock(mutex);
        if (call->path == chatPath) {
            if (!message)
                call->finish(GrpcCall::Ending::Ok);
            else if (chat.take(*call, *message))
                record(*call, *message);
        } else if (message) {
            record(*call, *message);
            const auto own = scripts.find(methodOf(*call));
            // A method's own script replaces the "" one as a whole; their fields are not merged.
            // Where neither exists, scripts[""] adds a default one without refusal, delay or
            // response, which leads to the normal answer.
            const Script script = own != scripts.end() ? own->second : scripts[""];
            if (script.delay > 0)
                held.push_back({ call, *message, script, os::clock::steadySeconds() + script.delay });
            else
                answer(*call, *message, script);
        }
    }

    void record(const GrpcCall& call, const std::string& request)
    {
        backend.received().add("gRPC " + call.path + " " + request);
        received.push_back({ call.path, call.metadata, request });
        // Adding number 1001 drops the oldest, so the list stays at 1000 even if no test takes it.
        if (received.size() > keptCalls)
            received.pop_front();
    }

    // "/kiv_service.GuildChatService/JoinGuildChat" gives "JoinGuildChat". Without a slash, npos +
    // 1 wraps round to 0 and the whole path is the name.
    static std::string methodOf(const GrpcCall& call) { return call.path.substr(call.path.rfind('/') + 1); }

    void answer(GrpcCall& call, const std::string& request, const Script& script)
    {
        const std::string name = methodOf(call);
        const auto method = guilds::allMethods().find(name);
        // The table is searched by bare name, so the full path is compared too: a known method
        // under another service's name counts as unimplemented.
        const bool isKnown
            = method != guilds::allMethods().end() && call.path == "/kiv_service." + method->second.service + "/" + name;
        try {
            // A scripted refusal is thrown so that it leaves by the same catch as one from the
            // rules. It wins over a scripted response, which in turn wins over the real method and
            // also works for unknown ones.
            if (script.refusal)
                throw guilds::Refusal { script.refusal };
            // perform() runs before write() is entered, so a method that refuses sends no message,
            // just the ending.
            if (script.response || isKnown)
                call.write(script.response ? *script.response : perform(method->second, request));
            call.finish(script.response || isKnown ? GrpcCall::Ending::Ok : GrpcCall::Ending::Unimplemented);
        } catch (const guilds::Refusal& refusal) {
            call.finish(GrpcCall::Ending::Refused, "{\"code\": " + std::to_string(refusal.code) + "}");
        }
    }

    std::string perform(const guilds::Method& method, const std::string& request)
    {
        // Marked before the method runs, so that a refusal thrown half way cannot skip it. The
        // caller holds the mutex.
        backend.state().markChanged();
        return method.run(world, request);
    }

    void answerHeldCalls()
    {
        // An entry goes once its call is over, also when the client cancelled it early. This needs
        // isOver() to be true right after finish(); otherwise the next pass would answer again.
        std::erase_if(held, [&](const HeldCall& waiting) {
            if (!waiting.call->isOver() && os::clock::steadySeconds() >= waiting.dueAt)
                answer(*waiting.call, waiting.request, waiting.script);
            return waiting.call->isOver();
        });
    }

    bool letTimePass()
    {
        // The difference is taken without its sign, so a clock that reads well before lastAct lets
        // a turn through instead of blocking until it has caught up.
        if (std::abs(os::clock::steadySeconds() - lastAct) < secondsBetweenActs)
            return false;
        lastAct = os::clock::steadySeconds();
        // Kept in a variable because || may skip its right side: events must start whether or not
        // the players acted.
        const bool hasStarted = guilds::startEventsWhenDue(world);
        return (!arePlayersPaused && madeUpPlayers.act()) || hasStarted;
    }

    Backend& backend;
    std::mutex mutex;
    // Declared before the players and the chat, which are built with a reference to it.
    guilds::World world;
    guilds::MadeUpPlayers madeUpPlayers { world };
    guilds::ChatStreams chat { world };
    double lastAct = os::clock::steadySeconds();
    bool arePlayersPaused = false;
    std::map<std::string, Script> scripts;
    std::vector<HeldCall> held;
    std::deque<Received> received;
    GrpcServer server; // last, so that it stops first
};

GuildServer& GuildServer::addTo(Backend& backend)
{
    // The constructor is private, so std::make_unique cannot reach it. The backend becomes the
    // owner, and the plain pointer stays for the listener and the returned reference.
    auto* server = new GuildServer(backend);
    backend.add(std::unique_ptr<Service>(server));
    backend.listen(Backend::guildPort, [server](int port) { return server->parts->server.listen(port); });
    return *server;
}

GuildServer::GuildServer(Backend& backend) : parts(std::make_unique<Parts>(backend))
{
    guilds::State& state = parts->world.state;
    const auto load = [&state](const std::string& bytes) {
        const bool isSound = state.ParseFromString(bytes);
        // A failed parse can leave some fields filled, so the state is emptied rather than kept in
        // part.
        if (!isSound)
            state.Clear();
        return isSound;
    };
    // The saving function locks the mutex itself, so it must not be called by a thread that holds
    // it.
    backend.state().keep("guild", load, [this, &state] {
        const std::lock_guard lock(parts->mutex);
        return state.SerializeAsString();
    });
    if (state.players().empty())
        parts->madeUpPlayers.populate();
    // Events already due start here; the first turn in step() comes a quarter of a second later at
    // the earliest.
    guilds::startEventsWhenDue(parts->world);
}

GuildServer::~GuildServer() = default;

void GuildServer::step()
{
    const std::lock_guard lock(parts->mutex);
    parts->answerHeldCalls();
    const bool hasActed = parts->letTimePass();
    // chat.step() stands on the left so that it runs on each step, whatever hasActed says.
    if (parts->chat.step() || hasActed)
        parts->backend.state().markChanged();
}

bool GuildServer::isAtRest() const
{
    const std::lock_guard lock(parts->mutex);
    return parts->chat.isAtRest();
}

// The last step() still takes the messages that have arrived into the chat.
void GuildServer::stop()
{
    // Called without the mutex, since running handlers may need it and step() locks it afterwards.
    parts->server.stop();
    step();
}

// --- For tests --------------------------------------------------------------------------------------------------------

void GuildServer::script(const std::string& method, Script script)
{
    const std::lock_guard lock(parts->mutex);
    parts->scripts[method] = std::move(script);
}

std::vector<GuildServer::Received> GuildServer::takeCalls()
{
    const std::lock_guard lock(parts->mutex);
    const std::deque<Received> calls = std::exchange(parts->received, {});
    return { calls.begin(), calls.end() };
}

std::string GuildServer::perform(const std::string& method, const std::string& request)
{
    // Goes past scripts and the record of received calls. An unknown name makes at() throw
    // std::out_of_range, not a Refusal.
    const std::lock_guard lock(parts->mutex);
    return parts->perform(guilds::allMethods().at(method), request);
}

void GuildServer::say(const std::string& userId, const std::string& text)
{
    const std::lock_guard lock(parts->mutex);
    parts->world.say(parts->world.player(userId), text);
}

void GuildServer::pauseMadeUpPlayers(bool paused)
{
    const std::lock_guard lock(parts->mutex);
    parts->arePlayersPaused = paused;
}

void GuildServer::cutChatStreams()
{
    const std::lock_guard lock(parts->mutex);
    parts->chat.cutAll();
}

}
