// While it lives, looking for a file that is missing leaves no line in the log.
#pragma once

#include "platform/engine/file/file_utils.h"

namespace zaroz {

struct QuietFiles {
    QuietFiles() { vestra::FileUtils::getInstance()->setMissingFileNotice(false); }
    ~QuietFiles() { vestra::FileUtils::getInstance()->setMissingFileNotice(true); }
};

}
