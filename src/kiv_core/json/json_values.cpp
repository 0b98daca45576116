#include "src/kiv_core/json/json_values.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/text.h"

using json11::Json;

namespace kivcore::jsonValues {

Json parseJson(const std::string& text)
{
    std::string error;
    return Json::parse(text, error);
}

Json readJsonFile(const std::string& path)
{
    auto* files = vestra::FileUtils::getInstance();
    if (!files->isFileExist(path))
        os::log(os::LogDebug, "json", "文件  " + path + "  没找到");
    return parseJson(files->getStringFromFile(path));
}

Json::object readJsonFile2Object(const std::string& path) { return readJsonFile(path).object_items(); }

std::vector<int> jsonToIntArray(const Json& value)
{
    std::vector<int> numbers;
    for (const Json& item : value.array_items())
        numbers.push_back(item.int_value());
    return numbers;
}

std::vector<std::vector<int>> jsonToIntArray2(const Json& value)
{
    std::vector<std::vector<int>> rows;
    for (const Json& item : value.array_items())
        rows.push_back(jsonToIntArray(item));
    return rows;
}

std::vector<std::string> jsonToStrArray(const Json& value)
{
    std::vector<std::string> texts;
    for (const Json& item : value.array_items())
        texts.push_back(item.string_value());
    return texts;
}

std::vector<std::vector<std::string>> jsonToStrArray2(const Json& value)
{
    std::vector<std::vector<std::string>> rows;
    for (const Json& item : value.array_items()) {
        if (item.is_array())
            rows.push_back(jsonToStrArray(item));
    }
    return rows;
}

bool json2SetString(const Json& value, std::unordered_set<std::string>& set)
{
    for (const Json& item : value.array_items())
        set.insert(item.string_value());
    return value.is_array();
}

Json mapIIToJson(const std::map<int, int>& map)
{
    Json::object members;
    for (auto [key, number] : map)
        members[std::to_string(key)] = number;
    return members;
}

std::map<int, int> jsonToMapII(const Json& value)
{
    std::map<int, int> map;
    for (const auto& [name, member] : value.object_items())
        map[leadingInt(name)] = member.int_value();
    return map;
}

}
