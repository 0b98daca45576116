// The rules of the card collection: what a pack holds, what duplicates are worth, which rewards are due, when a season ends.
// Every answer is worked out from the user data when it is asked for.
#pragma once

#include "src/activity_lib/cards/model/card_set.h"
#include "src/activity_lib/cards/model/merge_card_user_data.h"

#include <random>

namespace actlib {

struct DrawnCard {
    MergeCard card;
    bool wasNew = false;
};

struct ConsumeResult {
    int stars = 0; // It may exceed the price.
    std::vector<std::pair<MergeCard, int>> cards; // With the copies taken of each.
};

class MergeCardDataModel {
public:
    MergeCardDataModel(CardSet cardSet, MergeCardUserData& userData);

    // --- The set ------------------------------------------------------------------------------------------------------
    const CardSet& getCardSet() const { return set; }
    const std::map<int, MergeCardGroup>& getAllCardGroup() const { return set.groups; }
    const MergeCardGroup& getCardGroupById(int id) const; // An empty one for an unknown id.
    const std::vector<StarStoreChest>& getStarStoreCfg() const { return set.chests; }
    const CardSeasonCfg& getCardSeasonCfg() const { return set.season; }
    const std::string& getActivityLan() const { return set.activityLanguage; }
    const std::string& getGroupAndCardLan() const { return set.groupAndCardLanguage; }

    // --- What the player has ------------------------------------------------------------------------------------------
    bool isOwned(const MergeCard& card) const { return userData.getCardIsUnlocked(card.groupId, card.id); }
    bool isFresh(const MergeCard& card) const { return isOwned(card) && userData.getIsCardNew(card.groupId, card.id); }
    bool wouldCompleteGroup(const MergeCard& card) const;
    int getCardGroupUnlockedCounts(int groupId) const;
    int countUnlockedCards() const;
    std::map<int, std::vector<MergeCard>> getUnlockCardsByGroups() const; // The missing cards, despite its name.

    // --- Getting and giving cards -------------------------------------------------------------------------------------
    std::vector<DrawnCard> drawMergeCards(MergeCardPackage::PackageType grade, std::mt19937& random);
    bool addCard(const MergeCard& card); // True when it was new.
    bool usePremiumCard(const MergeCard& card); // False without a wild card. The counters of the draws stay as they are.
    int countTotalRepeatedCardStars() const;
    ConsumeResult getConsumeRepeatedCards(int price) const; // The commonest duplicates go first. It changes nothing.
    void consume(const ConsumeResult& payment);

    // --- Rewards ------------------------------------------------------------------------------------------------------
    std::vector<int> getCompletedUnclaimedGroups() const;
    const MergeCardRewards& getAlbumRewards() const;
    bool isAlbumRewardDue() const { return areAllGroupsClaimed() && !isAlbumRewardPaid(); }
    bool isRewardDue() const { return !getCompletedUnclaimedGroups().empty() || isAlbumRewardDue(); }
    bool isAlbumRewardPaid() const;
    void setAlbumRewardPaid(bool paid);
    void upgradeAlbum(); // The album starts again, for the greater reward.

    // --- Seasons ------------------------------------------------------------------------------------------------------
    int getCardRoundLeftTime(); // The first call begins a season. The result is 0 or less once it is over.
    std::string getCardRoundLeftTimeLabel();
    void startNextSeasonIfOver(); // Empties the album, so not while a reward is due or the date is in doubt.

private:
    using Pool = std::vector<const MergeCard*>;

    Pool cardsWhere(const std::function<bool(const MergeCard&)>& holds) const;
    const MergeCard& drawOne(const Pool& pool, const MergeCardPackage& pack, int leastStars, std::mt19937& random) const;
    bool unlock(const MergeCard& card);
    int spareCopies(const MergeCard& card) const;
    bool areAllGroupsClaimed() const;
    void emptyAlbum(bool isUpgrade);

    CardSet set;
    MergeCardUserData& userData;
};

}
