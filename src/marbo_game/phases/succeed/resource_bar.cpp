/*
 * Shows the wallet above the success page as one scene with a coin part and a life part. create()
 * opens the scene and collects the handles, the coin target and the countdown label from its
 * script callbacks, so it must come before the other calls. The bar closes itself when its exit
 * animation reports its end.
 */
#include "src/marbo_game/phases/succeed/resource_bar.h"

#include "src/kivutils/node_helpers.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_game/phases/wallet_bars.h"

using kivutils::ScriptCall;
using kivutils::ScriptScene;

namespace z5 {

void ResourceBar::create(vestra::Node* parent, bool withLives)
{
    // A second call keeps the bar as it is, even if withLives differs.
    if (bar)
        return;
    const std::string file = withLives ? "JRQ_成功模块_资源栏.quendo" : "JRQ_成功模块_资源栏_去除生命栏.quendo";
    bar = ScriptScene::open(parent, file,
        {
            { "资源栏_金币栏",
                [this](const ScriptScene& scene) {
                    coins = scene;
                    coins.set("P-持有金币数", delegate.getCoinCount());
                    coins.run("金币数更新");
                } },
            { "资源栏_生命栏",
                [this](const ScriptScene& scene) {
                    lives = scene;
                    setLives();
                    lives.run("生命数初始化");
                } },
            { "绑定节点", "金币收集定位点", [this](const ScriptCall& call) { coinTarget = kivutils::worldPosition(call.node); } },
            { "绑定节点", "时间倒计时文本",
                [this, file](const ScriptCall& call) { countDown(call.node, file + "_时间倒计时"); } },
            { "绑定生命栏节点",
                [this](const ScriptCall& call) {
                    if (call.node && delegate.getVariants().hasSucceedPageWithoutLives())
                        call.node->setVisible(false);
                } },
            { "资源栏退出完成", [this] { bar.close(); } },
        });
    // This run makes the script hand over its nodes; until then coinTarget has no real position.
    bar.run("绑定节点");
}

void ResourceBar::collectCoins(int total)
{
    // The total replaces the number on show and is not added to it.
    coins.set("P-持有金币数", total);
    collectCoin();
}

void ResourceBar::leave()
{
    constexpr float timeToRead = 0.5f;
    // The wait runs on the bar's own node, which is why the bar must exist.
    if (bar)
        bar.node()->scheduleOnce([this](float) { bar.run("资源栏退出"); }, timeToRead, "SucceedSystem_scheduleHideResBar");
}

void ResourceBar::leaveWithin(float seconds)
{
    bar.run("资源栏退出");
    bar.closeAfter(seconds);
}

void ResourceBar::countDown(vestra::Node* label, const std::string& key)
{
    // Full lives without an unlimited period leave nothing to count, so no timer is started.
    if (const GamePropLifeInfo info = delegate.getLifeInfo(); info.isFull && !info.isUnlimited)
        return;
    kivutils::nowAndEvery(1, label, key, [this, label] {
        const GamePropLifeInfo info = delegate.getLifeInfo();
        // Unlimited comes first, since lives can be full at the same time. \"FULL\" is for lives
        // that fill up while the timer runs.
        kivutils::setKivLabelOrLabelString(label,
            info.isUnlimited  ? info.unlimitedText
                : info.isFull ? "FULL"
                              : info.nextLifeText);
        setLives();
    });
}

// Donated lives cannot be taken here, so none are shown.
void ResourceBar::setLives()
{
    GamePropLifeInfo info = delegate.getLifeInfo();
    info.donatedLives = 0;
    setLifeVariables(lives, info);
}

}
