// ZIP archives on the disk and in the package.
#pragma once

#include <string>

namespace tarvik {

// Unpacks the archive into its own folder and deletes it. False when an entry fails or leads out of the folder.
bool unpackArchive(const std::string& path, const std::string& password);

// The same for a packaged archive, which is copied to the local path first, unless something lies there.
bool unpackPackagedArchive(const std::string& localPath, const std::string& packagedName, const std::string& password);

}
