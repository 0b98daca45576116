// Keeps a folder for one process. The system lets the lock go when that process ends, however it ends.
#pragma once

#include "app/backend/descriptor.h"

#include <filesystem>

namespace backend {

class FolderLock {
public:
    // Makes the folder where it is missing. False when somebody else has it; throws std::system_error when it is unusable.
    bool take(const std::filesystem::path& folder);

private:
    Descriptor file;
};

}
