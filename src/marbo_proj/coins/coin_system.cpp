/*
 * Ties the coin record to a bar that exists only while it is shown. The bar's figure is worked out
 * anew from the balance and the coins in flight.
 */
#include "src/marbo_proj/coins/coin_system.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_proj/rewards/flights.h"
#include "src/zaroz/scene/zappet_compt.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

namespace z5 {

namespace {
constexpr const char* coinBarFile = "Z5P_金币模块_收集栏_金币栏.quendo";
}

Inf_data_Coin* CoinSystem::getDataInterface(CoinSystemDelegate* owner)
{
    if (!owner) {
        data.initBySelf();
        return nullptr;
    }
    data.setDelegate(owner);
    return &data;
}

bool CoinSystem::checkAndDonate()
{
    if (data.isDonate())
        return false;
    // Marked and saved before the caller books the gift, so a second call returns false.
    data.setIsDonate();
    return true;
}

void CoinSystem::showCoinSystem()
{
    // With a bar already there, or no parent for it, this only refreshes the figure.
    if (zaroz::CoreNode* loaded = anchor && !bar ? zaroz::loadCoreNode(coinBarFile) : nullptr) {
        bar = loaded;
        loaded->onClickTag = [owner = delegate](int) {
            if (owner)
                owner->showPurchaseLayer();
        };
        loaded->setAnchorPoint({ 0.5F, 0.5F });
        loaded->setPosition(anchor->getContentSize().width / 2, anchor->getContentSize().height / 2);
        anchor->addChild(loaded, 0, coinBarFile);
    }
    updateCoinUI();
}

void CoinSystem::updateCoinUI()
{
    // Spending during a flight can leave less than is in flight: 30 minus 50 shows 0.
    if (bar)
        kivutils::setKivLabelOrLabelString(bar->getNode("金币数"), std::to_string(std::max(data.getCoin() - coinsInFlight, 0)));
}

void CoinSystem::addCoinsInFlight(int count)
{
    coinsInFlight += count;
    updateCoinUI();
    // A negative count means that coins have landed, so the bar jumps only then.
    if (bar && count < 0)
        bar->playAnimation("跳动");
}

void CoinSystem::destoryCoinSystem()
{
    if (!bar)
        return;
    std::exchange(bar, nullptr)->removeFromParent();
    _LibTexture.removeTexture("Z5P_金币模块_图片资源.plist", true);
}

vestra::Vec2 CoinSystem::getBarPos() const { return flightTargetOf(anchor.get()); }

}
