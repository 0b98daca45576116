// The liquids of a skeleton: where their surfaces lie, and what they fill.
#include "platform/skeleton/skeleton.h"

#include <algorithm>
#include <cmath>

using vestra::Vec2;
using vestra::Vertex;

namespace skeleton {

void Skeleton::updateVessel(size_t index)
{
    const Vessel& vessel = data->vessels[index];
    HeldVessel& held = vessels[index];
    held.level = bones[vessel.surface].y;
    const Bone::Transform& place = bones[vessel.bone].world;
    if (held.measuredUp == up && held.measuredAt == place)
        return;
    held.measuredUp = up;
    held.measuredAt = place;
    std::vector<Vec2> outline;
    for (Vec2 corner : vessel.outline)
        outline.push_back(place.apply(corner.x, corner.y));
    held.profile.measure(outline, up);
}

float Skeleton::heightOf(const Vessel& vessel, const HeldVessel& held, float level) const
{
    return held.profile.heightOf(vessel.upright.shareBelow(level));
}

// Level with the world, on the middle of the surface.
Bone::Transform Skeleton::surfaceOf(const HeldVessel& held, const Vessel& vessel) const
{
    const Vec2 right { up.y, -up.x };
    const float height = heightOf(vessel, held, held.level);
    const Profile::Chord chord = held.profile.chordAt(height);
    const Vec2 middle = right * ((chord.left + chord.right) / 2) + up * height;
    return { right.x, right.y, up.x, up.y, middle.x, middle.y };
}

Vec2 Skeleton::stretchOf(const HeldVessel& held, const Vessel& vessel) const
{
    const float height = heightOf(vessel, held, held.level);
    const Profile::Chord chord = held.profile.chordAt(height);
    const float wide = (chord.right - chord.left) / vessel.width;
    return { wide, vessel.depth > 0 ? curveOf(vessel, held, height) / vessel.depth : std::min(wide, 1.f) };
}

// Level with the world, on the lower lip, its x axis pointing away from the glass.
Bone::Transform Skeleton::spoutOf(const HeldVessel& held, const Vessel& vessel) const
{
    auto placed = [&](Vec2 point) { return held.measuredAt.apply(point.x, point.y); };
    Vec2 lip = placed(vessel.outline.front()), other = placed(vessel.outline.back());
    if (lip.dot(up) > other.dot(up))
        std::swap(lip, other);
    constexpr float reach = 20; // below the lip the spout begins to swell
    const float missing = lip.dot(up) - heightOf(vessel, held, held.level);
    const float size = held.level > vessel.upright.bottom() ? std::clamp(1 - missing / reach, 0.f, 1.f) : 0;
    const Vec2 right { up.y, -up.x };
    const float away = right.dot(lip - other) < 0 ? -size : size;
    return { right.x * away, right.y * away, up.x * size, up.y * size, lip.x, lip.y };
}

// How far the near edge of a level surface hangs below its ends.
float Skeleton::curveOf(const Vessel& vessel, const HeldVessel& held, float height) const
{
    const Profile::Chord chord = held.profile.chordAt(height);
    const float share = std::min((chord.right - chord.left) / vessel.width, 1.f);
    return std::min(vessel.depth * share, (height - held.profile.bottom()) / 2);
}

void Skeleton::placeLiquid(const Attachment& attachment, const HeldVessel& held, Vertex* out) const
{
    constexpr float soft = 1; // half of the soft edge
    const Vessel& vessel = data->vessels[attachment.vessel];
    const Vec2 along { up.y, -up.x };
    const float top = heightOf(vessel, held, std::min(attachment.to, held.level)) - soft;
    const float floor = held.profile.bottom(); // elsewhere the layer below covers its soft edge with this one
    const float bottom = std::min(std::max(heightOf(vessel, held, attachment.from) - 3 * soft, floor), top);

    auto addRow = [&](float height, float rise, bool withSides) {
        const Profile::Chord chord = held.profile.chordAt(height), above = held.profile.chordAt(height + soft);
        const float middle = (chord.left + chord.right) / 2, half = (chord.right - chord.left) / 2;
        const float curve = curveOf(vessel, held, height);
        // The flatter the glass lies, the longer the way across its soft edge.
        auto edgeOf = [&](float slope) { return std::min(std::clamp(std::abs(slope), soft, 6 * soft), half); };
        const float left = edgeOf(above.left - chord.left), right = edgeOf(above.right - chord.right);
        auto add = [&](float across, float down) {
            const Vec2 place = along * (middle + across) + up * (height + rise - down);
            out->x = place.x;
            out->y = place.y;
            ++out;
        };
        if (withSides)
            add(-half - left, 0);
        for (int column = 1; column < Attachment::columns; ++column) {
            const float across = Attachment::columnAt(column);
            add((half - (across < 0 ? left : right)) * across, curve * std::sqrt(std::max(1 - across * across, 0.f)));
        }
        if (withSides)
            add(half + right, 0);
    };
    for (int row = 0; row <= Attachment::rows; ++row)
        addRow(bottom + (top - bottom) * Attachment::rowAt(row), 0, true);
    addRow(top, 0, false);
    addRow(top, 2 * soft, false);
}

}
