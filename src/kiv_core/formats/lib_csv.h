// A configuration table whose rows and columns are found by name: the first cell names the row, the first row the columns.
// Names that repeat lead to the last one. Quotes stay in the cells, and a comma between quotes becomes a blank.
#pragma once

#include "platform/engine/object/geometry.h"

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

namespace kivcore {

struct LibCsvParams {
    bool flag = false; // no effect
    std::string path;
};

class LibCsv {
public:
    using Cells = std::vector<std::string>;
    static constexpr int noIndex = 2147483647;

    static std::shared_ptr<LibCsv> create() { return std::make_shared<LibCsv>(); }
    void setUp(const LibCsvParams& newParams) { params = newParams; }
    void read(); // a missing file is an empty table
    void initByDataByRow(); // names and columns, from the rows
    void readCol();

    // The header counts as row 0, the names as column 0. What does not exist is empty.
    int getRowSize() const { return static_cast<int>(rowIndex.size()); } // Counts the distinct row names.
    int getColSize() const { return static_cast<int>(colIndex.size()); }
    int getRowIndex(const std::string& name) const;
    int getColIndex(const std::string& name) const;
    const Cells& getRow(int index) const;
    const Cells& getCol(int index) const;
    const Cells& getRow(const std::string& name) const { return getRow(getRowIndex(name)); }
    const Cells& getCol(const std::string& name) const { return getCol(getColIndex(name)); }
    const std::vector<Cells>& getDataByRow() const { return rows; }

    const std::string& getString(int row, int col) const;
    const std::string& getString(int row, const std::string& col) const { return getString(row, getColIndex(col)); }
    const std::string& getString(const std::string& row, int col) const { return getString(getRowIndex(row), col); }
    const std::string& getString(const std::string& row, const std::string& col) const
    {
        return getString(row, getColIndex(col));
    }
    const std::string& getCell(const std::string& row, const std::string& col) const { return getString(row, col); }
    int getInt(int row, int col) const;
    int getInt(int row, const std::string& col) const { return getInt(row, getColIndex(col)); }

    Cells getCol(int index, bool unique, const std::set<std::string>& without) const;
    static Cells getUnique(const Cells& cells); // without repeats of the cell before
    static std::string lrTrim(const std::string& text);
    static Cells splitStr(const std::string& text, char delimiter); // trimmed pieces, empty ones too

    // Runs of cells, as first and last index; (-1, -1) without one. A run goes through the patterns in their order: each
    // may repeat, all but the first may be left out. "__*__" fits any cell.
    vestra::Vec2 getRowIndexRange(const std::string& col, const std::string& value) const;
    vestra::Vec2 getColIndexRange(const std::string& row, const std::string& value) const;
    vestra::Vec2 getRowIndexRange(const std::string& col, const Cells& patterns, int start) const;
    vestra::Vec2 getColIndexRange(const std::string& row, const Cells& patterns, int start) const;
    vestra::Vec2 getRowIndexRangeByRegex(const std::string& col, const Cells& patterns, int start) const;
    vestra::Vec2 getColIndexRangeByRegex(const std::string& row, const Cells& patterns, int start) const;
    static vestra::Vec2 getRange(const Cells& cells, const Cells& patterns, int start);
    static vestra::Vec2 getRangeByRegex(const Cells& cells, const Cells& patterns, int start);

    void createTemplate(const std::string& path); // a table with headers only

private:
    LibCsvParams params;
    std::vector<Cells> rows, cols;
    std::unordered_map<std::string, int> rowIndex, colIndex;
};

}

namespace zaroz {
using kivcore::LibCsv;
using kivcore::LibCsvParams;
}

namespace rw {
using kivcore::LibCsv;
using kivcore::LibCsvParams;
}
