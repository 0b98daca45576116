/*
 * Checks that the reward float and the countdown label finish properly in their edge cases:
 * nothing to show, a missing picture, time at or below zero, and release during the callback.
 */
#include "src/activity_lib/pages/countdown_label.h"
#include "src/activity_lib/pages/rewards/reward_float.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/zaroz/reward/prop_info_loader.h"
#include "tests/support/activity_fixture.h"

using actlib::RewardCollectFloatAnim;

TEST_F(ActivityTest, rewardsFloatAwayAlsoWhenThereAreNoneOrOneHasNoPicture)
{
    kivcomps::PropInfoLoader::getInstance()->loadData("MarBo道具信息.yaml");
    const size_t childrenBefore = scene->getChildren().size();
    int ended = 0;
    RewardCollectFloatAnim::playAt(scene, { 500, 900 }, {}, [&] { ended++; });
    RewardCollectFloatAnim::playAt(scene, { 500, 500 },
        { RewardCollectFloatAnim::paramsOf("coin", "250"), RewardCollectFloatAnim::paramsOf("unknown", "15m") },
        [&] { ended++; });
    EXPECT_TRUE(shows("+250"));
    EXPECT_TRUE(shows("+15m"));
    pass(2);
    EXPECT_EQ(ended, 2);
    // An equal count shows that both animations removed their nodes from the scene.
    EXPECT_EQ(scene->getChildren().size(), childrenBefore);
}

TEST(CountdownLabel, showsDaysAndHoursFromADayOn)
{
    // The format changes at 86400 seconds. 90061 is one day, one hour, one minute and one second,
    // of which only days and hours are shown. Fractions are cut off and negative times count as
    // zero.
    const std::pair<float, const char*> cases[] { { 90061, "1d 01h" }, { 86400, "1d 00h" }, { 86399, "23:59:59" },
        { 3661, "01:01:01" }, { 0.5F, "00:00:00" }, { -7, "00:00:00" } };
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(CountdownLabel::formatTimeString(seconds), text);
}

TEST_F(ActivityTest, aCountdownMayBeReleasedByItsOwnCallback)
{
    const vestra::RefPtr<KivLabel> label = KivLabel::create();
    auto countdown = vestra::makeRef<CountdownLabel>();
    countdown->init(label, actlib::ActivityUtils::getUTC() + 2);
    // Drops the test's reference while the countdown is still inside its own call, so the label
    // must be set and the object must survive until that call returns.
    countdown->setFinishCallback([&] { countdown = nullptr; });
    countdown->start();
    EXPECT_EQ(label->getString(), "00:00:02");
    pass(3.5F);
    EXPECT_FALSE(countdown);
    EXPECT_EQ(label->getString(), "00:00:00");
}
