#include "src/tarvik_sdk/tools/random_values.h"

#include "platform/base/random.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace tarvik {

namespace {

constexpr char badRangeMessage[] = "----------ERROR:随机值范围不对";

int intoRange(int64_t drawn, int min, int max)
{
    SDK_ASSERT(max >= min, badRangeMessage);
    return max < min ? min : static_cast<int>(min + drawn % (int64_t { max } - min + 1));
}

}

RandomValues* RandomValues::getInstance() { return os::singleton<RandomValues>(); }

// Both generators follow the process's own, so that a run with a given seed can be repeated.
RandomValues::RandomValues() : generator(os::randomEngine()()) { std::srand(os::randomEngine()()); }

int RandomValues::randomInt(int min, int max) { return intoRange(std::rand(), min, max); }

int RandomValues::randomIntEx(int min, int max) { return intoRange(generator(), min, max); }

float RandomValues::randomFloat(float min, float max)
{
    return static_cast<float>(min + std::rand() / static_cast<double>(RAND_MAX) * (static_cast<double>(max) - min));
}

std::vector<int> RandomValues::randomIntVector(int min, int max, int count)
{
    const int size = std::max(max - min + 1, 0);
    SDK_ASSERT(max >= min && count >= 0 && count <= size, badRangeMessage);
    std::vector<int> values(size);
    std::iota(values.begin(), values.end(), min);
    std::ranges::shuffle(values, os::randomEngine());
    values.resize(std::clamp(count, 0, size));
    return values;
}

std::string RandomValues::randomString(int length)
{
    std::string text;
    for (int i = 0; i < length; ++i)
        text += lettersAndDigits[generator() % lettersAndDigits.size()];
    return text;
}

}
