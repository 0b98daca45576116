// Saves draw calls. Things that do not overlap may be drawn in any order, so those of one kind can share a call although
// others were queued between them: the icons of five buttons in one call, their texts in another.
#pragma once

#include <cstddef>
#include <limits>
#include <vector>

namespace vestra {

struct DrawExtent {
    static constexpr float far = std::numeric_limits<float>::infinity();

    size_t kind = 0; // equal for all that one call can draw
    float left = -far, bottom = -far, right = far, top = far; // by default it may be anywhere
};

// The calls in their order, each with the indices of what it draws. Whatever overlaps keeps the order it was given in.
std::vector<std::vector<size_t>> gatherIntoCalls(const std::vector<DrawExtent>& pieces);

}
