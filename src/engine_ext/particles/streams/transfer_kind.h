// One walk over a value's fields serves reading and writing, as JSON and as bytes: see json_streams.h and binary_streams.h.
#pragma once

#include "src/engine_ext/particles/values/gradient.h"
#include "src/engine_ext/particles/values/min_max_curve.h"

#include <functional>
#include <variant>

namespace RRP {

// Walks a value's fields and hands each one to a derived stream. The public Transfer overloads
// split a value until only basic fields and key arrays are left, which go to the virtual
// functions; TransferDeepData wraps the members of one nested value. The mode is fixed at
// construction.
class TransferKind {
public:
    enum class Mode { Write, ReadJson, ReadBinary };

    virtual ~TransferKind() = default;

    // The pointer must match an alternative of BasicField, so an arithmetic type outside that list
    // does not compile.
    template <typename T>
    requires std::is_arithmetic_v<T>
    void Transfer(T& field, const char* name) { TransferBasicData(&field, name); }
    void Transfer(Vec2& vector, const char* name);
    void Transfer(Color4B& color, const char* name);
    void Transfer(AnimationCurve& curve, const char* name);
    void Transfer(MinMaxCurve& curve, const char* name);
    void Transfer(GradientNEW& gradient, const char* name);
    void Transfer(MinMaxGradient& gradient, const char* name);
    virtual void TransferDeepData(const char* name, const std::function<void()>& members) = 0;

    Mode getMode() const { return mode; }
    bool isDamaged() const { return damaged; } // What was read is then safe to use, but meaningless.

protected:
    using BasicField = std::variant<bool*, uint8_t*, int16_t*, uint16_t*, int32_t*, uint32_t*, float*>;

    explicit TransferKind(Mode mode) : mode(mode) { }
    virtual void TransferBasicData(BasicField field, const char* name) = 0;
    virtual void TransferSTLStyleArray(std::vector<Keyframe>& keys, const char* name) = 0;
    // Lets a derived stream's array function pass each key through the same named fields.
    void transferElement(Keyframe& key);
    // Nothing lowers the flag again: one rejected value marks the whole stream, though the walk
    // goes on.
    void reject() { damaged = true; }

private:
    template <typename State> void transferState(State& state);

    Mode mode;
    bool damaged = false;
};

}
