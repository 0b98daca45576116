/*
 * Draws cards, trades duplicates, finds due rewards and rolls seasons over, working from a card
 * set and the saved user data. A draw picks a star level and then a card, and addCard records it
 * at once, so later draws of the same pack see it. Album progress lives in the user data, while
 * the season's end and the paid mark of the album reward have keys of their own. The two are not
 * saved in one step, so the order of resets matters.
 */
#include "src/activity_lib/cards/model/merge_card_data_model.h"

#include "src/activity_lib/framework/clock_verdict.h"
#include "src/activity_lib/framework/saving/stored.h"

#include <algorithm>
#include <climits>
#include <fmt/core.h>

namespace actlib {

namespace {

const Stored<double> seasonEnd { "MergeCard_seasonEnd" }; // 0 until a season has begun.
const ClockVerdict seasonIsOver { "MergeCard_seasonEnd" };
const Stored<bool> albumRewardPaid { "MergeCard_albumRewardPaid" };

// Returns an index with a chance in proportion to its weight: 1, 0, 3 gives index 0 a quarter of
// the time and index 2 otherwise. At least one weight must be above zero.
size_t pickByWeight(const std::vector<double>& weights, std::mt19937& random)
{
    return std::discrete_distribution<size_t>(weights.begin(), weights.end())(random);
}

}

MergeCardDataModel::MergeCardDataModel(CardSet cardSet, MergeCardUserData& userData) : set(std::move(cardSet)), userData(userData)
{
    // A stale mark would make isAlbumRewardDue false for the next full album.
    if (!set.empty() && !areAllGroupsClaimed()) // The game may have been killed between emptying the album and this.
        albumRewardPaid.reset();
}

const MergeCardGroup& MergeCardDataModel::getCardGroupById(int id) const
{
    static const MergeCardGroup none;
    return set.groups.contains(id) ? set.groups.at(id) : none;
}

// The pointers lead into set, so they are valid as long as the model lives and its set is
// unchanged. They come in order of group id.
MergeCardDataModel::Pool MergeCardDataModel::cardsWhere(const std::function<bool(const MergeCard&)>& holds) const
{
    Pool cards;
    for (const auto& [id, group] : set.groups) {
        for (const MergeCard& card : group.cards) {
            if (holds(card))
                cards.push_back(&card);
        }
    }
    return cards;
}

// --- What the player has ----------------------------------------------------------------------------------------------

bool MergeCardDataModel::wouldCompleteGroup(const MergeCard& card) const
{
    return !isOwned(card) && getCardGroupUnlockedCounts(card.groupId) + 1 == cardsInGroup;
}

int MergeCardDataModel::getCardGroupUnlockedCounts(int groupId) const
{
    return std::ranges::count_if(getCardGroupById(groupId).cards, [this](const MergeCard& card) { return isOwned(card); });
}

int MergeCardDataModel::countUnlockedCards() const
{
    return std::ssize(cardsWhere([this](const MergeCard& card) { return isOwned(card); }));
}

std::map<int, std::vector<MergeCard>> MergeCardDataModel::getUnlockCardsByGroups() const
{
    std::map<int, std::vector<MergeCard>> missing;
    for (const MergeCard* card : cardsWhere([this](const MergeCard& card) { return !isOwned(card); }))
        missing[card->groupId].push_back(*card);
    return missing;
}

// --- Getting and giving cards -----------------------------------------------------------------------------------------

std::vector<DrawnCard> MergeCardDataModel::drawMergeCards(MergeCardPackage::PackageType grade, std::mt19937& random)
{
    getCardRoundLeftTime(); // A first pack begins the season.
    const MergeCardPackage& pack = set.packs.at(grade);
    const int stage = userData.getCurrentDrawCardStage();
    const Pool pool = cardsWhere([stage](const MergeCard& card) { return card.stage <= stage; });

    std::vector<DrawnCard> drawn;
    userData.change([&] {
        for (int left = pack.cardCount; left > 0; --left) {
            const MergeCard& card = drawOne(pool, pack, left == 1 ? pack.leastStarsOfLast : 1, random);
            drawn.push_back({ card, addCard(card) });
        }
        const auto owned = std::ranges::count_if(pool, [this](const MergeCard* card) { return isOwned(*card); });
        // Owning two thirds of the pool opens the next stage, unless the pool already holds the
        // whole album. With 45 cards in the pool, 30 owned are enough (90 >= 90) and 29 are not
        // (87). The pack just drawn still used the old stage.
        if (3 * owned >= 2 * std::ssize(pool) && pool.size() < set.groups.size() * cardsInGroup)
            userData.setCurrentDrawCardState(stage + 1);
    });
    return drawn;
}

// First the stars are drawn, then a card that has them.
const MergeCard& MergeCardDataModel::drawOne(
    const Pool& pool, const MergeCardPackage& pack, int leastStars, std::mt19937& random) const
{
    std::vector<double> starWeights;
    for (int stars = 1; stars <= mostStars; ++stars) {
        // Star levels below the minimum or without a card in the pool weigh 0, so a level that is
        // picked has candidates.
        const bool takesPart = stars >= leastStars && std::ranges::count(pool, stars, &MergeCard::stars) > 0;
        starWeights.push_back(takesPart ? pack.starWeights[stars - 1] : 0);
    }

    Pool candidates = pool;
    // With no level left to pick, the whole pool stays in play, even cards below leastStars. The
    // check also keeps a sum of zero away from pickByWeight.
    if (std::ranges::max(starWeights) > 0) {
        const int stars = static_cast<int>(pickByWeight(starWeights, random)) + 1;
        std::erase_if(candidates, [stars](const MergeCard* card) { return card->stars != stars; });
        const auto owned = [this](const MergeCard* card) { return isOwned(*card); };
        const auto limit = set.duplicateLimits.find(stars);
        // With a limit of 3, three duplicates of this star level in a row make the next one new.
        // Once the pool's cards of that level are all owned the filter is skipped, as it would
        // leave nothing to pick from.
        const bool isNewOneDue = limit != set.duplicateLimits.end() && userData.getTimesSinceLastNewCard(stars) >= limit->second;
        if (isNewOneDue && !std::ranges::all_of(candidates, owned))
            std::erase_if(candidates, owned);
    }

    std::vector<double> weights;
    for (const MergeCard* card : candidates)
        weights.push_back(card->weight);
    return *candidates[pickByWeight(weights, random)];
}

bool MergeCardDataModel::unlock(const MergeCard& card)
{
    const bool isNew = !isOwned(card);
    userData.setCardCount(card.groupId, card.id, 1);
    if (isNew) {
        userData.setCardIsUnlocked(card.groupId, card.id, true);
        userData.setIsCardNew(card.groupId, card.id, true);
    }
    return isNew;
}

bool MergeCardDataModel::addCard(const MergeCard& card)
{
    bool isNew = false;
    userData.change([&] {
        isNew = unlock(card);
        userData.setTimesSinceLastNewCard(card.stars, isNew ? 0 : userData.getTimesSinceLastNewCard(card.stars) + 1);
    });
    return isNew;
}

bool MergeCardDataModel::usePremiumCard(const MergeCard& card)
{
    if (userData.getPreiumCardCounts() < 1)
        return false;
    userData.change([&] {
        unlock(card);
        userData.addPreiumCardCounts(-1);
    });
    return true;
}

int MergeCardDataModel::spareCopies(const MergeCard& card) const
{
    constexpr int mostCounted = 1'000'000; // Whatever a save says, the sums of stars do not overflow.
    // One copy stays in the album, so 3 copies give 2 spares, and a count of 0 or less gives none.
    return std::clamp(userData.getCardCount(card.groupId, card.id), 1, mostCounted) - 1;
}

int MergeCardDataModel::countTotalRepeatedCardStars() const { return getConsumeRepeatedCards(INT_MAX).stars; }

ConsumeResult MergeCardDataModel::getConsumeRepeatedCards(int price) const
{
    Pool duplicates = cardsWhere([this](const MergeCard& card) { return spareCopies(card) > 0; });
    std::ranges::stable_sort(duplicates, {}, &MergeCard::stars);
    ConsumeResult payment;
    for (const MergeCard* card : duplicates) {
        if (payment.stars >= price)
            break;
        // Rounds up the copies needed for the rest of the price, capped by the spares. For price 5
        // with two spares of 1 star and two of 4 stars, the first card gives 2 copies, then (5 - 2
        // - 1) / 4 + 1 = 1 copy of the second makes 6 stars.
        const int taken = std::min(spareCopies(*card), (price - payment.stars - 1) / card->stars + 1);
        payment.cards.emplace_back(*card, taken);
        payment.stars += taken * card->stars;
    }
    return payment;
}

// The payment should come from the present state of the album: an older one could take more copies
// than remain. setCardCount adds, hence the minus.
void MergeCardDataModel::consume(const ConsumeResult& payment)
{
    userData.change([&] {
        for (const auto& [card, taken] : payment.cards)
            userData.setCardCount(card.groupId, card.id, -taken);
    });
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

std::vector<int> MergeCardDataModel::getCompletedUnclaimedGroups() const
{
    const std::vector<int> claimed = userData.getGroupHasClaimed();
    std::vector<int> ids;
    for (const auto& [id, group] : set.groups) {
        if (getCardGroupUnlockedCounts(id) == cardsInGroup && std::ranges::count(claimed, id) == 0)
            ids.push_back(id);
    }
    return ids;
}

bool MergeCardDataModel::areAllGroupsClaimed() const
{
    const std::vector<int> claimed = userData.getGroupHasClaimed();
    const auto isClaimed = [&](const auto& group) { return std::ranges::count(claimed, group.first) > 0; };
    return !set.empty() && std::ranges::all_of(set.groups, isClaimed);
}

const MergeCardRewards& MergeCardDataModel::getAlbumRewards() const
{
    return userData.getCompletedFirstCollect() ? set.season.laterAlbumRewards : set.season.firstAlbumRewards;
}

bool MergeCardDataModel::isAlbumRewardPaid() const { return albumRewardPaid; }

void MergeCardDataModel::setAlbumRewardPaid(bool paid) { albumRewardPaid.set(paid); }

void MergeCardDataModel::upgradeAlbum()
{
    if (isAlbumRewardPaid())
        emptyAlbum(true);
}

void MergeCardDataModel::emptyAlbum(bool isUpgrade)
{
    userData.change([&] {
        // resetUserData wipes the wild cards and the first-collect flag, so the count is read
        // before it and both are written after it.
        const int wildCards = userData.getPreiumCardCounts();
        userData.resetUserData();
        userData.setCompletedFirstCollect(isUpgrade);
        userData.addPreiumCardCounts(wildCards);
    });
    albumRewardPaid.reset();
}

// --- Seasons ----------------------------------------------------------------------------------------------------------

int MergeCardDataModel::getCardRoundLeftTime()
{
    if (set.empty())
        return 0;
    const auto now = static_cast<double>(ActivityUtils::getUTC());
    const double latestEnd = now + double(set.season.days) * secondsPerDay;
    // Written as a negation so that NaN, too, counts as no season. An end that has merely passed
    // is kept, and the result then goes negative.
    if (!(seasonEnd > 0) || ActivityPlatform::get().isTooFarAhead(seasonEnd, latestEnd))
        seasonEnd.set(latestEnd);
    return static_cast<int>(std::clamp<double>(seasonEnd - now, INT_MIN, INT_MAX));
}

std::string MergeCardDataModel::getCardRoundLeftTimeLabel()
{
    const int left = std::max(getCardRoundLeftTime(), 0);
    // A day or less is shown as a clock: exactly a day reads 24:00:00, and 3725 seconds read
    // 01:02:05.
    if (left > secondsPerDay)
        return ActivityUtils::formatTimeAsString(left);
    return fmt::format(
        "{:02}:{:02}:{:02}", left / secondsPerHour, left % secondsPerHour / secondsPerMinute, left % secondsPerMinute);
}

void MergeCardDataModel::startNextSeasonIfOver()
{
    if (set.empty() || !seasonIsOver.isBelieved(getCardRoundLeftTime() <= 0) || isRewardDue())
        return;
    // The album is emptied before the end is reset. If the game is killed in between, the old end
    // is still stored, and a later call can finish the change.
    emptyAlbum(false);
    seasonEnd.reset();
    getCardRoundLeftTime();
}

}
