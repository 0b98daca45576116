/*
 * Stores one slot of a baked animation as lists of successive values, with a byte of change bits
 * for each frame, and plays it back. While recording, each frame is started first and then filled
 * by bakeFrameInfo, which appends a value just when it differs from the last one. finishBake sums
 * the bits up, so that each frame knows its place in each list. The getters go from the frame
 * through infoOf to that place, and getTriangles turns the values into vertices, with calUV
 * fitting texture coordinates to another skin.
 */
#include "src/spine_bake/slot_bake_model.h"

#include <algorithm>
#include <cmath>

using vestra::Color4B;
using vestra::Tex2F;
using vestra::Vec2;
using vestra::Vertex;

namespace {

// Null for a place outside the list: of an empty list, or in a damaged file.
template <typename T> const T* valueAt(const std::vector<T>& values, int place)
{
    return place >= 0 && static_cast<size_t>(place) < values.size() ? &values[place] : nullptr;
}

int at(const BakeFrameInfo& frame, BakeBit bit) { return frame[static_cast<size_t>(bit)]; }

// Stored files depend on it: only the first, the last and the middle entry count.
template <typename T, typename Same> bool sameBySamples(const std::vector<T>& a, const std::vector<T>& b, Same same)
{
    // Of four entries, 0, 2 and 3 are compared; a difference in entry 1 alone goes unnoticed.
    return a.size() == b.size()
        && (a.empty() || (same(a.front(), b.front()) && same(a.back(), b.back()) && same(a[a.size() / 2], b[b.size() / 2])));
}

bool sameTexCoord(const Tex2F& a, const Tex2F& b) { return a.u == b.u && a.v == b.v; }

int truncated(float value) // to the nearest int that there is
{
    // The greatest float below 2 to the power of 31. Converting a larger one to int would be
    // undefined, and so would NaN. The cast drops fractions toward zero: -2.7 becomes -2.
    constexpr float most = 2147483520;
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, -most, most));
}

}

// Empty when getTriangles found no usable indices. The index pointer leads into the slot's own
// list, so the slot has to outlive the result; the cast is there because Triangles takes a pointer
// to non-const.
vestra::Triangles BKAE_FRAME_PLAY::triangles(Vertex* from) const
{
    if (!indices || !from)
        return {};
    return { from, const_cast<uint16_t*>(indices->data()), vertCount, static_cast<uint32_t>(indices->size()) };
}

// --- Recording --------------------------------------------------------------------------------------------------------

void KivSlotBakeModel::startBakeOneFrame() { frameChanges.push_back(0); }

void KivSlotBakeModel::bakeFrameSkip()
{
    // Bit 0 is the skip mark that getFrameSkip reads.
    if (!frameChanges.empty())
        frameChanges.back() |= 1;
}

// The first value stands there from the first frame on, so it is no change.
template <typename T, typename Same> void KivSlotBakeModel::record(std::vector<T>& values, T value, BakeBit bit, Same same)
{
    // Compared with the last value alone, so A, B, A takes three entries. For A, A, B in three
    // frames the list is A, B and the change bits are 0, 0, 1. The frame must have been started,
    // or the change has no byte to be marked in.
    if (!values.empty() && same(values.back(), value))
        return;
    if (!values.empty() && !frameChanges.empty())
        frameChanges.back() |= 1 << static_cast<int>(bit);
    values.push_back(std::move(value));
}

void KivSlotBakeModel::bakeFrameInfo(const std::string& attachmentName, const std::string& newTextureName,
    vestra::Texture2D* texture, const vestra::BlendFunc& blend, const vestra::Triangles& triangles)
{
    textureName = newTextureName;
    // Has to be settled before _setTriangles, which records texture coordinates and indices just
    // for a changed attachment.
    attachmentChanged = attachmentName != attachment;
    if (attachmentChanged) {
        attachment = attachmentName;
        record(textures, vestra::RefPtr<vestra::Texture2D>(texture), BakeBit::Texture,
            [](const auto& a, const auto& b) { return a.get() == b.get(); });
    }
    record(blends, blend, BakeBit::Blend, std::equal_to<>());
    _setTriangles(triangles);
}

void KivSlotBakeModel::_setTriangles(const vestra::Triangles& triangles)
{
    BakePositions places;
    BakeTexCoords coordinates;
    for (uint32_t i = 0; i < triangles.vertCount; ++i) {
        const Vertex& vertex = triangles.verts[i];
        // Positions are kept in whole units, so a move from 10.2 to 10.9 counts as no change and
        // costs no entry.
        const int x = truncated(vertex.x), y = truncated(vertex.y);
        maxX = std::max(maxX, x);
        maxY = std::max(maxY, y);
        minX = std::min(minX, x);
        minY = std::min(minY, y);
        places.push_back({ static_cast<int16_t>(x), static_cast<int16_t>(y) });
        coordinates.push_back(vertex.texCoord);
    }
    // Recorded even without vertices: an empty set is how a frame hides the slot. Colour and alpha
    // then keep their last values.
    record(positions, std::move(places), BakeBit::Positions, std::equal_to<>());
    if (triangles.vertCount > 0) { // all vertices of a slot have one colour
        const Color4B& color = triangles.verts[0].color;
        record(colors, { color.r, color.g, color.b }, BakeBit::Color, std::equal_to<>());
        record(alphas, color.a, BakeBit::Alpha, std::equal_to<>());
    }
    if (!attachmentChanged)
        return;
    record(texCoords, std::move(coordinates), BakeBit::TexCoords,
        [](const BakeTexCoords& a, const BakeTexCoords& b) { return sameBySamples(a, b, sameTexCoord); });
    record(indices, BakeIndices(triangles.indices, triangles.indices + triangles.indexCount), BakeBit::Indices,
        [](const BakeIndices& a, const BakeIndices& b) { return sameBySamples(a, b, std::equal_to<>()); });
}

// Call it after the last frame; a slot that never got a texture is not drawable.
void KivSlotBakeModel::finishBake()
{
    finished = true;
    drawable = !textures.empty();
    initBakeFrameInfos();
}

// --- Frames -----------------------------------------------------------------------------------------------------------

void KivSlotBakeModel::initBakeFrameInfos()
{
    BakeFrameInfo counts {};
    frames.reserve(frameChanges.size());
    for (uint8_t changes : frameChanges) {
        // A running sum of changes is the place in the value list, as the first value counts as no
        // change: bits 0, 1, 0, 1 give places 0, 1, 1, 2.
        for (size_t bit = 0; bit < counts.size(); ++bit)
            counts[bit] += changes >> bit & 1;
        frames.push_back(counts);
    }
    highestIndices.clear();
    // One entry for each index list, at the same place, so that getTriangles can check a list
    // without walking through it.
    for (const BakeIndices& list : indices)
        highestIndices.push_back(list.empty() ? 0 : *std::max_element(list.begin(), list.end()));
}

bool KivSlotBakeModel::isSound() const
{
    const BakeFrameInfo last = frames.empty() ? BakeFrameInfo {} : frames.back();
    // Counts never fall from frame to frame, so the last frame has the highest. A count of 2 needs
    // at least three entries; 0 passes even for an empty list, which valueAt answers with null.
    auto reaches = [&](BakeBit bit, size_t size) { return at(last, bit) == 0 || at(last, bit) < static_cast<int>(size); };
    return reaches(BakeBit::Positions, positions.size()) && reaches(BakeBit::TexCoords, texCoords.size())
        && reaches(BakeBit::Indices, indices.size()) && reaches(BakeBit::Blend, blends.size())
        && reaches(BakeBit::Color, colors.size()) && reaches(BakeBit::Alpha, alphas.size());
}

const BakeFrameInfo& KivSlotBakeModel::infoOf(int frame) const
{
    static const BakeFrameInfo none {};
    // Frames count from 1. Frame 0 gives the first and anything past the end the last, so callers
    // may ask for frame - 1 without a check.
    return frames.empty() ? none : frames[std::clamp(frame, 1, static_cast<int>(frames.size())) - 1];
}

bool KivSlotBakeModel::getFrameSkip(int frame) const
{
    return !frameChanges.empty() && frameChanges[std::clamp(frame, 1, static_cast<int>(frameChanges.size())) - 1] & 1;
}

void KivSlotBakeModel::setFrameSkip(int frame, BKAE_FRAME_PLAY& record) const
{
    // Stops one below the number of frames: with 20 frames the counter ends at 19.
    if (getFrameSkip(frame))
        record.skipCounter = std::min(record.skipCounter + 1, static_cast<int>(frameChanges.size()) - 1);
}

vestra::Texture2D* KivSlotBakeModel::getTexture(int frame) const
{
    // A single texture serves all frames, whatever the count says. With several, a place outside
    // the list gives null.
    const auto* texture = valueAt(textures, textures.size() == 1 ? 0 : at(infoOf(frame), BakeBit::Texture));
    return texture ? texture->get() : nullptr;
}

vestra::BlendFunc KivSlotBakeModel::getBlendFunc(int frame) const
{
    const auto* blend = valueAt(blends, blends.size() == 1 ? 0 : at(infoOf(frame), BakeBit::Blend));
    return blend ? *blend : vestra::BlendFunc::ALPHA_PREMULTIPLIED;
}

bool KivSlotBakeModel::isUVChange(int frame) const
{
    // Frame 1 has nothing before it. Past the end both lookups clamp to the last frame, so no
    // change is reported there.
    return frame >= 2 && texCoords.size() != 1
        && at(infoOf(frame), BakeBit::TexCoords) != at(infoOf(frame - 1), BakeBit::TexCoords);
}

// The largest set of any frame: a buffer of this size holds whatever getTriangles writes.
int KivSlotBakeModel::getVertCount() const
{
    size_t most = 0;
    for (const BakePositions& set : positions)
        most = std::max(most, set.size());
    return static_cast<int>(most);
}

// --- Triangles --------------------------------------------------------------------------------------------------------

void KivSlotBakeModel::initBKAE_FRAME_PLAY(BKAE_FRAME_PLAY& record) const
{
    record = {};
    record.slotName = name;
    // Colour before alpha, because assigning the colour replaces all four channels.
    if (!colors.empty())
        record.color = Color4B(colors[0]);
    if (!alphas.empty())
        record.color.a = alphas[0];
}

// Writes into the caller's vertices, which need room for this frame's set. Texture coordinates and
// colours that cannot change are written just while valuesValid is false, so the same buffer must
// come back on each call; after a change of buffer or skin the flag has to be cleared.
void KivSlotBakeModel::getTriangles(int frame, BKAE_FRAME_PLAY& record, const Vec2& offset, float fraction, Vertex* vertices,
    bool interpolate, const KivSkinInfo& skin) const
{
    const BakeFrameInfo &info = infoOf(frame), &before = infoOf(frame - 1);
    const BakePositions* places = valueAt(positions, at(info, BakeBit::Positions));
    const size_t count = places ? places->size() : 0;
    record.vertCount = static_cast<uint32_t>(count);

    const BakePositions* start = nullptr;
    // Blending runs from the previous frame to this one and is pointless if both use the same set.
    // Fraction 0 takes this frame as it is.
    if (frame > 1 && fraction != 0 && interpolate && at(before, BakeBit::Positions) != at(info, BakeBit::Positions))
        start = valueAt(positions, at(before, BakeBit::Positions));
    // Sets of different size cannot be paired, so they jump to the new positions. Otherwise x from
    // 10 to 20 at fraction 0.25 with offset 100 gives 112.5.
    if (start && start->size() == count) {
        for (size_t i = 0; i < count; ++i) {
            const BAKE_POS_INT from = (*start)[i], to = (*places)[i];
            vertices[i].x = offset.x + static_cast<float>(from.x) + static_cast<float>(to.x - from.x) * fraction;
            vertices[i].y = offset.y + static_cast<float>(from.y) + static_cast<float>(to.y - from.y) * fraction;
        }
    } else {
        for (size_t i = 0; i < count; ++i) {
            vertices[i].x = offset.x + static_cast<float>((*places)[i].x);
            vertices[i].y = offset.y + static_cast<float>((*places)[i].y);
        }
    }

    if (!record.valuesValid || texCoords.size() > 1) {
        std::vector<BakeTexCoords> placed;
        const BakeTexCoords* coordinates = valueAt(texCoords, at(info, BakeBit::TexCoords));
        if (!skin.frameName.empty() && !texCoords.empty()) {
            // calUV looks at the first set alone, so a skinned slot shows the same coordinates in
            // all frames. It needs at least one set, hence the test before; placed keeps the
            // result alive for the pointer.
            placed = calUV(texCoords, skin);
            coordinates = &placed[0];
        }
        for (size_t i = 0; coordinates && i < std::min(count, coordinates->size()); ++i)
            vertices[i].texCoord = (*coordinates)[i];
    }

    const int list = at(info, BakeBit::Indices);
    const uint16_t* highest = valueAt(highestIndices, list);
    // An index past the vertices would read outside the buffer. With 4 vertices a highest index of
    // 3 is accepted; with 4 the pointer becomes null and triangles() returns nothing.
    record.indices = highest && *highest < count ? &indices[list] : nullptr;

    if (!record.valuesValid || alphas.size() > 1 || colors.size() > 1) {
        if (const auto* color = valueAt(colors, at(info, BakeBit::Color)))
            record.color = Color4B(*color, record.color.a);
        // Without recorded alphas the record keeps the alpha it had.
        if (const uint8_t* alpha = valueAt(alphas, at(info, BakeBit::Alpha)))
            record.color.a = *alpha;
        for (size_t i = 0; i < count; ++i)
            vertices[i].color = record.color;
    }
    record.valuesValid = true;
}

void KivSlotBakeModel::getTriangles(int frame, BKAE_FRAME_PLAY& record) const
{
    const BakePositions* places = valueAt(positions, at(infoOf(frame), BakeBit::Positions));
    const size_t count = places ? places->size() : 0;
    // Resizing wipes the vertices, so coordinates and colours have to be written anew even if they
    // never change.
    if (record.vertices.size() != count) {
        record.vertices.assign(count, {});
        record.valuesValid = false;
    }
    getTriangles(frame, record, {}, 0, record.vertices.data(), false, {});
}

// --- Skins ------------------------------------------------------------------------------------------------------------

std::vector<BakeTexCoords> calUV(const std::vector<BakeTexCoords>& sets, const KivSkinInfo& skin)
{
    const Vec2 &first = skin.firstCorner, &second = skin.secondCorner;
    BakeTexCoords result = sets[0];
    if (result.size() == 4) {
        result = { { second.x, second.y }, { first.x, second.y }, { first.x, first.y }, { second.x, first.y } };
        return { result };
    }

    const Vec2 part { skin.rectSize.x / skin.textureSize.x, skin.rectSize.y / skin.textureSize.y };
    // A missing size becomes 1, so that fromPixels does not divide by zero.
    const Vec2 size { skin.rectSize.x > 0 ? skin.rectSize.x : 1, skin.rectSize.y > 0 ? skin.rectSize.y : 1 };
    auto isInside = [&](Tex2F place) {
        constexpr float margin = 0.001f;
        return place.u >= first.x - margin && place.u <= second.x + margin && place.v >= first.y - margin
            && place.v <= second.y + margin;
    };
    // With a rectangle 64 wide in a texture of 256, starting at 0.5, a stored share of 0.5 becomes
    // 0.5 + 0.5 * 0.25 = 0.625. As pixels, 32 is first divided by 64 and ends at the same place.
    auto fromShare = [&](Tex2F stored) { return Tex2F { first.x + stored.u * part.x, first.y + stored.v * part.y }; };
    auto fromPixels = [&](Tex2F stored) { return fromShare({ stored.u / size.x, stored.v / size.y }); };

    int asTheyAre = 0, shares = 0, pixels = 0;
    for (Tex2F stored : result) {
        asTheyAre += isInside(stored);
        shares += isInside(fromShare(stored));
        // Values up to 1 would nearly always land inside when read as pixels, so a point votes for
        // pixels just if one coordinate exceeds 1.
        pixels += (stored.u > 1 || stored.v > 1) && isInside(fromPixels(stored));
    }
    // Pixels win a tie, while shares need more points than the unchanged reading. With votes of 2
    // unchanged, 6 shares and 0 pixels, the set is converted from shares; at 6 to 6 it stays as
    // stored.
    if (pixels >= 1 && pixels >= asTheyAre && pixels >= shares)
        std::transform(result.begin(), result.end(), result.begin(), fromPixels);
    else if (shares > asTheyAre)
        std::transform(result.begin(), result.end(), result.begin(), fromShare);
    return { result };
}
