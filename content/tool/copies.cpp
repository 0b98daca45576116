/*
 * Makes one job for each file found under tables, which writes the file's contents unchanged into
 * the package under its bare name, so no two may share one.
 */
#include "content/tool/builders.h"

#include <set>

namespace content {

std::vector<Job> copies(const Content& content)
{
    std::vector<Job> jobs;
    std::set<std::string> names;
    for (const Path& file : content.files("tables")) {
        std::string name = file.filename().string();
        if (!names.insert(name).second)
            throw ContentError(file, 0, "another table has this name");
        jobs.push_back({ "table " + name, { file }, [=](Package& package) { package.write(name, readFile(file)); } });
    }
    return jobs;
}

}
