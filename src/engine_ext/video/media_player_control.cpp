/*
 * Draws white icons into one texture and shows them on buttons whose icon grows while pressed.
 * frameOf draws the texture when there is none and cuts a frame out of it. create turns such a
 * frame, or another one, into the centred sprite of a button. That sprite also gives the button
 * its size, and the press callbacks scale it.
 */
#include "src/engine_ext/video/media_player_control.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/draw_node.h"
#include "platform/engine/draw/render_texture.h"
#include "platform/engine/scene/director.h"

#include <bit>

namespace vestra {

// --- Icons ------------------------------------------------------------------------------------------------------------

namespace {

// Six icons need 6 * 64 + 5 * 10 + 2 * 2 = 438 pixels, which drawIcons rounds up to a width of
// 512. The gap keeps the knob, which fills its whole cell, apart from the icon beside it.
constexpr int side = 64, gap = 10, border = 2, textureHeight = 128;
constexpr float zoomTime = 0.05f;

RefPtr<Texture2D> icons;

// A direction of -1 turns the arms towards the centre, 1 away from it. With distance 26 they run
// from 26 back to 6, with distance 4 from 4 out to 24.
void drawCorners(DrawNode* node, const Vec2& centre, float distance, float direction)
{
    constexpr float length = 20, thickness = 6;
    for (float x : { -1.f, 1.f }) {
        for (float y : { -1.f, 1.f }) {
            const Vec2 corner = centre + Vec2 { x, y } * distance;
            const Vec2 along { x * direction, y * direction };
            node->solidRect(corner, corner + Vec2 { along.x * length, along.y * thickness }, Color4F::WHITE);
            node->solidRect(corner, corner + Vec2 { along.x * thickness, along.y * length }, Color4F::WHITE);
        }
    }
}

void drawIcon(DrawNode* node, int icon, const Vec2& c)
{
    const Color4F& white = Color4F::WHITE;
    switch (icon) {
    case MediaPlayerControl::Play:
        return node->solidTriangle(c + Vec2 { -16, 16 }, c + Vec2 { 16, 0 }, c + Vec2 { -16, -16 }, white);
    case MediaPlayerControl::Stop: return node->solidRect(c + Vec2 { -16, -16 }, c + Vec2 { 16, 16 }, white);
    case MediaPlayerControl::Pause:
        node->solidRect(c + Vec2 { -9, -16 }, c + Vec2 { -3, 16 }, white);
        return node->solidRect(c + Vec2 { 3, -16 }, c + Vec2 { 9, 16 }, white);
    case MediaPlayerControl::FullScreen: return drawCorners(node, c, 26, -1);
    case MediaPlayerControl::ExitFullScreen: return drawCorners(node, c, 4, 1);
    case MediaPlayerControl::Knob: return node->solidCircle(c, 32, 180, white);
    }
}

RefPtr<Texture2D> drawIcons()
{
    constexpr int count = MediaPlayerControl::IconCount;
    const int width = static_cast<int>(std::bit_ceil(unsigned(count * side + (count - 1) * gap + 2 * border)));
    const RefPtr<DrawNode> node = DrawNode::create(2);
    // Drawing counts y from the bottom, frames from the top: a centre at 128 - 2 - 32 = 94 puts
    // the cell's upper edge 2 pixels below the top, where frameOf cuts.
    for (int i = 0; i < count; ++i)
        drawIcon(node, i, { border + i * (side + gap) + side / 2.f, textureHeight - border - side / 2.f });

    const RefPtr<RenderTexture> target = RenderTexture::create(width, textureHeight);
    target->beginWithClear(0, 0, 0, 0);
    node->visit();
    target->end();
    // The drawing has to be carried out before readImage fetches the pixels.
    Director::getInstance()->getRenderer()->render();

    auto texture = makeRef<Texture2D>(); // with its first row on top, as frames count
    texture->load(*target->readImage());
    return texture;
}

}

RefPtr<SpriteFrame> MediaPlayerControl::frameOf(Icon icon)
{
    if (!icons)
        icons = drawIcons();
    return SpriteFrame::create(icons, Rect(border + icon * (side + gap), border, side, side));
}

void MediaPlayerControl::releaseUnusedIcons()
{
    // A count of one is the reference held here, so no frame or sprite uses the texture. The next
    // frameOf draws it again.
    if (icons && icons->getReferenceCount() == 1)
        icons = nullptr;
}

// --- The button -------------------------------------------------------------------------------------------------------

MediaPlayerControl* MediaPlayerControl::create(SpriteFrame* frame)
{
    auto* control = vestra::adoptForFrame(new MediaPlayerControl);
    return control->init(frame) ? control : nullptr;
}

bool MediaPlayerControl::init(SpriteFrame* frame)
{
    if (!Button::init())
        return false;
    // Without a frame this is a plain button, so the overrides below check icon first.
    if (!frame)
        return true;
    icon = Sprite::createWithSpriteFrame(frame);
    icon->setAnchorPoint({ 0.5f, 0.5f });
    addProtectedChild(icon, -2);
    updateSize();
    return true;
}

Size MediaPlayerControl::getVirtualRendererSize() const
{
    if (isUnifySizeEnabled())
        return getNormalSize();
    // A normal texture takes precedence over the icon here, but not when sizes are unified.
    return icon && !hasNormalTexture() ? icon->getContentSize() : Button::getVirtualRendererSize();
}

Size MediaPlayerControl::getNormalSize() const { return icon ? icon->getContentSize() : Button::getNormalSize(); }

void MediaPlayerControl::onSizeChanged()
{
    Button::onSizeChanged();
    if (icon)
        icon->setPosition(getContentSize().width / 2, getContentSize().height / 2);
}

// The caller makes sure that there is an icon. Stopping the running zoom keeps a quick press and
// release from scaling against each other.
void MediaPlayerControl::zoomIcon(float scale)
{
    icon->stopAllActions();
    icon->runAction(ScaleTo::create(zoomTime, scale));
}

void MediaPlayerControl::onPressStateChangedToPressed()
{
    if (icon)
        zoomIcon(1 + getZoomScale());
}

void MediaPlayerControl::onPressStateChangedToNormal()
{
    if (!icon)
        return;
    if (isUnifySizeEnabled())
        return zoomIcon(1);
    icon->stopAllActions();
    icon->setScale(1);
}

void MediaPlayerControl::onPressStateChangedToDisabled()
{
    if (icon)
        icon->setScale(1);
}

}
