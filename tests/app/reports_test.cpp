// What the servers learn from the real program.
#include "tests/support/played_game.h"

#include <gmock/gmock.h>

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;
using PlayedReports = PlayedGame;

TEST_F(PlayedReports, levelsAndAPurchaseArriveDecoded)
{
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
    const std::string received = read(data + "/backend/received.log");
    EXPECT_THAT(received, HasSubstr(R"("event_name":"ANA_kInAppPurchase")"));
    EXPECT_THAT(received, ContainsRegex(R"("event_name":"ANA_kLevelEnd"[^}]*"end_type":"1"[^}]*"level_id":"4")"));
    EXPECT_THAT(received, ContainsRegex(R"(act=203&data=\[\{"f":\[4,[0-9]+,[0-9]+,2,1,)"));
    EXPECT_THAT(received, ContainsRegex(R"(statistics/gateway.php\?act=114&data=[^}]*"pm":4.98999)"));
    EXPECT_THAT(received, ContainsRegex(R"(act=113&data=[^}]*,4.990,1,[^}]*\|4\*1\*)"));
    EXPECT_THAT(received, HasSubstr("POST /retention/gateway.php act=304&data=[{"));
    EXPECT_THAT(received + log(), testing::Not(testing::AnyOf(HasSubstr("Bearer"), HasSubstr("PRIVATE KEY"))));
}

}
