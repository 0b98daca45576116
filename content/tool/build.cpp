#include "content/tool/build.h"

#include "platform/base/file.h"
#include "platform/engine/file/encoding.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <iostream>
#include <map>
#include <mutex>
#include <set>
#include <sstream>
#include <thread>

namespace content {

namespace fs = std::filesystem;

std::string readFile(const Path& file)
{
    std::ifstream stream(file, std::ios::binary);
    return { std::istreambuf_iterator<char>(stream), {} };
}

std::vector<Path> Content::files(const Path& below, std::string_view extension) const
{
    std::vector<Path> found;
    if (!fs::exists(folder / below))
        return found;
    for (const auto& entry : fs::recursive_directory_iterator(folder / below)) {
        bool fits = extension.empty() || entry.path().extension() == extension;
        if (entry.is_regular_file() && fits && !entry.path().filename().string().starts_with('.'))
            found.push_back(entry.path());
    }
    std::sort(found.begin(), found.end());
    return found;
}

std::vector<Path> Content::folders(const Path& below) const
{
    std::vector<Path> found;
    if (!fs::exists(folder / below))
        return found;
    for (const auto& entry : fs::directory_iterator(folder / below)) {
        if (entry.is_directory())
            found.push_back(entry.path());
    }
    std::sort(found.begin(), found.end());
    return found;
}

Path Package::place(const std::string& name)
{
    fs::create_directories((folder / name).parent_path());
    names.push_back(name);
    return folder / name;
}

void Package::write(const std::string& name, std::string_view bytes)
{
    Path file = place(name);
    if (!os::replaceFile(file.string(), bytes))
        throw std::runtime_error("cannot write " + file.string());
}

namespace {

// What was built, kept beside the package: a line a job with its name, the fingerprint of its sources and its files.
class Record {
public:
    struct Entry {
        std::string fingerprint;
        std::vector<std::string> files;
    };

    explicit Record(Path file) : file(std::move(file))
    {
        std::istringstream lines(readFile(this->file));
        for (std::string line; std::getline(lines, line);) {
            std::istringstream fields(line);
            std::string name, field;
            std::getline(fields, name, '\t');
            Entry& entry = jobs[name];
            std::getline(fields, entry.fingerprint, '\t');
            while (std::getline(fields, field, '\t'))
                entry.files.push_back(field);
        }
    }

    void save() const
    {
        std::string text;
        for (const auto& [name, entry] : jobs) {
            text += name + '\t' + entry.fingerprint;
            for (const std::string& made : entry.files)
                text += '\t' + made;
            text += '\n';
        }
        os::replaceFile(file.string(), text);
    }

    std::map<std::string, Entry> jobs;

private:
    Path file;
};

}

static std::string fingerprint(const Job& job)
{
    std::string all = job.recipe;
    for (const Path& source : job.sources)
        all += source.filename().string() + '\n' + vestra::md5Hex(readFile(source)) + '\n';
    return vestra::md5Hex(all);
}

static std::vector<Path> codeOf(const Builder& builder, const Content& content)
{
    std::vector<Path> code = content.files("tool");
    std::erase_if(code, [&](const Path& file) { return !file.filename().string().starts_with(builder.name); });
    return code;
}

static void report(const Content& content, const Path& file, size_t line, const std::string& message)
{
    std::string text = (content.folder.filename() / fs::relative(file, content.folder)).string();
    if (line > 0)
        text += ':' + std::to_string(line);
    std::cerr << text + ": " + message + '\n';
}

// Runs the jobs whose sources have changed; false when one failed.
static bool runChanged(const std::vector<Job>& jobs, const Content& content, const Path& output, Record& record)
{
    std::atomic<size_t> next = 0;
    std::atomic<bool> good = true;
    std::mutex mutex;

    auto work = [&] {
        for (size_t i; (i = next++) < jobs.size();) {
            const Job& job = jobs[i];
            std::string wanted = fingerprint(job);
            {
                std::lock_guard lock(mutex);
                const Record::Entry& before = record.jobs[job.name];
                auto stands = [&](const std::string& name) { return fs::exists(output / name); };
                if (before.fingerprint == wanted && std::all_of(before.files.begin(), before.files.end(), stands))
                    continue;
            }
            Package package(output);
            bool done = false;
            try {
                job.run(package);
                done = true;
            } catch (const ContentError& error) {
                std::lock_guard lock(mutex);
                report(content, error.file, error.line, error.what());
            } catch (const std::exception& error) {
                std::lock_guard lock(mutex);
                report(content, job.sources.empty() ? content.folder : job.sources.front(), 0, error.what());
            }

            std::lock_guard lock(mutex);
            if (done)
                std::cout << "built " + job.name + '\n';
            good = good && done;
            Record::Entry& entry = record.jobs[job.name];
            for (const std::string& old : entry.files) {
                if (done && std::find(package.written().begin(), package.written().end(), old) == package.written().end())
                    fs::remove(output / old);
            }
            if (done)
                entry = { wanted, package.written() };
            else
                entry.fingerprint.clear();
        }
    };

    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency(), 1u, 8u); i++)
        workers.emplace_back(work);
    workers.clear(); // waits for them
    return good;
}

bool build(const Content& content, const Path& output, const std::vector<Builder>& builders)
{
    fs::create_directories(output);
    Record record(output.string() + ".built");
    std::set<std::string> names;
    bool good = true;

    for (const Builder& builder : builders) {
        try {
            std::vector<Job> jobs = builder.jobs(content);
            for (Job& job : jobs) {
                names.insert(job.name);
                for (const Path& code : codeOf(builder, content))
                    job.sources.push_back(code);
            }
            good = runChanged(jobs, content, output, record) && good;
        } catch (const ContentError& error) {
            report(content, error.file, error.line, error.what());
            good = false;
        }
    }

    // What no job makes any more.
    std::erase_if(record.jobs, [&](const auto& job) {
        if (!good || names.contains(job.first))
            return false;
        for (const std::string& name : job.second.files)
            fs::remove(output / name);
        return true;
    });
    record.save();
    return good;
}

}
