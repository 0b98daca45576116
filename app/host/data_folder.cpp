/*
 * Opens and locks the folder of a player, and deletes it again if it was only a temporary one.
 * What open() finds out about the folder decides what the destructor does.
 */
#include "app/host/data_folder.h"

#include <cstdlib>
#include <cstring>
#include <unistd.h>

namespace fs = std::filesystem;

DataFolder::~DataFolder()
{
    std::error_code ignored;
    if (isThrownAway)
        fs::remove_all(root, ignored);
}

std::optional<std::string> DataFolder::open(const fs::path& wanted)
{
    try {
        std::string name = fs::absolute(wanted.empty() ? fs::temp_directory_path() / "bottles-XXXXXX" : wanted);
        // mkdtemp() writes the chosen letters over the X's in name itself, so root can be set only
        // after it.
        isThrownAway = wanted.empty() && mkdtemp(name.data());
        root = name;
        if (!lock.take(root))
            return "another game is running on " + root.string();
        std::error_code ignored;
        fs::create_directories(gameFiles());
        fs::permissions(gameFiles(), fs::perms::owner_all, ignored); // It may be older than this rule.
        // create_directories() is content with an existing folder that is read-only, so both are
        // tested here. The throw carries errno to the handler below.
        if (access(root.c_str(), W_OK) != 0 || access(gameFiles().c_str(), W_OK) != 0)
            throw std::system_error(errno, std::generic_category());
        return {};
    } catch (const std::system_error& error) {
        return "cannot write to the folder " + root.string() + ": " + error.code().message();
    }
}
