// The picture of each asset.
#pragma once

#include "src/marbo_game/common/assets.h"

#include <string>

namespace z5 {

inline constexpr const char* rewardSheet = "通用资源_道具.plist";

std::string iconOf(z5GameAssetType asset); // A frame of that sheet; empty for none.
std::string getPropsSpriteName(std::string_view name); // By any of the names that an asset has.

}
