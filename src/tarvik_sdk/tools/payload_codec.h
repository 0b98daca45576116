// The forms in which texts travel to the report servers and back. None has a key: they pack and obscure, but do not protect.
//
// Whatever does not decode gives "". Any thread may call.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace tarvik {

std::string gzip(std::string_view bytes);
std::string unzip(std::string_view packed); // gzip or zlib

// zlib, then Base64 with "-" and "_" in the place of "+" and "/".
std::string packText(std::string_view text);
std::string unpackText(std::string text);

// gzip, then the same Base64 with each pair of characters swapped and a filler before every ten.
std::string encodePayload(
    std::string_view text, const std::function<char()>& drawFiller = [] { return 'x'; });
std::string encodePacked(std::string_view gzipped, const std::function<char()>& drawFiller);
std::string encodeWithRandomFillers(const std::string& text); // up to its first zero byte; engine thread only
std::string decodePayload(std::string_view payload);

// gzip for a long text of which most stays the same from one time to the next. It is given in pieces, and only those that the
// last text did not have are compressed.
class GzipInPieces {
public:
    std::string pack(const std::vector<std::string>& texts);

private:
    struct Piece {
        std::string text, packed;
        unsigned long checksum;
    };

    std::vector<Piece> last;
};

}
