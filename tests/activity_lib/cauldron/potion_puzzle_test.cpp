/*
 * Checks the potion puzzle, in which each potion placed on the shelf costs a token, right ones
 * stay for the next attempt, and a solved step leads on to the next. Most checks go through
 * opened(), which builds a new puzzle from the saved record, so what they see has been stored by
 * the call before. Tokens come in through the system, which works on the same record. A small
 * solver plays whole tracks, and also shows that a step can still be finished after its history
 * was damaged.
 */
#include "platform/base/random.h"
#include "src/activity_lib/cauldron/magic_system.h"
#include "src/activity_lib/cauldron/potion_puzzle.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>
#include <random>

using namespace actlib;
using testing::ElementsAre;

namespace {

class PotionRules : public ActivityTest {
protected:
    void SetUp() override
    {
        ActivityTest::SetUp();
        system = MagicCauldronSystem::create("magicCauldron_card.json");
        // A new player's first attempt follows a rule of its own, which has its own test below;
        // the others need the ordinary game.
        saved().setIsNewUser(false);
    }

    MagicUserData& saved() const { return system->magic().saved(); }

    // The puzzle works on the saved record by reference, so what a temporary one does is still
    // there for the next.
    PotionPuzzle opened() const // As after a launch.
    {
        PotionPuzzle puzzle(system->magic().magicConf(), saved());
        puzzle.open();
        return puzzle;
    }

    void fill(const Potions& colours) const
    {
        for (const int colour : colours)
            EXPECT_GE(opened().place(colour), 0) << colour;
    }

    // Plays like someone who remembers where each potion has stood wrong.
    void solveStep() const
    {
        // The loop has no condition: it ends with a solved step or a failed assertion, which here
        // means that the tokens or the arrangements ran out.
        for (PotionPuzzle puzzle = opened();; puzzle.beginNextAttempt()) {
            Potions guess = puzzle.getPool();
            // Permutations only go upwards from the pool's own order. After the last one, found is
            // false and the test fails instead of looping for ever.
            while (!isWorthTrying(puzzle, guess))
                ASSERT_TRUE(std::ranges::next_permutation(guess).found);
            for (const int colour : guess)
                ASSERT_GE(puzzle.place(colour), 0) << "out of tokens in step " << puzzle.step();
            if (puzzle.isSolved())
                return puzzle.finishStep();
        }
    }

    vestra::RefPtr<MagicCauldronSystem> system;

private:
    // The guess has colours only for the slots not yet found, so the colour advances only there.
    // With the last of three slots found, { 2, 1 } means 2 in slot 0 and 1 in slot 1; it is
    // rejected if any earlier row has 2 in slot 0 or 1 in slot 1.
    static bool isWorthTrying(const PotionPuzzle& puzzle, const Potions& guess)
    {
        const ShelfHistory& history = puzzle.getOperates();
        auto colour = guess.begin();
        for (int slot = 0; slot < puzzle.slots(); slot++) {
            if (puzzle.wasFoundBefore(slot))
                continue;
            if (std::ranges::count(history, *colour++, [slot](const Potions& row) { return row[slot]; }) > 0)
                return false;
        }
        return true;
    }
};

TEST_F(PotionRules, theOrderComesFromTheGeneratorThatAScriptSeeds)
{
    // Comparing a copy of the whole generator shows that numbers were drawn, whatever order came
    // out.
    const std::mt19937 before = os::randomEngine();
    opened();
    EXPECT_TRUE(os::randomEngine() != before);
}

TEST_F(PotionRules, theWholeTrackIsFinishedWithTheTokensOfFortyWins)
{
    for (int round = 0; round < 30; round++) {
        saved().reset();
        system->addMagicCount(40 * 5);
        // An ASSERT inside solveStep() only leaves that function; this macro ends the test as
        // well.
        for (int step = 1; step <= 12; step++)
            ASSERT_NO_FATAL_FAILURE(solveStep());
        EXPECT_TRUE(opened().isTrackFinished());
        EXPECT_FALSE(opened().isSolved()) << "a finished track has no shelf that could pay again";
    }
}

TEST_F(PotionRules, rightPotionsStayAndARepeatIsDiscardedWithoutARefund)
{
    // Three potions and then two cost 5 of the 7 tokens. The repeat gives nothing back, so exactly
    // 2 are left for the last attempt.
    system->addMagicCount(7);
    const Potions order = opened().getCorrectSort();
    // With the first two exchanged, only slot 2 is right.
    fill({ order[1], order[0], order[2] });
    opened().beginNextAttempt();
    EXPECT_THAT(opened().getOperates().back(), ElementsAre(noPotion, noPotion, order[2]));
    EXPECT_THAT(opened().getPool(), testing::UnorderedElementsAre(order[0], order[1]));

    fill({ order[1], order[0] });
    ASSERT_TRUE(opened().isRepeat());
    opened().discardRepeat();
    EXPECT_EQ(opened().tokens(), 2);
    fill({ order[0], order[1] });
    EXPECT_TRUE(opened().isSolved());
}

TEST_F(PotionRules, aPotionIsPaidAndRefundedOnce)
{
    const Potions pool = opened().getPool();
    EXPECT_EQ(opened().place(pool[0]), -1) << "without tokens";
    system->addMagicCount(2);
    fill({ pool[0] });
    // The potion already stands on the shelf, so it is refused although a token is left.
    EXPECT_EQ(opened().place(pool[0]), -1);
    fill({ pool[1] });
    opened().takeBack(0);
    // The slot is empty by now, so no second token comes back. The next potion then takes slot 0,
    // the first free one.
    opened().takeBack(0);
    EXPECT_EQ(opened().tokens(), 1);
    EXPECT_EQ(opened().place(pool[2]), 0);
}

TEST_F(PotionRules, aNewPlayersFirstAttemptHasOnlyItsFirstPotionRight)
{
    saved().setIsNewUser(true);
    system->addMagicCount(2);
    opened().grantGuideTokens();
    EXPECT_EQ(opened().tokens(), 5);
    const Potions pool = opened().getPool();
    fill({ pool[2], pool[0], pool[1] });
    opened().beginNextAttempt();
    // Three tokens went into the first attempt and the last two go here. As the first potion was
    // right and the others were not, exchanging those two must solve the step.
    fill({ pool[1], pool[0] });
    EXPECT_TRUE(opened().isSolved());
}

TEST_F(PotionRules, theStateIsStoredInItsDocumentedForm)
{
    saved().saveCorrectSort({ 3, 1, 2 });
    // The first potion is the lowest decimal digit: 3 + 1 * 10 + 2 * 100 = 213.
    EXPECT_EQ(vestra::UserDefaults::getInstance()->getIntegerForKey("magicCauldron.correctSort"), 213);
    EXPECT_EQ(MagicUserData::serializeVector({}).text(), std::string(8, '\0'));
    // Eight bytes hold the number of rows, eight the length of the row, both with the lowest byte
    // first, and four each potion; -1 is four bytes of 0xff. The length 16 is given because the
    // literal contains zeros.
    EXPECT_EQ(MagicUserData::serializeVector({ { -1, -1, -1 } }).text(),
        std::string("\1\0\0\0\0\0\0\0\3\0\0\0\0\0\0\0", 16) + std::string(12, '\xff'));
}

TEST_F(PotionRules, aDamagedSaveLeavesAStepThatCanBeSolved)
{
    const vestra::Data sound = MagicUserData::serializeVector({ { 2, 1, 3 }, { noPotion, noPotion, 3 } });
    std::mt19937 random(1);
    // The history takes 8 + 2 * (8 + 12) = 48 bytes. Rounds 0 to 47 cut it to that many bytes, and
    // rounds 48 to 143 change each byte twice.
    for (size_t round = 0; round < 3 * sound.getSize(); round++) {
        saved().reset();
        system->addMagicCount(9);
        vestra::Data damaged(sound.getBytes(), round < sound.getSize() ? round : sound.getSize());
        // The mask is between 1 and 255, so the byte really changes.
        if (round >= sound.getSize())
            damaged.getBytes()[round % sound.getSize()] ^= 1 + random() % 255;
        vestra::UserDefaults::getInstance()->setDataForKey("magicCauldron.operate", damaged);
        saved().saveCorrectSort({ 1, 2, 3 });
        saved().saveContainColor({ 1, 2 });
        ASSERT_NO_FATAL_FAILURE(solveStep()) << round;
    }
}

}
