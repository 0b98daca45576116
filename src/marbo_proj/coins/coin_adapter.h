// Every coin that the player gains or spends goes through here, and is reported to the analytics and the daily tasks.
#pragma once

#include "src/marbo_proj/coins/coin_system.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

// Two calls pass this object on as delegate: prepareData to the record, for saves and changes, and
// setUp to the bar, for opening the shop.
class z5CoinAdapter : public z5Module, public ICoinFeature, private CoinSystemDelegate {
public:
    void prepareData() override;
    void setUp() override { coins.setUp(this); }
    // Needed before the home tab is shown, since the bar is loaded only when it has a parent.
    void setPosNodes(const z5PosNodes& nodes) override { coins.setNodes(nodes.home.coinBar); }
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // --- ICoinFeature -------------------------------------------------------------------------------------------------
    void addCoin(int count, z5GameEventPlacement placement, bool byVideo) override;
    void addCoinsInFlight(int count) override { coins.addCoinsInFlight(count); }
    vestra::Vec2 getCoinBarPos() override { return coins.getBarPos(); }
    void applicationDidLaunch() override;
    void updateCoinUI() override { coins.updateCoinUI(); }
    std::optional<Task> createTaskWhenGameQuit(const z5GamePlayData& playData) override;

private:
    // --- CoinSystemDelegate -------------------------------------------------------------------------------------------
    void showPurchaseLayer() override { feature<IAPStoreFeature>().showPurchaseLayer(); }
    // Writes the data centre's whole document, later; the record itself writes nothing while it
    // has a delegate.
    void saveData() override { z5DataCenter::getInstance()->saveDataDelay(); }
    void onCoinChange(int oldCoin, int newCoin) override;

    // Finishes the task only when the flight reports its end.
    void flyInWinCoins(int count, TaskPtr task);

    CoinSystem coins;
    // Null until prepareData has run.
    Inf_data_Coin* balance = nullptr; // Part of `coins`.
    vestra::Lifetime lifetime;
};

}
