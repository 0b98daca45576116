/*
 * Splits a text at line feeds, wraps each paragraph to the box's width and places the lines by the
 * alignment. Wrapper does the wrapping: it gathers the allowed breaks first, then fills line after
 * line by searching for the last break that fits. A paragraph of several clauses is wrapped a
 * second time with breaks only between them, and the better result is taken. Until then lines are
 * views into the caller's text; layOutText turns them into strings in the order of drawing and
 * measures those.
 */
#include "platform/engine/text/text_layout.h"

#include "platform/engine/text/unicode_script.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <utility>

namespace vestra {

static constexpr std::u32string_view noLineStart = U"、。，．！？：；）］｝」』】》〉”’…—～ー%),.!?:;]}";
static constexpr std::u32string_view noLineEnd = U"（［｛「『【《〈“‘([{";
static constexpr std::u32string_view clauseEnds = U".!?。，！？；\u060C\u061F"; // The last two are Arabic.

// Needs a character on both sides, so i runs from 1 to the last index. In "a b" the break is
// before the b, not before the space. A full stop or comma of Chinese text stays with the
// character before it.
static bool mayBreakBefore(std::u32string_view text, size_t i)
{
    char32_t before = text[i - 1], after = text[i];
    if (after == ' ')
        return false; // the line takes the space with it
    if (before == ' ')
        return true;
    return (scriptOf(before) == UnicodeScript::Cjk || scriptOf(after) == UnicodeScript::Cjk)
        && noLineStart.find(after) == noLineStart.npos && noLineEnd.find(before) == noLineEnd.npos;
}

static std::u32string_view withoutTrailingSpaces(std::u32string_view line)
{
    // For a line of nothing but spaces the search gives npos, and adding 1 makes it 0: the line
    // becomes empty.
    return line.substr(0, line.find_last_not_of(U' ') + 1);
}

static bool beginsClause(std::u32string_view text, size_t i)
{
    if (!mayBreakBefore(text, i))
        return false;
    // The spaces between are skipped to find the mark: in "Hi. You" a clause begins at Y. In "3.5"
    // none does, as no break is allowed there.
    const std::u32string_view before = withoutTrailingSpaces(text.substr(0, i));
    return !before.empty() && clauseEnds.find(before.back()) != clauseEnds.npos;
}

namespace {

// The lines of one paragraph, each as long as fits.
class Wrapper {
public:
    using BreakRule = bool (*)(std::u32string_view text, size_t i);

    Wrapper(std::u32string_view text, float width, const TextMetrics& metrics, BreakRule breaksBefore)
        : text(text)
        , limit(width + 0.01f)
        , metrics(metrics)
    {
        for (size_t i = 1; i < text.size(); i++) {
            if (breaksBefore(text, i))
                breaks.push_back(i);
        }
        // The end of the text counts as a break, so the last line needs no case of its own.
        breaks.push_back(text.size());
        // Sums make any width a subtraction: advances 10, 12 and 8 give 0, 10, 22, 30, and the
        // last two characters take 30 - 10 = 20. With a display function the shown characters
        // depend on the part, so each part is measured by itself.
        if (!metrics.display) {
            pens.resize(text.size() + 1);
            for (size_t i = 0; i < text.size(); i++)
                pens[i + 1] = pens[i] + metrics.advance(text[i]);
        }
    }

    std::vector<std::u32string_view> lines() const
    {
        std::vector<std::u32string_view> lines;
        size_t start = 0, next = 0; // `next` is the first break behind the start
        do {
            size_t fitting = countFitting(breaks.size() - next, [&](size_t i) { return fits(start, breaks[next + i - 1]); });
            size_t end;
            if (fitting > 0) {
                next += fitting;
                end = breaks[next - 1];
            } else {
                // Not even the next word fits, so it is cut between characters. At least one is
                // taken, or a box narrower than a letter would never let the loop end.
                size_t length = countFitting(breaks[next] - start, [&](size_t i) { return fits(start, start + i); });
                end = start + std::max<size_t>(length, 1);
                // The cut has used up this break; `next` must again lie behind the start.
                if (end == breaks[next])
                    next++;
            }
            lines.push_back(withoutTrailingSpaces(text.substr(start, end - start)));
            start = end;
        } while (start < text.size());
        return lines;
    }

    bool fitsBetweenBreaks() const
    {
        size_t start = 0;
        // The exchange hands over the former end as the start, so each stretch between
        // neighbouring breaks is tested alone.
        return std::ranges::all_of(breaks, [&](size_t end) { return fits(std::exchange(start, end), end); });
    }

private:
    static constexpr size_t shortestPart = 64;

    bool fits(size_t start, size_t end) const
    {
        std::u32string_view line = withoutTrailingSpaces(text.substr(start, end - start));
        if (!metrics.display)
            return pens[start + line.size()] - pens[start] <= limit;
        // A word may be far longer than the line, and must not be shaped as a whole for each of its lines. A joined letter may be
        // narrower than one that ends the part, so only a clear excess counts.
        for (size_t length = shortestPart; length < line.size(); length *= 2) {
            if (shownWidth(line.substr(0, length)) > 2 * limit)
                return false;
        }
        return shownWidth(line) <= limit;
    }

    float shownWidth(std::u32string_view part) const
    {
        float width = 0;
        for (char32_t code : metrics.display(part))
            width += metrics.advance(code);
        return width;
    }

    // How many of `count` fit, when fewer always fit if more do. Looks no further than twice the answer.
    template <typename Fits> static size_t countFitting(size_t count, Fits fits)
    {
        // Doubles until a count fails, then halves the gap. If 5 of 20 fit, it tries 1, 2, 4 and
        // 8, then 6 and 5. If not even one fits, the result is 0.
        size_t good = 0, bad = 1;
        while (bad <= count && fits(bad)) {
            good = bad;
            bad *= 2;
        }
        // Stands for a count that is known not to fit, so that `count` itself can still be the
        // answer.
        bad = std::min(bad, count + 1);
        while (bad - good > 1) {
            size_t middle = good + (bad - good) / 2;
            (fits(middle) ? good : bad) = middle;
        }
        return good;
    }

    std::u32string_view text;
    float limit;
    const TextMetrics& metrics;
    std::vector<size_t> breaks;
    std::vector<double> pens; // where each character begins, for texts that are shown as written
};

}

// Full lines often leave one word for the last, and split Chinese words. So clauses stay whole if that takes no more lines.
static std::vector<std::u32string_view> wrapParagraph(std::u32string_view paragraph, float width, const TextMetrics& metrics)
{
    std::vector<std::u32string_view> lines = Wrapper(paragraph, width, metrics, mayBreakBefore).lines();
    if (lines.size() == 1 || paragraph.find_first_of(clauseEnds) == paragraph.npos)
        return lines;
    const Wrapper byClauses(paragraph, width, metrics, beginsClause);
    std::vector<std::u32string_view> clauses = byClauses.lines();
    // With room for 17 letters of equal width, "Hello there. Good day" would leave "day" alone. By
    // clauses it becomes "Hello there." and "Good day", also two lines, and is preferred. A clause
    // too wide for a line rules this out.
    return clauses.size() <= lines.size() && byClauses.fitsBetweenBreaks() ? clauses : lines;
}

static std::vector<std::u32string_view> breakIntoLines(std::u32string_view text, const TextBox& box, const TextMetrics& metrics)
{
    std::vector<std::u32string_view> lines;
    // The start may equal the size, so a line feed at the end gives one more, empty line: "a\n"
    // has two.
    for (size_t start = 0, end; start <= text.size(); start = end + 1) {
        end = std::min(text.find(U'\n', start), text.size());
        std::u32string_view paragraph = text.substr(start, end - start);
        if (box.wrap && box.width > 0 && !paragraph.empty())
            std::ranges::copy(wrapParagraph(paragraph, box.width, metrics), std::back_inserter(lines));
        else
            lines.push_back(paragraph);
    }
    return lines;
}

TextLayout layOutText(const std::u32string& text, const TextBox& box, const TextMetrics& metrics)
{
    TextLayout layout { { box.width, box.height }, {} };
    if (text.empty())
        return layout;

    float widest = 0;
    for (std::u32string_view part : breakIntoLines(text, box, metrics)) {
        TextLine& line = layout.lines.emplace_back();
        line.text = metrics.display ? metrics.display(part) : std::u32string(part);
        for (char32_t code : line.text)
            line.width += metrics.advance(code);
        widest = std::max(widest, line.width);
    }

    float step = metrics.lineHeight + box.lineSpacing;
    // Spacing lies only between lines: three lines of 20 with a spacing of 4 are 3 * 24 - 4 = 68
    // high.
    float height = static_cast<float>(layout.lines.size()) * step - box.lineSpacing;
    if (box.width <= 0)
        layout.size.width = widest;
    if (box.height <= 0)
        layout.size.height = std::max(height, 0.f);

    static constexpr float shares[] = { 0, 0.5f, 1 };
    float shareX = shares[std::clamp(box.horizontal, 0, 2)], shareY = shares[std::clamp(box.vertical, 0, 2)];
    // Text 68 high, centred in a box of 100, starts at 100 - 32 * 0.5 = 84. If it is higher than
    // the box, the difference is negative and it sticks out by the same share.
    float top = layout.size.height - (layout.size.height - height) * shareY;
    for (TextLine& line : layout.lines) {
        line.x = (layout.size.width - line.width) * shareX;
        line.top = top;
        top -= step;
    }
    return layout;
}

}
