// What a recording is made of, and the short IDs that stand for names in its file.
#pragma once

#include "platform/base/json.h"

#include <map>
#include <string>

// One thing that happened. While recording, its name, its type and the keys of its payload are IDs; once loaded, they are names.
struct z5Record {
    z5Record() = default;
    z5Record(const z5Record&) = default;
    z5Record& operator=(const z5Record&) = default;
    virtual ~z5Record() = default;

    virtual json11::Json dump() const;
    virtual void deserialize() { } // a typed record reads its fields from the payload

    std::string name; // of the recorder that made it
    std::string type;
    int frame = 0;
    std::string payloadText; // only in loaded records
    json11::Json payload;
};

// Gives each name an ID, "$0", "$1" and so on, in the order in which the names are first used in this process.
class RecordIDGenerator {
public:
    static std::string popOneID(const std::string& name);
    static const std::map<std::string, std::string>& getAllIDs(); // by name

private:
    std::map<std::string, std::string> ids;
};

// Turns the IDs of one recording back into names.
class RecordIDResolver {
public:
    explicit RecordIDResolver(const json11::Json& idsByName);
    json11::Json resolve(const json11::Json& value) const; // keys and texts alike, at any depth

private:
    const std::string& nameOf(const std::string& text) const;

    std::map<std::string, std::string> names; // by ID
};

// The members of a recording's file and of each record in it.
namespace recordKeys {
inline constexpr char version[] = "RecorderVersion";
inline constexpr char list[] = "RecordList";
inline constexpr char ids[] = "RecordVarToID";
inline constexpr char name[] = "RecorderName";
inline constexpr char type[] = "RecordType";
inline constexpr char frame[] = "RecordFrame";
inline constexpr char payload[] = "RecordJson";
}
