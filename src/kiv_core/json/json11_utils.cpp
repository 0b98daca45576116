/*
 * Gives typed access to the members of one JSON object held in memory. Getters test the JSON type
 * and fall back to a default or to what the caller's container holds; setters build a JSON value
 * and pass it to setJsonForKey, which also marks the document as changed. Maps with int keys are
 * stored under text keys and turned back on reading. Looking up an unknown key adds a null member
 * to the document, without marking a change.
 */
#include "src/kiv_core/json/json11_utils.h"

#include "platform/base/device.h"
#include "platform/engine/file/encoding.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/text.h"

using json11::Json;

namespace kivcore {

namespace {

// JSON names are texts, so { 3: 7 } is stored as { "3": 7 }.
template <typename Value> Json withTextKeys(const std::map<int, Value>& map)
{
    Json::object members;
    for (const auto& [key, value] : map)
        members[std::to_string(key)] = value;
    return members;
}

}

bool Json11Utils::initWithString(const std::string& text)
{
    std::string error;
    Json value = Json::parse(text, error);
    // On a parse error the document stays as it was.
    if (!error.empty())
        return false;
    // Text that parses but is no object, such as "[1]", gives an empty document and still returns
    // true, whereas initWithJson refuses such a value.
    document = value.object_items();
    return true;
}

bool Json11Utils::initWithJson(const Json& value)
{
    if (!value.is_object())
        return false;
    document = Json::object(value.object_items()); // the value may be part of the document
    return true;
}

std::string Json11Utils::dumpString() const { return Json(document).dump(); }

void Json11Utils::setJsonForKey(const std::string& key, const Json& value)
{
    document[key] = value;
    // Set even when the value equals the old one.
    changed = true;
}

// --- Single values ----------------------------------------------------------------------------------------------------

bool Json11Utils::getBoolForKey(const std::string& key, bool def)
{
    const Json& value = document[key];
    // Types are not converted: a stored 1 or "true" gives the default.
    return value.is_bool() ? value.bool_value() : def;
}

int Json11Utils::getIntegerForKey(const std::string& key, int def)
{
    const Json& value = document[key];
    // A fraction is cut off, so 3.7 reads as 3.
    return value.is_number() ? value.int_value() : def;
}

float Json11Utils::getFloatForKey(const std::string& key, float def)
{
    const Json& value = document[key];
    return value.is_number() ? static_cast<float>(value.number_value()) : def;
}

double Json11Utils::getDoubleForKey(const std::string& key, double def)
{
    const Json& value = document[key];
    return value.is_number() ? value.number_value() : def;
}

std::string Json11Utils::getStringForKey(const std::string& key, const std::string& def)
{
    const Json& value = document[key];
    return value.is_string() ? value.string_value() : def;
}

vestra::Data Json11Utils::getDataForKey(const std::string& key, const vestra::Data& def)
{
    const Json& value = document[key];
    // The default also covers a text that is not valid base64.
    return value.is_string() ? vestra::base64Decode(value.string_value()).value_or(def) : def;
}

void Json11Utils::setDataForKey(const std::string& key, const vestra::Data& value)
{
    // A JSON string can't carry arbitrary bytes, hence base64.
    setJsonForKey(key, vestra::base64Encode(value.text()));
}

// --- Lists and maps ---------------------------------------------------------------------------------------------------

std::vector<int> Json11Utils::getIntArrayForKey(const std::string& key) { return jsonToIntArray(document[key]); }

// An array replaces the list. With anything else under the key the list is left alone, so the
// caller can fill in defaults beforehand.
void Json11Utils::getIntArrayForKey(const std::string& key, std::vector<int>& list)
{
    if (const Json& value = document[key]; value.is_array())
        list = jsonToIntArray(value);
}

std::vector<std::string> Json11Utils::getStringArrayForKey(const std::string& key) { return jsonToStrArray(document[key]); }

void Json11Utils::getStringArrayForKey(const std::string& key, std::vector<std::string>& list)
{
    if (const Json& value = document[key]; value.is_array())
        list = jsonToStrArray(value);
}

void Json11Utils::getArrayForKey(const std::string& key, std::vector<Json>& list)
{
    if (const Json& value = document[key]; value.is_array())
        list = value.array_items();
}

void Json11Utils::getMapForKey(const std::string& key, std::map<std::string, Json>& map)
{
    if (const Json& value = document[key]; value.is_object())
        map = value.object_items();
}

void Json11Utils::getMultIntArrayForKey(const std::string& key, std::vector<std::vector<int>>& list)
{
    // Rows are added behind those already in the list, and they can be moved because the converted
    // array is a temporary.
    for (std::vector<int>& row : jsonToIntArray2(document[key]))
        list.push_back(std::move(row));
}

void Json11Utils::getIntSetForKey(const std::string& key, std::set<int>& set)
{
    // A value that is no array has no items, so nothing is added and no type test is needed here.
    for (const Json& item : document[key].array_items()) {
        if (item.is_number())
            set.insert(item.int_value());
    }
}

void Json11Utils::getVec2ListForKey(const std::string& key, std::vector<vestra::Vec2>& list)
{
    const Json::array& numbers = document[key].array_items();
    // Points are stored flat, so an odd count can't be split into pairs and adds nothing. [1, 2,
    // 3, 4] adds (1, 2) and (3, 4); an item that is no number counts as 0.
    if (numbers.size() % 2 != 0)
        return;
    for (size_t i = 0; i < numbers.size(); i += 2)
        list.emplace_back(static_cast<float>(numbers[i].number_value()), static_cast<float>(numbers[i + 1].number_value()));
}

void Json11Utils::setVec2ListForKey(const std::string& key, const std::vector<vestra::Vec2>& list, bool asInt)
{
    Json::array numbers;
    for (const vestra::Vec2& point : list) {
        // The order x, y is what getVec2ListForKey relies on.
        for (float coordinate : { point.x, point.y })
            numbers.push_back(asInt ? Json(os::toInt(coordinate)) : Json(coordinate));
    }
    setJsonForKey(key, numbers);
}

void Json11Utils::getMap_IntIntForKey(const std::string& key, std::map<int, int>& map)
{
    // Merges into the map: equal keys are overwritten, others stay.
    for (auto [name, number] : jsonToMapII(document[key]))
        map[name] = number;
}

void Json11Utils::getMap_IntStrForKey(const std::string& key, std::map<int, std::string>& map)
{
    for (const auto& [name, value] : document[key].object_items())
        map[leadingInt(name)] = value.string_value();
}

void Json11Utils::getMap_IntArrForKey(const std::string& key, std::map<int, std::vector<int>>& map)
{
    for (const auto& [name, value] : document[key].object_items()) {
        // Members that are no arrays are skipped, so an entry the caller has for that key
        // survives.
        if (value.is_array())
            map[leadingInt(name)] = jsonToIntArray(value);
    }
}

void Json11Utils::getMap_StrStrForKey(const std::string& key, std::map<std::string, std::string>& map)
{
    for (const auto& [name, value] : document[key].object_items())
        map[name] = value.string_value();
}

void Json11Utils::getMap_StrIntForKey(const std::string& key, std::map<std::string, int>& map)
{
    for (const auto& [name, value] : document[key].object_items())
        map[name] = value.int_value();
}

void Json11Utils::setMap_IntIntForKey(const std::string& key, const std::map<int, int>& map)
{
    // The stored map is replaced as a whole, so keys absent from the new one are gone.
    setJsonForKey(key, withTextKeys(map));
}

void Json11Utils::setMap_IntStrForKey(const std::string& key, const std::map<int, std::string>& map)
{
    setJsonForKey(key, withTextKeys(map));
}

void Json11Utils::setMap_IntArrForKey(const std::string& key, const std::map<int, std::vector<int>>& map)
{
    setJsonForKey(key, withTextKeys(map));
}

}
