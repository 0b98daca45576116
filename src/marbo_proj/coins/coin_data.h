// The player's coins, and whether the gift for new players has been made.
#pragma once

#include "src/kiv_core/json/json11_utils.h"
#include "src/marbo_proj/services/data_center.h"

namespace z5 {

class CoinSystemDelegate : public vestra::Watchable {
public:
    virtual void showPurchaseLayer() = 0;
    virtual void saveData() = 0;
    virtual void onCoinChange(int oldCoin, int newCoin) = 0; // Called before the save.

protected:
    ~CoinSystemDelegate() = default;
};

using Inf_data_Coin = CoinSection;

class Impl_data_Coin : public Inf_data_Coin {
public:
    void setDelegate(CoinSystemDelegate* owner) { delegate = owner; }
    void initBySelf(); // Without a delegate the record is stored under a key of its own.
    void initWithData(const std::string& text) override;
    std::string dumpData() override;

    // The balance stays between 0 and the largest int.
    int getCoin() const override { return coin; }
    void addCoin(int delta) override;
    void setCoin(int count) override;

    bool isDonate() const { return donate; }
    void setIsDonate();

private:
    void saveData();

    int coin = 0;
    bool donate = false;
    vestra::Watched<CoinSystemDelegate> delegate;
    zaroz::Json11Utils stored; // Keeps the keys that this version does not know.
};

}
