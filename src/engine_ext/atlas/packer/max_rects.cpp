/*
 * Fills a bin greedily: insert scores each waiting size against each free rectangle, places the
 * best one and repeats until nothing more fits. score_rect finds the best spot for one size, and
 * scoreOf turns a spot into a pair of numbers that are compared in order. place_rect then cuts the
 * chosen spot out of the free list, which the next round depends on. Coordinates count from the
 * bin's corner at 0,0.
 */
#include "src/engine_ext/atlas/packer/max_rects.h"

#include <algorithm>

namespace rbp {

namespace {

// Gives the length that two spans share: 0 to 5 and 3 to 9 share 2. Spans with a gap between them
// give 0, not a negative length.
int commonLength(int from1, int to1, int from2, int to2) { return std::max(std::min(to1, to2) - std::max(from1, from2), 0); }

// Adds what is left of the free rectangle on the four sides of the used one. False when the two do not overlap.
bool split_free_node(const Rect& free, const Rect& used, std::vector<Rect>& pieces)
{
    if (used.x >= free.right() || used.right() <= free.x || used.y >= free.bottom() || used.bottom() <= free.y)
        return false;
    // The pieces overlap on purpose, each being as large as it can be. A used 4x3 in the corner of
    // a free 10x10 leaves 10x7 below and 6x10 to the right; the pieces above and to the left have
    // no extent and are dropped.
    for (const Rect& piece : {
             Rect { free.x, free.y, free.width, used.y - free.y },
             Rect { free.x, used.bottom(), free.width, free.bottom() - used.bottom() },
             Rect { free.x, free.y, used.x - free.x, free.height },
             Rect { used.right(), free.y, free.right() - used.right(), free.height },
         }) {
        if (piece.width > 0 && piece.height > 0)
            pieces.push_back(piece);
    }
    return true;
}

}

MaxRects::MaxRects(int width, int height, bool allowRotation)
    : bin { 0, 0, width, height }
    , allow_rotation(allowRotation)
    , free_rects { bin }
{
}

std::vector<MaxRects::Placement> MaxRects::insert(Method method, const std::vector<RectSize>& sizes, std::vector<size_t>& indices)
{
    std::vector<Placement> placed;
    for (;;) {
        // A fresh candidate has the worst possible score, so if it is never beaten, nothing fits
        // and the loop ends.
        Candidate best;
        auto chosen = indices.end();
        for (auto index = indices.begin(); index != indices.end(); ++index) {
            if (const Candidate candidate = score_rect(sizes[*index], method); candidate.score < best.score) {
                best = candidate;
                chosen = index;
            }
        }
        if (chosen == indices.end())
            return placed;
        place_rect(best.rect);
        placed.push_back({ *chosen, best.rect });
        indices.erase(chosen);
    }
}

MaxRects::Candidate MaxRects::score_rect(RectSize size, Method method) const
{
    Candidate best;
    const auto consider = [&](const Rect& free, int width, int height) {
        if (width > free.width || height > free.height)
            return;
        const Rect rect { free.x, free.y, width, height };
        if (const Score score = scoreOf(rect, free, method); score < best.score)
            best = { score, rect };
    };
    for (const Rect& free : free_rects) {
        consider(free, size.width, size.height);
        // A turned square scores the same as an upright one and so never replaces it.
        if (allow_rotation)
            consider(free, size.height, size.width);
    }
    return best;
}

// With a 6x7 rectangle in a free 10x8, the rests are 4 and 1. That gives {1, 4} for shortSide, {4,
// 1} for longSide and {38, 1} for bestArea, since 80 - 42 is 38.
MaxRects::Score MaxRects::scoreOf(const Rect& rect, const Rect& free, Method method) const
{
    const int shortRest = std::min(free.width - rect.width, free.height - rect.height);
    const int longRest = std::max(free.width - rect.width, free.height - rect.height);
    switch (method) {
    case Method::shortSide: return { shortRest, longRest };
    case Method::longSide: return { longRest, shortRest };
    case Method::bestArea: return { free.width * free.height - rect.width * rect.height, shortRest };
    case Method::bottomLeft: return { rect.bottom(), rect.x };
    // More contact is better but lower scores win, hence the minus sign.
    case Method::contactPoint: return { -score_node_cp(rect) };
    case Method::none: break;
    }
    return {};
}

// In a 10x10 bin with a used 4x3 at 0,0, a 5x2 rectangle at 4,0 gets 5 for the top edge and 2 for
// the side it shares with the neighbour, 7 in all.
int MaxRects::score_node_cp(const Rect& rect) const
{
    int contact = 0;
    if (rect.x == 0 || rect.right() == bin.width)
        contact += rect.height;
    if (rect.y == 0 || rect.bottom() == bin.height)
        contact += rect.width;
    for (const Rect& used : used_rects) {
        if (used.x == rect.right() || used.right() == rect.x)
            contact += commonLength(used.y, used.bottom(), rect.y, rect.bottom());
        if (used.y == rect.bottom() || used.bottom() == rect.y)
            contact += commonLength(used.x, used.right(), rect.x, rect.right());
    }
    return contact;
}

void MaxRects::place_rect(const Rect& rect)
{
    std::vector<Rect> untouched, pieces;
    for (const Rect& free : free_rects) {
        if (!split_free_node(free, rect, pieces))
            untouched.push_back(free);
    }
    free_rects = std::move(untouched);
    free_rects.insert(free_rects.end(), pieces.begin(), pieces.end());
    prune_free_list();
    used_rects.push_back(rect);
}

// Removes each rectangle that lies inside another. Of two equal ones the later stays.
void MaxRects::prune_free_list()
{
    for (size_t i = 0; i < free_rects.size(); ++i) {
        for (size_t j = i + 1; j < free_rects.size();) {
            if (free_rects[j].contains(free_rects[i])) {
                free_rects.erase(free_rects.begin() + i);
                // The next rectangle has moved into place i, so its comparisons start afresh. The
                // ones before i were already compared with it in their own passes.
                j = i + 1;
            } else if (free_rects[i].contains(free_rects[j])) {
                free_rects.erase(free_rects.begin() + j);
            } else {
                ++j;
            }
        }
    }
}

}
