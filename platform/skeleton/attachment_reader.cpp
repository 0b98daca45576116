/*
 * Builds an Attachment from its JSON description, in one of three forms: a net for liquid in a
 * vessel, a mesh of given points, or a plain rectangle. readAttachment finds the region in the
 * atlas and lets a short-lived reader fill in texture coordinates, triangles and, except for
 * liquids, the influences that tie points to bones. Lengths are multiplied by the scale while
 * reading, but texture coordinates are taken from unscaled picture pixels. Bad input ends in a
 * thrown Damaged.
 */
#include "platform/skeleton/reading.h"

using json11::Json;
using vestra::Vec2;

namespace skeleton {

// Cosine spacing puts the places closer together towards both ends: for last = 4 they are 0,
// 0.146, 0.5, 0.854 and 1. The table is built once for each value of last.
template <int last> static float spread(int i) // 0 to 1
{
    static const std::vector<float> places = [] {
        std::vector<float> places;
        for (int i = 0; i <= last; ++i)
            places.push_back((1 - std::cos(3.14159265f * static_cast<float>(i) / last)) / 2);
        return places;
    }();
    return places[i];
}

float Attachment::rowAt(int row) { return spread<rows>(row); }
// Takes columns 1 to columns - 1 and gives -1 to 1. The outermost columns, 0 and columns, are the
// soft edges and have no place in the table.
float Attachment::columnAt(int column) { return spread<columns - 2>(column - 1) * 2 - 1; }

namespace {

class AttachmentReader {
public:
    AttachmentReader(const SkeletonData& data, float scale, const Json& json, const AtlasRegion& region)
        : data(data)
        , scale(scale)
        , json(json)
        , region(region)
    {
        attachment.page = region.page;
    }

    // Moves the attachment out, so a reader serves for one call. A vessel takes precedence over
    // points when both are given.
    Attachment read(const std::string& name, int bone)
    {
        attachment.name = name;
        if (json["vessel"].is_string())
            addLiquid();
        else if (json["points"].is_array())
            addMesh(bone);
        else
            addPicture(bone);
        return std::move(attachment);
    }

private:
    void addPicture(int bone)
    {
        const float turn = vestra::degreesToRadians(number(json["rotation"])), cosine = std::cos(turn), sine = std::sin(turn);
        const Vec2 middle { number(json["x"]), number(json["y"]) };
        const vestra::Size visible = region.uprightSize(), &whole = region.untrimmedSize;
        // Corners run top left, top right, bottom right, bottom left, with y up; the triangles
        // below count on this order.
        for (Vec2 share : { Vec2 { -0.5f, 0.5f }, Vec2 { 0.5f, 0.5f }, Vec2 { 0.5f, -0.5f }, Vec2 { -0.5f, -0.5f } }) {
            const Vec2 corner = region.offset + Vec2 { share.x * visible.width, share.y * visible.height }; // from the middle
            // Scaling and turning happen about the middle of the untrimmed picture, so trimming
            // does not shift the result.
            const Vec2 scaled { corner.x * number(json["scaleX"], 1), corner.y * number(json["scaleY"], 1) };
            const Vec2 place = middle + Vec2 { scaled.x * cosine - scaled.y * sine, scaled.x * sine + scaled.y * cosine };
            const auto point = static_cast<uint16_t>(attachment.texCoords.size());
            attachment.influences.push_back({ point, static_cast<uint16_t>(bone), place.x * scale, place.y * scale, 1 });
            // The unscaled corner is turned back into pixels from the top left, y down. In a 100 x
            // 80 picture the corner (-25, 30) becomes (25, 10).
            attachment.texCoords.push_back(
                data.atlas->texCoord(region, { whole.width / 2 + corner.x, whole.height / 2 - corner.y }));
        }
        attachment.triangles = { 0, 1, 2, 2, 3, 0 };
    }

    void addMesh(int bone)
    {
        const Json::array &points = json["points"].array_items(), &uvs = json["uvs"].array_items();
        // The limit lets a point's index fit into 16 bits.
        if (points.size() > mostPoints || uvs.size() != points.size())
            throw Damaged("mesh \"" + attachment.name + "\" needs a pair of uvs for each point");
        for (size_t i = 0; i < points.size(); ++i) {
            const Json& point = points[i];
            const auto index = static_cast<uint16_t>(i);
            // A point is either a pair x, y that follows the slot's own bone, or a flat list of
            // bone name, x, y, weight, repeated for further bones.
            if (point[size_t(0)].is_number()) {
                attachment.influences.push_back({ index, static_cast<uint16_t>(bone), number(point[size_t(0)]) * scale,
                    number(point[size_t(1)]) * scale, 1 });
            }
            // Reading past the end of the array gives null, which is no string and ends the loop.
            // The offsets are scaled, the weight is not.
            for (size_t part = 0; point[part].is_string(); part += 4) {
                attachment.influences.push_back(
                    { index, static_cast<uint16_t>(indexOf(data.bones, point[part].string_value(), "bone")),
                        number(point[part + 1]) * scale, number(point[part + 2]) * scale, number(point[part + 3]) });
            }
            // The uvs are shares of the untrimmed picture, not of the page.
            attachment.texCoords.push_back(data.atlas->texCoord(region,
                { number(uvs[i][size_t(0)]) * region.untrimmedSize.width,
                    number(uvs[i][size_t(1)]) * region.untrimmedSize.height }));
        }
        for (const Json& corner : json["triangles"].array_items()) {
            const double index = corner.number_value();
            // The range is checked before the cast, which would otherwise wrap a large index to
            // some other point. Fractions are cut off.
            if (!(index >= 0 && index < static_cast<double>(points.size())))
                throw Damaged("mesh \"" + attachment.name + "\" has a triangle without points");
            attachment.triangles.push_back(static_cast<uint16_t>(index));
        }
        if (attachment.triangles.size() % 3 != 0)
            throw Damaged("mesh \"" + attachment.name + "\" has half a triangle");
        // Two bones, upper first. Skeleton::addTriangles leaves the mesh out unless the upper one
        // lies higher than the lower.
        if (const Json& hangs = json["hangs"]; hangs.is_array()) {
            attachment.upper = indexOf(data.bones, hangs[size_t(0)].string_value(), "bone");
            attachment.lower = indexOf(data.bones, hangs[size_t(1)].string_value(), "bone");
        }
    }

    // A net of fixed size, in which only the places of the points change. Its picture covers the whole vessel, so that the
    // shades of neighbouring layers meet.
    void addLiquid()
    {
        attachment.vessel = indexOf(data.vessels, json["vessel"].string_value(), "vessel");
        attachment.from = number(json["from"]) * scale;
        attachment.to = number(json["to"]) * scale;
        // The highest point of the outline belongs to the top of the picture, level 0 to its
        // bottom.
        float top = 0;
        for (Vec2 point : data.vessels[attachment.vessel].outline)
            top = std::max(top, point.y);
        const vestra::Size& size = region.untrimmedSize;
        auto add = [&](float right, float level) {
            // For a height of 200 and a top of 100, level 25 lies 150 pixels down. Staying a pixel
            // inside keeps the upper and lower border from fading, and the inner max keeps the
            // clamp's limits in order for tiny pictures.
            const float down = std::clamp(size.height * (1 - level / std::max(top, 1.f)), 1.f, std::max(size.height - 1, 1.f));
            attachment.texCoords.push_back(data.atlas->texCoord(region, { right, down }));
        };
        const float clear = -1, full = 1; // what lies beside a picture on its page is clear: the way to it is a soft edge
        // Each row has columns + 1 points: a clear one outside the left border, the inner ones
        // from 1 to width - 1, and a clear one on the right.
        for (int row = 0; row <= Attachment::rows; ++row) {
            const float level = attachment.from + (attachment.to - attachment.from) * Attachment::rowAt(row);
            add(clear, level);
            for (int column = 1; column < Attachment::columns; ++column)
                add(full + (size.width - 2 * full) * (Attachment::columnAt(column) + 1) / 2, level);
            add(size.width - clear, level);
        }
        // Two more rows of columns - 1 points, opaque and then clear, fade out the surface. Both
        // take their pixels at the left border, at the shade of the top level.
        for (float right : { full, clear }) { // along the upper edge
            for (int column = 1; column < Attachment::columns; ++column)
                add(right, attachment.to);
        }
        addNet(0, Attachment::rows, Attachment::columns);
        // Starts behind the points of the main net. Its rows lack the two edge points, hence two
        // columns fewer.
        addNet((Attachment::rows + 1) * (Attachment::columns + 1), 1, Attachment::columns - 2);
    }

    void addNet(int first, int rows, int columns)
    {
        const int next = columns + 1;
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                // Two triangles for a cell, sharing the diagonal from 1 to next and turning the
                // same way. With 4 columns, next is 5 and the first cell gives 0, 1, 5 and 6, 5,
                // 1.
                for (int step : { 0, 1, next, next + 1, next, 1 })
                    attachment.triangles.push_back(static_cast<uint16_t>(first + row * next + column + step));
            }
        }
    }

    const SkeletonData& data;
    const float scale;
    const Json& json;
    const AtlasRegion& region;
    Attachment attachment;
};

}

// All three forms need a region, so a missing atlas is reported like an unknown picture.
Attachment readAttachment(const SkeletonData& data, float scale, const std::string& name, const Json& source, int bone)
{
    const std::string& picture = source["region"].string_value();
    const AtlasRegion* region = data.atlas ? data.atlas->findRegion(picture) : nullptr;
    if (!region)
        throw Damaged("picture \"" + picture + "\" is unknown");
    return AttachmentReader(data, scale, source, *region).read(name, bone);
}

}
