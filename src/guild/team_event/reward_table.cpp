/*
 * Reads the kinds of reward from a CSV file into a map by id, which getItem and the sorting by
 * chest grade then use.
 */
#include "src/guild/team_event/reward_table.h"

#include "src/kiv_core/formats/lib_csv.h"

#include <algorithm>

namespace guild {

void RewardTable::setUp(const std::string& file)
{
    zaroz::LibCsv table;
    table.setUp({ .path = file });
    table.read();
    // Row 0 gives no item. If an id occurs twice, the later row replaces the earlier.
    for (int row = 1; row < std::ssize(table.getCol("奖励物ID")); ++row) {
        items[table.getInt(row, "奖励物ID")] = {
            .name = table.getString(row, "奖励物名"),
            .picture = table.getString(row, "奖励物图片"),
            .plist = table.getString(row, "奖励物Plist"),
            .type = table.getString(row, "类型"),
            .chestOrders = { table.getInt(row, "宝箱1顺序"), table.getInt(row, "宝箱2顺序"), table.getInt(row, "宝箱3顺序") },
        };
    }
}

const RewardTable::Item& RewardTable::getItem(int type) const
{
    static const Item unknown;
    const auto item = items.find(type);
    return item == items.end() ? unknown : item->second;
}

void RewardTable::sortRewardsByOrder(std::vector<Reward>& rewards, int grade) const
{
    // Grade 2 reads chestOrders[1]. Other grades leave the order as it is. Unknown kinds have
    // place 0 and so come before those with positive places; equal places keep their order.
    if (grade >= 1 && grade <= 3)
        std::ranges::stable_sort(rewards, {}, [&](const Reward& reward) { return getItem(reward.type).chestOrders[grade - 1]; });
}

}
