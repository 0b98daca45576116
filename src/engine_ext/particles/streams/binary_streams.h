// Settings as bytes: the fields one after the other, little-endian, without names, tags or padding.
#pragma once

#include "src/engine_ext/particles/streams/transfer_kind.h"

namespace RRP {

// Reads from the front of bytes that it does not own, so they must outlive it.
class StreamedBinaryRead final : public TransferKind {
public:
    explicit StreamedBinaryRead(std::span<const uint8_t> bytes) : TransferKind(Mode::ReadBinary), rest(bytes) { }
    // Nesting leaves no trace in the bytes, so the members simply run in place.
    void TransferDeepData(const char*, const std::function<void()>& members) override { members(); }

private:
    void TransferBasicData(BasicField field, const char*) override;
    void TransferSTLStyleArray(std::vector<Keyframe>& keys, const char*) override;
    template <typename T> void read(T* value);
    // Chosen over the template for bool, so that a byte such as 7 becomes true instead of an
    // invalid bool.
    void read(bool* value);

    std::span<const uint8_t> rest;
};

class StreamedBinaryWrite final : public TransferKind {
public:
    StreamedBinaryWrite() : TransferKind(Mode::Write) { }
    void TransferDeepData(const char*, const std::function<void()>& members) override { members(); }
    // The reference lives as long as the writer, and later transfers add to the same bytes.
    const std::vector<uint8_t>& getBytes() const { return bytes; }

private:
    void TransferBasicData(BasicField field, const char*) override;
    void TransferSTLStyleArray(std::vector<Keyframe>& keys, const char*) override;
    template <typename T> void write(T value);

    std::vector<uint8_t> bytes;
};

}
