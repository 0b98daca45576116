// How the product table calls the assets.
#pragma once

#include "src/marbo_game/common/assets.h"

namespace z5 {

z5GameAssetType assetOfProductReward(std::string_view name); // None for an unknown name.

constexpr bool isCardAsset(z5GameAssetType asset)
{
    return asset >= z5GameAssetType::oneStarPack && asset <= z5GameAssetType::wildCard;
}

}
