#include "platform/engine/action/scheduler.h"
#include "platform/engine/net/downloader.h"
#include "platform/engine/net/http_client.h"
#include "platform/engine/net/url.h"

#include "tests/engine/odd_server.h"
#include "tests/engine/temporary_folder.h"

#include <chrono>
#include <gmock/gmock.h>
#include <optional>

using namespace vestra;
using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Runs what comes to the engine thread until the condition holds.
template <typename Condition> bool waitFor(Condition condition, std::chrono::milliseconds longest = 10s)
{
    const auto end = std::chrono::steady_clock::now() + longest;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        runQueuedFunctions();
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

struct Answer {
    bool succeeded;
    int status;
    std::string body;
};

Answer ask(const std::string& url, const std::function<void(HttpRequest&)>& edit = {})
{
    std::optional<Answer> answer;
    auto request = makeRef<HttpRequest>();
    request->url = url;
    request->callback = [&](HttpClient*, HttpResponse* response) {
        answer = { response->isSucceeded(), response->getStatus(), std::string(response->getData().text()) };
    };
    if (edit)
        edit(*request);
    HttpClient::getInstance()->send(request);
    EXPECT_TRUE(waitFor([&] { return answer.has_value(); })) << url;
    return answer.value_or(Answer {});
}

TEST(Url, escapesOnlyWhatMayNotBeSent)
{
    auto url = Url::parse("https://host:81/a?data=[{\"k\":\"é +&%20\"}]#part");
    ASSERT_TRUE(url);
    EXPECT_EQ(url->host, "https://host:81");
    EXPECT_EQ(url->target, "/a?data=[%7B%22k%22:%22%C3%A9%20+&%20%22%7D]");
    EXPECT_EQ(Url::parse("http://host?a")->target, "/?a");
    for (const char* text : { "", "host/a", "http://", "http:///a", "ftp://host/", "file:///etc/passwd" })
        EXPECT_FALSE(Url::parse(text)) << text;
}

TEST(Url, followsRedirects)
{
    const Url url = *Url::parse("https://host/a/b?c");
    for (auto [location, whole] : std::initializer_list<std::pair<const char*, std::string>> { { "d?e", "https://host/a/d?e" },
             { "/d", "https://host/d" }, { "//other/d", "https://other/d" }, { "http://other", "http://other/" } }) {
        auto next = url.follow(location);
        ASSERT_TRUE(next) << location;
        EXPECT_EQ(next->host + next->target, whole);
    }
}

TEST(HttpClient, sendsAndAnswersAsItStands)
{
    OddServer server(
        [](const std::string& request, const auto& peer) { peer.answer(request.starts_with("GET") ? 200 : 500, request); });
    const Answer got = ask(server.url("/a?b=c d"), [](HttpRequest& request) { request.headers = { "X-One: 1", "X-Two:2" }; });
    EXPECT_TRUE(got.succeeded);
    EXPECT_THAT(got.body, StartsWith("GET /a?b=c%20d HTTP/1.1\r\n"));
    EXPECT_THAT(got.body, HasSubstr("X-One: 1\r\n"));
    EXPECT_THAT(got.body, HasSubstr("X-Two: 2\r\n"));
    EXPECT_THAT(got.body, Not(HasSubstr("Accept-Encoding")));

    const std::string bytes("a\0b", 3);
    const Answer posted = ask(server.url(), [&](HttpRequest& request) {
        request.type = HttpRequest::Type::POST;
        request.body = bytes;
    });
    EXPECT_FALSE(posted.succeeded);
    EXPECT_EQ(posted.status, 500);
    EXPECT_TRUE(posted.body.ends_with("\r\n\r\n" + bytes));
    EXPECT_THAT(posted.body, HasSubstr("application/x-www-form-urlencoded"));
}

TEST(HttpClient, followsRedirectsButNotForEver)
{
    OddServer server([](const std::string& request, const auto& peer) {
        if (request.starts_with("GET /end"))
            peer.answer(200, "there");
        else
            peer.answer(302, "not this", request.starts_with("GET /loop") ? "Location: /loop\r\n" : "Location: end\r\n");
    });
    EXPECT_EQ(ask(server.url("/start")).body, "there");
    const Answer lost = ask(server.url("/loop"));
    EXPECT_EQ(lost.status, 0);
    EXPECT_EQ(lost.body, "");
}

TEST(HttpClient, failsWhenTheAnswerIsBroken)
{
    OddServer server([](const std::string& request, const auto& peer) {
        if (request.starts_with("GET /short"))
            peer.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this");
        else if (request.starts_with("GET /chunk"))
            peer.send("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n5\r\nhel");
        else if (request.starts_with("GET /noise"))
            peer.send("what?\r\n\r\n");
    });
    for (const char* path : { "/short", "/chunk", "/noise", "/closed" }) {
        const Answer answer = ask(server.url(path));
        EXPECT_FALSE(answer.succeeded) << path;
        EXPECT_EQ(answer.status, 0) << path;
        EXPECT_EQ(answer.body, "") << path;
    }
    EXPECT_EQ(ask("http://127.0.0.1:1/").status, 0);
    EXPECT_EQ(ask("payload without address").status, 0);
}

TEST(HttpClient, givesUpOnSlowServers)
{
    OddServer server([](const std::string& request, const auto& peer) {
        const std::string answer = "HTTP/1.1 200 OK\r\nX-Long: " + std::string(10000, 'x');
        for (size_t i = 0; peer.wait(20); ++i) {
            if (request.starts_with("GET /slow"))
                peer.send(answer.substr(i, 1));
        }
    });
    HttpClient::getInstance()->setTimeouts(1, 0.5);
    for (const char* path : { "/slow", "/never" }) {
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(ask(server.url(path)).status, 0);
        EXPECT_LT(std::chrono::steady_clock::now() - start, 3s) << path;
    }
    HttpClient::getInstance()->setTimeouts(30, 60);
}

TEST(HttpClient, stopsAnAnswerWithoutEnd)
{
    std::atomic<int> sent = 0;
    OddServer server([&](const std::string&, const auto& peer) {
        peer.send("HTTP/1.1 200 OK\r\n\r\n");
        for (const std::string megabyte(1 << 20, 'x'); sent < 100 && peer.wait(0); ++sent)
            peer.send(megabyte);
    });
    const Answer answer = ask(server.url());
    EXPECT_EQ(answer.status, 0);
    EXPECT_EQ(answer.body, "");
    EXPECT_LT(sent, 40);
}

TEST(HttpClient, keepsTheRequestUntilItsCallbackHasReturned)
{
    OddServer server([](const std::string&, const auto& peer) { peer.answer(200, ""); });
    bool called = false;
    Weak<HttpRequest> request;
    {
        auto made = makeRef<HttpRequest>();
        request = Weak<HttpRequest>(made);
        made->url = server.url();
        made->callback = [&](HttpClient*, HttpResponse* response) { called = response->getRequest() == request.get(); };
        HttpClient::getInstance()->send(made);
    }
    ASSERT_TRUE(waitFor([&] { return called; }));
    EXPECT_FALSE(request);
}

class DownloaderTest : public testing::Test {
protected:
    struct Outcome {
        int successes = 0, errors = 0, code = 0;
        int64_t soFar = 0;
    };

    void listen(Downloader& downloader)
    {
        downloader.onProgress = [this](const DownloadTask&, int64_t now, int64_t soFar, int64_t) {
            EXPECT_EQ(outcome.soFar + now, soFar);
            outcome.soFar = soFar;
        };
        downloader.onSuccess = [this](const DownloadTask&) { ++outcome.successes; };
        downloader.onError = [this](const DownloadTask&, int code, int, const std::string&) {
            ++outcome.errors;
            outcome.code = code;
        };
    }
    bool ended() const { return outcome.successes + outcome.errors > 0; }

    TemporaryFolder folder;
    FileUtils& files = *FileUtils::getInstance();
    Outcome outcome;
    std::string path = folder.writable() + "new/file.bin";
};

TEST_F(DownloaderTest, putsTheWholeFileInItsPlace)
{
    const std::string content(3'000'000, 'x');
    OddServer server([&](const std::string&, const auto& peer) { peer.answer(200, content); });
    Downloader downloader;
    listen(downloader);
    EXPECT_EQ(downloader.createFileTask(server.url(), path, "id")->identifier, "id");
    ASSERT_TRUE(waitFor([&] { return ended(); }));
    EXPECT_EQ(outcome.successes, 1);
    EXPECT_EQ(outcome.soFar, 3'000'000);
    EXPECT_EQ(files.getStringFromFile(path), content);
    EXPECT_THAT(files.listFolder(folder.writable() + "new"), testing::ElementsAre(path));
}

TEST_F(DownloaderTest, keepsTheOldFileWhenItFails)
{
    OddServer server([&](const std::string& request, const auto& peer) {
        if (request.starts_with("GET /short"))
            peer.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this");
        else if (request.starts_with("GET /missing"))
            peer.answer(404, "no such page");
        else if (request.starts_with("GET /large"))
            peer.answer(200, std::string(101, 'x'));
        else
            for (peer.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n"); peer.wait(20);)
                peer.send(request.starts_with("GET /dripping") ? "." : "");
    });
    folder.write(path, "old");
    for (auto [address, code] : std::initializer_list<std::pair<const char*, int>> { { "/short", Downloader::NoAnswer },
             { "/missing", Downloader::BadStatus }, { "/large", Downloader::NoAnswer }, { "/never", Downloader::NoAnswer },
             { "/dripping", Downloader::NoAnswer } }) {
        outcome = {};
        Downloader downloader({ .secondsWithoutProgress = 0.3, .seconds = 1, .bytes = 100 });
        listen(downloader);
        downloader.createFileTask(server.url(address), path);
        ASSERT_TRUE(waitFor([&] { return ended(); })) << address;
        EXPECT_EQ(outcome.code, code) << address;
        EXPECT_EQ(files.getStringFromFile(path), "old");
        EXPECT_THAT(files.listFolder(folder.writable() + "new"), testing::ElementsAre(path));
    }
}

TEST_F(DownloaderTest, isSilentOnceDestroyed)
{
    std::atomic<bool> asked = false, left = false;
    OddServer server([&](const std::string& request, const auto& peer) {
        if (request.starts_with("GET /quick"))
            return peer.answer(200, "quick");
        peer.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nsome");
        asked = true;
        while (peer.wait(20)) { }
        left = true;
    });

    auto downloader = std::make_unique<Downloader>();
    listen(*downloader);
    downloader->createFileTask(server.url("/slow"), path);
    ASSERT_TRUE(waitFor([&] { return asked.load(); }));
    downloader = std::make_unique<Downloader>(); // in place of the old one, for the same file
    downloader->onSuccess = [&](const DownloadTask&) {
        downloader.reset();
        ++outcome.successes;
    };
    downloader->createFileTask(server.url("/quick"), path);
    ASSERT_TRUE(waitFor([&] { return outcome.successes && left; }));
    waitFor([&] { return files.listFolder(folder.writable() + "new").size() == 1; });
    runQueuedFunctions();
    EXPECT_EQ(outcome.errors, 0);
    EXPECT_EQ(files.getStringFromFile(path), "quick");
}

}
