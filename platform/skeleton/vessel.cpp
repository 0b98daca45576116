/*
 * Measures an outline as a stack of levels, one at the height of each corner, and answers from
 * them how wide it is and how its area is shared out. Measuring comes first and needs at least one
 * corner, since the queries read the first or last level unasked. Between two levels the sides
 * count as straight, so each slice is a trapezoid; finding a height from a share undoes finding a
 * share from a height.
 */
#include "platform/skeleton/vessel.h"

#include <algorithm>
#include <cmath>

using vestra::Vec2;

namespace skeleton {

void Profile::measure(const std::vector<Vec2>& outline, Vec2 up)
{
    // `up` turned clockwise by a quarter: (0, 1) gives (1, 0).
    const Vec2 right { up.y, -up.x };
    const size_t count = outline.size();
    std::vector<Vec2> corners(count); // distance to the right, height
    for (size_t i = 0; i < count; ++i)
        corners[i] = { outline[i].dot(right), outline[i].dot(up) };

    levels.resize(count);
    for (size_t i = 0; i < count; ++i)
        levels[i] = { corners[i].y, corners[i].x, corners[i].x, 0 };
    std::sort(levels.begin(), levels.end(), [](const Level& a, const Level& b) { return a.height < b.height; });

    for (size_t i = 0; i < count; ++i) { // each edge widens the levels that it passes
        // The last corner joins the first, which closes the outline from lip to lip.
        Vec2 low = corners[i], high = corners[(i + 1) % count];
        if (low.y > high.y)
            std::swap(low, high);
        for (Level& level : levels) {
            if (level.height < low.y)
                continue;
            // The levels are sorted by height, so the later ones lie above this edge too.
            if (level.height > high.y)
                break;
            const float rise = high.y - low.y;
            const float x = rise > 0 ? low.x + (high.x - low.x) * (level.height - low.y) / rise : low.x;
            // A flat edge has no slope to follow, so both of its ends widen the level.
            level.left = std::min({ level.left, x, rise > 0 ? x : high.x });
            level.right = std::max({ level.right, x, rise > 0 ? x : high.x });
        }
    }
    for (size_t i = 1; i < count; ++i) {
        const Level &below = levels[i - 1], &level = levels[i];
        const float widths = below.right - below.left + level.right - level.left;
        // A square of side 2 has levels at 0, 0, 2 and 2. The equal heights add nothing, the step
        // between them adds (2 + 2) / 2 * 2 = 4.
        levels[i].areaBelow = below.areaBelow + widths / 2 * (level.height - below.height);
    }
}

Profile::Chord Profile::chordAt(float height) const
{
    if (height <= levels.front().height)
        return { levels.front().left, levels.front().right };
    for (size_t i = 1; i < levels.size(); ++i) {
        const Level &below = levels[i - 1], &above = levels[i];
        if (height > above.height)
            continue;
        // The level below is lower than `height` here, or an earlier turn would have returned, so
        // the divisor is above 0 even where corners share a height.
        const float share = (height - below.height) / (above.height - below.height);
        return { below.left + (above.left - below.left) * share, below.right + (above.right - below.right) * share };
    }
    return { levels.back().left, levels.back().right };
}

float Profile::shareBelow(float height) const
{
    const float whole = levels.back().areaBelow;
    if (height <= levels.front().height || whole <= 0)
        return 0;
    for (size_t i = 1; i < levels.size(); ++i) {
        const Level &below = levels[i - 1], &above = levels[i];
        if (height > above.height)
            continue;
        const Chord chord = chordAt(height);
        const float widths = below.right - below.left + chord.right - chord.left;
        // In the square of side 2, height 1 gives (0 + 4 / 2 * 1) / 4 = 0.5.
        return (below.areaBelow + widths / 2 * (height - below.height)) / whole;
    }
    return 1;
}

float Profile::heightOf(float share) const
{
    const float area = share * levels.back().areaBelow;
    for (size_t i = 1; i < levels.size(); ++i) {
        const Level &below = levels[i - 1], &above = levels[i];
        // Levels of equal height are passed over, as the slope would divide by their distance of
        // 0.
        if (area > above.areaBelow || above.height <= below.height)
            continue;
        // The width changes evenly, so the area grows with a square: width x + slope x^2 / 2 = rest.
        const float rest = std::max(area - below.areaBelow, 0.f), width = below.right - below.left;
        const float slope = (above.right - above.left - width) / (above.height - below.height);
        // Dividing by width + root, not by the slope, also serves straight sides. From a pointed
        // bottom with slope 1, a rest of 0.5 gives root 1 and a rise of 2 * 0.5 / (0 + 1) = 1.
        // With no rest both could be 0, hence the check below.
        const float root = std::sqrt(std::max(width * width + 2 * slope * rest, 0.f));
        return rest > 0 ? std::min(below.height + 2 * rest / (width + root), above.height) : below.height;
    }
    return levels.back().height;
}

}
