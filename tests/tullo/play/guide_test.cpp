#include "tests/tullo/play/board_test.h"

namespace tullo {
namespace {

class Guide : public BoardTest {
protected:
    void startTutorial(const Bottles& bottles, const std::string& steps)
    {
        write("guide.json", R"({"levels": {"1": [)" + steps + "]}}");
        GuideConfigLoader::getInstance().clear();
        start(bottles, 1);
    }
    void TearDown() override
    {
        GuideConfigLoader::getInstance().clear();
        BoardTest::TearDown();
    }

    static std::string step(int type, const std::string& clickable, int action = 0)
    {
        return fmt::format(
            R"({{"类型": {}, "quendo表现": {{"文件名": "新手指引.quendo", "时间线": "步骤", "参数": {{"P-文字": "你好"}}}},
            "可点击": [{}], "动作": {}}})",
            type, clickable, action);
    }

    int current() const { return game->getTutorialGuideManager()->getCurrentStepIndex(); }
    bool touchIsBlocked(int number)
    {
        const auto* guide = static_cast<FakeGuideView*>(game->getTutorialGuideManager()->getGuideView());
        return guide->blocks(bottle(number)->getView()->convertToWorldSpace({ 10, 10 }));
    }
};

TEST_F(Guide, leadsTheFinger)
{
    startTutorial({ "aaab", "bbba", "" }, step(1, "1") + "," + step(2, "") + "," + step(3, "2"));
    EXPECT_EQ(game->getSerializer(), nullptr);
    EXPECT_TRUE(touchIsBlocked(2));
    EXPECT_EQ(current(), 0);
    EXPECT_FALSE(touchIsBlocked(1));
    EXPECT_EQ(current(), 1);
    EXPECT_FALSE(touchIsBlocked(3));
    EXPECT_EQ(current(), 2);
    EXPECT_FALSE(touchIsBlocked(1)); // elsewhere: the guide ends
    EXPECT_EQ(current(), -1);
    EXPECT_FALSE(game->getTutorialGuideManager()->getGuideView()->isVisible());
}

// The first bag of the first level waits until the guide has spoken about it.
TEST_F(Guide, holdsTheFirstBag)
{
    setMode(PlayMode::BAGS);
    startTutorial({ "ggg", "ag", "aaa", "" }, step(1, "2") + "," + step(1, "1") + "," + step(0, "", 1) + "," + step(0, "", 2));
    EXPECT_FALSE(touchIsBlocked(2));
    tap(2);
    EXPECT_FALSE(touchIsBlocked(1));
    ASSERT_EQ(current(), 2); // the bag stands on the dark layer
    const vestra::Node* bag = game->getPackageBagAreaController()->getController(firstPackageBagId)->getView();
    EXPECT_EQ(bag->getParent(), view->effects.get());
    tap(1); // finishes the bottle; the bag takes it, pauses, and the next step lets it go
    EXPECT_EQ(current(), 3);
    EXPECT_EQ(bag->getParent(), view->bags.get());
    EXPECT_FALSE(bottle(1)->getModel()->isVisible());
    EXPECT_TRUE(playToWin());
    EXPECT_FALSE(view->effects->isVisible()); // it has faded
}

// Without steps nobody would let the bag go.
TEST_F(Guide, holdsNothingWhenItIsSilent)
{
    setMode(PlayMode::BAGS);
    startTutorial({ "ggg", "ag", "aaa", "" }, "");
    EXPECT_TRUE(playToWin());
}

}
}
