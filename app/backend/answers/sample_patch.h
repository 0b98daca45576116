// The hot-update server. From level 3 on it offers "festival", which hangs lanterns over the home page.
#pragma once

#include <filesystem>

namespace backend {

class Backend;

void serveSamplePatch(Backend& backend, const std::filesystem::path& files); // the folder that serveFiles() was given

}
