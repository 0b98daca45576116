// One JSON object with typed access by key: the base of saved records. Every write marks it as changed. A read of a missing
// key gives the default and leaves the key in the object with the value null.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/data.h"
#include "platform/engine/object/geometry.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace kivcore {

class Json11Utils {
public:
    using Json = json11::Json;

    Json11Utils() = default;
    virtual ~Json11Utils() = default;

    bool initWithString(const std::string& text); // false and unchanged when it does not parse
    bool initWithJson(const Json& value); // false and unchanged when it is no object
    std::string dumpString() const;

    // --- Single values --------------------------------------------------------------------------------------------
    bool getBoolForKey(const std::string& key, bool def);
    int getIntegerForKey(const std::string& key, int def);
    float getFloatForKey(const std::string& key, float def);
    double getDoubleForKey(const std::string& key, double def);
    std::string getStringForKey(const std::string& key, const std::string& def);
    virtual vestra::Data getDataForKey(const std::string& key, const vestra::Data& def); // kept as Base64

    void setBoolForKey(const std::string& key, const bool& value) { setJsonForKey(key, value); }
    void setIntegerForKey(const std::string& key, const int& value) { setJsonForKey(key, value); }
    void setFloatForKey(const std::string& key, const float& value) { setJsonForKey(key, value); }
    void setDoubleForKey(const std::string& key, const double& value) { setJsonForKey(key, value); }
    void setStringForKey(const std::string& key, const std::string& value) { setJsonForKey(key, value); }
    void setDataForKey(const std::string& key, const vestra::Data& value);

    // A change through the reference is not marked.
    Json& getJsonForKey(const std::string& key) { return document[key]; }
    Json& getRefJsonForKey(const std::string& key) { return document[key]; }
    void setJsonForKey(const std::string& key, const Json& value);

    // --- Lists: those that replace what the given container holds -------------------------------------------------
    std::vector<int> getIntArrayForKey(const std::string& key);
    void getIntArrayForKey(const std::string& key, std::vector<int>& list);
    std::vector<std::string> getStringArrayForKey(const std::string& key);
    void getStringArrayForKey(const std::string& key, std::vector<std::string>& list);
    void getArrayForKey(const std::string& key, std::vector<Json>& list);
    void getMapForKey(const std::string& key, std::map<std::string, Json>& map);

    // --- Lists and maps: those that add to it ---------------------------------------------------------------------
    void getMultIntArrayForKey(const std::string& key, std::vector<std::vector<int>>& list);
    void getIntSetForKey(const std::string& key, std::set<int>& set);
    void getVec2ListForKey(const std::string& key, std::vector<vestra::Vec2>& list);
    void getMap_IntIntForKey(const std::string& key, std::map<int, int>& map);
    void getMap_IntStrForKey(const std::string& key, std::map<int, std::string>& map);
    void getMap_IntArrForKey(const std::string& key, std::map<int, std::vector<int>>& map);
    void getMap_StrStrForKey(const std::string& key, std::map<std::string, std::string>& map);
    void getMap_StrIntForKey(const std::string& key, std::map<std::string, int>& map);

    void setIntArrayForKey(const std::string& key, const std::vector<int>& list) { setJsonForKey(key, list); }
    void setStringArrayForKey(const std::string& key, const std::vector<std::string>& list) { setJsonForKey(key, list); }
    void setArrayForKey(const std::string& key, const std::vector<Json>& list) { setJsonForKey(key, list); }
    void setMapForKey(const std::string& key, const std::map<std::string, Json>& map) { setJsonForKey(key, map); }
    void setMultIntArrayForKey(const std::string& key, const std::vector<std::vector<int>>& list) { setJsonForKey(key, list); }
    void setIntSetForKey(const std::string& key, const std::set<int>& set) { setJsonForKey(key, set); }
    void setVec2ListForKey(const std::string& key, const std::vector<vestra::Vec2>& list, bool asInt);
    void setMap_IntIntForKey(const std::string& key, const std::map<int, int>& map);
    void setMap_IntStrForKey(const std::string& key, const std::map<int, std::string>& map);
    void setMap_IntArrForKey(const std::string& key, const std::map<int, std::vector<int>>& map);
    void setMap_StrStrForKey(const std::string& key, const std::map<std::string, std::string>& map) { setJsonForKey(key, map); }
    void setMap_StrIntForKey(const std::string& key, const std::map<std::string, int>& map) { setJsonForKey(key, map); }

    // --- Lists of large numbers in one text: digits to base 64, of one width or each behind its length -------------
    void setUInt64ListForKey(const std::string& key, const std::vector<uint64_t>& list, int width);
    void getUInt64ListForKey(const std::string& key, std::vector<uint64_t>& list, int width); // adds
    void setHeaderLengthUInt64ListForKey(const std::string& key, const std::vector<uint64_t>& list);
    void getHeaderLengthUInt64ListForKey(const std::string& key, std::vector<uint64_t>& list); // adds

    static uint8_t charToUInt8(char digit);
    static char uint8ToChar(uint8_t value);
    static uint64_t stringToUInt64(std::string_view digits);
    static std::string uint64ToStr(uint64_t value); // without leading zeros; "" for 0
    static std::string uint64ToStr(uint64_t value, int width);
    static std::string to64StrWith2HeaderLength(uint64_t value);
    static std::string vectorUint64ToString(const std::vector<uint64_t>& list);
    static void stringToVectorUint64(std::string_view text, std::vector<uint64_t>& list);

protected:
    Json::object document;
    bool changed = false;
};

}

namespace zaroz {
using kivcore::Json11Utils;
}

namespace mtp {
using kivcore::Json11Utils;
}
