// Whatever has become of a race's saved values, it can be played on and its page can be left.
#include "app/screen_reader.h"
#include "src/activity_lib/lava/lava_system.h"
#include "tests/activity_lib/races/race_fixture.h"
#include "tests/support/log_lines.h"

#include <climits>
#include <random>

using namespace actlib;

namespace {

// Runs one race type through random damage to its saved values. The base depends on the template
// parameter, so inherited members need this-> to be found.
template <typename System> class DamagedRace : public RaceTest<System> {
protected:
    // Adds the keys common to the races to those the race names itself. A key with a leading dot
    // is later put behind the race's name, any other is used whole.
    DamagedRace(const char* file, std::vector<std::string> ownNumbers) : RaceTest<System>(file), numbers(std::move(ownNumbers))
    {
        numbers.insert(numbers.end(), { ".resource.got", ".rank", ".acti.cnt", ".tsBotsCreated" });
    }

    void expectPlayableAfterDamage()
    {
        // RACE_SEEDS allows a longer search than the usual three rounds. The seed is traced, so a
        // failing round can be found and run again.
        const int seeds = getenv("RACE_SEEDS") ? atoi(getenv("RACE_SEEDS")) : 3;
        for (int seed = 0; seed < seeds; seed++) {
            SCOPED_TRACE(seed);
            random.seed(seed);
            this->startAfresh();
            for (int level = 0; level < 3; level++)
                this->finishLevel(true, 9);
            // Comes between play and launch, so that the new race object starts from the damaged
            // values.
            damage();
            this->launch();
            visit();
            this->finishLevel(true, 9);
            this->finishLevel(seed % 2 == 0, 9);
            visit();
            this->skip(2 * secondsPerDay);
            this->launch();
            visit();
            // Two days later the round must be over, whatever the damage did to its counters and
            // times.
            EXPECT_FALSE(this->runtime().roundIsValid()) << "the round never ends";
        }
    }

private:
    // Works for arrays and vectors alike. The list must not be empty, as its size is the divisor.
    template <typename List> auto oneOf(const List& list) { return list[random() % std::size(list)]; }

    void damage()
    {
        // Both ends of int are included, where adding or subtracting one would overflow.
        constexpr int wildNumbers[] { INT_MIN, -1, 0, 1, 8, 11, 1000, INT_MAX };
        // Separators, the largest int, a number too big for 32 bits, and a lone byte that begins a
        // three-byte UTF-8 character.
        constexpr const char* wildTexts[] { ":", ",", "-", "2147483647", "99999999999", "\xE4", "" };
        constexpr const char* flags[] { ".won", ".failed", ".rankConfirmed", ".competitionFinished", ".collectBox2" };
        const std::string name = this->race->getName();
        for (int count = 0; count < 4; count++) {
            const std::string suffix = oneOf(numbers);
            Stored<int>(suffix[0] == '.' ? name + suffix : suffix).set(oneOf(wildNumbers));
        }
        Stored<bool>(name + oneOf(flags)).set(true);

        const Stored<std::string> bots(name + ".bots");
        std::string text = bots;
        // Makes up to five edits. One in four may cut up to 1999 characters, and replace stops at
        // the end of the text by itself. The check for empty text keeps the size from becoming a
        // zero divisor.
        for (size_t count = random() % 6; count > 0 && !text.empty(); count--)
            text.replace(random() % text.size(), random() % 4 == 0 ? random() % 2000 : 1, oneOf(wildTexts));
        bots.set(text);
    }

    // Opens the page, and leaves it by whatever it offers.
    void visit()
    {
        // A round that the damage has already ended has no page to open.
        if (!this->runtime().roundIsValid())
            return;
        const int closedBefore = this->pagesClosed;
        this->openPage();
        // Damage may leave the page at any stage, so all known buttons are tried in turn, for up
        // to 16 seconds, until the page reports that it has closed.
        for (int tries = 0; tries < 8 && this->pagesClosed == closedBefore; tries++) {
            this->pass(2);
            for (const char* name : { "reward_take", "continue", "用户点击奖励", "页面被点击", "关闭按钮" })
                tapHighest(name);
        }
        EXPECT_GT(this->pagesClosed, closedBefore) << "the page cannot be left";
    }

    // Of the carts' chests, that is the player's.
    void tapHighest(const std::string& name)
    {
        std::vector<screen_reader::Button> buttons = screen_reader::buttonsThatCanBeHit();
        std::erase_if(buttons, [&](const auto& button) { return std::ranges::count(button.names, name) == 0; });
        // The maximum of an empty range is undefined, and often the page has no button of that
        // name.
        if (!buttons.empty())
            this->tap(std::ranges::max(buttons, {}, [](const auto& button) { return button.middle.y; }).middle);
    }

    std::vector<std::string> numbers;
    std::mt19937 random;
};

struct DamagedStars : DamagedRace<StarsRushSystem> {
    DamagedStars() : DamagedRace("stars_rush-v1nocard.json", {}) { }
};

struct DamagedSocks : DamagedRace<SocksSystem> {
    DamagedSocks()
        : DamagedRace("socks-v2_nocard.json",
            { ".magRatio", ".cnt2collect", ".boxCanCollect", "socksBoxes.step.idx", "socksBoxes.step.progress" })
    {
    }
};

struct DamagedCarts : DamagedRace<ShoppingCartRushSystem> {
    DamagedCarts()
        : DamagedRace("ShoppingCartRush_nocard.json",
            { ".competeStageIdx", ".UserRank", ".isComplete_Track0", ".isComplete_Track2", ".progDisplayedInTrack.1" })
    {
    }
};

struct DamagedLava : DamagedRace<LavaSystem> {
    DamagedLava()
        : DamagedRace("lavaTreasure.json", { ".currentStage", ".progressUpdated", ".cntBotsShowed", ".ts4LastProgress" })
    {
    }
};

TEST_F(DamagedStars, canBePlayedToTheEnd) { expectPlayableAfterDamage(); }
TEST_F(DamagedSocks, canBePlayedToTheEnd) { expectPlayableAfterDamage(); }
TEST_F(DamagedCarts, canBePlayedToTheEnd) { expectPlayableAfterDamage(); }
TEST_F(DamagedLava, canBePlayedToTheEnd) { expectPlayableAfterDamage(); }

TEST_F(DamagedCarts, unreadableBotsCostOneLineAndTheNewOnesDrive)
{
    startAfresh();
    Stored<std::string>("shoppingCartRush.bots").set("Oti");
    const LogLines log;
    launch();
    launch();
    // The first launch reports the text and replaces the bots. The second must find the new ones
    // readable and stay silent, hence one line for two launches.
    EXPECT_THAT(log, testing::Contains(testing::HasSubstr("damaged")).Times(1));
    skip(secondsPerDay);
    launch();
    EXPECT_TRUE(race->isWithoutEntry()) << "three of them have finished";
}

}
