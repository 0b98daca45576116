// The mediation together with the real rules, floors and valuation, on the package's own files.

#include "app/backend/answers/ad_servers.h"
#include "platform/base/log.h"
#include "platform/engine/file/encoding.h"
#include "src/kiv_core/storage/archive.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/config/remote_config.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "tests/tarvik_sdk/ads/worth_fixture.h"

using namespace ad;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

namespace {

class PackagedAds : public WorthTest {
protected:
    static constexpr char builtModels[] = SOURCE_FOLDER "/build/content/dynamic_ad";

    void SetUp() override
    {
        using enum std::filesystem::copy_options;
        WorthTest::SetUp();
        backend::serveAds(servers());
        std::filesystem::copy(builtModels, folder.packaged() + "dynamic_ad", recursive | skip_existing);
        os::setLogSink([this](int priority, const std::string&, const std::string& text) {
            if (priority >= os::LogError)
                errors.push_back(text);
        });
    }
    void TearDown() override
    {
        WorthTest::TearDown();
        os::setLogSink({});
    }

    void start()
    {
        TarvikFile::getInstance()->getFirstLaunchSec();
        TarvikFile::getInstance()->getFirstLaunchMin();
        TarvikFile::getInstance()->setMaxLevel(12);
        AdConfig::getInstance()->initAdConfig();
        tarvik::services().valuation->start();
        utils().passGDPRCheck();
        pass(40);
    }

    bool showsAnInterstitial()
    {
        bool isShown = false;
        utils().getInterstitialUtils()->show("Before", [&](const InterstitialShowResult& result) { isShown = result.isSuccess; });
        pass(2);
        return isShown;
    }

    static AdUtils& utils() { return *AdUtils::shared(); }

    Lines errors;
};

struct DamagedAdFile : PackagedAds, testing::WithParamInterface<const char*> { };

TEST_P(DamagedAdFile, isOneLineInTheLogAndTheAdsGoOn)
{
    package(GetParam(), "{ [ damaged");
    start();
    EXPECT_TRUE(showsAnInterstitial());
    EXPECT_TRUE(utils().getVideoUtils()->hasVideo("Gift"));
    EXPECT_EQ(displays().queryAdShowCount(Interstitial), 1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr(GetParam())));
}

INSTANTIATE_TEST_SUITE_P(, DamagedAdFile,
    testing::Values("ad_rule.json", "ad_worth_event.json", "dynamic_ad/ad_worth.json", "dynamic_ad/config_channel_idx.json",
        "dynamic_ad/config_rc.json", "dynamic_ad/xgb_inter_admob.txt"));

TEST_F(PackagedAds, aRemotelyAnnouncedModelIsDownloadedAndTakesOver)
{
    const std::string zip = Utils::compress_folder_to_string(std::string(builtModels) + '/');
    package("dynamic_ad/xgb_inter_admob.txt", "damaged");
    http().answerInstead("/files/rc_config.zip", { .body = zip });
    answer("remoteConfigFetchAndActivate", "none");
    start();
    EXPECT_EQ(std::exchange(errors, {}).size(), 1U);

    answer("remote.DyPricingConfig",
        json("{'0': {'strategy': 'rc'}, 'RCFiles': {'url': 'https://files.invalid/files/rc_config.zip', 'ver': 7, 'md5': '"
            + vestra::md5Hex(zip) + "'}}")
            .dump());
    kivgoogle::KivGoogleRemoteConfig::getInstance()->callbackWithFetchActiveFinished();
    pass(1);
    EXPECT_EQ(floors().getModelCurVersion(), 7);
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(PackagedAds, aReturnBringsAnInterstitialUnlessTheGameItselfHadLeft)
{
    start();
    for (const bool isPausedByTheGame : { true, false }) {
        if (isPausedByTheGame)
            tarvik::services().ads->pauseBySDK();
        utils().onPause();
        utils().onResume();
        pass(2);
        EXPECT_EQ(displays().queryAdShowCount(Interstitial), isPausedByTheGame ? 0 : 1);
    }
}

TEST_F(PackagedAds, floorPricesAreAskedForOnlyEveryFewMinutesAndLevels)
{
    start();
    std::string asked;
    for (const auto& [seconds, level] : { std::pair(0, 12), { 181, 16 }, { 0, 17 }, { 100, 30 }, { 81, 30 } }) {
        os::clock::shift(seconds);
        http().takeRequests();
        tarvik::services().valuation->requestFloorPrices(level);
        pass();
        asked += std::to_string(std::ranges::count(http().takeRequests(), "/ecpm/getsmaatoecpm.php", &backend::Request::path));
    }
    EXPECT_EQ(asked, "10101");
}

}
