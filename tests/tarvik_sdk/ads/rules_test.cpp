#include "platform/base/log.h"
#include "platform/engine/file/encoding.h"
#include "src/kiv_core/storage/archive.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/hot_update/updated_files.h"
#include "src/tarvik_sdk/rules/ad_group_manager.h"
#include "src/tarvik_sdk/rules/ad_rule.h"
#include "src/tarvik_sdk/strategy_config/strategy_config_utils.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "tests/tarvik_sdk/ads/damage.h"
#include "tests/tarvik_sdk/ads/worth_fixture.h"

using namespace ad;
using testing::ElementsAre;

namespace {

class AdRulesTest : public WorthTest {
protected:
    void SetUp() override
    {
        WorthTest::SetUp();
        launch();
    }

    static AdRule& engine() { return *AdRule::getInstance(); }

    void load(const std::string& groups, const std::string& ruleSets, const std::string& pool = "")
    {
        package("ad_rule.json",
            json("{'version': '1', 'global_config': {'bidding_pool': [" + pool + "]}, 'groups': [" + groups + "], 'ruleSet': {"
                + ruleSets + "}}")
                .dump());
        engine();
        HotUpdate::updatedFiles().emit({ "ad_rule.json" });
    }

    void activate(const std::string& actions, const std::string& pool = "")
    {
        load("{'name': 'g', 'ruleSets': ['a'], 'condition': {}}", "'a': {" + actions + "}", pool);
    }

    static std::string fixedBound(const std::string& target, const std::string& bound)
    {
        return "{'type': 'ActiveDayFix', 'target': {" + target + "}, 'value': [{'activeDay': 0, 'bound': " + bound + "}]}";
    }
};

TEST_F(AdRulesTest, conditionsCompareTheHistory)
{
    show("inter", { 1, 2.5, 0.5, 9 });
    show("video", { 4 });
    AdGlobalData::getInstance()->updateLastInstersitialAdShowTime();
    os::clock::shift(2.5);
    const std::pair<const char*, bool> cases[] = {
        { "{}", true },
        { "{'type': 'or'}", true },
        { "{'type': 'AND'}", false },
        { "{'type': 'or', 'conditions': [{'type': 'x'}, {}]}", true },
        { "{'type': 'and', 'conditions': [{}, {'type': 'x'}]}", false },
        { "{'type': 'inter_show_count', 'operator': 'GE', 'value': 5}", false },
        { "{'type': 'inter_show_count', 'operator': 'ge', 'value': 4.9}", true },
        { "{'type': 'inter_show_count', 'operator': 'IN', 'value': 4}", false },
        { "{'type': 'ecpm', 'operator': 'EQ', 'value': 2.5}", true },
        { "{'type': 'one_of_ecpm', 'operator': 'GT', 'value': 8.9}", true },
        { "{'type': 'inter_first_max', 'operator': 'LE', 'value': 1, 'showCount': 1}", true },
        { "{'type': 'today_ad_show_count', 'operator': 'EQ', 'value': 1, 'adShowType': 'VIDEO'}", true },
        { "{'type': 'today_ad_show_count', 'value': 4, 'adShowType': 'VIDEO'}", true },
        { "{'type': 'show_count', 'operator': 'LT', 'value': 4, 'show_type': 'Unknown'}", true },
        { "{'type': 'launch_show_count', 'operator': 'EQ', 'value': 1, 'show_type': 'VIDEO'}", true },
        { "{'type': 'inter_show_gap', 'operator': 'EQ', 'value': 2}", true },
        { "{'type': 'video_show_gap', 'operator': 'GE', 'value': 0}", false },
        { "{'type': 'last_success', 'operator': 'EQ', 'value': 0, 'show_type': 'BANNER'}", true },
        { "{'type': 'time_limit', 'operator': 'EQ', 'value': 2}", true },
        { "{'type': 'is_new_user', 'value': true}", true },
    };
    for (const auto& [condition, holds] : cases)
        EXPECT_EQ(parseConfig(json(condition))(), holds) << condition;
}

TEST_F(AdRulesTest, eachNamespaceHasOneActiveGroupAndTheHighestBoundCounts)
{
    const std::string video = "'adShowType': 'VIDEO'";
    load("{'name': 'low', 'priority': 5, 'ruleSets': ['three', 'one'], 'condition': {}},"
         "{'name': 'high', 'priority': 10, 'ruleSets': ['three'], 'condition': {'type': 'video_show_count', 'operator': 'GT', "
         "'value': 0}},"
         "{'name': 'other', 'namespace': 'b', 'ruleSets': ['two'], 'condition': {}}",
        "'one': {'BoundPrice': [" + fixedBound(video, "1") + "]}, 'two': {'BoundPrice': [" + fixedBound(video, "2")
            + "]}, 'three': {'BoundPrice': [" + fixedBound(video, "3") + "]}");
    EXPECT_EQ(engine().getBoundPrice(Video, AdType_Video_Admob, "x"), 2);
    show("video", { 1 });
    EXPECT_EQ(engine().getActiveGroupsByNamespace().at("default"), "low");

    const auto eventsSent = [] { return ad::userDefaults().getIntegerForKey("ana20201231_logindex"); };
    const int before = eventsSent();
    engine().updateGroup();
    engine().updateGroup();
    EXPECT_EQ(engine().getBoundPrice(Video, AdType_Video_Admob, "x"), 3);
    EXPECT_EQ(ad::userDefaults().getStringForKey(kAdRuleSaveKey), "b:other;default:high");
    EXPECT_EQ(eventsSent(), before + 1);
}

TEST_F(AdRulesTest, theNarrowestTargetGivesTheBound)
{
    activate("'BoundPrice': [" + fixedBound("'adShowType': 'INTERSTITIAL'", "0.5")
        + ", {'type': 'x', 'target': {'adId': 'odd'}},"
          "{'type': 'first_max_ratio', 'target': {'adType': 'AdType_Interstitial_Unity'}, 'ad_show_type': 'INTERSTITIAL', "
          "'show_count': 3, 'ratio': 0.8},"
          "{'type': 'active_day_ratio', 'target': {'adId': 'own'}, 'ad_show_type': 'VIDEO', 'show_count': 2, 'value': "
          "[{'activeDay': 0, 'ratio': 1.5}, {'activeDay': 5, 'ratio': 9}]}]");
    show("inter", { 1, 2.5, 0.5, 50 });
    show("video", { 0, 0.3, 0.5, 7 });
    EXPECT_FLOAT_EQ(engine().getBoundPrice(Interstitial, AdType_Interstitial_Admob, "x"), 0.5);
    EXPECT_FLOAT_EQ(engine().getBoundPrice(Interstitial, AdType_Interstitial_Unity, "x"), 2);
    EXPECT_FLOAT_EQ(engine().getBoundPrice(Interstitial, AdType_Interstitial_Unity, "own"), 0.6);
    EXPECT_EQ(engine().getBoundPrice(Interstitial, AdType_Interstitial_Unity, "odd"), 0);
}

TEST_F(AdRulesTest, theBiddingPoolBansWhatNoLevelSelects)
{
    constexpr AdType type = AdType_Interstitial_Facebook_Bid;
    activate("'BiddingPool': {'AdType_Interstitial_Facebook_Bid': [{'level': 1, 'adid_type': 'biddingpool', 'bound': "
            + fixedBound("", "1.5") + "}, {'level': 3, 'adid_type': 'fixed', 'adid': 'own'}]}",
        "{'adType': 'AdType_Interstitial_Facebook_Bid', 'pool': {'c': 0.5, 'b': 1, 'a': 2}}");
    EXPECT_EQ(engine().getBiddingPoolAdId(type, 2), "a");
    EXPECT_EQ(engine().getBiddingPoolAdId(type, 0.4), "");
    EXPECT_EQ(engine().getBoundPrice(Interstitial, type, "b"), 1.5);
    EXPECT_FALSE(engine().stopPreload(Interstitial, type, "own"));
    EXPECT_TRUE(engine().stopPreload(Interstitial, type, "a"));
    EXPECT_FALSE(engine().stopPreload(Interstitial, AdType_Interstitial_Admob, "a"));
}

TEST_F(AdRulesTest, showsAreStoppedForGoodOrForATime)
{
    activate("'StopPreload': {'adShowType': ['VIDEO'], 'adId': ['x']},"
             "'PauseShow': {'pause_show_type_fix_time': {'showTypes': ['INTERSTITIAL', 'BANNER'], 'duration_seconds': 30}}");
    EXPECT_TRUE(engine().adShowTypeStopShow(Video));
    EXPECT_TRUE(engine().stopPreload(Banner, AdType_Banner_Admob, "x"));
    EXPECT_FALSE(engine().adShowTypeStopShow(Interstitial));
    AdGlobalData::getInstance()->updateLastInstersitialAdShowTime();
    os::clock::shift(29.75);
    EXPECT_TRUE(engine().adShowTypeStopShow(Interstitial));
    EXPECT_FALSE(engine().adShowTypeStopShow(Banner));
    os::clock::shift(0.25);
    EXPECT_FALSE(engine().adShowTypeStopShow(Interstitial));
}

TEST_F(AdRulesTest, userGroupsFollowWorthDaysAndCounts)
{
    const auto idsOf = [&](const std::string& method, const std::string& groups) {
        activate("'" + method + "': {'adShowType': ['INTERSTITIAL'], 'groups': [" + groups + "]}");
        EXPECT_FALSE(rules().getUserGroupResult(Video));
        return rules().getUserGroupResult(Interstitial).value_or(AdGroup()).adIds;
    };
    const std::string byWorth
        = "{'ecpm': 0.5, 'value': [1, '4', 2.5, null]}, {'ecpm': 5, 'value': [5]}, {'ecpm': 2, 'value': [2]}";
    const std::string ladder = "{'day': 1, 'value': [1]}, {'day': 2, 'count': [2, -1], 'value': [2]}";
    EXPECT_THAT(idsOf("SetUserGroup", byWorth), ElementsAre("1", "4", "2"));
    EXPECT_THAT(idsOf("SetUserGroupDayHour", ladder), ElementsAre());
    show("inter", { 3.1, 1, 1, 300 });
    EXPECT_THAT(idsOf("SetUserGroup", byWorth), ElementsAre("2"));
    EXPECT_THAT(idsOf("DynamicSetUserGroup", byWorth), ElementsAre());
    EXPECT_THAT(idsOf("SetUserGroupDayHour", ladder), ElementsAre("1"));
    for (int day = 2; day <= 3; ++day) {
        os::clock::shift(86400);
        show("inter", { 301 });
    }
    EXPECT_THAT(idsOf("DynamicSetUserGroup", byWorth), ElementsAre("1", "4", "2"));
    EXPECT_THAT(idsOf("DynamicSetUserGroupDayHour", ladder), ElementsAre());
    show("inter", { 1 });
    EXPECT_THAT(idsOf("DynamicSetUserGroupDayHour", ladder), ElementsAre("2"));
}

TEST_F(AdRulesTest, aReduceStepIsNeverZero)
{
    activate("'CombinationStrategy': [{'subStrategy': 'reduce', 'step_reduce': 0}, {'subStrategy': 'reduce'}]");
    const auto steps = rules().getCombinationStrategyConfig(Banner, "elsewhere");
    ASSERT_EQ(steps.size(), 2U);
    EXPECT_EQ(steps[0].stepReduce, 1);
    EXPECT_EQ(steps[1].stepReduce, 3);
}

TEST_F(AdRulesTest, thePackagedRulesUseEveryConditionAndSurviveDamage)
{
    const json11::Json file = *tarvik::readConfigFile("ad_rule.json");
    for (const auto& [type, create] : kConditionCreatorMap)
        EXPECT_THAT(file.dump(), testing::HasSubstr('"' + type + '"'));

    Lines complaints;
    os::setLogSink([&](int priority, const std::string&, const std::string& text) {
        if (priority >= os::LogWarning)
            complaints.push_back(text);
    });
    engine();
    EXPECT_THAT(std::exchange(complaints, {}), ElementsAre());
    package("ad_rule.json", "{\"groups\": [");
    engine().init();
    EXPECT_EQ(complaints.size(), 1U);
    EXPECT_EQ(engine().getGroupName(), "");

    std::mt19937 random(1);
    for (int round = 0; round < 150; ++round) {
        package("ad_rule.json", damaged(file, random, 1 + round % 10).dump());
        engine().init();
        EXPECT_GE(engine().getBoundPrice(Banner, AdType_Banner_Facebook_Bid, "banner_facebook_bid"), 0);
        rules().getUserGroupResult(Interstitial);
        rules().adShowTypeStopShow(Interstitial);
    }
    os::setLogSink({});
}

TEST_F(AdRulesTest, tablesFallBackToTheUsualEntries)
{
    package("ad_group_config.json", json("{'default_folder': 'B', 'group_mappings': {'2': {'folder_name': 'C'}}}").dump());
    EXPECT_EQ(AdGroupManager::getAdFolderNameByUserGroup(2), "C");
    EXPECT_EQ(AdGroupManager::getAdFolderNameByUserGroup(5), "B");
    EXPECT_EQ(rules().getCountryRealP75Ecpm("US", Video), 18);
    EXPECT_EQ(rules().getCountryRealP75Ecpm("us", Video), 10);

    package("dynamic_ad/config_channel_idx.json", json("{'admob': {'a': 3, 'b': 1, 'c': 2}}").dump());
    package("dynamic_ad/config_rc.json", json("{'inter': {'admob': {'All': {'ecpm_unset': 4}}}}").dump());
    floors().initConfigFile();
    EXPECT_THAT(floors().getPriceVector("unity"), ElementsAre(1, 2, 3));
    EXPECT_EQ(floors().getAlgoRCParas("unity", Interstitial).ecpm_unset, 4);
    EXPECT_EQ(floors().getAlgoRCParas("unity", Interstitial).country_index, 30);
    EXPECT_EQ(floors().getAlgoDCParas("unity", Banner)["Max_layer"], 3);
}

TEST_F(AdRulesTest, halfAnHourAwayBeginsASession)
{
    for (const auto& [seconds, session] : { std::pair(1799, 1), std::pair(1800, 2) }) {
        floors().onPause();
        os::clock::shift(seconds);
        floors().onResume();
        EXPECT_EQ(floors().getSessionNum(), session);
    }
    restart();
    EXPECT_EQ(floors().getSessionNum(), 3);
}

TEST_F(AdRulesTest, aModelPackageIsInstalledWholeOrNotAtAll)
{
    const auto zipOf = [&](const std::string& content, const std::string& otherName) {
        const std::string source = folder.packaged() + content + "/";
        TemporaryFolder::write(source + "config_rc.json", content);
        TemporaryFolder::write(source + "xx_other", content);
        std::string zip = Utils::compress_folder_to_string(source);
        for (size_t at; (at = zip.find("xx_other")) != zip.npos;)
            zip.replace(at, otherName.size(), otherName);
        return zip;
    };
    const auto download = [&](const std::string& zip, const std::string& md5) {
        http().answerInstead("/files/rc_config.zip", { .body = zip });
        std::vector<bool> heard;
        floors().startDownloadRCConfigFile(
            "https://files.invalid/files/rc_config.zip", md5, [&](bool ok) { heard.push_back(ok); });
        pass();
        return heard;
    };
    const auto inUse
        = [] { return vestra::FileUtils::getInstance()->getStringFromFile(floors().getConfigPath("config_rc.json")); };

    const std::string good = zipOf("good", "an_other"), hostile = zipOf("hostile", "../../ab");
    EXPECT_THAT(download(good, "0123"), ElementsAre(false));
    EXPECT_FALSE(floors().isDownLoadConfigExisting(vestra::md5Hex(good)));
    EXPECT_THAT(download(good, vestra::md5Hex(good)), ElementsAre(true));
    EXPECT_EQ(inUse(), "good");
    EXPECT_TRUE(floors().isDownLoadConfigExisting(vestra::md5Hex(good)));
    EXPECT_THAT(download(hostile, vestra::md5Hex(hostile)), ElementsAre(false));
    EXPECT_EQ(inUse(), "good");
    EXPECT_FALSE(std::filesystem::exists(folder.writable() + "ab"));
}

}
