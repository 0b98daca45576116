// What the shop asks of the game around it.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/node.h"

namespace z5 {

class PurchaseLayerControlDelegate : public vestra::Watchable {
public:
    using Callback = std::function<void()>;

    virtual int getCoin() = 0;
    virtual double getUTC() = 0; // Seconds since 1970.
    virtual void saveData() = 0;
    virtual void gotoMainTab() = 0;

    // When `completion` is called with true, the goods have been granted and the product is marked as bought.
    virtual void startPurchase(const std::string& productId, vestra::Node* parent, std::function<void(bool)> completion) = 0;

    // --- Where bought goods fly, in the world; (-1, -1) when that place is not on the screen --------------------------
    virtual vestra::Vec2 getPos4MetaGame() = 0;
    virtual vestra::Vec2 getPos4LifeColl() = 0;
    virtual vestra::Vec2 getPos4CoinColl() = 0;

    // --- Coins without money, for a page that offers them -------------------------------------------------------------
    virtual void tryShowVideoAD(Callback rewarded, Callback failed, Callback noVideo) = 0;
    virtual void onGameCoinApplyByFree(int count) = 0;
    virtual void onGameCoinApplyByAD(int count) = 0;

protected:
    ~PurchaseLayerControlDelegate() = default;
};

}
