// Tells whether stored bytes have been damaged. It is no protection against somebody who changes them on purpose.
#pragma once

#include <cstdint>
#include <string_view>

namespace os {

// FNV-1a. Given the checksum of what comes before, it goes on from there.
constexpr uint32_t checksum(std::string_view bytes, uint32_t sum = 2166136261U)
{
    for (const char byte : bytes)
        sum = (sum ^ static_cast<uint8_t>(byte)) * 16777619U;
    return sum;
}

}
