/*
 * Feeds configuration text and packaged JSON documents to the SDK's configuration classes and
 * compares the values they give back, including those that stand in for missing or unreadable
 * input. A test usually packages a file or sets a device answer first, then constructs or reloads
 * the object, because the values are read at that moment. Side effects are checked through the
 * recorded platform calls, which takeCalls() hands over and empties, and through captured log
 * lines. Several subjects are process-wide singletons, so the order of steps inside a test
 * matters.
 */
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/country_utils.h"
#include "src/tarvik_sdk/config/remote_config.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/config/tarvik_language.h"
#include "src/tarvik_sdk/config/tarvik_server_config.h"
#include "src/tarvik_sdk/core/log_manager.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "tests/support/log_lines.h"
#include "tests/tarvik_sdk/recording_services.h"

#include <spdlog/logger.h>

namespace {

using Config = SdkCoreTest;

TEST_F(Config, readsEachTypeOrItsDefault)
{
    // Half of these values are malformed, and none of them is cut to its readable part: "maybe"
    // leaves the switch on, "20%" gives 1 instead of 20, and "12.5s" gives 50 instead of 12.5. The
    // hexadecimal 0x20 is accepted as 32. In the group list the second 3 disappears in the set,
    // and the 0 that nobody wrote comes from an empty field.
    const TarvikAppConfig config("version = 3\n"
                                 "[facebookbid]\nREFRESHTIME = 12.5\nisRefreshFacebook = yes\n"
                                 "[ad]\nisUseAdSdk = maybe\n"
                                 "[s2s_bidding]\nbind_special_waterfall_ratio = 0x20\n"
                                 "[GDPR]\nmin_banner_show_level = 20%\n"
                                 "[banner_refresh_time]\nhome = 12.5s\n"
                                 "[ab_test]\ngroup = 3,1,3,,2,\n");
    EXPECT_EQ(config.getFacebookRefreshTime(), 12.5);
    EXPECT_TRUE(config.isRefreshFacebookAd());
    EXPECT_TRUE(config.isUseAdSdk());
    EXPECT_EQ(config.getBindSpecialWaterfallRatio(), 32);
    EXPECT_EQ(config.getGDPRMinLevel(), 1);
    EXPECT_EQ(config.getBannerRefreshTime("home"), 50);
    EXPECT_EQ(config.getAdTestGroup(), (std::set { 0, 1, 2, 3 }));
    EXPECT_EQ(config.getAppType(), "iaa");
    EXPECT_EQ(takeCalls(), Lines {});
}

TEST_F(Config, aFaultyFileIsOneLineAndOneDialog)
{
    const std::string wrongVersion = "当前SDK需要版本号为3的配置文件，请查看文档";
    // A version inside a section does not count; it has to stand before the first one. The last
    // text is given its length of 8 because it contains a zero byte, at which a plain literal
    // would end after five characters.
    const std::pair<std::string, std::string> cases[] = {
        { "", "未能读取app.txt配置文件" },
        { "version = 2", wrongVersion },
        { "[app]\nversion = 3", wrongVersion },
        { std::string("\xff\xfe[[=\0\n]", 8), wrongVersion },
    };
    for (const auto& [content, message] : cases) {
        // The capture has to exist before the configuration is constructed, since the constructor
        // is what logs and opens the dialog.
        const LogLines log;
        const TarvikAppConfig config(content);
        EXPECT_TRUE(config.isUseAdSdk());
        EXPECT_EQ(config.getGoogleS2SDeviceToken() + config.getGoogleS2SLinkId(), "") << "the value events always ask";
        EXPECT_EQ(Lines(log), Lines { message });
        EXPECT_EQ(takeCalls(), Lines { R"(showDialog("Assertion failed!",")" + message + R"(",["退出"]))" });
    }
}

TEST_F(Config, withoutItsFileTheSdkRunsUntilTheDialogsButtonIsPressed)
{
    std::filesystem::remove(folder.packaged() + "app.txt");
    // The dialog stays unanswered, so the SDK has to keep running without sending requests until
    // dialogAnswered(0) supplies the press below.
    answer("showDialog", "none");
    TarvikSdk::getInstance()->init(nullptr, 0, 0);
    pass(6);
    EXPECT_FALSE(director->isEnding());
    EXPECT_TRUE(http().takeRequests().empty());

    EXPECT_EQ(std::ranges::count_if(takeCalls(), [](const auto& call) { return call.starts_with("showDialog("); }), 1);
    TarvikPlatform::getInstance()->dialogAnswered(0);
    pass();
    EXPECT_TRUE(director->isEnding());
}

TEST_F(Config, theFirstSourceVersionStays)
{
    // The second text names no version and still yields 40, so the first value is kept outside the
    // object. Swapping these two lines would change the result.
    EXPECT_EQ(TarvikAppConfig("version = 3\nadSourceStartAppVersion = 40").getAdSourceStartAppVersion(), 40);
    EXPECT_EQ(TarvikAppConfig("version = 3").getAdSourceStartAppVersion(), 40);
}

TEST_F(Config, samplingIsDecidedOnce)
{
    package("ad.json", R"({"parameters": "{\"GTSR\": \"1000\", \"IFU\": \"01\", \"FUTPN\": \"x\"}"})");
    // The first launch decides both samples: GTSR 1000 takes the player in, and the absent LSR
    // leaves the player out. The next launch offers the opposite, LSR 1000 and no GTSR, yet the
    // states remain 0 and 1.
    TarvikServerConfig::getInstance()->init(0);
    EXPECT_EQ(takeCalls(), Lines {}) << "only \"1\" forces an update";
    package("ad.json", R"({"parameters": "{\"LSR\": \"1000\"}"})");
    restart();
    TarvikServerConfig::getInstance()->init(0);
    EXPECT_EQ(TarvikFile::getInstance()->getLevelStatisticsUserState(), 0);
    EXPECT_EQ(TarvikFile::getInstance()->getGTStatisticsUserState(), 1);
}

TEST_F(Config, damagedDocumentsKeepTheParameters)
{
    TarvikServerConfig& config = *TarvikServerConfig::getInstance();
    package("ad.json", R"({"ad": {"videos": {"bidders": {}}}, "parameters": "{\"GV\": \"2\", \"LSR\": 5}"})");
    config.init(0);
    EXPECT_FALSE(config.hasAppLovinBidder());
    EXPECT_EQ(config.getParametersForKey("LSR"), "") << "not a text";

    package("ad.json", "{");
    // Two kinds of damage: a packaged file that is no JSON, and a sound document whose inner
    // parameter text is broken. Only the first opens a dialog, and after both the earlier document
    // is still in use.
    config.reloadConfig();
    config.updateJsonParameters(R"({"parameters": "{"})");
    EXPECT_EQ(takeCalls(), Lines { R"x(showDialog("Assertion failed!","配置文件读取错误(ad.json)",["退出"]))x" });
    EXPECT_TRUE(config.getJsonServerConfig()["ad"].is_object());
    EXPECT_TRUE(config.isGameUpdatePrompt());
    // The parameters are unchanged here, so the network is asked at each call and its answer is
    // not remembered.
    answer("isNetworkAvailable", "false");
    EXPECT_FALSE(config.isGameUpdatePrompt());
}

TEST_F(Config, fetchCallbacksRunOnceAndMayFetchAgain)
{
    auto& remote = *kivgoogle::KivGoogleRemoteConfig::getInstance();
    std::string order;
    // The first callback asks for another fetch while the callbacks are running. Its 'c' comes
    // after the 'b' that was already waiting, and nothing runs before pass(). Once the fetch is
    // done, a new callback such as 'd' runs within its own registration.
    remote.registeFetchCallBack([&] {
        order += 'a';
        remote.forchFetchAndActive([&] { order += 'c'; });
    });
    remote.registeFetchCallBack([&] { order += 'b'; });
    EXPECT_EQ(order, "");
    pass();
    remote.registeFetchCallBack([&] { order += 'd'; });
    EXPECT_EQ(order, "abcd");

    json11::Json value;
    answer("remote.mediation", R"({"a": 1})");
    // getJson returns an error text, so an empty result means success. On failure it also sets the
    // output to null, and the value read before is gone.
    EXPECT_EQ(remote.getJson("mediation", value), "");
    EXPECT_EQ(value["a"], 1);
    EXPECT_NE(remote.getJson("unset", value), "");
    EXPECT_TRUE(value.is_null());
}

TEST_F(Config, consentTextsFollowTheDevicesLanguage)
{
    // "nl" has no texts of its own and falls back to English. init() has to run again after the
    // language changes.
    for (const auto& [language, button] : { std::pair { "zh-cn", "接受" }, { "in", "Terima" }, { "nl", "Accept" } }) {
        answer("org/vestra/lib/VestraHelper.getCurrentLanguageFullCode", language);
        TarvikLanguage::getInstance()->init();
        EXPECT_EQ(TarvikLanguage::_privacyButton, button);
    }
}

TEST_F(Config, theCountryListKeepsWhatAFileDoesNotGive)
{
    package("developed_countries.json", R"({"developed_countries": ["US", 5, "US", "JP"]})");
    // The number 5 is skipped and the repeated "US" is stored once. The second file has no country
    // list, so the reload replaces the version and keeps the countries.
    const CountryUtils countries;
    EXPECT_EQ(countries.getDevelopedCountries(), (std::set<std::string> { "JP", "US" }));
    EXPECT_FALSE(countries.isDevelopedCountry("us"));
    EXPECT_EQ(countries.getVersion(), "unknown");
    package("developed_countries.json", R"({"version": "2"})");
    countries.reloadConfig();
    EXPECT_TRUE(countries.isDevelopedCountry("US"));
    EXPECT_EQ(countries.getVersion(), "2");
}

TEST_F(Config, loggersComeFromTheirFileOrOnDemand)
{
    package("log.json", R"({"loggers": [{"name": "a", "level": "warn"}, {"name": "a", "level": "trace"},
        {"name": "spdlog", "level": "fatal", "format": "<%v>"}, {"name": "c", "level": "Info"}]})");
    // Of the two entries for "a" the first wins, so warn passes and info is dropped. "fatal" is
    // understood as critical, while the capitalised "Info" is not recognised and turns "c" off.
    tarvik::LogManager manager;
    const LogLines log;
    manager.getLogger("a")->log(spdlog::level::info, "dropped");
    manager.getLogger("a")->log(spdlog::level::warn, "bare");
    manager.getLogger("spdlog")->log(spdlog::level::critical, "framed");
    manager.getLogger("c")->log(spdlog::level::critical, "off");
    EXPECT_EQ(Lines(log), (Lines { "bare", "<framed>" }));

    // Setting the mode changes loggers that exist, as "d" shows by going from off to err. For new
    // ones the modes differ: "d" is created off under LevelOff, but "e" starts at debug although
    // LevelError was set before.
    manager.setAllLogMode(tarvik::LevelOff);
    EXPECT_EQ(manager.getLogger("d")->level(), spdlog::level::off);
    manager.setAllLogMode(tarvik::LevelError);
    EXPECT_EQ(manager.getLogger("d")->level(), spdlog::level::err);
    EXPECT_EQ(manager.getLogger("e")->level(), spdlog::level::debug);
    manager._createSharedFileSink();
    EXPECT_TRUE(std::filesystem::exists(folder.writable() + "logs/logfile.txt"));
}

}
