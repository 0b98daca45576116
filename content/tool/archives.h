// Archives that a server hands out. The same members always give the same bytes.
#pragma once

#include "content/tool/build.h"

#include <map>

namespace content {

void writeArchive(const Path& file, const std::map<std::string, std::string>& membersByName);

}
