// What the real program sends, and where to.
#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>
#include <sstream>

using testing::HasSubstr;
using testing::Not;

namespace {

class Traffic : public PlayedGame {
protected:
    // Plays the first level, and gives the system calls that name an internet address or a file of the name service.
    std::vector<std::string> traceGame(const std::string& options)
    {
        prefix = "ASAN_OPTIONS=handle_segv=0:detect_leaks=0 http_proxy=http://192.0.2.1:1 https_proxy=http://192.0.2.1:1 "
                 "strace -f --seccomp-bpf -o trace.txt -e signal=none -e trace=connect,bind,sendto,sendmsg,sendmmsg,openat";
        EXPECT_TRUE(plays("solve\nwait 6\nbackground\nforeground\nwait 1", options));
        std::vector<std::string> calls;
        std::istringstream lines(read("trace.txt"));
        for (std::string line; std::getline(lines, line);) {
            if (testing::Value(line, testing::AnyOf(HasSubstr("AF_INET"), HasSubstr("/etc/hosts"), HasSubstr("/resolv.conf"))))
                calls.push_back(line);
        }
        return calls;
    }
};

TEST_F(Traffic, allOfItGoesToTheStandInOnThisMachine)
{
    const std::vector<std::string> calls = traceGame("");
    EXPECT_THAT(calls, testing::Contains(HasSubstr("connect(")));
    // gRPC writes the address in its IPv6 form, and first binds a socket to "::1", which it closes unused, to see whether it can.
    const auto probe = testing::ContainsRegex("bind\\(.*sin6_port=htons\\(0\\).*\"::1\"");
    EXPECT_THAT(calls, testing::Each(testing::AnyOf(HasSubstr("\"127.0.0.1\""), HasSubstr("\"::ffff:127.0.0.1\""), probe)));
    EXPECT_THAT(read(data + "/backend/received.log"), HasSubstr("GET /ad-account/gateway.php?act=105&data={"));
    EXPECT_THAT(log(), Not(HasSubstr("nothing answers")));
}

TEST_F(Traffic, offlineThereIsNoneAndTheGamePlaysOn) { EXPECT_THAT(traceGame("--backend off"), testing::IsEmpty()); }

}
