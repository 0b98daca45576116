// The random numbers of particle systems. The same seed always gives the same effect.
#pragma once

#include <bit>
#include <cstdint>

namespace RRP {

class Xorshift128 {
public:
    explicit Xorshift128(uint32_t seed = 0) : x(seed), y(spread(x)), z(spread(y)), w(spread(z)) { }

    uint32_t next()
    {
        const uint32_t t = x ^ (x << 11);
        x = y;
        y = z;
        z = w;
        return w = w ^ (w >> 19) ^ t ^ (t >> 8);
    }
    float nextFloat() { return mantissaOf(next()) * std::bit_cast<float>(0x34000001u); } // from 0 to 1
    uint8_t nextByte() { return byteOf(next()); }

    static float mantissaOf(uint32_t draw) { return static_cast<float>(static_cast<int32_t>(draw & 0x7fffff)); }
    static uint8_t byteOf(uint32_t draw) { return static_cast<uint8_t>(draw >> 15); }

private:
    static uint32_t spread(uint32_t word) { return word * 1812433253 + 1; }

    uint32_t x, y, z, w;
};

// A particle stores one seed. Each module adds its own offset to it and so draws the same values in every frame.
enum class RandomOffset : uint32_t {
    StartSpeed = 0x96AA4DE3,
    Color = 0x591BC05C,
    ColorBySpeed = 0x40EB95E4,
    Size = 0x8D2C8431,
    SizeBySpeed = 0xF3857F6F,
    SheetFrame = 0x13740583,
    SheetRow = 0xAF502044,
    SpeedLimit = 0x13371337,
    Drag = 0x53271233,
    Rotation = 0x6AED452E,
    RotationBySpeed = 0xDEC4AEA1,
    Velocity = 0xE0FBD834,
    Force = 0x12460F3B,
};

inline Xorshift128 randomOf(uint32_t particleSeed, RandomOffset offset)
{
    return Xorshift128(particleSeed + static_cast<uint32_t>(offset));
}

// The counter from which systems without a seed of their own take one.
uint32_t GetGlobalRandomSeed();
void ResetGlobalRandomSeed();

}
