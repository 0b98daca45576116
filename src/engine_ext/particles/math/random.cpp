/*
 * Hands out consecutive seeds from one shared counter; the first after a reset is 4920.
 */
#include "src/engine_ext/particles/math/random.h"

namespace RRP {

namespace {

constexpr uint32_t firstGlobalSeed = 4919;
uint32_t globalSeed = firstGlobalSeed;

}

uint32_t GetGlobalRandomSeed() { return ++globalSeed; }

void ResetGlobalRandomSeed() { globalSeed = firstGlobalSeed; }

}
