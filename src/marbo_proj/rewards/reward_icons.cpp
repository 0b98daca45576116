/*
 * Finds the sprite frame name of an asset, given either the asset or one of its names. A name is
 * first resolved to an asset and then goes through the same switch, so both ways give the same
 * picture.
 */
#include "src/marbo_proj/rewards/reward_icons.h"

#include "src/marbo_proj/purchase/reward_names.h"

namespace z5 {

std::string iconOf(z5GameAssetType asset)
{
    // Without a default case, a compiler can warn when a new asset has no picture here.
    switch (asset) {
        using enum z5GameAssetType;
    case coin: return "通用资源_道具_金币_等级1.png";
    case hammer: return "通用资源_道具_内部道具1.png";
    case magicWand: return "通用资源_道具_内部道具2.png";
    case timeFreeze: return "通用资源_道具_内部道具3.png";
    case refresh: return "通用资源_道具_内部道具4.png";
    case preHammer:
    case timedHammer: return "通用资源_道具_外部道具1.png";
    case preAddTime:
    case timedAddTime: return "通用资源_道具_外部道具2.png";
    case preDoubleStar:
    case timedDoubleStar: return "通用资源_道具_外部道具3.png";
    case life:
    case timedLife: return "通用资源_道具_体力_无限.png";
    case timedDoubleReward: return "double_rewards.png";
    case oneStarPack: return "pack_1.png";
    case twoStarPack: return "pack_2.png";
    case threeStarPack: return "pack_3.png";
    case fourStarPack: return "pack_4.png";
    case wildCard: return "wild_card.png";
    case dogCoin: return "token_dog.png";
    case magicCoin: return "token_magic.png";
    case templeCoin: return "token_temple.png";
    case none: break;
    }
    return {};
}

std::string getPropsSpriteName(std::string_view name)
{
    if (name == "生命")
        return iconOf(z5GameAssetType::life);
    if (name == "星星双倍")
        return iconOf(z5GameAssetType::preDoubleStar);
    const z5GameAssetType asset = assetTypeByName(name);
    // The usual names win, and the product table's names are tried only after them. If neither
    // knows the name, the result is empty.
    return iconOf(asset != z5GameAssetType::none ? asset : assetOfProductReward(name));
}

}
