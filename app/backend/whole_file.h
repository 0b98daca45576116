// The stand-in reads its files without the engine, whose search paths and caches belong to the game.
#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>

namespace backend {

// Empty when the file cannot be read.
inline std::string readWholeFile(const std::filesystem::path& file)
{
    std::ostringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    return content.str();
}

}
