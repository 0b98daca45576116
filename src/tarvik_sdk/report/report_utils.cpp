/*
 * Free functions for texts, numbers, files and days that share no state. Some do their work here,
 * such as splitting at separators and formatting; others only pass it on to kivcore, LibTime or
 * the clock under the names that callers use.
 */
#include "src/tarvik_sdk/report/report_utils.h"

#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "src/kiv_core/text.h"
#include "src/zaroz/tools/lib_time.h"

#include <cstdarg>
#include <cstdio>
#include <fstream>
#include <memory>

using zaroz::LibTime;

// --- Texts ----------------------------------------------------------------------------------------------------------

std::string GTFormat(const char* format, ...)
{
    // Longer texts are cut to 102399 characters, which leaves room for the final zero. The buffer
    // is on the heap because its size would strain the stack of a small thread.
    constexpr size_t capacity = 102400;
    const auto buffer = std::make_unique_for_overwrite<char[]>(capacity);
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(buffer.get(), capacity, format, arguments);
    va_end(arguments);
    // The length is what the whole text would have needed and can exceed the buffer, so only its
    // sign is used. The result ends at the first zero in the buffer.
    return length < 0 ? "" : buffer.get();
}

std::string GTReplace(const std::string& text, const std::string& search, const std::string& replacement)
{
    const std::vector<std::string> pieces = kivcore::split(text, search);
    // Relies on split() giving at least one piece. Replacing "," by "-" in "a,b,c" joins three
    // pieces to "a-b-c". The replacement is not searched again, so it may contain the search text.
    std::string result = pieces.front();
    for (size_t i = 1; i < pieces.size(); ++i)
        result += replacement + pieces[i];
    return result;
}

std::string replaceString(const std::string& text, const std::string& search, const std::string& replacement)
{
    return GTReplace(text, search, replacement);
}

std::string deleteSubString(std::string text, const std::string& part)
{
    // Searches from the start after every cut, so parts that form only through a removal go too:
    // "aabb" without "ab" becomes "". An empty part would be found at 0 without end, hence the
    // test.
    for (size_t found; !part.empty() && (found = text.find(part)) != text.npos;)
        text.erase(found, part.size());
    return text;
}

std::vector<std::string> split1(const std::string& text, const std::string& separators)
{
    std::vector<std::string> pieces;
    rt_split(text, separators, pieces);
    return pieces;
}

void rt_split(const std::string& text, const std::string& separators, std::vector<std::string>& pieces)
{
    // Each character of the separators cuts by itself, and empty pieces are kept: "a,;b" with ",;"
    // gives "a", "" and "b". The pieces are appended to what the vector already holds.
    size_t start = 0;
    for (size_t cut; (cut = text.find_first_of(separators, start)) != text.npos; start = cut + 1)
        pieces.push_back(text.substr(start, cut - start));
    // After a separator at the very end, start equals the size, which substr() allows, and the
    // last piece is "". An empty text therefore gives one empty piece.
    pieces.push_back(text.substr(start));
}

// --- Numbers --------------------------------------------------------------------------------------------------------

int string2Int(const std::string& text) { return kivcore::leadingInt(text); }

// A float keeps about seven significant digits of the parsed value.
float string2Float(const std::string& text) { return static_cast<float>(kivcore::leadingDouble(text)); }

// --- Files ----------------------------------------------------------------------------------------------------------

int write_string_to_file_append(const std::string& path, const std::string& text)
{
    return os::replaceFile(path, text + '\n') ? 0 : -1;
}

std::string readFileWithPath(const std::string& path)
{
    std::ifstream file(path);
    std::string text;
    // getline() drops the line breaks and nothing puts them back, so the lines "a" and "b" come
    // out as "ab". A file that cannot be opened gives "", the same as an empty one.
    for (std::string line; std::getline(file, line);)
        text += line;
    return text;
}

// --- Days -----------------------------------------------------------------------------------------------------------

int getTime() { return static_cast<int>(os::clock::wholeSeconds()); }

int daysInYear(int year) { return LibTime::daysInYear(year); }

int daysInMonth(int year, int month) { return LibTime::daysInMonth(year, month); }

int daysTo19000101(int year, int month) { return LibTime::daysTo19000101(year, month); }

int todayTo19000101() { return LibTime::todayTo19000101(); }

int localDayTo19000101(int64_t secondsSince1970) { return LibTime::todayTo19000101(secondsSince1970); }
