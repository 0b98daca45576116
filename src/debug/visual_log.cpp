/*
 * Keeps each logged text, wrapped for the overlay, and builds its reports from the whole list.
 * Once a folder is set, each new text rewrites three files that share one number: the full log and
 * two tables of counts. Texts added before that are in them too. Two free helpers shorten texture
 * descriptions and paths.
 */
#include "src/debug/visual_log.h"

#include "platform/base/unicode.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/log.h"

#include <algorithm>
#include <cctype>
#include <set>
#include <sstream>
#include <utility>

namespace zaroz::libdebug {

namespace {

constexpr char logFileFormat[] = "VisualLog%d.txt";
constexpr char reportFileFormat[] = "VisualLog%dReport.txt";
constexpr char reportFileFormat2[] = "VisualLog%dReport2.txt";

std::string wrapped(const std::string& text)
{
    constexpr int charactersARow = 50;
    std::string result;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line); result += '\n') {
        int count = 0;
        for (size_t at = 0; at < line.size(); at += os::characterLength(line[at])) {
            result.append(line, at, os::characterLength(line[at]));
            // Counts characters, not bytes: 120 in a line make rows of 50, 50 and 20. A line of
            // exactly 50 gets this break and its own end, and so an empty row after it.
            if (++count % charactersARow == 0)
                result += '\n';
        }
    }
    return result;
}

// A run of digits becomes one "%d": "hp 10" and "hp 25" both give "hp %d", while "2.5" gives
// "%d.%d".
std::string withoutNumbers(const std::string& text)
{
    std::string pattern;
    bool inNumber = false;
    // The unsigned type matters, as std::isdigit() is undefined for the negative values that a
    // plain char can have beyond ASCII.
    for (const unsigned char letter : text) {
        const bool wasInNumber = std::exchange(inNumber, std::isdigit(letter));
        if (!inNumber)
            pattern += letter;
        else if (!wasInNumber)
            pattern += "%d";
    }
    return pattern;
}

}

const std::string& VisualLog::add(const std::string& text)
{
    allLog.push_back(wrapped(text));
    if (!logFilePath.empty()) {
        saveLogToLocal();
        reportLogToLocal();
    }
    // This refers into the list, so the next add() may leave it dangling.
    return allLog.back();
}

std::string VisualLog::report(LibDebug::ReportType type) const
{
    std::string text;
    if (type == LibDebug::FullLog) {
        for (size_t age = 1; age <= allLog.size(); ++age)
            text += "[" + std::to_string(age) + "]\n" + allLog[allLog.size() - age] + "\n";
        return text;
    }
    std::map<std::string, int> counts;
    for (const std::string& entry : allLog)
        ++counts[type == LibDebug::PatternCounts ? withoutNumbers(entry) : entry];
    for (const auto& [entry, count] : counts) {
        std::string row = std::to_string(count) + "\t" + entry;
        // Entries end with a line break and may hold more; as tabs they keep each entry on one row
        // of the table.
        std::ranges::replace(row, '\n', '\t');
        text += row + "\n";
    }
    return text;
}

void VisualLog::setLogPath(const std::string& folder)
{
    const vestra::FileUtils* files = vestra::FileUtils::getInstance();
    if (!files->isFolderExist(folder))
        return;
    logFilePath = folder;
    logFileID = 1;
    // With numbers 1 and 2 in use, this stops at 3. Only the full log's name is tested.
    while (files->isFileExist(fileOf(logFileFormat)))
        ++logFileID;
}

std::string VisualLog::fileOf(const char* nameFormat) const { return logFilePath + "/" + vestra::format(nameFormat, logFileID); }

void VisualLog::saveLogToLocal() const
{
    vestra::FileUtils::getInstance()->writeStringToFile(report(LibDebug::FullLog), fileOf(logFileFormat));
}

void VisualLog::reportLogToLocal() const
{
    vestra::FileUtils::getInstance()->writeStringToFile(report(LibDebug::EntryCounts), fileOf(reportFileFormat));
    vestra::FileUtils::getInstance()->writeStringToFile(report(LibDebug::PatternCounts), fileOf(reportFileFormat2));
}

std::string shortTextureSummary(const std::string& description)
{
    std::multiset<std::string> rows;
    std::istringstream lines(description);
    for (std::string line; std::getline(lines, line);) {
        // In "ui/hero.png", quotes included, the last slash is at index 3, so the three characters
        // after the opening quote go.
        if (const size_t folderEnd = line.rfind('/'); line.starts_with('"') && folderEnd != line.npos)
            line.erase(1, folderEnd);
        // Without "rc=" the second search starts at npos and fails too, which leaves the row
        // whole.
        const size_t details = line.find("rc="), memory = line.find("=>", details);
        if (memory != line.npos)
            line.erase(details, memory + 2 - details);
        if (!line.empty())
            rows.insert(line);
    }
    std::string text;
    for (const std::string& row : rows)
        text += row + "\n";
    return text;
}

std::string getLastCompo(std::string path)
{
    if (path.ends_with('/'))
        path.pop_back();
    // Without a slash, npos + 1 is 0 and the whole text comes back.
    return path.substr(path.rfind('/') + 1);
}

}
