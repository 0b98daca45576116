// The three packs of the team gift offer, and how their numbers are written.
#pragma once

#include "src/guild/core/guild_system_delegate.h"

#include <vector>

namespace guild {

enum class GIFT_TYPE { Gold, Silver, Bronze };

struct AmountProp {
    E_Reward_Resource_Type type {};
    int amount = 0;
    std::string icon, iconPlist;
};

struct TimeProp {
    E_Reward_Resource_Type type {};
    std::string icon, iconPlist;
};

struct Gift {
    std::vector<std::pair<E_Reward_Resource_Type, int>> buyersGoods() const; // In the order in which they are granted.

    std::string id, productId;
    float price = 0; // In dollars.
    int coins = 0;
    int unlimitedLifeMinutes = 0;
    int unlimitedLifeKind = 0; // With 1 the minutes are granted as lives.
    std::vector<AmountProp> amountProps {};
    std::vector<TimeProp> timeProps {};
    int memberUnlimitedLifeMinutes = 0;
    int timePropMinutes = 0;
    bool purchased = false;
    int packSlotHidden = 0;
};

struct TeamGiftData {
    void loadGiftData();
    Gift getGift(GIFT_TYPE grade) const { return gifts.at(grade); }

    std::map<GIFT_TYPE, Gift> gifts;
};

inline constexpr const char* propsPlist = "通用资源_道具.plist";

std::string getIconName(E_Reward_Resource_Type type); // Empty for coins and lives.
std::string coin_with_spaces(int coins);
std::string format_price(double price);
std::string _getOverTimeFormat(int64_t secondsLeft);

}
