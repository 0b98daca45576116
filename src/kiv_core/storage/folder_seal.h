// A downloaded folder is sealed with a checksum in a file beside it, so that damage is found and it can be fetched again.
#pragma once

#include <string>

namespace kivcore {

void sealFolder(const std::string& folder); // Does nothing when it has a seal.
void unsealFolder(const std::string& folder); // Before it is changed.

// Removes a folder that does not match its seal, with a line in the log. One without a seal counts as sound.
bool removeFolderIfDamaged(const std::string& folder);

}
