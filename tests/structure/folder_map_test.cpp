// The map in docs/architecture.md names every folder, and no folder is too full to take in at a glance.

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <regex>
#include <set>
#include <vector>

namespace fs = std::filesystem;

namespace {

const fs::path repository = SOURCE_FOLDER;

// Each path is relative to the repository and ends in a slash.
std::vector<std::string> foldersUnder(std::initializer_list<const char*> roots)
{
    std::vector<std::string> folders;
    for (const char* root : roots) {
        for (const auto& entry : fs::recursive_directory_iterator(repository / root)) {
            if (entry.is_directory() && !fs::is_empty(entry))
                folders.push_back(entry.path().lexically_relative(repository).string() + "/");
        }
    }
    return folders;
}

struct FolderMap {
    std::set<std::string> folders;
    std::set<std::string> wholeTrees; // Written as "name/*/", which stands for everything below it too.
    std::set<std::string> headers;

    bool names(const std::string& folder) const
    {
        return folders.contains(folder) || std::ranges::any_of(wholeTrees, [&](auto& tree) { return folder.starts_with(tree); });
    }
};

// An item of the list begins with a whole path, and its other folders are relative to that. A header is relative to the
// folder that was named last.
FolderMap readFolderMap()
{
    const std::regex path(R"(`([\w/]+/|[\w/]+\.h)(\*/)?`)");
    std::ifstream document(repository / "docs/architecture.md");
    std::string line, top, last;
    while (std::getline(document, line) && line != "## Map") { }

    FolderMap map;
    while (std::getline(document, line) && !line.starts_with("## ")) {
        if (line.starts_with("- "))
            top.clear();
        else if (!line.starts_with("  - "))
            continue;
        for (std::sregex_iterator found(line.begin(), line.end(), path), end; found != end; ++found) {
            const std::string name = (*found)[1];
            if (name.ends_with(".h")) {
                map.headers.insert(last + name);
                continue;
            }
            last = top + name;
            ((*found)[2].matched ? map.wholeTrees : map.folders).insert(last);
            if (top.empty())
                top = last;
        }
    }
    return map;
}

TEST(Folders, theMapNamesEveryFolder)
{
    const FolderMap map = readFolderMap();
    for (const std::string& folder : foldersUnder({ "platform", "src", "app", "content" }))
        EXPECT_TRUE(map.names(folder)) << folder << " is missing from the map in docs/architecture.md";
}

TEST(Folders, everythingOnTheMapExists)
{
    const FolderMap map = readFolderMap();
    for (const auto* paths : { &map.folders, &map.wholeTrees, &map.headers }) {
        EXPECT_FALSE(paths->empty());
        for (const std::string& path : *paths)
            EXPECT_TRUE(fs::exists(repository / path)) << path << " is on the map in docs/architecture.md";
    }
}

TEST(Folders, noneHoldsTooManyFiles)
{
    constexpr int mostFiles = 24;
    std::vector<std::string> folders = foldersUnder({ "platform", "src", "app", "content", "tests", "bench" });
    folders.insert(folders.end(), { "app/", "content/", "tests/", "bench/" });
    for (const std::string& folder : folders) {
        const auto isFile = [](const fs::directory_entry& entry) { return entry.is_regular_file(); };
        EXPECT_LE(std::ranges::count_if(fs::directory_iterator(repository / folder), isFile), mostFiles) << folder;
    }
}

}
