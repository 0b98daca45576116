/*
 * Opens the scenes of the offer and fills them through callbacks: running the report function
 * makes a scene name its nodes, and the handler for each name fills that node. The three packs,
 * their guild part and their clock are nested in this way. After a purchase the thanks come first,
 * and leaving them opens the reward page with the same gift. Both later popups hang on the parent
 * node remembered when the packs were opened.
 */
#include "src/guild/team_gift/team_gift_view_ui.h"

#include "src/guild/screen/count_down.h"
#include "src/guild/screen/guild_icon.h"
#include "src/guild/team_gift/team_gift_controller.h"

namespace guild {

namespace {

constexpr const char* reportParts = "设置程序变量"; // These scenes report their nodes under this name.
// Indexed with the value of GIFT_TYPE, so the order must follow that enum. The names also form
// node and button names, such as 金色礼包.
constexpr const char* gradeNames[] = { "金色", "银色", "铜色" };
constexpr size_t propsOnAPack = 3;
constexpr size_t mostGoods = 8; // The slot after them shows what the members get.

std::string inMinutes(int minutes) { return std::to_string(minutes) + "m"; }

// A slot for which the pack has no prop stays as the scene has it.
void addPropSlots(ScriptTable& table, const Gift& gift)
{
    // Serves both kinds of prop, since AmountProp and TimeProp share the two icon fields; the
    // function decides how the slot looks. The variables are set first because the function draws
    // from them.
    const auto showProp = [](vestra::Node* node, const auto& prop, const char* function) {
        const ScriptScene slot = ScriptScene::of(node);
        slot.set("P-道具图标图集", prop.iconPlist);
        slot.set("P-道具图标", prop.icon);
        slot.run(function);
    };
    // Slots are numbered from 1 in the scene. A fourth prop gets no slot on the pack, though
    // rewardItemsOf still lists it.
    for (size_t i = 0; i < std::min(gift.amountProps.size(), propsOnAPack); ++i) {
        // The callback holds its own copy of the prop, so it does not depend on the Gift that the
        // caller passed by reference.
        table.emplace_back(
            reportParts, "内部道具" + std::to_string(i + 1), [=, prop = gift.amountProps[i]](const ScriptCall& call) {
                ScriptScene::of(call.node).set("P-道具数量", "x" + std::to_string(prop.amount));
                showProp(call.node, prop, "展示数量道具");
            });
    }
    for (size_t i = 0; i < std::min(gift.timeProps.size(), propsOnAPack); ++i) {
        table.emplace_back(reportParts, "限时道具" + std::to_string(i + 1),
            [=, prop = gift.timeProps[i]](const ScriptCall& call) { showProp(call.node, prop, "展示限时道具"); });
    }
}

struct RewardItem {
    std::string sheet, picture;
    int count = 0;
};

// The order here is the order of the slots on the reward page: coins, counted props, timed props.
// Two counted props and one timed prop give four items.
std::vector<RewardItem> rewardItemsOf(const Gift& gift)
{
    std::vector<RewardItem> items { { "guide_team_ui.plist", getIconName(E_Reward_Resource_Type::Coin), gift.coins } };
    for (const AmountProp& prop : gift.amountProps)
        items.push_back({ prop.iconPlist, prop.icon, prop.amount });
    // Timed props have no amount, so their count stays 0.
    for (const TimeProp& prop : gift.timeProps)
        items.push_back({ prop.iconPlist, prop.icon });
    return items;
}

void showRewardItem(const ScriptScene& slot, const RewardItem& item, const char* function)
{
    slot.set("P-类型", 1);
    slot.set("P-Plist图", item.sheet);
    slot.set("P-图片", item.picture);
    slot.set("P-个数", item.count);
    slot.run(function);
}

}

void TeamGiftViewUI::_createZappet(vestra::Node* parent)
{
    popupParent = parent;
    ScriptTable table { { "点击关闭按钮", [this] { root.close(); } } };
    for (const GIFT_TYPE grade : { GIFT_TYPE::Gold, GIFT_TYPE::Silver, GIFT_TYPE::Bronze }) {
        table.emplace_back(reportParts, std::string(gradeNames[static_cast<int>(grade)]) + "礼包",
            [this, grade](const ScriptCall& call) { fillPack(call.node, grade); });
    }
    root.open(parent, "公会折扣礼包_合集页.quendo", std::move(table));
    // The packs must be filled before the page is displayed: this run reports the three pack
    // nodes, and each report calls fillPack.
    root.run(reportParts);
    root.run("展示页面");
}

void TeamGiftViewUI::showSuccessPurchaseView(const Gift& gift)
{
    // Holds a copy of the gift, because the player may close the thanks long after the caller's
    // reference has ended. Closing comes last, as this handler belongs to the popup that it
    // closes.
    const auto goOn = [this, gift] {
        showRewards(gift);
        success.close();
    };
    success.open(popupParent.get(), "公会折扣礼包_购买完成界面.quendo", { { "关闭页面", goOn } });
    success.run("展示页面");
}

void TeamGiftViewUI::fillPack(vestra::Node* node, GIFT_TYPE grade)
{
    const Gift gift = offer.getGiftData(grade);
    const char* gradeName = gradeNames[static_cast<int>(grade)];
    ScriptTable table {
        { std::string(gradeName) + "礼包购买", [this, grade] { offer.buyGift(grade); } },
        { reportParts, "公会体力包", [this, gradeName](const ScriptCall& call) { fillGuildPart(call.node, gradeName); } },
        { reportParts, "倒计时", [this](const ScriptCall& call) { countOfferDown(call.node); } },
    };
    addPropSlots(table, gift);
    ScriptScene pack = ScriptScene::of(node, std::move(table));
    pack.detach();
    pack.run(reportParts);
    pack.set("P-金币数", coin_with_spaces(gift.coins));
    // Of the three packs, gold alone is given a time of unlimited life for the buyer.
    if (grade == GIFT_TYPE::Gold)
        pack.set("P-无限体力时间", inMinutes(gift.unlimitedLifeMinutes));
    pack.set("P-道具无限时长", inMinutes(gift.timePropMinutes));
    pack.set("P-公会成员无限体力时间", inMinutes(gift.memberUnlimitedLifeMinutes));
    pack.set("P-礼包价格", "$" + format_price(gift.price));
    pack.set("P-是否购买", gift.purchased);
    pack.run("展示页面");
}

void TeamGiftViewUI::fillGuildPart(vestra::Node* node, const char* gradeName) const
{
    const ScriptScene part = ScriptScene::of(node, { { reportParts, "公会图标", guildIconPainter(offer.guildLogoId()) } });
    part.run(reportParts);
    part.set("P-礼包类型", gradeName);
    part.run("展示页面");
}

void TeamGiftViewUI::countOfferDown(vestra::Node* node) const
{
    countDown(node, [this, clock = ScriptScene::of(node)] {
        clock.set("P-倒计时", _getOverTimeFormat(offer.secondsLeft()));
        clock.run("更新倒计时");
        // Goes on at zero as well, unlike the countdown of the entry icon.
        return true;
    });
}

void TeamGiftViewUI::showRewards(const Gift& gift)
{
    const auto takeSlot = [this](const ScriptCall& call) {
        if (call.value.find("奖励物") != std::string::npos)
            rewardSlots.push_back(ScriptScene::of(call.node));
    };
    const auto leave = [this] {
        offer.game().jumpToGuildTab();
        rewards.close();
    };
    // takeSlot appends in the order of the reports, and that order is the index used below. Slots
    // left from an earlier purchase would take the first places.
    rewardSlots.clear();
    rewards.open(
        popupParent.get(), "宝藏活动_奖励结算_三级宝箱.quendo", { { reportNodes, takeSlot }, { "点击浮层退出按钮", leave } });
    if (!rewards)
        return;
    rewards.node()->setName({}); // The team treasure looks for its own page of this scene by the file's name.
    rewards.run(reportNodes);

    // Makes all indexes up to 8 valid even if the scene reports fewer slots, and drops any beyond
    // them.
    rewardSlots.resize(mostGoods + 1);
    const std::vector<RewardItem> items = rewardItemsOf(gift);
    // With five items, slots 0 to 4 show them and slot 5 belongs to the members. With ten, only
    // the first eight appear and the members get slot 8.
    const size_t membersSlot = std::min(items.size(), mostGoods);
    for (size_t i = 0; i < membersSlot; ++i)
        showRewardItem(rewardSlots[i], items[i], "展示页面");
    if (gift.packSlotHidden)
        rewardSlots[membersSlot].run("隐藏页面");
    else
        showRewardItem(
            rewardSlots[membersSlot], { propsPlist, getIconName(E_Reward_Resource_Type::UnlimitedLife) }, "展示页面_礼包");
    rewards.set("P-奖励个数", membersSlot + 1);
    rewards.run("展示页面");
}

}
