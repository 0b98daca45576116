/*
 * Manages the folder of one ad bundle on the device, from the downloaded archive to the lists of
 * files that the ad layer loads. A name is checked once, in of, and the paths are built from it.
 * unpack replaces the folder's content, while resources and icon read it and first make sure that
 * the files they depend on are there. A folder that fails this check is deleted, so even these
 * queries can change what is on the disk.
 */
#include "src/tarvik_sdk/ads/house/bundle_folder.h"

#include "platform/engine/builder/reader.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/archive.h"
#include "src/kiv_core/storage/seal.h"
#include "src/tarvik_sdk/tools/file_names.h"

#include <algorithm>

using vestra::FileUtils;

namespace {

// The bundles have a folder of their own, so that no name from a server can be that of the player's data.
std::string bundlesFolder() { return FileUtils::getInstance()->getInsyncPath() + "house_ads/"; }

// Without this file no ad can be built, so resources and icon both insist on it.
std::string layoutFile() { return std::string(BundleFolder::layoutName) + vestra::builder::kFileExtension; }

}

std::optional<BundleFolder> BundleFolder::of(const std::string& addressOrName)
{
    const std::string name
        = tarvik::isPath(addressOrName) ? tarvik::withoutSuffix(tarvik::lastPartOf(addressOrName)) : addressOrName;
    // An empty name would make path() the folder of all bundles, which keepIfItHas could then
    // delete. The leading dot rules out "." and ".." as well as the ".unpacking" folder, and a
    // null character would cut the path short in C file functions.
    if (name.empty() || name.front() == '.' || name.find('\0') != std::string::npos)
        return {};
    return BundleFolder(name);
}

std::string BundleFolder::path() const { return bundlesFolder() + folderName; }

bool BundleFolder::exists() const { return FileUtils::getInstance()->isFolderExist(path()); }

void BundleFolder::removeIfDamaged() const { kivcore::removeFolderIfDamaged(path()); }

// Unpacked aside and then moved in: a bundle is there whole or not at all, and cannot write into another one.
bool BundleFolder::unpack() const
{
    FileUtils& files = *FileUtils::getInstance();
    const std::string aside = bundlesFolder() + ".unpacking";
    // An unpacking that was interrupted may have left files here.
    files.removeFolder(aside);
    kivcore::unseal(path());
    // The archive has to contain a folder with the bundle's own name. Anything it holds beside
    // that folder is deleted with the work folder.
    const bool isDone = Utils::extract_zip_from_string(files.getStringFromFile(archivePath()), aside)
        && files.isFolderExist(aside + '/' + folderName) && files.renameFile(aside + '/' + folderName, path());
    files.removeFolder(aside);
    // The archive goes after a failure too, so another attempt needs a new download.
    files.removeFile(archivePath());
    if (isDone)
        kivcore::seal(path());
    return isDone;
}

bool BundleFolder::keepIfItHas(const std::vector<std::string>& files) const
{
    const bool isComplete = std::ranges::all_of(
        files, [this](const std::string& file) { return FileUtils::getInstance()->isFileExist(path() + '/' + file); });
    // With the folder gone, exists() turns false and the bundle no longer counts as present.
    if (!isComplete)
        FileUtils::getInstance()->removeFolder(path());
    return isComplete;
}

std::optional<HouseAdResources> BundleFolder::resources() const
{
    if (!exists() || !keepIfItHas({ layoutFile() }))
        return {};
    HouseAdResources found { .folder = path() };
    for (const std::string& file : tarvik::fileNamesIn(path())) {
        const std::string suffix = tarvik::suffixOf(file);
        // The icon's files are left to icon(), which gives their full paths.
        if (file.find("_adIcon") != std::string::npos)
            continue;
        if (suffix == "plist")
            found.sheets.push_back(file);
        else if (suffix == "mp3")
            found.sounds.push_back(file);
        else if (suffix == "jpg" || (suffix == "png" && file.find("kivAdPng") == std::string::npos)) // Those belong to sheets.
            found.pictures.push_back(file);
    }
    return found;
}

IconPloxPathData BundleFolder::icon(int adIndex) const
{
    const std::string sheet = folderName + "_adIcon.plist", scene = folderName + "_adIcon" + vestra::builder::kFileExtension;
    // The layout is required as well, so that an icon is not offered for an ad that could not
    // open.
    if (!exists() || !keepIfItHas({ sheet, scene, layoutFile() }))
        return {};
    return { path() + '/' + sheet, path() + '/' + scene, adIndex };
}
