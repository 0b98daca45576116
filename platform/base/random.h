// The process's one random generator. `rand()` is left to those who seed it themselves.
#pragma once

#include <cstdint>
#include <random>

namespace os {

std::mt19937& randomEngine(); // seeded from the system's random source
int randomInt(int min, int max); // uniform, both ends included
void seedRandom(uint32_t seed); // for runs that must repeat

}
