// What happens when the hot-update server asks the player to move to a newer application.
#pragma once

#include <string>

namespace tarvik {

// Opens the update dialog for a package name ("" is this application's), or hands the player over to a web address.
void askForUpgrade(const std::string& url, bool isForce, int userGroup);

// What the web address is told about the player, as "safari_migration_config.json" describes it.
std::string migrationQuery(int userGroup);

}
