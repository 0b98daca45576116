// Values in the query part of an address.
#pragma once

#include <string>

char ToHex(unsigned char value); // 0 to 15

class UrlEncodeHelper {
public:
    static std::string url_encode(const std::string& text);
    static std::string url_decode(const std::string& text); // an escape that is cut short stays as it is
};
