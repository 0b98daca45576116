/*
 * Turns the command line into Options and stops at the first fault. Each reader stores its value
 * and returns a Problem, which is empty when all is well, so a condition that holds means failure.
 * Options::read looks up each word's reader in a table, then checks what depends on several
 * options together, picks the data folder and checks the package last.
 */
#include "app/options.h"

#include "platform/base/clock.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"

#include <charconv>
#include <cstdlib>
#include <functional>
#include <limits>
#include <map>

namespace fs = std::filesystem;

namespace {

using Problem = std::optional<std::string>;

// An int ends at 2,147,483,647, which leaves more than a billion levels to count on.
constexpr uint32_t highestLevel = 1'000'000'000; // The game counts on from it, in an int.

// An empty XDG_DATA_HOME counts as unset. Without HOME too, the folder lies under the working
// directory.
fs::path playerFolder()
{
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return fs::path(data) / "bottles";
    const char* home = std::getenv("HOME");
    return fs::path(home ? home : ".") / ".local/share/bottles";
}

// With the error code, a path that cannot be examined is reported as missing instead of throwing.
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
    // Each call gives a problem when its file is missing, so this fails only if both are; either
    // one marks a package.
    if (existing(folder / "data_sync_config.json", false) && existing(folder / "bin/Data/mainData", false))
        return "no content package: " + folder.string();
    return {};
}

// Only the first equals sign divides: "A=b=c" sets A to "b=c", and "A=" sets it to nothing. A
// variable given twice keeps the later value.
Problem readAssignment(const std::string& text, std::map<std::string, std::string>& variables)
{
    const size_t equals = text.find('=');
    if (equals == std::string::npos)
        return "not like VARIABLE=VALUE: " + text;
    variables[text.substr(0, equals)] = text.substr(equals + 1);
    return {};
}

// The number is written only on success. Its range is checked after parsing, so that the message
// can name the limit that was missed.
Problem readNumber(const std::string& text, std::optional<uint32_t>& number, uint32_t smallest = 0,
    uint32_t largest = std::numeric_limits<uint32_t>::max())
{
    uint32_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The parser stops quietly at the first strange character, so "12x" is caught by the end
    // pointer. Signs, empty text and 4294967296, which is one too many for 32 bits, give an error
    // code.
    if (error != std::errc() || end != text.data() + text.size())
        return "not a whole number: " + text;
    if (value < smallest)
        return "begins at " + std::to_string(smallest);
    if (value > largest)
        return "ends at " + std::to_string(largest);
    number = value;
    return {};
}

Problem readLanguage(const std::string& text, std::string& language)
{
    language = text;
    return text == "en" || text == "zh-cn" || text == "ar" ? Problem() : "not en, zh-cn or ar: " + text;
}

Problem readDate(const std::string& text, std::optional<std::tm>& date)
{
    date = dateIn(text);
    return date ? Problem() : "not like \"2026-10-30 12:00\": " + text;
}

Problem readScreen(const std::string& text, std::string& screen)
{
    constexpr uint32_t longestSide = 8192;
    const size_t cross = text.find('x');
    std::optional<uint32_t> width, height;
    // The order matters: both numbers must have been read before max looks into them.
    // "1080x2340x1" fails because "2340x1" is no number.
    if (cross == std::string::npos || readNumber(text.substr(0, cross), width, 1) || readNumber(text.substr(cross + 1), height, 1)
        || std::max(*width, *height) > longestSide)
        return "not like 1080x2340: " + text;
    screen = text;
    return {};
}

// Takes either of the two tables in read. Each name brings its own leading space, so the message
// before it ends without one.
std::string namesIn(const auto& table)
{
    std::string names;
    for (const auto& entry : table)
        names += " " + entry.first;
    return names;
}

}

std::optional<std::tm> dateIn(const std::string& text)
{
    for (const char* form : { "%Y-%m-%d %H:%M:%S", "%Y-%m-%d %H:%M", "%Y-%m-%d" }) {
        // Starts from zero for each form, so nothing is left from a failed try, and a date without
        // a time means midnight.
        std::tm date {};
        // The text must be used up to its end. The years count from 1900, so 70 to 299 admits 1970
        // to 2199. 30 February 2026 comes back as 2 March, and 2 is not 30.
        const char* end = strptime(text.c_str(), form, &date);
        // A day that its month does not have would move on into the next.
        if (end && !*end && os::clock::utcTime(os::clock::fromUtcTime(date)).tm_mday == date.tm_mday && date.tm_year >= 70
            && date.tm_year < 300)
            return date;
    }
    return {};
}

// The defaults must be set before the words are read, so that an option can replace them. After a
// failure, the options read up to then keep their new values.
Problem Options::read(int count, char** words)
{
    // The program lies in build/<preset>/programs/, the package in build/content/.
    package = fs::canonical("/proc/self/exe").parent_path().parent_path().parent_path() / "content";

    // ./play looks for the names in these two tables, so that it can refuse a wrong one before it builds.
    const std::map<std::string, std::function<Problem(const std::string&)>> table {
        { "--package", [this](const std::string& value) { return package = value, contentPackage(package); } },
        { "--data", [this](const std::string& value) { return data = value, Problem(); } },
        { "--seed", [this](const std::string& value) { return readNumber(value, seed); } },
        { "--group", [this](const std::string& value) { return readNumber(value, start.group, 1, z5::KivABTest::lastGroup); } },
        { "--level", [this](const std::string& value) { return readNumber(value, start.level, 1, highestLevel); } },
        { "--scene", [this](const std::string& value) { return start.scene = value, Problem(); } },
        { "--sample", [this](const std::string& value) { return start.sample = value, Problem(); } },
        { "--page", [this](const std::string& value) { return readNumber(value, start.page, 1); } },
        { "--run", [this](const std::string& value) { return start.functions.push_back(value), Problem(); } },
        { "--set", [this](const std::string& value) { return readAssignment(value, start.variables); } },
        { "--script", [this](const std::string& value) { return script = value, existing(script, false); } },
        { "--pictures", [this](const std::string& value) { return pictures = value, Problem(); } },
        { "--backend", [this](const std::string& value) { return backend = value, offline = value == "off", Problem(); } },
        { "--language", [this](const std::string& value) { return readLanguage(value, language); } },
        { "--date", [this](const std::string& value) { return readDate(value, date); } },
        { "--screen", [this](const std::string& value) { return readScreen(value, screen); } },
    };
    // These take no value; the pointers lead to this object's own fields.
    const std::map<std::string, bool*> switches {
        { "--debug", &debug },
        { "--verbose", &verbose },
    };
    // Word 0 is the program's name. The test for a missing value also steps on to that value,
    // which is taken as it is: "--data --debug" names a folder "--debug". Most options given twice
    // keep the later value, while --run collects them in order.
    for (int i = 1; i < count; ++i) {
        const std::string name = words[i];
        if (switches.contains(name))
            *switches.at(name) = true;
        else if (!table.contains(name))
            return "unknown option " + name + "; there are" + namesIn(table) + namesIn(switches);
        else if (++i == count)
            return name + " needs a value";
        else if (Problem problem = table.at(name)(words[i]))
            return name + ": " + *problem;
    }

    // Waits until all words are read, since the two options may come in either order.
    if (!pictures.empty() && script.empty())
        return "--pictures needs --script";
    // Only a plain start continues the player's own game. A script, scene, level or group is played as a new player.
    if (data.empty() && script.empty() && start.scene.empty() && !start.level && !start.group)
        data = playerFolder();
    package = fs::absolute(package);
    // The default package has not been through the table's check, so it is checked here.
    return contentPackage(package);
}
