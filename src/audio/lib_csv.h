// A comma-separated table of a package file. Rows are named by their first cell, columns by their cell in the first row;
// of several with one name the last one counts.
#pragma once

#include <limits>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace rw {

struct LibCsvParams {
    bool flag = false; // kept, not used
    std::string path;
};

class LibCsv {
public:
    using Cells = std::vector<std::string>;
    static constexpr int notFound = std::numeric_limits<int>::max();

    static std::shared_ptr<LibCsv> create() { return std::make_shared<LibCsv>(); }
    void setUp(const LibCsvParams& params);
    void read();
    void initByDataByRow(); // columns and names, from the rows
    void createTemplate(const std::string& path); // writes a table with a header alone

    // Empty for what does not exist.
    const Cells& getRow(int row) const;
    const Cells& getRow(const std::string& row) const;
    const Cells& getCol(int column) const;
    const Cells& getCol(const std::string& column) const;
    Cells getCol(int column, bool unique, const std::set<std::string>& without) const;
    static Cells getUnique(Cells cells); // without adjacent repeats

    int getRowIndex(const std::string& row) const; // or notFound
    int getColIndex(const std::string& column) const;
    int getRowSize() const { return rowIndex.size(); } // those with a name
    int getColSize() const { return columnIndex.size(); }
    const std::vector<Cells>& getDataByRow() const { return rows; }

    std::string getString(int row, int column) const;
    std::string getString(int row, const std::string& column) const { return getString(row, getColIndex(column)); }
    std::string getString(const std::string& row, int column) const { return getString(getRowIndex(row), column); }
    std::string getString(const std::string& row, const std::string& column) const { return getCell(row, column); }
    std::string getCell(const std::string& row, const std::string& column) const;
    int getInt(int row, int column) const; // 0 without a number
    int getInt(int row, const std::string& column) const { return getInt(row, getColIndex(column)); }

    static Cells splitStr(const std::string& text, char delimiter); // trimmed pieces, empty ones too
    static std::string lrTrim(const std::string& text);

private:
    LibCsvParams params;
    std::map<std::string, int> rowIndex, columnIndex;
    std::vector<Cells> rows, columns;
};

}
