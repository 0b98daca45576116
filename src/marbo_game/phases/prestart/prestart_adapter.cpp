/*
 * Translates between the booster types of the windows before a level and the asset types of the
 * game, in which counts and selections are kept.
 */
#include "src/marbo_game/phases/prestart/prestart_adapter.h"

#include <algorithm>

namespace z5 {

namespace {

z5GameAssetType assetOf(PrestartPropType type)
{
    switch (type) {
    case PrestartPropType::addTime: return z5GameAssetType::preAddTime;
    case PrestartPropType::doubleStar: return z5GameAssetType::preDoubleStar;
    // Stands for hammer, and for any value outside the enum too.
    default: return z5GameAssetType::preHammer;
    }
}

}

void z5GamePrestartAdapter::consumeCoin(int price)
{
    host().addCoin(-price, place == Place::home ? z5GameEventPlacement::homePanel : z5GameEventPlacement::levelPanel);
}

PrestartPropInfo z5GamePrestartAdapter::getOnePropInfo(PrestartPropType type)
{
    const GamePropInfo info = protocol().getPropInfo(assetOf(type));
    // Filled by position: the first four fields are plain ints, so the order must follow
    // PrestartPropInfo, or a price could pass for a count unnoticed.
    return { info.unlockLevel, info.seconds, info.count, info.price, info.free, info.inUse, info.unlocked };
}

void z5GamePrestartAdapter::addOnePropCount(PrestartPropType type, int count)
{
    protocol().addPropCount(assetOf(type), count, z5GameEventPlacement::beforeLevel, false);
    saveData();
}

PrestartSelection z5GamePrestartAdapter::getPrelevelItemSelectArr()
{
    const std::vector<z5GameAssetType> chosen = protocol().getPrelevelItemSelectVector();
    PrestartSelection selection;
    for (const PrestartPropType type : prestartPropTypes)
        selection[static_cast<size_t>(type)] = std::ranges::count(chosen, assetOf(type)) > 0;
    return selection;
}

void z5GamePrestartAdapter::setPrelevelItemSelectArr(PrestartSelection selection)
{
    // The new list replaces the old one whole; bits 1 and 3 give preHammer and then preDoubleStar,
    // and bit 0 is not looked at.
    std::vector<z5GameAssetType> chosen;
    for (const PrestartPropType type : prestartPropTypes) {
        if (selection[static_cast<size_t>(type)])
            chosen.push_back(assetOf(type));
    }
    protocol().setPrelevelItemSelectVector(chosen);
}

void z5GamePrestartAdapter::tryShowPropVideoAD(Done onReward)
{
    protocol().tryShowVideoAD(windowParent(), z5GameADType::prelevelItem, std::move(onReward), {}, {});
}

}
