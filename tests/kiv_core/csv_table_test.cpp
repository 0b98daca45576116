/*
 * Feeds CSV texts straight to CsvTable and checks which lines become rows, how cells are found by
 * index or column name, and which exceptions answer a bad request.
 */
#include "src/kiv_core/formats/csv_table.h"

#include <gmock/gmock.h>
#include <stdexcept>

using kivcore::CsvTable;
using testing::ElementsAre;

namespace {

TEST(CsvTable, skipsNamesAndCommentsAndKeepsEmptyLines)
{
    // The byte order mark must go first, or the # behind it would not start a comment. The names
    // are then taken from the first line left.
    CsvTable table("\xEF\xBB\xBF# colours\r\nid,name\r\n1,红色\r\n#2,no\r\n\r\n3,\"a, \"\"b\"\"\",\n4");
    EXPECT_THAT(
        table.rows(), ElementsAre(ElementsAre("1", "红色"), ElementsAre(""), ElementsAre("3", "a, \"b\"", ""), ElementsAre("4")));
    EXPECT_EQ(table.columnCount(), 2);
    EXPECT_EQ(table.text(0, "name"), "红色");
    EXPECT_EQ(table.integer(2, "id"), 3);
}

TEST(CsvTable, throwsForWhatIsMissingOrNoNumber)
{
    CsvTable table("id,name\n1,a\nx\n");
    EXPECT_THROW(table.integer(0, 1), std::invalid_argument);
    // The second row holds just "x", so its name cell is missing although the column exists.
    EXPECT_THROW(table.text(1, "name"), std::out_of_range);
    EXPECT_THROW(table.text(0, "size"), std::out_of_range);
    EXPECT_THROW(table.text(2, size_t { 0 }), std::out_of_range);
    EXPECT_TRUE(CsvTable("").rows().empty());
}

TEST(CsvTable, options)
{
    // The label column is taken off, so index 0 means id.
    CsvTable labelled("label,id\nfirst,7\n", { .rowLabels = true });
    EXPECT_EQ(labelled.integer(0, size_t { 0 }), 7);
    EXPECT_THROW(labelled.text(0, "label"), std::out_of_range);

    const char* text = "id,text\n 1 ,\"two\nlines\"\n2,x\n";
    EXPECT_THAT(CsvTable(text, { .trimCells = true, .lineBreaksInQuotes = true }).rows(),
        ElementsAre(ElementsAre("1", "two\nlines"), ElementsAre("2", "x")));
    // Without the option the line break inside the quotes ends a row, which makes three of two.
    EXPECT_EQ(CsvTable(text).rows().size(), 3);
}

}
