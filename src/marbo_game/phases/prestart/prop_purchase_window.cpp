/*
 * Offers a single booster and pays out before it reports: by coins or by video, the count goes up
 * first and onBought follows, since its receiver reads the new count.
 */
#include "src/marbo_game/phases/prestart/prop_purchase_window.h"

#include "platform/engine/scene/node.h"
#include "src/marbo_game/phases/prestart/start_window.h"

using kivutils::ScriptScene;

namespace z5 {

void PropPurchaseWindow::open(vestra::Node* parent, PrestartPropType type)
{
    // The notifications of the two buying buttons begin with this name: for hammer, 锤子_购买按钮点击.
    const std::string name = prestartPropName(type);
    const kivutils::ScriptTable table {
        { "按钮组",
            [this, type, name](const ScriptScene& buttons) {
                buttons.set("P-道具购买所需金币数", delegate.getOnePropInfo(type).price);
                buttons.set("P-道具类型", name);
            } },
        { "道具展示节点",
            [name](const ScriptScene& display) {
                display.set("P-道具数", 1);
                display.set("P-道具类型", name);
            } },
        { name + "_购买按钮点击", [this, type] { buyWithCoins(type); } },
        { name + "_广告按钮点击", [this, type] { buyWithVideo(type); } },
        { "道具购买弹窗关闭", [this] { close(); } },
    };
    close();
    window
        = ScriptScene::open(parent, "JRQ_游戏开始前模块_弹窗_道具购买.quendo", wallet.addTo(table, parent, "收集栏生命倒计时"));
    window.set("P-道具类型", name);
    window.set("P-是否有生命", !delegate.getVariants().hasLeanLayout());
    window.run("道具购买弹窗初始化");
}

void PropPurchaseWindow::buyWithCoins(PrestartPropType type)
{
    const int price = delegate.getOnePropInfo(type).price;
    if (delegate.getCoinCount() < price)
        return delegate.showPurchaseLayer(window.node()->getParent());
    close();
    delegate.saveTogether([&] {
        delegate.consumeCoinByWinstreak(price);
        delegate.addOnePropCount(type, 1);
    });
    onBought(type);
}

// A reward that comes late is still the player's, but it must not close a window that was opened since.
void PropPurchaseWindow::buyWithVideo(PrestartPropType type)
{
    // If the player closes the hammer offer and opens the one for addTime, a late hammer reward
    // finds another node, leaves that window open and still adds a hammer. So it is tied to
    // lifetime, not to one opening of the window.
    delegate.tryShowPropVideoAD(lifetime.guard([this, type, asking = vestra::Weak(window.node())] {
        if (asking.get() == window.node())
            close();
        delegate.addOnePropCount(type, 1);
        onBought(type);
    }));
}

}
