// A JSON value. Cheap to copy: lists and objects are shared and never change.
#pragma once

#include <concepts>
#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace json11 {

enum JsonParse { STANDARD, COMMENTS };

class Json final {
public:
    enum Type { NUL, NUMBER, BOOL, STRING, ARRAY, OBJECT };
    using array = std::vector<Json>;
    using object = std::map<std::string, Json>;

    Json() = default;
    Json(std::nullptr_t) { }
    Json(bool value) : value(value) { }
    template <typename Number>
    requires std::is_arithmetic_v<Number> Json(Number number) : value(static_cast<double>(number)) { }
    Json(std::string text) : value(std::move(text)) { }
    Json(const char* text) : value(std::string(text)) { }
    Json(array items) : value(std::make_shared<const array>(std::move(items))) { }
    Json(object members) : value(std::make_shared<const object>(std::move(members))) { }
    template <typename Map>
    requires(
        !std::same_as<Map,
            object> && std::convertible_to<typename Map::key_type, std::string> && std::convertible_to<typename Map::mapped_type, Json>)
        Json(const Map& map)
        : Json(object(map.begin(), map.end()))
    {
    }
    template <typename List>
    requires(!std::same_as<List, array> && !std::same_as<List, std::string> && !requires { typename List::mapped_type; }
        && std::convertible_to<typename List::value_type, Json>) Json(const List& list)
        : Json(array(list.begin(), list.end()))
    {
    }
    Json(void*) = delete; // a pointer would silently become a bool

    // Null and a non-empty error for a malformed text, or one that goes on after the value.
    static Json parse(const std::string& text, std::string& error, JsonParse mode = STANDARD);

    Type type() const { return static_cast<Type>(value.index()); }
    bool is_null() const { return type() == NUL; }
    bool is_number() const { return type() == NUMBER; }
    bool is_bool() const { return type() == BOOL; }
    bool is_string() const { return type() == STRING; }
    bool is_array() const { return type() == ARRAY; }
    bool is_object() const { return type() == OBJECT; }

    // 0, false or empty when the value is of another type.
    double number_value() const;
    int int_value() const; // truncated
    bool bool_value() const;
    const std::string& string_value() const;
    const array& array_items() const;
    const object& object_items() const;

    // Null for what is missing.
    const Json& operator[](size_t index) const;
    const Json& operator[](const std::string& key) const;

    std::string dump() const; // {"a": 1, "b": [2, 3]}
    std::string dumpCompact() const; // {"a":1,"b":[2,3]}

    bool operator==(const Json& other) const;

private:
    std::variant<std::monostate, double, bool, std::string, std::shared_ptr<const array>, std::shared_ptr<const object>> value;
};

}
