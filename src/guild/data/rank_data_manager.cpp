/*
 * Saves and restores the four leaderboards as one JSON object, with three keys for each list: the
 * own rank, the size and the rows.
 */
#include "src/guild/data/rank_data_manager.h"

namespace guild {

namespace {

struct RankKeys {
    const char* ownRank;
    const char* size;
    const char* rows;
};

}

// Reading and writing both go through here, so they use the same keys.
template <typename Visit> void RankDataManager::forEachList(Visit visit)
{
    visit(globalUserRankList, RankKeys { "0", "4", "8" });
    visit(regionalUserRankList, RankKeys { "1", "5", "9" });
    visit(globalGuildRankList, RankKeys { "2", "6", "a" });
    visit(regionalGuildRankList, RankKeys { "3", "7", "b" });
}

RankDataManager::RankDataManager() : StoredDocument("guild_rank_data_20240508165006", Place::File)
{
    forEachList([object = stored()](auto& list, RankKeys keys) {
        // Set before the rows, since addRow compares with it to mark the own row.
        list.ownRank = object[keys.ownRank].int_value();
        for (const Json& row : object[keys.rows].array_items()) {
            // The stored size caps the rows: with size 2 and 3 rows, the third is dropped.
            if (list.realSize() < object[keys.size].int_value())
                list.addRow(list.realSize() + 1).updateWithJson(row);
        }
    });
}

json11::Json::object RankDataManager::contents()
{
    Json::object object;
    forEachList([&](const auto& list, RankKeys keys) {
        Json::array rows;
        for (const auto& row : list)
            rows.push_back(row->toJsonObject());
        object[keys.ownRank] = list.ownRank;
        object[keys.size] = list.realSize();
        object[keys.rows] = std::move(rows);
    });
    return object;
}

}
