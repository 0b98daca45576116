/*
 * Copies a finished package, then collects the files to hide and hands their new names to
 * packFiles in one call, after the walk through the folder has ended.
 */
#include "content/tool/package_packing.h"

#include "platform/engine/file/encoding.h"
#include "src/kiv_core/storage/big_file.h"

#include <map>
#include <set>

namespace content {

// Pictures, sheets and sounds stay as they are: they name each other, or other libraries open them.
static bool isHidden(const Path& file)
{
    static const std::set<std::string> kinds { ".quendo", ".kivanim", ".xml", ".json", ".yaml", ".csv", ".txt" };
    const bool isReadBeforeTheIndex = file.filename() == "data_sync_config.json";
    return kinds.contains(file.extension().string()) && !isReadBeforeTheIndex;
}

void packPackage(const Path& package, const Path& copy, const std::string& applicationName)
{
    namespace fs = std::filesystem;
    // Whatever was at the target is deleted, so no file of an earlier package stays behind.
    fs::remove_all(copy);
    fs::copy(package, copy, fs::copy_options::recursive);

    std::map<std::string, std::string> renamed;
    std::set<std::string> enciphered;
    for (const auto& entry : fs::recursive_directory_iterator(copy)) {
        if (!entry.is_regular_file() || !isHidden(entry.path()))
            continue;
        // Relative and with forward slashes, so that the hash depends neither on the target folder
        // nor on the platform.
        const std::string name = fs::relative(entry.path(), copy).generic_string();
        const std::string kept = "data/" + vestra::md5Hex(name);
        renamed[name] = kept;
        enciphered.insert(kept);
    }
    packFiles(copy.string(), renamed, enciphered, applicationName);
}

}
