/*
 * Shortens a recording by writing IDs for its names, and restores the names after loading. One
 * table for the whole process hands out the IDs, so the records of different recorders share them.
 * A resolver works from the table saved with a recording, never from the live one.
 */
#include "src/debug/recorder/record.h"

#include "platform/base/singleton.h"

using json11::Json;

Json z5Record::dump() const
{
    // Only the keys are turned here; the record already holds IDs for its own names.
    const auto id = RecordIDGenerator::popOneID;
    return Json::object {
        { id(recordKeys::name), name },
        { id(recordKeys::type), type },
        { id(recordKeys::frame), frame },
        { id(recordKeys::payload), payload },
    };
}

std::string RecordIDGenerator::popOneID(const std::string& name)
{
    auto& ids = os::singleton<RecordIDGenerator>()->ids;
    // The size is read before the insertion, so the first name gets "$0" and the second "$1". A
    // known name keeps its ID.
    return ids.try_emplace(name, "$" + std::to_string(ids.size())).first->second;
}

const std::map<std::string, std::string>& RecordIDGenerator::getAllIDs() { return os::singleton<RecordIDGenerator>()->ids; }

RecordIDResolver::RecordIDResolver(const Json& idsByName)
{
    for (const auto& [name, id] : idsByName.object_items())
        names[id.string_value()] = name;
}

Json RecordIDResolver::resolve(const Json& value) const
{
    if (value.is_string())
        return nameOf(value.string_value());
    if (value.is_array()) {
        Json::array items;
        for (const Json& item : value.array_items())
            items.push_back(resolve(item));
        return items;
    }
    if (value.is_object()) {
        Json::object members;
        for (const auto& [key, member] : value.object_items())
            members[nameOf(key)] = resolve(member);
        return members;
    }
    return value;
}

const std::string& RecordIDResolver::nameOf(const std::string& text) const
{
    const auto found = names.find(text);
    // Text that is no known ID passes through unchanged.
    return found == names.end() ? text : found->second;
}
