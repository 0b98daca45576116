#include "content/tool/builders.h"

#include <set>

namespace content {

namespace {

// The folder of the topic only keeps the sources in order. Folders inside it are part of the name.
std::string nameInPackage(const std::string& source)
{
    const std::string belowTables = source.substr(source.find('/') + 1);
    return belowTables.substr(belowTables.find('/') + 1);
}

}

std::vector<Job> copies(const Content& content)
{
    std::vector<Job> jobs;
    std::set<std::string> names;
    for (const Path& file : content.files("tables")) {
        std::string name = nameInPackage(content.relative(file));
        if (!names.insert(name).second)
            throw ContentError(file, 0, "another table has this name");
        jobs.push_back({ "table " + name, { file }, [=](Package& package) { package.write(name, readFile(file)); } });
    }
    return jobs;
}

}
