/*
 * Keeps one table of assets with their names, analytics ids and timed forms, and answers each
 * query by searching one column of it. What is not found falls back to the first row, so unknown
 * input yields none or id 0 instead of an error.
 */
#include "src/marbo_game/common/assets.h"

#include <algorithm>

namespace z5 {
namespace {

using enum z5GameAssetType;

struct AssetRow {
    z5GameAssetType asset;
    std::string_view name;
    int eventItem;
    z5GameAssetType timedForm = none;
};

// The none row must stay first, as it is the fallback. Coin has two rows so that both names are
// understood; a search by asset stops at the first. Several assets share id 13, so an id does not
// identify an asset.
constexpr AssetRow assetRows[] = {
    { none, "", 0 },
    { coin, "coin", 1 },
    { coin, "金币", 1 },
    { timeFreeze, "时间冻结", 2 },
    { refresh, "刷新", 4 },
    { magicWand, "魔棒", 5 },
    { hammer, "锤子", 3 },
    { preHammer, "锤子4消", 7, timedHammer },
    { preAddTime, "时间增加", 8, timedAddTime },
    { preDoubleStar, "星星翻倍", 9, timedDoubleStar },
    { life, "life", 11, timedLife },
    { timedDoubleStar, "星星翻倍__Time", 109 },
    { timedAddTime, "时间增加__Time", 108 },
    { timedHammer, "锤子4消__Time", 107 },
    { timedLife, "life__Time", 12 },
    { timedDoubleReward, "reward_double__Time", 13 },
    { oneStarPack, "1星卡包", 13 },
    { twoStarPack, "2星卡包", 13 },
    { threeStarPack, "3星卡包", 13 },
    { fourStarPack, "4星卡包", 13 },
    { wildCard, "万能卡", 13 },
    { dogCoin, "dogCoin", 13 },
    { magicCoin, "magicCoin", 13 },
    { templeCoin, "templeCoin", 13 },
};

// The first row stands for everything that is no asset.
template <typename Value> const AssetRow& assetRowWith(Value AssetRow::*column, Value value)
{
    const auto row = std::ranges::find(assetRows, value, column);
    return row == std::end(assetRows) ? assetRows[0] : *row;
}

}

z5GameAssetType assetTypeByName(std::string_view name) { return assetRowWith(&AssetRow::name, name).asset; }

z5GameEventItem getEventIDByAssetType(z5GameAssetType asset)
{
    return z5GameEventItem { assetRowWith(&AssetRow::asset, asset).eventItem };
}

z5GameEventItem getTimelessEventIDByAssetType(z5GameAssetType asset)
{
    // Both preHammer and timedHammer give 107. An asset without a timed form gives 0.
    return getEventIDByAssetType(isTimeLimitAsset(asset) ? asset : timedFormOf(asset));
}

z5GameAssetType timedFormOf(z5GameAssetType asset) { return assetRowWith(&AssetRow::asset, asset).timedForm; }

// timedHammer is found in the row of preHammer, so it is one. timedDoubleReward is not, because no
// row names it as its timed form.
bool isTimeLimitAsset(z5GameAssetType asset) { return assetRowWith(&AssetRow::timedForm, asset).asset != none; }

}
