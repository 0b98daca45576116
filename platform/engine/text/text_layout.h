// Breaks a text into lines and places them in a box. Knows fonts only by the widths of their characters.
#pragma once

#include "platform/engine/object/geometry.h"

#include <functional>
#include <string>
#include <vector>

namespace vestra {

struct TextBox {
    float width = 0, height = 0; // 0: as long as the text
    int horizontal = 0, vertical = 0; // 0, 1, 2: left or top, centre, right or bottom
    bool wrap = true;
    float lineSpacing = 0; // between lines
};

struct TextMetrics {
    float lineHeight = 0;
    std::function<float(char32_t)> advance;
    // How a line is shown: scripts that run from right to left are put in the order of drawing. Empty: as written.
    std::function<std::u32string(std::u32string_view)> display;
};

struct TextLine {
    std::u32string text; // in the order of drawing, left to right
    float x = 0, top = 0; // of its upper left corner, from the box's lower left, y up
    float width = 0;
};

struct TextLayout {
    Size size;
    std::vector<TextLine> lines;
};

// Wraps at spaces and beside Chinese and Japanese characters; inside a word only when the word alone is too wide.
TextLayout layOutText(const std::u32string& text, const TextBox& box, const TextMetrics& metrics);

}
