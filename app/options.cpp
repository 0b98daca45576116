#include "app/options.h"

#include <charconv>
#include <cstdlib>
#include <functional>
#include <map>

namespace fs = std::filesystem;

namespace {

using Problem = std::optional<std::string>;

fs::path playerFolder()
{
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return fs::path(data) / "bottles";
    const char* home = std::getenv("HOME");
    return fs::path(home ? home : ".") / ".local/share/bottles";
}

Problem existing(const fs::path& path, bool folder)
{
    std::error_code error;
    if (folder ? fs::is_directory(path, error) : fs::is_regular_file(path, error))
        return {};
    return std::string(folder ? "no such folder: " : "no such file: ") + path.string();
}

// A package lies open, or packed under other names beside an index.
Problem contentPackage(const fs::path& folder)
{
    if (Problem problem = existing(folder, true))
        return problem;
    if (existing(folder / "data_sync_config.json", false) && existing(folder / "bin/Data/mainData", false))
        return "no content package: " + folder.string();
    return {};
}

Problem readAssignment(const std::string& text, std::map<std::string, std::string>& variables)
{
    const size_t equals = text.find('=');
    if (equals == std::string::npos)
        return "not like VARIABLE=VALUE: " + text;
    variables[text.substr(0, equals)] = text.substr(equals + 1);
    return {};
}

Problem readNumber(const std::string& text, std::optional<uint32_t>& number, uint32_t smallest = 0)
{
    uint32_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return "not a whole number: " + text;
    if (value < smallest)
        return "begins at " + std::to_string(smallest);
    number = value;
    return {};
}

}

const fs::path& ScratchFolder::make()
{
    std::string name = (fs::temp_directory_path() / "bottles-XXXXXX").string();
    if (mkdtemp(name.data()))
        path = name;
    return path;
}

ScratchFolder::~ScratchFolder()
{
    std::error_code error;
    if (!path.empty())
        fs::remove_all(path, error);
}

Problem Options::read(int count, char** words)
{
    // The program lies in build/<preset>/programs/, the package in build/content/.
    package = fs::canonical("/proc/self/exe").parent_path().parent_path().parent_path() / "content";

    const std::map<std::string, std::function<Problem(const std::string&)>> table {
        { "--package", [this](const std::string& value) { return package = value, contentPackage(package); } },
        { "--data", [this](const std::string& value) { return data = value, Problem(); } },
        { "--seed", [this](const std::string& value) { return readNumber(value, seed); } },
        { "--group", [this](const std::string& value) { return readNumber(value, start.group); } },
        { "--level", [this](const std::string& value) { return readNumber(value, start.level, 1); } },
        { "--scene", [this](const std::string& value) { return start.scene = value, Problem(); } },
        { "--run", [this](const std::string& value) { return start.functions.push_back(value), Problem(); } },
        { "--set", [this](const std::string& value) { return readAssignment(value, start.variables); } },
        { "--script", [this](const std::string& value) { return script = value, existing(script, false); } },
    };
    for (int i = 1; i < count; i += 2) {
        auto found = table.find(words[i]);
        if (found == table.end()) {
            std::string known;
            for (const auto& [name, action] : table)
                known += " " + name;
            return "unknown option " + std::string(words[i]) + "; there are" + known;
        }
        if (i + 1 == count)
            return found->first + " needs a value";
        if (Problem problem = found->second(words[i + 1]))
            return found->first + ": " + *problem;
    }

    // A script plays like somebody new, so that it repeats, and leaves the player's progress alone.
    if (data.empty())
        data = script.empty() ? playerFolder() : scratch.make();
    std::error_code error;
    fs::create_directories(data, error);
    if (error)
        return "cannot make the folder " + data.string() + ": " + error.message();
    data = fs::absolute(data);
    package = fs::absolute(package);
    return contentPackage(package);
}
