/*
 * Runs the jobs whose inputs have changed since the last build, and removes files that no job
 * makes any more. A build reads its record of earlier jobs, takes the builders one after another
 * and runs the jobs of each on several threads, then settles the files and saves the record.
 * Whether a job is up to date is decided by a fingerprint of its inputs. Removal waits until all
 * chosen builders have run, because just then is it known which job makes which file.
 */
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
#include <unistd.h>
#include <unordered_map>

namespace content {

namespace fs = std::filesystem;

// A file that can't be opened gives an empty string and no exception. The record relies on this at
// the first build.
std::string readFile(const Path& file)
{
    std::ostringstream bytes;
    bytes << std::ifstream(file, std::ios::binary).rdbuf();
    return std::move(bytes).str();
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
    // The file system gives entries in no particular order. Sorting keeps the lists equal between
    // builds, and with them the fingerprints made from them.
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

// Names are stems without folders, so "a/x.svg" and "b/x.svg" clash and throw.
std::map<std::string, Path> Content::filesByName(const Path& below, std::string_view extension) const
{
    std::map<std::string, Path> found;
    for (const Path& file : files(below, extension)) {
        if (const auto [first, isNew] = found.emplace(file.stem().string(), file); !isNew)
            throw ContentError(file, 0, shown(first->second) + " has the same name");
    }
    return found;
}

std::string Content::relative(const Path& file) const
{
    // The slash keeps a neighbour apart: with the folder "content", "content/a.svg" becomes
    // "a.svg", but "content2/a.svg" doesn't count as inside.
    const std::string inside = folder.native() + '/';
    return file.native().starts_with(inside) ? file.native().substr(inside.size()) : fs::relative(file, folder).string();
}

// Each path is read and hashed once in the process, so a source must not change while a build
// runs. The lock is held during the reading too, as workers share the map.
std::string Content::hashOf(const Path& file)
{
    static std::unordered_map<std::string, std::string> hashes;
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    std::string& hash = hashes[file.native()];
    if (hash.empty())
        hash = vestra::md5Hex(readFile(file));
    return hash;
}

Path Package::place(const std::string& name)
{
    fs::create_directories((folder / name).parent_path());
    // The name is noted before anything is written, so a job that fails halfway still has its
    // files on the list.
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

// What was built, kept beside the package. Each job has a line with its name, its fingerprint, its files, and its questions
// behind question marks.
class Record {
public:
    struct Entry {
        std::string fingerprint;
        std::vector<std::string> files;
        std::set<std::string> questions;
    };

    explicit Record(Path file) : file(std::move(file))
    {
        // The parameter has been moved from, so the member of the same name is read. Without a
        // record there are no entries, and every job runs.
        std::istringstream lines(readFile(this->file));
        for (std::string line; std::getline(lines, line);) {
            std::istringstream fields(line);
            std::string name, field;
            std::getline(fields, name, '\t');
            Entry& entry = jobs[name];
            std::getline(fields, entry.fingerprint, '\t');
            while (std::getline(fields, field, '\t')) {
                if (field.starts_with('?'))
                    entry.questions.insert(field.substr(1));
                else
                    entry.files.push_back(field);
            }
        }
    }

    // A job that failed is saved with an empty fingerprint. That never equals a hash, so the next
    // build runs it again.
    void save() const
    {
        std::string text;
        for (const auto& [name, entry] : jobs) {
            text += name + '\t' + entry.fingerprint;
            for (const std::string& made : entry.files)
                text.append("\t").append(made);
            for (const std::string& question : entry.questions)
                text.append("\t?").append(question);
            text += '\n';
        }
        os::replaceFile(file.string(), text);
    }

    std::map<std::string, Entry> jobs;

private:
    Path file;
};

class Build {
public:
    Build(const Content& content, const Path& output) : content(content), output(output), record(output.string() + ".built") { }

    // A fault while the jobs are listed ends this builder alone; the next ones still run, but the
    // build as a whole fails.
    void run(const Builder& builder)
    {
        try {
            runSideBySide(builder.jobs(content), codeOf(builder));
        } catch (const ContentError& error) {
            report(error.file, error.line, error.what());
        }
    }

    // Files are removed last, and only those that no job makes: a name may have moved from one source to another.
    bool finish(bool allBuildersRan)
    {
        std::erase_if(record.jobs, [&](const auto& job) {
            // A job that wasn't met may belong to a builder that was left out or failed, so it is
            // forgotten only after a complete build without faults.
            const bool hasGone = good && allBuildersRan && !jobNames.contains(job.first);
            if (hasGone)
                formerFiles.insert(formerFiles.end(), job.second.files.begin(), job.second.files.end());
            return hasGone;
        });
        // Copied because a report below clears the flag, which would otherwise hide any further
        // clash.
        const bool allRan = good;
        std::unordered_map<std::string_view, const std::string*> makers;
        for (auto& [name, entry] : record.jobs) {
            for (const std::string& file : entry.files) {
                // The map keeps the first job for each file, in order of name. After a failure
                // clashes aren't reported, since entries may still list files that have moved to
                // another job, but the map is filled all the same for the removal below.
                const std::string& first = *makers.emplace(file, &name).first->second;
                if (!allRan || first == name)
                    continue;
                report(content.folder / file, 0, "is made by both " + first + " and " + name);
                // With both fingerprints empty, both jobs run again next time, so the clash can't
                // pass as up to date.
                entry.fingerprint.clear();
                record.jobs[first].fingerprint.clear();
            }
        }
        for (const std::string& file : formerFiles) {
            // A file that moved from one job to another is on the former list but has a maker, so
            // it stays.
            if (!makers.contains(file))
                fs::remove(output / file);
        }
        record.save();
        return good;
    }

private:
    // Covers the tool's files whose name begins with the builder's name or that lie in a folder of
    // that name. A builder "archives" takes archives.cpp and archives.h, so changing either runs
    // all its jobs again.
    std::string codeOf(const Builder& builder) const
    {
        std::string hashes;
        for (const Path& file : toolFiles) {
            const Path folders = file.parent_path().lexically_relative(content.folder);
            if (file.filename().string().starts_with(builder.name)
                || std::count(folders.begin(), folders.end(), builder.name) > 0)
                hashes += content.hashOf(file);
        }
        return hashes;
    }

    void runSideBySide(const std::vector<Job>& jobs, const std::string& code)
    {
        std::vector<Record::Entry*> entries;
        // Entries are looked up before the workers start, because a lookup may insert into the
        // map. Their addresses stay valid afterwards, and unique job names mean that no two
        // workers share an entry.
        for (const Job& job : jobs) {
            if (!jobNames.insert(job.name).second)
                throw ContentError(job.sources.empty() ? content.folder : job.sources.front(), 0, job.name + " is made twice");
            entries.push_back(&record.jobs[job.name]);
        }
        std::atomic<size_t> next = 0;
        std::vector<std::jthread> workers;
        // The number of processors may be reported as 0, so at least one worker starts, and at
        // most eight.
        for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency(), 1u, 8u); i++) {
            workers.emplace_back([&] {
                // The atomic counter gives each index to one worker. The threads are joined when
                // the vector is destroyed, before the counter and the entries they use.
                for (size_t index; (index = next++) < jobs.size();)
                    runIfChanged(jobs[index], code, *entries[index]);
            });
        }
    }

    void runIfChanged(const Job& job, const std::string& code, Record::Entry& entry)
    {
        auto stands = [&](const std::string& name) { return access((output.native() + '/' + name).c_str(), F_OK) == 0; };
        // The questions of the last run are answered anew, so a changed answer runs the job again,
        // as does a missing file.
        if (entry.fingerprint == fingerprint(job, code, entry.questions) && std::ranges::all_of(entry.files, stands))
            return;
        Package package(output);
        // Emptied first, so that an exception in the job leaves it empty, which marks the failure
        // below.
        entry.fingerprint.clear();
        try {
            job.run(package);
            entry.fingerprint = fingerprint(job, code, package.questions);
        } catch (const ContentError& error) {
            // A job with an answer needs at least one source, as the first is compared with the
            // file at fault.
            report(error.file, error.line, error.what(), job.answer && error.file != job.sources.front() ? job.name : "");
        } catch (const std::exception& error) {
            report(job.sources.empty() ? content.folder : job.sources.front(), 0, error.what());
        }

        const std::lock_guard lock(mutex);
        if (entry.fingerprint.empty()) {
            // After a failure the old files stay listed and the new ones join them, so a later
            // build still knows what to remove.
            std::ranges::copy_if(package.written(), std::back_inserter(entry.files),
                [&](const std::string& name) { return std::ranges::count(entry.files, name) == 0; });
            return;
        }
        std::cout << "built " + job.name + '\n';
        // All earlier files go on the former list, even those just made again; the final step
        // keeps the ones that have a maker.
        formerFiles.insert(formerFiles.end(), entry.files.begin(), entry.files.end());
        entry.files = package.written();
        entry.questions = package.questions;
    }

    std::string fingerprint(const Job& job, const std::string& code, const std::set<std::string>& questions) const
    {
        std::string all = job.recipe + code;
        // Just the file name counts, so moving a source to another folder doesn't by itself run
        // the job again.
        for (const Path& source : job.sources)
            all += source.filename().string() + '\n' + content.hashOf(source) + '\n';
        for (const std::string& question : questions)
            all += question + '\n' + (job.answer ? job.answer(question) : "") + '\n';
        return vestra::md5Hex(all);
    }

    // A fault in a shared file also names the job that met it.
    void report(const Path& file, size_t line, const std::string& message, const std::string& job = "")
    {
        // Workers call this at the same time. The mutex isn't recursive, so a caller must not hold
        // it already.
        const std::lock_guard lock(mutex);
        good = false;
        std::cerr << content.shown(file) + (line > 0 ? ':' + std::to_string(line) : "") + ": " + message
                + (job.empty() ? "" : " (for " + job + ")") + '\n';
    }

    const Content& content;
    const Path output;
    // Initialised from the content reference, which therefore has to be declared above it.
    const std::vector<Path> toolFiles = content.files("tool");
    Record record;
    std::set<std::string> jobNames;
    std::vector<std::string> formerFiles;
    std::mutex mutex;
    bool good = true;
};

}

bool build(const Content& content, const Path& output, const std::vector<Builder>& builders, const std::string& only)
{
    fs::create_directories(output);
    Build run(content, output);
    for (const Builder& builder : builders) {
        if (only.empty() || builder.name == only)
            run.run(builder);
    }
    // With a single builder chosen, the jobs of the others stay in the record and keep their
    // files.
    return run.finish(only.empty());
}

}
