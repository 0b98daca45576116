// The part of Label that makes quads of the laid-out text.
#include "platform/engine/render/program.h"
#include "platform/engine/text/bitmap_font.h"
#include "platform/engine/text/label.h"
#include "platform/engine/text/vector_font.h"

#include <cmath>

namespace vestra {

void Label::setTextColor(const Color4B& value)
{
    // The colour is painted into the corners of the quads, so a new one takes effect when they are
    // built anew at the next draw. The layout stays as it is.
    textColor = value;
    quadsDirty = true;
}

void Label::setOutline(const Color4B& value, int width)
{
    outlineColor = value;
    outlineWidth = width;
    quadsDirty = true;
}

void Label::setBlendFunc(const BlendFunc& value)
{
    blend = value;
    quadsDirty = true;
}

void Label::draw(Renderer* renderer, const Mat4& transform, uint32_t)
{
    // Kept in the label because delayDraw gets no transform and still has to place the text where
    // this call wanted it.
    drawTransform = transform;
    if (delayDrawEnabled())
        waitingRenderer = renderer;
    else
        addCommands(renderer);
}

void Label::delayDraw()
{
    if (waitingRenderer)
        addCommands(waitingRenderer);
    // Without this, a second delayDraw with no draw before it would add the same commands again.
    waitingRenderer = nullptr;
}

// Plain transparency is right for every font, whichever way its pictures hold their colours.
static BlendFunc blendFor(const BlendFunc& wanted, const Texture2D& texture)
{
    // A blend function other than the two plain ones is kept as it is. The plain ones give way to
    // the one that suits the texture, so batches of one label may differ here.
    if (wanted != BlendFunc::ALPHA_PREMULTIPLIED && wanted != BlendFunc::ALPHA_NON_PREMULTIPLIED)
        return wanted;
    return texture.isPremultiplied() ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
}

void Label::addCommands(Renderer* renderer)
{
    if (quadsDirty)
        buildQuads();
    for (Batch& batch : batches) {
        ProgramState* state = getProgramState() ? getProgramState() : ProgramState::shared(Program::textured);
        // The command gets the address of the batch's quads, and the renderer that of the command.
        // Batches therefore stay in a deque, where adding one doesn't move the others.
        batch.command.init(getGlobalZOrder(), batch.texture, state, blendFor(blend, *batch.texture), batch.quads.data(),
            batch.quads.size(), drawTransform, 0);
        renderer->addCommand(&batch.command);
    }
}

void Label::buildQuads()
{
    // The batches are drawn in the order in which they are added here, so the outline must come
    // before the letters.
    batches.clear();
    quadsDirty = false;
    // White leaves the colours of the font's pictures alone; only the node's own colour and
    // opacity act on them.
    if (bitmapAtlas)
        addText(Color4B::WHITE, 0);
    if (vectorFont && outlineWidth > 0)
        addText(outlineColor, outlineWidth); // below all letters
    if (vectorFont)
        addText(textColor, 0);
}

// Only the opacity remains of what the quad was painted with.
static void keepOwnColors(Quad& quad)
{
    // For glyphs that bring their own colours. Equal channels dim the picture without tinting it:
    // an opacity of 128 gives 128 four times.
    const uint8_t alpha = quad.tl.color.a;
    quad.tl.color = quad.tr.color = quad.bl.color = quad.br.color = { alpha, alpha, alpha, alpha };
}

void Label::addText(const Color4B& color, int outline)
{
    FontAtlas* font = atlas();
    float scale = glyphScale();
    // Letters must not join a batch of the outline, even on the same texture, or some would be
    // drawn below outlines of later batches. So the search for a batch begins here.
    size_t firstBatch = batches.size();
    for (const TextLine& line : layout.lines) {
        float pen = line.x;
        for (char32_t code : line.text) {
            Glyph glyph;
            bool found = vectorFont ? vectorFont->getGlyph(code, outline, glyph) : bitmapAtlas->getGlyph(code, glyph);
            // A character without a picture, such as a space, gets no quad, but still moves the
            // pen below.
            Texture2D* texture = found && glyph.width > 0 && glyph.height > 0 ? font->getTexture(glyph.page) : nullptr;
            if (texture) {
                Batch& batch = batchOf(texture, firstBatch);
                batch.quads.push_back(quadOf(glyph, *texture, { pen, line.top }, scale));
                paint(batch.quads.back(), color, *texture);
                if (glyph.colored)
                    keepOwnColors(batch.quads.back());
            }
            pen += font->getAdvance(code) * scale;
        }
    }
}

Label::Batch& Label::batchOf(Texture2D* texture, size_t first)
{
    for (size_t i = first; i < batches.size(); i++) {
        if (batches[i].texture == texture)
            return batches[i];
    }
    Batch& batch = batches.emplace_back();
    batch.texture = texture;
    return batch;
}

Quad Label::quadOf(const Glyph& glyph, const Texture2D& texture, Vec2 pen, float scale)
{
    // The pen is at the line's upper left corner and y points up, so offsetY leads down. With the
    // pen at (10, 40), offsets 2 and 5 and scale 0.5, the corner is at (11, 37.5).
    float left = pen.x + glyph.offsetX * scale, top = pen.y - glyph.offsetY * scale;
    if (scale == 1) { // whole pixels are sharp
        left = std::round(left);
        top = std::round(top);
    }
    float right = left + glyph.width * scale, bottom = top - glyph.height * scale;

    Quad quad;
    auto corner = [&](Vertex& vertex, float x, float y, float u, float v) {
        vertex.x = x;
        vertex.y = y;
        vertex.texCoord = { u / static_cast<float>(texture.getPixelWidth()), v / static_cast<float>(texture.getPixelHeight()) };
    };
    float u = glyph.U, v = glyph.V;
    // Width and height are those of the upright letter, so in the texture they change places. With
    // U 100, V 50, width 20 and height 30 the picture covers 30 by 20 pixels, and the letter's
    // upper left corner is found at (130, 50).
    if (glyph.rotated) { // stored turned clockwise: the upper edge stands on the right
        corner(quad.tl, left, top, u + glyph.height, v);
        corner(quad.tr, right, top, u + glyph.height, v + glyph.width);
        corner(quad.bl, left, bottom, u, v);
        corner(quad.br, right, bottom, u, v + glyph.width);
    } else {
        corner(quad.tl, left, top, u, v);
        corner(quad.tr, right, top, u + glyph.width, v);
        corner(quad.bl, left, bottom, u, v + glyph.height);
        corner(quad.br, right, bottom, u + glyph.width, v + glyph.height);
    }
    return quad;
}

void Label::paint(Quad& quad, Color4B color, const Texture2D& texture) const
{
    Color3B tint = getDisplayedColor();
    unsigned alpha = color.a * getDisplayedOpacity() / 255;
    // Premultiplied textures need the colour multiplied by the opacity too. Red 200 with a white
    // tint and alpha 128 becomes 200 * 255 * 128 / 65025 = 100; for other textures it stays 200.
    unsigned strength = texture.isPremultiplied() ? alpha : 255;
    auto channel = [&](unsigned value, unsigned factor) { return static_cast<uint8_t>(value * factor * strength / (255 * 255)); };
    color = { channel(color.r, tint.r), channel(color.g, tint.g), channel(color.b, tint.b), static_cast<uint8_t>(alpha) };
    quad.tl.color = quad.tr.color = quad.bl.color = quad.br.color = color;
}

}
