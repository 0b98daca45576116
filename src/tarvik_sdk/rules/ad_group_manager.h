// The ad files can come in several variants, a folder for each. This finds the folder of the player's user group.
#pragma once

#include <string>

namespace ad {

class AdGroupManager {
public:
    static constexpr const char* DEFAULT_CONFIG_FILE_PATH = "ad_group_config.json";
    static constexpr const char* DEFAULT_FOLDER_NAME = "ad_group_default";
    static constexpr const char* AD_RESOURCE_PATH_PREFIX = "Resources/ad/";

    static std::string getAdFolderNameByUserGroup(int userGroup);
    static void addAdSearchPathByUserGroup(int userGroup); // In front of all others.
};

}
