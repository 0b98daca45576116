/*
 * Loads, changes and saves the coin record. Each change goes through setCoin or setIsDonate, which
 * save at once, either through the delegate or under the record's own key.
 */
#include "src/marbo_proj/coins/coin_data.h"

#include "platform/engine/file/user_defaults.h"

#include <algorithm>
#include <limits>

namespace z5 {

namespace {
constexpr const char* ownCoinKey = "2024_12_20_11_13_CoinData";
}

void Impl_data_Coin::initBySelf() { initWithData(vestra::UserDefaults::getInstance()->getStringForKey(ownCoinKey)); }

void Impl_data_Coin::initWithData(const std::string& text)
{
    stored.initWithString(text);
    // A missing key keeps the current value, and a negative one becomes 0.
    coin = std::max(stored.getIntegerForKey("coin", coin), 0);
    donate = stored.getBoolForKey("isDonate", donate);
}

std::string Impl_data_Coin::dumpData()
{
    stored.setIntegerForKey("coin", coin);
    stored.setBoolForKey("isDonate", donate);
    return stored.dumpString();
}

// The gain is cut to the room left, so the sum cannot overflow: 10 below the largest int, adding
// 50 adds 10.
void Impl_data_Coin::addCoin(int delta) { setCoin(coin + std::min(delta, std::numeric_limits<int>::max() - coin)); }

void Impl_data_Coin::setCoin(int count)
{
    const int old = std::exchange(coin, std::max(count, 0));
    if (delegate)
        delegate->onCoinChange(old, coin);
    saveData();
}

void Impl_data_Coin::setIsDonate()
{
    donate = true;
    saveData();
}

void Impl_data_Coin::saveData()
{
    if (delegate)
        delegate->saveData();
    else
        vestra::UserDefaults::getInstance()->setStringForKey(ownCoinKey, dumpData());
}

}
