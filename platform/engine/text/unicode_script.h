// Which writing a character belongs to, as far as the layout of texts depends on it.
#pragma once

namespace vestra {

enum class UnicodeScript { Other, Cjk, Arabic, Cyrillic };

// Joiners, direction marks and fillers: they act on their neighbours and have no picture.
inline constexpr bool isInvisible(char32_t code)
{
    return code < ' ' || (code >= 0x200B && code <= 0x200F) || (code >= 0x202A && code <= 0x202E)
        || (code >= 0x2060 && code <= 0x206F) || code == 0xFEFF;
}

inline constexpr UnicodeScript scriptOf(char32_t code)
{
    struct Range {
        char32_t first, last;
        UnicodeScript script;
    };
    constexpr Range ranges[] = {
        { 0x0400, 0x052F, UnicodeScript::Cyrillic },
        { 0x0600, 0x06FF, UnicodeScript::Arabic },
        { 0x0750, 0x077F, UnicodeScript::Arabic },
        { 0x08A0, 0x08FF, UnicodeScript::Arabic },
        { 0x1100, 0x11FF, UnicodeScript::Cjk }, // Hangul letters
        { 0x2E80, 0x9FFF, UnicodeScript::Cjk }, // radicals, punctuation, kana, ideographs
        { 0xA960, 0xA97F, UnicodeScript::Cjk },
        { 0xAC00, 0xD7FF, UnicodeScript::Cjk }, // Hangul
        { 0xF900, 0xFAFF, UnicodeScript::Cjk },
        { 0xFB50, 0xFDFF, UnicodeScript::Arabic }, // presentation forms
        { 0xFE70, 0xFEFE, UnicodeScript::Arabic },
        { 0xFF00, 0xFFEF, UnicodeScript::Cjk }, // wide forms
        { 0x20000, 0x3FFFF, UnicodeScript::Cjk },
    };
    for (const Range& range : ranges) {
        if (code >= range.first && code <= range.last)
            return range.script;
    }
    return UnicodeScript::Other;
}

}
