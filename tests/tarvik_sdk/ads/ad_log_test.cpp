/*
 * Checks what the ad log records when the valuation and ad worth services are told of events, what
 * it remembers over a restart, how its index wraps and when a post counts as accepted. Records are
 * read straight from the log, while posts go to the local backend and need pass() to be answered.
 */
#include "src/tarvik_sdk/attribution/ad_source.h"
#include "src/tarvik_sdk/valuation/ad_worth_log_sender.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "tests/tarvik_sdk/ads/worth_fixture.h"

#include <climits>

namespace {

class AdLog : public WorthTest {
protected:
    static json11::Json recorded() { return json11::Json::array(ad::adLog().records().begin(), ad::adLog().records().end()); }
};

TEST_F(AdLog, whatTheOtherServicesTellBecomesRecords)
{
    tarvik::ValuationService& valuation = *tarvik::services().valuation;
    valuation.logLevelStart(7);
    ad::worth().onAdLoadSuccessed("a");
    ad::worth().onAdLoadFailed("a", false, "No fill");
    ad::worth().onAdShouldShow_Banner();
    ad::worth().onAdShouldShow_Interstitial();
    ad::worth().onAdShow("a");
    ad::worth().onAdClicked("a");
    valuation.onAdSourceGot("s2s", { .channel = "push", .country = "CA", .price = 2 });
    valuation.onAppPause();
    valuation.onAppResume();
    // json11 keeps an object's keys sorted, so only the order of the records matters here, not
    // that of the keys.
    EXPECT_EQ(recorded().dump(),
        json("[{'id': 3, 'level_id': 7}, {'id': 4, 'ad_id': 'a', 'result': 1},"
             "{'id': 4, 'ad_id': 'a', 'result': 3, 'err_msg': 'No fill'}, {'id': 8, 'ad_type': 1}, {'id': 8, 'ad_type': 2},"
             "{'id': 5, 'ad_id': 'a'}, {'id': 6, 'ad_id': 'a'}, {'id': 7, 'api': 's2s', 'channel': 'push', 'country': 'CA',"
             "'sub_channel_from': '', 'sub_channel_creative': '', 'price': 2, 'info': ''}, {'id': 10}, {'id': 9}]")
            .dump());

    // More entries than the log keeps: its size stays at the limit and the newest entry survives.
    for (int i = 0; i < 100; ++i)
        ad::adLog().onGotIPAndServerTime(std::to_string(i));
    EXPECT_EQ(ad::adLog().records().size(), ad::AdWorthLogSender::keptRecords);
    EXPECT_EQ(ad::adLog().records().back()["ip"], "99");
    pass();
    // Recording alone sends nothing.
    EXPECT_THAT(http().takeRequests(), testing::IsEmpty());
}

TEST_F(AdLog, theRegistrationAndACountryAreRecordedOnceAcrossRestarts)
{
    // The second round has a new log but the same stored values, so neither event is recorded
    // again.
    for (const size_t expected : { 2, 0 }) {
        ad::adLog()._registUser();
        ad::adLog().onAdWorthCountryGot("US");
        EXPECT_EQ(ad::adLog().records().size(), expected);
        restart();
    }
    // Another country than the stored one counts as news.
    ad::adLog().onAdWorthCountryGot("CA");
    EXPECT_EQ(recorded(), json("[{'id': 2, 'country': 'CA'}]"));
}

TEST_F(AdLog, theIndexStartsOverBeforeItOverflows)
{
    // Each call gives one more than the stored index: INT_MAX - 3 leads to INT_MAX - 2, and the
    // next call starts over at 0 instead of going up to the limit.
    ad::userDefaults().setIntegerForKey("adwls_w11", INT_MAX - 3);
    for (const int expected : { INT_MAX - 2, 0, 1 })
        EXPECT_EQ(ad::AdWorthLogSender::_logIndex(), expected);
}

TEST_F(AdLog, aPostCountsOnlyWhenTheServerSaysOk)
{
    std::vector<bool> accepted;
    // The body must be exactly "ok", and a status of 500 spoils even that.
    for (const backend::Answer& answer :
        { backend::Answer { .body = "ok" }, { .body = "ok?" }, { .status = 500, .body = "ok" } }) {
        http().answerInstead("/log", answer);
        ad::AdWorthLogSender::_postDataToServer("https://log.invalid/log", "[]", [&](bool ok) { accepted.push_back(ok); });
        pass();
    }
    EXPECT_THAT(accepted, testing::ElementsAre(true, false, false));
}

}
