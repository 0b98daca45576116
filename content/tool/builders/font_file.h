// The fonts that are installed on the machine.
#pragma once

#include "content/tool/build.h"

namespace content {

struct FontFile {
    Path path;
    int index = 0; // Of the face within the file.
};

FontFile findFont(const std::string& pattern); // Takes a fontconfig pattern; throws when that family is not installed.

}
