/*
 * Parses a JSON file once and answers look-ups from the tree in memory. find() goes from the sheet
 * down the colon-separated keys, getConf() reads the result as text, and the float and list
 * getters convert that text. A miss at any level yields a null pointer inside and an empty text
 * outside.
 */
#include "src/kiv_core/base_conf.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"

using json11::Json;

namespace kivutils {

namespace {

const Json* member(const Json& object, const std::string& name)
{
    // json11 gives an empty map for a value that is not an object, so a path that runs on below a
    // text or number simply finds nothing.
    auto found = object.object_items().find(name);
    return found != object.object_items().end() ? &found->second : nullptr;
}

std::list<float> floatList(const std::string& text) { return text.empty() ? std::list<float>() : parseAsFloatList(text); }

}

BaseConf::BaseConf(const std::string& path)
{
    const std::string text = vestra::FileUtils::getInstance()->getStringFromFile(path);
    std::string error;
    root = Json::parse(text, error, json11::COMMENTS);
    // An empty text is a parse error as well. After an error the root is JSON null, and look-ups
    // find nothing.
    valid = error.empty();
}

const Json* BaseConf::find(const std::string& sheet, const std::string& path) const
{
    const Json* value = member(root, sheet);
    for (const std::string& key : kivcore::split(path, ":")) {
        if (!value)
            return nullptr;
        value = member(*value, key);
    }
    return value;
}

// Tests presence only: a number or null counts here, though getConf() reads it as empty.
bool BaseConf::hasConf(const std::string& sheet, const std::string& path) const { return find(sheet, path); }

const std::string& BaseConf::getConf(const std::string& key) const { return root[key].string_value(); }

const std::string& BaseConf::getConf(const std::string& sheet, const std::string& path) const
{
    const Json* value = find(sheet, path);
    // The fallback is a member because a reference is returned; it stays valid as long as this
    // object.
    return value ? value->string_value() : emptyValue;
}

std::string BaseConf::getGrpOptions(int group, const std::string& option) const
{
    // Group 3 with option "x" becomes the path "grp_3:options:x" in the sheet "groups".
    return getConf("groups", "grp_" + std::to_string(group) + ":options:" + option);
}

float BaseConf::getConfAsFloat(const std::string& key) const { return static_cast<float>(kivcore::leadingDouble(getConf(key))); }

float BaseConf::getConfAsFloat(const std::string& sheet, const std::string& path) const
{
    return static_cast<float>(kivcore::leadingDouble(getConf(sheet, path)));
}

std::list<float> BaseConf::getConfAsFloatList(const std::string& key) const { return floatList(getConf(key)); }

std::list<float> BaseConf::getConfAsFloatList(const std::string& sheet, const std::string& path) const
{
    return floatList(getConf(sheet, path));
}

Json getConfigWithName(const std::string& path) { return kivcore::readJsonFile(path)["main_sheet"]; }

}
