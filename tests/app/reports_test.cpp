// What the servers learn from the real program.
#include "app/backend/backend.h"
#include "app/host/backend_services.h"
#include "platform/base/clock.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>
#include <numeric>

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

struct PlayedReports : PlayedGame {
    std::string received() const { return read(data + "/backend/received.log"); } // in the last run
};

TEST_F(PlayedReports, levelsAndAPurchaseArriveDecoded)
{
    // Raw strings and intoLevel are joined into one script: first the purchase, then a won level,
    // then a trip to the background and back before the logs are read.
    ASSERT_TRUE(plays(R"(
        press 点商店
        press $ 4.99
        press reward_take
        wait 3
        press 点主页
        )" + intoLevel
            + R"(
        solve
        expect Collect
        background
        foreground
        wait 1)",
        "--level 4"));
    EXPECT_THAT(received(), HasSubstr(R"("event_name":"ANA_kInAppPurchase")"));
    // [^}]* cannot pass a closing brace, so the name, the end type and the level must stand in the
    // same object and not in two different events.
    EXPECT_THAT(received(), ContainsRegex(R"("event_name":"ANA_kLevelEnd"[^}]*"end_type":"1"[^}]*"level_id":"4")"));
    EXPECT_THAT(received(), ContainsRegex(R"(act=203&data=\[\{"f":\[4,[0-9]+,[0-9]+,2,1,)"));
    // 4.99 has no exact form as a float; the nearest one is about 4.98999977, hence these digits.
    EXPECT_THAT(received(), ContainsRegex(R"(statistics/gateway.php\?act=114&data=[^}]*"pm":4.98999)"));
    EXPECT_THAT(received(), ContainsRegex(R"(act=113&data=[^}]*,4.990,1,[^}]*\|4\*1\*)"));
    EXPECT_THAT(received(), HasSubstr("POST /retention/gateway.php act=304&data=[{"));
    // Neither the servers' log nor the game's own may contain these marks of an access token or a
    // private key.
    EXPECT_THAT(received() + log(), Not(testing::AnyOf(HasSubstr("Bearer"), HasSubstr("PRIVATE KEY"))));
}

TEST_F(PlayedReports, aWatchedVideoIsCountedInEveryReport)
{
    ASSERT_TRUE(plays(pastTheWheel + intoLevel + R"(
        press 点击暂停按钮
        press pause_home
        wait 22
        press start_with_all
        expect phone_ad_rewarded
        press close_ad
        wait 2
        background
        foreground
        wait 1)",
        "--level 12"));
    // The worth must begin with a digit from 1 to 9, so an ad reported as worth 0 does not pass.
    EXPECT_THAT(received(), ContainsRegex(R"("event_name":"ANA_kAdShow"[^}]*"ad_platform":"AdType_Video_[^}]*"ecpm":"[1-9])"));
    EXPECT_THAT(received(), ContainsRegex(R"(act=113&data=[^}]*PrelevelItem\*1\*1\*1\*0\*0)"));
    EXPECT_THAT(received(), ContainsRegex(R"(\|38:1\|39:[1-9][0-9]*\|40:1\|)")) << "one video, its worth, and one ad in all";
}

// The servers stand in the test, which lets them refuse, and the game is their guest.
class FiveEvenings : public PlayedReports {
protected:
    using Json = json11::Json;
    using Numbers = std::vector<int>;

    // Plays one evening, counted from 0, against servers that answer 503 on the given paths, then
    // adds what they accepted to the members below.
    void play(int day, const std::vector<std::string>& refusing)
    {
        constexpr int firstEvening = 1'772'478'000; // 2026-03-02 19:00 UTC
        // The servers run in the test's process and the game in its own, so both clocks have to be
        // set to the same evening: day 2 is 2026-03-04 for both.
        os::clock::freeze(firstEvening + day * 86400);
        // Clears the refusals of the evening before, so it must come before the new ones are set.
        servers.http().answerAsUsual();
        for (const std::string& path : refusing)
            servers.http().answerInstead(path, { .status = 503 });
        // A single digit follows the 0, so day may be at most 7.
        const std::string date = " --date '2026-03-0" + std::to_string(2 + day) + " 19:00'";
        // The level is given on the first evening alone; later ones go on from the progress in the
        // data folder.
        ASSERT_TRUE(plays(evening, "--backend servers" + date + (day == 0 ? " --level 8" : "")));
        for (const backend::Request& request : servers.http().takeRequests()) {
            // A refused request counts as not received. Its records must arrive again on a later
            // evening, and counting them here would make them look like duplicates.
            if (std::ranges::count(refusing, request.path) == 0)
                take(request);
        }
    }

    // Sorts an accepted request by its path or act number. Record numbers and event counts add up
    // over the evenings, while the daily and retention reports replace the one before, so at the
    // end they hold the latest totals.
    void take(const backend::Request& request)
    {
        const std::string act = request.field("act"), data = request.field("data");
        if (request.path == "/v2/entries:write") {
            const Json upload = kivcore::parseJson(request.body);
            for (const Json& entry : upload["entries"].array_items()) {
                events.push_back(std::stoi(entry["jsonPayload"]["kiv_idx"].string_value()));
                ++eventsByName[entry["jsonPayload"]["event_name"].string_value()];
            }
        } else if (act == "111" || act == "114") {
            const Json batch = kivcore::parseJson(tarvik::decodePayload(data));
            for (const Json& record : batch["props"].array_items())
                (act == "111" ? props : purchases).push_back(record["ai"].int_value());
        } else if (act == "113") {
            daily = kivcore::parseJson(tarvik::decodePayload(data));
        } else if (act == "304") {
            // Unlike the other gateway reports here, this one is plain JSON and needs no decoding.
            retention = kivcore::parseJson(data)[0]["i"];
        }
    }

    // Records are numbered from 1.
    static Numbers eachOnce(const Numbers& received)
    {
        // The highest number received sets the length. {1, 3} is compared with {1, 2, 3} and shows
        // a loss, {1, 1, 2} with {1, 2} and shows a duplicate. With nothing received the result is
        // {1}, so silence fails as well.
        Numbers numbers(received.empty() ? 1 : std::ranges::max(received));
        std::iota(numbers.begin(), numbers.end(), 1);
        return numbers;
    }

    // Each evening wins one level and buys once, which is where the fives in the test come from.
    // The time skipped in the background and in the level makes the evening longer without real
    // waiting.
    static inline const std::string evening = R"(
        pace 1
        dismiss close_ad, btnClose
        dismiss 领取按钮, 完成, 领取, reward_take, race_collect, 点击卡包, 点击继续游戏按钮
        dismiss 关闭按钮, 关闭, 退出, 点击关闭按钮, closeBtn, btn_close, 离开, 点击退出, continue, got_it
        reach 点击暂停按钮 by 关卡进入按钮点击, 点主页
        solve
        expect JRQ_成功模块
        background
        skip 130
        foreground
        reach 点击暂停按钮, 关卡进入按钮点击, 点主页
        reach 点击购买 in shop_panel_2 by 点商店, pause_home, 点击暂停按钮
        press 点击购买 in shop_panel_2
        reach 关卡进入按钮点击 by 点主页
        skip 700
        background
        foreground
        wait 1)";

    // The folder belongs to the base class and therefore exists before the servers are made in it.
    backend::Backend servers { folder / "servers", addAllServices };
    Numbers events, purchases, props;
    std::map<std::string, int> eventsByName;
    Json daily, retention; // the last ones
};

TEST_F(FiveEvenings, bringEachRecordOnceAndReportsThatAgree)
{
    // The second evening refuses the events and the third the other reports. Two evenings without
    // refusals follow, in which everything held back can still arrive.
    const std::vector<std::string> refusing[] = { {}, { "/v2/entries:write" },
        { "/statistics/gateway.php", "/level-statistics/gateway.php", "/retention/gateway.php" }, {}, {} };
    for (int day = 0; day < 5; ++day)
        play(day, refusing[day]);
    // Order is left open, since records that were refused may arrive after newer ones.
    for (const Numbers& received : { events, purchases, props })
        EXPECT_THAT(received, testing::UnorderedElementsAreArray(eachOnce(received)));

    EXPECT_EQ(purchases.size(), 5U);
    const int ads = eventsByName["ANA_kAdShow"];
    // Without this, reports that all say 0 would agree with each other and prove nothing.
    EXPECT_GT(ads, 0);
    // A missing field reads as 0 in json11, so a report that never came fails here too.
    EXPECT_THAT((Numbers { daily["tas"].int_value(), retention[59].int_value(), retention[74].int_value() }), testing::Each(ads));
    EXPECT_THAT(
        (Numbers { eventsByName["ANA_kInAppPurchase"], daily["tpc"].int_value(), retention[64].int_value() }), testing::Each(5));
    EXPECT_THAT((Numbers { eventsByName["ANA_kLevelEnd"], retention[68].int_value() }), testing::Each(5)) << "levels won";
}

TEST_F(PlayedReports, theSamplePatchArrivesOnceIsReportedAndChangesTheHomePage)
{
    // The same steps serve three launches, so the pictures of the home page are taken at the same
    // moment and can be compared byte by byte.
    const std::string lookAtHome = "wait 1\nscreen early.json\nwait 3\nscreenshot home.png\nbackground\nforeground\nwait 1";
    ASSERT_TRUE(plays(intoLevel + "solve\npress Collect\nwait 3", "--level 3"));
    EXPECT_THAT(received(), Not(HasSubstr("festival")));

    ASSERT_TRUE(plays(lookAtHome));
    EXPECT_THAT(read("early.json"), HasSubstr("phone_notice"));
    EXPECT_THAT(received(), ContainsRegex(R"("event_name":"HotUpdateComplete"[^}]*_patch_info":"festival:1")"));
    // Taken in the launch that fetches the patch, which still shows the old page; the change is
    // expected from the next launch on.
    const std::string plainHome = read("home.png");

    ASSERT_TRUE(plays(lookAtHome));
    EXPECT_THAT(received(), Not(HasSubstr("festival.zip")));
    EXPECT_TRUE(read("home.png") != plainHome);

    const char* installed = "game/_game_data/sync/document/vestra_data_default/sdk_hot_update";
    // remove_all returns how many entries it deleted. A count of 0 would mean that the patch lies
    // elsewhere and the last comparison would be worthless.
    ASSERT_GT(std::filesystem::remove_all(folder / data / installed), 0U);
    ASSERT_TRUE(plays(lookAtHome));
    EXPECT_TRUE(read("home.png") == plainHome) << "nothing but the patch made the difference";
}

}
