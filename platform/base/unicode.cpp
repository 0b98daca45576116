/*
 * Converts between UTF-8 and code points, dropping what is malformed in either direction, and
 * finds character boundaries in UTF-8 without decoding it.
 */
#include "platform/base/unicode.h"

#include <algorithm>
#include <bit>

namespace os {

static bool isCharacter(char32_t code) { return code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF); }

std::u32string toCodePoints(std::string_view utf8)
{
    // By number of following bytes, the lowest code that needs them. Anything below is an overlong
    // form, such as C0 80 for 0, and is dropped.
    static constexpr char32_t smallest[] = { 0, 0x80, 0x800, 0x10000 };
    std::u32string result;
    result.reserve(utf8.size());

    for (size_t i = 0; i < utf8.size();) {
        auto first = static_cast<unsigned char>(utf8[i++]);
        if (first < 0x80) {
            result += first;
            continue;
        }
        size_t more = first >= 0xF8 ? 0 : first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
        char32_t code = first & (0x3F >> more);
        size_t taken = 0;
        for (; taken < more && i + taken < utf8.size() && (utf8[i + taken] & 0xC0) == 0x80; taken++)
            code = code << 6 | (utf8[i + taken] & 0x3F);
        // Only the lead byte has been passed, so in E2 82 41 the stray 82 is skipped next and the
        // A survives.
        if (more == 0 || taken < more)
            continue; // what follows is looked at by itself
        i += more;
        if (code >= smallest[more] && isCharacter(code))
            result += code;
    }
    return result;
}

std::string cutToWholeCharacters(std::string_view utf8, size_t bytes)
{
    // A continuation byte at the cut means that a character would be split: C3 A9 cut to one byte
    // goes back to none.
    while (bytes > 0 && bytes < utf8.size() && (utf8[bytes] & 0xC0) == 0x80)
        --bytes;
    return std::string(utf8.substr(0, bytes));
}

// 0xE2 is 1110 0010 in bits: three leading ones, three bytes.
size_t characterLength(char firstByte) { return std::clamp(std::countl_one(static_cast<unsigned char>(firstByte)), 1, 6); }

std::string toUtf8(std::u32string_view codePoints)
{
    std::string result;
    result.reserve(codePoints.size());
    auto add = [&](char32_t byte) { result += static_cast<char>(byte); };

    for (char32_t code : codePoints) {
        if (!isCharacter(code))
            continue;
        if (code < 0x80) {
            add(code);
            continue;
        }
        if (code < 0x800) {
            add(0xC0 | code >> 6);
        } else {
            if (code < 0x10000) {
                add(0xE0 | code >> 12);
            } else {
                add(0xF0 | code >> 18);
                add(0x80 | (code >> 12 & 0x3F));
            }
            add(0x80 | (code >> 6 & 0x3F));
        }
        add(0x80 | (code & 0x3F));
    }
    return result;
}

}
