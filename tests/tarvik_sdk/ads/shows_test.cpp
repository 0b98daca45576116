#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/core/tarvik_tool.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "tests/tarvik_sdk/ads/ads_fixture.h"

using namespace ad;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;

namespace {

class Shows : public AdsTest {
protected:
    void showVideo(const std::string& page = "page")
    {
        utils().getVideoUtils()->showVideo(
            page, [this] { heard.push_back("reward"); }, [this] { heard.push_back("close"); });
    }
    void showInterstitial(const std::string& page = "page")
    {
        utils().getInterstitialUtils()->show(
            page, [this](const InterstitialShowResult& result) { heard.push_back(std::to_string(result.code)); });
    }
    std::vector<backend::Request> takeBidRequests()
    {
        auto requests = http().takeRequests();
        std::erase_if(requests, [](const auto& request) { return !request.path.starts_with("/bid/"); });
        return requests;
    }

    Lines heard;
};

TEST_F(Shows, aVideoEndsInItsRewardOrEarlyOrNotAtAll)
{
    configure({ { "videos", R"("pools": {)" + pool("admob", R"("v")") + "}" } });
    start();
    EXPECT_FALSE(utils().getVideoUtils()->hasVideo("page"));
    pass(1);
    const std::pair<const char*, Lines> courses[] = {
        { R"(["shown", "reward", "closed"])", { "reward", "close" } },
        { R"(["shown", "shown", "closed", "closed"])", { "close" } },
        { "[]", { "close" } },
    };
    for (const auto& [events, expected] : courses) {
        adCourse("v", std::string(R"({"show": )") + events + "}");
        ASSERT_TRUE(utils().getVideoUtils()->hasVideo("page")) << events;
        showVideo();
        pass(11);
        EXPECT_EQ(std::exchange(heard, {}), expected) << events;
    }
    showVideo("elsewhere");
    EXPECT_THAT(heard, ElementsAre("close"));
    EXPECT_THAT(worth->booked, ElementsAre("v", "v"));
}

TEST_F(Shows, anInterstitialKeepsToItsGates)
{
    configure({ { "interstitials", R"("pools": {)" + pool("unity", R"("i")") + "}" } }, "parallel", R"({"level": 8, "msg": 10})");
    showInterstitial();
    start();
    pass(6);
    showInterstitial("elsewhere");
    showInterstitial();
    TarvikFile::getInstance()->setMaxLevel(8);
    showInterstitial();
    showInterstitial();
    pass(9);
    showInterstitial();
    pass(2);
    showInterstitial();
    pass(11);
    utils().disableAdSystem(false);
    showInterstitial();
    EXPECT_THAT(heard, ElementsAre("2", "9", "5", "5", "1", "5", "1", "10"));
}

TEST_F(Shows, theNextShowMayStartInsideTheCallback)
{
    configure({ { "interstitials", R"("pools": {)" + pool("unity", R"("a", "b")") + "}" } });
    start();
    pass(7);
    utils().getInterstitialUtils()->show("page", [this] { showInterstitial(); });
    pass(1);
    EXPECT_THAT(heard, ElementsAre("1"));
    EXPECT_THAT(worth->booked, ElementsAre("a", "b"));
}

TEST_F(Shows, theBannerNeedsTheWishOfTheGameAndTheConsentOfTheRules)
{
    configure({ { "banners", R"("pools": {)" + pool("admob", R"("b")") + "}" } });
    rules->stopsShows = true;
    start();
    pass(7);
    EXPECT_THAT(worth->booked, IsEmpty());
    rules->stopsShows = false;
    pass(44);
    EXPECT_EQ(worth->booked.size(), 1U);
    pass(30);
    EXPECT_EQ(worth->booked.size(), 2U);

    utils().getBannerAdUtils()->visibleHide();
    utils().getBannerAdUtils()->_setShow();
    takeCalls();
    pass(31);
    EXPECT_THAT(takeCalls(), Not(Contains(R"(show("b"))")));
    utils().getBannerAdUtils()->visibleShow();
    EXPECT_THAT(takeCalls(), Contains(R"(showBanner("b"))"));
}

TEST_F(Shows, aPausedBannerIsNotReplacedAndComesBackWithTheNextLevel)
{
    configure({ { "banners", R"("pools": {)" + pool("admob", R"("b")") + "}" } });
    start();
    pass(7);
    ASSERT_EQ(worth->booked.size(), 1U);
    utils().getBannerAdUtils()->_pauseBanner();
    pass(40);
    EXPECT_EQ(worth->booked.size(), 1U);

    takeCalls();
    utils().getBannerAdUtils()->onLevelStartCheckIsShowOnlyInLevelReady();
    EXPECT_THAT(takeCalls(), testing::ElementsAre(R"(hideBanner("b"))", R"(showBanner("b"))"));
    pass(31);
    EXPECT_EQ(worth->booked.size(), 2U);
}

TEST_F(Shows, aBidStandsForTheDearestPoolUnitBelowIt)
{
    configure({ { "videos",
        R"("pools": {)" + pool("unity", R"("low", "x_near", "equal", "unpriced")")
            + R"(}, "bidders": {"facebook": {"f": 1}})" } });
    start();
    ad::AdWorthUtils& valuation = *ad::AdWorthUtils::getInstance();
    for (const auto& [key, price] : { std::pair("low", 1.F), { "near", 4.F }, { "equal", 5.F } })
        valuation.setEcpmForAdKey(key, price);
    for (const auto& [bid, expected] : { std::pair(5.F, "x_near"), { 1.F, "f" }, { 9.F, "equal" } }) {
        ad::AdBidderFactory::getInstance()->getBidder("f")->_lastPrice = bid;
        EXPECT_EQ(valuation.getAdKeyPriceLessThanBidder("f"), expected);
    }
    EXPECT_EQ(valuation.getAdKeyPriceLessThanBidder("low"), "low");
}

struct AuctionCase {
    float bound, unitPrice;
    std::vector<std::string> notices;
    std::string shown;
};

struct Auctions : Shows, testing::WithParamInterface<AuctionCase> { };

TEST_P(Auctions, onlyTheTopEntryDecides)
{
    configure(
        { { "videos", R"("pools": {)" + pool("unity", R"("u")") + R"(}, "bidders": {"bigo": {"a": 1}, "inmobi": {"b": 2}})" } },
        "serial");
    rules->bound = GetParam().bound;
    worth->prices["u"] = GetParam().unitPrice;
    adCourse("a", R"({"price": 5})");
    adCourse("b", R"({"price": 2})");
    start();
    pass(9);
    showVideo();
    EXPECT_THAT(takeCalls(), IsSupersetOf(GetParam().notices));
    pass();
    EXPECT_EQ(worth->booked.empty() ? "" : worth->booked[0], GetParam().shown);
}

INSTANTIATE_TEST_SUITE_P(, Auctions,
    testing::Values(AuctionCase { 1, 3, { R"(bidNotifyWin("a",3.0))", R"(bidNotifyLoss("b",5.0))" }, "a" },
        AuctionCase { 6, 3, { R"(bidNotifyLoss("a",6.0))", R"(bidNotifyLoss("b",6.0))" }, "" },
        AuctionCase { 7, 7, { R"(bidNotifyLoss("a",0.0))", R"(bidNotifyLoss("b",0.0))" }, "u" }));

TEST_F(Shows, aSilentBidderIsLeftAloneForAWhile)
{
    configure({ { "videos", R"("pools": {}, "bidders": {"bigo": {"a": 1}})" } }, "parallel");
    adCourse("a", R"({"price": "none"})");
    start();
    const AdBidder& bidder = *AdBidderFactory::getInstance()->getBidder("a");
    pass(46);
    EXPECT_EQ(bidder.getStateString(), "HANG_UP");
    EXPECT_EQ(TarvikUserData::getLastAdRequestStatus(2), 0);
    pass(100);
    EXPECT_EQ(bidder.getStateString(), "INIT");
    EXPECT_THAT(takeCalls(), Contains(R"(destructCallback("a"))"));
}

TEST_F(Shows, aDisplayWaitsForItsPriceOnlyUnderThatMediation)
{
    AdConfig::getInstance()->_mediation = "amm";
    AdAdapterOnAdShowEvent recorder("k", AdType_Interstitial_Admob);
    for (const float secondsToPrice : { 1.0F, 5.0F }) {
        recorder.sdkCallbackOnAdShow();
        pass(secondsToPrice);
        recorder.sdkCallbackOnAdmobPaidEvent(2);
    }
    pass(4);
    EXPECT_THAT(worth->booked, ElementsAre("k at 2.000000", "k"));
}

TEST_F(Shows, serverBiddersAreAskedInOneSignedRequest)
{
    configure({ { "banners", R"("pools": {}, "bidders": {"amazon": {"z": 1}})" },
        { "videos", R"("pools": {}, "bidders": {"admob": {"g": 1}, "facebook": {"m": 2}})" } });
    adCourse("", R"({"token": "t"})");
    start();
    pass(3);
    const auto requests = takeBidRequests();
    ASSERT_EQ(requests.size(), 2U);
    const json11::Json body = parse(requests[0].body);
    EXPECT_EQ(
        body["validation"], TarvikTool::getMD5("a" + TarvikUserData::getRandomUUID() + "b" + std::to_string(startTime) + "c"));
    EXPECT_EQ(body["google_bid_points"][0]["ad_type"], 3);
    EXPECT_EQ(body["google_bid_points"][0]["ext"]["gdem_signals"], "t");
    EXPECT_EQ(body["amazon_bid_points"][0]["slot_size"], "320x50");
    EXPECT_EQ(body["meta_placements"]["buyer_uid"], "t");
    EXPECT_EQ(requests[1].query, "reason=102&price=5.000000"); // Of equal prices, the first key wins.
    EXPECT_THAT(takeCalls(), Contains(R"(preload("g","markup"))"));

    showVideo();
    pass(1);
    EXPECT_THAT(heard, ElementsAre("reward", "close"));
    EXPECT_EQ(takeBidRequests().at(0).path, "/bid/won");
}

TEST_F(Shows, aFailedBidRequestIsSentSixTimesAndASilentTokenStopsNothing)
{
    configure({ { "videos", R"("pools": {}, "bidders": {"admob": {"g": 1, "silent": 2}})" } });
    adCourse("g", R"({"token": "t"})");
    adCourse("silent", R"({"token": "none"})");
    http().answerInstead("/bid/local", { .status = 500 });
    start();
    pass(30 + 62 + 5);
    EXPECT_EQ(takeBidRequests().size(), 6U);
    http().answerAsUsual();
    pass(20 + 30);
    EXPECT_EQ(parse(takeBidRequests().at(0).body)["request_index"], 1);
    EXPECT_TRUE(utils().getVideoUtils()->hasVideo("page"));
}

TEST_F(Shows, consentIsAskedForOnlyWhereItIsNeeded)
{
    configure({});
    package("app.txt", "version = 3\n[GDPR]\nmin_banner_show_level = 5\n");
    worth->home = "FR";
    AdConfig& config = *AdConfig::getInstance();
    config.initGDPR();
    config.autoCheckPrivacyBanner(3);
    pass();
    EXPECT_FALSE(utils().isInitialized());
    config.autoCheckPrivacyBanner(5);
    EXPECT_THAT(takeCalls(), Contains("nativeAutoShowGDPR()"));
    pass();
    EXPECT_TRUE(utils().isInitialized());
}

TEST_F(Shows, theConfigurationFileFollowsTheMemoryThenTheChannel)
{
    package("app.txt", "version = 3\n[ad_init]\nfile_path = a\nfile_path_low_memory = small\nfile_path_vungle = vungle\n");
    answer("getTotalMemory", "1800");
    AdConfig& config = *AdConfig::getInstance();
    config.reloadAdConfig();
    EXPECT_EQ(config.getAdConfigFileName(), "small");
    reports->channel = "vungle";
    config.reloadAdConfig();
    EXPECT_EQ(config.getAdConfigFileName(), "vungle");
}

TEST(AdTypes, followTheirTable)
{
    EXPECT_EQ(kStringAdTypeMap.size(), 55U);
    EXPECT_FALSE(kAdTypePlatformNameMap.contains(AdType_Video_Mintegral_Bid));
    EXPECT_EQ(getAdshowTypeString(AdType(313)), "unknown");
    EXPECT_EQ(getAdTypeName(AdType_AppOpenAds_Admob), "");
    EXPECT_EQ(AdAdapterFactory::adTypeForPlatform(AdShowType::Banner, "admob"), 400);
    EXPECT_EQ(AdBidderFactory::adTypeForPlatform(AdShowType::Banner, "admob"), 414);
    EXPECT_EQ(AdBidderFactory::adTypeForPlatform(AdShowType::Video, "amazon"), 999);
    EXPECT_FLOAT_EQ(AdAuction::getStatisticPrice(50), 51.52F);
    EXPECT_TRUE(AdUtils::compareWithMinVersion("10", "10.0.0"));
    EXPECT_FALSE(AdUtils::compareWithMinVersion("9.9.9", "10.0.0"));
}

}
