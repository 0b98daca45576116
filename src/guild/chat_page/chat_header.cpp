/*
 * Grants coins and unlimited lives, shows them flying into their bar, and switches the page
 * between its title and the counters. Each grant shows the counters and adds one to the count of
 * rewards under way. The bars report each landing, which lowers the count and restarts two timers
 * that bring the title back.
 */
#include "src/guild/chat_page/chat_header.h"

#include "src/guild/core/dorl_func.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/count_down.h"

namespace guild {

namespace {

constexpr float titleDelay = 0.5F;
constexpr float latestTitleDelay = 3;

}

vestra::Vec2 centreOnScreen(const vestra::Node* node)
{
    if (!node)
        return {};
    return node->convertToWorldSpace({ node->getContentSize().width / 2, node->getContentSize().height / 2 });
}

ScriptTable ChatHeader::nodes()
{
    // The handler runs later, when the page reports the node, and keeps references to this header
    // and its bar, so the header must not move or go away before then.
    const auto bar = [this](ScriptScene& scene, const char* landed) {
        return [this, &scene, landed](const ScriptCall& call) {
            scene = ScriptScene::of(call.node, { { landed, [this] { rewardHasLanded(); } } });
        };
    };
    return {
        { reportNodes, "金币栏", bar(coinBar, "金币获取动画播放结束") },
        { reportNodes, "体力栏", bar(lifeBar, "体力获取动画播放结束") },
        { reportNodes, "星星栏", &starBar },
    };
}

void ChatHeader::reset()
{
    isStateBarShown = false;
    collectAniCount = 0;
}

void ChatHeader::collectCoins(int coins, vestra::Vec2 start)
{
    // Comes before the grant, so that the bar starts from the old amount; _showCollectCoinAni sets
    // the new one.
    _showChatStateBar();
    host.game().addCoins(coins, GuildPlacementType::Gained);
    host.game().collectCoinInPos(start, centreOnScreen(coinBar.node()));
    _showCollectCoinAni();
}

void ChatHeader::collectUnlimitedLives(int minutes, vestra::Vec2 start)
{
    _showChatStateBar();
    // The stamp is in seconds: 30 minutes are passed as 1800.
    host.game().addFreeLifeInfinityStamp(minutes * 60.0);
    host.game().OnGuildChangeDataWithPlacement(E_Reward_Resource_Type::UnlimitedLife, E_Change_Resource_Reasion::ClaimGift, 1);
    host.game().collectLifeInPos(start, centreOnScreen(lifeBar.node()));
    _showCollectLifeAni();
}

void ChatHeader::_showCollectCoinAni() const
{
    coinBar.set("P-金币数量", host.game().getCoins());
    coinBar.run("获得金币");
}

void ChatHeader::_showCollectLifeAni() const
{
    fillLifeBar();
    lifeBar.run("获得体力");
}

void ChatHeader::_showChatStateBar()
{
    coinBar.set("P-金币数量", host.game().getCoins());
    coinBar.run("更新金币栏");
    starBar.set("P-星星数量", host.game().getStars());
    starBar.run("更新星星栏");
    fillLifeBar();
    // Only the first of several overlapping rewards switches the page; the others just raise the
    // count.
    if (collectAniCount++ == 0)
        page.run("展示状态栏");
    isStateBarShown = true;
}

void ChatHeader::_showChatTitleBar()
{
    // Both timers may end here, but the title animation runs only if the counters are still shown.
    if (std::exchange(isStateBarShown, false))
        page.run("展示标题");
}

void ChatHeader::fillLifeBar() const
{
    if (!lifeBar)
        return;
    PersonalSystem& player = *PersonalSystem::getInstance();
    // Passing 0 reads the unlimited time that is left without adding to it.
    const auto unlimitedSeconds = static_cast<int64_t>(host.game().addFreeLifeInfinityStamp(0));
    const int64_t toNextLife = player.isEnergyFulled() ? 0 : host.game().getLifeReadyStamp() - DorlFunc::getCurrentLocalTime();
    lifeBar.set("P-当前体力数量", player.energyCounts(0));
    lifeBar.set("P-是否体力已满", player.isEnergyFulled());
    lifeBar.set("P-是否有无限体力", unlimitedSeconds > 0);
    lifeBar.set("P-是否有免费体力", false);
    // Unlimited time goes first: with 1800 seconds of it and 300 to the next life, 1800 is shown.
    showTimeLeft(lifeBar, unlimitedSeconds > 0 ? unlimitedSeconds : toNextLife);
    lifeBar.run("更新体力栏");
}

// The second timer brings the title back even if another reward never lands.
void ChatHeader::rewardHasLanded()
{
    vestra::Node* timers = page.node();
    if (!timers)
        return;
    // A landing can still arrive after the count was reset, and must not take it below zero.
    collectAniCount = std::max(collectAniCount - 1, 0);
    const auto restart = [timers](const char* key, float delay, const std::function<void()>& action) {
        timers->unschedule(key);
        timers->scheduleOnce([action](float) { action(); }, delay, key);
    };
    // With two rewards under way, the first landing leaves a count of 1 and this timer does
    // nothing; the second leaves 0, and the title returns half a second later.
    restart("金币收集动画", titleDelay, [this] {
        if (collectAniCount == 0)
            _showChatTitleBar();
    });
    restart("三秒保底,必然切换回去", latestTitleDelay, [this] {
        _showChatTitleBar();
        collectAniCount = 0;
    });
}

}
