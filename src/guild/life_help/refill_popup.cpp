/*
 * Shows the player's lives, coins and the price of a refill, and carries out the purchase or the
 * collecting. A countdown on the page calls tick, which refreshes the numbers and then the time
 * left. Both ways to more lives first ask the host whether any are missing and refresh the scene
 * afterwards, so that it shows the new state without waiting for the next tick.
 */
#include "src/guild/life_help/refill_popup.h"

#include "platform/store/batch.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/count_down.h"

namespace guild {

namespace {

constexpr const char* tooFewCoins = "Your coins is not enough.";
constexpr const char* noFreeLives = "You don't have any free lives!";

PersonalSystem& refilledPlayer() { return *PersonalSystem::getInstance(); }

}

void RefillPopup::open(Place place)
{
    // Both scenes share this one table of handlers.
    page.open(host.popupParent(),
        place == Place::Level ? "公会系统_体力数量_关卡内体力不足界面.quendo" : "公会系统_体力数量_购买和领取界面.quendo",
        {
            { "体力购买完成", [this] { buyWithCoins(); } },
            { "金币不足", [this] { host.overlays.notify(tooFewCoins); } },
            { "点击了免费获取体力", openList },
            { "点击了免费获取按钮", [this] { collectAtOnce(); } },
            { "点击了灰色获取按钮", [this] { host.overlays.notify(noFreeLives); } },
        });
    // open sets no numbers itself. They reach the scene through tick.
    countDown(page.node(), [this] { return tick(); });
}

// The two scenes have different names for the same numbers.
void RefillPopup::refresh() const
{
    for (const char* variable : { "P-已有体力数量", "P-当前体力数" })
        page.set(variable, refilledPlayer().energyCounts(0));
    for (const char* variable : { "P-已有免费体力数量", "P-获赠体力数量" })
        page.set(variable, host.model.userHelpCounts());
    page.set("P-补满价格", host.game().getRefillPrice());
    // Coins equal to the price are enough, the same limit that buyWithCoins applies.
    page.set("P-金币是否足够", refilledPlayer().coinsCounts(0) >= host.game().getRefillPrice());
    page.run("更新页面");
}

// Returns true while a life is on its way. Reading the lives may start the wait for the next, so the time is read afterwards.
bool RefillPopup::tick() const
{
    refresh();
    const int64_t secondsLeft = host.game().getLifeReadyStamp() - static_cast<int64_t>(DorlFunc::getCurrentTime());
    // Held at 0 before the cast: a stamp 5 seconds in the past gives -5, which would become a huge
    // unsigned number.
    const DorlFunc::TimeParts left = DorlFunc::getCountDownTime(static_cast<uint64_t>(std::max<int64_t>(secondsLeft, 0)));
    page.set("P-分钟", DorlFunc::toDataString(left.minute));
    page.set("P-秒", DorlFunc::toDataString(left.second));
    page.run("更新倒计时");
    return secondsLeft > 0;
}

void RefillPopup::buyWithCoins() const
{
    if (!host.requireMissingLives())
        return refresh();
    // Read once, so the check, the payment and the report use the same amount.
    const int price = host.game().getRefillPrice();
    // Tested again here, since the answer that the scene was given may be out of date.
    if (refilledPlayer().coinsCounts(0) < price) {
        host.overlays.notify(tooFewCoins);
    } else {
        // Lasts to the end of this block and has to be declared ahead of the changes to lives and
        // coins, so that it spans both.
        const kv::Batch allOrNothing;
        const int lives = refilledPlayer().getMaxLife();
        refilledPlayer().energyCounts(lives);
        refilledPlayer().coinsCounts(-price);
        host.game().OnGuildChangeDataWithPlacement(E_Reward_Resource_Type::Coin, E_Change_Resource_Reasion::Refill, -price);
        host.game().OnGuildChangeDataWithPlacement(E_Reward_Resource_Type::Life, E_Change_Resource_Reasion::Refill, lives);
    }
    refresh();
}

void RefillPopup::collectAtOnce()
{
    if (!host.requireMissingLives())
        return refresh();
    // With 5 lives given and 3 missing, 3 are collected and 2 are left for later.
    const int count = std::min(host.model.userHelpCounts(), host.game().getMissingLives());
    // Ends here without a request if nobody has given a life.
    if (count <= 0)
        return host.overlays.notify(noFreeLives);
    host.addGivenLives(count, E_Change_Resource_Reasion::CollectLives, [this, count] { host.commands.claimEnergies(count); });
    refresh();
}

}
