/*
 * Reads the patterns from a table, compiles each into a search function and tries these on a text
 * until one matches. The shared instance reads the table when it is first asked for.
 */
#include "src/guild/input/sensitive_words.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/formats/lib_csv.h"

#include <algorithm>
#include <regex>

namespace guild {

namespace {

constexpr size_t wordListHeaderRows = 2;

std::vector<std::string> readWordList()
{
    kivcore::LibCsv table;
    table.setUp({ .path = "SensitiveWord.csv" });
    table.read();
    std::vector<std::string> words;
    // Begins below the header rows, so a table of two rows or fewer gives no words. Each filled
    // cell of a row is a pattern of its own.
    for (size_t row = wordListHeaderRows; row < table.getDataByRow().size(); ++row)
        std::ranges::copy_if(table.getDataByRow()[row], std::back_inserter(words), [](auto& cell) { return !cell.empty(); });
    return words;
}

}

SensitiveWords* SensitiveWords::getInstance()
{
    return os::singleton<SensitiveWords>([] { return new SensitiveWords(readWordList()); });
}

SensitiveWords::SensitiveWords(const std::vector<std::string>& patterns)
{
    for (const std::string& pattern : patterns) {
        try {
            const std::regex word(pattern, std::regex::icase);
            // Searches anywhere in the text, so the pattern "bad" also matches "Badge".
            finders.push_back([word](const std::string& text) { return std::regex_search(text, word); });
        } catch (const std::regex_error&) {
            continue; // One bad line must not switch the whole list off.
        }
    }
}

bool SensitiveWords::occurIn(std::string text) const
{
    // Works on the function's own copy. "b a d" becomes "bad" and is found, while the bytes of
    // multibyte characters stay.
    std::erase_if(text, [](char byte) { return byte == ' ' || ('\t' <= byte && byte <= '\r'); });
    return std::ranges::any_of(finders, [&](const auto& finds) { return finds(text); });
}

}
