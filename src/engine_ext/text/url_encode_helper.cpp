/*
 * Escapes a text byte by byte for a query and turns it back. Letters, digits and "-_.~" stay, a
 * space becomes "+", and other bytes become "%" with two upper-case hex digits.
 */
#include "src/engine_ext/text/url_encode_helper.h"

#include <string_view>

// The mask keeps the low four bits, so a whole byte may be passed for its second digit: 0xC3 gives
// '3'.
char ToHex(unsigned char value) { return "0123456789ABCDEF"[value & 15]; }

static int fromHex(unsigned char digit)
{
    // 'A' is 0x41, and 0x41 - 0x37 = 10; for small letters 0x61 - 0x57 = 10 as well.
    if (digit >= 'A' && digit <= 'Z')
        return digit - 0x37;
    return digit >= 'a' && digit <= 'z' ? digit - 0x57 : digit - 0x30;
}

static bool isPlain(unsigned char byte)
{
    return (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z') || (byte >= '0' && byte <= '9')
        || std::string_view("-_.~").find(static_cast<char>(byte)) != std::string_view::npos;
}

std::string UrlEncodeHelper::url_encode(const std::string& text)
{
    std::string result;
    for (unsigned char byte : text) {
        if (isPlain(byte))
            result += static_cast<char>(byte);
        else if (byte == ' ')
            result += '+';
        else
            result += { '%', ToHex(byte >> 4), ToHex(byte) };
    }
    return result;
}

std::string UrlEncodeHelper::url_decode(const std::string& text)
{
    std::string result;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '%' && i + 2 < text.size()) {
            // "%2F" gives 16 * 2 + 15 = 47, which is '/'. A "%2B" becomes a plus here and is not
            // turned into a space below.
            result += static_cast<char>(16 * fromHex(text[i + 1]) + fromHex(text[i + 2]));
            i += 2;
        } else {
            result += text[i] == '+' ? ' ' : text[i];
        }
    }
    return result;
}
