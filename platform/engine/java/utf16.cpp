#include "platform/engine/java/utf16.h"

namespace vestra {

namespace {

constexpr char32_t replacement = 0xfffd;

bool isSurrogate(char32_t code) { return code >= 0xd800 && code < 0xe000; }

void appendUtf8(std::string& text, char32_t code)
{
    if (code < 0x80) {
        text += static_cast<char>(code);
        return;
    }
    const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr uint8_t marks[] = { 0, 0xc0, 0xe0, 0xf0 };
    text += static_cast<char>(marks[following] | code >> 6 * following);
    for (int i = following - 1; i >= 0; --i)
        text += static_cast<char>(0x80 | (code >> 6 * i & 0x3f));
}

// Takes one character off the front.
char32_t takeUtf8(std::string_view& text)
{
    const auto first = static_cast<uint8_t>(text.front());
    text.remove_prefix(1);
    if (first < 0x80)
        return first;
    const int following = first >= 0xf0 && first < 0xf8 ? 3 : first >= 0xe0 ? 2 : first >= 0xc0 ? 1 : 0;
    if (!following || first >= 0xf8)
        return replacement;

    char32_t code = first & 0x3f >> following;
    for (int i = 0; i < following; ++i) {
        if (text.empty() || (text.front() & 0xc0) != 0x80)
            return replacement;
        code = code << 6 | (text.front() & 0x3f);
        text.remove_prefix(1);
    }
    constexpr char32_t lowest[] = { 0, 0x80, 0x800, 0x10000 };
    return code < lowest[following] || code > 0x10ffff || isSurrogate(code) ? replacement : code;
}

}

std::string utf16ToUtf8(std::u16string_view text)
{
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t code = text[i];
        const bool pair = code >= 0xd800 && code < 0xdc00 && i + 1 < text.size() && text[i + 1] >= 0xdc00 && text[i + 1] < 0xe000;
        if (pair)
            code = 0x10000 + ((code - 0xd800) << 10) + (text[++i] - 0xdc00);
        appendUtf8(result, isSurrogate(code) ? replacement : code);
    }
    return result;
}

std::u16string utf8ToUtf16(std::string_view text)
{
    std::u16string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const char32_t code = takeUtf8(text);
        if (code < 0x10000) {
            result += static_cast<char16_t>(code);
        } else {
            result += static_cast<char16_t>(0xd800 + ((code - 0x10000) >> 10));
            result += static_cast<char16_t>(0xdc00 + ((code - 0x10000) & 0x3ff));
        }
    }
    return result;
}

}
