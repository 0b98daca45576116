/*
 * Tells whether a text contains right-to-left letters or begins with one, and puts single lines in
 * drawing order with FriBidi. drawingOrder starts from the result of visualOrder and only moves
 * marks; no state is kept between calls.
 */
#include "platform/engine/text/bidi.h"

#include <algorithm>
#include <fribidi.h>
#include <vector>

namespace vestra {

bool hasRightToLeft(std::u32string_view text)
{
    return std::any_of(text.begin(), text.end(), [](char32_t code) {
        // The Hebrew block starts at U+0590, so the comparison spares Latin, Greek and Cyrillic
        // characters the lookup.
        return code >= 0x590 && FRIBIDI_IS_RTL(fribidi_get_bidi_type(code)) && FRIBIDI_IS_STRONG(fribidi_get_bidi_type(code));
    });
}

bool beginsRightToLeft(std::u32string_view text)
{
    for (char32_t code : text) {
        FriBidiCharType type = fribidi_get_bidi_type(code);
        // Digits, blanks and punctuation are passed over; a text without letters counts as left to
        // right.
        if (FRIBIDI_IS_LETTER(type))
            return FRIBIDI_IS_RTL(type);
    }
    return false;
}

std::u32string visualOrder(std::u32string_view line, bool rightToLeftParagraph)
{
    // The extra zeroed slot ends the search for 0 below even when no character was dropped.
    std::vector<FriBidiChar> logical(line.begin(), line.end()), visual(line.size() + 1);
    FriBidiParType direction = rightToLeftParagraph ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
    auto length = static_cast<FriBidiStrIndex>(line.size());
    if (line.empty() || !fribidi_log2vis(logical.data(), length, &direction, visual.data(), nullptr, nullptr, nullptr))
        return std::u32string(line);
    // Explicit direction marks have gone, so the result may be shorter.
    return { visual.begin(), std::find(visual.begin(), visual.end(), 0u) };
}

std::u32string drawingOrder(std::u32string_view line, bool rightToLeftParagraph)
{
    std::u32string order = visualOrder(line, rightToLeftParagraph);
    auto isMark = [](char32_t code) { return fribidi_get_bidi_type(code) == FRIBIDI_TYPE_NSM; };
    for (auto letter = order.begin(); letter != order.end();) {
        auto next = std::find_if_not(letter + 1, order.end(), isMark);
        // Moves the letter behind its marks: letter, a, b becomes a, b, letter. Left-to-right
        // letters keep their marks after them.
        if (FRIBIDI_IS_RTL(fribidi_get_bidi_type(*letter)))
            std::rotate(letter, letter + 1, next);
        letter = next;
    }
    return order;
}

}
