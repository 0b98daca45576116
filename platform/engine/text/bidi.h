// Texts that run from right to left, put in the order in which they are drawn.
#pragma once

#include <string>
#include <string_view>

namespace vestra {

bool hasRightToLeft(std::u32string_view text); // Arabic, Hebrew and the like, anywhere
bool beginsRightToLeft(std::u32string_view text); // Whether the paragraph's direction is right to left.

// One line, left to right as drawn: brackets mirrored, Arabic letters joined, marks behind their letters.
// A lam-alef becomes one character; U+FEFF stands in the place of the other.
std::u32string visualOrder(std::u32string_view line, bool rightToLeftParagraph);

// The same with marks in front of Arabic and Hebrew letters, since fonts place them from the letter's left edge.
std::u32string drawingOrder(std::u32string_view line, bool rightToLeftParagraph);

}
