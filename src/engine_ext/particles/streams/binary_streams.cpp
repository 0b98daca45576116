/*
 * Turns fields into bytes and back by walking them in the same order on both sides, since nothing
 * in the stream identifies a field. Both directions copy the processor's own byte order, so the
 * little-endian format relies on a little-endian machine.
 */
#include "src/engine_ext/particles/streams/binary_streams.h"

#include <cstring>

namespace RRP {

template <typename T> void StreamedBinaryRead::read(T* value)
{
    *value = 0;
    // With 3 bytes left, a float stays 0 and nothing is consumed.
    if (rest.size() < sizeof(T))
        return reject();
    std::memcpy(value, rest.data(), sizeof(T));
    rest = rest.subspan(sizeof(T));
}

void StreamedBinaryRead::read(bool* value)
{
    uint8_t byte;
    read(&byte);
    *value = byte != 0;
}

void StreamedBinaryRead::TransferBasicData(BasicField field, const char*)
{
    std::visit([this](auto* value) { read(value); }, field);
}

void StreamedBinaryRead::TransferSTLStyleArray(std::vector<Keyframe>& keys, const char*)
{
    constexpr size_t bytesOfKey = 4 * sizeof(float);
    uint64_t count;
    read(&count);
    // Dividing avoids the overflow that count * bytesOfKey could have. With 40 bytes left, 2 keys
    // fit and a count of 3 is rejected before memory is taken.
    if (count > rest.size() / bytesOfKey)
        return reject();
    keys.assign(count, {});
    for (Keyframe& key : keys)
        transferElement(key);
}

template <typename T> void StreamedBinaryWrite::write(T value)
{
    for (const uint8_t byte : std::bit_cast<std::array<uint8_t, sizeof(T)>>(value))
        bytes.push_back(byte);
}

void StreamedBinaryWrite::TransferBasicData(BasicField field, const char*)
{
    std::visit([this](auto* value) { write(*value); }, field);
}

void StreamedBinaryWrite::TransferSTLStyleArray(std::vector<Keyframe>& keys, const char*)
{
    write<uint64_t>(keys.size());
    for (Keyframe& key : keys)
        transferElement(key);
}

}
