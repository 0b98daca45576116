#include "src/marbo_proj/purchase/reward_names.h"

#include <map>

namespace z5 {

z5GameAssetType assetOfProductReward(std::string_view name)
{
    using enum z5GameAssetType;
    static const std::map<std::string_view, z5GameAssetType> ownNames {
        { "生命个数", life },
        { "生命时段", timedLife },
        { "星星翻倍时段", timedDoubleStar },
        { "时间增加时段", timedAddTime },
        { "锤子4消时段", timedHammer },
    };
    if (const auto found = ownNames.find(name); found != ownNames.end())
        return found->second;
    // The other assets have their usual names here, except for those that only activities use.
    const bool isActivityName = name == "coin" || name == "life" || name.ends_with("__Time");
    return isActivityName ? none : assetTypeByName(name);
}

}
