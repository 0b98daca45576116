// The folders stand on each other one way: a file may include only its own folder's headers and those of the folders
// that its CMakeLists.txt names, and what stands under them.

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

namespace {

using Names = std::set<std::string>;

std::string contentOf(const fs::path& file)
{
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

std::map<std::string, fs::path> libraryFolders()
{
    std::map<std::string, fs::path> folders;
    for (const char* layer : { "platform", "src" }) {
        for (const auto& entry : fs::directory_iterator(fs::path(SOURCE_FOLDER) / layer)) {
            if (entry.is_directory())
                folders[entry.path().filename()] = entry.path();
        }
    }
    return folders;
}

Names namedUses(const fs::path& folder)
{
    const std::string text = contentOf(folder / "CMakeLists.txt");
    std::smatch uses;
    if (!std::regex_search(text, uses, std::regex(R"(USES((?:\s+(?!PUBLIC|PRIVATE|PROTOS|SERVICES)\w+)+))")))
        return {};
    std::istringstream words(uses[1]);
    return { std::istream_iterator<std::string>(words), {} };
}

void addWithAllUnder(const std::string& name, const std::map<std::string, fs::path>& folders, Names& reachable)
{
    if (!reachable.insert(name).second)
        return;
    for (const std::string& lower : namedUses(folders.at(name)))
        addWithAllUnder(lower, folders, reachable);
}

TEST(IncludeOrder, everyIncludeFollowsTheFoldersOrder)
{
    const auto folders = libraryFolders();
    ASSERT_GT(folders.size(), 10u);
    const std::regex include(R"re(#include "(?:platform|src)/(\w+)/[^"]*")re");
    for (const auto& [name, folder] : folders) {
        Names allowed;
        addWithAllUnder(name, folders, allowed);
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp")
                continue;
            const std::string text = contentOf(entry.path());
            for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found)
                EXPECT_TRUE(allowed.contains((*found)[1])) << entry.path().string() << ": " << found->str();
        }
    }
}

TEST(Ownership, onlyTheEngineCountsReferencesByHand)
{
    const std::regex byHand(R"((->|[^.\w])(retain|release|autorelease)\(\);)");
    for (const char* layer : { "src", "app" }) {
        for (const auto& entry : fs::recursive_directory_iterator(fs::path(SOURCE_FOLDER) / layer)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp")
                continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                if (line.find("retain()") != std::string::npos || line.find("release()") != std::string::npos) {
                    EXPECT_FALSE(std::regex_search(line, byHand)) << entry.path().string() << ": " << line;
                }
            }
        }
    }
}

}
