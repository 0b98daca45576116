/*
 * Reads points, sizes and rectangles from text through one shared pattern matcher. A mismatch
 * anywhere yields no numbers at all, so a caller falls back to zeros and never returns half a
 * result.
 */
#include "platform/engine/object/geometry_text.h"

#include <array>
#include <cstdlib>
#include <optional>

namespace vestra {

namespace {

// Reads the text against a pattern in which "#" stands for a number; blanks in the text do not count.
template <size_t count> std::optional<std::array<float, count>> match(const char* text, const char* pattern)
{
    // The pattern must hold exactly `count` number signs: more would write past the array, fewer
    // would leave zeros.
    std::array<float, count> numbers {};
    size_t read = 0;
    auto skipBlanks = [&text] {
        while (*text == ' ' || *text == '\t' || *text == '\n' || *text == '\r')
            ++text;
    };
    for (; *pattern; ++pattern) {
        skipBlanks();
        if (*pattern == '#') {
            char* end = nullptr;
            numbers[read++] = std::strtof(text, &end);
            if (end == text)
                return {};
            text = end;
        } else if (*text++ != *pattern) {
            // At the end of the text the closing zero differs from any pattern character, so
            // reading stops here.
            return {};
        }
    }
    skipBlanks();
    // Leftovers fail too: "{1,2}x" is no point.
    if (*text)
        return {};
    return numbers;
}

}

Vec2 pointFromText(const std::string& text)
{
    auto numbers = match<2>(text.c_str(), "{#,#}");
    return numbers ? Vec2 { (*numbers)[0], (*numbers)[1] } : Vec2();
}

Size sizeFromText(const std::string& text)
{
    const Vec2 point = pointFromText(text);
    return { point.x, point.y };
}

Rect rectFromText(const std::string& text)
{
    auto numbers = match<4>(text.c_str(), "{{#,#},{#,#}}");
    return numbers ? Rect((*numbers)[0], (*numbers)[1], (*numbers)[2], (*numbers)[3]) : Rect();
}

}
