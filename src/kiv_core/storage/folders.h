// Where the data spaces lie. All of it is below the platform's writable folder.
#pragma once

#include <initializer_list>
#include <string>

namespace Utils {

std::string joinPath(std::initializer_list<std::string> parts); // an empty part adds nothing

std::string getRootDir();
std::string getSyncDir(); // what belongs to the player
std::string getLocalDir(); // what stays on the device
std::string getSyncTempDir(); // an import that is not committed
std::string getDropedDir(); // the replaced sync folder, about to be removed

}
