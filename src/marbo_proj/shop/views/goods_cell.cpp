/*
 * Turns one goods into named variables for a scripted scene, opens that scene, and passes a tap on
 * its buy button to the shop's host. Two free functions make the variables: one for the cell, one
 * for the scene embedded in it, which is filled when the script asks for it. After a granted
 * purchase the success window opens first, if the goods have areas, and onBought runs last.
 */
#include "src/marbo_proj/shop/views/goods_cell.h"

#include "platform/engine/device/vibrator.h"
#include "src/audio/kiv_wise.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_proj/shop/views/purchase_success.h"

#include <fmt/core.h>

using kivutils::ScriptScene;

namespace z5 {

namespace {

// "1234567" is "1 234 567". Only the last two groups are set apart.
std::string groupedDigits(std::string digits)
{
    // The second position allows for the space that the first has put in. "1234567" becomes "1234
    // 567", whose 8 characters are more than 7, so the next space goes in at 1. "123456" ends as
    // "123 456", exactly 7 long.
    for (const size_t behind : { 3, 7 }) {
        if (digits.size() > behind)
            digits.insert(digits.size() - behind, " ");
    }
    return digits;
}

// The number by which the scene knows what follows a bundle's boosters; null when it has no layout for it.
const char* layoutOfExtras(const GoodsInfo& goods)
{
    const size_t extras = goods.areas.size() > 2 ? goods.areas[2].size() : 0;
    if (goods.areas.size() == 2)
        return "4";
    if (goods.areas.size() == 4)
        return "5";
    // Reached only when there are neither two nor four areas. Three extras are tested first, so
    // the test after this one catches two, or four and more.
    if (extras == 3)
        return "6";
    if (extras >= 2)
        return "3";
    return goods.item(2, 0).isLife() ? "7" : nullptr;
}

void setAll(const ScriptScene& scene, const VariableValues& variables)
{
    for (const auto& [name, value] : variables)
        scene.set(name, value);
}

}

IAPCtlShopItem::IAPCtlShopItem(GoodsInfo goods, PurchaseLayerControlDelegate* host, std::function<void()> onBought)
    : goods(std::move(goods))
    , delegate(host)
    , onBought(std::move(onBought))
{
    setCascadeOpacityEnabled(true);
    initUI();
}

// Moves the scene and not the cell, because a PageView sets the cell's own position to the corner
// of its page.
void IAPCtlShopItem::setCentre(vestra::Vec2 centre)
{
    if (scene)
        scene.node()->setPosition(centre);
}

void IAPCtlShopItem::initUI()
{
    const auto fillBonusArea = [this](const kivutils::ScriptCall& call) {
        const ScriptScene area = ScriptScene::of(call.scripts->getRootNode());
        setAll(area, bonusAreaVariables(goods, *IAPConf::getInstance()));
        area.run("本地初始化");
    };
    scene = openCentred(this, goods.type == "bar" ? "shop_panel_2.quendo" : "shop_panel_1.quendo",
        {
            { "绑定展示区23", fillBonusArea },
            { "点击购买", [this] { buy(); } },
        });
    // The values go in before the script runs, so that it starts with them.
    setAll(scene, cellVariables(goods));
    scene.run("初始化");
}

void IAPCtlShopItem::buy()
{
    answerTap("Common_click");
    if (!delegate)
        return;
    // The store may answer when the cell has gone, so the completion has copies of all that it needs.
    delegate->startPurchase(goods.id, nullptr, [goods = goods, host = delegate, onBought = onBought](bool isGranted) {
        if (!isGranted)
            return;
        // The window hangs on the running scene and not on the cell, so it stays when onBought
        // removes the cell.
        if (!goods.areas.empty())
            IAPSucessProcess::create(goods, host);
        onBought();
    });
}

VariableValues cellVariables(const GoodsInfo& goods)
{
    VariableValues variables {
        { "P-tCost", goods.cost },
        { "P-tCoins", goods.coins().count },
        { "P-tLbCoins", groupedDigits(goods.coins().count) },
    };
    if (goods.type == "bar")
        return variables;
    static const VariableValues styles { { "normal", "1" }, { "mostValued", "2" }, { "special", "3" } };
    // A style that isn't in the table leaves P-tStyle unset; the test also keeps at() from
    // throwing.
    if (styles.contains(goods.style))
        variables["P-tStyle"] = styles.at(goods.style);
    variables["P-tSlogon"] = goods.slogan;
    variables["P-tHint"] = goods.hint;
    return variables;
}

VariableValues bonusAreaVariables(const GoodsInfo& goods, const IAPConf& pictures)
{
    VariableValues variables { { "P-tPlist", pictures.getRewardResPlist(goods.item(1, 0).name) } };
    // Area "V2Area2" with index 0 gives P-tV2Area2Item1_png and P-tV2Area2Item1_cnt. An item
    // without a count gets an empty text instead of a lone "x".
    const auto fillSlot = [&](const char* area, size_t index, const ItemInGoods& item, const std::string& amount) {
        variables[fmt::format("P-t{}Item{}_png", area, index + 1)] = pictures.getRewardResPng(item.name);
        variables[fmt::format("P-t{}Item{}_cnt", area, index + 1)] = item.count.empty() ? "" : amount;
    };
    for (size_t i = 0; i < 3; ++i)
        fillSlot("Area1", i, goods.item(1, i), "x" + goods.item(1, i).count);
    fillSlot("Area1", 3, goods.item(1, 2), "");

    const char* known = layoutOfExtras(goods);
    if (!known)
        return variables;
    // Refers to the string inside the map, which stays where it is when more keys are inserted
    // into a std::map.
    const std::string& layout = variables["P-tArea2Type"] = known;
    for (size_t i = 0; i < 3 && (layout == "5" || layout == "6"); ++i) {
        const ItemInGoods item = goods.item(2, i);
        fillSlot("V2Area2", i, item, item.isTimeLast() ? item.count : "x" + item.count);
    }
    if (layout == "5")
        variables["P-tV2Area3_cnt"] = goods.item(3, 0).count;
    if (layout == "3" || layout == "7")
        variables["P-tArea2Item1_cnt"] = goods.item(2, 0).count;
    if (layout == "3")
        variables["P-tArea2Item2_cnt"] = goods.item(2, 1).count;
    return variables;
}

void answerTap(const char* sound)
{
    KivWise::getInstance()->postEvent(sound, true);
    vestra::Vibrator::getInstance()->vibratePredefined("click");
}

}
