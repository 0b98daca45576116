// One small stand-in for every server that the game talks to, in the process of the host or of a test, on 127.0.0.1.
//
// The first game to lock the folder runs it. Later ones are guests: they find its ports and keys there, and so meet in one guild.
//
//     Backend servers(folder, [](Backend& backend) {
//         backend.http().serve("/ping", [](const Request&) { return Answer { .body = "pong" }; });
//         backend.add(std::make_unique<GuildService>(backend));
//     });
//     servers.installRoute();
#pragma once

#include "app/backend/http/http_server.h"
#include "app/backend/keys.h"
#include "app/backend/received_log.h"
#include "app/backend/state_file.h"
#include "platform/base/route.h"

#include <memory>

namespace backend {

// A server that has state or acts by itself. The backend calls it on the host's thread.
class Service {
public:
    virtual ~Service() = default;
    virtual void step() { } // before each frame; it goes by os::clock
    virtual bool isAtRest() const { return true; } // false while something that one end wrote has not reached the other
    virtual void stop() { } // takes no more calls; the state is written once more afterwards
};

class Backend {
public:
    enum class Role { Server, Guest, Off };
    static constexpr char guildPort[] = "guild"; // the name of the port to which gRPC targets are led

    // `addServices` is called only in the game that runs the stand-in, and may throw. An empty folder means Off, and so does
    // a stand-in that cannot start, which leaves one line in the log.
    Backend(const std::filesystem::path& folder, const std::function<void(Backend&)>& addServices);
    ~Backend();

    // --- For the host -----------------------------------------------------------------------------------------------
    Role role() const { return currentRole; }
    bool isOnline() const { return currentRole != Role::Off; }
    const Keys& keys() const { return keyFiles; }

    // Leads names that end in ".invalid" and the time server here, and refuses all else.
    std::optional<os::Address> route(os::Address address) const;
    void installRoute(); // as os::route, until this object goes

    void step();
    bool stepToRest(); // for scripts: one step, with all services at rest before and after it; false after ten real seconds

    // --- For services and tests; only in the role of Server -----------------------------------------------------------
    HttpServer& http();
    StateFile& state();
    ReceivedLog& received();
    void add(std::unique_ptr<Service> service);

    // `bind` is given the port of the last run and then, if need be, 0 for any; it answers the port it got, or 0.
    void listen(const std::string& portName, const std::function<int(int port)>& bind);

private:
    struct Running;
    using Ports = std::map<std::string, int>;

    void start(const std::function<void(Backend&)>& addServices);
    void awaitServer() const;
    Ports storedPorts() const;

    const std::filesystem::path folder;
    const Keys keyFiles;
    Role currentRole = Role::Off;
    bool isRouteInstalled = false;
    std::unique_ptr<Running> running;
};

}
