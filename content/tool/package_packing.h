// A package as it is handed out: its texts, scenes and levels are renamed and enciphered.
#pragma once

#include "content/tool/build.h"

namespace content {

// Copies the finished package; the game reads the copy like the package itself. The name is the application's, and the key.
void packPackage(const Path& package, const Path& copy, const std::string& applicationName);

}
