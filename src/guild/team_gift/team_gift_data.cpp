/*
 * Holds the fixed contents of the three packs and makes the texts and icon names that show them.
 * loadGiftData() fills the table, and buyersGoods() flattens one pack into pairs of type and
 * amount, which a purchase then grants one by one. The functions at the end depend on nothing but
 * their argument.
 */
#include "src/guild/team_gift/team_gift_data.h"

#include "src/guild/core/dorl_func.h"

#include <fmt/core.h>

namespace guild {

namespace {

using Resource = E_Reward_Resource_Type;

AmountProp counted(Resource type, int amount) { return { type, amount, getIconName(type), propsPlist }; }

// Carries no duration of its own, since one timePropMinutes serves all timed goods of a pack.
TimeProp timed(Resource type) { return { type, getIconName(type), propsPlist }; }

}

// Gold gives eight pairs: 12000 coins, 180 minutes of lives, 6 hammers, 12 wands, 6 clocks and
// three timed boosters of 60 minutes each.
std::vector<std::pair<E_Reward_Resource_Type, int>> Gift::buyersGoods() const
{
    std::vector<std::pair<Resource, int>> goods { { Resource::Coin, coins } };
    if (unlimitedLifeMinutes > 0)
        goods.emplace_back(unlimitedLifeKind == 1 ? Resource::Life : Resource::UnlimitedLife, unlimitedLifeMinutes);
    for (const AmountProp& prop : amountProps)
        goods.emplace_back(prop.type, prop.amount);
    for (const TimeProp& prop : timeProps)
        goods.emplace_back(prop.type, timePropMinutes);
    return goods;
}

// The table does not depend on the server, so that a pack that is paid for can always be granted.
void TeamGiftData::loadGiftData()
{
    const auto boosters = [](int amount) { // The second half of the swaps stands for a fourth booster, which no level has.
        return std::vector { counted(Resource::Hammer, amount), counted(Resource::MagicWand, 2 * amount),
            counted(Resource::Clock, amount) };
    };
    const std::vector timedBoosters { timed(Resource::UnlimitedBasket), timed(Resource::UnlimitedMagicHat),
        timed(Resource::UnlimitedBox) };
    gifts[GIFT_TYPE::Gold] = { .id = "gold",
        .productId = "grommelix.teamgift.gold",
        .price = 19.99F,
        .coins = 12000,
        .unlimitedLifeMinutes = 180,
        .amountProps = boosters(6),
        .timeProps = timedBoosters,
        .memberUnlimitedLifeMinutes = 60,
        .timePropMinutes = 60 };
    gifts[GIFT_TYPE::Silver] = { .id = "silver",
        .productId = "grommelix.teamgift.silver",
        .price = 9.99F,
        .coins = 5500,
        .amountProps = boosters(3),
        .timeProps = timedBoosters,
        .memberUnlimitedLifeMinutes = 30,
        .timePropMinutes = 30 };
    gifts[GIFT_TYPE::Bronze] = { .id = "bronze",
        .productId = "grommelix.teamgift.bronze",
        .price = 4.99F,
        .coins = 2500,
        .amountProps = boosters(1),
        .timeProps = timedBoosters,
        .memberUnlimitedLifeMinutes = 15,
        .timePropMinutes = 15 };
}

std::string getIconName(E_Reward_Resource_Type type)
{
    // The list is indexed by the type's number, so it must keep the order of the enum. A number
    // beyond it gives an empty name.
    constexpr const char* icons[]
        = { "", "", "通用资源_道具_外部道具3.png", "通用资源_道具_内部道具3.png", "通用资源_道具_内部道具4.png",
              "通用资源_道具_外部道具2.png", "通用资源_道具_外部道具1.png", "通用资源_道具_内部道具2.png",
              "通用资源_道具_内部道具1.png", "tu_prop_9.png", "tu_prop_9.png", "tu_prop_9.png", "通用资源_道具_体力_无限.png",
              "通用资源_道具_外部道具1.png", "通用资源_道具_外部道具2.png", "通用资源_道具_外部道具3.png" };
    const auto index = static_cast<size_t>(type);
    return index < std::size(icons) ? icons[index] : "";
}

std::string coin_with_spaces(int coins)
{
    std::string text = std::to_string(coins);
    // Works from the end, so the positions still to come stay right: 1234567 becomes 1234 567 and
    // then 1 234 567. With three digits the loop does not start.
    for (auto position = std::ssize(text) - 3; position > 0; position -= 3)
        text.insert(static_cast<size_t>(position), " ");
    return text;
}

std::string format_price(double price)
{
    std::string text = fmt::format("{:.2f}", price);
    // 20.00 shrinks to 20. and then to 20, while 19.99 stays. The point stops the removal, so the
    // zeros of 100 are kept.
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.'))
        text.pop_back();
    return text;
}

std::string _getOverTimeFormat(int64_t secondsLeft)
{
    // A negative value would turn into a huge one in the unsigned cast below.
    secondsLeft = std::max<int64_t>(secondsLeft, 0);
    const DorlFunc::TimeParts left = DorlFunc::getCountDownTime(static_cast<uint64_t>(secondsLeft));
    if (left.day >= 4)
        return "3 days";
    return left.day > 0 ? fmt::format("{}d {}h", left.day, left.hour) : DorlFunc::toClockString(secondsLeft);
}

}
