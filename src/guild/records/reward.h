// What the guild server hands out.
#pragma once

#include "platform/base/json.h"

#include <vector>

namespace guild {

inline constexpr int rewardTypeCount = 16;
inline constexpr int coinRewardType = 0;

struct Reward {
    int type = 0; // the numbers of kiv_service::ResourceType
    int count = 0; // minutes for the unlimited kinds

    bool operator==(const Reward&) const = default;
};

enum class E_Player_GetRewardType {
    None = 0,
    HelpGiven = 2,
    EnergyClaim = 3,
    GiftPurchase = 5,
    GiftClaim = 10,
    TeamTreasure = 20
};

struct RewardPackage {
    std::vector<Reward> rewards;
    E_Player_GetRewardType source = E_Player_GetRewardType::None;
};

json11::Json RewardArray2Json(const std::vector<Reward>& list);
void FillRewardArrayFromJson(std::vector<Reward>& list, const json11::Json& value); // appends

}
