// A comma-separated table. The first line names the columns; lines that begin with "#" are comments; an empty line is a row.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace kivcore {

struct CsvOptions {
    bool rowLabels = false; // the first column names the rows and holds no cells
    bool trimCells = false; // white space around cells goes
    bool lineBreaksInQuotes = false; // a quoted cell may go on in the next line
};

class CsvTable {
public:
    using Row = std::vector<std::string>;

    explicit CsvTable(std::string_view text, CsvOptions options = {});

    const Row& columnNames() const { return columns; }
    const std::vector<Row>& rows() const { return data; } // of any length each
    size_t columnCount() const { return columns.size(); }

    // Throws std::out_of_range for a missing row, cell or column.
    const std::string& text(size_t row, size_t column) const;
    const std::string& text(size_t row, std::string_view column) const;

    // Throws std::invalid_argument as well, when the cell does not begin with a number.
    int integer(size_t row, size_t column) const;
    int integer(size_t row, std::string_view column) const;

private:
    size_t indexOf(std::string_view column) const;

    Row columns;
    std::vector<Row> data;
};

}
