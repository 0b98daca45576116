/*
 * Tests the ruzi_fortune activity from the bare draw of symbols up to whole rounds on its page.
 * The plain tests call free functions with fixed numbers. Those with the fixture launch the system
 * with a fake host, start a round with a known number of coins, open the page and then press
 * buttons and let time pass. Results are read from the screen, from the rewards noted by the host
 * and from the saved data. Where a spin's outcome matters, the configuration is rewritten so that
 * it is known beforehand.
 */
#include "app/screen_reader.h"
#include "platform/base/random.h"
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/ruzi_fortune/ruzi_system.h"
#include "tests/support/activity_fixture.h"
#include "tests/support/log_lines.h"

#include <regex>

using namespace actlib;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST(SpinOdds, threeNumbersDecideTheSymbols)
{
    // The first number picks the class from the running sums of 50, 30 and 20: 0.49 is still all
    // different, 0.5 is a pair and 0.81 is three alike. The second picks a symbol by weight. For
    // three alike the weights are percentages: 0.35 lies between 30 and 60 and gives symbol 3,
    // while 0.95 lies above their sum of 90 and gives 0. The closing 5 is the count of dry spins
    // that forces three alike, as the last case shows.
    const SpinOdds odds { { 50, 30, 20 }, { { { 1, 1, 1, 1 }, { 1, 1, 2, 0 }, { 10, 20, 30, 30 } } }, 5 };
    const struct {
        int drySpins;
        std::array<float, 3> uniform;
        SpinResult expected;
    } cases[] {
        { 0, { 0, 0, 0 }, { SpinClass::allDifferent, { 1, 2, 3 } } },
        { 0, { 0.49F, 0.5F, 0.9F }, { SpinClass::allDifferent, { 3, 4, 1 } } },
        { 0, { 0.5F, 0.25F, 0.5F }, { SpinClass::pair, { 1, 1, 3 } } }, // Here a border belongs to the lower symbol.
        { 0, { 0.81F, 0.35F, 0 }, { SpinClass::threeAlike, { 3, 3, 3 } } },
        { 0, { 0.99F, 0.95F, 0 }, { SpinClass::threeAlike, { 0, 0, 0 } } }, // The weights lack ten percent.
        { 5, { 0, 0, 0 }, { SpinClass::threeAlike, { 1, 1, 1 } } },
    };
    for (const auto& [drySpins, uniform, expected] : cases)
        EXPECT_EQ(drawSymbols(odds, drySpins, uniform), expected) << uniform[0];
}

TEST(RatioLadder, aWinClimbsOneRung)
{
    EXPECT_EQ(nextRatio({ 1, 2, 3, 5 }, 3), 5);
    EXPECT_EQ(nextRatio({ 1, 2, 3, 5 }, 5), 5);
    // A rung that occurs twice holds the ratio for a win, since the first 2 is followed by another
    // 2.
    EXPECT_EQ(nextRatio({ 1, 2, 2, 3 }, 2), 2);
    // A ratio that is not on the ladder still ends on one of its rungs, and one above the top
    // comes down to it.
    EXPECT_EQ(nextRatio({ 1, 2, 3, 5 }, 4), 5);
    EXPECT_EQ(nextRatio({ 1, 2, 3, 5 }, 9), 5);
    // An empty ladder leaves the ratio as it is.
    EXPECT_EQ(nextRatio({}, 1), 1);
}

// Serves as host and delegate in one. A negative leftTime tells the activity that its days are
// over.
struct SpinHost : FakeActivityHost, RuziFortuneDelegate {
    int getLeftTime() override { return leftTime; }

    int leftTime = 5000;
};

class RuziFortune : public ActivityTest {
protected:
    void TearDown() override
    {
        // The system goes before the host that it was given as its delegate, and both go before
        // the base class cleans up.
        system = nullptr;
        host = nullptr;
        ActivityTest::TearDown();
    }

    void launch(const std::string& file = "ruziFortune_card.json")
    {
        // Launching a second time in a test plays a restart: the old system is gone before the new
        // one reads the save.
        system = nullptr;
        host = vestra::makeRef<SpinHost>();
        system = RuziFortuneSystem::create(file.c_str());
        system->setDelegate(host);
        system->init(true);
    }

    // Every spin shows this symbol three times. 0 is none at all.
    std::string fileWithJackpotsOf(int symbol)
    {
        // The real configuration is the base, so its steps and prizes stay in force. With "floors"
        // at 0 no dry spin is needed to force three alike, and "x3" then leaves one symbol with
        // the whole weight.
        std::string text = vestra::FileUtils::getInstance()->getStringFromFile("ruziFortune_card.json");
        text = std::regex_replace(text, std::regex(R"("floors": "\d+")"), R"("floors": "0")");
        // The pattern ends at the first closing brace, so it relies on "x3" holding no nested
        // object.
        text
            = std::regex_replace(text, std::regex(R"("x3": \{[^}]*\})"), R"("x3": {")" + std::to_string(symbol) + R"(": "100"})");
        return writeFile("ruzi.json", text);
    }

    void startRound(int dogCoins)
    {
        ruzi().startANewRound();
        // Without these two lines the start page or the guide for new players would stand in the
        // way of the buttons.
        ruzi().startupPageWanted = false;
        saved().setIsNewUser(false);
        // Adding the difference gives exactly the wanted number, whatever a new round begins with.
        system->addDogCoin(dogCoins - coins());
    }

    void openPage()
    {
        system->showDetailPage([this] { closings++; });
        pass(0.7F);
    }

    RuziCtlRuntime& ruzi() const { return system->ruzi(); }
    RuziUserData& saved() const { return ruzi().saved(); }
    int coins() const { return saved().getCntResourcesGot(); }

    vestra::RefPtr<SpinHost> host;
    vestra::RefPtr<RuziFortuneSystem> system;
    int closings = 0;
};

TEST_F(RuziFortune, aRewardPagePaysOnceAndMayEndTheRound)
{
    launch();
    startRound(0);
    system->claimReward({ { "coin", "30" } }, [this] { closings++; });
    press("reward_take");
    pass(3);
    EXPECT_EQ(closings, 1);
    EXPECT_EQ(std::ranges::count(host->events, "roundEnded"), 0);

    // The same payment with the last flag set has to end the round as well, once.
    ruzi().showClaimPopup(
        { { "coin", "50" } }, [this] { closings++; }, false, true);
    press("reward_take");
    pass(3);
    EXPECT_EQ(closings, 2);
    EXPECT_THAT(host->given, ElementsAre("coin:30", "coin:50"));
    EXPECT_EQ(std::ranges::count(host->events, "roundEnded"), 1);
}

TEST_F(RuziFortune, manySpinsMatchTheTable)
{
    constexpr int draws = 60'000;
    launch();
    const SpinOdds odds = ruzi().ruziConf().odds();
    os::seedRandom(7);
    double classes[4] {}, jackpots[7] {}, pairs[7] {}, oddReel[3] {};
    for (int i = 0; i < draws; i++) {
        // With no dry spins the forced jackpot stays out of the statistics.
        const auto [outcome, symbols] = generateSort(odds, 0);
        // Two counts are enough: in any pair among three symbols, the first or the second symbol
        // takes part. The result also equals the number behind the SpinClass.
        const auto alike = std::max(std::ranges::count(symbols, symbols[0]), std::ranges::count(symbols, symbols[1]));
        ASSERT_EQ(static_cast<int>(outcome), alike);
        classes[alike]++;
        if (alike == 3)
            jackpots[symbols[0]]++;
        if (alike == 2) {
            // The reel that differs is the one outside the equal pair, and the reel after it,
            // going round, shows the paired symbol.
            const int odd = symbols[0] == symbols[1] ? 2 : symbols[0] == symbols[2] ? 1 : 0;
            oddReel[odd]++;
            pairs[symbols[(odd + 1) % 3]]++;
        }
    }
    for (int i = 0; i < 3; i++) {
        // With 60,000 draws the standard error of a share is at most about 0.2 points, so 0.7
        // leaves ample room. The shares within a class rest on fewer draws and get wider limits.
        EXPECT_NEAR(100 * classes[i + 1] / draws, odds.chances[i], 0.7);
        EXPECT_NEAR(100 * oddReel[i] / classes[2], 33.3, 1);
    }
    for (int symbol = 1; symbol <= 6; symbol++) {
        EXPECT_NEAR(100 * pairs[symbol] / classes[2], odds.weights[1][symbol - 1], 1);
        EXPECT_NEAR(100 * jackpots[symbol] / classes[3], odds.weights[2][symbol - 1], 1.8);
    }
}

TEST_F(RuziFortune, aStreakMultipliesTheCoinsAndTheEntryShowsItOnce)
{
    launch();
    // Before a round has begun, a won level must not start a streak.
    system->levelFinished(50, true, false, { { "dogCoin", 4 } });
    EXPECT_EQ(saved().getCurrentMagRatio(), 1) << "no round has begun";
    startRound(0);
    // Four coins a level are multiplied by 1, 2, 3, 5 and 5 again, as the ladder ends there: 4, 8,
    // 12, 20 and 20 are added.
    for (const int total : { 4, 12, 24, 44, 64 }) {
        system->levelFinished(50, true, false, { { "dogCoin", 4 } });
        EXPECT_EQ(coins(), total);
    }
    system->updateForCollect([this] { closings++; });
    EXPECT_TRUE(shows("x3")) << "a rung of the bar";
    EXPECT_EQ(closings, 0);
    pass(2);
    EXPECT_EQ(closings, 1);

    system->levelFinished(51, false, false, { { "dogCoin", 4 } });
    EXPECT_EQ(saved().getCurrentMagRatio(), 1);
    system->updateForCollect([this] { closings++; });
    // Removing the entry in the middle of its animation must still call the callback, or whoever
    // waits for it would be stuck.
    system->removeEntry();
    EXPECT_EQ(closings, 2) << "the entry left while it showed the fall";
}

TEST_F(RuziFortune, aSpinIsPaidAtTheHighestStageThatTheCoinsAllow)
{
    launch();
    startRound(4);
    saved().setRewardTimesStage(5);
    saved().setRewardTimesStage(6);
    EXPECT_FALSE(ruzi().spin(true));
    // Four coins cannot pay for stage 6, so the stage falls to 3. The spin costs three coins, and
    // both symbols 1 bring three bones.
    const auto spin = ruzi().spin(false, SpinResult { SpinClass::pair, { 1, 5, 1 } });
    EXPECT_EQ(saved().getRewardTimesStage(), 3);
    EXPECT_THAT(spin->bones, ElementsAre(3, 0, 3));
    EXPECT_EQ(coins(), 1);
    // Twelve spins without a big reward force three alike on the next one, which also sets the
    // counter back to 0.
    saved().setCntWithoutBigReward(12);
    EXPECT_EQ(ruzi().spin(false)->outcome, SpinClass::threeAlike);
    EXPECT_EQ(saved().getCntWithoutBigReward(), 0);
}

TEST_F(RuziFortune, aNewPlayerIsLedFromTheStartPageThroughTheGuide)
{
    launch();
    std::optional<CallBackType> outcome;
    system->updateForPopUp([&](CallBackType given) { outcome = given; });
    // startRound is left out here because it would mark the player as no longer new and so skip
    // the guide.
    for (const char* button : { "点击start", "转动按钮", "继续按钮", "进度课按钮" }) {
        pass(1);
        press(button);
    }
    EXPECT_TRUE(shows("ruzi_prizes"));
    for (const char* button : { "关闭按钮", "代币课按钮", "倍数课按钮", "点击代币栏按钮" })
        press(button);
    EXPECT_TRUE(shows("ruzi_streak"));
    EXPECT_TRUE(shows("6/15"));
    EXPECT_EQ(coins(), 9);
    EXPECT_EQ(saved().getRewardTimesStage(), 2);
    EXPECT_FALSE(saved().getIsNewUser());
    press("关闭按钮");
    pass(1);
    EXPECT_EQ(outcome, CallBackType::entered);
}

TEST_F(RuziFortune, everyKindOfJackpotIsPaidOnceAndGivesTheInputBack)
{
    const struct {
        int symbol;
        std::vector<std::string> given;
        int dogCoins, freeSpins;
        const char* text;
    } cases[] {
        { 1, { "coin:20" }, 0, 0, "0/25" },
        { 4, { "coin:20" }, 5, 0, "20/35" },
        { 5, { "coin:20" }, 0, 0, "0/15" },
        { 6, {}, 0, 3, "ruzi_free_spin" },
        { 0, {}, 0, 0, "0/15" },
    };
    for (const auto& [symbol, given, dogCoins, freeSpins, text] : cases) {
        SCOPED_TRACE(symbol);
        becomeNewPlayer();
        launch(fileWithJackpotsOf(symbol));
        startRound(2);
        openPage();
        press("转动按钮");
        // The spin is still running, so this press and the one on the close button must do
        // nothing. A second spin would leave one coin less.
        press("转动按钮");
        press("关闭按钮");
        pass(9);
        EXPECT_TRUE(shows(text));
        EXPECT_EQ(host->given, given);
        EXPECT_EQ(coins(), 1 + dogCoins);
        EXPECT_EQ(saved().getFreeCnt(), freeSpins);
        // Nothing may still be noted as owed after the payment, or the next launch would pay it
        // again.
        EXPECT_THAT(owed::takeAll(), IsEmpty());
        press("关闭按钮");
        EXPECT_TRUE(closes("ruzi_活动界面"));
    }
}

TEST_F(RuziFortune, aHeldButtonSpinsUntilItIsStoppedOrTheCoinsRunOut)
{
    launch(fileWithJackpotsOf(0));
    startRound(5);
    openPage();
    const auto hold = [this] {
        const vestra::Vec2 place = screen_reader::findButton("转动按钮").value();
        touch(Phase::Began, place);
        pass(1);
        letGo(place);
    };
    hold();
    pass(2.5F);
    press("停止自动");
    pass(6);
    // Two spins were paid before the stop took effect. Symbol 0 wins nothing, so the balance shows
    // the number of spins directly.
    EXPECT_EQ(coins(), 3);
    hold();
    pass(7);
    EXPECT_TRUE(shows("代币不足"));
    EXPECT_EQ(coins(), 0);
    EXPECT_TRUE(shows("ruzi_spin"));
}

// They would bring no more coins.
TEST_F(RuziFortune, afterItsDaysNothingAsksForWonLevels)
{
    launch();
    startRound(0);
    // From here on levels bring no coins, so an empty balance has to be answered with the end of
    // the activity and not with a request to play.
    host->leftTime = -1;
    openPage();
    for (const char* button : { "转动按钮", "点击代币栏按钮" }) {
        press(button);
        EXPECT_TRUE(shows("ruzi_time_up")) << button;
        EXPECT_TRUE(closes("ruzi_time_up"));
    }
    press("点击提示");
    EXPECT_TRUE(shows("ruzi_rule_spin"));
    EXPECT_TRUE(closes("ruzi_rule_coins"));
}

TEST_F(RuziFortune, afterItsDaysTheCounterAsksToSpendWhatIsLeft)
{
    launch();
    startRound(5);
    host->leftTime = -1;
    openPage();
    press("点击代币栏按钮");
    EXPECT_TRUE(shows("ruzi_last_coins"));
}

TEST_F(RuziFortune, afterTheLastStepTheCoinsBecomeBoosters)
{
    launch(fileWithJackpotsOf(4));
    startRound(38);
    saved().updateStepIndex(18);
    saved().setCurBoneCnt(300);
    openPage();
    press("转动按钮");
    pass(5);
    press("浮层按钮");
    EXPECT_EQ(host->given.size(), 5U);
    EXPECT_TRUE(shows("ruzi_exchange"));
    EXPECT_FALSE(ruzi().roundIsValid());
    // The round is already over and its coins are gone, so the boosters must be on record before
    // the player has tapped anything.
    EXPECT_THAT(Stored<std::string>("activity_owed_rewards").get(), "锤子:3") << "in case of a kill";
    pass(0.5F);
    press("continue");
    press("reward_take");
    pass(4);
    EXPECT_EQ(host->given.back(), "锤子:3");
    EXPECT_THAT(owed::takeAll(), IsEmpty());
    EXPECT_EQ(closings, 1);
    system->init(true);
    EXPECT_TRUE(system->isWithoutEntry());
}

TEST_F(RuziFortune, whenItsDaysAreOverThePlayerMaySpendTheLastCoins)
{
    launch();
    startRound(7);
    host->leftTime = -1;
    system->init(true);
    system->updateForPopUp([this](CallBackType) { closings++; });
    pass(1);
    press("关闭按钮");
    // The first attempt to close asks back, and keeping the coins must leave all seven. Leaving
    // for good gives them up and ends the round.
    press("点击保留");
    EXPECT_EQ(coins(), 7);
    press("关闭按钮");
    press("点击退出");
    pass(1);
    EXPECT_EQ(closings, 1);
    EXPECT_EQ(coins(), 0);
    EXPECT_TRUE(system->isWithoutEntry());
    EXPECT_TRUE(ruzi().isCycleTimeOut());
}

TEST_F(RuziFortune, aDamagedFileSwitchesItOffAndADamagedSaveDoesNoHarm)
{
    // An empty file, a broken JSON text and a valid one that lacks the needed sheets: each gives
    // no system and a single line in the log.
    for (const char* text : { "", "[1, 2", R"({"global": {"name": "RuziFortune"}, "steps": {"total": "9"}})" }) {
        const std::string file = writeFile("ruzi.json", text);
        const LogLines log;
        EXPECT_FALSE(RuziFortuneSystem::create(file.c_str()));
        EXPECT_EQ(log.size(), 1U) << text;
    }
    launch(fileWithJackpotsOf(1));
    startRound(1);
    // The values are written past the running system straight into the store, after startRound has
    // put good ones there.
    for (const char* field : { ".step.idx", ".curBoneCnt", ".freeCnt", ".magRatio", ".RewardTimesStage" })
        Stored<int>(std::string("RuziFortune") + field).set(-9);
    const LogLines log;
    openPage();
    press("转动按钮");
    pass(8);
    EXPECT_EQ(saved().getCurrentMagRatio(), 1);
    const auto isAboutDamage = [](const std::string& line) { return line.find("is damaged") != std::string::npos; };
    // Each bad value is reported once, although the page and the spin may read it repeatedly.
    EXPECT_EQ(std::ranges::count_if(log, isAboutDamage), 5) << "one for each value";
    EXPECT_TRUE(shows("0/25"));
}

}
