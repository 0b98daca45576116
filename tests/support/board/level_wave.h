// A sound file of one constant level: what is heard of it is the volume itself.
#pragma once

#include <cstdint>
#include <fstream>
#include <string>

struct LevelWave {
    static constexpr int rate = 48000;

    static void write(const std::string& path, float level, int frames = rate)
    {
        std::ofstream file(path, std::ios::binary);
        auto number = [&](uint32_t value, int bytes) { file.write(reinterpret_cast<const char*>(&value), bytes); };
        file << "RIFF", number(36 + frames * 2, 4), file << "WAVEfmt ", number(16, 4);
        number(1, 2), number(1, 2), number(rate, 4), number(rate * 2, 4), number(2, 2), number(16, 2);
        file << "data", number(frames * 2, 4);
        for (int i = 0; i < frames; ++i)
            number(static_cast<uint16_t>(static_cast<int16_t>(level * 32768)), 2);
    }
};
