/*
 * Builds a season's card set from JSON and CSV files and accepts it only as a whole. Parsing is
 * lenient: missing values become empty text or zero, and no error is raised on the way. The checks
 * then run over the finished set and stop at the first fault, which is logged while the caller
 * receives an empty set. Later code may therefore rely on the checked sizes and ids without
 * testing them again.
 */
#include "src/activity_lib/cards/model/card_set.h"

#include "platform/base/json.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/text.h"

#include <algorithm>

namespace actlib {

using json11::Json;

namespace {

// A row by the names of its columns. A missing one reads as empty.
using Columns = std::map<std::string, std::string>;

std::vector<Columns> rowsOf(const std::string& file)
{
    const kivcore::CsvTable table(vestra::FileUtils::getInstance()->getStringFromFile(file), { .trimCells = true });
    std::vector<Columns> rows;
    for (const kivcore::CsvTable::Row& cells : table.rows()) {
        // Lines with nothing but empty cells are skipped, or they would turn into a group or card
        // with the id 0.
        if (std::ranges::all_of(cells, &std::string::empty))
            continue;
        Columns& row = rows.emplace_back();
        // Cells beyond the last column name are dropped. A short row simply lacks the later
        // columns.
        for (size_t i = 0; i < std::min(cells.size(), table.columnCount()); ++i)
            row[table.columnNames()[i]] = cells[i];
    }
    return rows;
}

// "金币:100,锤子:1"
MergeCardRewards rewardsIn(const std::string& text)
{
    MergeCardRewards rewards;
    for (const std::string& entry : kivcore::split(text, ",")) {
        // The example above gives two rewards, with the counts 100 and 1. An entry without a colon
        // is left out silently.
        if (const size_t colon = entry.find(':'); colon != entry.npos)
            rewards.push_back({ entry.substr(0, colon), kivcore::leadingInt(entry.substr(colon + 1)) });
    }
    return rewards;
}

// In json11 a missing key, or a value of another type, reads as 0, empty text or an empty list. A
// number written in quotes thus becomes 0, and faultOf() has to catch what must not be empty.
void readSeason(const Json& file, CardSet& set)
{
    set.season = { file["赛季天数"].int_value(), file["升级提示卡片数"].int_value(),
        rewardsIn(file["集齐全部奖励"].string_value()), rewardsIn(file["第二次集齐奖励"].string_value()) };
    for (const Json& chest : file["星星小铺"].array_items())
        set.chests.push_back({ chest["所需星星数"].int_value(), rewardsIn(chest["奖励"].string_value()) });
}

// Takes the row by value because looking up a missing column with [] inserts an empty one.
MergeCardGroup groupOf(Columns row)
{
    return { .id = kivcore::leadingInt(row["卡组ID"]),
        .nameKey = row["卡组名称"],
        .sheet = row["卡组plist"],
        .avatar = row["卡组头像图片"],
        .nameFont = row["卡组名称字体"],
        .namePlateSheet = row["卡组名称底板plist"],
        .namePlate = row["卡组名称底板"],
        .detailBackground = row["卡组详情背景图片"],
        .detailTitleSheet = row["卡组详情标题图片plist"],
        .detailTitle = row["卡组详情标题图片"],
        .exchangeSheet = row["卡组兑换头像plist"],
        .exchangeAvatar = row["卡组兑换头像"],
        .cardTotal = kivcore::leadingInt(row["卡组卡片数量"]),
        .rewards = rewardsIn(row["奖励"]) };
}

// The name is translated here, so another language needs another read of the set. Groups keep only
// the key of their name.
MergeCard cardOf(Columns row, const std::string& language)
{
    return { .id = kivcore::leadingInt(row["卡片ID"]),
        .groupId = kivcore::leadingInt(row["所属卡组ID"]),
        .name = LocalizationMgrV2::getInstance()->getString(row["卡片名称"], language),
        .stars = kivcore::leadingInt(row["卡片星星数"]),
        .picture = row["卡片图片"],
        .countSheet = row["数量底色图片plist"],
        .countBackground = row["数量底色图片"],
        .background = row["底色"],
        .stage = kivcore::leadingInt(row["阶段"]),
        .weight = kivcore::leadingInt(row["权重"]) };
}

MergeCardPackage packOf(const Json& entry)
{
    MergeCardPackage pack { .cardCount = entry["卡片数量"].int_value(),
        .leastStarsOfLast = entry["保底星级"].int_value(),
        .picture = entry["图片"].string_value() };
    // Weights missing at the end of the list count as 0, and negative ones are raised to 0: a list
    // of 5 and -2 becomes 5, 0, 0, 0, 0.
    for (size_t i = 0; i < pack.starWeights.size(); ++i)
        pack.starWeights[i] = std::max(entry["星级权重"][i].int_value(), 0);
    return pack;
}

bool isWithin(auto value, int least, int most)
{
    // Values come both as int and as the unsigned size of a container. These comparisons go by the
    // mathematical value, where a plain one could turn a negative number into a huge one.
    return std::cmp_greater_equal(value, least) && std::cmp_less_equal(value, most);
}

// Returns the first fault as a literal that nobody has to free, or null when the group can be
// used.
const char* faultOf(const MergeCardGroup& group)
{
    // The number stated in the group's row must agree with the cards actually found for it.
    if (group.cards.size() != cardsInGroup || group.cardTotal != cardsInGroup)
        return "a group must have nine cards";
    if (!isWithin(group.rewards.size(), 1, 3))
        return "a group must have one to three rewards";
    // The order of the rows counts too: ids 1, 2, 4 fail at the third card, and so do 2, 1, 3 at
    // the first. In an accepted group a card's index is its id minus one.
    for (int id = 0; const MergeCard& card : group.cards) {
        if (card.id != ++id || !isWithin(card.stars, 1, mostStars) || card.weight < 1)
            return "the cards of a group must have the ids 1 to 9, one to five stars and a weight";
    }
    return nullptr;
}

const char* faultOf(const CardSet& set)
{
    constexpr int mostCardsInPack = 6, longestSeason = 10'000;
    // Keys of a map are sorted and unique, so a first id of 1 and a last id equal to the count
    // leave no room for a gap. Ids 1, 2, 4 fail because 4 is not 3.
    if (set.groups.empty() || set.groups.begin()->first != 1 || set.groups.rbegin()->first != std::ssize(set.groups))
        return "the groups must have the ids 1, 2, 3 and so on";
    // One such card anywhere in the album is enough; a group may have none.
    bool hasFirstStage = false;
    for (const auto& [id, group] : set.groups) {
        if (const char* fault = faultOf(group))
            return fault;
        hasFirstStage |= std::ranges::count(group.cards, 1, &MergeCard::stage) > 0;
    }
    if (!hasFirstStage)
        return "no card has stage 1";
    if (!isWithin(set.season.firstAlbumRewards.size(), 1, 4) || !isWithin(set.season.laterAlbumRewards.size(), 1, 4))
        return "the album must have one to four rewards";
    if (set.chests.size() < 3 || !isWithin(set.season.days, 1, longestSeason))
        return "the season needs its days and three chests";
    const auto fits = [](const MergeCardPackage& pack) { return isWithin(pack.cardCount, 1, mostCardsInPack); };
    // The grade serves directly as an index into the packs, so their number must match exactly.
    if (set.packs.size() != MergeCardPackage::gradeCount || !std::ranges::all_of(set.packs, fits))
        return "there must be four packs of one to six cards";
    return nullptr;
}

}

CardSet CardSet::read(const MergeCardCfgFile& files)
{
    CardSet set { .activityLanguage = files.activityLanguage, .groupAndCardLanguage = files.groupAndCardLanguage };
    readSeason(kivcore::readJsonFile(files.season), set);
    for (const Columns& row : rowsOf(files.groups)) {
        const MergeCardGroup group = groupOf(row);
        // A row replaces the whole group of that id, cards included. Groups must therefore be read
        // before cards, and the last of two rows with the same id wins.
        set.groups[group.id] = group;
    }
    for (const Columns& row : rowsOf(files.cards)) {
        const MergeCard card = cardOf(row, files.groupAndCardLanguage);
        // A card with an unknown group id creates a group without rewards here, which makes the
        // checks reject the set.
        set.groups[card.groupId].cards.push_back(card);
    }
    // The JSON value is named in the loop's head so that it outlives the loop; array_items() only
    // refers to a list inside it.
    for (const Json packs = kivcore::readJsonFile(files.packs); const Json& pack : packs["卡包"].array_items())
        set.packs.push_back(packOf(pack));
    // These limits are not checked, so the map may be empty or lack some star counts.
    for (Columns row : rowsOf(files.newCardLimits))
        set.duplicateLimits[kivcore::leadingInt(row["星级"])] = kivcore::leadingInt(row["重复上限"]);

    const char* fault = faultOf(set);
    if (!fault)
        return set;
    os::log(os::LogError, "cards", std::string("The card set is not used: ") + fault);
    // An empty set has no groups, which is how MergeCardSystem recognises that it must not open
    // anything.
    return {};
}

}
