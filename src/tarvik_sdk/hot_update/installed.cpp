#include "src/tarvik_sdk/hot_update/installed.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"

#include <algorithm>
#include <fmt/format.h>
#include <optional>
#include <sstream>

namespace HotUpdate {

using json11::Json;

namespace {

// What follows the number does not matter: "12abc" is 12.
template <typename Number> std::optional<Number> leadingNumber(const std::string& text)
{
    Number number {};
    return std::istringstream(text) >> number ? std::optional(number) : std::nullopt;
}

void writePair(const LocalKeyValuePairs& pair)
{
    vestra::UserDefaults* defaults = vestra::UserDefaults::getInstance();
    const std::string &key = pair.key(), &value = pair.value(), &type = pair.type();
    if (const auto number = leadingNumber<int>(value); type == "int" && number)
        defaults->setIntegerForKey(key, *number);
    if (const auto number = leadingNumber<float>(value); type == "float" && number)
        defaults->setFloatForKey(key, *number);
    if (type == "bool" && (value == "true" || value == "false"))
        defaults->setBoolForKey(key, value == "true");
    if (type == "string")
        defaults->setStringForKey(key, value);
}

}

void updateSearchPaths(const LocalState& state)
{
    std::vector<std::string> paths = vestra::FileUtils::getInstance()->getSearchPaths();
    const auto place = [&](std::string folder, bool isWanted) {
        if (!folder.ends_with('/'))
            folder += '/';
        if (!isWanted)
            std::erase(paths, folder);
        else if (std::ranges::count(paths, folder) == 0)
            paths.insert(paths.begin(), folder);
    };
    for (const LocalPatchInfo& patch : state.patches()) {
        place(patch.mainpath(), patch.version() != 0);
        for (const std::string& folder : patch.temppaths())
            place(folder, patch.version() != 0);
        for (const std::string& folder : patch.needdeletetemppaths())
            place(folder, false);
    }
    vestra::FileUtils::getInstance()->setSearchPaths(paths);
}

bool applyKVInfos(LocalState& state)
{
    bool anyWasNew = false;
    for (KVInfo& update : *state.mutable_kvinfos()) {
        if (update.applied())
            continue;
        std::ranges::for_each(update.kvpairs(), writePair);
        update.set_applied(true);
        anyWasNew = true;
    }
    return anyWasNew;
}

std::string patchSummary(const LocalState& state)
{
    std::vector<std::string> entries;
    for (const LocalPatchInfo& patch : state.patches())
        entries.push_back(fmt::format("{}:{}", patch.patchname(), patch.version()));
    return fmt::to_string(fmt::join(entries, "_"));
}

std::string keyValueSummary(const LocalState& state)
{
    std::vector<std::string> ids;
    for (const KVInfo& update : state.kvinfos())
        ids.push_back(update.id());
    return fmt::to_string(fmt::join(ids, "_"));
}

Json debugView(const LocalState& state)
{
    const auto texts = [](const auto& field) { return Json::array(field.begin(), field.end()); };
    Json::array patches, updates;
    for (const LocalPatchInfo& patch : state.patches()) {
        patches.push_back(Json::object {
            { "patch_name", patch.patchname() },
            { "version", static_cast<int>(patch.version()) },
            { "main_path", patch.mainpath() },
            { "temp_paths", texts(patch.temppaths()) },
            { "need_delete_temp_paths", texts(patch.needdeletetemppaths()) },
        });
    }
    for (const KVInfo& update : state.kvinfos()) {
        Json::array pairs;
        for (const LocalKeyValuePairs& pair : update.kvpairs())
            pairs.push_back(Json::object { { "key", pair.key() }, { "value", pair.value() }, { "type", pair.type() } });
        updates.push_back(Json::object { { "id", update.id() }, { "applied", update.applied() }, { "kv_pairs", pairs } });
    }
    return Json::object {
        { "last_local_request_time", static_cast<int>(state.lastlocalrequesttime()) },
        { "patches", patches },
        { "kv_infos", updates },
    };
}

}
