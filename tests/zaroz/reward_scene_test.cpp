// The reward screens of the content package, played by taps.
#include "src/zaroz/reward/kiv_comp_system.h"

#include "src/engine_ext/text/localized_texts.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "tests/support/package.h"
#include "tests/support/touch_stage.h"

namespace {

// The fixture plays the game's side too: it answers the reward system as its delegate, and `told`
// keeps the callbacks in the order they come.
class RewardSceneTest : public TouchStage, public KivCompSystemDelegate {
protected:
    RewardSceneTest()
    {
        // A fixture is built for each test, but a function's static is initialised once, so the
        // scripts are loaded and started a single time in the process.
        static const bool started = [] {
            tressil::zappetBtLoader::addMetaToKivLader();
            BTManger::getInstance()->startGame();
            installLocalizedTexts();
            return true;
        }();
        EXPECT_TRUE(started);
        director->getGLView()->setDesignResolutionSize(1080, 2080, vestra::ResolutionPolicy::HeightFixed);
        page = vestra::Layer::create();
        scene->addChild(page);
        system.setUp({ this });
    }
    ~RewardSceneTest() override
    {
        // The system is a singleton and outlives this fixture, so its pointer to the fixture has
        // to go here.
        system.setUp({});
        director->getGLView()->setDesignResolutionSize(width, height, vestra::ResolutionPolicy::WidthFixed);
    }

    std::string getVideoAdPageNameByType(int) override { return {}; }
    bool isHaveVideoAD(const std::string&) override { return true; }
    void showVideoAD(const std::string&, const std::function<void()>& onReward, const std::function<void()>&) override
    {
        // The video is over within the call, so a tap on the video button needs no further step
        // before the doubled reward.
        onReward();
    }
    bool hasPaid() override { return false; }
    void trackRewardedAdOpportunity() override { }

    void show(int kind, int props)
    {
        std::vector items { system.genCoinsReward(50, "coin.png", "ui.plist", { 150, 2000 }) };
        // The second argument is true for the third prop alone: show(1, 2) has no such prop,
        // show(2, 4) has one.
        for (int i = 0; i < props; ++i)
            items.push_back(system.genPropsReward(i + 1, i == 2, "heart.png", "ui.plist", { 1200, 2000 }));
        system.showRewardCollectAni(
            page, kind, items, [this](int times) { told.push_back("领" + std::to_string(times)); },
            [this] { told.push_back("币"); }, [this] { told.push_back("全"); });
    }

    ContentPackage package;
    KivCompSystem& system = *KivCompSystem::getInstance();
    vestra::Layer* page = nullptr;
    std::vector<std::string> told;
    const vestra::Vec2 claimButton { 700, 330 }, videoButton { 700, 510 };
};

TEST_F(RewardSceneTest, tappedWildlyItIsGrantedOnce)
{
    show(1, 2);
    advance(2);
    // Ten taps in a quarter of a second, the claim button first. That tap settles the reward as
    // 领1, and the video taps after it must not add a 领2.
    for (int i = 0; i < 5; ++i) {
        tap(claimButton);
        tap(videoButton);
        advance(0.05f);
    }
    advance(3);
    EXPECT_THAT(told, testing::ElementsAre("领1", "币", "全"));
    advance(3);
    EXPECT_EQ(page->getChildrenCount(), 0u);
}

TEST_F(RewardSceneTest, twiceAsMuchForAVideo)
{
    show(2, 4);
    advance(2);
    tap(videoButton);
    advance(3);
    EXPECT_THAT(told, testing::ElementsAre("领2", "币", "全"));
}

}
