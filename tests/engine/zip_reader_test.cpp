/*
 * Packs small archives into a temporary folder and reads them back. An entry is opened by its
 * index, read piece by piece and closed again, and each of these steps can fail on its own.
 * Reading gives the number of bytes, 0 at the end of the entry and a negative number on failure.
 */
#include "platform/engine/file/zip_reader.h"

#include "tests/engine/temporary_folder.h"
#include "tests/support/zip_file.h"

#include <gtest/gtest.h>

using namespace vestra;

namespace {

class ZipReaderTest : public testing::Test {
protected:
    void pack(const ZipEntries& entries, const char* password = nullptr) { writeZipFile(path, entries, password); }

    static std::string readAll(ZipReader& reader)
    {
        std::string text;
        // Smaller than the 12 bytes of "some bottles", so the reader has to keep its place: it
        // gives 7 bytes, then 5, then 0.
        char part[7];
        while (int64_t count = reader.read(part, sizeof part)) {
            if (count < 0)
                return "error";
            text.append(part, count);
        }
        return text;
    }

    // Must stay above the path, which is built from it, since members are initialised in the order
    // of their declaration.
    TemporaryFolder folder;
    std::string path = folder.writable() + "包.zip";
};

TEST_F(ZipReaderTest, readsEntriesInOrder)
{
    const std::string longName(300, 'n');
    pack({ { "b/", "" }, { "b/瓶子.txt", "some bottles" }, { longName.c_str(), "" } });
    auto reader = ZipReader::open(path);
    ASSERT_TRUE(reader);
    ASSERT_EQ(reader->count(), 3);
    EXPECT_EQ(reader->entry(0).name, "b/");
    EXPECT_EQ(reader->entry(1).name, "b/瓶子.txt");
    EXPECT_EQ(reader->entry(1).size, 12);
    EXPECT_EQ(reader->entry(2).name, longName);
    EXPECT_EQ(reader->entry(3).name, "");

    ASSERT_TRUE(reader->openEntry(1));
    EXPECT_EQ(readAll(*reader), "some bottles");
    EXPECT_TRUE(reader->closeEntry());
    // Nothing is open any more, so a second close and a read both fail. Index 3 is one past the
    // last entry.
    EXPECT_FALSE(reader->closeEntry());
    EXPECT_FALSE(reader->openEntry(3));
    EXPECT_LT(reader->read(nullptr, 0), 0);
}

TEST_F(ZipReaderTest, tellsDamage)
{
    EXPECT_FALSE(ZipReader::open(path));
    folder.write(path, "no archive at all");
    EXPECT_FALSE(ZipReader::open(path));

    pack({ { "a", "some bottles" } });
    std::string bytes(FileUtils::getInstance()->getStringFromFile(path));
    // This needs an entry stored without compression, or find() would miss the text and replace()
    // would throw. The length stays the same, so the archive and the entry still open, and the
    // changed content must show by the time the entry is closed.
    folder.write(path, bytes.replace(bytes.find("some"), 4, "SOME"));
    auto reader = ZipReader::open(path);
    ASSERT_TRUE(reader && reader->openEntry(0));
    readAll(*reader);
    EXPECT_FALSE(reader->closeEntry());
}

TEST_F(ZipReaderTest, needsThePassword)
{
    pack({ { "a", "some bottles" } }, "key");
    auto reader = ZipReader::open(path);
    EXPECT_FALSE(reader->openEntry(0));
    ASSERT_TRUE(reader->openEntry(0, "key"));
    EXPECT_EQ(readAll(*reader), "some bottles");
    EXPECT_TRUE(reader->closeEntry());
}

}
