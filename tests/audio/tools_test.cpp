/*
 * Checks the helpers that cut paths and split text, and the CSV reader, mostly with ragged input.
 * Reading a cell that does not exist gives an empty string instead of failing.
 */
#include "src/audio/rw_tools.h"
#include "src/kiv_core/formats/lib_csv.h"

#include "platform/engine/file/file_utils.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using namespace testing;

namespace {

TEST(RWTools, cutsPathsAndTexts)
{
    using namespace rw::RWTools;
    EXPECT_EQ(removeExtension("a.b/c.bnk"), "a.b/c");
    EXPECT_EQ(removeExtension("c"), "c");
    EXPECT_EQ(removeLastPathComponent("a/b/c.bnk"), "a/b");
    EXPECT_EQ(removeLastPathComponent("c.bnk"), "");
    EXPECT_EQ(getLastPathComponent("a/c.bnk"), "c.bnk");
    EXPECT_EQ(getLastPathComponent("c.bnk"), "c.bnk");
    std::vector<std::string> pieces { "kept" };
    splitString("\ta\t\tb\r\tc", '\t', pieces);
    // Pieces are added behind what the vector holds. Empty ones are skipped, b loses its \r, and
    // c, with no tab after it, is left out.
    EXPECT_THAT(pieces, ElementsAre("kept", "a", "b"));
}

TEST(LibCsv, readsRaggedRowsAndFindsCellsByName)
{
    const std::string path = std::filesystem::temp_directory_path() / ("lib_csv_" + std::to_string(getpid()) + ".csv");
    std::ofstream(path) << "name,new,count\r\n  tap , \"soft, low\" tap,12x\n\ntap,second,\nlone\n,,,4";
    auto table = rw::LibCsv::create();
    table->setUp({ false, path });
    table->read();
    // The blank line counts as a row.
    EXPECT_EQ(table->getDataByRow().size(), 6u);
    // A comma inside quotes does not split the cell but becomes a space; the quotes stay.
    EXPECT_EQ(table->getString(1, "new"), " \"soft  low\" tap");
    EXPECT_EQ(table->getInt(1, "count"), 12);
    // Finds row 3, because the first cell of row 1 is "tap " with a space at its end.
    EXPECT_EQ(table->getString("tap", 1), "second");
    EXPECT_EQ(table->getString("lone", "new"), "");
    EXPECT_EQ(table->getString(0, 5), "");
    EXPECT_EQ(table->getString(-1, 0), "");
    EXPECT_EQ(table->getRowIndex("missing"), 2147483647);
    EXPECT_EQ(table->getCell("missing", "new"), "");
    // The last argument lists values to leave out.
    EXPECT_THAT(table->getCol(0, true, { "lone", "" }), ElementsAre("name", "tap ", "tap"));
    EXPECT_EQ(table->getRowSize(), 4);
    EXPECT_EQ(table->getColSize(), 3);

    table->createTemplate(path);
    EXPECT_EQ(vestra::FileUtils::getInstance()->getStringFromFile(path), "文件名,时间线,自定义函数,函数内容,缺失后果\n");
    std::filesystem::remove(path);
}

}
