#include "platform/base/errand.h"
#include "platform/base/singleton.h"
#include "platform/engine/net/http_client.h"
#include "src/tarvik_sdk/report/game_tool_net.h"
#include "src/tarvik_sdk/report/server_send_controller.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/tarvik_sdk/recording_services.h"

#include <thread>

using backend::Answer;
using namespace std::chrono_literals;

namespace {

constexpr char failed[] = "NETWORK_FAIL";

class Requests : public SdkCoreTest {
protected:
    ~Requests() override { vestra::HttpClient::getInstance()->setTimeouts(30, 60); }

    static TarvikNet& net() { return *TarvikNet::getInstance(); }

    TarvikNet::Callback collect()
    {
        return [this](const std::string& text) { heard.push_back(director->isEngineThread() ? text : "another thread"); };
    }

    Lines heard;
};

TEST_F(Requests, everyKindOfServerEndsInOneCallback)
{
    vestra::HttpClient::getInstance()->setTimeouts(5, 1);
    const std::string accepted = R"({"status":1})";
    const struct {
        const char* server;
        Answer answer;
        std::string outcome;
        size_t attempts;
    } cases[] = {
        { "right", { .body = accepted }, accepted, 1 },
        { "late", { .body = accepted, .delay = 200ms }, accepted, 1 },
        { "refusing", { .body = R"({"status":0})" }, failed, 2 },
        { "status as text", { .body = R"({"status":"1"})" }, failed, 2 },
        { "no JSON", { .body = "\xff<html>" }, failed, 2 },
        { "error", { .status = 500, .body = accepted }, failed, 2 },
        { "another success code", { .status = 201, .body = accepted }, failed, 2 },
        { "no HTTP", { .body = "\x01garbage\r\n\r\n", .form = Answer::Form::Raw }, failed, 2 },
        { "breaking off", { .body = "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\n" + accepted, .form = Answer::Form::Raw },
            failed, 2 },
        { "silent", { .form = Answer::Form::Silence }, failed, 2 },
    };
    for (const auto& one : cases) {
        http().answerInstead("/house-ads/gateway.php", one.answer);
        net().sendHttp(NET_ACT::HouseAdList, "payload", collect(), 1, 1);
        pass(3);
        EXPECT_EQ(std::exchange(heard, {}), Lines { one.outcome }) << one.server;
        EXPECT_EQ(http().takeRequests().size(), one.attempts) << one.server;
    }
}

TEST_F(Requests, framesGoOnWhileTheServerIsSilent)
{
    os::Errand::setOrdered(false); // as in play
    vestra::HttpClient::getInstance()->setTimeouts(5, 1);
    http().answerInstead("/report/gateway.php", { .form = Answer::Form::Silence });
    net().sendHttp(NET_ACT::UserInfo, "", collect(), 0, 0);
    int frames = 0;
    for (; heard.empty() && frames < 3000; ++frames) {
        pass(0.05F);
        std::this_thread::sleep_for(5ms);
    }
    EXPECT_GT(frames, 5);
    EXPECT_EQ(heard, Lines { failed });
}

TEST_F(Requests, resendsKeepTheirDistanceAndTheirBody)
{
    http().answerInstead("/retention/gateway.php", { .status = 503 });
    net().post(NET_ACT::Retention, std::string("act=304\0cut", 11), collect(), 3, 5);
    net().sendHttpDyTime(NET_ACT::DailyRetention, "1]", nullptr, 0, 20);
    pass(4.5);
    EXPECT_EQ(http().takeRequests().size(), 1);
    pass(1);
    const auto second = http().takeRequests();
    ASSERT_EQ(second.size(), 1);
    EXPECT_EQ(second[0].method + " " + second[0].body, "POST act=304");

    http().answerInstead("/retention/gateway.php", { .body = "" });
    pass(20);
    EXPECT_EQ(heard, Lines { "" }) << "this act takes any body";
    const auto rest = http().takeRequests();
    ASSERT_EQ(rest.size(), 2);
    EXPECT_EQ(rest[1].query, "act=305&data=[1]");
}

TEST_F(Requests, anActWithoutAnAddressFails)
{
    EXPECT_EQ(net().getUrl(NET_ACT::DayData), "");
    EXPECT_EQ(GameToolNet::getInstance()->getUrl(NET_ACT::AdVipUser), "");
    net().sendHttp(NET_ACT::DayData, "https://report.invalid/report/gateway.php", collect(), 1, 0);
    EXPECT_EQ(heard, Lines {}) << "never inside the call";
    pass(1);
    EXPECT_EQ(heard, Lines { failed });
    EXPECT_TRUE(http().takeRequests().empty());
}

TEST_F(Requests, packedAnswersAreInflatedWhole)
{
    const std::string longAnswer = R"({"status":1,"info":")" + std::string(50'000, 'x') + "\"}";
    const std::tuple<NET_ACT, std::string, std::string> cases[] = {
        { NET_ACT::DayData, tarvik::gzip(longAnswer), longAnswer },
        { NET_ACT::DayData, tarvik::gzip(R"({"status":0})"), failed },
        { NET_ACT::DayData, R"({"status":1})", failed },
        { NET_ACT::Props, "not packed", "" },
    };
    for (const auto& [act, body, outcome] : cases) {
        http().answerInstead("/statistics/gateway.php", { .body = body });
        GameToolNet::getInstance()->sendHttp(act, GameToolNet::encrypt("report"), collect(), 0, 5);
        pass();
        EXPECT_TRUE(std::exchange(heard, {}) == Lines { outcome }) << outcome.substr(0, 20);
        EXPECT_EQ(tarvik::decodePayload(http().takeRequests().at(0).field("data")), "report");
    }
}

TEST_F(Requests, nothingCallsBackAfterTheClientHasGone)
{
    net().sendHttpDyTime(NET_ACT::UserInfo, "", collect(), 0, 1);
    net().sendHttp(NET_ACT::UserInfo, "", collect(), 0, 0);
    os::resetSingletons();
    pass(2);
    EXPECT_EQ(heard, Lines {});
}

TEST_F(Requests, anAddressIsDownloadedOnceAtATime)
{
    const std::string url = "https://files.invalid/files/a.zip", path = folder.writable() + "ads/a.zip";
    http().answerInstead("/files/", { .status = 404 });
    const auto tryAgain = [&](const std::string& text) {
        heard.push_back(text);
        if (text != "DOWNLOAD_FAIL")
            return;
        http().answerInstead("/files/", { .body = "bundle" });
        EXPECT_TRUE(net().downloadFile(url, path, collect()));
    };
    EXPECT_TRUE(net().downloadFile(url, path, tryAgain));
    EXPECT_FALSE(net().downloadFile(url, path, [](const std::string&) { ADD_FAILURE(); }));
    pass();
    heard.erase(std::unique(heard.begin(), heard.end()), heard.end());
    EXPECT_EQ(std::exchange(heard, {}), (Lines { "DOWNLOAD_FAIL", "DOWNLOAD_PROGRESS100.00", "DOWNLOAD_SCUESS" }));
    EXPECT_EQ(vestra::FileUtils::getInstance()->getStringFromFile(path), "bundle");

    GameToolNet::getInstance()->downloadFile(url, path, collect());
    pass();
    EXPECT_EQ(heard, Lines { "DOWNLOAD_SCUESS" });
}

TEST_F(Requests, olderInstallationsReportLessOften)
{
    const struct {
        int day, sinceLast;
        bool allowed;
    } cases[] = { { 2, 1, true }, { 3, 299, false }, { 5, 300, true }, { 6, 599, false }, { 6, 600, true }, { -1, 9999, false } };
    for (const auto& [day, sinceLast, allowed] : cases) {
        const int now = (100 + day) * 86400;
        EXPECT_EQ(ServerSendController::isSendCheckOk(now - sinceLast, 100, now), allowed) << day;
    }

    ServerSendController controller;
    os::clock::shift(6 * 86400);
    controller.onSendSuccess(ServerSendController::RETAINED);
    EXPECT_TRUE(controller.isSendCheckOk(ServerSendController::GT_USER));
    ads->interstitialShowing = true;
    controller.resetAllOnPause();
    EXPECT_FALSE(controller.isSendCheckOk(ServerSendController::RETAINED));
    ads->interstitialShowing = false;
    controller.resetAllOnPause();
    EXPECT_TRUE(controller.isSendCheckOk(ServerSendController::RETAINED));
}

}
