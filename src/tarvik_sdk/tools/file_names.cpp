#include "src/tarvik_sdk/tools/file_names.h"

#include <filesystem>
#include <iostream>

std::vector<std::string> tarvik::fileNamesIn(const std::string& folder)
{
    std::error_code error;
    std::filesystem::directory_iterator entries(folder, error);
    if (error)
        std::cerr << "cannot open " << folder << std::endl;
    std::vector<std::string> names;
    for (const std::filesystem::directory_entry& entry : entries) {
        if (entry.is_regular_file(error))
            names.push_back(entry.path().filename());
    }
    return names;
}
