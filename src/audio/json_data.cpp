/*
 * Holds the record in memory and writes the whole of it out after each change. setup must come
 * first, as it names the place of storage; loadData then replaces what is in memory.
 */
#include "src/audio/json_data.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"

namespace rw {

using json11::Json;
using vestra::FileUtils;
using vestra::UserDefaults;

void JsonData::setup(const std::string& newKey, bool newUseFile)
{
    key = newKey;
    useFile = newUseFile;
}

std::string JsonData::filePath() const { return FileUtils::getInstance()->getWritablePath() + key; }

int JsonData::get(int slot, int fallback) const
{
    auto found = data.find(std::to_string(slot));
    return found == data.end() ? fallback : found->second.int_value();
}

void JsonData::set(int slot, int value)
{
    // Keys of a JSON object are strings: slot 3 set to 7 is saved as {"3": 7}.
    data[std::to_string(slot)] = value;
    saveData();
}

void JsonData::saveData() const
{
    const std::string text = Json(data).dump();
    if (useFile) {
        FileUtils::getInstance()->writeStringToFile(text, filePath());
    } else {
        UserDefaults::getInstance()->setStringForKey(key, text);
        UserDefaults::getInstance()->flush();
    }
}

std::string JsonData::loadData()
{
    std::string error;
    const std::string text
        = useFile ? FileUtils::getInstance()->getStringFromFile(filePath()) : UserDefaults::getInstance()->getStringForKey(key);
    // A text that can't be parsed gives a null value, whose object_items is empty.
    data = Json::parse(text, error).object_items();
    return error;
}

void JsonData::deleteData()
{
    // Only the stored copy is affected; the slots in memory stay.
    if (useFile) {
        FileUtils::getInstance()->removeFile(filePath());
    } else {
        UserDefaults::getInstance()->setStringForKey(key, "");
        UserDefaults::getInstance()->flush();
    }
}

}
