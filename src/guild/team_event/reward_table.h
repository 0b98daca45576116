// The name and picture of each kind of reward, which the server knows only by number.
#pragma once

#include "src/guild/records/reward.h"

#include <array>
#include <unordered_map>

namespace guild {

class RewardTable {
public:
    struct Item {
        std::string name, picture, plist, type;
        std::array<int, 3> chestOrders {}; // Its place among the rewards of each grade of chest.
    };

    void setUp(const std::string& file = "公会系统_活动_奖励物列表.csv");
    const Item& getItem(int type) const; // Empty for an unknown kind.
    void sortRewardsByOrder(std::vector<Reward>& rewards, int grade) const; // The grades are 1 to 3.

private:
    std::unordered_map<int, Item> items;
};

}
