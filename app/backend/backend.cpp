#include "app/backend/backend.h"

#include "app/backend/folder_lock.h"
#include "app/backend/time_server.h"
#include "platform/base/file.h"
#include "platform/base/log.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>

namespace backend {

namespace {

using namespace std::chrono_literals;

constexpr char portsFile[] = "ports";
constexpr char stateFile[] = "state.bin";
constexpr char httpPort[] = "http";
constexpr char timePort[] = "time";

// Waits in real time, since other threads and processes do not follow a scripted run's clock. It counts its naps instead of
// reading a clock, so that a busy or paused machine gets longer.
bool becomesTrueWithin(std::chrono::microseconds patience, const std::function<bool()>& holds)
{
    constexpr auto nap = 200us;
    for (auto naps = patience / nap; !holds(); --naps) {
        if (naps == 0)
            return false;
        std::this_thread::sleep_for(nap);
    }
    return true;
}

}

// The servers and what they work with. Only the game that has locked the folder runs them; any other game on it is a guest
// that uses their ports.
struct Backend::Running {
    Running(FolderLock lock, const std::filesystem::path& folder)
        : lock(std::move(lock))
        , received(folder / "received.log")
        , state(folder / stateFile)
    {
    }

    ~Running()
    {
        http.stop();
        for (const auto& service : services)
            service->stop();
        // If the start failed, the state file may still hold the save callback of a service that no longer exists.
        if (hasStarted)
            state.flush();
    }

    FolderLock lock;
    ReceivedLog received;
    StateFile state;
    HttpServer http { received };
    TimeServer time { state };
    std::vector<std::unique_ptr<Service>> services;
    Ports ports;
    bool hasStarted = false;
};

// --- Start and stop ---------------------------------------------------------------------------------------------------

Backend::Backend(const std::filesystem::path& place, const std::function<void(Backend&)>& addServices)
    : folder(place.empty() ? place : std::filesystem::absolute(place))
    , keyFiles(folder)
{
    setenv("no_grpc_proxy", "127.0.0.1", 1); // gRPC would ask the machine's proxy even for this address
    if (folder.empty())
        return;
    try {
        if (FolderLock lock; lock.take(folder)) {
            if (std::filesystem::exists(folder / portsFile) && !std::filesystem::exists(folder / stateFile))
                os::log(os::LogWarning, "backend", (folder / stateFile).string() + " is missing, and the servers start afresh");
            running = std::make_unique<Running>(std::move(lock), folder);
            start(addServices);
        } else {
            awaitServer();
        }
        currentRole = running ? Role::Server : Role::Guest;
    } catch (const std::exception& error) {
        running = nullptr;
        os::log(os::LogError, "backend", "the game is offline, because its servers cannot start: " + std::string(error.what()));
    }
}

Backend::~Backend()
{
    if (isRouteInstalled)
        os::setRoute({});
}

void Backend::start(const std::function<void(Backend&)>& addServices)
{
    keyFiles.makeIfMissing();
    addServices(*this);
    listen(httpPort, [this](int port) { return running->http.listen(port); });
    listen(timePort, [this](int port) { return running->time.listen(port); });

    std::string lines;
    for (const auto& [name, port] : running->ports)
        lines += name + " " + std::to_string(port) + "\n";
    if (!os::replaceFile(folder / portsFile, lines))
        throw std::runtime_error("the ports cannot be written");
    running->hasStarted = true;
}

// Another game is starting the servers. It writes the ports last, so once they can be read, the keys exist too.
void Backend::awaitServer() const
{
    if (!becomesTrueWithin(2s, [this] { return !storedPorts().empty(); }))
        throw std::runtime_error("the game that has " + folder.string() + " names no ports");
}

// --- Ports ------------------------------------------------------------------------------------------------------------

void Backend::listen(const std::string& portName, const std::function<int(int)>& bind)
{
    const int last = storedPorts()[portName];
    int port = last ? bind(last) : 0;
    if (!port)
        port = bind(0);
    if (!port)
        throw std::runtime_error("there is no free port for " + portName);
    running->ports[portName] = port;
}

Backend::Ports Backend::storedPorts() const
{
    Ports ports;
    std::ifstream file(folder / portsFile);
    std::string name;
    for (uint16_t port = 0; file >> name >> port;)
        ports[name] = port;
    return ports;
}

std::optional<os::Address> Backend::route(os::Address address) const
{
    const bool asksForTime = address.scheme == "ntp";
    if (!isOnline() || !(asksForTime || address.host.ends_with(".invalid")))
        return {};
    // A guest looks each time, since the stand-in may have come back on other ports.
    Ports ports = running ? running->ports : storedPorts();
    address.port = ports[asksForTime ? timePort : address.scheme.empty() ? guildPort : httpPort];
    address.host = os::loopback;
    if (address.scheme == "https")
        address.scheme = "http";
    return address.port ? std::optional(address) : std::nullopt;
}

void Backend::installRoute()
{
    os::setRoute([this](os::Address address) { return route(std::move(address)); });
    isRouteInstalled = true;
}

// --- Services ---------------------------------------------------------------------------------------------------------

void Backend::step()
{
    if (!running)
        return;
    for (const auto& service : running->services)
        service->step();
    running->state.step();
}

bool Backend::stepToRest()
{
    const auto isAtRest = [this] { return !running || std::ranges::all_of(running->services, &Service::isAtRest); };
    if (!becomesTrueWithin(10s, isAtRest))
        return false;
    step();
    return becomesTrueWithin(10s, isAtRest);
}

HttpServer& Backend::http() { return running->http; }

StateFile& Backend::state() { return running->state; }

ReceivedLog& Backend::received() { return running->received; }

void Backend::add(std::unique_ptr<Service> service) { running->services.push_back(std::move(service)); }

}
