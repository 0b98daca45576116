/*
 * Converts bytes to and from Base64, unpacks zlib and gzip data and computes MD5 digests, on top
 * of OpenSSL and zlib. Malformed Base64 or packed data comes back as an empty optional, and an
 * unreadable file as an empty text. The digest functions share one path: newMd5 starts a context,
 * updates feed it, and finish closes it, after which it takes no more bytes.
 */
#include "platform/engine/file/encoding.h"

#include "platform/engine/file/file_utils.h"

#include <fstream>
#include <memory>
#include <openssl/evp.h>
#include <zlib.h>

namespace vestra {

namespace {

using Digest = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

Digest newMd5()
{
    Digest digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestInit_ex(digest.get(), EVP_md5(), nullptr);
    return digest;
}

std::array<uint8_t, 16> finish(const Digest& digest)
{
    std::array<uint8_t, 16> result {};
    EVP_DigestFinal_ex(digest.get(), result.data(), nullptr);
    return result;
}

std::string hex(const std::array<uint8_t, 16>& bytes)
{
    std::string text;
    for (uint8_t byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

}

std::string base64Encode(std::string_view bytes)
{
    // Each started group of three bytes takes four characters: 4 bytes need (4 + 2) / 3 * 4 = 8.
    std::string text((bytes.size() + 2) / 3 * 4, 0); // the final zero falls on the text's own
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    return text;
}

std::optional<Data> base64Decode(std::string_view text)
{
    static constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    if (text.size() % 4)
        return {};
    // At most two "=" count as padding. A third stays among the digits, where the alphabet test
    // refuses it.
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=');
    const std::string_view digits = text.substr(0, text.size() - padding);
    if (digits.find_first_not_of(alphabet) != digits.npos)
        return {};

    // Four characters always decode to three bytes, with padding read as zero bits, so the surplus
    // is cut off afterwards: "QQ==" gives 3 - 2 = 1 byte.
    std::vector<uint8_t> bytes(text.size() / 4 * 3);
    EVP_DecodeBlock(bytes.data(), reinterpret_cast<const uint8_t*>(text.data()), text.size());
    bytes.resize(bytes.size() - padding);
    return Data(std::move(bytes));
}

std::optional<Data> inflate(std::string_view packed)
{
    z_stream stream {};
    if (inflateInit2(&stream, 15 + 32) != Z_OK) // 32: either header
        return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = packed.size();

    std::vector<uint8_t> bytes;
    int result = Z_OK;
    constexpr size_t largest = 16 << 20; // a small hostile input could otherwise take all memory
    while (result == Z_OK && bytes.size() < largest) {
        bytes.resize(std::max<size_t>(bytes.size() * 2, 4096));
        // Growing may move the vector, so the output pointer is set anew from the count of bytes
        // written so far.
        stream.next_out = bytes.data() + stream.total_out;
        stream.avail_out = bytes.size() - stream.total_out;
        result = ::inflate(&stream, Z_NO_FLUSH);
    }
    bytes.resize(stream.total_out);
    inflateEnd(&stream);
    // Truncated input ends in Z_BUF_ERROR, and reaching the size limit leaves Z_OK. Neither is a
    // complete stream.
    if (result != Z_STREAM_END)
        return {};
    return Data(std::move(bytes));
}

std::array<uint8_t, 16> md5(std::string_view bytes)
{
    Digest digest = newMd5();
    EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size());
    return finish(digest);
}

std::string md5Hex(std::string_view bytes) { return hex(md5(bytes)); }

std::string md5OfFile(const std::string& name)
{
    std::ifstream file(FileUtils::diskPath(FileUtils::getInstance()->fullPathForFilename(name)), std::ios::binary);
    if (!file)
        return {};
    Digest digest = newMd5();
    std::vector<char> part(64 * 1024);
    // The last part is usually short and sets the fail state, yet its bytes count, so gcount
    // decides and not the stream's state.
    while (file.read(part.data(), part.size()), file.gcount() > 0)
        EVP_DigestUpdate(digest.get(), part.data(), file.gcount());
    return file.bad() ? std::string() : hex(finish(digest));
}

}
