/*
 * Asks for the fixed answers over HTTP, with the clock frozen where they contain a time.
 */
#include "app/backend/answers/fixed_answers.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/backend/backend_fixture.h"

namespace {

class FixedAnswers : public BackendTest {
protected:
    void SetUp() override { start(backend::serveFixedAnswers); }
};

TEST_F(FixedAnswers, thoseWithATimeFollowTheClock)
{
    os::clock::freeze(1'750'000'000);
    // Moves the frozen clock on, so the answers must show 1750000060.
    os::clock::shift(60);
    EXPECT_EQ(ask("https://a.invalid/retention/gateway.php?act=303&data=1&test=1").body, R"({"data":1750000060,"status":1})");
    EXPECT_EQ(ask("https://a.invalid/ad-tracking/gateway.php?act=114&pn=a").body,
        R"({"data":["","","","","","1750000060"],"status":1})");
    // This act gets a status without a time.
    EXPECT_EQ(ask("https://a.invalid/ad-tracking/gateway.php?act=112&pn=a").body, R"({"status":1})");
}

TEST_F(FixedAnswers, aReportIsAcceptedAndCanBeReadInTheLog)
{
    // The data travels encoded and the answer zipped, but the log holds the data in plain text, so
    // a test can search it.
    const auto answer = ask("https://a.invalid/statistics/gateway.php?act=113&data=" + tarvik::encodePayload(R"({"days":3})"));
    EXPECT_THAT(tarvik::unzip(answer.body), testing::StartsWith(R"({"status":1,)"));
    EXPECT_EQ(read("received.log"), "GET /statistics/gateway.php?act=113&data={\"days\":3}\n");
}

}
