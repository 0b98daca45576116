// A file or folder that seldom changes is sealed with a checksum in a file beside it, so that damage to it can be found.
#pragma once

#include <string>

namespace kivcore {

void seal(const std::string& path); // Does nothing when it has a seal.
void unseal(const std::string& path); // Call it before any change, so that a kill cannot break the seal.
bool isSealBroken(const std::string& path); // Without a seal, it counts as sound.

// Removes a downloaded folder whose seal is broken, with a line in the log.
bool removeFolderIfDamaged(const std::string& folder);

}
