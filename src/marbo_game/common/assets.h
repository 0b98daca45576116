// What a player can own, and how the analytics call it.
#pragma once

#include <string_view>

namespace z5 {

// The names of the boosters come from another board. On this one the hammer takes a move back, the magic wand swaps the
// units of a bottle, and the time freeze adds a bottle.
enum class z5GameAssetType : int {
    none = 0,
    coin = 1,
    timeFreeze = 3,
    refresh = 4,
    magicWand = 5,
    hammer = 6,
    preHammer = 9,
    preAddTime = 10,
    preDoubleStar = 11,
    life = 12,
    timedDoubleStar = 16, // the timed assets are counted in seconds of unlimited use
    timedAddTime = 17,
    timedHammer = 18,
    timedLife = 19,
    timedDoubleReward = 20,
    oneStarPack = 21,
    twoStarPack = 22,
    threeStarPack = 23,
    fourStarPack = 24,
    wildCard = 25,
    dogCoin = 26,
    magicCoin = 27,
    templeCoin = 28,
};

// The id under which the analytics know an item. Those of the assets come from getEventIDByAssetType.
enum class z5GameEventItem : int { none = 0, coin = 1, video = 10, adBottle = 30, adBag = 31, dollars = 99 };

// Where an asset was won or spent. Other modules report further codes.
enum class z5GameEventPlacement : int {
    unreported = 0,
    beforeLevel = 2,
    inLevel = 3,
    spaceRevive = 4,
    timeRevive = 5,
    spaceReviveAgain = 6,
    timeReviveAgain = 7,
    winCoins = 8,
    doubledWinCoins = 9,
    homePanel = 10,
    levelPanel = 11,
    levelFailed = 12,
    levelQuit = 13,
    firstLaunchGift = 15,
    container = 16,
    successChest = 302,
};

z5GameAssetType assetTypeByName(std::string_view name); // none for an unknown name
z5GameEventItem getEventIDByAssetType(z5GameAssetType asset);
z5GameEventItem getTimelessEventIDByAssetType(z5GameAssetType asset); // one id for an asset and its timed form
z5GameAssetType timedFormOf(z5GameAssetType asset); // none when there is no such form
bool isTimeLimitAsset(z5GameAssetType asset); // whether it is the timed form of another asset

}
