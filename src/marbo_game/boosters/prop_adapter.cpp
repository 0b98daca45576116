/*
 * Ties the stock, the buttons and the purchase windows to the level. At the start it charges for
 * the boosters chosen beforehand and marks them with the level id; isInUse() reads that mark, so
 * they and their twins then work without touching the stock. A click on a button leads either to a
 * purchase, which ends in the same click again, or to the board, after which consume() charges the
 * stock. Stock changes made here are passed on to the analytics through report().
 */
#include "src/marbo_game/boosters/prop_adapter.h"

#include "platform/base/random.h"
#include "src/marbo_game/common/game_protocol.h"
#include "src/marbo_game/common/game_recorder.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>

namespace z5 {

// --- The level --------------------------------------------------------------------------------------------------------

void z5GamePropAdapter::onStart(const z5GameStartParams&)
{
    isSwapping = false; // A swap that was under way has gone with its board.
    popups.discard();
    checkFirstLaunchGiftPropCountsEvent();
    // This has to precede the creation of the buttons, so that getPropInfo() already knows which
    // boosters are in use.
    takePrelevelBoosters();
    propSystem.createButtons();
}

void z5GamePropAdapter::checkFirstLaunchGiftPropCountsEvent()
{
    // The flag is stored with the stock, so the gift is reported once per record. The reported
    // number is the fixed starting count, whatever the stock holds by now.
    if (stock.isSendGiftPropEvent())
        return;
    for (const Booster& booster : boosterTable) {
        host().sendPropItemInfo(z5GameEventPlacement::firstLaunchGift, getEventIDByAssetType(booster.asset),
            z5_data_props::startingCount, protocol().getLevelID(), {});
    }
    stock.setSendGiftPropEventTrue();
}

// A choice counts for one level, over all its starts.
void z5GamePropAdapter::takePrelevelBoosters()
{
    // The selection must be read before the video's boosters are taken back. With an empty stock
    // the video raises the count to 1 and the booster is selected; after the removal the count is
    // 0 and it would be missing.
    const Assets taken = getPrelevelItemSelectVector();
    if (isChosenByVideo)
        addOneOfEachPrelevel(-1);
    for (z5GameAssetType asset : taken) {
        // For a video the stock has been settled above. Otherwise the free mark is cleared before
        // addPropCount(), whose save then stores both.
        if (!isChosenByVideo) {
            stock.setShowFreeFinish(costType(asset));
            addPropCount(asset, -1, z5GameEventPlacement::beforeLevel, false);
        }
        // The mark is set after the charge, because addOneOfEachPrelevel() skips boosters in use.
        // On a restart of the same level the mark keeps them out of the selection, so they are not
        // charged twice.
        stock.takeAlong(costType(asset), protocol().getLevelID());
    }
    setPrelevelItemSelectVector({});
}

void z5GamePropAdapter::onLevelOver()
{
    propSystem.destoryAllButtonTip();
    propSystem.destoryNoArrowTip();
}

void z5GamePropAdapter::onQuit()
{
    popups.discard();
    propSystem.destoryButtons();
}

void z5GamePropAdapter::updateCoinUI()
{
    popups.updateCoinUI();
    protocol().updateCoinUI();
}

// --- The stock --------------------------------------------------------------------------------------------------------

GamePropInfo z5GamePropAdapter::getPropInfo(ItemType type) const
{
    const Booster& booster = boosterOf(type);
    // In bag mode the boosters with a button open at level 2 instead of 5; those chosen before a
    // level keep their own unlock level.
    const bool opensEarly = booster.button && tullo::GameConfigLoader::getInstance().isBagMode();
    GamePropInfo info {
        .type = type,
        .name = booster.name,
        .picture = booster.button ? "通用资源_道具_内部道具" + std::to_string(booster.button) + ".png" : "",
        .price = booster.price,
        .unlockLevel = opensEarly ? buttonsUnlockLevelWithBags : booster.unlockLevel,
        .count = stock.getCount(type),
        .seconds = stock.getTime(type),
        .free = stock.isShowFree(type) || isInUse(type),
        .inUse = isInUse(type),
    };
    // A hammer can be taken along one level before its twin's button opens.
    info.unlocked = info.inUse || protocol().getLevelID() >= info.unlockLevel;
    // Only the stock counts here, so a booster in use with a count of 0 is not usable in this
    // sense.
    info.usable = info.unlocked && info.count > 0;
    return info;
}

z5GamePropAdapter::Assets z5GamePropAdapter::getUnlockProps() const
{
    Assets unlocked;
    const auto addIfUnlocked = [&](ItemType type) {
        if (getPropInfo(type).unlocked)
            unlocked.push_back(boosterOf(type).asset);
    };
    std::ranges::for_each(inLevelBoosters, addIfUnlocked);
    std::ranges::for_each(preLevelBoosters, addIfUnlocked);
    return unlocked;
}

z5GameAssetType z5GamePropAdapter::randomOneUnlockProp() const
{
    Assets unlocked = getUnlockProps();
    std::erase_if(unlocked, [](z5GameAssetType asset) { return boosterOf(costType(asset)).isPreLevel(); });
    // The list is empty at level 4 in the plain mode, for example, unless a booster taken along
    // has unlocked its twin. Without the check the upper bound would be -1.
    return unlocked.empty() ? z5GameAssetType::none : unlocked[os::randomInt(0, static_cast<int>(unlocked.size()) - 1)];
}

void z5GamePropAdapter::addPropCount(z5GameAssetType asset, int count, z5GameEventPlacement placement, bool fromVideo)
{
    const ItemType type = costType(asset);
    stock.addCount(type, count);
    // addCount() does not save when a running period blocks a removal, but a cleared free mark may
    // still be waiting to be stored.
    saveData();
    const z5GameEventItem item = getEventIDByAssetType(asset);
    // During a period the change goes under the timed id, and a removal counts as one use at most:
    // -5 is reported as -1, while 3 stays 3. Outside a period a timed asset is not reported here
    // but in addPropSecond().
    if (stock.isInfinity(type))
        report(placement, true, { { getTimelessEventIDByAssetType(asset), std::max(count, -1) } });
    else if (item != z5GameEventItem::none && !isTimeLimitAsset(asset))
        report(placement, fromVideo, { { item, count } });
}

void z5GamePropAdapter::addPropSecond(z5GameAssetType asset, int seconds, z5GameEventPlacement placement, bool fromVideo)
{
    stock.addTime(costType(asset), seconds);
    // One item is reported, however many seconds it brings.
    if (isTimeLimitAsset(asset))
        report(placement, fromVideo, { { getEventIDByAssetType(asset), 1 } });
}

void z5GamePropAdapter::clearInfinityProp()
{
    for (ItemType type : preLevelBoosters)
        stock.setTime(type, 0);
}

// The analytics record each change of boosters as an exchange: the player pays with one video, or with none, for the items.
void z5GamePropAdapter::report(z5GameEventPlacement placement, bool fromVideo, const z5GameDelegate::EventItems& items) const
{
    if (placement != z5GameEventPlacement::unreported)
        host().sendPropItemInfo(placement, z5GameEventItem::video, fromVideo ? -1 : 0, protocol().getLevelID(), items);
}

// --- Before a level ---------------------------------------------------------------------------------------------------

z5GamePropAdapter::Assets z5GamePropAdapter::getPrelevelItemSelectVector() const
{
    Assets selected;
    // The result follows the order of this table and names each booster once, even if it was
    // chosen twice. A booster must be wanted, not yet in use, available and unlocked.
    for (ItemType type : preLevelBoosters) {
        const z5GameAssetType asset = boosterOf(type).asset;
        const bool isWanted = isChosenByVideo || std::ranges::count(chosen, asset) || stock.isInfinity(type);
        if (isWanted && !isInUse(type) && stock.canUseProp(type) && getPropInfo(type).unlocked)
            selected.push_back(asset);
    }
    return selected;
}

void z5GamePropAdapter::setPrelevelItemSelectVector(const Assets& assets)
{
    chosen = assets;
    isChosenByVideo = false;
}

void z5GamePropAdapter::setPrelevelItemByAd()
{
    // The boosters enter the stock now, and takePrelevelBoosters() takes them out again because of
    // the flag, so a count of 0 goes to 1 and back to 0.
    addOneOfEachPrelevel(1);
    chosen.clear();
    isChosenByVideo = true;
}

bool z5GamePropAdapter::isPrePropContain(z5GameAssetType asset) const
{
    return isInUse(costType(asset)) || std::ranges::count(getPrelevelItemSelectVector(), asset);
}

// For Hammer the mark of PreHammer is compared: if it holds 12, both are in use in level 12 and no
// longer in level 13.
bool z5GamePropAdapter::isInUse(ItemType type) const { return stock.isTakenAlong(freedBy(type), protocol().getLevelID()); }

// A negative count takes boosters away, but none that is in use. While one can be used without limit, its stock does not change.
void z5GamePropAdapter::addOneOfEachPrelevel(int count)
{
    z5GameDelegate::EventItems items;
    for (ItemType type : preLevelBoosters) {
        const z5GameAssetType asset = boosterOf(type).asset;
        const bool isTakenAlready = count < 0 && isInUse(type);
        // At level 6 a count of 1 gives PreHammer and PreAddTime one each, while PreDoubleStar,
        // which opens at 8, gets 0 and is still listed in the report.
        const int change = getPropInfo(type).unlocked && !isTakenAlready ? count : 0;
        if (!stock.isInfinity(type)) {
            stock.addCount(type, change);
            items[getEventIDByAssetType(asset)] = change;
        } else if (change < 0) {
            // A use during a period is reported under the timed id; a gift during a period is
            // neither stored nor reported.
            items[getEventIDByAssetType(timedFormOf(asset))] = change;
        }
    }
    report(z5GameEventPlacement::beforeLevel, true, items);
}

// --- In a level -------------------------------------------------------------------------------------------------------

void z5GamePropAdapter::onClickButton(ItemType type)
{
    if (isSwapping)
        return;
    // A booster in use passes with an empty stock, since consume() will not charge for it.
    if (stock.getCount(type) < 1 && !isInUse(type))
        return offerToBuy(type);

    // The magic bar charges from a callback, as its outcome is known only later. The others are
    // charged at once if the board accepts them; a refusal costs nothing and shows the banner.
    if (type == ItemType::MagicBar)
        useMagicBar();
    else if (protocol().useOneProp(boosterOf(type).asset, {}, {}))
        consume(type);
    else
        propSystem.showPropBanner(type);
    propSystem.refreshButton(type);
}

void z5GamePropAdapter::offerToBuy(ItemType type)
{
    // The info is copied into the grant, which adds info.amount, here the default of 1. That makes
    // the stock sufficient for the click that follows as the use.
    const GamePropInfo info = getPropInfo(type);
    const auto grant = [this, info](bool fromVideo) {
        changeCount(info.type, info.amount, fromVideo);
        propSystem.refreshButton(info.type);
    };
    popups.createPropPopup(info, { .grant = grant, .use = [this, type] { onClickButton(type); } });
}

// The player may still cancel the swap, so it counts as used only when they have picked a bottle.
void z5GamePropAdapter::useMagicBar()
{
    const auto onResult = [this](bool swapped) {
        if (!swapped)
            propSystem.showPropBanner(ItemType::MagicBar);
        isSwapping = false;
        propSystem.refreshButton(ItemType::MagicBar);
    };
    // Set before the call, so that a result delivered during the call can clear it. Set
    // afterwards, it would block the buttons for good in that case.
    isSwapping = true;
    protocol().useOneProp(
        boosterOf(ItemType::MagicBar).asset, life.guard(onResult), life.guard([this] { consume(ItemType::MagicBar); }));
}

// By now the board has applied the effect, or has noted that it owes the booster back. Board and stock are stored together.
void z5GamePropAdapter::consume(ItemType type)
{
    // The daily tasks count a booster that costs nothing too, so they come before the check for
    // use.
    host().sendEventForDailyTask(z5GameTaskEventID::boosterUsed, 1);
    host().sendEventForDailyTask(z5GameTaskEventID::levelBoosterUsed, 1);
    if (isInUse(type))
        return;
    protocol().saveTogether([&] {
        // Cleared first, so that the save in changeCount() includes it.
        stock.setShowFreeFinish(type);
        changeCount(type, -1, false);
    });
}

void z5GamePropAdapter::changeCount(ItemType type, int count, bool fromVideo)
{
    addPropCount(boosterOf(type).asset, count, z5GameEventPlacement::inLevel, fromVideo);
    // The recorder gets the count and the coins as they are after the change.
    params.recorder->playPropChange(boosterOf(type).asset, stock.getCount(type), host().getCoinCount(), fromVideo);
}

void z5GamePropAdapter::openContainerByVideo(std::function<void(bool)> onResult)
{
    // Success and refusal share this one answer. Only the success path needs this object, for the
    // report, so only that one is guarded by its life.
    const vestra::Once<void(bool)> answer = std::move(onResult);
    const auto open = life.guard([this, answer] {
        answer(true);
        report(z5GameEventPlacement::container, true, {});
    });
    const auto refuse = [answer] { answer(false); };
    protocol().tryShowVideoAD(popupLayer(), z5GameADType::gift, open, refuse, refuse);
}

void z5GamePropAdapter::onDestoryNoArrowTip() { protocol().resetCantEraseTip(); }

}
