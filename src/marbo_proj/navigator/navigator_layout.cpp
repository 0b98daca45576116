/*
 * Translates between tab types and the scripted tab bar. A tap changes the stored tab and reports
 * it through onTabChange; a jump from code does the same and then runs a script function to make
 * the bar follow. Badges, visibility and the shield go only from here to the script. show() must
 * come first, as it opens the scene that the other calls talk to.
 */
#include "src/marbo_proj/navigator/navigator_layout.h"

#include "platform/engine/object/log.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"

namespace z5 {

namespace {

// One row for each tab: the name the script sends on a tap, and the function that moves the bar
// there.
constexpr struct {
    z5NavTabType tab;
    const char *tapped, *switchFunction;
} tabButtons[] {
    { z5NavTabType::shop, "商店按钮点击", "切换至商店" },
    { z5NavTabType::rank, "排行榜按钮点击", "切换至排行榜" },
    { z5NavTabType::home, "主页按钮点击", "切换至主页" },
    { z5NavTabType::guild, "工会按钮点击", "切换至公会" },
    { z5NavTabType::cards, "卡牌系统按钮点击", "切换至卡牌" },
};

bool hasTabBar() { return KivABTest::getInstance()->getTemplateType() == 0; }

// A shield that stays up looks like a frozen game, so the log tells what happened to it.
void traceShield(const char* function, int mark) { vestra::log("bl/z5NavigatorLayout_%s_%d_", function, mark); }

}

void z5NavigatorLayout::show(vestra::Node* scene)
{
    kivutils::ScriptTable table { anchors.row(), { "防穿透按钮点击", [] { traceShield("operator()", 93); } } };
    // The handler keeps a reference to its row, which stays valid because the table has static
    // storage.
    for (const auto& button : tabButtons)
        table.emplace_back(button.tapped, [this, &button] { changeTabTo(button.tab); });
    bar = kivutils::ScriptScene::openOnce(scene,
        hasTabBar() ? "Z5P_导航页模块_底部导航栏.quendo" : "Z5P_导航页模块_底部导航栏_去除底部导航栏.quendo", std::move(table));

    bar.run("设置程序节点");
    bar.set("P-导航栏状态", "已开启");
    // Must agree with the initial value of tab, or the first tap would be compared with a page
    // that the bar does not show.
    bar.set("P-导航栏当前页签", "主页");
    bar.run("设置底部导航栏");
    refreshTipCount(z5NavTabType::guild, 0, 0);
    refreshTipCount(z5NavTabType::cards, 0, 0);
    closeTouchShield();
}

z5NavigatorNodes z5NavigatorLayout::getPosNodes() const
{
    return {
        .homePage = anchors.get("主页节点"),
        .shopPage = anchors.get("商店页节点"),
        .rankPage = anchors.get("排行榜页节点"),
        .guildPage = anchors.get("工会页节点"),
        .cardPage = anchors.get("卡牌页节点"),
        .popups = anchors.get("弹窗节点"),
        .activityScenes = anchors.get("活动场景节点"),
        .testPage = anchors.get("测试页面节点"),
        .scrollContentBottom = anchors.get("滚动内容底部定位点"),
        .scrollBoundaryBottom = anchors.get("滚动边界底部定位点"),
        .cardFlightEnd = anchors.get("卡牌飞行终点"),
        .cardPropFlightEnd = anchors.get("卡牌道具飞行终点"),
    };
}

void z5NavigatorLayout::changeTabTo(z5NavTabType newTab)
{
    // The new tab is stored before the callback runs, so a listener that asks getNowTabType() gets
    // the new one: from shop to cards it hears (shop, cards) while tab is already cards. Tapping
    // the current tab reports nothing. onTabChange must be set by then, since calling an empty
    // std::function throws.
    if (newTab != tab)
        onTabChange(std::exchange(tab, newTab), newTab);
}

// Without the tab bar nothing would lead back from another tab.
void z5NavigatorLayout::jumpToTab(z5NavTabType newTab)
{
    if (newTab != z5NavTabType::home && !hasTabBar())
        return;
    for (const auto& button : tabButtons) {
        // Without an open bar the tab must not change either, or the two would disagree. A type
        // without a row, such as none, matches nothing.
        if (button.tab == newTab && bar) {
            changeTabTo(newTab);
            bar.run(button.switchFunction);
        }
    }
}

void z5NavigatorLayout::refreshTipCount(z5NavTabType ofTab, int red, int green)
{
    // The cards badge takes one number, so green matters for the guild only. Other tabs have no
    // badge and are ignored.
    if (ofTab == z5NavTabType::cards) {
        bar.set("P-卡牌提示状态", "无提示");
        bar.set("P-卡牌提示数", red);
        bar.run("更新卡牌栏提示");
    } else if (ofTab == z5NavTabType::guild) {
        bar.set("P-工会红点数", red);
        bar.set("P-工会绿点数", green);
        bar.run("更新工会栏提示");
    }
}

void z5NavigatorLayout::runCollectAni(z5NavTabType ofTab)
{
    if (ofTab == z5NavTabType::cards)
        bar.run("卡牌系统下主页收集反馈");
    else if (ofTab == z5NavTabType::home)
        bar.run("主页下卡牌收集栏反馈");
}

void z5NavigatorLayout::setTabsVisible(bool visible)
{
    bar.set("P-导航栏状态", visible ? "已开启" : "未开启");
    bar.run("更新底部导航栏");
}

void z5NavigatorLayout::openTouchShield()
{
    bar.run("屏蔽层开启函数");
    traceShield("openTouchShield", 224);
}

void z5NavigatorLayout::closeTouchShield()
{
    bar.run("屏蔽层关闭函数");
    traceShield("closeTouchShield", 237);
}

}
