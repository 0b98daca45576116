// The boosters as a module of the level: counts them, reports every change, sends them to the board, and takes those that
// were chosen before the level when it starts.
#pragma once

#include "src/marbo_game/boosters/booster_buttons.h"
#include "src/marbo_game/boosters/booster_popups.h"
#include "src/marbo_game/boosters/booster_stock.h"

namespace z5 {

class z5GamePropAdapter : public LevelModule, private GamePropDelegate {
public:
    using Assets = std::vector<z5GameAssetType>;

    void prepareData(z5GameDataCenter& dataCenter) override { dataCenter.setPropsDat(&stock); }
    void onStart(const z5GameStartParams&) override;
    void onPause() override { propSystem.destoryAllButtonTip(); }
    void onFail(const z5GameOverParams&) override { onLevelOver(); }
    void onSucceed(const z5GameOverParams&) override { onLevelOver(); }
    void onUserBreak(const z5GameOverParams&) override { onLevelOver(); }
    void onQuit() override;
    void updateCoinUI() override;
    void updateLifeUI() override { popups.updateLifeUI(); }

    // --- The stock ----------------------------------------------------------------------------------------------------
    int getPropCount(z5GameAssetType asset) const { return stock.getCount(costType(asset)); }
    GamePropInfo getPropInfo(z5GameAssetType asset) const { return getPropInfo(costType(asset)); }
    Assets getUnlockProps() const;
    z5GameAssetType randomOneUnlockProp() const; // of those with a button; none before they open
    void addPropCount(z5GameAssetType asset, int count, z5GameEventPlacement placement, bool fromVideo);
    void addPropSecond(z5GameAssetType asset, int seconds, z5GameEventPlacement placement, bool fromVideo);
    void clearInfinityProp();

    // --- Before a level. A booster with a running period counts as chosen ---------------------------------------------
    Assets getPrelevelItemSelectVector() const;
    void setPrelevelItemSelectVector(const Assets& assets);
    void setPrelevelItemByAd(); // a video has paid for one of each
    bool isPrePropContain(z5GameAssetType asset) const; // chosen, or in use

    // Whether it works in this level without being taken from the stock, because it or its twin was taken along.
    bool isInUse(ItemType type) const;

    // --- In a level ---------------------------------------------------------------------------------------------------
    GamePropSystem& buttons() { return propSystem; }
    void showAddBottleWnd(Done onBought) { popups.createAddBottlePopup(std::move(onBought)); }
    void openContainerByVideo(std::function<void(bool opened)> onResult);
    void addCoinsByContainerProp(int coins) { host().addCoin(coins, z5GameEventPlacement::container); }

private:
    GamePropInfo getPropInfo(ItemType type) const override;
    void onClickButton(ItemType type) override;
    void onDestoryNoArrowTip() override;

    void checkFirstLaunchGiftPropCountsEvent();
    void takePrelevelBoosters();
    void addOneOfEachPrelevel(int count);
    void onLevelOver();
    void offerToBuy(ItemType type);
    void useMagicBar();
    void consume(ItemType type);
    void changeCount(ItemType type, int count, bool fromVideo);
    void report(z5GameEventPlacement placement, bool fromVideo, const z5GameDelegate::EventItems& items) const;

    z5_data_props stock { [this] { saveData(); } };
    GamePropSystem propSystem { *this, nodes };
    BoosterPopups popups { params, nodes };
    Assets chosen;
    bool isChosenByVideo = false;
    bool isSwapping = false; // the buttons wait for the player to pick a bottle
    vestra::Lifetime life;
};

}
