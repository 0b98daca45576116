// The SDK's random values. Both ends of a range are included, and one that ends before it begins gives `min`. Engine thread only.
#pragma once

#include <random>
#include <string>
#include <string_view>
#include <vector>

namespace tarvik {

inline constexpr std::string_view lettersAndDigits = "abcdefghijklmnopqrstuvwxyz0123456789";

class RandomValues {
public:
    static RandomValues* getInstance();
    RandomValues(); // also seeds rand()

    int randomInt(int min, int max); // from rand()
    int randomIntEx(int min, int max); // from a generator that nobody else draws from
    float randomFloat(float min, float max); // from rand()
    std::vector<int> randomIntVector(int min, int max, int count); // all different
    std::string randomString(int length); // letters and digits, from the own generator

private:
    std::minstd_rand generator;
};

}
