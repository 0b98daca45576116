/*
 * Counts what the player owns as a map from names to numbers, and calculates with such maps so
 * that two moments can be compared. goodsNow() takes the counts from the running game, and
 * agedUntilNow() moves older ones on to the present by their "clock" entry, which must therefore
 * still be there. difference() and sum() work name by name, and the other functions filter entries
 * or translate assets into the same names. Timers hold seconds; below 0 they tell how long ago
 * they ran out.
 */
#include "app/monkey/goods.h"

#include "app/backend/true_time.h"
#include "platform/base/clock.h"
#include "platform/base/json.h"
#include "platform/engine/file/user_defaults.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/control/game_control.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "src/marbo_proj/game/game_adapter.h"
#include "src/marbo_proj/services/data_center.h"

#include <cmath>
#include <sstream>

namespace monkey {

namespace {

using Asset = z5::z5GameAssetType;

const std::map<Asset, const char*> boosterNames { { Asset::hammer, "hammer" }, { Asset::magicWand, "wand" },
    { Asset::timeFreeze, "freeze" }, { Asset::refresh, "refresh" }, { Asset::preHammer, "preHammer" },
    { Asset::preAddTime, "preAddTime" }, { Asset::preDoubleStar, "preDoubleStar" } };
const std::map<Asset, const char*> timedNames { { Asset::timedLife, "lifeSeconds" }, { Asset::timedHammer, "hammerSeconds" },
    { Asset::timedAddTime, "addTimeSeconds" }, { Asset::timedDoubleStar, "doubleStarSeconds" },
    { Asset::timedDoubleReward, "doubleRewardSeconds" } };

z5::GamePropInfo boosterInfo(Asset asset)
{
    // The cast to a reference throws std::bad_cast if the feature is of another class.
    auto& game = dynamic_cast<z5::z5GameAdapter&>(z5::feature<z5::IGamePlayFeature>());
    return game.getLevelSystem().getControl().getSubSystems().boosters.getPropInfo(asset);
}

int secondsLeftOf(Asset asset)
{
    if (asset == Asset::timedLife)
        return z5::feature<z5::ILifeFeature>().getLifeSeconds();
    if (asset == Asset::timedDoubleReward)
        return z5::feature<z5::IActvityFeature>().getDoubleCollectInfo().secondsLeft;
    return boosterInfo(asset).seconds;
}

const actlib::CardSet& cardSet()
{
    // Read at the first use and kept until the process ends.
    static const actlib::CardSet set = actlib::CardSet::read(z5::z5CardTab::files);
    return set;
}

// The game reads the album only in its first frame.
const actlib::MergeCardUserData& album()
{
    if (const auto* played = dynamic_cast<z5::z5CardTab&>(z5::feature<z5::ICardFeature>()).getCardSystem().getUserData())
        return *played;
    // Serves only while the game has no data of its own. It is read once and does not follow later
    // changes of the file.
    static const actlib::MergeCardUserData saved(z5::z5CardTab::files.userData);
    return saved;
}

void countCards(Goods& goods)
{
    const actlib::MergeCardUserData& player = album();
    int cards = 0, packs = 0;
    for (const auto& [id, group] : cardSet().groups) {
        for (const actlib::MergeCard& card : group.cards)
            cards += player.getCardCount(id, card.id);
    }
    // Cards in packs that wait to be opened count as cards already, so opening a pack lowers
    // "packs" and leaves "cards" as it was.
    std::istringstream queue(vestra::UserDefaults::getInstance()->getStringForKey("stash_draw_card_queue"));
    char separator = 0;
    // Each entry is a count, one character, a grade, and one character before the next entry.
    // "2,0;1,3" gives 3 packs, two of grade 0 and one of grade 3. The loop ends at the end of the
    // text or at the first thing that is no number.
    for (int count = 0, grade = 0; queue >> count >> separator >> grade; queue >> separator) {
        packs += count;
        cards += count * cardSet().packs[grade].cardCount;
    }
    goods.insert({ { "cards", cards }, { "packs", packs }, { "wildCards", player.getPreiumCardCounts() } });
}

}

Goods goodsNow()
{
    auto& game = z5::feature<z5::IGamePlayFeature>();
    const z5::z5DataCenter& center = *z5::z5DataCenter::getInstance();
    // The values are whole numbers, so a total of 4.99 paid is noted as 5.
    Goods goods { { "coins", center.getCoin() }, { "level", game.getMaxLevelID() },
        { "clock", static_cast<int>(os::clock::wholeSeconds()) },
        { "dollarsPaid", static_cast<int>(std::lround(center.getTotalPay())) } };
    for (const auto& [asset, name] : boosterNames)
        goods[name] = game.getPropCount(asset);
    for (const auto& [asset, name] : timedNames)
        goods[name] = secondsLeftOf(asset);
    // What is chosen for use gets an entry of its own, which withoutMarks() later finds by its
    // ending.
    for (const Asset asset : { Asset::preHammer, Asset::preAddTime, Asset::preDoubleStar })
        goods[boosterNames.at(asset) + inUse] = boosterInfo(asset).inUse;
    countCards(goods);
    return goods;
}

Goods agedUntilNow(Goods goods)
{
    const auto now = static_cast<int>(os::clock::wholeSeconds());
    // Stores the new time and gets the old one in one step. The result is negative when the
    // phone's date was set back.
    const int passed = now - std::exchange(goods["clock"], now);
    for (const auto& [asset, name] : timedNames) {
        int& left = goods[name];
        // A timer at 0 has nothing to count from and stays as it is.
        if (left == 0)
            continue;
        // Must be asked before left is overwritten below.
        const bool isLongOver = left < -os::clock::secondsPerDay;
        // With 10 seconds left and 15 passed, this gives -5, stored as -6. After 5 more seconds,
        // -6 becomes -5 - 5 = -10, stored as -11, the same as if all 20 had passed at once.
        // Setting the clock back by 15 turns -6 into 10 again.
        const int leftNow = (left < 0 ? left + 1 : left) - passed; // Below 0 the count leaves out 0 itself.
        left = leftNow > 0 ? leftNow : leftNow - 1;
        // The game forgets unlimited lives a day after their end, when a time server has confirmed it. Else an earlier date
        // brings them back.
        if (asset == Asset::timedLife && isLongOver && left > 0)
            left = std::min(left, secondsLeftOf(asset));
    }
    return goods;
}

// Where the goods show 0 or nothing for a timer that has run out, takes over the negative count
// from the aged ones. Without it the time of the end would be lost, and agedUntilNow() could not
// bring the timer back for an earlier date.
Goods withRunOutTimes(Goods goods, const Goods& aged)
{
    for (const auto& [name, left] : aged) {
        if (left < 0 && goods[name] == 0)
            goods[name] = left;
    }
    return goods;
}

Goods owned(Goods goods)
{
    // Only timers that have run out go; entries of 0 stay.
    std::erase_if(goods, [](const auto& entry) { return entry.second < 0; });
    return goods;
}

Goods goodsIn(Asset asset, int count)
{
    if (asset == Asset::coin)
        return { { "coins", count } };
    for (const auto* names : { &boosterNames, &timedNames }) {
        if (names->contains(asset))
            return { { names->at(asset), count } };
    }
    // With any other template, wild cards and packs fall through to the empty result, like assets
    // that have no name here.
    const bool hasAlbum = z5::KivABTest::getInstance()->getTemplateType() == 0;
    if (hasAlbum && asset == Asset::wildCard)
        return { { "wildCards", count } };
    // The distance from oneStarPack is the index, so two one-star packs give twice the cardCount
    // of packs[0]. They are told as cards, not packs, which fits grantable().
    if (hasAlbum && Asset::oneStarPack <= asset && asset <= Asset::fourStarPack)
        return { { "cards", count * cardSet().packs[static_cast<int>(asset) - static_cast<int>(Asset::oneStarPack)].cardCount } };
    return {};
}

// Takes away the negative: 5 coins and 3 added give 5 - (-3) = 8. Entries that come to 0 vanish,
// as in difference().
Goods sum(Goods goods, const Goods& added) { return difference(std::move(goods), difference({}, added)); }

Goods difference(Goods goods, const Goods& taken)
{
    // A name missing on either side counts as 0, so taking 3 coins from nothing gives -3.
    for (const auto& [name, count] : taken)
        goods[name] -= count;
    // Equal goods thus leave an empty map.
    std::erase_if(goods, [](const auto& entry) { return entry.second == 0; });
    return goods;
}

Goods grantable(Goods goods)
{
    // What remains has the names that goodsIn() can give, so the two can be compared.
    for (const char* other : { "level", "packs", "dollarsPaid", "clock" })
        goods.erase(other);
    return withoutMarks(std::move(goods));
}

Goods withoutMarks(Goods goods)
{
    std::erase_if(goods, [](const auto& entry) { return entry.first.ends_with(inUse); });
    return goods;
}

// json11 keeps objects sorted by name, so equal goods give the same text.
std::string listed(const Goods& goods) { return json11::Json(goods).dump(); }

AlbumRound AlbumRound::now()
{
    vestra::UserDefaults& defaults = *vestra::UserDefaults::getInstance();
    return { defaults.getDoubleForKey("MergeCard_seasonEnd"), defaults.getBoolForKey("MergeCard_albumRewardPaid") };
}

// Asked of a round noted earlier, which is compared with the present one. It is over if its end
// has passed and the game has stored another end since, or if its reward was paid and is now
// marked as unpaid.
bool AlbumRound::isOver() const
{
    const AlbumRound current = now();
    // An end of 0 never counts as passed. The true time is used, so a changed date on the phone
    // does not end a season.
    const bool hasEnded = seasonEnd != 0 && seasonEnd <= static_cast<double>(backend::trueSeconds());
    return (hasEnded && current.seasonEnd != seasonEnd) || (isRewardPaid && !current.isRewardPaid);
}

}
