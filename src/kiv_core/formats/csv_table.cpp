/*
 * Splits a text into rows of unescaped cells, then takes the first row off as the column names, so
 * row 0 is the first line of data. readRows() consumes the text from the front: rawCell() finds
 * where a cell ends and cellText() strips its quoting. Access by name goes through indexOf() to
 * access by number.
 */
#include "src/kiv_core/formats/csv_table.h"

#include "src/kiv_core/text.h"

#include <algorithm>
#include <stdexcept>

namespace kivcore {

namespace {

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

// The cell that begins here, as it stands: up to the next comma or line end outside of quotes.
std::string_view rawCell(std::string_view rest, bool lineBreaksInQuotes)
{
    // Quotes count only in a cell that begins with one. A doubled quote switches the state twice,
    // so "a""b,c" stays one cell, while in ab"c,d the comma ends the cell.
    bool canQuote = rest.starts_with('"');
    bool quoted = false;
    size_t end = 0;
    for (; end < rest.size(); ++end) {
        char c = rest[end];
        if (c == '"' && canQuote)
            quoted = !quoted;
        else if ((c == ',' && !quoted) || (c == '\n' && !(quoted && lineBreaksInQuotes)))
            break;
    }
    return rest.substr(0, end);
}

std::string cellText(std::string_view raw, bool trimmed)
{
    // The carriage return goes first, or a quoted last cell would not end with its quote.
    if (raw.ends_with('\r'))
        raw.remove_suffix(1);
    if (trimmed)
        raw = trim(raw);
    // The length check keeps a lone quote from serving as both opening and closing one.
    if (raw.size() < 2 || !raw.starts_with('"') || !raw.ends_with('"'))
        return std::string(raw);

    std::string text(raw.substr(1, raw.size() - 2));
    // Erases one quote of each pair and steps past the other, so four in a row become two.
    for (size_t quotes = 0; (quotes = text.find("\"\"", quotes)) != std::string::npos; ++quotes)
        text.erase(quotes, 1);
    return text;
}

std::vector<CsvTable::Row> readRows(std::string_view rest, CsvOptions options)
{
    std::vector<CsvTable::Row> rows;
    if (rest.starts_with(byteOrderMark))
        rest.remove_prefix(byteOrderMark.size());
    while (!rest.empty()) {
        if (rest.starts_with('#')) {
            // Without a line end find() gives npos, and the minimum then removes exactly the rest
            // of the text.
            rest.remove_prefix(std::min(rest.find('\n'), rest.size() - 1) + 1);
            continue;
        }
        CsvTable::Row& row = rows.emplace_back();
        // Starts as a comma so that each row gets at least one cell, which the erase below relies
        // on. A text ending in "a," gives "a" and an empty cell.
        for (char end = ','; end == ',';) {
            std::string_view raw = rawCell(rest, options.lineBreaksInQuotes);
            row.push_back(cellText(raw, options.trimCells));
            rest.remove_prefix(raw.size());
            end = rest.empty() ? '\n' : rest.front();
            rest.remove_prefix(rest.empty() ? 0 : 1);
        }
        if (options.rowLabels)
            row.erase(row.begin());
    }
    return rows;
}

}

CsvTable::CsvTable(std::string_view text, CsvOptions options) : data(readRows(text, options))
{
    if (data.empty())
        return;
    columns = std::move(data.front());
    data.erase(data.begin());
}

const std::string& CsvTable::text(size_t row, size_t column) const { return data.at(row).at(column); }

const std::string& CsvTable::text(size_t row, std::string_view column) const { return text(row, indexOf(column)); }

int CsvTable::integer(size_t row, size_t column) const { return std::stoi(text(row, column)); }

int CsvTable::integer(size_t row, std::string_view column) const { return integer(row, indexOf(column)); }

size_t CsvTable::indexOf(std::string_view column) const
{
    auto found = std::ranges::find(columns, column);
    // Of columns with the same name, the first is found.
    if (found == columns.end())
        throw std::out_of_range("no column " + std::string(column));
    return found - columns.begin();
}

}
