/*
 * Packs texts for transport and unpacks them again. Packing deflates first and then applies
 * Base64, since compressed bytes are not text; a payload also gets its pairs swapped and its
 * fillers inserted. Unpacking takes the same steps backwards, and both ways back end in unzip().
 */
#include "src/tarvik_sdk/report/payload_codec.h"

#include "platform/engine/file/encoding.h"

#include <algorithm>
#include <iostream>
#include <zlib.h>

namespace tarvik {

namespace {

constexpr size_t charactersPerFiller = 10;

enum Wrapper { ZlibWrapper = 15, GzipWrapper = 31 }; // as zlib's window bits

std::string deflateAll(std::string_view bytes, Wrapper wrapper)
{
    constexpr int memoryLevel = 8;
    z_stream stream {};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, wrapper, memoryLevel, Z_DEFAULT_STRATEGY) != Z_OK) {
        std::cout << "no enough memory!" << std::endl;
        return {};
    }
    // deflateBound() gives an upper limit for this stream's settings, so it needs the initialised
    // stream. With that much room a single deflate() call can finish.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = bytes.size();
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = packed.size();
    const bool finished = deflate(&stream, Z_FINISH) == Z_STREAM_END;
    if (!finished)
        std::cout << "compress failed!" << std::endl;
    // Cuts the string from the upper limit to the bytes really written, or to nothing after a
    // failure.
    packed.resize(finished ? stream.total_out : 0);
    deflateEnd(&stream);
    return packed;
}

std::string urlSafeBase64(std::string_view bytes)
{
    // In a URL "+" can stand for a space and "/" divides the path, so neither may remain.
    std::string text = vestra::base64Encode(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::string swapPairs(std::string text)
{
    // "abcde" becomes "badce": the last character of an odd length stays where it is. A second
    // swap restores the text, so decoding uses the same function.
    for (size_t i = 0; i + 1 < text.size(); i += 2)
        std::swap(text[i], text[i + 1]);
    return text;
}

}

std::string gzip(std::string_view bytes) { return deflateAll(bytes, GzipWrapper); }

std::string unzip(std::string_view packed) { return std::string(vestra::inflate(packed).value_or(vestra::Data()).text()); }

std::string packText(std::string_view text) { return urlSafeBase64(deflateAll(text, ZlibWrapper)); }

std::string unpackText(std::string text)
{
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    return unzip(vestra::base64Decode(text).value_or(vestra::Data()).text());
}

std::string encodePayload(std::string_view text, const std::function<char()>& drawFiller)
{
    const std::string swapped = swapPairs(urlSafeBase64(gzip(text)));
    std::string payload;
    // 24 characters are cut into 10, 10 and 4, each piece with its filler in front, which makes
    // 27. append() stops at the end of the text, so the last piece may be short.
    for (size_t start = 0; start < swapped.size(); start += charactersPerFiller) {
        payload += drawFiller();
        payload.append(swapped, start, charactersPerFiller);
    }
    return payload;
}

std::string decodePayload(std::string_view payload)
{
    std::string swapped;
    // Steps from filler to filler, at 0, 11 and 22 for a payload of 27. A filler at the very end
    // is harmless, because substr() accepts a start equal to the size and gives "".
    for (size_t filler = 0; filler < payload.size(); filler += charactersPerFiller + 1)
        swapped += payload.substr(filler + 1, charactersPerFiller);
    return unpackText(swapPairs(std::move(swapped)));
}

}
