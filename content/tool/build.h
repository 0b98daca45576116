// Builds the content package. Each builder names its jobs; those run whose sources have changed since the last time.
//
// A new builder: a function in builders.h, a line in its table, and its code in a file of the builder's name.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace content {

using Path = std::filesystem::path;

// Something in a source file that a person must mend.
struct ContentError : std::runtime_error {
    ContentError(Path file, size_t line, const std::string& message)
        : std::runtime_error(message)
        , file(std::move(file))
        , line(line)
    {
    }
    Path file;
    size_t line; // from 1; 0: the whole file
};

// The sources.
struct Content {
    Path folder;

    // Files below a folder of the content, with this extension (any, when empty), in the order of their names.
    std::vector<Path> files(const Path& below, std::string_view extension = {}) const;
    std::vector<Path> folders(const Path& below) const; // those right in it
    // The same files by their names without the extension, for a folder whose sub-folders only keep things in order.
    std::map<std::string, Path> filesByName(const Path& below, std::string_view extension) const;

    std::string relative(const Path& file) const; // "scenes/lives/more.yaml"
    std::string shown(const Path& file) const { return folder.filename().string() + '/' + relative(file); } // For messages.
    static std::string hashOf(const Path& file); // Each file is read once in a run of the tool.
};

// Where a job puts what it has made.
class Package {
public:
    Package(Path folder) : folder(std::move(folder)) { }
    void write(const std::string& name, std::string_view bytes); // under the name by which the game asks for it
    Path place(const std::string& name); // for those who write the file themselves
    const std::vector<std::string>& written() const { return names; }

    std::set<std::string> questions; // What the job has asked about other content; see Job::answer.

private:
    Path folder;
    std::vector<std::string> names;
};

struct Job {
    std::string name;
    std::vector<Path> sources; // the builder's own code is always one
    std::function<void(Package&)> run; // on any thread; throws ContentError
    std::string recipe = {}; // What the result depends on besides the sources; a change runs the job again.
    // For a job that finds out what it needs while it runs: it runs again when one of its questions gets another answer.
    std::function<std::string(const std::string& question)> answer = {};
};

struct Builder {
    std::string name; // Its code is every file in tool/ whose name, or whose folder's name, begins so.
    std::vector<Job> (*jobs)(const Content&);
};

std::string readFile(const Path& file);

// One builder after the other, the jobs of one side by side. Errors go to standard error; false when there were any.
// With `only`, the builder of that name runs alone, and what the others have made stays.
bool build(const Content& content, const Path& output, const std::vector<Builder>& builders, const std::string& only = "");

}
