#include "platform/base/random.h"

namespace os {

std::mt19937& randomEngine()
{
    // One word of seed would not do: the players' ids are drawn from this generator, and must differ.
    static std::mt19937 engine = [] {
        std::random_device device("/dev/urandom");
        std::seed_seq seed { device(), device(), device(), device(), device(), device(), device(), device() };
        return std::mt19937(seed);
    }();
    return engine;
}

int randomInt(int min, int max) { return std::uniform_int_distribution<int>(min, max)(randomEngine()); }

void seedRandom(uint32_t seed) { randomEngine().seed(seed); }

}
