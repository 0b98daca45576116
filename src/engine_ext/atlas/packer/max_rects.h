// Places rectangles in a bin, by keeping a list of the largest free rectangles. Of equal candidates the earlier one wins, and
// upright wins over turned, so the same input always gives the same places.
#pragma once

#include <climits>
#include <compare>
#include <cstddef>
#include <vector>

namespace rbp {

struct RectSize {
    int width = 0, height = 0;
};

struct Rect {
    int x = 0, y = 0, width = 0, height = 0;

    int right() const { return x + width; }
    int bottom() const { return y + height; }
    bool contains(const Rect& other) const
    {
        return other.x >= x && other.y >= y && other.right() <= right() && other.bottom() <= bottom();
    }
    bool operator==(const Rect&) const = default;
};

enum class Method { none = -1, shortSide = 1, longSide, bestArea, bottomLeft, contactPoint };

class MaxRects {
public:
    struct Placement {
        size_t index; // into the sizes
        Rect rect;
    };

    MaxRects(int width, int height, bool allowRotation);

    // Places as many as fit, always the one with the best score next. Those that do not fit stay in `indices`.
    std::vector<Placement> insert(Method method, const std::vector<RectSize>& sizes, std::vector<size_t>& indices);

private:
    struct Score { // lower is better
        int first = INT_MAX, second = INT_MAX;
        auto operator<=>(const Score&) const = default;
    };
    struct Candidate {
        Score score;
        Rect rect;
    };

    Candidate score_rect(RectSize size, Method method) const;
    Score scoreOf(const Rect& rect, const Rect& free, Method method) const;
    int score_node_cp(const Rect& rect) const; // the length along which it touches the bin's edges and its neighbours
    void place_rect(const Rect& rect);
    void prune_free_list();

    Rect bin;
    bool allow_rotation;
    std::vector<Rect> used_rects;
    std::vector<Rect> free_rects; // they may overlap
};

}
