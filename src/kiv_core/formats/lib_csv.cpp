/*
 * Loads a comma-separated file into a grid kept twice, by row and by column, with an index of
 * names for each. read() splits the file and evens out the row widths; initByDataByRow() then
 * indexes the rows and has readCol() derive the columns, so it must run again whenever the rows
 * change. Single cells are read with a fallback for bad indices, and the range methods all search
 * a row or column through findRun().
 */
#include "src/kiv_core/formats/lib_csv.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"

#include <algorithm>
#include <regex>

namespace kivcore {

namespace {

// Both live at file level because the getters return references to them when an index is out of
// range.
const std::string emptyCell;
const LibCsv::Cells emptyCells;

LibCsv::Cells cellsOf(const std::string& line)
{
    std::string text(trim(line));
    bool quoted = false;
    // Commas inside quotes become spaces so that the split does not cut there. The line a,"b,c",d
    // gives a, "b c" and d; the quotes stay in the cell.
    for (char& c : text) {
        if (c == '"')
            quoted = !quoted;
        else if (c == ',' && quoted)
            c = ' ';
    }
    LibCsv::Cells cells;
    kivutils::splitString(text, cells, ",");
    return cells;
}

std::unordered_map<std::string, int> indexOf(const std::vector<LibCsv::Cells>& lists)
{
    std::unordered_map<std::string, int> index;
    for (size_t i = 0; i < lists.size(); ++i) {
        // Lists without a name get no entry, and of several with the same name the last one wins.
        if (!lists[i].empty() && !lists[i].front().empty())
            index[lists[i].front()] = static_cast<int>(i);
    }
    return index;
}

int find(const std::unordered_map<std::string, int>& index, const std::string& name)
{
    auto found = index.find(name);
    return found != index.end() ? found->second : LibCsv::noIndex;
}

template <typename List> const auto& at(const List& list, int index, const typename List::value_type& missing)
{
    return index >= 0 && static_cast<size_t>(index) < list.size() ? list[index] : missing;
}

// Finds the first run of cells that fit the patterns in order and returns its first and last
// index, or -1 twice. Within a run a pattern may fit several cells and may be skipped, but the
// search never goes back to an earlier one. With patterns a, b the cells x, a, a, b, c give 1 and
// 3; the cells a, b, a give 0 and 1.
template <typename Pattern, typename Fits>
vestra::Vec2 findRun(const LibCsv::Cells& cells, const std::vector<Pattern>& patterns, int start, Fits fits)
{
    const int count = static_cast<int>(cells.size());
    int first = -1;
    auto pattern = patterns.begin();
    // A start outside the cells finds nothing. The test for empty patterns also protects the step
    // to pattern + 1 below.
    for (int i = start; i >= 0 && i < count && !patterns.empty(); ++i) {
        auto end = first < 0 ? pattern + 1 : patterns.end(); // a run begins with the first pattern
        auto fitting = std::find_if(pattern, end, [&](const Pattern& candidate) { return fits(cells[i], candidate); });
        if (fitting != end) {
            pattern = fitting;
            first = first < 0 ? i : first;
        } else if (first >= 0) {
            return { static_cast<float>(first), static_cast<float>(i - 1) };
        }
    }
    // A run that is still open at the last cell ends there: x, a, a with the pattern a gives 1 and
    // 2.
    return first < 0 ? vestra::Vec2 { -1, -1 } : vestra::Vec2 { static_cast<float>(first), static_cast<float>(count - 1) };
}

}

void LibCsv::read()
{
    Cells lines;
    kivutils::splitString(vestra::FileUtils::getInstance()->getStringFromFile(params.path), lines, "\n");
    for (const std::string& line : lines)
        rows.push_back(cellsOf(line));
    size_t width = 0;
    for (const Cells& row : rows)
        width = std::max(width, row.size());
    // Short rows are filled with empty cells, because readCol() takes the width of the first row
    // and reads that many cells from each.
    for (Cells& row : rows)
        row.resize(width);
    initByDataByRow();
}

void LibCsv::initByDataByRow()
{
    rowIndex = indexOf(rows);
    readCol();
}

void LibCsv::readCol()
{
    // Replaces the old columns, so a rebuild does not append to them.
    cols.assign(rows.empty() ? 0 : rows.front().size(), {});
    for (const Cells& row : rows) {
        for (size_t i = 0; i < cols.size(); ++i)
            cols[i].push_back(row[i]);
    }
    colIndex = indexOf(cols);
}

int LibCsv::getRowIndex(const std::string& name) const { return find(rowIndex, name); }

int LibCsv::getColIndex(const std::string& name) const { return find(colIndex, name); }

const LibCsv::Cells& LibCsv::getRow(int index) const { return at(rows, index, emptyCells); }

const LibCsv::Cells& LibCsv::getCol(int index) const { return at(cols, index, emptyCells); }

// A bad row yields the empty list, in which no column exists, so the empty text comes back for
// either kind of miss.
const std::string& LibCsv::getString(int row, int col) const { return at(getRow(row), col, emptyCell); }

int LibCsv::getInt(int row, int col) const { return leadingInt(getString(row, col)); }

LibCsv::Cells LibCsv::getCol(int index, bool unique, const std::set<std::string>& without) const
{
    Cells cells = getCol(index);
    // Filtering comes before the removal of repeats, since it can bring equal cells together: a,
    // b, a without b is a, a and then a.
    std::erase_if(cells, [&](const std::string& cell) { return without.contains(cell); });
    return unique ? getUnique(cells) : cells;
}

LibCsv::Cells LibCsv::getUnique(const Cells& cells)
{
    Cells result;
    // Drops only neighbouring repeats: a, a, b, a becomes a, b, a.
    std::ranges::unique_copy(cells, std::back_inserter(result));
    return result;
}

std::string LibCsv::lrTrim(const std::string& text) { return std::string(trim(text)); }

LibCsv::Cells LibCsv::splitStr(const std::string& text, char delimiter)
{
    Cells pieces = split(text, std::string_view(&delimiter, 1));
    std::ranges::transform(pieces, pieces.begin(), lrTrim);
    return pieces;
}

vestra::Vec2 LibCsv::getRowIndexRange(const std::string& col, const std::string& value) const
{
    // With a single pattern this is the first unbroken run of the value; later runs are not
    // reported. Indices count from the table's first line, the one that holds the column names.
    return findRun(getCol(col), Cells { value }, 0, std::equal_to<>());
}

vestra::Vec2 LibCsv::getColIndexRange(const std::string& row, const std::string& value) const
{
    return findRun(getRow(row), Cells { value }, 0, std::equal_to<>());
}

vestra::Vec2 LibCsv::getRowIndexRange(const std::string& col, const Cells& patterns, int start) const
{
    return getRange(getCol(col), patterns, start);
}

vestra::Vec2 LibCsv::getColIndexRange(const std::string& row, const Cells& patterns, int start) const
{
    return getRange(getRow(row), patterns, start);
}

vestra::Vec2 LibCsv::getRowIndexRangeByRegex(const std::string& col, const Cells& patterns, int start) const
{
    return getRangeByRegex(getCol(col), patterns, start);
}

vestra::Vec2 LibCsv::getColIndexRangeByRegex(const std::string& row, const Cells& patterns, int start) const
{
    return getRangeByRegex(getRow(row), patterns, start);
}

vestra::Vec2 LibCsv::getRange(const Cells& cells, const Cells& patterns, int start)
{
    // "__*__" fits any cell, even an empty one. Once a run has begun, such a pattern carries it to
    // the last cell: a, __*__ on x, a, q, r gives 1 and 3.
    return findRun(cells, patterns, start,
        [](const std::string& cell, const std::string& pattern) { return pattern == "__*__" || pattern == cell; });
}

vestra::Vec2 LibCsv::getRangeByRegex(const Cells& cells, const Cells& patterns, int start)
{
    // The expressions are compiled once per search, not per cell, and a malformed one throws
    // std::regex_error. A pattern must match the whole cell: "a" does not fit "ab", but "a.*"
    // does.
    return findRun(cells, std::vector<std::regex>(patterns.begin(), patterns.end()), start,
        [](const std::string& cell, const std::regex& pattern) { return std::regex_match(cell, pattern); });
}

void LibCsv::createTemplate(const std::string& path)
{
    // The table in memory is replaced as well, leaving just this header row. The names here and in
    // the written line must stay the same.
    rows = { { "文件名", "时间线", "自定义函数", "函数内容", "缺失后果" } };
    initByDataByRow();
    vestra::FileUtils::getInstance()->writeStringToFile("文件名,时间线,自定义函数,函数内容,缺失后果\n", path);
}

}
