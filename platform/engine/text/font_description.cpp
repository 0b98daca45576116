/*
 * Reads the text form of a bitmap font line by line into a FontDescription. parse cuts the text
 * into lines and picks the fields it knows by the line's keyword, while FontLine hands out one key
 * and value at a time. Unknown keywords and keys are skipped, and missing or unreadable numbers
 * become 0, so parsing has no failure of its own and the caller must judge the result. FontLine
 * only holds views into the text, which must outlive it; what is kept is copied into the
 * description.
 */
#include "platform/engine/text/font_description.h"

#include <algorithm>
#include <charconv>

namespace vestra {

namespace {

// One line: a keyword, then fields key=value. A quoted value ends at the quote before a blank or the line's end.
class FontLine {
public:
    // Without a blank, find gives npos and take returns the whole line, leaving no fields.
    explicit FontLine(std::string_view line) : rest(line) { keyword = take(rest.find(' ')); }

    std::string_view keyword;

    bool next()
    {
        // The minimum covers a rest of nothing but blanks, where the search gives npos.
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size()));
        size_t equals = rest.find('=');
        if (equals == rest.npos)
            return false;
        key = take(equals);
        // Drops stray words before the key: "bold size=3" gives the key "size". Without a blank,
        // npos + 1 is 0 and nothing is dropped.
        key.remove_prefix(key.rfind(' ') + 1);
        if (rest.empty() || rest.front() != '"') {
            value = take(rest.find(' '));
            return true;
        }
        rest.remove_prefix(1);
        // Quotes inside the value survive unless a blank follows them. The last value on the line
        // has no blank behind it, so the last quote ends it, and with no quote at all the rest of
        // the line is taken.
        size_t end = rest.find("\" ");
        value = take(end == rest.npos ? rest.rfind('"') : end);
        return key != "letter"; // the last field, and any character may stand in it
    }

    std::string_view key, value;

    int number() const { return numberAt(value); }
    // For "2,3" this reads "3". Without a comma the text after the last character is empty and
    // gives 0; for an empty value size() - 1 wraps round, and adding 1 brings it back to 0.
    int secondNumber() const { return numberAt(value.substr(std::min(value.find(','), value.size() - 1) + 1)); }

private:
    std::string_view take(size_t end)
    {
        std::string_view taken = rest.substr(0, end);
        // Skips the delimiter too, but not past the end when the piece reached it.
        rest.remove_prefix(std::min(taken.size() + 1, rest.size()));
        return taken;
    }

    // Limited to what can be a place on a picture, so that sums stay exact.
    static int numberAt(std::string_view text)
    {
        // from_chars leaves the 0 in place when there are no digits or the number overflows an
        // int, and stops at the first character that is no digit, such as the comma in "1,2".
        int number = 0;
        std::from_chars(text.data(), text.data() + text.size(), number);
        return std::clamp(number, -100000, 100000);
    }

    std::string_view rest;
};

}

static void readGlyph(FontLine& line, FontDescription& font)
{
    // Stays -1 when the id is missing or unreadable, and the range check below then drops the
    // line. The id is not read with number(), whose limit of 100000 would spoil higher characters
    // such as U+1F600, which is 128512.
    int64_t code = -1;
    Glyph glyph;
    glyph.valid = true;
    while (line.next()) {
        if (line.key == "id")
            std::from_chars(line.value.data(), line.value.data() + line.value.size(), code);
        else if (line.key == "x")
            glyph.U = static_cast<float>(line.number());
        else if (line.key == "y")
            glyph.V = static_cast<float>(line.number());
        else if (line.key == "width")
            glyph.width = static_cast<float>(std::max(line.number(), 0));
        else if (line.key == "height")
            glyph.height = static_cast<float>(std::max(line.number(), 0));
        else if (line.key == "xoffset")
            glyph.offsetX = static_cast<float>(line.number());
        else if (line.key == "yoffset")
            glyph.offsetY = static_cast<float>(line.number());
        else if (line.key == "xadvance")
            glyph.xAdvance = line.number();
        else if (line.key == "page")
            glyph.page = line.number();
    }
    // Of several lines with the same id the last one wins.
    if (code >= 0 && code <= 0x10FFFF)
        font.glyphs[static_cast<char32_t>(code)] = glyph;
}

FontDescription FontDescription::parse(const std::string& text)
{
    FontDescription font;
    for (size_t start = 0; start < text.size();) {
        // The last line may lack a line break; its end is then the end of the text.
        size_t end = std::min(text.find('\n', start), text.size());
        std::string_view whole(text.data() + start, end - start);
        // Files with Windows line ends would otherwise carry the '\r' into the last value.
        if (whole.ends_with('\r'))
            whole.remove_suffix(1);
        start = end + 1;

        FontLine line(whole);
        if (line.keyword == "info") {
            while (line.next()) {
                if (line.key == "face")
                    font.face = line.value;
                else if (line.key == "size")
                    font.size = line.number();
                else if (line.key == "spacing") {
                    font.spacingX = line.number();
                    font.spacingY = line.secondNumber();
                }
            }
        } else if (line.keyword == "common") {
            while (line.next()) {
                if (line.key == "lineHeight")
                    font.lineHeight = line.number();
                else if (line.key == "base")
                    font.base = line.number();
            }
        } else if (line.keyword == "page") {
            // The name is stored as soon as it is read, so the id has to come first in the line; a
            // page without one becomes page 0.
            int id = 0;
            while (line.next()) {
                if (line.key == "id")
                    id = line.number();
                else if (line.key == "file")
                    font.pages[id] = line.value;
            }
        } else if (line.keyword == "char") {
            readGlyph(line, font);
        }
    }
    return font;
}

}
