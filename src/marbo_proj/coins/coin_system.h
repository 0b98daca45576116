// The coin record, and the bar on the home page that shows the balance and opens the shop.
#pragma once

#include "src/marbo_proj/coins/coin_data.h"
#include "src/zaroz/scene/core_node.h"

namespace z5 {

class CoinSystem {
public:
    Inf_data_Coin* getDataInterface(CoinSystemDelegate* owner); // Without an owner the record loads itself; the result is null.
    void setUp(CoinSystemDelegate* owner) { delegate = owner; }
    void setNodes(vestra::Node* barParent) { anchor = barParent; }
    bool checkAndDonate(); // True once in a player's life.

    void showCoinSystem();
    void updateCoinUI();
    void addCoinsInFlight(int count); // They are booked already, but the bar leaves them out until they have landed.
    void destoryCoinSystem();
    vestra::Vec2 getBarPos() const;

private:
    Impl_data_Coin data;
    int coinsInFlight = 0;
    vestra::Watched<CoinSystemDelegate> delegate;
    vestra::Weak<vestra::Node> anchor;
    vestra::Weak<zaroz::CoreNode> bar;
};

}
