// What may include what: the libraries stand on each other one way, show each other only their faces, and keep the
// sub-folders within in order.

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

// Sub-folders that include each other in a circle, so that none can be understood or tested without the others. This list
// may only become shorter.
const std::set<Names> knownCircles = {
    { "platform/engine/action", "platform/engine/device", "platform/engine/draw", "platform/engine/file", "platform/engine/input",
        "platform/engine/java", "platform/engine/object", "platform/engine/render", "platform/engine/scene",
        "platform/engine/texture" },
    { "src/activity_lib/bots", "src/activity_lib/framework", "src/activity_lib/pages", "src/activity_lib/pages/rewards",
        "src/activity_lib/race" },
    { "src/activity_lib/cauldron", "src/activity_lib/cauldron/views" },
    { "src/activity_lib/ruzi_fortune", "src/activity_lib/ruzi_fortune/views" },
    { "src/activity_lib/tile_pass", "src/activity_lib/tile_pass/views" },
    { "src/audio", "src/audio/cache" },
    { "src/engine_ext/particles", "src/engine_ext/particles/modules", "src/engine_ext/particles/render" },
    { "src/guild/profile", "src/guild/profile_pages" },
    { "src/kiv_core", "src/kiv_core/json", "src/kiv_core/storage" },
    { "src/marbo_game/phases", "src/marbo_game/phases/fail", "src/marbo_game/phases/prefail", "src/marbo_game/phases/prequit",
        "src/marbo_game/phases/prestart", "src/marbo_game/phases/status", "src/marbo_game/phases/succeed",
        "src/marbo_game/phases/win_streak" },
    { "src/marbo_proj/shop", "src/marbo_proj/shop/views" },
    { "src/quendo/loaders", "src/quendo/reader", "src/quendo/script", "src/quendo/timeline", "src/quendo/timeline/properties" },
    { "src/tarvik_sdk/ads", "src/tarvik_sdk/ads/floors", "src/tarvik_sdk/ads/house", "src/tarvik_sdk/ads/loading",
        "src/tarvik_sdk/ads/server_bids", "src/tarvik_sdk/ads/shows", "src/tarvik_sdk/ads/strategies",
        "src/tarvik_sdk/ads/units" },
    { "src/tarvik_sdk/analytics", "src/tarvik_sdk/cloud_log" },
    { "src/tarvik_sdk/valuation", "src/tarvik_sdk/value_events", "src/tarvik_sdk/value_events/conditions",
        "src/tarvik_sdk/value_events/counters" },
    { "src/tullo/play", "src/tullo/play/bags", "src/tullo/play/guide", "src/tullo/play/moves", "src/tullo/views",
        "src/tullo/views/bottle", "src/tullo/views/special" },
};

struct Include {
    std::string file, header; // From the top of the repository.
};

std::ostream& operator<<(std::ostream& out, const Include& include)
{
    return out << include.file << " includes " << include.header;
}

// A file that cannot be opened gives an empty string, which namedAfter then reads as a library
// that names nothing.
std::string contentOf(const fs::path& file)
{
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// Takes the lines that have a quoted #include in their first column. Angle brackets and indented
// lines are passed over.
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
                // The header runs from behind the opening quote to the last quote of the line: in
                // #include "src/guild/a.h" the quotes stand at 9 and 23, so 13 characters are
                // taken from 10 on.
                if (line.starts_with(start))
                    includes.push_back({ file, line.substr(start.size(), line.rfind('"') - start.size()) });
            }
        }
    }
    return includes;
}

// Reads the tree at the first call and keeps the list, since several tests go through it, one of
// them once for each library.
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
    // In "src/guild/data/records.h" start is 4 and the next slash is at 9, which leaves the five
    // letters of "guild". A file directly in src/ has no second slash, so its own file name comes
    // back.
    const size_t start = path.find('/') + 1;
    return path.substr(start, path.find('/', start) - start);
}

// Leaves no slash at the end, to match the spelling in knownCircles: "src/guild/data/records.h"
// gives "src/guild/data".
std::string folderOf(const std::string& path) { return path.substr(0, path.rfind('/')); }

// The key is the bare folder name, so both layers share one set of names. Were a name in both, the
// folder in src/ would replace the one in platform/.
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
    // The capture ends at the first capital letter or closing bracket, so "USES base engine FACE"
    // yields " base engine ". Names and patterns must therefore be free of capitals, or they are
    // cut short there.
    if (!std::regex_search(text, names, std::regex(keyword + "([^A-Z)]+)")))
        return {};
    // Splits at spaces and line breaks alike, so the names may be spread over several lines.
    std::istringstream words(names[1]);
    return { std::istream_iterator<std::string>(words), {} };
}

// A library without USES still gets a key with an empty set, which addWithAllUnder needs in order
// to look it up.
Graph librariesUsed()
{
    Graph uses;
    for (const auto& [name, folder] : libraryFolders())
        uses[name] = namedAfter("USES", folder);
    return uses;
}

// Walks depth first and collects the name itself along with what it leads to, directly or through
// others. Each name on the way must be a key of the graph, since at() throws otherwise: a USES
// that names no library folder ends the test with an exception.
void addWithAllUnder(const std::string& name, const Graph& graph, Names& reached)
{
    // A name already reached is not walked again, which ends the recursion when the graph has a
    // circle.
    if (!reached.insert(name).second)
        return;
    for (const std::string& next : graph.at(name))
        addWithAllUnder(next, graph, reached);
}

// Two folders are in one circle when each can be reached from the other. With a to b, b to c, c to
// a and c to d, the folders a, b and c each give the circle { a, b, c }, which the outer set keeps
// once, while d reaches only itself and drops out.
std::set<Names> circlesOfSubfolders()
{
    Graph graph;
    for (const Include& include : allIncludes()) {
        const std::string library = libraryOf(include.file);
        // Includes from one library to another are left to the test of the libraries' order.
        if (!library.empty() && library == libraryOf(include.header)) {
            graph[folderOf(include.file)].insert(folderOf(include.header));
            // Makes a key for a folder that is included but includes nothing itself, or at() would
            // throw when the walk gets there.
            graph[folderOf(include.header)];
        }
    }
    Graph reached;
    for (const auto& [name, next] : graph)
        addWithAllUnder(name, graph, reached[name]);
    std::set<Names> circles;
    for (const auto& [name, others] : reached) {
        Names circle;
        for (const std::string& other : others) {
            if (reached[other].contains(name))
                circle.insert(other);
        }
        // Each folder reaches itself, so a set of one is no circle.
        if (circle.size() > 1)
            circles.insert(circle);
    }
    return circles;
}

// Indirect use counts: if a library uses a second and that uses a third, the first may include
// headers of the third.
TEST(IncludeOrder, everyIncludeFollowsTheLibrariesOrder)
{
    const Graph uses = librariesUsed();
    // Guards against a pass or a flood of failures that comes from not finding the library
    // folders.
    ASSERT_GT(uses.size(), 10u);
    Graph allowed;
    for (const auto& [name, lower] : uses)
        addWithAllUnder(name, uses, allowed[name]);
    for (const Include& include : allIncludes()) {
        const std::string library = libraryOf(include.file);
        // A library's own name is in its allowed set, so includes within it pass. A header outside
        // platform/ and src/ has the empty name, which is in no such set, so a library that
        // includes from app/ or content/ fails here.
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
    // Rows count all lines below the heading, blank ones too, since just their order matters. The
    // drawing is what is indented by four spaces.
    for (int row = 0; std::getline(document, line) && !line.starts_with("## "); row++) {
        if (!line.starts_with("    "))
            continue;
        for (std::sregex_iterator found(line.begin(), line.end(), word), end; found != end; ++found) {
            // Other words in the drawing are ignored, and a library drawn twice keeps its upper
            // row.
            if (uses.contains(found->str()))
                rows.emplace(found->str(), row);
        }
    }
    for (const auto& [name, lower] : uses) {
        EXPECT_TRUE(rows.contains(name)) << name << " is missing from the layers drawn in docs/architecture.md";
        // The comparison is strict, so libraries in the same row may not use each other: with the
        // user in row 2, the used one must be in row 3 or lower down.
        for (const std::string& used : lower)
            EXPECT_LT(rows[name], rows[used])
                << "In docs/architecture.md, draw " << used << " below " << name << ", which uses it";
    }
}

// Checks both ways: an include from outside must match a pattern of the face, and each pattern
// must be matched by some include from outside. Includes from app/ and content/ count as outside
// too.
TEST(IncludeOrder, otherFoldersIncludeOnlyTheFace)
{
    for (const auto& [library, folder] : libraryFolders()) {
        const Names face = namedAfter("FACE", folder);
        EXPECT_FALSE(face.empty()) << "Name the headers of " << library << " for others after FACE in its CMakeLists.txt.";
        Names unused = face;
        for (const Include& include : allIncludes()) {
            if (libraryOf(include.header) != library || libraryOf(include.file) == library)
                continue;
            const std::string header = fs::path(repository / include.header).lexically_relative(folder);
            const auto shows = [&](const std::string& name) { return fnmatch(name.c_str(), header.c_str(), FNM_PATHNAME) == 0; };
            if (std::ranges::none_of(face, shows)) {
                ADD_FAILURE()
                    << include << ", which is not in the face of " << library
                    << ".\nSee whether a header that is there will do. If not, add this one to FACE in the CMakeLists.txt of "
                    << library << ".";
            }
            // Removes all patterns that match, so two that overlap both count as used.
            std::erase_if(unused, shows);
        }
        for (const std::string& name : unused)
            ADD_FAILURE() << "No other folder includes " << name << ": take it out of FACE in the CMakeLists.txt of " << library
                          << ".";
    }
}

// For the algorithms: whether a set lies within the given one, or around it.
auto within(const Names& whole)
{
    // The lambda refers to the given set, which must outlive it. The search relies on both sets
    // being sorted alike, as std::set keeps them.
    return [&whole](const Names& part) { return std::ranges::includes(whole, part); };
}

auto around(const Names& part)
{
    return [&part](const Names& whole) { return std::ranges::includes(whole, part); };
}

TEST(IncludeOrder, noCircleOfSubfoldersIsNewOrHasGrown)
{
    for (const Names& circle : circlesOfSubfolders()) {
        // A circle that has shrunk lies within its known one and passes here;
        // theListOfCirclesIsUpToDate reports it.
        if (std::ranges::any_of(knownCircles, around(circle)))
            continue;
        std::ostringstream links;
        for (const Include& include : allIncludes()) {
            const Names ends = { folderOf(include.file), folderOf(include.header) };
            // Leaves out links inside a known circle, to show what is new: if { a, b } is known
            // and the circle is now { a, b, c }, an include from a to b is not listed, but one
            // from b to c is. Includes within one folder give a single end.
            if (ends.size() == 2 && within(circle)(ends) && std::ranges::none_of(knownCircles, around(ends)))
                links << "\n  " << include;
        }
        ADD_FAILURE()
            << "These folders now include each other in a circle: " << testing::PrintToString(circle)
            << "\nOne of them should stand lowest and include none of the others: move down to it what it needs, or let its "
            << "owner hand that over. These includes close the circle:" << links.str();
    }
}

TEST(IncludeOrder, theListOfCirclesIsUpToDate)
{
    const std::set<Names> circles = circlesOfSubfolders();
    for (const Names& known : knownCircles) {
        // A circle that has grown still lies around the known one, so it is left to the test
        // above.
        if (std::ranges::any_of(circles, around(known)))
            continue;
        std::set<Names> left;
        // A known circle may have fallen into several smaller ones, or into none, which prints an
        // empty set.
        std::ranges::copy_if(circles, std::inserter(left, left.end()), within(known));
        ADD_FAILURE() << "This circle is smaller now: " << testing::PrintToString(known)
                      << "\nTake it out of knownCircles, and put in what is left of it: " << testing::PrintToString(left);
    }
}

TEST(Ownership, onlyTheEngineCountsReferencesByHand)
{
    // Matches calls through an arrow or on the object itself, as in "node->retain();". A dot
    // before the name is let through, so "pointer.release();" on a smart pointer passes, and so is
    // a longer word that merely ends in one of the names.
    const std::regex byHand(R"((->|[^.\w])(retain|release|autorelease)\(\);)");
    for (const char* layer : { "src", "app" }) {
        for (const auto& entry : fs::recursive_directory_iterator(fs::path(SOURCE_FOLDER) / layer)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp")
                continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                // A plain search first spares most lines the slower regex. It finds autorelease()
                // as well, since that contains "release()".
                if (line.find("retain()") != std::string::npos || line.find("release()") != std::string::npos) {
                    EXPECT_FALSE(std::regex_search(line, byHand)) << entry.path().string() << ": " << line;
                }
            }
        }
    }
}

}
