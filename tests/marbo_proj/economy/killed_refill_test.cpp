// Lives and their price are stored together, in whichever frame of the purchase the game is killed.
#include "tests/marbo_proj/support/killed_project.h"

#include <set>

using namespace z5;

namespace {

TEST_F(KilledInEveryFrame, aRefillOfLives)
{
    const struct {
        int lives;
        std::initializer_list<const char*> buttons;
    } windows[] {
        { 2, { "主页生命栏被点击", "金币购买生命按钮被点击" } },
        { 0, { "关卡进入按钮点击", "生命购买按钮点击" } },
    };
    launch(12);
    for (const auto& [lives, buttons] : windows) {
        SCOPED_TRACE(lives);
        feature<ICoinFeature>().addCoin(900, z5GameEventPlacement::unreported, false);
        // The next life is due at 1e12, so time adds none and each change in the count comes from
        // the purchase.
        z5DataCenter::getInstance()->lifeData->initWithData(
            json11::Json(json11::Json::object { { "currentCounts", lives }, { "nextLifeTime", 1e12 } }).dump());
        const auto buy = [&] {
            for (const char* button : buttons)
                press(button);
            pass(1);
        };
        std::set<int> paid;
        killThroughout(buy, [&, lives = lives] {
            paid.insert(gained());
            // No coins gone must mean the old number of lives, and a paid price a full five; a
            // mixture would be half a purchase.
            EXPECT_EQ(feature<ILifeFeature>().getLifeCount(), gained() == 0 ? lives : 5);
        });
        // A set is sorted, hence -900 first. Both values are required, which proves that some
        // kills fell before the payment and some after it.
        EXPECT_THAT(paid, testing::ElementsAre(-900, 0));
    }
}

}
