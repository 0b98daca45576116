// A group of settings lists its fields once. That list drives the streams, the scene properties and the limits.
#pragma once

#include "src/engine_ext/particles/values/records.h"

#include <string>
#include <variant>

namespace RRP {

class TransferKind;

// The value of a scene property. Choices and unsigned numbers are given as int32_t.
using PropertyData = std::variant<bool, int32_t, float, Vec2, std::string, MinMaxCurveData, MinMaxGradientData, EmissionData>;

struct Field {
    struct Ignored { }; // An integer that files may set, and that always reads as 0.

    void set(const PropertyData& data) const; // Data of another type changes nothing.
    PropertyData get() const;
    void applyLimits() const;

    std::variant<bool*, uint8_t*, uint16_t*, int32_t*, uint32_t*, float*, Vec2*, std::string*, MinMaxCurve*, MinMaxGradient*,
        Bursts*, Ignored>
        place;
    const char* key = nullptr; // in streams; null when it is not stored there
    const char* property = nullptr; // in scene files; null when they cannot set it
    float min = -infinity, max = infinity; // of a number, or of a curve's scalar
    bool* changed = nullptr; // raised when a scene property brings a new number or text
};

class Settings {
public:
    virtual ~Settings() = default;

    virtual std::vector<Field> fields() = 0; // in the order of the streams
    virtual void CheckConsistency(); // applies the limits; scene properties are stored without them
    void Transfer(TransferKind& transfer);
};

}
