// What goes through a reward screen: the rewards, the kind of screen, and what is told while they fly to the player.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace kivcomps {

struct PropRewardData {
    std::string type; // "金币" or "道具"
    int count = 0; // of a time-limited reward: its seconds
    bool isLimited = false;
    std::string plistName, iconName;
    int isCoin = 0;
};

struct CollectRewardItem_st {
    PropRewardData reward;
    int batch = 1;
    int order = 0; // scenes name the item's nodes by it
    int endX = 0, endY = 0; // where it flies to, in the world
};
using RewardItems = std::vector<CollectRewardItem_st>;

enum class CollectMess {
    PropCollectRewardEnd = 1, // a prop has arrived
    CoinReachCollectEnd = 2, // one of the coins has
    CoinCollectRewardEnd = 3, // all coins have
    AllCollectRewardEnd = 4, // everything has
};
using CollectCallback = std::function<void(CollectMess, PropRewardData)>;

enum class CollectType {
    CoinsCollect = 1,
    GrantCollectOtherPos = 2, // shown with a treasure box, collected elsewhere
    GrantCollectSamePos = 3,
    OnlyCollect = 4, // in groups by their batch
};

enum class ETreasureBoxType { NoBox, BoxLevel1, BoxLevel2, BoxLevel3, BoxLevel4, BoxLevel5 };

struct CollectTaskSet_st {
    ETreasureBoxType boxType = ETreasureBoxType::NoBox;
    CollectType collectType = CollectType::GrantCollectOtherPos;
    CollectCallback callback;
};

}
