/*
 * Checks the decoding and hashing helpers against known results, and checks that malformed input
 * is refused instead of half decoded. Compressed samples are made here with zlib itself, so
 * inflating is tested against an independent writer.
 */
#include "platform/engine/file/encoding.h"

#include "tests/engine/temporary_folder.h"

#include <gtest/gtest.h>
#include <zlib.h>

using namespace vestra;

namespace {

// For zlib, windowBits 15 writes a zlib header and 31, which is 15 + 16, a gzip header. The buffer
// holds at least deflateBound bytes, so one call with Z_FINISH completes the stream; the unused
// tail is then cut off.
std::string pack(const std::string& text, int windowBits)
{
    z_stream stream {};
    deflateInit2(&stream, 6, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, text.size()) + 32, 0);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = text.size();
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = packed.size();
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

TEST(Encoding, base64)
{
    // The lengths 0 to 3 cover each kind of padding. The bytes fb ff split into the six-bit values
    // 62, 63 and 60, which brings in both special characters.
    for (auto [bytes, text] : std::initializer_list<std::pair<std::string_view, std::string_view>> {
             { "", "" }, { "f", "Zg==" }, { "fo", "Zm8=" }, { "foo", "Zm9v" }, { "\xfb\xff", "+/8=" } }) {
        EXPECT_EQ(base64Encode(bytes), text);
        ASSERT_TRUE(base64Decode(text)) << text;
        EXPECT_EQ(base64Decode(text)->text(), bytes);
    }
    // Wrong length, misplaced padding, blanks, line ends and the URL alphabet's minus are all
    // refused.
    for (std::string_view text : { "Zg=", "Z===", "====", "Zm 9", "Zg==Zg==", "Zm9-", "Zm9v\n" })
        EXPECT_FALSE(base64Decode(text)) << text;
}

TEST(Encoding, inflatesBothHeadersAndRefusesDamage)
{
    std::string text;
    for (int i = 0; i < 20'000; ++i)
        text += std::to_string(i * i);
    for (int windowBits : { 15, 31 }) {
        const std::string packed = pack(text, windowBits);
        ASSERT_TRUE(inflate(packed));
        EXPECT_EQ(inflate(packed)->text(), text);
        EXPECT_FALSE(inflate(packed.substr(0, packed.size() / 2)));
        EXPECT_FALSE(inflate("x" + packed));
    }
    EXPECT_FALSE(inflate(""));
    // 17 MiB of one letter pack into a few dozen kilobytes at most, so the limit has to apply to
    // the unpacked size.
    EXPECT_FALSE(inflate(pack(std::string(17 << 20, 'x'), 15))); // It would take too much memory.
    // An empty text still packs into a real stream, so the result is empty data and no failure.
    EXPECT_EQ(inflate(pack("", 15))->getSize(), 0);
}

TEST(Encoding, md5)
{
    EXPECT_EQ(md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    TemporaryFolder folder;
    folder.write(folder.writable() + "abc", "abc");
    EXPECT_EQ(md5OfFile(folder.writable() + "abc"), md5Hex("abc"));
    EXPECT_EQ(md5OfFile(folder.writable() + "none"), "");
}

}
