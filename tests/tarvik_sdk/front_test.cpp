/*
 * Drives the SDK through its public entry points, as a game and the Java side would, and checks
 * what it passes on to its services and to the platform. Recording services note each call as a
 * line of text; takeTold() hands over the service lines and takeCalls() the platform calls, and
 * both start empty again afterwards. Work that the SDK puts off is carried out by pass(), so
 * expectations about it come after that call. Clock, server answers and device answers are set by
 * the tests, which makes times and requests exact.
 */
#include "platform/engine/java/jni.h"
#include "src/tarvik_sdk/config/tarvik_server_config.h"
#include "src/tarvik_sdk/core/kiv_music.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/core/upgrade_request.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/tarvik_sdk/recording_services.h"

#include <gmock/gmock.h>
#include <thread>

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// Stands in for the game. The consent callback is stored instead of run, so a test decides when
// the player accepts and can accept twice.
struct Game : TarvikDelegate {
    void tarvikInterstitialAdCallback(std::string text) override { heard = text; }
    void tarvikInterstitialAdOpen() override { }
    void tarvikInterstitialAdClose() override { }
    void showGDPRAcceptTip(std::function<void()> accepted) override { accept = accepted; }

    std::string heard;
    std::function<void()> accept;
};

class Front : public SdkCoreTest {
protected:
    static TarvikSdk& sdk() { return *TarvikSdk::getInstance(); }
    static TarvikFile& file() { return *TarvikFile::getInstance(); }

    // Launches the SDK and throws away the lines of the launch, so a test that begins with it sees
    // what its own steps cause.
    void start()
    {
        sdk().init(&game, 4, 90);
        pass();
        takeTold();
        takeCalls();
    }

    void serveConfig(const std::string& document, int version)
    {
        // The document travels encoded inside the "data" object, and the version beside it is
        // text, not a number.
        const json11::Json data
            = json11::Json::object { { "adJson", tarvik::encodePayload(document) }, { "adVersion", std::to_string(version) } };
        http().answerInstead(
            "/ad-account/gateway.php", { .body = json11::Json(json11::Json::object { { "data", data } }).dump() });
    }

    Game game;
};

TEST_F(Front, startsItsServicesInOrder)
{
    sdk().init(&game, 4, 90);
    // The sequence is compared as a whole, so a service that is added, dropped or moved in the
    // launch fails here.
    EXPECT_EQ(takeTold(),
        (Lines { "ads.addAdSearchPathByUserGroup(90)", "ads.initAdConfig()",
            "ads.checkAdConfigPackageName(com.example.game,ad.json)", "statistics.startTimeMonitor()", "valuation.start()",
            "statistics.setUp(90)", "attribution.requestAllSource()", "statistics.setRetentionGroup(90)",
            "analytics.enableAdFlowLogs()", "ads.setRefreshFacebook(0)", "valuation.readEcpmFromServer()",
            "statistics.reportFirstLaunch(4)", "statistics.setLevelType(4)", "statistics.sendLaunchReports()",
            "analytics.start()", "analytics.confirmLoggingState()", "statistics.resumeRetention()",
            "attribution.session(idfa,com.example.game,1704153000,0)", "attribution.scanUnityEventRevenue()",
            "valuation.sendTotalWorthForEventByGame()", "ads.initGDPR()", "ads.autoCheckPrivacyBanner(0)", "ads.setMuteAd(0)" }));
    EXPECT_EQ(takeCalls(), (Lines { "remoteConfigFetchAndActivate()", "setGameLaunchFinished()" }));

    // The second launch has no delegate and no advertising identifier. It must not report a first
    // launch again, and the missing identifier becomes an error event.
    restart();
    attribution->advertisingId = "";
    sdk().init(nullptr, 4, 90);
    const Lines second = takeTold();
    EXPECT_THAT(second, Not(Contains("statistics.reportFirstLaunch(4)")));
    EXPECT_THAT(second, Contains(HasSubstr("SendSessionEvent_ParaIDFAError_")));
    EXPECT_EQ(file().getLoginGameNum(), 2);
}

TEST_F(Front, withTheEarlyMediationTheRestWaitsForConsent)
{
    package("ad.json", R"({"ad": {"videos": {"bidders": {"applovin": null}}}})");
    EXPECT_FALSE(sdk().isApplovinConfigured());
    sdk().init(&game, 4, 90);
    pass();
    // The launch halts at this call and sends no request. Accepting resumes it with
    // valuation.readEcpmFromServer(), which an ordinary launch reaches without waiting.
    EXPECT_EQ(takeTold().back(), "ads.startBeforeConsent()");
    EXPECT_THAT(takeCalls(), Contains(R"(trackMaxEvent("app_open"))"));
    EXPECT_TRUE(http().takeRequests().empty());

    game.accept();
    EXPECT_EQ(takeTold().front(), "valuation.readEcpmFromServer()");
    game.accept();
    EXPECT_EQ(takeTold(), Lines {}) << "a second tap starts nothing twice";
}

TEST_F(Front, theDelegateHearsJavaOnlyWhileItExists)
{
    // The call comes once before a delegate is set, once while it lives and once after its
    // destruction. The last must reach nobody, since a kept pointer would refer to freed memory.
    // The character needs four bytes in UTF-8 and has to arrive whole.
    const auto tell = [] { vestra::jni::callStatic<void>("common/CallNative", "nativeTarvikInterstitialAdCallback", "🍾"); };
    tell();
    auto shortLived = std::make_unique<Game>();
    sdk().init(shortLived.get(), 0, 0);
    tell();
    EXPECT_EQ(shortLived->heard, "🍾");
    shortLived = nullptr;
    tell();
}

TEST_F(Front, theServersConfigurationCountsOnlyWhenItIsWhole)
{
    const std::string document = R"({"ad":{},"parameters":"{\"IFU\":\"1\",\"FUTPN\":\"store\"}"})";
    serveConfig(document, 7);
    sdk().init(&game, 4, 90);
    pass();
    // Nothing has been stored yet, so the request names version 0. The answer is then stored in
    // decoded form, and its IFU of "1" forces an update to the store named by FUTPN.
    EXPECT_EQ(http().takeRequests().at(0).field("data"),
        R"({"sdkVersion":"3","appVersion":"1","adVersion":"0","packname":"com.example.game","uid":")" + file().getRandomUUID()
            + "\"}");
    EXPECT_EQ(file().getServerConfig(), document);
    EXPECT_THAT(takeCalls(), Contains(R"(forceUpdateGame("store"))"));

    // Asks the server once more and returns the version stored afterwards; 7 therefore means that
    // the answer was refused.
    const auto versionAfterAsking = [this] {
        sdk().requestConfigDataFromServer();
        pass(6);
        return file().getServerConfigAdVersion();
    };
    serveConfig("no JSON", 8);
    EXPECT_EQ(versionAfterAsking(), 7);
    // An answer without adJson, or with a number in its place, is refused just like an empty body
    // or HTML.
    for (const char* body : { "", "<html>", R"({"data": {"adVersion": "8"}})", R"({"data": {"adVersion": "8", "adJson": 5}})" }) {
        http().answerInstead("/ad-account/gateway.php", { .body = body });
        EXPECT_EQ(versionAfterAsking(), 7) << body;
    }
    // An empty object is valid JSON, so version 9 is taken over. The stored document nevertheless
    // remains the earlier one: version and document do not have to change together.
    serveConfig("{}", 9);
    EXPECT_EQ(versionAfterAsking(), 9);
    EXPECT_EQ(file().getServerConfig(), document);
}

TEST_F(Front, booksEachPlayedSecondOnce)
{
    start();
    // Game time is booked as 10 + 30 + 5 = 45 seconds, and 30 of them belong to the level because
    // the last 5 follow its end. The 1000 seconds in the background count for neither.
    sdk().levelEnd(1, 3); // no level was started
    os::clock::shift(10);
    sdk().levelStart(2);
    os::clock::shift(30);
    sdk().levelEnd(2, 1);
    os::clock::shift(5);
    sdk().applicationDidEnterBackground();
    os::clock::shift(1000);
    sdk().applicationWillEnterForeground();
    EXPECT_EQ(file().getGameTotalTimeSec(), 45);
    EXPECT_EQ(file().getLevelTotalTimeSec(), 30);
    EXPECT_EQ(file().getPlayNumForLevel(2), 1);

    // The wall clock jumps back and the level ends a second time without a start. Neither may add
    // or subtract time.
    os::clock::shiftWall(-5000);
    sdk().levelEnd(2, 2);
    EXPECT_EQ(file().getGameTotalTimeSec(), 45);
    EXPECT_EQ(file().getLevelTotalTimeSec(), 30);

    // One uninterrupted stretch is booked with at most 36,000 seconds, so 40,000 more bring the
    // total from 45 to 36,045.
    os::clock::shift(40'000);
    sdk().applicationDidEnterBackground();
    EXPECT_EQ(file().getGameTotalTimeSec(), 36'045);
    EXPECT_EQ(TarvikUserData::getInstance()->getCurPlayGameTimeSec(), 36'045);
}

TEST_F(Front, aPauseUnderAnAdIsNoPauseForAnalytics)
{
    start();
    const auto leaveAndReturn = [] {
        sdk().applicationDidEnterBackground();
        sdk().applicationWillEnterForeground();
        return takeTold();
    };
    // The order is part of the expectation, in both directions. The returning half begins with
    // analytics.onAppResume().
    Lines expected { "ads.onPause()", "statistics.pauseDailyReport()", "valuation.onAppPause()", "ads.pauseTimeCount()",
        "statistics.onPause()", "analytics.onAppPause()", "analytics.pauseCloudLog()", "analytics.onAppResume()",
        "ads.onResume()", "statistics.onResume()", "valuation.onAppResume()", "ads.resumeTimeCount()",
        "statistics.resumeRetention()", "attribution.scanUnityEventLogSend()", "analytics.resumeCloudLog()",
        "hotUpdate.onResume()" };
    EXPECT_EQ(leaveAndReturn(), expected);

    ads->videoShowing = true;
    // With a video showing, just the pair analytics.onAppPause() and onAppResume() drops out. The
    // cloud log lines have other prefixes and stay, as do the lines of the other services.
    std::erase_if(expected, [](const std::string& line) { return line.starts_with("analytics.onApp"); });
    EXPECT_EQ(leaveAndReturn(), expected);
}

TEST_F(Front, writesAShotsRecord)
{
    // Fractions are cut towards zero, so 1.9 becomes 1 and -2.9 becomes -2. The move times of the
    // second shot, "10,20,", lose their final comma in the record.
    statistics->shot = { 1, "", { 1.9F, -2.9F }, { 3, 4 }, 5, 6, 7, 8, 9 };
    sdk().levelShootEnd();
    statistics->shot.number = 2;
    statistics->shot.moveTimes = "10,20,";
    sdk().levelShootEnd();
    EXPECT_EQ(takeTold(),
        (Lines {
            "statistics.onShotEnd(0,0,1,0,@1,-2,3,4,5,6,7,8,9)", "statistics.onShotEnd(0,0,,2,0,10,20@1,-2,3,4,5,6,7,8,9)" }));
}

TEST_F(Front, anUpgradeOpensTheStoreOrMigratesWithoutPrintingIds)
{
    start();
    const auto ask = [this](const std::string& url) {
        // The listener is called on another thread, and the join makes sure that it has returned.
        // No platform call may have happened by then; the work has to wait for pass(). Output is
        // captured around pass() alone.
        std::thread([&] { hotUpdate->listener(url, true); }).join();
        EXPECT_EQ(takeCalls(), Lines {});
        testing::internal::CaptureStdout();
        pass();
        return testing::internal::GetCapturedStdout();
    };
    // Without an address the player is sent to the game's own store entry. With one, the migration
    // prints its query, in which neither the user nor the device identifier may appear.
    ask("");
    EXPECT_EQ(takeCalls(), Lines { R"(showUpdateGameDialog("com.example.game",true))" });
    const std::string printed = ask("https://new.invalid");
    EXPECT_THAT(printed, HasSubstr("查询字符串: app_version=1&level=0&source=app\n"));
    EXPECT_EQ(takeCalls(), Lines {});
}

TEST_F(Front, theMigrationQueryFollowsItsFile)
{
    file().setMaxLevel(12);
    answer("getDeviceName", "A&B 1");
    // With empty content the full default query is built, and "A&B 1" is escaped to A%26B+1. In a
    // file, "dynamic" asks for the current value, here level 12, while other texts are used as
    // they stand. 7.9 is cut to 7, and the boolean and the unknown name "other" are left out. A
    // list in place of the parameters, or a broken file, gives an empty query.
    const std::pair<const char*, std::string> cases[] = {
        { "",
            "user_id=" + file().getRandomUUID()
                + "&level=12&device_id=A%26B+1&app_version=1&timestamp=1704153000&user_group=90" },
        { R"({"migration_params": {"level": "dynamic", "app_version": 7.9, "device_id": true, "user_id": "x", "other": "dynamic"}})",
            "app_version=7&level=12&user_id=x" },
        { R"({"migration_params": []})", "" },
        { "{", "" },
    };
    for (const auto& [content, query] : cases) {
        package("safari_migration_config.json", content);
        EXPECT_EQ(tarvik::migrationQuery(90), query);
    }
}

// Notes whether the game's music would be playing, so each pause and resume shows in one flag.
struct Music : tarvik::KivMusicDelegate {
    void pauseGameMusic() override { playing = false; }
    void resumeGameMusic() override { playing = true; }
    bool isGameMuted() override { return muted; }

    bool playing = true, muted = false;
};

TEST_F(Front, musicGivesWayToAdsAndOtherApplications)
{
    // In these rows ads are muted when the game is muted or another application plays. Music
    // returns after an ad if the game is not muted and either nothing else plays or playing
    // together is allowed.
    const struct {
        bool muted, otherMusic, playWithOther, playsAfterAd, adsMuted;
    } cases[] = {
        { false, false, false, true, false },
        { true, false, true, false, true },
        { false, true, false, false, true },
        { false, true, true, true, true },
    };
    tarvik::KivMusic& arbiter = *tarvik::KivMusic::getInstance();
    Music music;
    arbiter.delegate = &music;
    for (const auto& one : cases) {
        music.muted = one.muted;
        answer("is3rdAppMusicPlaying", one.otherMusic ? "true" : "false");
        arbiter.playWithOtherAppMusic = one.playWithOther;
        arbiter.onGameLaunch();
        EXPECT_EQ(takeTold(), Lines { one.adsMuted ? "ads.setMuteAd(1)" : "ads.setMuteAd(0)" });
        // An ad pauses the music in each row; the rows differ in what happens after it closes.
        arbiter.onAdShowStart();
        EXPECT_FALSE(music.playing);
        arbiter.onAdShowClosed();
        EXPECT_EQ(music.playing, one.playsAfterAd);
    }

    // The last row left another application playing. Becoming active twice therefore mutes the ads
    // once, and the second call adds nothing.
    sdk().applicationDidBecomeActive();
    sdk().applicationDidBecomeActive();
    EXPECT_EQ(takeTold(), Lines { "ads.setMuteAd(1)" }) << "only the change counts";
    music.muted = true;
    answer("is3rdAppMusicPlaying", "false");
    sdk().applicationDidBecomeActive();
    EXPECT_EQ(takeTold(), Lines {}) << "a muted game never unmutes its ads";
}

}
