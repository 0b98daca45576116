// The rules of the card collection, on the package's card set and without screens.
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/cards/model/draw_card_helper.h"
#include "src/activity_lib/cards/model/merge_card_data_model.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "tests/engine/temporary_folder.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/log_lines.h"

namespace actlib {
namespace {

using testing::ElementsAre;

class CardRules : public z5::ProjectFixture {
protected:
    // The answer reads the member at each call, so a test can change isDateConfirmed at any time
    // without setting it again.
    CardRules()
    {
        ActivityPlatform::get().isDateConfirmed = [this] { return isDateConfirmed; };
        load();
    }

    // Reads player and model anew from what is saved, as a restart would. The model is built on
    // the player, so the player has to be made first.
    void load(CardSet set = CardSet::read(z5::z5CardTab::files))
    {
        player = std::make_unique<MergeCardUserData>(z5::z5CardTab::files.userData);
        model = std::make_unique<MergeCardDataModel>(std::move(set), *player);
    }
    // Ids count from 1 and the cards from 0; at() throws for an id outside the group.
    const MergeCard& card(int group, int id) const { return model->getCardGroupById(group).cards.at(id - 1); }
    void completeGroup(int group)
    {
        for (int id = 1; id <= cardsInGroup; ++id)
            model->addCard(card(group, id));
    }
    static std::string savePath() { return vestra::FileUtils::getInstance()->getWritablePath() + z5::z5CardTab::files.userData; }

    // Declared before the model, so it is destroyed after it.
    std::unique_ptr<MergeCardUserData> player;
    std::unique_ptr<MergeCardDataModel> model;
    // The fixed seed makes the generator give the same numbers in each run.
    std::mt19937 random { 1 };
    bool isDateConfirmed = true;
};

TEST_F(CardRules, starsFollowThePacksWeightsAndTheLastCardHasItsLeast)
{
    constexpr int packs = 2000;
    // The index is the number of stars, so place 0 stays empty. Each pack adds 100 / 2000 = 0.05,
    // which makes the sums percentages; each may be off by three.
    std::array<double, mostStars + 1> firstCards {};
    player->change([&] {
        for (int i = 0; i < packs; ++i) {
            const std::vector<DrawnCard> drawn = model->drawMergeCards(MergeCardPackage::threeStars, random);
            // Inside the lambda a failed ASSERT leaves only the lambda, so the comparison of the
            // weights still runs.
            ASSERT_EQ(drawn.size(), 4U);
            ASSERT_GE(drawn.back().card.stars, 3);
            firstCards[drawn.front().card.stars] += 100.0 / packs;
        }
    });
    EXPECT_THAT(firstCards, testing::Pointwise(testing::DoubleNear(3), { 0, 35, 30, 20, 10, 5 }));
}

TEST_F(CardRules, duplicatesKeepTheirLimitsAndEveryAlbumGetsFull)
{
    for (int album = 0; album < 20; ++album) {
        player->change([&] {
            player->resetUserData();
            for (int pack = 0; !model->getUnlockCardsByGroups().empty(); ++pack) {
                ASSERT_LT(pack, 200);
                const int stage = player->getCurrentDrawCardStage();
                // Both tallies are taken before the draw, because drawMergeCards returns only when
                // the whole pack has been drawn and the player's counters have moved.
                std::map<int, int> missing, duplicates;
                for (const auto& [id, cards] : model->getUnlockCardsByGroups()) {
                    // Adds 1 for an absent card that the current stage can already give, and 0 for
                    // a card of a later stage.
                    for (const MergeCard& absent : cards)
                        missing[absent.stars] += absent.stage <= stage;
                }
                for (int stars = 1; stars <= mostStars; ++stars)
                    duplicates[stars] = player->getTimesSinceLastNewCard(stars);
                for (const auto& [drawn, wasNew] : model->drawMergeCards(MergeCardPackage::PackageType(pack % 4), random)) {
                    // A new card is due when one with these stars is missing and the run of
                    // duplicates has reached its limit. With a limit of 3, a fourth duplicate in a
                    // row would fail the test.
                    const bool isDue = missing[drawn.stars] > 0
                        && duplicates[drawn.stars] >= model->getCardSet().duplicateLimits.at(drawn.stars);
                    ASSERT_LE(drawn.stage, stage);
                    ASSERT_TRUE(wasNew || !isDue);
                    // The tallies follow the pack card by card, so a run that reaches its limit
                    // within a pack is judged at the very next card.
                    missing[drawn.stars] -= wasNew;
                    duplicates[drawn.stars] = wasNew ? 0 : duplicates[drawn.stars] + 1;
                }
            }
        });
    }
}

TEST_F(CardRules, aPriceIsPaidWithTheCommonestDuplicates)
{
    // The first copy of each card is no duplicate: one 9 and two 6 are spare, worth eleven stars
    // together, and card 1 has none to give.
    for (const int id : { 9, 9, 6, 6, 6, 1 })
        model->addCard(card(1, id));
    EXPECT_EQ(model->countTotalRepeatedCardStars(), 11);
    EXPECT_EQ(model->getConsumeRepeatedCards(3).stars, 3);
    const ConsumeResult payment = model->getConsumeRepeatedCards(10);
    // Cards cannot be split, so a price of 10 takes all eleven stars. The commonest card comes
    // first, with its two copies.
    EXPECT_EQ(payment.stars, 11);
    ASSERT_EQ(payment.cards.size(), 2U);
    EXPECT_EQ(payment.cards[0].second, 2);
    model->consume(payment);
    // Loaded again to show that the payment was saved; one copy of each of the three cards
    // remains.
    load();
    EXPECT_EQ(model->countTotalRepeatedCardStars(), 0);
    EXPECT_EQ(model->countUnlockedCards(), 3);
}

TEST_F(CardRules, aGroupClaimedTwiceDoesNotPayTheAlbumEarly)
{
    // Six claims of the same group must not pass for six claimed groups.
    for (int time = 0; time < 6; ++time)
        player->setGroupHasClaimed(4);
    EXPECT_FALSE(model->isRewardDue());
}

TEST_F(CardRules, aSeasonEndsOnlyWhenNothingIsDueAndLeavesTheWildCards)
{
    EXPECT_EQ(model->getCardRoundLeftTime(), 60 * 86400);
    player->addPreiumCardCounts(2);
    player->setShowFirstGuidance(true);
    completeGroup(2);
    // 3725 seconds are one hour, two minutes and five seconds.
    os::clock::shift(60 * 86400 - 3725);
    EXPECT_EQ(model->getCardRoundLeftTimeLabel(), "01:02:05");
    // This is 275 seconds past the end, but a completed group is still unclaimed and holds the
    // season open.
    os::clock::shift(4000);
    model->startNextSeasonIfOver();
    EXPECT_THAT(model->getCompletedUnclaimedGroups(), ElementsAre(2));

    player->setGroupHasClaimed(2);
    model->startNextSeasonIfOver();
    // The new season must also be in the save: the cards are gone, while the wild cards and the
    // guidance mark remain.
    load();
    EXPECT_EQ(model->countUnlockedCards(), 0);
    EXPECT_EQ(player->getPreiumCardCounts(), 2);
    EXPECT_TRUE(player->getShowFirstGuidance());
    EXPECT_EQ(model->getCardRoundLeftTime(), 60 * 86400);
}

TEST_F(CardRules, aWrongDateTakesNoCardsAndLengthensNoSeason)
{
    constexpr int day = 86400;
    completeGroup(2);
    player->setGroupHasClaimed(2);
    // Called for its effect and not its result: the end of the season has to be set while the date
    // is still confirmed.
    model->getCardRoundLeftTime();
    isDateConfirmed = false;
    // Tries a date far ahead and one far back, and undoes each shift so that the two do not add
    // up.
    for (const int wrong : { 365 * day, -365 * day }) {
        os::clock::shiftWall(wrong);
        model->startNextSeasonIfOver();
        os::clock::shiftWall(-wrong);
    }
    EXPECT_EQ(model->countUnlockedCards(), cardsInGroup);

    // An end 400 days away is left as it stands while the date is unconfirmed, and is cut to a
    // season's 60 days as soon as it is confirmed.
    stored().setDoubleForKey("MergeCard_seasonEnd", static_cast<double>(ActivityUtils::getUTC() + 400 * day));
    EXPECT_EQ(model->getCardRoundLeftTime(), 400 * day);
    isDateConfirmed = true;
    EXPECT_EQ(model->getCardRoundLeftTime(), 60 * day);
}

TEST_F(CardRules, onAPhoneThatIsNeverOnlineTheNextSeasonBeginsSomeDaysLate)
{
    constexpr int day = 86400;
    isDateConfirmed = false;
    bool isDateRefuted = true;
    ActivityPlatform::get().isDateRefuted = [&] { return isDateRefuted; };
    model->getCardRoundLeftTime();
    // The days add up over the calls. Time left means that a new season has begun, since the old
    // one has none after 60 days.
    const auto isNextSeason = [&](int days) {
        os::clock::shiftWall(days * day);
        model->startNextSeasonIfOver();
        return model->getCardRoundLeftTime() > 0;
    };
    EXPECT_FALSE(isNextSeason(60) || isNextSeason(5)) << "the time server tells another date";
    isDateRefuted = false;
    // The wait starts only now that the date is no longer refuted: the days passed before do not
    // count, three are too few, and the fourth brings the season.
    EXPECT_FALSE(isNextSeason(0) || isNextSeason(3));
    EXPECT_TRUE(isNextSeason(1));
}

TEST_F(CardRules, theSaveHasItsFixedFormAndADamagedOneIsSetAside)
{
    using namespace std::string_literals;
    // Three wild cards; groups 4 and 2 claimed, not packed; two copies of card 7 of group 3, unlocked.
    TemporaryFolder::write(
        savePath(), "\x12\x16\x18\x03\x28\x04\x28\x02\x3a\x0e\x08\x03\x12\x0a\x0a\x08\x08\x07\x12\x04\x08\x02\x18\x01"s);
    load();
    EXPECT_EQ(player->getPreiumCardCounts(), 3);
    EXPECT_THAT(player->getGroupHasClaimed(), ElementsAre(4, 2));
    // Two copies make one duplicate, so the total is the stars of a single card.
    EXPECT_EQ(model->countTotalRepeatedCardStars(), card(3, 7).stars);

    TemporaryFolder::write(savePath(), "\x12\x16\x18");
    const LogLines log;
    load();
    model->addCard(card(1, 1));
    EXPECT_EQ(log.size(), 1U);
    EXPECT_EQ(player->getPreiumCardCounts(), 0);
    // The damaged bytes are kept under another name, so the save that addCard writes does not
    // destroy them.
    EXPECT_EQ(vestra::FileUtils::getInstance()->getFileSize(savePath() + ".damaged"), 3);
}

TEST_F(CardRules, theStashKeepsItsOrderAndDropsWhatItCannotRead)
{
    stored().setStringForKey("stash_draw_card_queue", "2,3;x;1,4");
    // A count of 0 adds nothing to the queue. The entry x cannot be read, and 1,4 is dropped as
    // well although it has the right form.
    DrawCardHelper::stashCard(0, MergeCardPackage::oneStar);
    DrawCardHelper::stashCard(1, MergeCardPackage::twoStars);
    EXPECT_EQ(stored().getStringForKey("stash_draw_card_queue"), "2,3;1,1");
    std::vector<int> grades;
    // The first number of an entry is how many packs wait and the second their grade, so 2,3 gives
    // grade 3 twice before the 1 comes.
    for (; DrawCardHelper::nextPack(); DrawCardHelper::removePack())
        grades.push_back(*DrawCardHelper::nextPack());
    EXPECT_THAT(grades, ElementsAre(3, 3, 1));
}

TEST_F(CardRules, aDamagedTableEmptiesTheSetWithOneLine)
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    // Each pass cuts one of the four tables in half and leaves the other three whole, so damage to
    // any single one must empty the set.
    for (const auto file :
        { &MergeCardCfgFile::season, &MergeCardCfgFile::groups, &MergeCardCfgFile::cards, &MergeCardCfgFile::packs }) {
        MergeCardCfgFile names = z5::z5CardTab::files;
        const std::string text = files->getStringFromFile(names.*file);
        names.*file = files->getWritablePath() + "cut";
        TemporaryFolder::write(names.*file, text.substr(0, text.size() / 2));
        const LogLines log;
        EXPECT_TRUE(CardSet::read(names).empty());
        EXPECT_EQ(log.size(), 1U);
    }
}

}
}
