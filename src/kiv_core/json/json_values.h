// JSON files, and JSON values from and to plain containers. Whatever is missing or of another kind gives an empty result,
// 0 or "".
#pragma once

#include "platform/base/json.h"

#include <map>
#include <string>
#include <unordered_set>
#include <vector>

namespace kivcore::inline jsonValues {

json11::Json parseJson(const std::string& text); // null when it does not parse
json11::Json readJsonFile(const std::string& path); // found through the engine's search paths
json11::Json::object readJsonFile2Object(const std::string& path);

std::vector<int> jsonToIntArray(const json11::Json& value);
std::vector<std::vector<int>> jsonToIntArray2(const json11::Json& value); // an empty row for what is no list
std::vector<std::string> jsonToStrArray(const json11::Json& value);
std::vector<std::vector<std::string>> jsonToStrArray2(const json11::Json& value); // no row for what is no list
bool json2SetString(const json11::Json& value, std::unordered_set<std::string>& set); // adds; false when it is no list

json11::Json mapIIToJson(const std::map<int, int>& map);
std::map<int, int> jsonToMapII(const json11::Json& value);

}

namespace zaroz {
using namespace kivcore::jsonValues;
}

namespace mtp {
using namespace kivcore::jsonValues;
}
