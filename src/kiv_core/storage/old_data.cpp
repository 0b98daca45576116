/*
 * Moves files out of an old folder in two passes: the tree is listed first, then each file is
 * renamed to the place that a callback picks for it. The lists read from the configuration text
 * answer whether a file stays on the device, by its whole relative path or by a part of it.
 */
#include "src/kiv_core/storage/old_data.h"

#include "platform/base/json.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

// The files of advertising, analytics and crash-report services, and the data spaces themselves.
constexpr const char* keptInPlace[] = { "_game_data", ".com.google.firebase.crashlytics.files.v2", "firebase_activate.json",
    "UnityAdsStorage-private-data", "sp_global_file", "sp_global_privacy", "ttopenadsdk", "ia-global.config", "tt_sdk_event_",
    "UnityAdsStorage-public-data", "tt_ads_", "TTCache" };

std::vector<std::string> textsOf(const json11::Json& list)
{
    std::vector<std::string> texts;
    for (const json11::Json& item : list.array_items())
        texts.push_back(item.string_value());
    return texts;
}

bool containsAny(const std::string& path, const auto& parts)
{
    return std::ranges::any_of(parts, [&](const auto& part) { return path.find(part) != std::string::npos; });
}

}

DataSyncConfig::DataSyncConfig(const std::string& text)
{
    json11::Json json = kivcore::parseJson(text);
    enableOldDataConvert = json["enableOldDataConvert"].bool_value();
    insyncContainsFiles = textsOf(json["insyncContainsFiles"]);
    for (std::string& name : textsOf(json["insyncExactFiles"]))
        insyncExactFiles.insert(std::move(name));
    for (std::string& key : textsOf(json["insyncKVList"]))
        insyncKVList.insert(std::move(key));
}

bool DataSyncConfig::staysLocal(const std::string& relativePath) const
{
    return insyncExactFiles.contains(relativePath) || containsAny(relativePath, insyncContainsFiles);
}

void moveOldFiles(const std::string& folder, const std::function<std::string(const std::string&)>& target)
{
    std::vector<std::string> names; // listed first: what has been moved would be met again
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        // What follows the folder's text is the name, so the folder must end in a slash: "/w/" and
        // "/w/a/b.txt" give "a/b.txt". The target is put in front in the same plain way and needs
        // its slash too.
        std::string name = entry.path().string().substr(folder.size());
        if (entry.is_regular_file() && !containsAny(name, keptInPlace))
            names.push_back(std::move(name));
    }
    for (const std::string& name : names)
        safeRename(folder + name, target(name) + name);
}

void safeRename(const std::string& from, const std::string& to)
{
    fs::create_directories(fs::path(to).parent_path());
    // A rename would fail on an empty directory of that name, so it is cleared first. The two
    // paths must therefore differ, or the only copy would go.
    fs::remove(to);
    std::error_code error;
    fs::rename(from, to, error);
    // A rename cannot cross file systems. The source is removed only after the copy, which throws
    // on failure and so leaves it in place.
    if (error == std::errc::cross_device_link) {
        fs::copy_file(from, to, fs::copy_options::overwrite_existing);
        fs::remove(from);
    } else if (error) {
        throw fs::filesystem_error("cannot move", from, to, error);
    }
}
