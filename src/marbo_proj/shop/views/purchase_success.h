// Shows what the player has just bought, and lets it fly to its counters. The goods have been granted before.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_proj/shop/catalogue.h"
#include "src/marbo_proj/shop/shop_delegate.h"

#include <array>

namespace z5 {

class IAPSucessProcess : public vestra::Node {
public:
    // It lies above everything in the running scene, and removes itself when the last flight has ended.
    static void create(const GoodsInfo& goods, PurchaseLayerControlDelegate* host);
    IAPSucessProcess(const GoodsInfo& goods, PurchaseLayerControlDelegate* host);

private:
    struct Slot {
        vestra::Weak<vestra::Node> light, numberA, numberB;
        vestra::Weak<vestra::Sprite> picture;
    };

    void open(const std::string& file);
    kivutils::ScriptTable answers();
    void setRewardInfo();
    void acceptItems();

    const ItemInGoods coins;
    std::vector<ItemInGoods> bonusItems; // No more than there are slots.
    const vestra::Watched<PurchaseLayerControlDelegate> delegate;
    kivutils::ScriptScene scene, coinScene;
    vestra::Weak<vestra::Node> coinNode;
    std::array<Slot, 8> slots;
    bool isFlying = false;
};

}
