#include "platform/base/random.h"

namespace os {

std::mt19937& randomEngine()
{
    static std::mt19937 engine { std::random_device("/dev/urandom")() };
    return engine;
}

int randomInt(int min, int max) { return std::uniform_int_distribution<int>(min, max)(randomEngine()); }

void seedRandom(uint32_t seed) { randomEngine().seed(seed); }

}
