// Analytics, attribution and statistics, from the SDK's start to what the servers receive.
#include "app/backend/answers/ad_servers.h"
#include "app/backend/answers/cloud_log_answers.h"
#include "app/backend/backend.h"
#include "app/backend/true_time.h"
#include "platform/base/errand.h"
#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/storage/sqlite_manager.h"
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/analytics/ad_flow_log.h"
#include "src/tarvik_sdk/analytics/ga_game_custom.h"
#include "src/tarvik_sdk/attribution/ad_source_data.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/cloud_log/cloud_log.h"
#include "src/tarvik_sdk/conversion/admob_network.h"
#include "src/tarvik_sdk/conversion/idfa_tool.h"
#include "src/tarvik_sdk/conversion/unity_event_manager.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/core/tarvik_tool.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/statistics/level_statistics.h"
#include "src/tarvik_sdk/statistics/tarvik_retained.h"
#include "src/tarvik_sdk/statistics/user_behavior_data.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "tests/support/idle_services.h"
#include "tests/support/log_lines.h"
#include "tests/support/sdk_fixture.h"

#include <gmock/gmock.h>
#include <thread>

namespace reports_test {

using gtuser2::GTUser;
using json11::Json;
using kivcore::parseJson;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr char uploadPath[] = "/v2/entries:write", statisticsPath[] = "/statistics/gateway.php";

// Runs the real analytics, attribution and statistics against the backend's servers. A test
// launches the SDK, plays or moves the clock, and then looks at the requests that arrived.
class Reports : public SdkTest {
protected:
    void SetUp() override
    {
        SdkTest::SetUp();
        // The servers and the packaged key have to be there before launch(), which the tests call
        // themselves so that they can prepare answers and stored values first.
        backend::serveCloudLog(servers());
        package("token-key.pem", servers().keys().tokenKey());
    }

    // Ads and valuation are made idle before init, so they add nothing to the reports. It is
    // needed again after each restart. The two sevens come back in some reports, for example as
    // the last retention value.
    void launch()
    {
        tarvik::services().ads = std::make_unique<tarvik::IdleAdService>();
        tarvik::services().valuation = std::make_unique<tarvik::IdleValuationService>();
        TarvikSdk::getInstance()->init(nullptr, 7, 7);
        pass(0.6F);
    }

    // The clock jumps between start and end, so the level's time is the given seconds, or one more
    // when the frames passed meanwhile cross a full second. That is why expectations read 3[01]
    // for 30. The single counter of 12 is the level's moves.
    void play(int level, int seconds, LEVEL_STATE end)
    {
        TarvikLevelStatistics::getInstance()->levelStart_statistics(7, level, true);
        pass();
        os::clock::shift(seconds);
        TarvikLevelStatistics::getInstance()->levelEvent({ .levelType = 7, .level = level, .state = end, .counters = { 12 } });
        pass();
    }

    // Since the last forget().
    std::vector<backend::Request> sent(const std::string& path, const std::string& act = "")
    {
        // Taking the requests empties the server's list, so they are collected here and every
        // later call can still find them.
        std::ranges::copy(http().takeRequests(), std::back_inserter(requests));
        std::vector<backend::Request> found = requests;
        // Without an act, only requests whose act field is empty are found.
        std::erase_if(found, [&](const auto& request) { return request.path != path || request.field("act") != act; });
        return found;
    }

    // Some reports send a plain JSON array of one element, the others an encoded payload; the
    // first character tells which. If nothing was sent, the empty text decodes to an empty text.
    Json lastPayload(const std::string& path, const std::string& act)
    {
        const std::string data = sent(path, act).empty() ? "" : sent(path, act).back().field("data");
        return data.starts_with('[') ? parseJson(data).array_items().at(0) : parseJson(tarvik::decodePayload(data));
    }

    // An event that was sent twice is listed twice, which the tests against repetition rely on.
    // Refused uploads count too, so a test that wants only accepted ones calls forget() once the
    // server accepts again.
    Lines uploaded(const std::string& prefix)
    {
        Lines names;
        for (const backend::Request& request : sent(uploadPath)) {
            const Json body = parseJson(request.body);
            for (const Json& entry : body["entries"].array_items()) {
                if (const std::string& name = entry["jsonPayload"]["event_name"].string_value(); name.starts_with(prefix))
                    names.push_back(name);
            }
        }
        return names;
    }

    // Coming back to the foreground starts an upload of the waiting events; the time passed
    // afterwards lets it finish.
    void flush()
    {
        kivlog::onResume();
        pass(0.4F);
    }

    // Both places must be emptied, or requests not yet fetched would turn up in the next call of
    // sent().
    void forget()
    {
        http().takeRequests();
        requests.clear();
    }

    // Everything taken from the server since the last forget(), in order of arrival.
    std::vector<backend::Request> requests;
};

TEST_F(Reports, aWonLevelReachesEveryServerWithItsFigures)
{
    launch();
    play(1, 30, LEVEL_STATE::Finish);
    flush();
    EXPECT_THAT(uploaded("ANA_kLevel"), ElementsAre("ANA_kLevelStart", "ANA_kLevelStart", "ANA_kLevelEnd"));
    EXPECT_THAT(uploaded("ANA_kRegistUser"), testing::SizeIs(1));
    EXPECT_THAT(sent(uploadPath).back().body, HasSubstr(R"("level_id":"1","level_time":"30")"));

    const Json level = lastPayload("/level-statistics/gateway.php", "203");
    // The attempt's time stands here twice, then the 12 moves, then 22 counters that play() left
    // at zero.
    EXPECT_THAT(level["f"].dumpCompact(), testing::MatchesRegex(R"(\[1,[0-9]+,7,2,1,3[01],3[01],12(,0){22}\])"));
    EXPECT_EQ(level["g"].array_items().size(), 24U);
    EXPECT_TRUE(level["h"].is_null()) << "the device's details were confirmed before";
    EXPECT_THAT(lastPayload(statisticsPath, "113")["days"]["0"].string_value(),
        testing::MatchesRegex(R"(1,3[01],1,2,1,0,0,0,0.000,0,0,0\*0\*0\|1\*1\*30,N,-1\*0)"));
    const Json retention = lastPayload("/retention/gateway.php", "304")["i"];
    EXPECT_EQ(retention.array_items().size(), 76U);
    EXPECT_EQ(retention[68], Json(1)) << "levels won";
    EXPECT_EQ(retention[75], Json(7));
    EXPECT_EQ(LevelActionStatistics::getInstance()->getLevelCountInDay(), 1);
}

TEST_F(Reports, storedEventsOutliveRefusalsAndAKillDuringTheirUpload)
{
    // Launched while the server still accepts, so only what comes later is refused.
    launch();
    http().answerInstead(uploadPath, { .status = 503 });
    kivlog::sendEvent("test_kept");
    flush();
    // The kill comes after 0, 0.05, 0.1 and 0.15 seconds of the upload, to meet it in different
    // stages.
    for (int frames = 0; frames <= 3; ++frames) {
        kivlog::onResume();
        pass(0.05F * frames);
        // Lets the workers finish first, as they could otherwise use singletons that are being
        // removed.
        ASSERT_TRUE(os::Errand::awaitAll());
        // Stands for the killed process: what was held only in memory is gone, and the next launch
        // has just the storage.
        os::resetSingletons();
        launch();
    }
    http().answerAsUsual();
    // Drops the refused attempts, which would otherwise count as arrivals of the same event.
    forget();
    flush();
    // The second flush would send the event again if its acceptance had not been noted.
    flush();
    EXPECT_THAT(uploaded("test_"), ElementsAre("test_kept"));
}

TEST_F(Reports, whatIsAcceptedInTheBackgroundIsNotSentAgain)
{
    launch();
    kivlog::sendEvent("test_last");
    // Going to the background uploads too, and here the server accepts it.
    kivlog::onPause();
    ASSERT_TRUE(os::Errand::awaitAll()); // No frame follows, and the system ends the game.
    os::resetSingletons();
    launch();
    flush();
    // Without a frame after the answer, the acceptance has to be stored by then without one, or
    // the second run would send the event a second time.
    EXPECT_THAT(uploaded("test_"), ElementsAre("test_last"));
}

TEST_F(Reports, refusedPausesPushNoEventOutOfTheStorage)
{
    constexpr size_t count = 100;
    launch();
    http().answerInstead(uploadPath, { .status = 503 });
    for (size_t number = 0; number < count; ++number)
        kivlog::sendEvent("test_" + std::to_string(number));
    // Each pause tries an upload and is refused, so all hundred events have to stay stored through
    // five attempts.
    for (int pauses = 0; pauses < 5; ++pauses) {
        kivlog::onPause();
        pass();
    }
    http().answerAsUsual();
    forget();
    flush();
    const Lines names = uploaded("test_");
    EXPECT_EQ(names.size(), count);
    // As many names as events and as many different names: each event arrives exactly once.
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), count);
}

// The other tests let the workers take turns. Here they run freely, as in play.
TEST_F(Reports, pausesAmongUploadsAndRefusalsLoseNoEvent)
{
    constexpr size_t count = 120;
    launch();
    http().answerInstead(uploadPath, { .status = 503 });
    // The workers now run at the same time as the test, so results depend on the timing and the
    // checks below must hold for any order.
    os::Errand::setOrdered(false);
    for (size_t number = 0; number < count; ++number) {
        kivlog::sendEvent("test_" + std::to_string(number));
        // The first sixty events and more meet refusals, the rest a server that accepts.
        // Forgetting comes before the change of answers: the other way round, an upload accepted
        // in between would be forgotten and its events missed below.
        if (number == count / 2) {
            forget();
            http().answerAsUsual();
        }
        // Resumes fall on every third event and pauses on every seventh, so both meet at 0, 21, 42
        // and so on and mix in changing distances between those.
        if (number % 3 == 0)
            kivlog::onResume();
        if (number % 7 == 0)
            kivlog::onPause();
        pass(0.05F);
    }
    // A set, so an event that arrives twice is no failure here; only a lost one is.
    std::set<std::string> arrived;
    // Gives up after 300 rounds of at least 50 milliseconds, some 15 seconds.
    for (int waits = 0; arrived.size() < count && waits < 300; ++waits) {
        // Free workers need real time, which passing frames on the test's clock does not give
        // them.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        flush();
        std::ranges::copy(uploaded("test_"), std::inserter(arrived, arrived.end()));
    }
    EXPECT_EQ(arrived.size(), count);
}

TEST_F(Reports, withoutATokenTheNewestFourHundredEventsWait)
{
    // Set before the launch, so no usable token is ever received and nothing can be uploaded.
    http().answerInstead("/token", { .body = "garbage" });
    launch();
    // Ten more than are kept: the oldest ten give way, so the first survivor is test_11.
    for (int number = 1; number <= 410; ++number)
        kivlog::sendEvent("test_" + std::to_string(number));
    kivlog::onPause();
    pass();
    EXPECT_TRUE(sent(uploadPath).empty());
    // A token can be had from now on, and the next flush sends what waited.
    http().answerAsUsual();
    flush();
    const Lines names = uploaded("test_");
    ASSERT_EQ(names.size(), 400U);
    EXPECT_EQ(names.front(), "test_11");
}

TEST_F(Reports, aPurchaseIsKeptUntilItIsConfirmedAndSentOnce)
{
    constexpr float longerThanAllResends = 20;
    // Lists the product of each purchase record received, in order, so a purchase sent again shows
    // as a second entry.
    const auto purchases = [this] {
        Lines products;
        for (const backend::Request& request : sent(statisticsPath, "114")) {
            const Json body = parseJson(tarvik::decodePayload(request.field("data")));
            for (const Json& record : body["props"].array_items())
                products.push_back(record["pid"].dump());
        }
        return products;
    };
    launch();
    // An answer that cannot be read is no confirmation, so the purchase has to stay in the storage
    // over the restart.
    http().answerInstead(statisticsPath, { .body = "garbage" });
    GTUser::getInstance()->purchase(1, 11, 1.99F, 4, { { 7, 1 }, { 3, 2 } }, 0, 0);
    restart();
    http().answerAsUsual();
    forget();
    launch();
    EXPECT_THAT(purchases(), ElementsAre("11")) << "the start sends it";
    // The pairs { 7, 1 } and { 3, 2 } give their second numbers in the order passed, not sorted by
    // the first. The price is a float widened to a double, hence the digits after 1.99.
    EXPECT_THAT(lastPayload(statisticsPath, "114")["props"].dumpCompact(),
        testing::AllOf(HasSubstr(R"("gais":[1,2])"), HasSubstr(R"("pm":1.9900000095367432)")));
    EXPECT_EQ(lastPayload(statisticsPath, "111")["props"].array_items().size(), 2U);

    http().answerInstead(statisticsPath, { .body = "garbage" });
    GTUser::getInstance()->purchase(1, 12, 5, 4, {}, 0, 0);
    // By now the resends have ended without success, so the purchase waits for another occasion.
    pass(longerThanAllResends);
    http().answerAsUsual();
    forget();
    GTUser::getInstance()->updatePropNum(1, 7, -1, 4, {}, 0, 0);
    pass();
    EXPECT_THAT(purchases(), ElementsAre("12")) << "the next change of a prop sends it";
    GTUser::getInstance()->purchase(1, 13, 5, 4, {}, 0, 0);
    GTUser::getInstance()->updatePropNum(1, 7, -1, 4, {}, 0, 0);
    pass();
    // Product 12 was confirmed by its last sending, so neither the next purchase nor the next
    // change repeats it.
    EXPECT_THAT(purchases(), ElementsAre("12", "13"));
    // After the last confirmation nothing is left waiting.
    EXPECT_EQ(tarvik::userDefaults().getStringForKey("user_data_gt_unsendList_purchase_203"), "");
    // Three purchases, however often they were sent.
    EXPECT_EQ(lastPayload(statisticsPath, "113")["tpc"], Json(3));
}

TEST_F(Reports, theFirstReportsOfALaunchTellOfTheAdsShownBefore)
{
    backend::serveAds(servers());
    // Calls init directly, as launch() would put the idle ad service in the place of the real one.
    TarvikSdk::getInstance()->init(nullptr, 7, 7);
    pass();
    ad::worth().hasDisplayPlacementWithPrice("inter_admob_1", ad::AdType_Interstitial_Admob, "AdType_Interstitial_Admob", 10);
    restart();
    // The display now belongs to the day before, and the new launch has to report it.
    os::clock::shift(tarvik::secondsPerDay);
    forget();
    TarvikSdk::getInstance()->init(nullptr, 7, 7);
    pass();
    // The first report of each kind is looked at, not the last: a later one could be right even if
    // the launch had reported before the figures were loaded.
    const std::vector<backend::Request> daily = sent(statisticsPath, "113"), retention = sent("/retention/gateway.php", "304");
    ASSERT_FALSE(daily.empty());
    ASSERT_FALSE(retention.empty());
    // One display, and its price of 10 appears as 10000.
    EXPECT_THAT(tarvik::decodePayload(daily.front().field("data")), HasSubstr("|36:1|37:10000|"));
    EXPECT_EQ(parseJson(retention.front().field("data"))[0]["i"][55].int_value(), 1) << "interstitials";
}

TEST_F(Reports, everyReportHoldsTheDaysThatAreNotConfirmed)
{
    constexpr int dayCount = 13; // The names of the days stand in another order than the days: "10" before "2".
    // No report is ever confirmed, so each day stays in the reports after it.
    http().answerInstead(statisticsPath, { .status = 503 });
    launch();
    for (int day = 0; day < dayCount; ++day) {
        os::clock::freeze(startTime + day * tarvik::secondsPerDay);
        // Every day gets its own figure, so a day stored under another's number would show.
        GTUser::getInstance()->userCostGem(day);
        pass();
        const Json days = lastPayload(statisticsPath, "113")["days"];
        ASSERT_EQ(days.object_items().size(), day + 1U);
        EXPECT_THAT(days[std::to_string(day)].string_value(), HasSubstr(",0.000,0," + std::to_string(day) + ","));
    }
    // The clock still stands on the last day, so the count stays at thirteen, but the earlier days
    // must now come from the storage.
    restart();
    forget();
    launch();
    GTUser::getInstance()->userCostGem(1);
    pass();
    const Json days = lastPayload(statisticsPath, "113")["days"];
    EXPECT_EQ(days.object_items().size(), size_t { dayCount });
    EXPECT_THAT(days["2"].string_value(), HasSubstr(",0.000,0,2,"));
}

// The change on the earlier day is only stored, so no report is made of it before the date is right again.
TEST_F(Reports, aPastDayThatChangedWhileThePhonesDateWasBackIsReportedAsItIs)
{
    http().answerInstead(statisticsPath, { .status = 503 });
    launch();
    os::clock::freeze(startTime + tarvik::secondsPerDay);
    GTUser::getInstance()->userGotGem(1);
    // The date goes back to a day that already has a later one after it, and the click is booked
    // there.
    os::clock::freeze(startTime);
    GTUser::getInstance()->clickPlacement("banner");
    os::clock::freeze(startTime + tarvik::secondsPerDay);
    // This change makes the report, which has to contain the earlier day with its click and not a
    // text made of that day before.
    GTUser::getInstance()->userGotGem(1);
    pass();
    EXPECT_THAT(lastPayload(statisticsPath, "113")["days"]["0"].string_value(), HasSubstr("banner*0*0*0*1*0"));
}

class ReportsInZones : public Reports, public testing::WithParamInterface<const char*> { };
// In these POSIX names the sign counts westward: "EAST-9" is nine hours ahead of UTC and "WEST+8"
// eight hours behind.
INSTANTIATE_TEST_SUITE_P(, ReportsInZones, testing::Values("UTC", "EAST-9", "WEST+8"));

TEST_P(ReportsInZones, aWeekOfKilledRunsIsBookedDayByDay)
{
    setenv("TZ", GetParam(), 1);
    // Makes the C library take over the changed variable; without it the old zone could stay in
    // use.
    tzset();
    for (int day = 0; day < 7; ++day) {
        // Each run starts a day and a minute after the one before.
        os::clock::freeze(startTime + day * (tarvik::secondsPerDay + 60));
        launch();
        play(day + 1, 10, LEVEL_STATE::Finish);
        pass(5);
        restart();
    }
    // The second run on the seventh day, hence the session "6_1" below: day 6, second session,
    // both counted from 0.
    launch();
    const Json days = lastPayload(statisticsPath, "113")["days"];
    EXPECT_TRUE(days["2"].is_null()) << "three later days have settled it";
    // Day 3 is the day of level 4, as play() is given day + 1.
    EXPECT_THAT(days["3"].string_value(), HasSubstr(",4*1*10,N,3*1"));
    // One bit for each day after the first launch, the lowest for the first: six later days set
    // six bits.
    EXPECT_EQ(lastPayload("/retention/gateway.php", "304")["i"][2], Json(0b111111));
    // Six days are over by now, and each was reported once.
    EXPECT_EQ(sent("/retention/gateway.php", "305").size(), 6U);
    // Only time that passes in frames counts; the ten seconds by which play() moves the clock do
    // not.
    EXPECT_EQ(tarvik::userDefaults().getStringForKey("GameLoginAndPlayTimeVector"), "[5, 5, 5, 5, 5, 5, 5]");
    EXPECT_EQ(GameTimeDataMonitor::getInstance()->getCurrentSessionId(), "6_1");

    os::clock::shift(600); // past midnight in UTC only
    // In UTC day 7 has begun without a level. In the other zones midnight is hours away, so it is
    // still day 6 with its one level.
    const bool isUtc = GetParam() == std::string("UTC");
    EXPECT_EQ(GTUser::getInstance()->getTodayIndex(), isUtc ? 7 : 6);
    EXPECT_EQ(LevelActionStatistics::getInstance()->getLevelCountInDay(), isUtc ? 0 : 1);
    EXPECT_EQ(LevelActionStatistics::getInstance()->getLevelFinishedDays(), 7);
}

TEST_F(Reports, theDayOnWhichDaylightSavingBeginsIsOneDay)
{
    constexpr int saturdayNight = 1'711'837'800; // 2024-03-30 23:30 in this zone; the Sunday has 23 hours
    // One hour ahead of UTC, and two from the last Sunday of March to the last one of October.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    os::clock::freeze(saturdayNight);
    launch();
    // After 1 hour it is Sunday 00:30. After 23 hours it is Sunday 23:30, since the clocks skipped
    // an hour, and after 24 it is already Monday 00:30. Counting elapsed seconds in whole days
    // would therefore be wrong at the last step.
    for (const auto& [hours, day] : { std::pair(1, 1), std::pair(23, 1), std::pair(24, 2) }) {
        os::clock::freeze(saturdayNight + hours * 3600);
        play(hours, 10, LEVEL_STATE::Finish);
        EXPECT_EQ(GTUser::getInstance()->getTodayIndex(), day);
        EXPECT_EQ(TarvikTool::getIntervalDayForFirstLaunchByRealDate(), day);
        // Sunday has two levels at its second visit; the other visits find just the one played
        // there.
        EXPECT_EQ(LevelActionStatistics::getInstance()->getLevelCountInDay(), hours == 23 ? 2 : 1);
    }
}

TEST_F(Reports, theRetentionThatAnOlderVersionKeptIsGoneOnWith)
{
    // Days are counted from 1970, and the first login lies forty days back.
    constexpr int today = startTime / tarvik::secondsPerDay, firstDay = today - 40, serversFirstSecond = 1'700'000'000;
    const std::string yesterday = std::to_string(today - 1);
    // These are written before the launch, which takes them over.
    for (const auto& [key, value] : std::map<std::string, int> { { "ReturnFirstVersionCode", 3 },
             { "ReturnClientLoginDay2", firstDay }, { "ReturnServerLoginDate2", serversFirstSecond },
             { "ReturnLastLoginDay", today - 1 }, { "ReturnUseTime_" + yesterday, 600 }, { "ReturnLoginDay_" + yesterday, 2 } })
        TarvikPlatform::setIntForKey(key, value);
    launch();
    // Yesterday is 39 days after the first login, so the server's time for it is its first second
    // plus 39 days.
    constexpr int serversYesterday = serversFirstSecond + 39 * tarvik::secondsPerDay;
    EXPECT_EQ(lastPayload("/retention/gateway.php", "305")["i"].dump(),
        Json(Json::array { today, serversYesterday, 600, 2, 7 }).dump());
    const Json report = lastPayload("/retention/gateway.php", "304")["i"];
    // Day 1 is bit 0, so day 40 is bit 39, and 39 - 32 = 7 is its place in the second word of 32
    // bits.
    EXPECT_EQ(report[3], Json(1 << 7)) << "the fortieth day is in the second word";
    EXPECT_EQ(report[12], Json(3)) << "the first version";

    restart();
    // A changed old value must have no effect, as the figures have been taken over already.
    TarvikPlatform::setIntForKey("ReturnUseTime_" + yesterday, 999);
    launch();
    EXPECT_EQ(TarvikRetained::getInstance()->getUseSecForDay(today - 1), 600) << "imported once only";
}

TEST_F(Reports, aRunWithThePhonesDateAheadHoldsBackNeitherRetentionNorRevenue)
{
    constexpr int tomorrow = startTime + tarvik::secondsPerDay;
    // Gives the player a channel, unityads, for the revenue events to be sent to.
    http().answerInstead(
        "/ad-tracking/gateway.php?act=114", { .body = R"({"status":1,"data":["unityads","x","c","r","g","5"]})" });
    launch();
    // First a run more than a year ahead, then one on the true next day, when the stored date lies
    // far in the future.
    for (const int date : { tomorrow + 365 * tarvik::secondsPerDay, tomorrow }) {
        restart();
        forget();
        // Shifts by the difference to the present reading, so the second round moves the date back
        // by a year.
        os::clock::shiftWall(date - os::clock::seconds());
        launch();
        UnityEventManager::GetUnityEventManager()->UnityPurchaseEventCountEcpm(2.5F);
        pass(3);
        EXPECT_EQ(sent("/v1/events").back().field("event"), "ad_revenue");
    }
    // Only bit 0 is set: the run with the wrong date left no mark of its own.
    EXPECT_EQ(lastPayload("/retention/gateway.php", "304")["i"][2], Json(1)) << "the first day after the first launch";
}

TEST_F(Reports, aFirstLaunchWithThePhonesDateAheadIsMendedOnceTheDateIsConfirmed)
{
    constexpr int year = 365 * tarvik::secondsPerDay, halfADay = tarvik::secondsPerDay / 2;
    // Sets the phone's date relative to the true time, runs once, and reads the first launch after
    // the restart, so the result is what was stored.
    const auto firstLaunchAfterARun = [&](int secondsAhead) {
        backend::setPhoneDate(backend::trueSeconds() + secondsAhead);
        launch();
        TarvikSdk::getInstance()->applicationDidEnterBackground();
        restart();
        return TarvikFile::getInstance()->getFirstLaunchSec();
    };
    // In the first run nothing has corrected the date yet, so the wrong one is kept.
    EXPECT_EQ(firstLaunchAfterARun(year), startTime + year);
    const int mended = firstLaunchAfterARun(0);
    // The run with the right date moved the first launch back to the true time, give or take the
    // seconds passed.
    EXPECT_LT(mended, startTime + 10);
    // Once mended the value stays, even when the phone's date is behind by a year or half a day.
    for (const int secondsBehind : { year, halfADay, 0 })
        EXPECT_EQ(firstLaunchAfterARun(-secondsBehind), mended);
    launch();
    EXPECT_EQ(GTUser::getInstance()->getTodayIndex(), 0);
}

TEST_F(Reports, theOldTableIsConvertedOrKept)
{
    // The old table names a level as one text, "3_25", for type 3 and level 25. The table
    // level_actionNew stands in the way of the conversion with a column of another name.
    SQLiteManager::getInstance()->run("CREATE TABLE level_action (start_time, end_time, level_id, end_state, play_time);"
                                      "INSERT INTO level_action VALUES (100, 130, '3_25', 2, 30), (200, 230, '3_26', 0, 30);"
                                      "CREATE TABLE level_actionNew (obstacle);");
    // Creating the object starts the conversion. It fails on the obstacle, and both old rows must
    // still be there.
    LevelActionStatistics::getInstance();
    EXPECT_EQ(SQLiteManager::getInstance()->getDataCount("SELECT * FROM level_action"), 2);
    SQLiteManager::getInstance()->run("DROP TABLE level_actionNew");
    // The next start tries again, now with the way free.
    restart();
    EXPECT_THAT(LevelActionStatistics::getInstance()->_queryLevelAction(0, 99),
        ElementsAre(LevelAction { 25, 3, 100, 130, LEVEL_STATE::Finish, 30 }));
}

TEST_F(Reports, hostileAttributionTextsStayInTheirFieldsAndABetterSourceOverrules)
{
    http().answerInstead(
        "/ad-tracking/gateway.php?act=114", { .body = R"({"status":1,"data":["unityads","x","c&game_id=evil #","r","g","5"]})" });
    launch();
    UnityEventManager::GetUnityEventManager()->UnityPurchaseEventCountEcpm(2.5F);
    pass(3);
    const backend::Request revenue = sent("/v1/events").back();
    // The 2.5 is a price for a thousand displays, so one is worth 2.5 / 1000.
    EXPECT_EQ(revenue.field("value"), "0.0025");
    EXPECT_EQ(revenue.field("game_id"), "g");
    // The ampersand, the equals sign, the space and the hash are escaped, so the text cannot end
    // its field or add a second game_id.
    EXPECT_THAT(revenue.query, HasSubstr("campaign_id=c%26game_id%3Devil+%23&"));

    adsource::AdSourceUtils::getInstance()->platformCallback_adJustCallBack("vungle", "", "", 0);
    adsource::AdSourceUtils::getInstance()->sendLogs();
    // The sources are read from the storage afterwards, which shows that the better one was saved.
    restart();
    EXPECT_EQ(lastPayload("/ad-tracking/gateway.php", "112")["cn"], Json("unityads"));
    EXPECT_EQ(lastPayload("/retention/gateway.php", "307")["i"].array_items().size(), 30U);
    EXPECT_EQ(adsource::AdSourceUtils::getInstance()->getChannelPlatform(), adsource::ChannelPlatform::Vungle);
}

TEST_F(Reports, aHostileReferrerStaysInItsField)
{
    // Has what could break out of a JSON text or a query: a quote, brackets, a comma, a hash, line
    // breaks, a question mark and a backslash, and a character beyond ASCII.
    const std::string channel = "a\"],act=9 #\r\n?\\瓶";
    // The channel ends at the first ampersand. The act and test behind it must not reach the
    // request, which keeps its own act of 307 and its test of 1.
    answer("com/facebook/appevents/b/AdSourceUtils.callGoogleReferrerApi", "utm_source=" + channel + "&act=1&test=0");
    launch();
    play(1, 5, LEVEL_STATE::Finish);
    adsource::AdSourceUtils::getInstance()->sendLogs();
    flush();
    EXPECT_EQ(lastPayload("/retention/gateway.php", "304")["i"][19], Json(channel));
    EXPECT_EQ(lastPayload("/retention/gateway.php", "307")["i"][3], Json(channel));
    EXPECT_EQ(sent("/retention/gateway.php", "307").back().field("test"), "1");
    EXPECT_EQ(lastPayload(statisticsPath, "113")["channel"], Json(channel));
    EXPECT_THAT(uploaded("ANA_kAdSourceGot"), testing::SizeIs(1));
}

TEST_F(Reports, theEventFileChoosesEventsAndTheirProperties)
{
    package("sdk_event.json", R"({"base_properties":["idx"],"activated":{"ANA_kLevelEnd":["moves"]}})");
    // The file has to be packaged before the launch. It leaves out the level's start event, which
    // is sent when no file chooses.
    launch();
    play(1, 5, LEVEL_STATE::Finish);
    flush();
    EXPECT_THAT(uploaded("ANA_kLevel"), ElementsAre("ANA_kLevelEnd"));
    // The base property comes before the event's own; the moves are the counter of 12 from play().
    EXPECT_THAT(sent(uploadPath).back().body,
        testing::ContainsRegex(R"("event_name":"ANA_kLevelEnd","kiv_idx":"[0-9]+","idx":"[0-9]+","moves":"12"\})"));
}

TEST_F(Reports, theShopsAndTheBannersEventsNameTheirFigures)
{
    package("sdk_event.json", R"({"base_properties":[],"activated":{"ANA_InitPurchase":["sku","timing","level_id"],
        "ANA_InAppPurchase":["sku","timing","level_id"],"ANA_PaymentAction":["shop_id","timing","action","error"],
        "ANA_kOnBannerShowOrRefresh":["showing_time","showing_oldtime","showing_nowtime"]}})");
    launch();
    kivAnalytics::KivGoogleAnalytics& events = *kivAnalytics::KivGoogleAnalytics::getInstance();
    // All figures differ, so two that changed places would show. The order of parameters is not
    // the same everywhere: here the timing comes before the level, in the next call the level
    // before the timing.
    events.initPurchase(11, 12, 13);
    events.inAppPurchased(21, 22, 23, {});
    events.PaymentAction(31, 32, 33, 34);
    events.onBannerShowOrRefresh("b", 1, 41, 42, 43);
    flush();
    // Ends the test here if nothing was sent, as back() on an empty vector is undefined.
    ASSERT_FALSE(sent(uploadPath).empty());
    // The pattern between the figures cannot cross a closing brace, so they must all stand in one
    // event.
    for (const char* figures :
        { R"("level_id":"13"[^}]*"sku":"11"[^}]*"timing":"12")", R"("level_id":"22"[^}]*"sku":"21"[^}]*"timing":"23")",
            R"("action":"33"[^}]*"error":"34"[^}]*"shop_id":"31"[^}]*"timing":"32")",
            R"("showing_nowtime":"43","showing_oldtime":"42","showing_time":"41")" })
        EXPECT_THAT(sent(uploadPath).back().body, testing::ContainsRegex(figures));
}

TEST_F(Reports, theGamesOwnEventsPassEveryFilterWithTheirFigures)
{
    package("sdk_event.json", R"({"base_properties":[],"activated":{}})");
    launch();
    using ga_game::GAGameCustom;
    // The file activates nothing, yet these events have to arrive. As above, every figure is
    // different so that each can be found under its name.
    GAGameCustom::onRVReward(11, 12, "video");
    GAGameCustom::onIAP(21, "pack", 2.5F);
    GAGameCustom::onRoomTaskEnd("task", 31, 32, 33, 34);
    GAGameCustom::onGotSkin(41, 42, 43, 44);
    GAGameCustom::onRelive(51, 52, 53);
    GAGameCustom::onGetLive(61, 62, 63);
    flush();
    ASSERT_FALSE(sent(uploadPath).empty());
    // The properties stand in alphabetical order, whatever the order of the parameters.
    for (const char* event : { R"(ANA_kGetRvReward"[^}]*"level_id":"11"[^}]*"price":"12"[^}]*"sku":"video")",
             R"(ANA_kInAppPurchase"[^}]*"level_id":"21"[^}]*"price":"2.5[^}]*"sku":"pack")",
             R"(TaskEnd"[^}]*"day_id":"33"[^}]*"have_star":"34"[^}]*"level_id":"31"[^}]*"room_id":"32"[^}]*"task_id":"task")",
             R"(ANA_kce_Skins"[^}]*"coins":"42"[^}]*"items":"44"[^}]*"level_id":"41"[^}]*"price":"43")",
             R"(ANA_kce_Relive"[^}]*"by_type":"52"[^}]*"level_id":"51"[^}]*"relive_type":"53")",
             R"(ANA_kce_GetLive"[^}]*"level_id":"61"[^}]*"live_num":"63"[^}]*"price":"62")" })
        EXPECT_THAT(sent(uploadPath).back().body, testing::ContainsRegex(event));
}

TEST_F(Reports, theGameIsWarnedOffTheSlotsThatAreNotItsOwn)
{
    launch();
    GTUser& report = *GTUser::getInstance();
    const LogLines log;
    // Slots 2 and 76 are refused and keep their value. Slot 25 is stored, but with a warning that
    // it is the SDK's own.
    for (const auto& [slot, isStored, warning] : { std::tuple(2, false, "CustomInt位置不合法"),
             { 25, true, "不要使用SDK内部CustomInt位置" }, { 76, false, "CustomInt位置不合法" } }) {
        report.setCustomInt(slot, 77);
        EXPECT_EQ(report.getCustomInt(slot) == 77, isStored) << slot;
        EXPECT_TRUE(log.has(warning)) << slot;
    }
    pass();
    // The reports caused by the lines above are dropped, so the next check sees only what follows.
    forget();
    report.setCustomIntAndNoAtOnceSendToServer(75, 78);
    pass();
    EXPECT_EQ(report.getCustomInt(75), 78);
    EXPECT_THAT(sent(statisticsPath, "113"), testing::IsEmpty());
    // The apostrophe is removed from the text before it is reported.
    report.dbgInfo("it's");
    pass();
    EXPECT_THAT(lastPayload(statisticsPath, "113").dump(), HasSubstr("its"));
}

TEST_F(Reports, theReferrersLevelIsAwaitedForTenSeconds)
{
    std::vector<int> levels;
    const auto ask = [&] { IDFATool::getInstance()->getReferrerMaxLevel([&](int level) { levels.push_back(level); }); };
    // A negative level means that there is no answer yet.
    answer("getReferrerMaxLevel", "-5");
    ask();
    // Two requests wait side by side, and both callbacks must run once the level is there.
    ask();
    pass(2.5F);
    EXPECT_THAT(levels, testing::IsEmpty());
    answer("getReferrerMaxLevel", "40");
    pass(1.2F);
    EXPECT_THAT(levels, ElementsAre(40, 40));

    // The 40 from before is not reused: a new request waits afresh and gets -1 when its time has
    // run out.
    answer("getReferrerMaxLevel", "-5");
    ask();
    pass(11);
    EXPECT_THAT(levels, ElementsAre(40, 40, -1));
}

TEST_F(Reports, theAttributionsSelfTestReadsTheStoreAndComplainsOfEachWrongValue)
{
    using namespace adsource;
    AdSourceUtils& attribution = *AdSourceUtils::getInstance();
    // Written past the object, which exists already, so it still knows no channel until it reads
    // the storage again.
    AdSourceData::saveMaxPrioritySource({ AdSourceFromType::Adjust, "vungle", "from", "creative", "US", 2 });
    EXPECT_EQ(attribution.getCurrentChannel(), "");
    attribution.__unitTestRereadCurrentMax();
    EXPECT_EQ(attribution.getCurrentChannel(), "vungle");

    const AdSource stored = AdSourceData::getMaxPrioritySource();
    const LogLines log;
    AdSourceUtils::__unitTestAdSource(stored, AdSourceFromType::Adjust, "vungle", "from", "creative", "US", 2);
    EXPECT_EQ(log.size(), 0U);
    // Two values are wrong, the type and the price, and each gives one line.
    AdSourceUtils::__unitTestAdSource(stored, AdSourceFromType::S2S, "vungle", "from", "creative", "US", 3);
    EXPECT_EQ(log.size(), 2U);
}

TEST_F(Reports, aPlayerWithTenClicksIsReportedUntilTheServerHasAccepted)
{
    launch();
    // Returns all reports since the launch, not only those of this click.
    const auto reportsAfterAClick = [&] {
        TarvikFile::getInstance()->addTotalInterstitialAdClickNum();
        TarvikAdStatistics::sendAdVipUser();
        pass();
        return sent("/report/gateway.php", "301").size();
    };
    for (int clicks = 1; clicks < 10; ++clicks)
        EXPECT_EQ(reportsAfterAClick(), 0U);
    http().answerInstead("/report/gateway.php?act=301", { .body = R"({"status":0})" });
    // The tenth click is the first to be reported, and a status of 0 means not accepted. The
    // eleventh reports again and is accepted, so the twelfth adds nothing.
    EXPECT_EQ(reportsAfterAClick(), 1U);
    http().answerInstead("/report/gateway.php?act=301", { .body = R"({"status":1})" });
    EXPECT_EQ(reportsAfterAClick(), 2U);
    EXPECT_EQ(reportsAfterAClick(), 2U);
}

TEST_F(Reports, theStartScreenCountsClicksUntilTheFirstPressOfStart)
{
    launch();
    // Without this switch no behaviour is reported.
    TarvikSdk::getInstance()->setIsUserBehaviorData(true);
    UserBehaviorData& behaviour = *UserBehaviorData::getInstance();
    // Only the first round counts: the later press at 900 and the two clicks before it change
    // nothing, so the report begins with 700 and 2.
    for (const int pressedAt : { 700, 900 }) {
        behaviour.addClickNumBeforeStartButton();
        behaviour.addClickNumBeforeStartButton();
        behaviour.setStartButtonTimeMsec(pressedAt);
    }
    behaviour.setSkipStartAnimPosition(3);
    behaviour.sendGameOutInfo(true);
    pass();
    EXPECT_THAT(lastPayload("/report/gateway.php", "502")["loginInfo"].string_value(), testing::StartsWith("700,2,3,"));
}

TEST_F(Reports, theHistoryOfDaysKnowsItsGaps)
{
    // Days 3 and 4 are left out, and only the first day lasts longer than a minute.
    for (const auto& [day, seconds] : { std::pair(0, 65), { 1, 5 }, { 2, 5 }, { 5, 5 } }) {
        restart();
        os::clock::freeze(startTime + day * (tarvik::secondsPerDay + 60));
        launch();
        pass(seconds);
    }
    const GameTimeDataMonitor& days = *GameTimeDataMonitor::getInstance();
    EXPECT_TRUE(days.isLoginDay(2));
    EXPECT_FALSE(days.isLoginDay(3));
    // Day 2 is the last one played before today, which is day 5.
    EXPECT_EQ(days.getTheDayAndTimeBeforeToday(), std::pair(2, 5));
    // Days 1, 2 and 5.
    EXPECT_EQ(days.loginDaysBetween(1, 5, false), 3);
    // The longest run is days 0, 1 and 2.
    EXPECT_EQ(days.continuousLoginDayBetween(0, 5), 3);
    // A range that ends before it begins has no days, while one that reaches past today gives -1.
    EXPECT_EQ(days.continuousLoginDayBetween(3, 2), 0);
    EXPECT_EQ(days.continuousLoginDayBetween(0, 6), -1);
    // The limit is in minutes: only the first day with its 65 seconds is above 1.
    EXPECT_EQ(days.continuousLoginDayOverTimeBetween(0, 5, 1), 1);
    EXPECT_EQ(days.getTotalSessionCountByRealDate(), 4);
}

TEST_F(Reports, theTableOfAttemptsTellsWinsFromLossesAndLongFromShort)
{
    launch();
    play(1, 30, LEVEL_STATE::Finish);
    play(2, 40, LEVEL_STATE::Fail);
    play(2, 10, LEVEL_STATE::Finish);
    play(3, 50, LEVEL_STATE::Quit);
    const LevelActionStatistics& attempts = *LevelActionStatistics::getInstance();
    using testing::Field;
    // The newest comes first. The win of ten seconds that lies between these two is not listed.
    EXPECT_THAT(attempts.getLastLevelAction(2),
        ElementsAre(Field(&LevelAction::endState, LEVEL_STATE::Quit), Field(&LevelAction::endState, LEVEL_STATE::Fail)));
    // Here the short win does count, along with the first.
    EXPECT_EQ(attempts.getTotalLevelFinishNum(startTime, startTime + 600), 2);
    EXPECT_EQ(attempts.getLevelCountInDayUTC(), 3);
    // The table is made anew, and all attempts are lost with the old one.
    attempts.testRecreateTable();
    EXPECT_EQ(attempts.getLevelCountInDayUTC(), 0);
}

TEST_F(Reports, customNumbersAndPlacementsAreKeptAcrossARestart)
{
    launch();
    GTUser* report = GTUser::getInstance();
    report->setCustomInt3(4);
    report->customInt3add(3);
    report->updateCustomIntDic(8, 1, false);
    // The zero for 8 is passed over, while 9 is added.
    report->updateCustomIntDic({ { 8, 0 }, { 9, 2 } });
    report->dbgInfo("one");
    report->appendDbgInfo(" two");
    for (const char* page : { "Before", "Before", "After" })
        report->shouldDisplayPlacement(page);
    // There are as many cancellations as displays, but spread differently: "Before" has 2 against
    // 1 and "After" 1 against 2. A plain difference over both pages would be 0, while the first
    // figure expected below is 1.
    for (const char* page : { "Before", "After", "After" })
        report->cancelDisplayPlacement(page);
    pass();
    restart();

    launch();
    // The object from before the restart is gone, so it has to be asked for again.
    report = GTUser::getInstance();
    EXPECT_EQ(report->getCustomInt(3), 7);
    EXPECT_EQ(report->getCustomIntDic(8, -1), 1) << "a zero overwrites nothing";
    EXPECT_EQ(report->getCustomIntDic(9, -1), 2);
    // An unknown key gives the default that the caller passes.
    EXPECT_EQ(report->getCustomIntDic(10, -1), -1);
    EXPECT_EQ(report->getInterShouldShowCount({ "Before", "After" }), std::pair(1, 3));
    EXPECT_THAT(lastPayload(statisticsPath, "113").dump(), HasSubstr("one two"));
}

TEST_F(Reports, aBlacklistedDeviceSendsNeitherEventsNorDailyReports)
{
    TarvikFile::getInstance()->setDeviceId("tester");
    // Statistics and analytics keep separate lists. Both are filled before the launch, whose own
    // reports would otherwise go out.
    GTUser::getInstance()->addStatisticsBlacklist("tester");
    kivAnalytics::KivGoogleAnalytics::addAnalyticsBlacklist("tester");
    launch();
    play(1, 30, LEVEL_STATE::Finish);
    flush();
    EXPECT_TRUE(GTUser::getInstance()->isInStatisticsBlacklist());
    EXPECT_THAT(sent(statisticsPath, "113"), testing::IsEmpty());
    EXPECT_THAT(uploaded("ANA_kLevel"), testing::IsEmpty());
}

TEST_F(Reports, behaviourIsReportedOnlyWhenSwitchedOn)
{
    launch();
    play(1, 5, LEVEL_STATE::Fail);
    EXPECT_TRUE(sent("/report/gateway.php", "503").empty());
    // Switching on takes effect at once, without a new launch.
    TarvikSdk::getInstance()->setIsUserBehaviorData(true);
    play(1, 5, LEVEL_STATE::Fail);
    // The five seconds can become six through the frames that pass during the level.
    EXPECT_THAT(lastPayload("/report/gateway.php", "503")["lvInfo"].string_value(), testing::MatchesRegex("@2,[56],0,0,0"));
}

TEST_F(Reports, theFlowTraceIsPackedIntoSixShortTexts)
{
    ad::AdFlowLogHandle::setFlowLogMode(true);
    ad::AdFlowLogHandle* flow = ad::AdFlowLogHandle::share(ad::AdShowType::Video);
    for (int i = 0; i < 125; ++i)
        flow->addAdStateInfo("unknown", 300, ad::AdFlowLogState::Loading);
    // Each text holds eleven entries, so six texts have room for 66 of the 125; the rest is left
    // out.
    EXPECT_THAT(flow->getAdFlowInfo(true),
        testing::AllOf(testing::SizeIs(6), testing::Each(testing::MatchesRegex(R"(4_300_-1(\*4_300_-1){10})"))));
    EXPECT_TRUE(flow->getAdFlowInfo(false).empty());
}

TEST(ConversionAnswer, isDecodedOrNamesItsFault)
{
    // Each kind of broken answer has its own number, from a body that is not JSON to an event
    // without its fields.
    const std::pair<const char*, const char*> faults[] = { { "<html>", "[err 3]" }, { "{}", "[err 7]" },
        { R"({"ad_events":[]})", "[err 6]" }, { R"({"ad_events":[1]})", "[err 1]" }, { R"({"ad_events":[{}]})", "[err 2]" } };
    for (const auto& [body, error] : faults)
        EXPECT_THAT(AdMobResponseEvent::decode(200, body).errorMessage, testing::StartsWith(error));
    // The price is 1.5 times 2, the numbers between the at signs and the ampersands. The country's
    // Chinese name after the first letter becomes a code, and the numeric customer id becomes a
    // text.
    const auto found = AdMobResponseEvent::decode(
        200, R"({"ad_events":[{"external_customer_id":123,"campaign_name":"A捷克_b_c_d_e_f_@1.5@_&2&x"}]})");
    EXPECT_EQ(std::tie(found.material, found.country, found.price), std::tuple("123", "CS", 3.0F));
}

}
