// The forms in which texts travel to the report servers and back. None has a key: they pack and obscure, but do not protect.
//
// Whatever does not decode gives "". Any thread may call.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace tarvik {

std::string gzip(std::string_view bytes);
std::string unzip(std::string_view packed); // gzip or zlib

// zlib, then Base64 with "-" and "_" in the place of "+" and "/".
std::string packText(std::string_view text);
std::string unpackText(std::string text);

// gzip, then the same Base64 with each pair of characters swapped and a filler before every ten.
std::string encodePayload(
    std::string_view text, const std::function<char()>& drawFiller = [] { return 'x'; });
std::string decodePayload(std::string_view payload);

}
