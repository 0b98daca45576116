// The file server: "/files/NAME" is the file of that name in one folder. It answers "Range: bytes=N-" too.
#pragma once

#include <filesystem>

namespace backend {

class Backend;

inline constexpr char filesAddress[] = "https://files.invalid/files/";

void serveFiles(Backend& backend, const std::filesystem::path& folder);

}
