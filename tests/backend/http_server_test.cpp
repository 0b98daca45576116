/*
 * Sends real requests to the local HTTP server and checks which answer is chosen, what is logged
 * and how faults can be played. It also checks that slow or silent answers block neither other
 * requests nor the stop, and that ordered errands make the order of answers predictable.
 */
#include "platform/base/errand.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/net/http_client.h"
#include "tests/backend/backend_fixture.h"
#include "tests/support/log_lines.h"

#include <future>

using namespace backend;
using namespace std::chrono_literals;

namespace {

class HttpServerTest : public BackendTest {
protected:
    void SetUp() override { start(); }
    HttpServer& http() { return servers->http(); }
};

TEST_F(HttpServerTest, theNarrowestPatternAnswers)
{
    // A slash at the end makes a pattern cover what lies below it, and a field after ? must match
    // as a whole: act=30 and react=4 are not act=3. Fields of a POST body count too.
    for (const char* pattern : { "/files/", "/files/a", "/files/a?act=3" })
        http().serve(pattern, Answer { .body = pattern });
    EXPECT_EQ(ask("https://a.invalid/files/b/c").body, "/files/");
    EXPECT_EQ(ask("https://a.invalid/files/a?act=30").body, "/files/a");
    EXPECT_EQ(ask("https://a.invalid/files/a?react=4&act=3").body, "/files/a?act=3");
    EXPECT_EQ(ask("https://a.invalid/files/a", "act=3&data=").body, "/files/a?act=3");

    const LogLines log;
    // Without its slash the path is not covered by "/files/".
    EXPECT_EQ(ask("https://a.invalid/files").status, 404);
    EXPECT_TRUE(log.has("nothing answers GET /files"));
}

TEST_F(HttpServerTest, takesLongRequestsAndLogsEachInOneLine)
{
    const std::string report(200'000, 'x');
    ask("https://a.invalid/get?data=" + report);
    ask("https://a.invalid/post", "data=%7B%0A%7d%zz%&more=" + report);
    const std::vector<Request> requests = http().takeRequests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_TRUE(requests[0].field("data") == report);
    // Escapes are decoded in either case of letters, while "%zz" and a lone "%" are no escapes and
    // stay.
    EXPECT_EQ(requests[1].field("data"), "{\n}%zz%");
    EXPECT_EQ(requests[1].header("content-type"), "application/x-www-form-urlencoded");
    // The line break inside the data is written as \x0a, so one request remains one line.
    EXPECT_TRUE(read("received.log") == "GET /get?data=" + report + "\nPOST /post data={\\x0a}%zz%&more=" + report + "\n");
}

TEST_F(HttpServerTest, aTestMakesItAnswerWronglyLateOrNever)
{
    http().serve("/a", Answer { .body = "usual" });
    const std::pair<Answer, int> cases[] = {
        { { .status = 500 }, 500 },
        { { .body = "garbage", .form = Answer::Form::Raw }, 0 },
        { { .body = "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\ncut", .form = Answer::Form::Raw }, 0 },
        { { .delay = 1min }, 0 },
        { { .form = Answer::Form::Silence }, 0 },
    };
    for (const auto& [answer, status] : cases) {
        // The pattern "/" covers "/a", and the replacement wins over the narrower usual answer.
        http().answerInstead("/", answer);
        // Cases without an answer would use up the whole time limit, so theirs is short.
        EXPECT_EQ(ask("https://a.invalid/a", {}, status ? 10 : 0.2).status, status);
    }
    http().answerAsUsual();
    EXPECT_EQ(ask("https://a.invalid/a").body, "usual");
}

TEST_F(HttpServerTest, inAScriptAllAnswersComeInTheNextFrameAndInTheOrderOfTheirRequests)
{
    os::Errand::setOrdered(true);
    std::string order;
    for (int i = 0; i < 4; ++i) {
        const std::string path = "/" + std::to_string(i);
        // The delays are 80, 60, 40 and 20 milliseconds, so unordered answers would arrive in
        // reverse.
        http().serve(path, Answer { .body = path, .delay = (4 - i) * 20ms });
        const auto request = vestra::makeRef<vestra::HttpRequest>();
        request->url = "https://a.invalid" + path;
        request->callback = [&](auto*, vestra::HttpResponse* response) { order += response->getData().text(); };
        vestra::HttpClient::getInstance()->send(request);
    }
    EXPECT_TRUE(os::Errand::awaitAll());
    os::Errand::setOrdered(false);
    vestra::runQueuedFunctions();
    EXPECT_EQ(order, "/0/1/2/3");
}

TEST_F(HttpServerTest, anOpenRequestHoldsUpNeitherOthersNorTheStop)
{
    http().serve("/a", Answer {});
    http().serve("/silent", Answer { .form = Answer::Form::Silence });
    auto waiting = std::async(std::launch::async, [] { return ask("https://a.invalid/silent", {}, 60).status; });
    // Goes on once the silent request has reached the server; otherwise the stop might come before
    // it.
    while (http().takeRequests().empty())
        std::this_thread::sleep_for(1ms);
    EXPECT_EQ(ask("https://a.invalid/a").status, 200);
    servers = nullptr;
    // Well below the request's own limit of 60 seconds, so it is the stop that ended it.
    EXPECT_EQ(waiting.wait_for(5s), std::future_status::ready);
}

}
