/*
 * Draws a picture as a grid of three by three cells, so that the borders keep their width while
 * the middle takes up the rest. Changes of picture, size, insets or colour only mark the vertices
 * as dirty; draw() rebuilds them through updateVertices() once the node is visible. linesOf() does
 * the arithmetic for one axis and serves columns and rows alike. A frame must be held before
 * setInsets(), which measures against its original size.
 */
#include "platform/engine/draw/scale9_sprite.h"

#include "platform/engine/render/program.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

#include <algorithm>

namespace vestra {

Scale9Sprite* Scale9Sprite::create() { return createWith<Scale9Sprite>(&Scale9Sprite::init); }

Scale9Sprite* Scale9Sprite::create(const std::string& file)
{
    // Null when the file gives no texture, since setTexture() then leaves frame empty.
    Scale9Sprite* sprite = create();
    sprite->setTexture(file);
    return sprite->frame ? sprite : nullptr;
}

Scale9Sprite* Scale9Sprite::createWithSpriteFrame(SpriteFrame* frame, const Rect& insets)
{
    Scale9Sprite* sprite = create();
    // The frame goes first: setInsets() needs its original size to work out the right and bottom
    // borders.
    sprite->setSpriteFrame(frame);
    sprite->setInsets(insets);
    return sprite;
}

Scale9Sprite* Scale9Sprite::createWithFrameName(const std::string& name, const Rect& insets)
{
    SpriteFrame* known = SpriteFrameCache::getInstance()->getSpriteFrameByName(name);
    return known ? createWithSpriteFrame(known, insets) : nullptr;
}

Scale9Sprite::Scale9Sprite() { setAnchorPoint({ 0.5f, 0.5f }); }

// --- Picture ----------------------------------------------------------------------------------------------------------

void Scale9Sprite::setSpriteFrame(SpriteFrame* newFrame)
{
    if (!newFrame || !newFrame->getTexture())
        return;
    frame = newFrame;
    dirty = true;
    const bool premultiplied = frame->getTexture()->isPremultiplied();
    // Only the two standard alpha functions follow the texture. Any other blend function stays,
    // and opacityModifiesRGB with it.
    if (blend == BlendFunc::ALPHA_PREMULTIPLIED || blend == BlendFunc::ALPHA_NON_PREMULTIPLIED) {
        blend = premultiplied ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
        opacityModifiesRGB = premultiplied;
    }
    // Calls the base directly: the override would set sizeGiven, and later pictures could no
    // longer bring their own size.
    if (!sizeGiven)
        Node::setContentSize(frame->getOriginalSize());
}

void Scale9Sprite::setSpriteFrame(const std::string& name)
{
    if (name.empty())
        return;
    SpriteFrameCache& cache = *SpriteFrameCache::getInstance();
    setSpriteFrame(
        VestraConfig::getAutoAddSingleImage2Cache() ? cache.getFrameOrSingleImage(name) : cache.getSpriteFrameByName(name));
}

void Scale9Sprite::setTexture(const std::string& file)
{
    // A file that fails to load leaves the present picture in place.
    if (Texture2D* texture = Director::getInstance()->getTextureCache()->addImage(file))
        setSpriteFrame(SpriteFrame::create(texture, { {}, texture->getContentSize() }));
}

void Scale9Sprite::clearImage() { frame = nullptr; }

bool Scale9Sprite::onMergeFinished(const MergeResult& result)
{
    // Without a frame name there is nothing to look up, so the node keeps its picture and answers
    // false.
    if (!frame || frame->getName().empty())
        return false;
    // setSpriteFrame() may switch the blend function to suit the merged texture, so the present
    // one is put back afterwards.
    const BlendFunc kept = blend;
    setSpriteFrame(SpriteFrameCache::getInstance()->getSpriteFrameByName(frame->getName(), result.plists));
    blend = kept;
    return true;
}

// --- Sizes ------------------------------------------------------------------------------------------------------------

void Scale9Sprite::setContentSize(const Size& size)
{
    sizeGiven = true;
    dirty = true;
    Node::setContentSize(size);
}

Size Scale9Sprite::getOriginalSize() const { return frame ? frame->getOriginalSize() : Size(); }

void Scale9Sprite::setInset(float& inset, float points)
{
    inset = points;
    dirty = true;
}

// Turns the middle rectangle into four border widths. In a picture of 30 x 30, a middle at (10, 8)
// of size 12 x 10 gives left 10, top 8, right 30 - 22 = 8 and bottom 30 - 18 = 12.
void Scale9Sprite::setInsets(const Rect& middle)
{
    if (middle == Rect())
        return;
    const Size whole = getOriginalSize();
    left = middle.getMinX();
    top = middle.getMinY();
    right = whole.width - middle.getMaxX();
    bottom = whole.height - middle.getMaxY();
    dirty = true;
}

void Scale9Sprite::setOpacityModifyRGB(bool on)
{
    opacityModifiesRGB = on;
    dirty = true;
}

void Scale9Sprite::setCopyFlipXDir(int direction)
{
    copyFlipX = static_cast<int8_t>(std::clamp(direction, -1, 1));
    dirty = true;
}

void Scale9Sprite::setCopyFlipYDir(int direction)
{
    copyFlipY = static_cast<int8_t>(std::clamp(direction, -1, 1));
    dirty = true;
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

namespace {

// Along one side: where the four lines of the grid lie in the picture and where they are drawn.
struct Lines {
    std::array<float, 4> picture, drawn;
};

// A picture 30 long with borders of 10, drawn 100 long, has its lines at 0, 10, 20, 30 in the
// picture and at 0, 10, 90, 100 on screen: only the middle stretches.
Lines linesOf(float pictureLength, float drawnLength, float first, float last, float trimmedStart, float trimmedEnd)
{
    float drawnFirst = first, drawnLast = last;
    // Both borders shrink by the same factor until they just meet. Borders of 10 and 10 drawn 10
    // long become 5 and 5, and the middle gets no length. Without this the inner lines would
    // cross.
    if (first + last > drawnLength && first + last > 0) { // no room for the middle
        const float shrinking = drawnLength / (first + last);
        drawnFirst *= shrinking;
        drawnLast *= shrinking;
    }
    Lines lines { { 0, first, pictureLength - last, pictureLength }, { 0, drawnFirst, drawnLength - drawnLast, drawnLength } };

    // What was trimmed away is transparent: the grid shrinks to the rest, in the picture and where it is drawn.
    const Lines whole = lines;
    // Finds the section of the grid that holds the place and interpolates within it. It reads the
    // copy, because the loop below overwrites lines as it goes. Sections without length are passed
    // over, which also avoids dividing by zero.
    auto drawnAt = [&whole](float place) {
        for (int i = 0; i < 3; ++i) {
            const float length = whole.picture[i + 1] - whole.picture[i];
            if (place <= whole.picture[i + 1] && length > 0)
                return whole.drawn[i] + (place - whole.picture[i]) / length * (whole.drawn[i + 1] - whole.drawn[i]);
        }
        return whole.drawn[3];
    };
    for (int i = 0; i < 4; ++i) {
        // With borders of 10 in a picture of 30 drawn 100 long, and 5 trimmed from the start, the
        // first line moves from 0 to 5 and is drawn at 5. In the picture the lines then count from
        // the trimmed edge: 0, 5, 15, 25.
        const float place = std::clamp(whole.picture[i], trimmedStart, trimmedEnd);
        if (place != whole.picture[i])
            lines.drawn[i] = drawnAt(place);
        lines.picture[i] = place - trimmedStart;
    }
    return lines;
}

}

void Scale9Sprite::updateVertices()
{
    dirty = false;
    const Size whole = frame->getOriginalSize(), &size = getContentSize();
    const Rect& rect = frame->getRect();
    const bool thirds = left == 0 && top == 0 && right == 0 && bottom == 0;
    // The offset is the distance between the centres of the trimmed and the whole picture. Whole
    // width 40, trimmed width 30 and offset 2 give (40 - 30) / 2 + 2 = 7 empty on the left and 3
    // on the right.
    const float trimmedX = (whole.width - rect.size.width) / 2 + frame->getOffset().x;
    const float trimmedY = (whole.height - rect.size.height) / 2 + frame->getOffset().y;
    const Lines columns = linesOf(whole.width, size.width, thirds ? whole.width / 3 : left, thirds ? whole.width / 3 : right,
        trimmedX, trimmedX + rect.size.width);
    // Rows count upwards from the bottom, hence bottom before top here. The texture counts
    // downwards, so the loop below turns each row over before it looks up the texel.
    const Lines rows = linesOf(whole.height, size.height, thirds ? whole.height / 3 : bottom, thirds ? whole.height / 3 : top,
        trimmedY, trimmedY + rect.size.height);

    const uint8_t opacity = getDisplayedOpacity();
    const Color3B& shown = getDisplayedColor();
    // Integer arithmetic rounds down: 200 at opacity 128 becomes 100.
    auto channel = [&](uint8_t value) { return static_cast<uint8_t>(opacityModifiesRGB ? value * opacity / 255 : value); };
    const Color4B color { channel(shown.r), channel(shown.g), channel(shown.b), opacity };

    const Texture2D& texture = *frame->getTexture();
    for (int i = 0; i < 16; ++i) {
        const int column = i % 4, row = i / 4;
        const float across = columns.picture[column], down = rect.size.height - rows.picture[row];
        // A rotated frame lies on its side, turned clockwise.
        const Vec2 texel = rect.origin + (frame->isRotated() ? Vec2 { rect.size.height - down, across } : Vec2 { across, down });
        Vertex& vertex = vertices[i];
        vertex.x = columns.drawn[column];
        vertex.y = rows.drawn[row];
        vertex.color = color;
        vertex.texCoord = { texel.x / texture.getPixelWidth(), texel.y / texture.getPixelHeight() };
    }
}

void Scale9Sprite::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    // Two triangles for each of the nine cells, built once and shared by all sprites. The cell in
    // row 1, column 2 starts at vertex 6 and uses 6, 7, 10 and 10, 7, 11.
    static const std::array<uint16_t, 54> indices = [] {
        std::array<uint16_t, 54> grid;
        size_t next = 0;
        for (int row = 0; row < 3; ++row) {
            for (int column = 0; column < 3; ++column) {
                const int start = row * 4 + column;
                for (int corner : { start, start + 1, start + 4, start + 4, start + 1, start + 5 })
                    grid[next++] = static_cast<uint16_t>(corner);
            }
        }
        return grid;
    }();
    if (!frame || !renderer->checkVisibility(transform, getContentSize()))
        return;
    if (dirty)
        updateVertices();
    // The command gets pointers to the member array and the static indices, not to anything local
    // to this call.
    command.init(getGlobalZOrder(), frame->getTexture(), getProgramState(), blend,
        { vertices.data(), const_cast<uint16_t*>(indices.data()), 16, 54 }, transform, flags);
    renderer->addCommand(&command);
}

}
