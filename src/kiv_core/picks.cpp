#include "src/kiv_core/picks.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace kivutils {

int randomInt(int min, int max) { return rand() % (max - min + 1) + min; }

size_t randomIndexByRatio(const std::vector<int>& weights)
{
    int total = std::accumulate(weights.begin(), weights.end(), 0);
    if (total == 0)
        return 0;
    int drawn = rand() % total;
    int sum = 0;
    auto found = std::ranges::find_if(weights, [&](int weight) { return (sum += weight) > drawn; });
    return found != weights.end() ? found - weights.begin() : 0;
}

int getGTLevel(kGTLevelType kind, int level)
{
    switch (kind) {
    case 0: return level;
    case 1: return -(level + 1000);
    case 2: return -(level + 9000);
    case 3: return -(level + 10000);
    default: return -level;
    }
}

}
