// Owned bytes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vestra {

// Holds a run of bytes by value: a copy duplicates them and equality compares their content. Being
// null means being empty, so a missing and a zero-length input look the same afterwards.
class Data {
public:
    Data() = default;
    explicit Data(std::vector<uint8_t> bytes) : bytes(std::move(bytes)) { }
    Data(const void* start, size_t length)
        : bytes(static_cast<const uint8_t*>(start), static_cast<const uint8_t*>(start) + length)
    {
    }

    const uint8_t* getBytes() const { return bytes.data(); }
    uint8_t* getBytes() { return bytes.data(); }
    size_t getSize() const { return bytes.size(); }
    bool isNull() const { return bytes.empty(); }
    // The view borrows the bytes and has no closing zero; it must not outlive them.
    std::string_view text() const { return { reinterpret_cast<const char*>(bytes.data()), bytes.size() }; }
    bool operator==(const Data&) const = default;

private:
    std::vector<uint8_t> bytes;
};

}
