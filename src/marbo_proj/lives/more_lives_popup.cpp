/*
 * Drives a scripted scene in both directions. Values go in as named variables, followed by a
 * script function that shows them, and taps come back by name through the table from answers().
 * The record supplies the lives, while the delegate supplies coins, prices, friends' gifts,
 * banners and the shop.
 */
#include "src/marbo_proj/lives/more_lives_popup.h"

#include "platform/engine/scene/node.h"
#include "src/kivutils/node_helpers.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

using kivutils::ScriptCall;
using kivutils::ScriptScene;

namespace z5 {

void MoreLivesPopup::open(vestra::Node* parent)
{
    // host() dereferences the delegate without a check, so no scene, and thus no button that uses
    // it, may exist without one.
    if (!lives.delegate)
        return;
    if (!scene)
        scene = ScriptScene::open(parent, "Z5P_体力模块_弹窗_更多生命.quendo", answers());
    scene.set("P-金币数", host().getGameCoins());
    scene.set("P-免费生命数", host().friendGiftLifeCounts());
    scene.set("P-当前生命数", lives.getLife(Item::count));
    scene.set("P-生命上限", lives.getLife(Item::maxCount));
    scene.set("P-生命广告观看次数", 1);
    scene.set("P-消耗金币", host().moreLifeCostCoin());
    scene.run("生命面板_主页进入页面");
}

void MoreLivesPopup::showCoins()
{
    if (!scene)
        return;
    scene.set("P-金币数", host().getGameCoins());
    scene.run("更新金币数");
}

void MoreLivesPopup::close()
{
    if (!scene)
        return;
    // The countdown ends first, since a later tick would still write to the scene. close() also
    // runs from the scene's own taps; the scene is hidden at once but closed only 0.02 seconds
    // later.
    whileOpen.end();
    scene.node()->setVisible(false);
    scene.closeAfter(0.02F);
    for (const char* file : { "Z5P_体力模块_图片资源.plist", "Z5P_体力模块_生命_射线底板.png", "Z5P_体力模块_弹框_中.png" })
        _LibTexture.removeTexture(file, true);
}

kivutils::ScriptTable MoreLivesPopup::answers()
{
    const auto startCountdown = [this](const ScriptCall& call) {
        // Shows the lives at once and then every second. The guard ties this to whileOpen, which
        // close() ends.
        kivutils::nowAndEvery(1, call.node, "vesqa4MainN::scheduleMoreLifeTime", whileOpen.guard([this] { showLives(); }));
    };
    return {
        { "生命回复倒计时", startCountdown },
        { "底部生命内购版位", [this](const ScriptCall& call) { offerBundle(call.node); } },
        { "金币栏被点击", [this] { openShop(); } },
        { "金币购买生命按钮被点击", [this] { refillForCoins(); } },
        { "游戏外免费生命按钮被点击", [this] { collectFreeLives(); } },
        { "更多生命弹窗关闭", [this] { close(); } },
    };
}

void MoreLivesPopup::showLives()
{
    scene.set("P-生命回复倒计时", lives.getNextLifeTimeString());
    scene.run("更新生命回复倒计时");
    scene.set("P-免费生命数", host().friendGiftLifeCounts());
    scene.set("P-当前生命数", lives.getLife(Item::count));
    scene.run("更新当前生命数");
}

void MoreLivesPopup::offerBundle(vestra::Node* place)
{
    // Only for a player with no lives who cannot pay: at a price of 900, 899 coins bring the
    // banner and 900 do not.
    if (place && lives.getLife(Item::count) <= 0 && host().getGameCoins() < host().moreLifeCostCoin())
        host().showPurchaseBanner(place, { "生命礼包1" });
}

void MoreLivesPopup::openShop()
{
    if (host().isHavePurchaseLayer())
        host().showPurchaseLayer();
}

void MoreLivesPopup::refillForCoins()
{
    // The last life may have come back, or a bundle with unlimited lives been bought, while the popup was open.
    if (lives.missingLives() == 0) {
        close();
        return host().showFullScreenWarningBanner("生命值已满");
    }
    // Read once, so that the amount compared with the coins is the amount taken.
    const int price = host().moreLifeCostCoin();
    if (host().getGameCoins() < price)
        return openShop();
    const int all = lives.getLife(Item::maxCount);
    lives.setLife(Item::count, all);
    host().addGameCoins(-price);
    host().lifeRecoveryNotify(all);
    close();
}

void MoreLivesPopup::collectFreeLives()
{
    const int waiting = host().friendGiftLifeCounts();
    if (waiting < 1)
        return;
    // With 2 lives missing and 5 waiting, 2 are taken and the host is told 2. With none missing
    // nothing is taken, but the popup still goes on to close.
    if (const int taken = std::min(lives.missingLives(), waiting); taken > 0) {
        lives.addLife(Item::count, taken);
        host().getFriendGiftLifeCounts(taken);
    }
    showLives();
    scene.run("模拟关闭按钮点击");
}

}
