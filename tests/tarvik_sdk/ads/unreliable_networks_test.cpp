// The test plays the networks itself: they fill, fail, stay silent, and answer late, twice or out of order.

#include "platform/base/clock.h"
#include "platform/base/errand.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "tests/tarvik_sdk/ads/ads_fixture.h"
#include "tests/tarvik_sdk/ads/damage.h"

#include <algorithm>
#include <random>

using namespace ad;

namespace {

// Drives the SDK in ticks. Each tick collects the calls that reached the platform, answerCall
// turns them into callbacks in pending, and those that are due run at the end of the tick.
class UnreliableNetworks : public AdsTest, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override
    {
        AdsTest::SetUp();
        // Leaves loads, prices, tokens and shows to answerCall instead of the course of the
        // fixture.
        adCourse("", R"({"load": "none", "price": "none", "token": "none", "show": []})");
    }

    // Gives the members of one section without outer braces: units 1 and 2 in the admob pool, 3
    // and 4 in the unity pool, and 5 and 6 as bidders. Keys must stay two characters long, because
    // tick cuts them out of the calls by that length.
    static std::string section(const std::string& prefix)
    {
        const auto keys
            = [&](const std::string& a, const std::string& b) { return '"' + prefix + a + "\", \"" + prefix + b + '"'; };
        return R"("pools": {)" + pool("admob", keys("1", "2")) + ", " + pool("unity", keys("3", "4"))
            + R"(}, "bidders": {"bigo": {")" + prefix + R"(5": 1}, "facebook": {")" + prefix + R"(6": 2}})";
    }

    bool chance(int percent) { return static_cast<int>(random() % 100) < percent; }

    // In wild mode an answer is lost in 5% of cases and doubled in 10% of the others, and each
    // copy may come up to 89 ticks late. Otherwise it arrives once, within the same tick.
    void answerLater(std::function<void()> event)
    {
        if (isWild && chance(5))
            return;
        for (int copies = isWild && chance(10) ? 2 : 1; copies > 0; --copies)
            pending.emplace(now + (isWild && chance(4) ? random() % 90 : 0), event);
    }

    // Only a video can earn a reward, and it does so in 70% of cases. The events are queued for
    // the current tick, without the losses and delays of answerLater.
    void playShow(const std::string& key)
    {
        const bool isFinished = key[0] == 'v' && chance(70);
        shownKey = key;
        // The display starts but nothing is ever reported. The SDK has to end such a show by
        // itself, and wasFinished stays false, so no reward is expected.
        if (isWild && chance(3))
            return;
        std::vector<std::function<void()>> events { [=] { unit(key).sdkCallbackOnAdShow(); } };
        if (isFinished)
            events.push_back([=] { unit(key).sdkCallbackOnAdVideoAdRewardGot(); });
        events.push_back([=] { unit(key).sdkCallbackOnAdClosed(); });
        // One event may come twice, and the order may be mixed so that the close precedes the
        // reward. The show still has to end once and reward once.
        if (chance(10))
            events.push_back(events[random() % events.size()]);
        if (chance(10))
            std::ranges::shuffle(events, random);
        wasFinished = isFinished;
        for (const auto& event : events)
            pending.emplace(now, event);
    }

    void answerCall(const std::string& method, const std::string& key)
    {
        const bool fails = isWild && chance(25);
        if (method == "show") {
            playShow(key);
        } else if (method == "preload") {
            // The failure and its kind are drawn when the call is made, so both copies of a
            // doubled answer agree.
            answerLater([=, givesUp = chance(20)] {
                if (!fails)
                    unit(key).sdkCallbackOnAdLoaded();
                else if (givesUp)
                    unit(key).sdkCallbackOnSdkAdContinue();
                else
                    unit(key).sdkCallbackOnAdLoadError(false, "no fill");
            });
        } else if (method == "bidQueryPrice") {
            // A failed bid is reported as the price 0, any other as a whole price from 1 to 8.
            answerLater([=, price = fails ? 0.0F : static_cast<float>(1 + random() % 8)] {
                AdBidderFactory::getInstance()->getBidder(key)->nativeCallbackOnPriceReady(price);
            });
        } else if (method == "notifyAddRequestTiming") {
            answerLater([=] { AdServerBidPreloader::getInstance()->nativeOnGotQueryInfo(key, "token"); });
        }
    }

    // Background tasks and the frame come first, because they produce the calls that are answered
    // afterwards. Advancing now before the events run makes answers queued in this tick due at
    // once.
    void tick()
    {
        constexpr float seconds = 0.7F;
        os::Errand::awaitAll();
        os::clock::shift(seconds);
        director->runFrame(seconds, vestra::Director::FrameEnd::Visited);
        for (const std::string& call : takeCalls()) {
            // Only calls whose first argument is a quoted text carry a key; others are ignored.
            if (const size_t open = call.find("(\""); open != std::string::npos)
                answerCall(call.substr(0, open), call.substr(open + 2, 2));
        }
        for (++now; !pending.empty() && pending.begin()->first < now;)
            pending.extract(pending.begin()).mapped()();
    }

    // A loaded bidder comes before every waterfall unit.
    std::string bestReadyKey(char prefix) const
    {
        // Bidders rank from 100 upwards, far above the unit prices of at most 4. On equal bids the
        // lower digit stays, and the key is empty when nothing is ready.
        std::pair<float, std::string> best;
        for (const char digit : std::string("123456")) {
            const std::string key { prefix, digit };
            const AdBidder* bidder = AdBidderFactory::getInstance()->getBidder(key);
            const float rank = bidder ? 100 + bidder->_price : worth->prices[key];
            if (unit(key).isReady() && (!bidder || bidder->isCanShow()) && rank > best.first)
                best = { rank, key };
        }
        return best.second;
    }

    // The fixed seed makes every run repeat the same faults.
    std::mt19937 random { 7 };
    bool isWild = true;
    size_t now = 0;
    // Keyed by the tick in which an event is due; events of one tick run in the order they were
    // queued.
    std::multimap<size_t, std::function<void()>> pending;
    // The key the networks were last told to show, empty if the current show displayed nothing.
    std::string shownKey;
    bool wasFinished = false;
};

TEST_P(UnreliableNetworks, everyShowEndsOnceAndLoadingNeverStops)
{
    constexpr int shows = 1000;
    configure({ { "interstitials", section("i") }, { "videos", section("v") } }, GetParam());
    for (const char prefix : { 'i', 'v' }) {
        // Gives the units 1 to 4 the prices 3, 1, 4 and 2, so no two units of a prefix tie.
        for (int i = 1; i <= 4; ++i)
            worth->prices[prefix + std::to_string(i)] = static_cast<float>(i * 3 % 5);
    }
    start();

    // Each show has its own counters, so a callback that comes late or twice is charged to the
    // show it belongs to.
    std::vector<int> endings(shows), rewards(shows);
    size_t displays = 0;
    for (int show = 0; show < shows; ++show) {
        const bool isVideo = chance(50);
        // Must be read before the show, which changes what is ready.
        const std::string expected = bestReadyKey(isVideo ? 'v' : 'i');
        shownKey.clear();
        wasFinished = false;
        if (isVideo)
            utils().getVideoUtils()->showVideo(
                "page", [&, show] { ++rewards[show]; }, [&, show] { ++endings[show]; });
        else
            utils().getInterstitialUtils()->show("page", [&, show] { ++endings[show]; });
        // At least two ticks let doubled events arrive. A silent network gets up to twenty, which
        // is 14 seconds of game time.
        for (int ticks = 0; ticks < 2 || (ticks < 20 && !endings[show]); ++ticks)
            tick();
        ASSERT_EQ(shownKey, expected) << "show " << show;
        ASSERT_EQ(rewards[show], wasFinished) << "show " << show;
        displays += !shownKey.empty();
        for (int ticks = random() % 8; ticks > 0; --ticks)
            tick();
    }
    EXPECT_THAT(endings, testing::Each(1));
    // Guards against a run that passes because hardly anything was displayed.
    EXPECT_GT(displays, shows / 4U);
    EXPECT_LE(worth->booked.size(), displays);

    // Once the networks behave, every pool is asked again and each bidder is free or has its ad.
    isWild = false;
    // Longer than the largest delay of 89 ticks, so the late answers of the wild phase have all
    // arrived.
    for (int ticks = 0; ticks < 300; ++ticks)
        tick();
    // These are the dearest units of their pools. They are marked as failed so that preloadAllAd
    // has to load them anew.
    for (const char* key : { "v1", "v3", "i1", "i3" })
        unit(key).sdkCallbackChangeLoadedState2Failed();
    AdPreloader::shared(AdShowType::Video)->preloadAllAd();
    AdPreloader::shared(AdShowType::Interstitial)->preloadAllAd();
    for (int ticks = 0; ticks < 60; ++ticks)
        tick();
    for (const char* key : { "v1", "v3", "i1", "i3" })
        EXPECT_TRUE(unit(key).isReady()) << key;
    // Any other state would mean that a bidder is stuck halfway through a bid or a load.
    for (const char* key : { "v5", "v6", "i5", "i6" })
        EXPECT_THAT(AdBidderFactory::getInstance()->getBidder(key)->getStateString(), testing::AnyOf("INIT", "AD_READY")) << key;
}

INSTANTIATE_TEST_SUITE_P(, UnreliableNetworks, testing::Values("serial", "parallel", "parallel_and_auction_by_admob"));

TEST_F(UnreliableNetworks, aDamagedConfigurationNeverCrashes)
{
    const json11::Json sound = parse(vestra::FileUtils::getInstance()->getStringFromFile("ad.json"));
    answer("showDialog", "none");
    // Every round damages the sound configuration afresh, so the damage does not add up.
    for (int round = 0; round < 40; ++round) {
        package("ad.json", damaged(sound, random, 3).dump());
        // Background work has to be finished before the singletons it may use are replaced.
        os::Errand::awaitAll();
        os::resetSingletons();
        start();
        for (int ticks = 0; ticks < 12; ++ticks) {
            os::Errand::awaitAll();
            director->runFrame(1, vestra::Director::FrameEnd::Visited);
        }
        int endings = 0;
        utils().getVideoUtils()->showVideo("Gift", {}, [&] { ++endings; });
        utils().getInterstitialUtils()->show("Before", [&] { ++endings; });
        // No frame runs after the two calls, so both callbacks must come before show and showVideo
        // return.
        EXPECT_EQ(endings, 2);
    }
}

}
