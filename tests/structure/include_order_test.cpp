// What may include what: the libraries stand on each other one way, and show each other only their faces.

#include <algorithm>
#include <filesystem>
#include <fnmatch.h>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <vector>

namespace fs = std::filesystem;

namespace {

const fs::path repository = SOURCE_FOLDER;

using Names = std::set<std::string>;
using Graph = std::map<std::string, Names>;

struct Include {
    std::string file, header; // From the top of the repository.
};

std::ostream& operator<<(std::ostream& out, const Include& include)
{
    return out << include.file << " includes " << include.header;
}

std::string contentOf(const fs::path& file)
{
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

std::vector<Include> readIncludes()
{
    const std::string start = "#include \"";
    std::vector<Include> includes;
    for (const char* top : { "platform", "src", "app", "content" }) {
        for (const auto& entry : fs::recursive_directory_iterator(repository / top)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp")
                continue;
            const std::string file = entry.path().lexically_relative(repository);
            std::ifstream text(entry.path());
            for (std::string line; std::getline(text, line);) {
                if (line.starts_with(start))
                    includes.push_back({ file, line.substr(start.size(), line.rfind('"') - start.size()) });
            }
        }
    }
    return includes;
}

const std::vector<Include>& allIncludes()
{
    static const std::vector<Include> includes = readIncludes();
    return includes;
}

// The "guild" of "src/guild/data/records.h". What lies in app/ or content/ belongs to no library.
std::string libraryOf(const std::string& path)
{
    if (!path.starts_with("platform/") && !path.starts_with("src/"))
        return {};
    const size_t start = path.find('/') + 1;
    return path.substr(start, path.find('/', start) - start);
}

std::map<std::string, fs::path> libraryFolders()
{
    std::map<std::string, fs::path> folders;
    for (const char* layer : { "platform", "src" }) {
        for (const auto& entry : fs::directory_iterator(repository / layer)) {
            if (entry.is_directory())
                folders[entry.path().filename()] = entry.path();
        }
    }
    return folders;
}

// What the library's CMakeLists.txt names after USES or FACE, up to the next keyword.
Names namedAfter(const std::string& keyword, const fs::path& library)
{
    const std::string text = contentOf(library / "CMakeLists.txt");
    std::smatch names;
    if (!std::regex_search(text, names, std::regex(keyword + "([^A-Z)]+)")))
        return {};
    std::istringstream words(names[1]);
    return { std::istream_iterator<std::string>(words), {} };
}

Graph librariesUsed()
{
    Graph uses;
    for (const auto& [name, folder] : libraryFolders())
        uses[name] = namedAfter("USES", folder);
    return uses;
}

void addWithAllUnder(const std::string& name, const Graph& graph, Names& reached)
{
    if (!reached.insert(name).second)
        return;
    for (const std::string& next : graph.at(name))
        addWithAllUnder(next, graph, reached);
}

TEST(IncludeOrder, everyIncludeFollowsTheLibrariesOrder)
{
    const Graph uses = librariesUsed();
    ASSERT_GT(uses.size(), 10u);
    Graph allowed;
    for (const auto& [name, lower] : uses)
        addWithAllUnder(name, uses, allowed[name]);
    for (const Include& include : allIncludes()) {
        const std::string library = libraryOf(include.file);
        if (!library.empty() && !allowed[library].contains(libraryOf(include.header)))
            ADD_FAILURE() << include << ", but the USES in the CMakeLists.txt of " << library << " does not put that under it.";
    }
}

TEST(IncludeOrder, theDrawnLayersFollowTheLibrariesOrder)
{
    const Graph uses = librariesUsed();
    std::ifstream document(repository / "docs/architecture.md");
    std::string line;
    while (std::getline(document, line) && line != "## Layers") { }

    std::map<std::string, int> rows;
    const std::regex word("\\w+");
    for (int row = 0; std::getline(document, line) && !line.starts_with("## "); row++) {
        if (!line.starts_with("    "))
            continue;
        for (std::sregex_iterator found(line.begin(), line.end(), word), end; found != end; ++found) {
            if (uses.contains(found->str()))
                rows.emplace(found->str(), row);
        }
    }
    for (const auto& [name, lower] : uses) {
        EXPECT_TRUE(rows.contains(name)) << name << " is missing from the layers drawn in docs/architecture.md";
        for (const std::string& used : lower)
            EXPECT_LT(rows[name], rows[used])
                << "In docs/architecture.md, draw " << used << " below " << name << ", which uses it";
    }
}

TEST(IncludeOrder, otherFoldersIncludeOnlyTheFace)
{
    for (const auto& [library, folder] : libraryFolders()) {
        const Names face = namedAfter("FACE", folder);
        Names unused = face;
        for (const Include& include : allIncludes()) {
            if (face.empty() || libraryOf(include.header) != library || libraryOf(include.file) == library)
                continue;
            const std::string header = fs::path(repository / include.header).lexically_relative(folder);
            const auto shows = [&](const std::string& name) { return fnmatch(name.c_str(), header.c_str(), FNM_PATHNAME) == 0; };
            if (std::ranges::none_of(face, shows)) {
                ADD_FAILURE()
                    << include << ", which is not in the face of " << library
                    << ".\nSee whether a header that is there will do. If not, add this one to FACE in the CMakeLists.txt of "
                    << library << ".";
            }
            std::erase_if(unused, shows);
        }
        for (const std::string& name : unused)
            ADD_FAILURE() << "No other folder includes " << name << ": take it out of FACE in the CMakeLists.txt of " << library
                          << ".";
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
