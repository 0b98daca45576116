/*
 * Keeps a window's coin and life bars in step with the delegate. The rows from addTo() store each
 * bar when the scene reports it; refresh() and the countdown then write to those stored bars.
 */
#include "src/marbo_game/phases/wallet_bars.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/common/scene_helpers.h"

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using kivutils::ScriptTable;
using vestra::Node;

namespace z5 {

ScriptTable WalletBars::addTo(ScriptTable table, Node* shopParent, const std::string& countdownKey)
{
    // Held weakly, so that a row kept by the scene does not keep the shop's parent alive.
    auto openShop = [this, parent = vestra::Weak(shopParent)] { delegate.showPurchaseLayer(parent.get()); };
    const ScriptTable rows {
        { "金币栏",
            [this](const ScriptScene& bar) {
                coinBar = bar;
                bar.set("P-持有金币数", delegate.getCoinCount());
            } },
        { "生命栏",
            [this](const ScriptScene& bar) {
                lifeBar = bar;
                refreshLives();
            } },
        { "绑定节点", "倒计时", [this, countdownKey](const ScriptCall& call) { countDown(call.node, countdownKey); } },
        { "金币栏点击", openShop },
        { "生命栏点击", openShop },
    };
    table.insert(table.end(), rows.begin(), rows.end());
    return table;
}

void WalletBars::refresh()
{
    if (coinBar) {
        coinBar.set("P-持有金币数", delegate.getCoinCount());
        coinBar.run("金币数更新");
    }
    if (lifeBar)
        refreshLives();
}

void WalletBars::refreshLives()
{
    const GamePropLifeInfo lives = delegate.getLifeInfo();
    // Remembered so that countDown() can tell when the number has changed.
    shownLifeCount = lives.lifeCount;
    setLifeVariables(lifeBar, lives);
    lifeBar.run("更新生命数");
}

void WalletBars::countDown(Node* label, const std::string& key)
{
    kivutils::nowAndEvery(1, label, key, [this, label] {
        const GamePropLifeInfo lives = delegate.getLifeInfo();
        kivutils::setKivLabelOrLabelString(label, lives.countdownText());
        // The label is rewritten on every tick, the life bar only on a change: while 4 is shown, a
        // tick that finds 5 refreshes it.
        if (lives.lifeCount != shownLifeCount)
            refreshLives();
    });
}

}
