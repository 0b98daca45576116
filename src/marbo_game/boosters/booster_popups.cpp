/*
 * Opens the purchase windows for a booster and for an extra bottle, fills their variables and
 * connects their buttons to payment. Coin purchases of both kinds go through buy(), which opens
 * the shop or charges the price and delivers; a video purchase delivers from the reward callback
 * of the ad. Opening a window pauses the game, close() resumes it, and discard() leaves it as it
 * is. The handles of the coin and life bars are kept as members, so that later updates can write
 * to the open window.
 */
#include "src/marbo_game/boosters/booster_popups.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/marbo_game/common/scene_helpers.h"

using kivutils::ScriptScene;

namespace z5 {
namespace {

constexpr char initializePropPopup[] = "道具购买弹窗初始化";

}

void BoosterPopups::createPropPopup(const GamePropInfo& booster, Purchase purchase)
{
    const auto fillButton = [booster](const ScriptScene& button) {
        button.set("P-道具类型", booster.name);
        button.set("P-购买按钮数量", 1);
        button.set("P-道具购买所需金币数", booster.price);
    };
    const auto fillDisplay = [booster](const ScriptScene& display) {
        display.set("P-道具类型", booster.name);
        display.set("P-道具数", booster.amount);
    };
    const auto takeCoinBar = [this](const ScriptScene& bar) {
        coinBar = bar;
        showCoins();
    };
    const auto takeLifeBar = [this](const ScriptScene& bar) {
        lifeBar = bar;
        showLives();
    };
    // The names of the two purchase events begin with the name of the booster, so for Refresh they
    // are 刷新_广告按钮点击 and 刷新_购买按钮点击. The handlers copy the purchase and the price, because they run
    // after this method has returned.
    propPopup = ScriptScene::openOnce(nodes.popupLayer.get(), "JRQ_道具模块_弹窗_道具购买.quendo",
        {
            { "购买按钮", fillButton },
            { "道具展示节点", fillDisplay },
            { "收集栏_金币栏", takeCoinBar },
            { "JRQ_道具模块_收集栏_生命栏", takeLifeBar },
            { "绑定节点", "倒计时", &countdown },
            { "金币栏点击", [this] { level.gameDelegate->showPurchaseLayer(nodes.popupLayer.get()); } },
            { "生命栏点击", [this] { level.gameDelegate->showMoreLifeLayer(nodes.popupLayer.get()); } },
            { "关闭按钮点击", [this] { close(propPopup); } },
            { booster.name + "_广告按钮点击", [this, purchase] { buyWithVideo(purchase); } },
            { booster.name + "_购买按钮点击", [this, purchase, price = booster.price] { buyWithCoins(price, purchase); } },
        });
    // Without a window there is no button that could resume the game, so it must not be paused
    // below.
    if (!propPopup)
        return;
    propPopup.set("P-道具类型", booster.name);
    propPopup.set("P-是否有生命", KivABTest::getInstance()->isPlayedWithLives());
    propPopup.run(initializePropPopup);
    lifeBar.run("设置程序节点");
    kivutils::nowAndEvery(1, countdown.get(), "GamePropSystem::updateLifeCount", life.guard([this] { tickLives(); }));
    level.protocol->pauseGame();
}

// The grant has to come before the use: the use clicks the booster's button again, and with an
// empty stock that click would open another purchase window. The window is closed in between, so
// the game is running again when the booster is used.
void BoosterPopups::buyWithCoins(int price, const Purchase& purchase)
{
    buy(price, [&] {
        purchase.grant(false);
        propPopup.closeSoftly();
        close(propPopup);
        purchase.use();
    });
}

// The two guards differ on purpose. The grant hangs on the life of this object, so a reward that
// arrives after the window was closed still adds the booster; closing and using hang on whileOpen,
// which close() and discard() end, so then they are left out.
void BoosterPopups::buyWithVideo(const Purchase& purchase)
{
    const auto closeAndUse = whileOpen.guard([this, purchase] {
        propPopup.closeSoftly();
        close(propPopup);
        purchase.use();
    });
    const vestra::Once<void()> reward = life.guard([purchase, closeAndUse] {
        purchase.grant(true);
        closeAndUse();
    });
    level.protocol->tryShowVideoAD(nodes.popupLayer.get(), z5GameADType::booster, reward, {}, {});
}

// The extra bottle is sold at the price of the Clock booster, 900 coins. Unlike in buyWithCoins(),
// the callback runs before the window is closed, and it may be empty.
void BoosterPopups::createAddBottlePopup(Done onBought)
{
    const auto deliver = [this, onBought] {
        if (onBought)
            onBought();
        addBottlePopup.closeSoftly();
        close(addBottlePopup);
    };
    const auto confirm = [this, deliver] { buy(boosterOf(ItemType::Clock).price, deliver); };
    addBottlePopup = ScriptScene::openOnce(nodes.popupLayer.get(), "JRQ_道具模块_弹窗_购买确认.quendo",
        { { "点击继续按钮", confirm }, { "关闭按钮点击", [this] { close(addBottlePopup); } } });
    if (!addBottlePopup)
        return;
    addBottlePopup.set("P-道具购买所需金币数", boosterOf(ItemType::Clock).price);
    addBottlePopup.run("弹窗初始化");
    level.protocol->pauseGame();
}

// With 250 coins and a price of 300 the shop opens, nothing is delivered and the purchase window
// is not closed here; exactly 300 coins are enough. The charge and the delivery run in one
// saveTogether(), so that neither is stored without the other.
void BoosterPopups::buy(int price, const Done& deliver)
{
    z5GameDelegate& host = *level.gameDelegate;
    if (host.getCoinCount() < price)
        return host.showPurchaseLayer(nodes.popupLayer.get());
    level.protocol->saveTogether([&] {
        host.addCoin(-price, z5GameEventPlacement::inLevel);
        level.protocol->updateCoinUI();
        deliver();
    });
}

// After closeSoftly() the window closes by itself and close() does nothing more to it, but the game must still be resumed.
void BoosterPopups::close(ScriptScene& popup)
{
    // Ended first, so that a video reward that is still to come cannot close a window or use the
    // booster.
    whileOpen.end();
    popup.close();
    level.protocol->resumeGame();
}

void BoosterPopups::discard()
{
    whileOpen.end();
    propPopup.close();
    addBottlePopup.close();
}

// --- Coins and lives --------------------------------------------------------------------------------------------------

void BoosterPopups::updateCoinUI()
{
    // The variable is written before the script runs, in the same order as when the window is
    // opened.
    showCoins();
    propPopup.run(initializePropPopup);
}

void BoosterPopups::updateLifeUI()
{
    showLives();
    propPopup.run(initializePropPopup);
}

void BoosterPopups::showCoins() const { coinBar.set("P-持有金币数", level.gameDelegate->getCoinCount()); }

void BoosterPopups::showLives() const
{
    // This is a local copy, so clearing a field changes only what the window shows.
    GamePropLifeInfo lives = level.gameDelegate->getLifeInfo();
    lives.donatedLives = 0; // They cannot be received here.
    setLifeVariables(lifeBar, lives);
}

// The timer started in createPropPopup() calls this. It refreshes the number of lives together
// with the countdown, so that a life gained while the window is open appears there.
void BoosterPopups::tickLives() const
{
    showLives();
    lifeBar.run("生命数初始化");
    kivutils::setKivLabelOrLabelString(countdown.get(), level.gameDelegate->getLifeInfo().countdownText());
}

}
