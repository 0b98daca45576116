/*
 * Checks how ads are valued and which events that value sets off, across restarts, clock shifts
 * and scripted server answers. The Valuation tests look at prices, the country and the figures
 * drawn from booked displays. The ValueEvents tests write a small event file, load it, book
 * displays and then ask for the result of an event or collect the calls it sends. A file has to be
 * in place before the launch or the reinitialisation that reads it. Prices are per thousand
 * displays, so a price of 1000 adds one dollar of worth.
 */
#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/encoding.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "src/tarvik_sdk/valuation/ad_worth_request_controller.h"
#include "src/tarvik_sdk/valuation/ad_worth_statistic.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "src/tarvik_sdk/value_events/event_data.h"
#include "src/tarvik_sdk/value_events/event_utils.h"
#include "src/tarvik_sdk/value_events/senders.h"
#include "tests/tarvik_sdk/ads/damage.h"
#include "tests/tarvik_sdk/ads/worth_fixture.h"

using namespace ad;
using event::data;
using testing::ElementsAre, testing::HasSubstr, testing::Pair;

namespace {

// The displays under test are booked through the helpers of WorthTest, and the server answers are
// set for each path.
class Valuation : public WorthTest {
protected:
    // Takes the recorded requests away, so a count covers only what was sent since the last take.
    size_t requestsTo(const std::string& path)
    {
        return std::ranges::count(http().takeRequests(), path, &backend::Request::path);
    }
};

TEST_F(Valuation, servedPricesWinOverTheFileAndAreKept)
{
    package("ad_worth.json", json("{'package': 'com.example.game', 'countries': {'US': {'a': 5, 'b': 2, '123': 7}}}").dump());
    http().answerInstead("/ecpm/getecpm.php", { .body = json("{'x': {'a': 9}, 'y': {'a': 1}}").dump() });
    launch();
    // The file has a price for b, but no price is known until some time has passed after the
    // launch.
    EXPECT_EQ(worth().getEcpmForAdKey("b"), 0);
    pass(0.5);
    // The server fails after the restart, so the served price of a must come from storage. Of the
    // two served values the one under 'y' is expected; b still comes from the file.
    http().answerInstead("/ecpm/getecpm.php", { .status = 500 });
    restart();
    EXPECT_EQ(worth().country(), "US");
    EXPECT_EQ(worth().getEcpmForAdKey("a"), 1);
    EXPECT_EQ(worth().getEcpmForAdKey("b"), 2);
    // This key has no price of its own and gets the one listed for the part after its underscore.
    EXPECT_EQ(worth().getEcpmForAdKey("ab_123"), 7);

    const std::string floors = json("{'floor_prices': {'inters': {'a': 3, 'b': 'none'}}}").dump();
    // These prices arrive base64 encoded. The new price of a replaces the served one, while 'none'
    // is no number and leaves b at 2.
    http().answerInstead("/ecpm/getsmaatoecpm.php", { .body = vestra::base64Encode(floors) });
    AdWorthRequestController::getInstance()->sendRequestForEcpm("smaato");
    pass();
    EXPECT_EQ(worth().getEcpmForAdKey("a"), 3);
    EXPECT_EQ(worth().getEcpmForAdKey("b"), 2);
}

TEST_F(Valuation, theCountryNeitherFlipsNorTakesNonsense)
{
    // This answer is no country code and must leave the country empty.
    http().answerInstead("/ad-account/getCountry.php", { .body = "&x=" });
    launch();
    pass();
    EXPECT_EQ(worth().country(), "");

    http().answerInstead("/ad-account/getCountry.php", { .body = "CA" });
    pass();
    // From here on the server says CA and the ad source says US. The ad source has to win after
    // every refresh, with no more than one request a round.
    adsource::AdSourceUtils::getInstance()->debugSetAdSource({ .country = "US" });
    for (int round = 0; round < 3; ++round) {
        http().takeRequests();
        worth().refreshOnAdStrategyChanged();
        pass(1);
        EXPECT_EQ(worth().country(), "US");
        EXPECT_LE(requestsTo("/ad-account/getCountry.php"), 1U);
    }
}

TEST_F(Valuation, theTableAnswersByFirstLatestAndUtcDay)
{
    launch();
    // A price of 0 counts in the averages: the first three displays give (1 + 0 + 2) / 3 = 1.
    show("inter", { 1, 0, 2 });
    show("video", { 8 });
    show("unknown", { 100 });
    os::clock::shift(600); // It is midnight.
    // The price -999 counts as a display but not as a price, so today's first price is 5 and the
    // latest two average 4.
    show("inter", { -999, 5, 3 });
    EXPECT_EQ(displays().getAvgPriceOfAdShow(Interstitial, 2), 4);
    EXPECT_EQ(displays().getAvgPriceOfAdShowAfterRegister(Interstitial, 3), 1);
    EXPECT_EQ(displays().getAvgPriceOfAdShowAfterRegisterInDays(Interstitial, 1, 3), 0.5);
    EXPECT_EQ(displays().getAvgPriceOfTodayBeginAdSHow(Interstitial, 1), 5);
    EXPECT_EQ(displays().getHistoryMaxPriceOfAdShow(Banner), 0);
    EXPECT_EQ(displays().queryAdShowCountInDay(Interstitial), 3);
    // On the first day there are three interstitials and one video. The display of the
    // unregistered unit is left out.
    EXPECT_EQ(displays().queryInterVideoShowCount(startTime, startTime), 4);
    EXPECT_EQ(displays().queryAdShowDays(), 2);

    // Sums 1, 0, 2, 8, 100, 5 and 3. The unregistered unit is included here and -999 is not.
    EXPECT_EQ(tarvik::services().valuation->getUserTotalAdWorth(), 119);
    // The first figure is the six displays of inter, the second their sum of 11 times 1000.
    EXPECT_THAT(tarvik::services().valuation->statisticMap(), testing::IsSupersetOf({ Pair(11203, 6), Pair(21203, 11000) }));
    // One call for each of the eight displays, whatever its price.
    EXPECT_THAT(callsOf("sendAdjustAdRevenue"), testing::SizeIs(8));
}

TEST_F(Valuation, theNineteenthInterstitialDecidesThePlayersLevel)
{
    launch();
    for (const int priority : { 0, 1, 2, 4 })
        worth().insertValueToMap({ std::to_string(priority), Interstitial, AdType_Interstitial_Unity, "unity", priority });
    // The batches of 4, 6 and 9 make nineteen displays of the numbered units, besides the one of
    // the house unit. The level is read before each batch, so it must still be 0 until all of them
    // are booked.
    for (const auto& [unit, count] : { std::pair("house", 1), { "4", 4 }, { "1", 6 }, { "0", 9 }, { "4", 10 } }) {
        EXPECT_EQ(data().getUserWorthLevel(), count == 10 ? 2 : 0);
        for (int i = 0; i < count; ++i)
            show(unit, { count == 10 ? 50.F : 2.F });
    }
    EXPECT_EQ(data().getUserWorthLevel(), 2);
    // The ten later displays at 50 no longer change the average or the level.
    EXPECT_EQ(data().getPreTwentyInterAvgEcpm(), 2);
}

TEST_F(Valuation, onlyTheFirstCheckAfterAnUpdateSeesIt)
{
    // A version higher than the one last seen is an update, and so is the first one seen. The
    // downgrade to 4 is no update but is remembered, which makes the following 5 an update again.
    for (const auto& [version, isUpdate] : { std::pair("5", true), { "5", false }, { "4", false }, { "5", true } }) {
        answer("getAppVersion", version);
        restart();
        EXPECT_EQ(AdWorthUtils::_isAppVersonUpdate(), isUpdate) << version;
    }
}

TEST_F(Valuation, aReturnIsALevelStartedLateEnough)
{
    launch();
    os::clock::shift(2 * 3600);
    // Two hours have passed, but no level has started since. The time that counts is that of the
    // level start, so the answer changes only after the next line.
    EXPECT_FALSE(data().checkUserRetuenAfterHours(2));
    tarvik::services().valuation->updatetLastStartLevelTimeStampSeconds();
    EXPECT_TRUE(data().checkUserRetuenAfterHours(2));
    EXPECT_FALSE(data().checkUserRetuenAfterHours(3));
}

TEST_F(Valuation, purchasesAddUpAcrossRestartsUntilTheyAreCleared)
{
    // Reads the stored sum directly, to show that it is kept outside the singletons that a restart
    // replaces.
    const auto gathered = [] { return ad::userDefaults().getFloatForKey("AdWorthEventDataUtils_Purchase_increase_value"); };
    data().bookPurchase(1.99F);
    restart();
    data().bookPurchase(4.99F);
    EXPECT_FLOAT_EQ(gathered(), 6.98F);
    data().clearPurchaseIncreaseAfterEventSend();
    EXPECT_EQ(gathered(), 0);
}

TEST_F(Valuation, aBidOnAThresholdHasReachedItButNotPassedIt)
{
    const json11::Json record = json("{'baseName': 'n', 'ecpmField': 'maxAdRequestEcpm', 'threshold': "
                                     "[{'min': 1, 'suffix': '_1'}, {'min': 2, 'suffix': '_2'}, {'min': 3, 'suffix': '_3'}]}");
    event::ReadSets named;
    const event::DynamicEventNames names({ record, named });
    // Without any bid no threshold is reached, and the base name alone is left.
    EXPECT_EQ(names.lastReached(), "n");
    data().setMaxAdRequestEcpm(Interstitial, 2);
    // A bid of 2 is above 1 but only equal to 2: passed wants the bid above the threshold, while
    // lastReached accepts equality. The names follow the bid set after they were created.
    EXPECT_THAT(names.passed(), ElementsAre("n_1"));
    EXPECT_EQ(names.lastReached(), "n_2");
}

TEST_F(Valuation, aReportedWindowIsNotReportedAgainAfterAKill)
{
    launch();
    show("inter", { 1, 0.5 });
    // The pause stores the window, so the next run can report it.
    data().onPause();
    restart();
    EXPECT_THAT(data().window().getAdShowInfoInMins(),
        ElementsAre(Pair("i_count", "2"), Pair("i_type", "100"), Pair("i_value", "1.500")));
    // No pause comes before this restart. Reporting alone must have emptied the stored window, or
    // it would be counted again.
    restart();
    EXPECT_EQ(data().window().count(), 0);
}

TEST_F(Valuation, aLoginTakesTwentyMinutesAway)
{
    launch();
    // 1199 seconds fall one short of twenty minutes, and 1200 are enough. A whole day away starts
    // a new count at 1.
    for (const auto& [seconds, logins] : { std::pair(1199, 1), std::pair(1200, 2), std::pair(86400, 1) }) {
        data().onPause();
        os::clock::shift(seconds);
        data().onResume();
        EXPECT_EQ(data().getTodayLoginCount(), logins);
    }
}

// The events of a test are given as the members of a JSON object in single quotes, keyed by their
// index.
class ValueEvents : public WorthTest {
protected:
    // Adds the shared tables to the events. The name '(' is no valid regular expression, so only
    // '.*' with its coefficient 3 can match.
    void write(const std::string& events)
    {
        package("ad_worth_event.json",
            json("{'version': '9.2.2', 'extras': {'condition_config': {'worthLevels': [10, 20, 50],"
                 "'specificDayMinPlayMinutes': {'met': {'0': 25, '1': 50}, 'missed': {'0': 25, '2': 1}},"
                 "'playTimeRatioOfDay1': {'met': {'3': 0.7, '4': 1.2}, 'missed': {'3': 0.7}}, 'weightWorth': {"
                 "'days': {'0': 2, '3': 1.5}, 'rates': {'50': 0.8, '75': 1.2}, 'names': {'(': 7, '.*': 3}}}}, 'events': {"
                + events + "}}")
                .dump());
    }

    void load(const std::string& events)
    {
        write(events);
        launch();
        // A second load in one test finds the engine already running, so it has to be told to read
        // the new file.
        event::engine()._reinitializeEvent();
        // Drops the calls of the launch, so that a test sees only its own.
        takeCalls();
    }

    // Makes the conditions the only event, refreshes the values they read and returns the result.
    // With no platform listed, nothing is sent.
    bool holds(const std::string& conditions)
    {
        load("'1': {'conditions': {" + conditions + "}, 'sendPlatform': {}, 'sendingTime': ['adShow']}");
        data().updateCommonValue();
        return event::engine().getEventResult(1);
    }

    // The game is launched on this day, after these seconds of play on each day so far.
    void launchOnDay(int day, const std::string& secondsByDay)
    {
        // The first launch fixes the day the game was installed. The history is written after the
        // clock has moved, and the singletons are replaced so that the second launch reads it from
        // storage.
        launch();
        os::clock::shift(day * 86400);
        for (const char* key : { "GameLoginAndPlayTimeVector", "GameLoginAndPlayTimeVector_UTC" })
            ad::userDefaults().setStringForKey(key, secondsByDay);
        os::resetSingletons();
        launch();
    }

    // Seconds for the days 0 to 8, which in whole minutes are 25, 50, 0, 31, 61, 41, 11, 51 and
    // 33.
    static constexpr char nineDays[] = "[1500, 3000, 0, 1900, 3700, 2500, 700, 3100, 2000]";

    // Converts dollars into the unit of the prices given to show, so one display at 900 reads as
    // 900.
    static float unsent(int counter) { return data().worth().getUnsendWorthUSD(counter) * 1000; }

    // Runs the events due at an update and returns only the TikTok calls; the calls to other
    // platforms are dropped on the way.
    static Lines sentNow()
    {
        event::engine().sendEventsInTimePoint(event::AWESendingTime::update);
        return callsOf("sendTiktokEvent");
    }
};

TEST_F(ValueEvents, conditionsCompareTheHistory)
{
    launch();
    pass();
    // Gives three interstitials, of which the house one is without a price, and one video. So the
    // ad count is 4 although 'video' is listed more than once, and the average of two
    // interstitials is 600.
    show("inter", { 1000, 200 });
    show("house", { 0 });
    show("video", { 50 });
    // Among these are ranges that run backwards or up to the largest int, an invalid regular
    // expression, and an event that refers to itself and to one that does not exist. Each has to
    // give a plain answer without a crash or an endless loop. An empty 'or' is false, while no
    // conditions at all are true.
    const std::pair<const char*, bool> cases[] = {
        { "", true },
        { "'or': {}", false },
        { "'or1': {}", false },
        { "'or': {'default': {}, 'and2': {}}", true },
        { "'showInterstitialAd': {'relp': 'ge', 'value': 2.9}", true },
        { "'adShowNum': {'relp': 'EQ', 'value': 4, 'adTypes': ['video', 'video', 'interstitial', 'Video']}", true },
        { "'interShowRate': {'relp': 'LT', 'value': 0}", true },
        { "'connectionRate': {'relp': 'GE', 'value': -1}", false },
        { "'avgInterEcpm': {'relp': 'EQ', 'value': 600, 'count': 2}", true },
        { "'costRecovery': {}, 'countrys': {'include': ['US']}", true },
        { "'todayInRange': {'start': 1, 'end': 1, 'isUTC': false}", true },
        { "'todayInRange': {'start': 1, 'end': 1}", false },
        { "'anyDayPlayTime': {'relp': 'LT', 'value': 1, 'start': 0, 'end': 2147483647, 'count': 99999}", true },
        { "'loginAndPlayOnce': {'start': 3, 'end': 1}", false },
        { "'timeLimit': {'relp': 'LT', 'value': 1, 'unit': 'hour'}", true },
        { "'channelName': {'regex': '('}", false },
        { "'channelName': {'regex': ''}", true },
        { "'otherEvent': {'value': [5, 1]}", false },
        { "'hasBeenSent': {'idx': 4, 'value': false}, 'onlyOnceADay': {}", true },
    };
    for (const auto& [conditions, expected] : cases)
        EXPECT_EQ(holds(conditions), expected) << conditions;
}

TEST_F(ValueEvents, conditionsReadTheDaysOfPlay)
{
    launchOnDay(8, nineDays);
    // Only the days 1, 4 and 7 reach 50 minutes, so starting at day 2 leaves two of the three
    // needed. Day 2 has no play and is no login, which makes 8 login days out of 9, a rate of
    // about 0.889. The play time ratio is met as soon as one listed day reaches its value, whereas
    // the minimum minutes must be reached on every listed day.
    const std::pair<const char*, bool> cases[] = {
        { "'firstDayPlayTime': {'relp': 'EQ', 'value': 25}, 'firstDayPlayTimeOver20': {}", true },
        { "'todayPlayTime': {'relp': 'EQ', 'value': 33}", true },
        { "'anyDayPlayTime': {'relp': 'GE', 'value': 50, 'start': 1, 'end': 7, 'count': 3}", true },
        { "'anyDayPlayTime': {'relp': 'GE', 'value': 50, 'start': 2, 'end': 7, 'count': 3}", false },
        { "'specificDayMinPlayMinutes': {'usedConfig': 'met'}", true },
        { "'specificDayMinPlayMinutes': {'usedConfig': 'missed'}", false },
        { "'playTimeRatioOfDay1': {'usedConfig': 'met'}", true },
        { "'playTimeRatioOfDay1': {'usedConfig': 'missed'}", false },
        { "'loginInRange': {'relp': 'EQ', 'start': 1, 'end': 4, 'count': 3}", true },
        { "'totalLoginDay': {'relp': 'EQ', 'value': 8}", true },
        { "'loginDayRate': {'relp': 'GT', 'value': 0.88}, 'and': {'loginDayRate': {'relp': 'LT', 'value': 0.89}}", true },
        { "'timeLimit': {'relp': 'EQ', 'value': 192, 'unit': 'hour'}", true },
    };
    for (const auto& [conditions, expected] : cases)
        EXPECT_EQ(holds(conditions), expected) << conditions;
}

// In this table each figure is its own coefficient, so the weighted worth shows which figure a mode has looked up.
TEST_F(ValueEvents, eachWeightModeLooksUpItsOwnFigure)
{
    json11::Json::object table;
    for (int figure = 0; figure <= 201; ++figure)
        table[std::to_string(figure)] = figure;
    // A worth of 1 is weighted, so the result is the coefficient itself.
    const auto coefficientOf = [&](const char* mode) {
        event::WorthWeights weights;
        weights.createWorthRightType("table", table);
        weights.addWeightKey(1, "table", mode);
        return weights._weightTheWorth(1, 1);
    };
    using Cases = std::initializer_list<std::pair<const char*, float>>;
    launchOnDay(8, nineDays);
    // Six days have at least 30 minutes and four at least 40. Day 1 has exactly 50 minutes and is
    // left out by days50Min_right50, which leaves the days 4 and 7.
    for (const auto& [mode, expected] : Cases { { "loginDay", 8 }, { "loginDayMax", 8 }, { "totalLoginDay", 8 },
             { "dayTime", 33 }, { "dayTimeMax", 33 }, { "dayTimeExcDay0", 33 }, { "dayTimeRank8_14", 16 },
             { "dayTimeRank8_30", 16 }, { "dayTimeRank1_60", 16 }, { "days30Min", 6 }, { "days40Min", 4 },
             { "days50Min_right50", 2 }, { "days50Min", 1 }, { "interShowRateSquare", 0.01 } })
        EXPECT_FLOAT_EQ(coefficientOf(mode), expected) << mode;

    // The shift adds to the eight days before. The launch itself is one more login, so the total
    // rises from 8 to 9.
    launchOnDay(6, nineDays); // It is day 14 now, and nothing was played yesterday.
    for (const auto& [mode, expected] :
        Cases { { "dayTimeRank8_14", 1 }, { "dayTimeRank8_30", 100 }, { "dayTimeRank1_60", 201 }, { "totalLoginDay", 9 } })
        EXPECT_FLOAT_EQ(coefficientOf(mode), expected) << mode;
}

TEST_F(ValueEvents, theBackUpIsSentOnceTheReplenishmentIsActive)
{
    // The event sends what counter 2 holds; counter 2000 is its back-up, which joins in only when
    // the stored flag 'active' is true.
    load("'1': {'conditions': {'replenishWorth': {'key': 2, 'active': {'custom': {'key': 'active'}},"
         "'condition': {'worthInterval': {'key': 2, 'relp': 'GE', 'value': 1}}}}, 'sendPlatform': {"
         "'tiktok': {'name': 'a', 'send': 'normal'}, 'worthUpdate': {'key': 2, 'update': 'zero'}}}");
    show("video", { 2000 });
    EXPECT_THAT(sentNow(), ElementsAre(HasSubstr("\"a\",2")));
    EXPECT_EQ(unsent(2000), 0);

    // With 4 in the back-up and 1 from the next display, the event sends 5, and both counters have
    // to end at zero.
    data().worth().updataUnsendWorthUSD(2000, 4);
    ad::userDefaults().setBoolForKey("active", true);
    show("video", { 1000 });
    EXPECT_THAT(sentNow(), ElementsAre(HasSubstr("\"a\",5")));
    EXPECT_EQ(unsent(2) + unsent(2000), 0);
}

TEST_F(ValueEvents, theBackUpIsAddedOnlyWhileBothWindowsAgree)
{
    // The first window looks at day 0 and wants two displays, the second looks at day 1. The
    // back-up is added when both conditions hold.
    const std::string special = "'special0': {'key': 2, 'relp': 'GE', 'value': 1, 'c1': {'s': 0, 'e': 0, 'v': 2, 'relp': 'GE'},"
                                "'c2': {'s': 1, 'e': 1, 'v': 2}}";
    EXPECT_FALSE(holds(special));
    show("video", { 500, 500 });
    EXPECT_TRUE(event::engine().getEventResult(1));
    EXPECT_EQ(unsent(2), 1000);

    os::clock::shift(700); // It is the next day.
    // Counter and back-up both hold 1100 after this display. One display on day 1 is no more than
    // half of the two on day 0, so the back-up is added: 1100 + 1100 = 2200.
    show("video", { 100 });
    EXPECT_TRUE(event::engine().getEventResult(1));
    EXPECT_FLOAT_EQ(unsent(2), 2200);

    show("video", { 100 }); // The second window now has more than half as many displays as the first.
    EXPECT_TRUE(event::engine().getEventResult(1));
    EXPECT_FLOAT_EQ(unsent(2), 2300);
    // The back-up was emptied when it was added and now holds only the last display.
    EXPECT_FLOAT_EQ(unsent(2000), 100);
}

TEST_F(ValueEvents, worthIsWeightedAndKeptInItsRange)
{
    // Counter 3 takes only the part of the total worth inside its range, while counter 5 takes
    // everything, multiplied by three coefficients.
    holds("'eventTotalWorthRange': {'key': 3, 'lower': 1, 'upper': 2}, 'worthInterval': {'key': 3},"
          "'weightWorth': {'key': 5, 'type': {'days': 'loginDay', 'rates': 'interShowRate', 'names': 'subChannelWeight'}}");
    // Four requests and three displays make a show rate of 75%, for which the coefficient is still
    // 0.8.
    for (int request = 0; request < 4; ++request) {
        data().interShouldShow();
        if (request > 0)
            data().interShow();
    }
    // The totals are 900, 1100, 1900, 2300 and 2700. Below 1000 nothing is kept; once the range is
    // entered the whole total counts, and above 2000 it stays at the limit.
    for (const auto& [price, expected] :
        { std::pair<float, float>(900, 0), { 200, 1100 }, { 800, 1900 }, { 400, 2000 }, { 400, 2000 } }) {
        show("inter", { price });
        EXPECT_FLOAT_EQ(unsent(3), expected);
    }
    // The coefficients are 2 for day 0, 0.8 for the show rate and 3 for the name.
    EXPECT_FLOAT_EQ(unsent(5), 2700 * 2 * 0.8 * 3);
    EXPECT_FLOAT_EQ(data().worth().getSumOfTheDailyValueComponentsUSD(), 2.7 / 7);

    // Day 4 has no entry among the days, so that coefficient is 1 and the purchase of one dollar
    // becomes 1000 * 0.8 * 3.
    os::clock::shift(4 * 86400);
    data().worth().updataWorthClear(5);
    tarvik::services().valuation->updatePurchaseIncreaseValue(1);
    EXPECT_FLOAT_EQ(unsent(5), 1000 * 0.8 * 3);
}

TEST_F(ValueEvents, worthLevelsAreTakenOneAtATime)
{
    // The name holds a known placeholder, an unknown one and an empty one. The unknown one is
    // filled with the same level text, and the empty one stays as it is.
    load("'1': {'conditions': {'worthLevel': {'key': 1, 'base': {'US': 20}}}, 'sendPlatform': {"
         "'tiktok': {'name': '${day2WorthLevel}_${x}${}', 'send': 'fixed', 'value': 2.7}, 'worthUpdate': {'key': 1, 'update': "
         "'none'}}}");
    pass();
    // A total of 150 reaches no level that is sent, and 250 reaches two.
    show("inter", { 150 });
    EXPECT_THAT(sentNow(), ElementsAre());
    show("inter", { 100 });
    // One call sends one level, so the second level waits for the next call, and the third call
    // finds nothing left. The counter is not reduced, so the level taken must be remembered
    // elsewhere.
    EXPECT_THAT(sentNow(), ElementsAre(HasSubstr("\"Day2_Value20_Day2_Value20${}\",2")));
    EXPECT_THAT(sentNow(), ElementsAre(HasSubstr("Value50")));
    EXPECT_THAT(sentNow(), ElementsAre());
}

TEST_F(ValueEvents, limitsAndChangesGovernTheSends)
{
    // After its first send, event 1 satisfies its own trigger and goes on under the name b. Event
    // 2 has an init condition that holds at once, and it never sends.
    load("'1': {'conditions': {'daySendLimit': {'timeType': 'UTC', 'daySendTimesLimit': {'0': 3}}}, "
         "'minContinuousSendingInterval': 10,"
         "'sendPlatform': {'tiktok': {'name': 'a'}}, 'trigger': {'hasBeenSent': {'value': true}},"
         "'changed': {'sendPlatform': {'tiktok': {'name': 'b'}}}}, '2': {'init': {'default': {}}, 'conditions': {},"
         "'sendPlatform': {'tiktok': {'name': 'c'}}}");
    std::string names;
    for (int step = 0; step < 10; ++step) {
        const Lines sent = sentNow();
        // Notes the first letter of the last event sent, or a dash for a step without any.
        names += sent.empty() ? '-' : sent.back()[sent.back().find('"') + 1];
        os::clock::shift(5);
    }
    // Steps are 5 seconds apart and sends need 10, so every other step sends. The third send uses
    // up the limit of the day.
    EXPECT_EQ(names, "a-b-b-----");
}

TEST_F(ValueEvents, aSendMadeWhileTheClockWasAheadDoesNotHoldBackTheNext)
{
    constexpr int year = 365 * 86400;
    load("'1': {'conditions': {'onlyOnceADay': {}}, 'minContinuousSendingInterval': 10, 'sendPlatform': {'tiktok': {'name': "
         "'a'}}}");
    // The send is recorded with a time one year ahead.
    os::clock::shiftWall(year);
    EXPECT_THAT(sentNow(), testing::SizeIs(1));
    os::clock::shiftWall(-year);
    // The recorded time now lies in the future. Neither the interval nor the daily limit may wait
    // for the clock to catch up with it.
    EXPECT_THAT(sentNow(), testing::SizeIs(1));
    // Goes past the interval of 10 seconds, so it is the once-a-day condition that stops the third
    // send.
    os::clock::shift(20);
    EXPECT_THAT(sentNow(), testing::SizeIs(0));
}

TEST_F(ValueEvents, tokensAreFoundForEventsNamedByThresholds)
{
    // The highest bid of 10 passes the thresholds 1 and 2 but only equals the last one. No token
    // is found for the suffix 'unknown', so a single event is sent.
    load("'1': {'conditions': {}, 'sendPlatform': {'dynamicAdjustCustom': {'baseName': 'bid_over_', 'ecpmField': "
         "'maxAdRequestEcpm',"
         "'threshold': [{'min': 1, 'suffix': '1'}, {'min': 2, 'suffix': 'unknown'}, {'min': 10, 'suffix': '10'}]}}}");
    worth().setMaxAdRequestEcpm(Interstitial, 10);
    event::engine().sendEventsInTimePoint(event::AWESendingTime::update);
    EXPECT_THAT(callsOf("sendAdjustAWEEvent"), ElementsAre(HasSubstr("\"local_bid_over_1\"")));
}

// Each run ends without any farewell. Some are offline, and in some the day changes.
TEST_F(ValueEvents, allWorthArrivesOnceHoweverOftenTheGameIsKilled)
{
    // Every send takes one dollar off the counter. Two displays at 750 give 1.5, of which one
    // event leaves and 0.5 stays. The trigger asks for a worth below zero, so the empty 'changed'
    // is not meant to take effect.
    write("'1': {'sendingTime': ['adShow', 'update'], 'trigger': {'worthInterval': {'key': 1, 'relp': 'LT', 'value': 0}}, "
          "'changed': {},"
          "'conditions': {'worthInterval': {'key': 1, 'relp': 'GE', 'value': 1}}, 'sendPlatform': {"
          "'facebookCustom': {'name': 'my worth', 'send': 'interval'}, 'worthUpdate': {'key': 1, 'update': 'minusInterval', "
          "'value': 1}}}");
    std::mt19937 random(1);
    int booked = 0;
    size_t arrived = 0;
    // Collects the calls after every stretch of play, so those made before a kill are counted too.
    const auto play = [&](float seconds) {
        pass(seconds);
        arrived += callsOf("logFacebookCustomEvent(\"my worth\",1").size();
    };
    for (int run = 0; run < 25; ++run) {
        // About one run in four is offline; what it owes has to be kept for a later run.
        answer("isNetworkAvailable", random() % 4 ? "true" : "false");
        launch();
        for (int step = random() % 4; step > 0; --step) {
            show("video", { 750 });
            booked += 750;
            worth().sendEventsAfterAdShow();
            play(random() % 2 * 3.1F);
            os::clock::shift(random() % 5 ? 0 : 86400);
        }
        // Ends the run without a pause, so only what is already stored survives.
        os::resetSingletons();
    }
    answer("isNetworkAvailable", "true");
    launch();
    // Leaves time for everything still queued to be sent now that the network is back.
    play(60);
    EXPECT_EQ(tarvik::services().valuation->getUserTotalAdWorth(), booked);
    // Sent and unsent worth have to make up the total booked: one event for each full 1000, and
    // the rest still in the counter.
    EXPECT_EQ(arrived, booked / 1000U);
    EXPECT_FLOAT_EQ(unsent(1), booked % 1000);
}

TEST_F(ValueEvents, aQueueOfAnOlderVersionIsRepaired)
{
    // The list has three indices, but there is only one worth.
    ad::userDefaults().setStringForKey("eventIndexVectorSaveKey_list", "3*8*8*");
    ad::userDefaults().setStringForKey("eventSendWorthFloatSaveKey_list", "0.5");
    load("");
    // The worths are filled up with zeros to the number of indices, and 0.5 goes to the first 8.
    EXPECT_EQ(ad::userDefaults().getStringForKey("eventSendWorthFloatSaveKey_list"), "0*0.5*0");
    // Long enough for two of the three entries to leave, but not for the last.
    pass(6.2);
    EXPECT_THAT(callsOf("EventUserAdWorthEventAllIn1"), ElementsAre(HasSubstr("(3,0"), HasSubstr("(8,0.5")));
}

TEST_F(ValueEvents, thePackagedEventsAreSoundAndSurviveDamage)
{
    const json11::Json file = *tarvik::readConfigFile("ad_worth_event.json");
    Lines complaints;
    // Collects only messages with the assertion tag; other log output is ignored.
    os::setLogSink([&](int, const std::string& tag, const std::string& text) {
        if (tag == "SDK_ASSERT")
            complaints.push_back(text);
    });
    launch();
    // The packaged file as it stands must load without a complaint. Complaints about the damaged
    // files below are not checked.
    EXPECT_THAT(complaints, ElementsAre());

    std::mt19937 random(1);
    // Every round damages the sound file again, with 1 to 12 changes.
    for (int round = 0; round < 80; ++round) {
        package("ad_worth_event.json", damaged(file, random, 1 + round % 12).dump());
        event::engine()._reinitializeEvent();
        show("inter", { 40 });
        // Runs over the indices of the sound file, so it also asks for events that the damage has
        // removed.
        for (int index = 1; index <= std::ssize(file["events"].object_items()); ++index)
            event::engine().getEventResult(index);
        sentNow();
    }
    // However broken the events are, each of the 80 displays at 40 must still be booked.
    EXPECT_EQ(tarvik::services().valuation->getUserTotalAdWorth(), 80 * 40);
    // The sink refers to the local list of complaints, so it has to go before that list does.
    os::setLogSink({});
}

}
