/*
 * Opens the settlement scene that fits the variant and the won level, fills it from the delegate
 * and plays its animations. open() comes first: it sets the parent, level and file name that the
 * other methods use, and its table lets the scene hand back the nodes and embedded scenes that are
 * kept here. From then on a scheduled check reads the slider's pointer and rewrites the coin
 * amounts when the zone changes. stopPointer() ends that check and so fixes the multiplier for the
 * settlement. close() fades the page and ends the flights beside it.
 */
#include "src/marbo_game/phases/succeed/success_page.h"

#include "platform/engine/scene/node.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

using kivutils::ScriptScene;
using kivutils::ScriptTable;
using vestra::Node;
using vestra::Vec2;

namespace z5 {

std::string convTimeToStr(int seconds) { return std::to_string(seconds / 60) + ":" + std::to_string(seconds % 60); }

// --- Opening and closing ----------------------------------------------------------------------------------------------

void SuccessPage::open(Node* windowParent, int wonLevel, bool leadsHome, ScriptTable table)
{
    parent = windowParent;
    level = wonLevel;
    // Reads `level`, so that is set first. The name is also part of the keys under which the page
    // schedules its work.
    file = chooseFile();
    for (const ScriptTable& rows : { bindings(), embeddedScenes(leadsHome) })
        table.insert(table.end(), rows.begin(), rows.end());
    // The stars fly when the scene reports that the time has come in, not as soon as the page
    // opens.
    table.emplace_back("游戏时间进入完毕", [this] { createStarCollectAni(); });

    page = ScriptScene::open(windowParent, file, std::move(table));
    page.set("P-是否有星星", false);
    page.set("P-目标关卡数", nextChestLevel(level));
    page.set("P-关卡数", level);
    page.set("P-是否启用广告获取按钮", !delegate.getVariants().multipliesWithoutAd());
    // Runs after the variables above are set, so that the script finds their values.
    page.run("结算页面初始化");
    // Without a scene there is no node to schedule on. stopPointer() builds the same key again to
    // end this check, so the two must change together.
    if (page)
        page.node()->schedule([this](float) { checkSlider(); }, 1 / 60.f, file + "滑动条检查");
}

std::string SuccessPage::chooseFile() const
{
    constexpr int firstLevelWithSlider = 21;
    // The variant decides before the level does, so its page is also used below level 21.
    if (delegate.getVariants().cheersOnSucceedPage())
        return "JRQ_成功模块_界面_奖励结算_结合胜利反馈.quendo";
    // Level 20 still gets the page without a slider, level 21 is the first with one.
    return level < firstLevelWithSlider ? "JRQ_成功模块_界面_奖励结算_无倍数滑动条.quendo" : "JRQ_成功模块_界面_奖励结算.quendo";
}

// The rows hold the addresses of members, so this object must stay where it is while the scene may
// still fill them. The four boundaries divide the slider into five zones and are bound in the
// order in which checkSlider() passes them on.
ScriptTable SuccessPage::bindings()
{
    return {
        { "绑定节点", "金币节点", &coinNode },
        { "绑定节点", "指针位置", &pointer },
        { "绑定节点", "滑动条位置1_2", &boundaries[0] },
        { "绑定节点", "滑动条位置2_3", &boundaries[1] },
        { "绑定节点", "滑动条位置3_4", &boundaries[2] },
        { "绑定节点", "滑动条位置4_5", &boundaries[3] },
        { "绑定节点", "星星飞行起点", &starStart },
        { "绑定节点", "星星飞行终点", &starEnd },
        { "绑定节点", "完成金币收集定位点", &finishCoinAnchor },
        { "绑定节点", "广告完成金币收集定位点", &adCoinAnchor },
    };
}

// Each row runs when the page reports the embedded scene of that name. Scenes that change later
// are kept in members; the time is written once and not kept.
ScriptTable SuccessPage::embeddedScenes(bool leadsHome)
{
    return {
        { "游戏时间", [this](const ScriptScene& time) { time.set("P-游戏时间", convTimeToStr(delegate.getLeftTime())); } },
        { "星星节点", [this](const ScriptScene& scene) { fillStars(scene); } },
        { "进度条",
            [this](const ScriptScene& scene) {
                progressBar = scene;
                scene.set("P-当前进度", chestProgress(level));
                scene.set("P-总进度值", chestInterval);
            } },
        { "宝箱节点", [this](const ScriptScene& scene) { chest = scene; } },
        { "倍数滑动条",
            [this](const ScriptScene& scene) {
                slider = scene;
                scene.set("P-倍数值1", outerMultiplier);
                scene.set("P-倍数值2", innerMultiplier);
                scene.set("P-倍数值3", centreMultiplier);
            } },
        { "金币节点",
            [this](const ScriptScene& scene) {
                // The coin node is kept for the multiplied amount only in the variant that
                // multiplies without a video.
                if (delegate.getVariants().multipliesWithoutAd())
                    coinAmount = scene;
                // The button group's row calls this too, so the amounts are written again
                // whichever of the two scenes is reported last.
                showAmounts();
            } },
        { "按钮组",
            [this, leadsHome](const ScriptScene& scene) {
                buttonGroup = scene;
                scene.set("P-是否启用继续按钮", leadsHome);
                // Names the level that comes next: after a win in level 20 it is 21.
                scene.set("P-关卡数", level + 1);
                scene.set("P-是否启用广告获取按钮", !delegate.getVariants().multipliesWithoutAd());
                showAmounts();
            } },
    };
}

// The page fades over what comes next, which begins with the next frame.
void SuccessPage::close()
{
    // These three were opened on the window's parent, so they would not go with the page. The coin
    // collection hangs on an anchor that the page bound, and is left to it.
    for (ScriptScene* scene : { &starFlight, &coinFlight, &notice })
        scene->close();
    page.run("结算页面退出");
    // The page stays for as long as its fade takes; closing it at once would cut the exit script
    // short.
    page.closeAfter(fadeSeconds);
    _LibTexture.removeTexture("JRQ_成功模块_图片资源.plist", true);
}

void SuccessPage::closeAfter(float seconds, Done beforeClosing)
{
    // What the caller wants done comes first, while the page is still there, and close() follows
    // in the same call.
    auto leave = [this, beforeClosing = std::move(beforeClosing)](float) {
        beforeClosing();
        close();
    };
    if (page)
        page.node()->scheduleOnce(leave, seconds, file + "_移除当前场景");
}

// --- Stars and chest --------------------------------------------------------------------------------------------------

void SuccessPage::fillStars(const ScriptScene& scene)
{
    if (delegate.getVariants().hasStarsOnSucceedPage()) {
        // Kept only when the variant shows stars. createStarCollectAni() takes an empty handle as
        // the sign that there is nothing to count up.
        stars = scene;
        scene.set("P-星星数", delegate.getStarNum());
    } else {
        scene.set("P-星星数", "");
        scene.run("隐藏星星");
    }
}

// The scene can turn the time that is left into stars. In this game that time is worth no stars.
void SuccessPage::createStarCollectAni()
{
    constexpr int starsForTime = 0;
    auto collect = [this] {
        starFlight.close();
        if (!stars)
            return;
        // Added before the number is read again, so that the text already includes the stars that
        // have just landed.
        delegate.addStarCounts(starsForTime);
        stars.set("P-星星数", delegate.getStarNum());
        stars.run("星星收集");
    };
    starFlight
        = ScriptScene::openOnce(parent.get(), "JRQ_成功模块_动画_星星飞行.quendo", { { "星星飞行动画播放完毕", collect } });
    starFlight.set("P-飞行星星数", starsForTime);
    // Start and end may hang on different nodes, so both are passed as places in the world.
    setPoint(starFlight, "P-星星飞行起点", kivutils::worldPosition(starStart.get()));
    setPoint(starFlight, "P-星星飞行终点", kivutils::worldPosition(starEnd.get()));
    starFlight.run("播放星星飞行动画");
}

void SuccessPage::openChest()
{
    progressBar.set("P-当前进度", 0);
    progressBar.run("更新进度条");
    chest.run("播放宝箱开启动画");
}

Vec2 SuccessPage::buttonPosition() const { return kivutils::worldPosition(finishCoinAnchor.get()); }

// --- The slider -------------------------------------------------------------------------------------------------------

// The pointer has moved since the last check, so the zone in which it stops is read once more.
void SuccessPage::stopPointer()
{
    // Paused before the check, so that the zone is read where the pointer stays and not where it
    // was passing.
    slider.run("暂停指针动画");
    checkSlider();
    // With the check gone, multiplier() keeps giving the value that was just shown.
    if (page)
        page.node()->unschedule(file + "滑动条检查");
}

void SuccessPage::checkSlider()
{
    // All five nodes are needed. If one is missing, zoneMultiplier stays as it was and the amounts
    // are not touched.
    if (!pointer || !std::ranges::all_of(boundaries, [](const auto& boundary) { return boundary.get(); }))
        return;
    std::array<float, 4> boundaryXs;
    // World positions make the x values comparable, whatever nodes the pointer and the boundaries
    // hang on.
    std::ranges::transform(
        boundaries, boundaryXs.begin(), [](const auto& boundary) { return kivutils::worldPosition(boundary.get()).x; });
    const int reached = multiplierAt(kivutils::worldPosition(pointer.get()).x, boundaryXs);
    // Stores the new zone and compares it with the old one, so the scripts run when the zone
    // changes and not sixty times a second.
    if (std::exchange(zoneMultiplier, reached) != reached)
        showAmounts();
}

void SuccessPage::showAmounts()
{
    const int coins = delegate.getCollectCoins();
    buttonGroup.set("P-倍数值", zoneMultiplier);
    buttonGroup.set("P-获取金币数", coins);
    // Both scenes get the multiplied amount, the plain one goes to the buttons alone. With 40
    // coins and a multiplier of 3 that is 40 and 120.
    for (const ScriptScene* scene : { &buttonGroup, &coinAmount }) {
        scene->set("P-翻倍获取金币数", coins * zoneMultiplier);
        scene->run("更新变量值");
    }
}

// --- Coins ------------------------------------------------------------------------------------------------------------

void SuccessPage::createCoinCollectAni(int amount, bool atAdButton)
{
    coinCollect = ScriptScene::openOnce((atAdButton ? adCoinAnchor : finishCoinAnchor).get(),
        "JRQ_成功模块_奖励结算_按钮组_金币收集动画.quendo", { { "金币收集动画播放完毕", [this] { coinCollect.close(); } } });
    coinCollect.set("P-金币收集数", amount);
    coinCollect.run("播放金币收集动画");
}

void SuccessPage::createCoinFlyAni(int amount, Vec2 target, Done onArrival)
{
    // The flight is closed before the caller hears of it, because onArrival may go on to close the
    // page or open something else.
    auto arrive = [this, onArrival = std::move(onArrival)] {
        coinFlight.close();
        onArrival();
    };
    coinFlight = ScriptScene::open(parent.get(), "rc_发放奖励_组件_金币收集.quendo", { { "金币动画播放完毕", arrive } });
    // If the animation cannot be opened, the coins count as arrived, so a settlement that waits
    // for them still goes on.
    if (!coinFlight)
        return arrive();
    // The flight hangs on the parent, so the coin node's place in the world is converted into the
    // parent's space.
    coinFlight.node()->setPosition(parent->convertToNodeSpace(kivutils::worldPosition(coinNode.get())));
    coinFlight.set("P-金币数量", amount);
    setPoint(coinFlight, "P-收集终点", target);
    coinFlight.run("金币收集");
}

void SuccessPage::createNotify()
{
    notice = ScriptScene::openOnce(
        parent.get(), "JRQ_成功模块_全屏反馈文本.quendo", { { "结算页全屏反馈动画播放完毕", [this] { notice.close(); } } });
    notice.run("无可用广告提示");
}

}
