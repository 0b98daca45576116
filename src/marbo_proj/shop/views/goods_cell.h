// One goods with its buy button: a row of the shop page, or a page of the banner. Its scene is centred on its origin.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_proj/shop/catalogue.h"
#include "src/marbo_proj/shop/shop_delegate.h"
#include "src/marbo_proj/shop/views/page_view.h"

namespace z5 {

class IAPCtlShopItem : public PageViewCell {
public:
    // `onBought` runs after a purchase, and may remove the cell.
    IAPCtlShopItem(GoodsInfo goods, PurchaseLayerControlDelegate* host, std::function<void()> onBought);

    const vestra::Size& getSize() const { return goods.size; }
    void setCentre(vestra::Vec2 centre);

private:
    void initUI();
    void buy();

    const GoodsInfo goods;
    const vestra::Watched<PurchaseLayerControlDelegate> delegate;
    const std::function<void()> onBought;
    kivutils::ScriptScene scene;
};

using VariableValues = std::map<std::string, std::string>;

VariableValues cellVariables(const GoodsInfo& goods);
VariableValues bonusAreaVariables(const GoodsInfo& goods, const IAPConf& pictures); // Of the scene that is embedded in a bundle.

void answerTap(const char* sound); // With this sound and a short vibration.

}
