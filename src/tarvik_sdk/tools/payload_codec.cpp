#include "src/tarvik_sdk/tools/payload_codec.h"

#include "platform/engine/file/encoding.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <algorithm>
#include <iostream>
#include <zlib.h>

namespace tarvik {

namespace {

constexpr size_t charactersPerFiller = 10;

// Taking and clearing zlib's memory costs more than a short text, so each thread keeps it.
class Deflater {
public:
    explicit Deflater(int windowBits)
    {
        constexpr int memoryLevel = 8;
        isReady = deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, windowBits, memoryLevel, Z_DEFAULT_STRATEGY) == Z_OK;
    }
    ~Deflater() { deflateEnd(&stream); }

    // With Z_SYNC_FLUSH it gives whole bytes that another piece can follow.
    std::string pack(std::string_view bytes, int flush = Z_FINISH)
    {
        constexpr size_t flushMarkSize = 6;
        if (!isReady || deflateReset(&stream) != Z_OK) {
            std::cout << "no enough memory!" << std::endl;
            return {};
        }
        std::string packed(deflateBound(&stream, bytes.size()) + flushMarkSize, '\0');
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
        stream.avail_in = bytes.size();
        stream.next_out = reinterpret_cast<Bytef*>(packed.data());
        stream.avail_out = packed.size();
        const bool finished = deflate(&stream, flush) == (flush == Z_FINISH ? Z_STREAM_END : Z_OK) && stream.avail_out > 0;
        if (!finished)
            std::cout << "compress failed!" << std::endl;
        packed.resize(finished ? stream.total_out : 0);
        return packed;
    }

private:
    z_stream stream {};
    bool isReady;
};

thread_local Deflater zlibFormat(MAX_WBITS), gzipFormat(MAX_WBITS + 16), withoutWrapper(-MAX_WBITS);

std::string urlSafeBase64(std::string_view bytes)
{
    std::string text = vestra::base64Encode(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::string swapPairs(std::string text)
{
    for (size_t i = 0; i + 1 < text.size(); i += 2)
        std::swap(text[i], text[i + 1]);
    return text;
}

}

std::string gzip(std::string_view bytes) { return gzipFormat.pack(bytes); }

std::string unzip(std::string_view packed) { return std::string(vestra::inflate(packed).value_or(vestra::Data()).text()); }

std::string packText(std::string_view text) { return urlSafeBase64(zlibFormat.pack(text)); }

std::string unpackText(std::string text)
{
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    return unzip(vestra::base64Decode(text).value_or(vestra::Data()).text());
}

std::string encodePayload(std::string_view text, const std::function<char()>& drawFiller)
{
    return encodePacked(gzip(text), drawFiller);
}

std::string encodePacked(std::string_view gzipped, const std::function<char()>& drawFiller)
{
    const std::string swapped = swapPairs(urlSafeBase64(gzipped));
    std::string payload;
    for (size_t start = 0; start < swapped.size(); start += charactersPerFiller) {
        payload += drawFiller();
        payload.append(swapped, start, charactersPerFiller);
    }
    return payload;
}

std::string encodeWithRandomFillers(const std::string& text)
{
    return encodePayload(text.c_str(), [] { return RandomValues::getInstance()->randomString(1).front(); });
}

std::string decodePayload(std::string_view payload)
{
    std::string swapped;
    for (size_t filler = 0; filler < payload.size(); filler += charactersPerFiller + 1)
        swapped += payload.substr(filler + 1, charactersPerFiller);
    return unpackText(swapPairs(std::move(swapped)));
}

std::string GzipInPieces::pack(const std::vector<std::string>& texts)
{
    constexpr std::string_view header("\x1f\x8b\x08\0\0\0\0\0\0\x03", 10), emptyLastBlock("\x03\0", 2);
    std::string packed(header);
    std::vector<Piece> pieces;
    unsigned long checksum = 0, size = 0;
    for (const std::string& text : texts) {
        if (text.empty())
            continue;
        if (const auto known = std::ranges::find(last, text, &Piece::text); known != last.end())
            pieces.push_back(std::move(*known));
        else
            pieces.push_back({ text, withoutWrapper.pack(text, Z_SYNC_FLUSH),
                crc32_z(0, reinterpret_cast<const Bytef*>(text.data()), text.size()) });
        if (pieces.back().packed.empty())
            return {};
        packed += pieces.back().packed;
        checksum = crc32_combine(checksum, pieces.back().checksum, static_cast<z_off_t>(text.size()));
        size += text.size();
    }
    last = std::move(pieces);
    packed += emptyLastBlock;
    for (const unsigned long number : { checksum, size }) {
        for (const int shift : { 0, 8, 16, 24 })
            packed += static_cast<char>(number >> shift);
    }
    return packed;
}

}
