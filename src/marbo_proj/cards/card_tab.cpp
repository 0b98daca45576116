/*
 * Connects the card collection library to the game's tabs, rewards and popups. setUp() decides
 * whether cards are enabled, and setPosNodes() must come after it, because it loads the
 * configuration only if they are. From then on tab changes open, preload or release the
 * collection, and card rewards are put into its stash. Two tasks fit the guidance and the preview
 * into a chain of popups. Rewards from the collection are granted as ordinary assets.
 */
#include "src/marbo_proj/cards/card_tab.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/purchase/reward_names.h"
#include "src/marbo_proj/rewards/reward_icons.h"
#include "src/marbo_proj/services/res_tool.h"
#include "src/marbo_proj/services/saved_together.h"

using actlib::MergeCardPackage;
using kivutils::ScriptScene;

namespace z5 {

namespace {

constexpr z5GameEventPlacement cardRewardPlacement { -307 };

// The grade is the distance from oneStarPack: an asset two places after it gives package type 2.
// The packs must therefore stand in the same order in both enums. An asset that is no card counts
// as one star. Wild cards do not get here, as addCardPack() handles them first.
MergeCardPackage::PackageType gradeOf(z5GameAssetType pack)
{
    const int grade = static_cast<int>(pack) - static_cast<int>(z5GameAssetType::oneStarPack);
    return isCardAsset(pack) ? static_cast<MergeCardPackage::PackageType>(grade) : MergeCardPackage::oneStar;
}

int highestLevel() { return feature<IGamePlayFeature>().getMaxLevelID(); }

}

// The names are matched to the members of MergeCardCfgFile by position, so their order matters.
const actlib::MergeCardCfgFile z5CardTab::files {
    "marbo_卡牌总配置.json",
    "marbo_Merge_卡组列表.csv",
    "marbo_Merge_卡片列表.csv",
    "marbo_卡包配置表.json",
    "marbo_Zeriru_新卡限制.csv",
    "Zeriru_card_language.lan",
    "Merge_card_language.lan",
    "merge_card_userdata.dat",
};

void z5CardTab::createSubSystems(bool)
{
    FeatureLocator::getInstance()->addFeature<ICardFeature>(this);
    // Rewards that are no cards are ignored here. The `popup` flag decides whether the pack is
    // opened before the player or just stashed.
    listen<UserDataEvent::RewardGotSliently>([this](const auto& reward) {
        if (isCardAsset(reward.asset))
            reward.popup ? popupDrawCardPack(reward.asset, reward.count) : addCardPack(reward.asset, reward.count);
    });
}

// Cards exist only for template 0 of the A/B test. Stashing, the collection page and the guidance
// all depend on this flag.
void z5CardTab::setUp() { isEnabled = KivABTest::getInstance()->getTemplateType() == 0; }

void z5CardTab::setPosNodes(const z5PosNodes& nodes)
{
    pageNode = nodes.navigator.cardPage;
    popupNode = nodes.navigator.popups;
    // The nodes are kept even when cards are disabled, because the locked page still opens in
    // `pageNode`.
    if (!isEnabled)
        return;
    cards.loadFileConfig(files);
    cards.setTopLayer(popupNode.get());
}

void z5CardTab::onTabChange(z5NavTabType, z5NavTabType to)
{
    if (to == z5NavTabType::none) {
        // No tab is open any more, so everything is let go, the views before the resources they
        // show.
        background.close();
        cards.removeCardMainView();
        cards.removeCardRes();
        z5ResTool::getInstance()->releaseRes(z5ResPlace::cardTab);
    } else if (to == z5NavTabType::cards) {
        createOrUpdateBackground();
        if (isCardActivityActive())
            cards.popupCardMainLayer(pageNode.get(), {});
    } else if (isCardActivityActive()) {
        // Another tab is open, so the resources are loaded ahead of a visit to the card page.
        cards.preloadCardRes();
    }
}

void z5CardTab::createOrUpdateBackground()
{
    background = ScriptScene::openOnce(pageNode.get(), "Z5P_卡牌模块_未解锁卡片收集系统.quendo");
    background.set("P-解锁关卡", unlockLevel);
    background.run("未解锁");
    if (background) // Otherwise it would show through while the main page fades in.
        background.node()->setVisible(!isCardActivityActive());
}

// --- Packs ------------------------------------------------------------------------------------------------------------

void z5CardTab::popupDrawCardPack(z5GameAssetType type, int count)
{
    addCardPack(type, count);
    // The popup is not told about this pack. It works on the stash, so the pack has to be there
    // first.
    popupStashCardPack({});
}

void z5CardTab::addCardPack(z5GameAssetType type, int count)
{
    // Wild cards have a stash call of their own, without a grade. While cards are disabled,
    // neither branch stashes anything.
    if (isEnabled && type == z5GameAssetType::wildCard)
        cards.stashPremiumCard(count);
    else if (isEnabled)
        actlib::DrawCardHelper::stashCard(count, gradeOf(type));
}

void z5CardTab::popupStashCardPack(Done done) { cards.popupStashCard(popupNode.get(), std::move(done)); }

bool z5CardTab::isCardActivityActive() { return isEnabled && highestLevel() >= unlockLevel; }

// Stricter than isCardActivityActive() by one level. If `unlockLevel` were 20, a highest level of
// 20 would be active but not yet already active, and 21 would be both.
bool z5CardTab::isCardActivityAlreadyActive() const { return isEnabled && highestLevel() > unlockLevel; }

// --- The guidance -----------------------------------------------------------------------------------------------------

bool z5CardTab::isGuidanceStage() const { return !cards.getShowFirstGuidance() && highestLevel() > unlockLevel; }

// When the guidance opens, the task ends the whole chain, so no later task puts its popup on top.
// Otherwise the chain goes on. The guidance can open at `unlockLevel` itself, whereas
// isGuidanceStage() needs a level beyond it.
std::optional<Task> z5CardTab::createCardGuidance()
{
    return Task::create("卡包新手引导", lifetime.guard([this](TaskPtr* task) {
        if (!isCardActivityActive() || cards.getShowFirstGuidance())
            return task->finishCurrentTask("卡包不进入新手引导");
        showPopupGuidance();
        task->finishCurrentTaskAndStopTaskTree("卡包进入新手引导");
    }));
}

// The collection has no preview to show. The task still ends its chain in the cases in which a preview would open.
std::optional<Task> z5CardTab::createCardPreview(bool isAllowed)
{
    return Task::create("卡包预告", lifetime.guard([this, isAllowed](TaskPtr* task) {
        if (isAllowed && cards.getShowFirstGuidance() && isCardActivityAlreadyActive())
            task->finishCurrentTaskAndStopTaskTree("弹窗");
        else
            task->finishCurrentTask("不弹窗");
    }));
}

void z5CardTab::showPopupGuidance()
{
    // Both steps of the guidance share this one member, so an earlier window is closed before it
    // is replaced.
    guidance.close();
    guidance = ScriptScene::open(
        popupNode.get(), "mc_新手界面_卡牌收集开始弹窗.quendo", { { "弹窗退出完毕", [this] { showMainPageGuidance(); } } });
    // Set up before the window's entry is run, so that the countdown is not blank when it appears.
    kivutils::nowAndEvery(1, guidance.node(), "更新倒计时时间", lifetime.guard([this] {
        guidance.set("P-倒计时字符串", cards.getActivityRemainingTimeLabel());
        // A remaining time of 1 still counts as running, and 0 as over.
        guidance.set("P-倒计时是否结束", cards.getActivityRemainingTime() < 1);
        guidance.run("更新倒计时时间");
    }));
    guidance.run("弹窗进入");
}

void z5CardTab::showMainPageGuidance()
{
    // The click hint is closed before the jump, so it does not lie over the card page.
    const auto enterTab = [this] {
        guidance.close();
        jumpToCardPage();
    };
    guidance.close();
    guidance = ScriptScene::open(popupNode.get(), "mc_新手界面_点击引导.quendo", { { "卡牌模块点击引导退出完成", enterTab } });
    guidance.run("卡牌模块点击引导进入");
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

// In `done` the collection notes the claim or takes the price. That is stored together with the rewards.
void z5CardTab::distributeCardReward(const Items& items, actlib::Done done)
{
    saveTogether([&] {
        for (const auto& [name, count] : items) {
            // A name that belongs to no asset is skipped, and the other items are still granted.
            if (const z5GameAssetType asset = assetTypeByName(name); asset != z5GameAssetType::none)
                grant({ asset, count, cardRewardPlacement, true });
        }
        // Runs after the grants but still inside saveTogether(), even if no item was recognised.
        // Moved outside, the claim could be stored apart from its rewards.
        actlib::callIfSet(done);
    });
}

std::pair<std::string, std::string> z5CardTab::getPropPlistAndPic(const std::string& name)
{
    // All pictures come from the same sheet, and the name selects only the sprite.
    return { rewardSheet, getPropsSpriteName(name) };
}

}
