// A record names its stored members once, as a list of keys and members; that list both writes and reads it.
#pragma once

#include "src/guild/records/reward.h"

#include <cstdint>

namespace guild {

struct RecordField {
    const char* key;
    std::variant<std::string*, bool*, int*, int64_t*, uint64_t*, float*, std::vector<Reward>*> member;
};
using Fields = std::vector<RecordField>;

// What becomes of a member whose key is missing or holds a value of another type.
enum class Missing { Resets, Keeps };

json11::Json::object writeFields(const Fields& fields);
void readFields(const Fields& fields, const json11::Json& value, Missing missing); // nothing happens unless it is an object

class JsonRecord {
public:
    virtual ~JsonRecord() = default;

    json11::Json::object toJsonObject() const { return writeFields(const_cast<JsonRecord*>(this)->fields()); }
    virtual void updateWithJson(const json11::Json& value) { readFields(fields(), value, Missing::Resets); }

protected:
    virtual Fields fields() = 0;
};

template <typename Records> json11::Json::array recordsToJson(const Records& records)
{
    json11::Json::array items;
    for (const JsonRecord& record : records)
        items.push_back(record.toJsonObject());
    return items;
}

template <typename Records> void appendRecords(Records& records, const json11::Json& list)
{
    for (const json11::Json& item : list.array_items())
        records.emplace_back().updateWithJson(item);
}

// A stored number, truncated; 0 when the type cannot hold it.
int64_t wholeNumber(const json11::Json& value);

}
