/*
 * Converts records to JSON objects and back by walking a list of keys and member pointers. The
 * type of each member picks the overload of asJson or take that handles it, so a type added to
 * RecordField needs both.
 */
#include "src/guild/records/json_record.h"

#include <cmath>

using json11::Json;

namespace guild {

namespace {

template <typename Member> Json asJson(const Member& member) { return member; }
Json asJson(const std::vector<Reward>& member) { return RewardArray2Json(member); }

// Each answers whether the value has the member's type.
bool take(const Json& value, std::string& member) { return member = value.string_value(), value.is_string(); }
bool take(const Json& value, bool& member) { return member = value.bool_value(), value.is_bool(); }
bool take(const Json& value, float& member) { return member = static_cast<float>(value.number_value()), value.is_number(); }
bool take(const Json& value, std::vector<Reward>& member) { return FillRewardArrayFromJson(member, value), value.is_array(); }
template <std::integral Number> bool take(const Json& value, Number& member)
{
    member = static_cast<Number>(wholeNumber(value));
    return value.is_number();
}

}

int64_t wholeNumber(const Json& value)
{
    // Casting a double of 2^63 or more to int64_t is undefined, and NaN fails the comparison as
    // well. So 7.9 gives 7, while 1e19 gives 0.
    constexpr double limit = 0x1p63;
    return std::abs(value.number_value()) < limit ? static_cast<int64_t>(value.number_value()) : 0;
}

Json::object writeFields(const Fields& fields)
{
    Json::object object;
    for (const RecordField& field : fields)
        object[field.key] = std::visit([](const auto* member) { return asJson(*member); }, field.member);
    return object;
}

void readFields(const Fields& fields, const Json& value, Missing missing)
{
    if (!value.is_object())
        return;
    for (const RecordField& field : fields) {
        const auto read = [&]<typename Member>(Member* member) {
            // take runs in both modes. On a mismatch `stored` is zero or empty: Resets writes
            // that, not the initial value from the class, and Keeps leaves the member alone.
            if (Member stored {}; take(value[field.key], stored) || missing == Missing::Resets)
                *member = std::move(stored);
        };
        std::visit(read, field.member);
    }
}

}
