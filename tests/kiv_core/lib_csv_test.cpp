/*
 * Writes small tables to a temporary file, reads them through LibCsv and checks lookups by row,
 * column and name, then the search for runs of neighbouring cells. Row numbers include the header
 * as row 0.
 */
#include "src/kiv_core/formats/lib_csv.h"

#include "platform/engine/file/file_utils.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <unistd.h>

using kivcore::LibCsv;
using testing::ElementsAre;
using vestra::Vec2;

namespace {

std::shared_ptr<LibCsv> tableOf(const std::string& text)
{
    const auto path = std::filesystem::temp_directory_path() / ("lib_csv_test_" + std::to_string(getpid()));
    std::ofstream(path) << text;
    auto table = LibCsv::create();
    table->setUp({ false, path });
    table->read();
    // The table has its content after read, so the file can go before the lookups.
    std::filesystem::remove(path);
    return table;
}

TEST(LibCsv, findsCellsByNameAndIndex)
{
    auto table = tableOf("id,name,score\r\n1,\"a,b\", 5\r\n\r\n2,c\r\n1,d,7");
    EXPECT_EQ(table->getRowSize(), 3);
    // The first column is the key, and of two rows with the same key the last one is found.
    EXPECT_EQ(table->getRowIndex("1"), 4);
    // A comma inside quotes becomes a blank, and the quotes stay in the cell.
    EXPECT_EQ(table->getString(1, "name"), "\"a b\"");
    EXPECT_EQ(table->getInt(1, "score"), 5);
    EXPECT_EQ(table->getString("2", "score"), "");
    // The blank line keeps its place as row 2, with an empty cell.
    EXPECT_THAT(table->getCol("name"), ElementsAre("name", "\"a b\"", "", "c", "d"));
    EXPECT_THAT(table->getCol(0, true, { "id", "", "2" }), ElementsAre("1"));
    EXPECT_EQ(table->getColIndex("none"), LibCsv::noIndex);
    EXPECT_EQ(table->getString(-1, 0) + table->getString(1, 9) + table->getString("none", "name"), "");
    EXPECT_TRUE(tableOf("")->getDataByRow().empty());
}

TEST(LibCsv, findsRuns)
{
    const LibCsv::Cells cells { "X", "A", "A", "B", "C" };
    // Both ends count: the run starts at the first "A" in cell 1 and ends at "B" in cell 3.
    EXPECT_EQ(LibCsv::getRange(cells, { "A", "B" }, 0), Vec2(1, 3));
    EXPECT_EQ(LibCsv::getRange(cells, { "A", "B" }, 4), Vec2(-1, -1));
    EXPECT_EQ(LibCsv::getRange(cells, { "__*__" }, 2), Vec2(2, 4));
    // The names are taken in order: the run starts at "B", and no "A" follows it.
    EXPECT_EQ(LibCsv::getRange(cells, { "B", "A" }, 0), Vec2(3, 3));
    EXPECT_EQ(LibCsv::getRange(cells, {}, 0), Vec2(-1, -1));
    EXPECT_EQ(LibCsv::getRangeByRegex(cells, { "[AB]", "C" }, 0), Vec2(1, 4));
    EXPECT_EQ(tableOf("k,v\na,1\nb,2\nc,2")->getRowIndexRange("v", "2"), Vec2(2, 3));
}

}
