#include "app/backend/folder_lock.h"
#include "app/backend/true_time.h"
#include "src/kiv_core/time/ntp.h"
#include "tests/backend/backend_fixture.h"
#include "tests/support/log_lines.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>

using namespace backend;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

void servePing(Backend& backend) { backend.http().serve("/ping", Answer { .body = "pong" }); }

TEST_F(BackendTest, leadsOnlyItsOwnNamesToItself)
{
    start([](Backend& backend) { backend.listen(Backend::guildPort, [](int) { return 4711; }); });
    // The port of the address is replaced as well as its name, while the path stays.
    EXPECT_THAT(*os::route("https://log.invalid:8981/token"), testing::MatchesRegex("http://127.0.0.1:[0-9]+/token"));
    // The function given to listen() returns the port it got, and the route leads there.
    EXPECT_EQ(os::route("guild.invalid:443"), "127.0.0.1:4711");
    for (const char* address :
        { "https://example.org", "https://log.invalid.example.org", "http://127.0.0.1:22", "example.org:443" })
        EXPECT_EQ(os::route(address), std::nullopt) << address;
}

TEST_F(BackendTest, aRedirectIsRoutedToo)
{
    start(servePing);
    servers->http().serve("/inside", Answer { .status = 302, .headers = { { "Location", "https://files.invalid/ping" } } });
    EXPECT_EQ(ask("https://a.invalid/inside").body, "pong");

    // The address behind the route. It is not itself a name that is routed, so following a
    // redirect to it must fail although a server listens there.
    const std::string unrouted = *os::route("https://a.invalid/ping"); // would answer, if it were reached
    servers->http().serve("/outside", Answer { .status = 302, .headers = { { "Location", unrouted } } });
    EXPECT_EQ(ask("https://a.invalid/outside").status, 0);
}

int64_t toldTime()
{
    int64_t time = 0;
    EXPECT_TRUE(kivcore::queryNtpTime(time));
    return time;
}

TEST_F(BackendTest, tellsTheTimeOfTheClock)
{
    start();
    // The protocol counts 32-bit seconds from 1900, which run out at 2,085,978,496 in Unix time.
    // The second moment is therefore sent as 114,021,504, and the reader has to know that it
    // belongs to the new count.
    for (const int64_t moment : { 1'750'000'000L, 2'200'000'000L }) { // the seconds of the protocol begin anew in 2036
        os::clock::freeze(static_cast<double>(moment));
        EXPECT_EQ(toldTime(), moment);
    }
}

TEST_F(BackendTest, itsTimeDoesNotFollowAPhoneWithAWrongDateAndNeverGoesBack)
{
    constexpr int64_t today = 1'750'000'000, year = 31'536'000;
    os::clock::freeze(today);
    start();
    for (const int64_t wrong : { today + year, today - year }) {
        setPhoneDate(wrong);
        EXPECT_EQ(toldTime(), today);
    }
    setPhoneDate(today);
    // Now the clock itself goes back a year. The time told stays, even over the restart below, so
    // it cannot be kept in memory alone.
    os::clock::freeze(today - year);
    EXPECT_EQ(toldTime(), today);
    start();
    EXPECT_EQ(toldTime(), today);
}

TEST_F(BackendTest, whenOffNoAddressLeadsAnywhere)
{
    // Without a folder the backend is off, and its routes lead nowhere.
    Backend off({}, servePing);
    off.installRoute();
    int64_t time = 0;
    EXPECT_FALSE(off.isOnline());
    EXPECT_FALSE(kivcore::queryNtpTime(time));
    EXPECT_EQ(ask("https://a.invalid/ping").status, 0);
    EXPECT_TRUE(off.stepToRest());
}

TEST_F(BackendTest, oneThatCannotStartIsOneLineAndOff)
{
    const LogLines log;
    EXPECT_EQ(Backend("/proc/none", servePing).role(), Backend::Role::Off);
    // Port 0 from a service means that it could not listen, which turns the whole backend off.
    start([](Backend& backend) { backend.listen("busy", [](int) { return 0; }); });
    EXPECT_EQ(servers->role(), Backend::Role::Off);
    EXPECT_EQ(log.size(), 2u);
    // `servers` still exists here, so a failed start must have given up its lock on the folder, or
    // no later game could take it.
    EXPECT_TRUE(FolderLock().take(folder));
}

TEST_F(BackendTest, aGuestIsOfflineUntilTheFirstGameIsBackEvenOnOtherPorts)
{
    auto first = std::make_unique<Backend>(folder, servePing);
    start([](Backend&) { FAIL() << "a guest runs no services"; });
    EXPECT_EQ(servers->role(), Backend::Role::Guest);
    EXPECT_EQ(ask("https://a.invalid/ping").body, "pong");

    const std::string ports = read("ports");
    // Has to come before the next make_unique: an assignment builds the new backend first, and
    // that would find the folder taken and become a guest.
    first = nullptr;
    EXPECT_EQ(ask("https://a.invalid/ping").status, 0);
    first = std::make_unique<Backend>(folder, servePing);
    EXPECT_EQ(read("ports"), ports);

    first = nullptr;
    // Takes the old port while it is free, so that the next start must choose others. The guest,
    // which was not restarted, has to notice the new ones.
    const Descriptor squatter = Descriptor::listenOn(SOCK_STREAM, servers->route({ "http", "a.invalid" })->port);
    first = std::make_unique<Backend>(folder, servePing);
    EXPECT_NE(read("ports"), ports);
    EXPECT_EQ(ask("https://a.invalid/ping").body, "pong");
}

TEST_F(BackendTest, keysAreMadeOnceAndAllAfreshWhenOneIsMissing)
{
    const auto isSignedByAuthority = [this](const std::string& file) {
        const auto certificate = [this](const std::string& name) {
            const std::unique_ptr<BIO, decltype(&BIO_free)> in(BIO_new_file((folder / name).c_str(), "r"), BIO_free);
            return std::shared_ptr<X509>(PEM_read_bio_X509(in.get(), nullptr, nullptr, nullptr), X509_free);
        };
        // The result is 1 for a good signature, 0 for a bad one and negative for an error, so a
        // plain truth test would accept errors.
        return X509_verify(certificate(file).get(), X509_get0_pubkey(certificate("client/ca-cert.pem").get())) == 1;
    };
    start();
    const std::string key = servers->keys().serverKey();
    EXPECT_THAT(servers->keys().tokenKey(), StartsWith("-----BEGIN RSA "));
    start();
    EXPECT_EQ(servers->keys().serverKey(), key);

    // A certificate cut to 100 bytes counts as missing. Since a new authority would not match old
    // certificates, everything is made again.
    std::filesystem::resize_file(folder / "client/client-cert.pem", 100);
    start();
    EXPECT_NE(servers->keys().serverKey(), key);
    EXPECT_TRUE(isSignedByAuthority("client/client-cert.pem"));
    EXPECT_TRUE(isSignedByAuthority("server/server-cert.pem"));
}

// Keeps one text as the state of a service. Loading refuses the text "damaged", which stands for
// content the service cannot read.
class BackendState : public BackendTest {
protected:
    void restart()
    {
        // The stop saves `text`, so the servers must go before it is cleared; otherwise the state
        // would be saved empty.
        servers = nullptr;
        text.clear();
        start([this](Backend& backend) {
            const auto load = [this](const std::string& bytes) { return bytes != "damaged" && (text = bytes, true); };
            backend.state().keep("notes", load, [this] { return text; });
        });
    }

    void change(const std::string& newText)
    {
        text = newText;
        servers->state().markChanged();
        servers->step();
    }

    // The servers save `text` when they stop. It belongs to this class and is destroyed before the
    // base class's `servers`, so they have to stop here.
    void TearDown() override { servers = nullptr; }

    std::string text;
};

TEST_F(BackendState, isWrittenWithinASecondOfAChangeAndAtTheStop)
{
    os::clock::freeze(0);
    restart();
    change("first");
    // The clock stands still, so this change comes within a second of the last write and waits in
    // memory.
    change("second");
    EXPECT_THAT(read("state.bin"), HasSubstr("first"));
    os::clock::shift(1);
    servers->step();
    EXPECT_THAT(read("state.bin"), HasSubstr("second"));
    // Still waiting when restart() stops the servers, so the stop has to write it.
    change("last");
    restart();
    EXPECT_EQ(text, "last");
}

TEST_F(BackendState, isSetAsideWhenDamaged)
{
    restart();
    change("damaged");
    restart();
    EXPECT_THAT(read("state.bin.damaged"), HasSubstr("damaged"));
    change("some longer text");
    // Stopped first, as the stop could write the file again and undo the cut.
    servers = nullptr;
    std::filesystem::resize_file(folder / "state.bin", 15);
    restart();
    EXPECT_EQ(text, "");
    // The newer damaged file has replaced the one set aside before.
    EXPECT_EQ(read("state.bin.damaged").size(), 15u);
}

TEST_F(BackendState, isReportedOnceWhenChangedOrMissing)
{
    const LogLines lines;
    restart();
    // In a new folder there is no state.bin either, but that is not reported.
    restart();
    change("a team");
    servers = nullptr;
    const size_t letter = read("state.bin").find("team");
    // Overwrites one byte, which turns "a team" into "a seam". The changed state is still loaded,
    // and the second restart says nothing more about it.
    std::fstream(folder / "state.bin").seekp(letter).put('s');
    restart();
    restart();
    EXPECT_EQ(text, "a seam");
    servers = nullptr;
    std::filesystem::remove(folder / "state.bin");
    restart();
    restart();
    EXPECT_THAT(lines, testing::ElementsAre(HasSubstr("not as it was last saved"), HasSubstr("state.bin is missing")));
}

}
