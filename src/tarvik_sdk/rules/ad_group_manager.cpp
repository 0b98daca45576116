/*
 * Picks the ad folder for a user group from a JSON file and puts it in front of the engine's
 * search paths.
 */
#include "src/tarvik_sdk/rules/ad_group_manager.h"

#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/config/config_file.h"

namespace ad {

std::string AdGroupManager::getAdFolderNameByUserGroup(int userGroup)
{
    // Without a readable file the config is a null Json, whose lookups give null and empty texts,
    // so the default folder name results.
    const json11::Json config = tarvik::readConfigFile(DEFAULT_CONFIG_FILE_PATH).value_or(nullptr);
    const json11::Json& mapping = config["group_mappings"][std::to_string(userGroup)];
    if (tarvik::hasKey(mapping, "folder_name"))
        return mapping["folder_name"].string_value();
    const std::string& folder = config["default_folder"].string_value();
    return folder.empty() ? DEFAULT_FOLDER_NAME : folder;
}

void AdGroupManager::addAdSearchPathByUserGroup(int userGroup)
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    const std::string folder = getAdFolderNameByUserGroup(userGroup);
    // With the config file present, a folder "b" is added as "b"; without it, the default becomes
    // "Resources/ad/ad_group_default/". The test for an empty name keeps an empty search path out.
    const bool isBesideTheFile = files->isFileExist(DEFAULT_CONFIG_FILE_PATH) && !folder.empty();
    files->addSearchPath(isBesideTheFile ? folder : AD_RESOURCE_PATH_PREFIX + folder + "/", true);
}

}
