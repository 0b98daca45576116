/*
 * Reads a comma-separated file into rows of equal width and derives from them the columns and the
 * indexes of row and column names. The getters turn a name into an index and an index into cells;
 * anything missing ends as an empty list or string, never as an error. setUp() and then read()
 * must come before the look-ups. The getters that return references point into the table, so
 * another read() invalidates them.
 */
#include "src/audio/lib_csv.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <sstream>

namespace rw {

using vestra::FileUtils;

namespace {

// Shared by all failed look-ups, so that getters can return a reference even when there is nothing
// to refer to.
const LibCsv::Cells none;

const LibCsv::Cells& at(const std::vector<LibCsv::Cells>& lists, int index)
{
    // Negative indexes and notFound, the largest int, both fall outside and need no case of their
    // own.
    return index >= 0 && index < static_cast<int>(lists.size()) ? lists[index] : none;
}

int find(const std::map<std::string, int>& index, const std::string& name)
{
    auto found = index.find(name);
    return found == index.end() ? LibCsv::notFound : found->second;
}

// A comma between quotes is text: it becomes a blank.
void hideQuotedCommas(std::string& line)
{
    // Starts anew on each line, so quotes do not reach over a line break. The line "a,b",c gives
    // the two cells "a b" and c; the quotation marks stay in the cell.
    bool quoted = false;
    for (char& c : line) {
        if (c == '"')
            quoted = !quoted;
        else if (c == ',' && quoted)
            c = ' ';
    }
}

}

void LibCsv::setUp(const LibCsvParams& newParams) { params = newParams; }

void LibCsv::read()
{
    rows.clear();
    size_t width = 0;
    std::istringstream text(FileUtils::getInstance()->getStringFromFile(params.path));
    for (std::string line; std::getline(text, line);) {
        // Trims only the ends of the line; blanks beside inner commas remain part of their cells.
        line = lrTrim(line);
        hideQuotedCommas(line);
        // A blank line makes a row too, so row numbers match the lines of the file, counted from
        // 0.
        Cells& row = rows.emplace_back();
        std::istringstream cells(line);
        for (std::string cell; std::getline(cells, cell, ',');)
            row.push_back(cell);
        width = std::max(width, row.size());
    }
    // Short rows are filled with empty cells: after a,b,c the line d gets two more. This also
    // restores a last empty cell, which getline does not deliver.
    for (Cells& row : rows)
        row.resize(width);
    initByDataByRow();
}

// Rebuilds everything from rows and can be run again after they change. The first row sets the
// number of columns. Later names overwrite earlier ones in the indexes, and empty names are left
// out.
void LibCsv::initByDataByRow()
{
    rowIndex.clear();
    columnIndex.clear();
    columns.assign(rows.empty() ? 0 : rows[0].size(), {});
    for (size_t row = 0; row < rows.size(); ++row) {
        if (!rows[row].empty() && !rows[row][0].empty())
            rowIndex[rows[row][0]] = row;
        for (size_t column = 0; column < columns.size(); ++column)
            columns[column].push_back(column < rows[row].size() ? rows[row][column] : "");
    }
    for (size_t column = 0; column < columns.size(); ++column) {
        // Cell 0 exists here, because there are columns only if there is at least one row.
        if (!columns[column][0].empty())
            columnIndex[columns[column][0]] = column;
    }
}

// Replaces the rows held in memory with the header before writing it out.
void LibCsv::createTemplate(const std::string& path)
{
    rows = { { "文件名", "时间线", "自定义函数", "函数内容", "缺失后果" } };
    std::string text;
    for (const Cells& row : rows) {
        for (size_t i = 0; i < row.size(); ++i)
            text += (i ? "," : "") + row[i];
        text += '\n';
    }
    FileUtils::getInstance()->writeStringToFile(text, path);
}

const LibCsv::Cells& LibCsv::getRow(int row) const { return at(rows, row); }
const LibCsv::Cells& LibCsv::getRow(const std::string& row) const { return at(rows, getRowIndex(row)); }
const LibCsv::Cells& LibCsv::getCol(int column) const { return at(columns, column); }
const LibCsv::Cells& LibCsv::getCol(const std::string& column) const { return at(columns, getColIndex(column)); }

LibCsv::Cells LibCsv::getCol(int column, bool unique, const std::set<std::string>& without) const
{
    Cells cells = getCol(column);
    // Filtering comes before the removal of repeats, as it can bring equal cells together: a,x,a
    // without x becomes a,a and then a. The column's name in the first row is treated like any
    // other cell.
    std::erase_if(cells, [&](const std::string& cell) { return without.contains(cell); });
    return unique ? getUnique(std::move(cells)) : cells;
}

LibCsv::Cells LibCsv::getUnique(Cells cells)
{
    // Only neighbours are compared: a,a,b,a becomes a,b,a. Sort first if each value may appear
    // only once.
    cells.erase(std::unique(cells.begin(), cells.end()), cells.end());
    return cells;
}

int LibCsv::getRowIndex(const std::string& row) const { return find(rowIndex, row); }
int LibCsv::getColIndex(const std::string& column) const { return find(columnIndex, column); }

std::string LibCsv::getString(int row, int column) const
{
    const Cells& cells = getRow(row);
    return column >= 0 && column < static_cast<int>(cells.size()) ? cells[column] : std::string();
}

std::string LibCsv::getCell(const std::string& row, const std::string& column) const
{
    return getString(getRowIndex(row), getColIndex(column));
}

int LibCsv::getInt(int row, int column) const { return kivcore::leadingInt(getString(row, column)); }

LibCsv::Cells LibCsv::splitStr(const std::string& text, char delimiter)
{
    // The view covers just the one delimiter character and has no terminating zero, so its length
    // must be given.
    Cells pieces = kivcore::split(text, std::string_view(&delimiter, 1));
    for (std::string& piece : pieces)
        piece = lrTrim(piece);
    return pieces;
}

std::string LibCsv::lrTrim(const std::string& text) { return std::string(kivcore::trim(text)); }

}
