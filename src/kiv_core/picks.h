// Random picks, and the ids of special levels.
#pragma once

#include <cstddef>
#include <vector>

namespace kivutils {

// Both draw from rand(), which others seed.
int randomInt(int min, int max); // both ends included
size_t randomIndexByRatio(const std::vector<int>& weights); // 0 when all weigh nothing

enum kGTLevelType { kGTLevelNormal, kGTLevelFrom1000, kGTLevelFrom9000, kGTLevelFrom10000 };
int getGTLevel(kGTLevelType kind, int level);

}
