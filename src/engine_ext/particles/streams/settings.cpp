/*
 * Reads, writes, limits and streams the members of a settings group through the typed pointer held
 * in each Field. Visiting that pointer picks the overload of dataOf, store or limit that suits the
 * member's type. Field::set stores scene data as it comes, so CheckConsistency has to run
 * afterwards to bring the values into range.
 */
#include "src/engine_ext/particles/streams/settings.h"

#include "src/engine_ext/particles/streams/transfer_kind.h"

#include <utility>

namespace RRP {

namespace {

template <typename T>
concept HasRecord = requires(const T& value)
{
    TransferToData(value);
};
template <typename T>
concept Number = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

// The alternative of PropertyData that stands for a field of the type T.
template <typename T> auto dataOf(const T* place)
{
    // Integers of every width travel as int32_t, so a uint32_t above 2147483647 appears negative
    // here and gets its value back in store.
    if constexpr (HasRecord<T>)
        return TransferToData(*place);
    else if constexpr (Number<T> && std::is_integral_v<T>)
        return static_cast<int32_t>(*place);
    else
        return *place;
}
int32_t dataOf(Field::Ignored) { return 0; }

// Tells whether the field has changed.
template <typename T> bool store(T* place, const PropertyData& data)
{
    const auto* value = std::get_if<decltype(dataOf(place))>(&data);
    if (!value)
        return false;
    // A record is not compared with its old content, so setting one counts as a change even when
    // the data is equal.
    if constexpr (HasRecord<T>) {
        TransferFromData(*place, *value);
        return true;
    } else {
        // The comparison uses the narrowed value: 256 sent to a uint8_t field stores 0, and is a
        // change only if the field was not 0.
        return std::exchange(*place, static_cast<T>(*value)) != static_cast<T>(*value);
    }
}
bool store(Field::Ignored, const PropertyData&) { return false; }

void limit(auto, float, float) { }

template <Number T> void limit(T* place, float min, float max)
{
    // The negated test also catches NaN, which becomes the minimum.
    if (min > -infinity && !(static_cast<float>(*place) >= min))
        *place = static_cast<T>(min);
    if (static_cast<float>(*place) > max)
        *place = static_cast<T>(max);
}

void limit(MinMaxCurve* curve, float min, float max)
{
    if (min == -infinity && max == infinity)
        return;
    limit(&curve->scalar, min, max);
    curve->BuildCurves();
}

}

void Field::set(const PropertyData& data) const
{
    if (std::visit([&](auto each) { return store(each, data); }, place) && changed)
        *changed = true;
}

PropertyData Field::get() const
{
    return std::visit([](auto each) -> PropertyData { return dataOf(each); }, place);
}

void Field::applyLimits() const
{
    std::visit([this](auto each) { limit(each, min, max); }, place);
}

void Settings::CheckConsistency()
{
    for (const Field& field : fields())
        field.applyLimits();
}

void Settings::Transfer(TransferKind& transfer)
{
    for (const Field& field : fields()) {
        const auto transferPlace = [&](auto place) {
            // Ignored is no pointer and cannot be dereferenced, so it drops out here, as does a
            // type without a Transfer overload.
            if constexpr (requires { transfer.Transfer(*place, field.key); })
                transfer.Transfer(*place, field.key);
        };
        if (field.key)
            std::visit(transferPlace, field.place);
    }
}

}
