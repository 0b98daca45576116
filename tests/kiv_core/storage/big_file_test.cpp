/*
 * Packs assets under other names and partly enciphered, then reads them through FileUtils by their
 * old names. Each read runs in a session that first creates BigFile, which takes part in the
 * lookups from then on. The cipher is also checked alone, against fixed bytes, because packing and
 * reading with the same altered cipher would still agree with each other.
 */
#include "src/kiv_core/storage/big_file.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/java/jni.h"
#include "tests/kiv_core/storage/session.h"

#include <fstream>

using vestra::FileUtils;

namespace {

class PackedFiles : public Sessions {
protected:
    std::string read(const std::string& name)
    {
        return session([&] {
            // The instance must exist before the read, or the packed names would not be found.
            BigFile::getInstance();
            return FileUtils::getInstance()->getStringFromFile(name);
        });
    }
};

TEST(PackCipher, isItsOwnKindOfRc4)
{
    // Enciphering zeros yields the bare key stream, so the expected bytes are those of the stream.
    // 600 bytes go past the 256 entries of an RC4 state.
    std::vector<uint8_t> stream(600);
    packCipher(stream.data(), stream.size(), "org.example.game");
    EXPECT_EQ(std::vector(stream.begin(), stream.begin() + 8),
        (std::vector<uint8_t> { 0x7a, 0x48, 0x14, 0xde, 0xb5, 0x60, 0x11, 0x4e }));
    EXPECT_EQ(std::vector(stream.end() - 4, stream.end()), (std::vector<uint8_t> { 0x65, 0xaf, 0x5c, 0xd9 }));
    // The same key a second time gives the zeros back, so one function serves both directions.
    packCipher(stream.data(), stream.size(), "org.example.game");
    EXPECT_EQ(stream, std::vector<uint8_t>(600));
}

TEST_F(PackedFiles, areReadLikeAnyOther)
{
    writeAsset("scenes/首页.quendo", "home");
    writeAsset("levels/1.json", "level 1");
    writeAsset("levels/2.json", "level 2");
    writeAsset("plain.txt", "plain");
    // The first list gives files new places and the second names files by their stored place.
    // "levels/1.json" is in both, hence "d/2"; "levels/2.json" keeps its place, and "plain.txt" is
    // in neither.
    packFiles((folder / "assets").string(), { { "scenes/首页.quendo", "d/1" }, { "levels/1.json", "d/2" } },
        { "d/2", "levels/2.json" }, vestra::jni::packageName());

    EXPECT_FALSE(std::filesystem::exists(folder / "assets/scenes/首页.quendo"));
    std::ifstream stored(folder / "assets/d/2");
    EXPECT_NE(std::string(std::istreambuf_iterator<char>(stored), {}), "level 1");

    EXPECT_EQ(read("scenes/首页.quendo"), "home");
    EXPECT_EQ(read("levels/1.json"), "level 1");
    EXPECT_EQ(read("levels/2.json"), "level 2");
    EXPECT_EQ(read("plain.txt"), "plain");
    EXPECT_EQ(read("missing.txt"), "");
}

TEST_F(PackedFiles, withoutASoundIndexEveryFileIsTakenAsItIs)
{
    writeAsset("plain.txt", "plain");
    EXPECT_EQ(read("plain.txt"), "plain");
    // An index that cannot be understood is logged and then ignored, so plain files can still be
    // read.
    writeAsset("bin/Data/mainData", "no index");
    EXPECT_EQ(read("plain.txt"), "plain");
    EXPECT_NE(log.find("mainData is damaged"), std::string::npos);
}

}
