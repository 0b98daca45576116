/*
 * Opens a popup whose scene depends on the number of bonus items, fills it with their pictures and
 * counts, and on closing sends each item and the coins to their counters. The scene's script hands
 * its nodes to the table from answers(), which stores them in the slots; filling and flying both
 * work on these. Each flight reports to one shared completion, and the popup removes itself after
 * the last report.
 */
#include "src/marbo_proj/shop/views/purchase_success.h"

#include "platform/base/completion.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/kivutils/ctl_audio_mgr.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_proj/rewards/flights.h"

#include <fmt/core.h>

using kivutils::ScriptScene;

namespace z5 {

void IAPSucessProcess::create(const GoodsInfo& goods, PurchaseLayerControlDelegate* host)
{
    vestra::Scene* running = vestra::Director::getInstance()->getRunningScene();
    if (!running)
        return;
    // The popup joins the scene before it opens, since open() takes it out again when its file
    // can't be opened. This reference keeps it alive through that.
    const auto popup = vestra::makeRef<IAPSucessProcess>(goods, host);
    running->addChild(popup, 100'000);
    const size_t count = popup->bonusItems.size();
    popup->open(count == 0 ? "shop_buy_success_coin.quendo" : fmt::format("shop_buy_success_{}.quendo", count));
}

IAPSucessProcess::IAPSucessProcess(const GoodsInfo& goods, PurchaseLayerControlDelegate* host)
    : coins(goods.coins())
    , bonusItems(goods.bonusItems())
    , delegate(host)
{
    // Both the scene's file name and the slot indices rely on this limit: with ten items, the
    // first eight are shown in shop_buy_success_8.quendo.
    bonusItems.resize(std::min(bonusItems.size(), slots.size()));
    setContentSize(vestra::Director::getInstance()->getWindowSize());
}

void IAPSucessProcess::open(const std::string& file)
{
    scene = ScriptScene::open(this, file, answers());
    if (!scene)
        return removeFromParent();
    scene.run("初始化");
    // Needs the pictures and labels that the script has bound to the slots, just as the next lines
    // need coinScene.
    setRewardInfo();
    coinScene.set("P-tCoinCnt", coins.count);
    coinScene.run("刷新");
    kivutils::CtlAudioMgr::getInstance()->playEffect("Home_pay_reward");
}

kivutils::ScriptTable IAPSucessProcess::answers()
{
    const auto bindCoins = [this](const kivutils::ScriptCall& call) {
        coinNode = call.node;
        coinScene = ScriptScene::of(call.scripts->getRootNode());
    };
    kivutils::ScriptTable table { { "绑定金币节点", bindCoins }, { "关闭", [this] { acceptItems(); } } };
    for (size_t i = 0; i < slots.size(); ++i) {
        // The script numbers the places in rows of four, from 1: slot 5 is "2_2". The table holds
        // addresses of slot members, which stay valid because the array is part of the popup.
        const std::string place = fmt::format("{}_{}", i / 4 + 1, i % 4 + 1);
        table.emplace_back("绑定光效" + place, &slots[i].light);
        table.emplace_back("绑定图片" + place, &slots[i].picture);
        table.emplace_back("绑定数字" + place + "a", &slots[i].numberA);
        table.emplace_back("绑定数字" + place + "b", &slots[i].numberB);
    }
    return table;
}

void IAPSucessProcess::setRewardInfo()
{
    const IAPConf& conf = *IAPConf::getInstance();
    for (size_t i = 0; i < bonusItems.size(); ++i) {
        const auto& [name, count] = bonusItems[i];
        const Slot& slot = slots[i];
        // A count with an "h" is a time and is shown as it is, such as "2h"; a plain "3" becomes
        // "x3".
        for (vestra::Node* label : { slot.numberA.get(), slot.numberB.get() })
            kivutils::setKivLabelOrLabelString(label, count.find('h') != std::string::npos ? count : "x" + count);
        // The sheet has to be loaded before one of its frames can be set by name.
        vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile(conf.getRewardResPlist(name));
        if (slot.picture)
            slot.picture->setSpriteFrame(conf.getRewardResPng(name));
    }
}

void IAPSucessProcess::acceptItems()
{
    // The flag is set by the first tap, so a second one can't start the flights again.
    if (std::exchange(isFlying, true) || !delegate)
        return;
    // The last picture still fades, or floats away, after its flight has ended.
    const auto leave
        = [this] { runAction(vestra::Sequence::create(vestra::DelayTime::create(0.5F), vestra::RemoveSelf::create())); };
    // The extra one is for the coins: three items make four reports. The guard drops the call if
    // the popup has gone by then.
    const auto someCollected = os::afterAll(static_cast<int>(bonusItems.size()) + 1, vestra::guard(this, leave));
    for (size_t i = 0; i < bonusItems.size(); ++i) {
        const bool isLife = bonusItems[i].isLife();
        // Each picture starts 0.1 s after the one before it, so the third waits 0.2 s. Lives have
        // their own target and speed.
        const PropFlight flight {
            .picture = slots[i].picture.get(),
            .leftBehind = { slots[i].light.get(), slots[i].numberA.get(), slots[i].numberB.get() },
            .to = isLife ? delegate->getPos4LifeColl() : delegate->getPos4MetaGame(),
            .delay = 0.1F * static_cast<float>(i),
            .speed = isLife ? PropFlight::speedOfLives : PropFlight::usualSpeed,
            .arrived = someCollected,
        };
        flight.start();
    }
    // Started whatever the amount, because the completion counts on its report.
    const CoinFlight flight {
        .from = kivutils::worldPosition(coinNode.get()),
        .to = delegate->getPos4CoinColl(),
        .amount = coins.getCount(),
        .landed = someCollected,
    };
    flight.start(getParent());
}

}
