/*
 * Shows a texture, or a rectangle of one, as a single quad. All ways of setting a picture end in
 * showPicture(), which stores the rectangle, offset and untrimmed size and marks the geometry as
 * dirty. draw() then does only the work that is due, in a fixed order: material, geometry, colour,
 * placing the corners, visibility test, command. The corners live in the command itself and are
 * already transformed, so they stay valid from frame to frame until a flag or a changed transform
 * calls for new ones.
 */
#include "platform/engine/draw/sprite.h"

#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/render/custom_material.h"
#include "platform/engine/render/program.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

#include <algorithm>

namespace vestra {

namespace {

TextureCache& textureCache() { return *Director::getInstance()->getTextureCache(); }

Rect wholeOf(const Texture2D& texture) { return { {}, texture.getContentSize() }; }

}

// --- Making -----------------------------------------------------------------------------------------------------------

Sprite* Sprite::create() { return createWith<Sprite>(&Sprite::init); }

Sprite* Sprite::create(const std::string& file) { return createWith<Sprite>(&Sprite::initWithFile, file); }

Sprite* Sprite::create(Texture2D* texture)
{
    Sprite* sprite = create();
    sprite->setTexture(texture);
    return sprite;
}

Sprite* Sprite::create(Texture2D* texture, const Rect& rect)
{
    Sprite* sprite = create(texture);
    // Has to follow setTexture(), which selects the whole texture and would undo the rectangle.
    sprite->setTextureRect(rect);
    return sprite;
}

Sprite* Sprite::createWithSpriteFrame(SpriteFrame* frame)
{
    Sprite* sprite = create();
    sprite->setSpriteFrame(frame);
    return sprite;
}

Sprite* Sprite::createWithFrameName(const std::string& name)
{
    SpriteFrame* known = SpriteFrameCache::getInstance()->getSpriteFrameByName(name);
    return known ? createWithSpriteFrame(known) : nullptr;
}

Sprite* Sprite::createFromBase64(const std::string& text, const std::string& key)
{
    // The key decides, not the text: if a texture is cached under it, the text is not even
    // decoded, and a different picture under the same key would not show.
    Texture2D* texture = textureCache().getTexture(key);
    if (!texture) {
        const std::optional<Data> data = base64Decode(text);
        auto image = makeRef<Image>();
        // Text that does not decode, or bytes that are no readable image, give null and leave
        // nothing in the cache.
        if (!data || !image->loadData(data->getBytes(), data->getSize()))
            return nullptr;
        texture = textureCache().addImage(image, key);
    }
    return texture ? create(texture) : nullptr;
}

Sprite::Sprite() { setAnchorPoint({ 0.5f, 0.5f }); }

Sprite::~Sprite() = default;

bool Sprite::init() { return Node::init(); }

bool Sprite::initWithFile(const std::string& file)
{
    // On failure the sprite keeps what it showed before.
    Texture2D* newTexture = textureCache().addImage(file);
    if (!newTexture)
        return false;
    setTexture(newTexture);
    return true;
}

// --- Picture ----------------------------------------------------------------------------------------------------------

void Sprite::setSpriteFrame(const std::string& name)
{
    if (name.empty())
        return;
    SpriteFrameCache& cache = *SpriteFrameCache::getInstance();
    // A null result is ignored by the other overload, so the old picture stays.
    setSpriteFrame(
        VestraConfig::getAutoAddSingleImage2Cache() ? cache.getFrameOrSingleImage(name) : cache.getSpriteFrameByName(name));
}

void Sprite::setSpriteFrame(SpriteFrame* newFrame)
{
    if (!newFrame)
        return;
    holdFrame(newFrame);
    showPicture(
        newFrame->getTexture(), newFrame->getRect(), newFrame->isRotated(), newFrame->getOffset(), newFrame->getOriginalSize());
}

// Keeps the material's texture parameters in step with the frame. The same frame again needs no
// update here, though setSpriteFrame() still applies its rectangle and size anew.
void Sprite::holdFrame(SpriteFrame* newFrame)
{
    if (frame == newFrame)
        return;
    frame = newFrame;
    if (material && frame)
        material->setParamsTexture(frame);
}

void Sprite::setTexture(Texture2D* newTexture)
{
    if (!newTexture)
        return;
    // Lets go of the frame, so that onMergeFinished() goes by the path of the new texture and not
    // by the name of a frame no longer shown.
    frame = nullptr;
    showPicture(newTexture, wholeOf(*newTexture), false, {}, newTexture->getContentSize());
}

void Sprite::setTexture(const std::string& file) { setTexture(textureCache().addImage(file)); }

// Takes the rectangle as a complete picture, neither trimmed nor rotated, and makes its size the
// content size.
void Sprite::setTextureRect(const Rect& newRect) { showPicture(texture, newRect, false, {}, newRect.size); }

void Sprite::showPicture(Texture2D* newTexture, const Rect& newRect, bool turned, const Vec2& newOffset, const Size& untrimmed)
{
    // Only a change of texture refits the blend function; moving between frames of one sheet
    // leaves it alone.
    if (texture != newTexture) {
        texture = newTexture;
        fitBlendToTexture();
    }
    rect = newRect;
    rotated = turned;
    offset = newOffset;
    pictureSize = untrimmed;
    // Replaces any size set earlier, and marks the geometry as dirty so that the new rectangle
    // reaches the corners.
    setContentSize(untrimmed);
}

// Chooses between straight and premultiplied alpha. Any other blend function was set on purpose, and stays.
void Sprite::fitBlendToTexture()
{
    if (!texture || (blend != BlendFunc::ALPHA_PREMULTIPLIED && blend != BlendFunc::ALPHA_NON_PREMULTIPLIED))
        return;
    blend = texture->isPremultiplied() ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
    // Colour must follow the same convention as the texture: with premultiplied alpha, fading has
    // to darken the channels as well.
    setOpacityModifyRGB(texture->isPremultiplied());
}

// Looks for the picture in the merged sheets by its frame name or, failing that, by the file name
// of its texture. Answers true if it was found or if the sprite had a named frame, so only a
// sprite without a named frame can answer false.
bool Sprite::onMergeFinished(const MergeResult& result)
{
    const std::string frameName = frame ? frame->getName() : "";
    std::string name = frameName;
    // "ui/icons/star.png" gives "star.png". Without a slash rfind() returns npos, and adding 1
    // wraps to 0, which takes the whole path.
    if (name.empty() && texture)
        name = texture->getPath().substr(texture->getPath().rfind('/') + 1);
    SpriteFrame* merged = SpriteFrameCache::getInstance()->getSpriteFrameByName(name, result.plists);
    if (merged) {
        // Showing another texture may refit the blend function, so the present one is kept across
        // the change.
        const BlendFunc kept = blend;
        setSpriteFrame(merged);
        blend = kept;
    }
    return merged || !frameName.empty();
}

// --- Looks ------------------------------------------------------------------------------------------------------------

void Sprite::setContentSize(const Size& size)
{
    Node::setContentSize(size);
    geometryDirty = true;
}

// When on, the picture is scaled to the content size; when off, it keeps its own size whatever the
// content size is.
void Sprite::setStretching(bool on)
{
    stretching = on;
    geometryDirty = true;
}

void Sprite::setFlippedX(bool on)
{
    flippedX = on;
    geometryDirty = true;
}

void Sprite::setFlippedY(bool on)
{
    flippedY = on;
    geometryDirty = true;
}

void Sprite::setCopyFlipXDir(int direction)
{
    // Clamped before it is narrowed to int8_t, where a large number would wrap.
    const int reduced = std::clamp(direction, -1, 1);
    if (reduced == copyFlipX)
        return;
    copyFlipX = static_cast<int8_t>(reduced);
    setContentSize(getContentSize());
}

void Sprite::setCopyFlipYDir(int direction)
{
    const int reduced = std::clamp(direction, -1, 1);
    if (reduced == copyFlipY)
        return;
    copyFlipY = static_cast<int8_t>(reduced);
    setContentSize(getContentSize());
}

void Sprite::setOpacityModifyRGB(bool on)
{
    opacityModifiesRGB = on;
    colorDirty = true;
}

Sprite::Picture Sprite::getPicture()
{
    // Brings the corners up to date without waiting for draw(). geometryMoved stays set, so the
    // next draw() still places them. Without a texture there are no dimensions to divide by, and
    // the old values are returned.
    if (geometryDirty && texture)
        updateGeometry();
    // Texture coordinates of the bottom left, bottom right and top left corners. The fourth
    // follows from these, also for a rotated or flipped picture.
    return { low, high, command.corners[1].texCoord, command.corners[3].texCoord, command.corners[0].texCoord };
}

std::string Sprite::getDescription() const
{
    return "<Sprite | Tag = " + std::to_string(getTag()) + ", TextureID = " + std::to_string(texture ? texture->getName() : 0)
        + ">";
}

// --- Material ---------------------------------------------------------------------------------------------------------

void Sprite::setCustomMaterial(const std::string& path)
{
    // A path that resolves to nothing removes the material, while a file that is found but gives
    // no material leaves the present one.
    const std::string fullPath = FileUtils::getInstance()->fullPathForFilename(path);
    if (fullPath.empty()) {
        setCustomMaterial(nullptr);
        return;
    }
    if (CustomMaterial* read = CustomMaterial::createWithFilename(fullPath)) {
        // Stores the path as the caller gave it, not the resolved one.
        read->setMaterialPath(path);
        setCustomMaterial(read);
    }
}

void Sprite::setCustomMaterial(CustomMaterial* newMaterial)
{
    material = newMaterial;
    // If no frame is held yet, holdFrame() passes it on later.
    if (material && frame)
        material->setParamsTexture(frame);
}

void Sprite::applyMaterial()
{
    // With the material gone or switched off, the sprite gets back its own program state, once.
    // The separate flag is needed because the remembered state may itself be null.
    if (!material || !materialEnabled) {
        if (ownStateRemembered) {
            setProgramState(ownState);
            ownState = nullptr;
            ownStateRemembered = false;
        }
        return;
    }
    for (const auto& technique : material->getTechniques()) {
        for (const auto& pass : technique->getPasses()) {
            if (ProgramState* state = pass->getProgramState()) {
                // Remembered only the first time. On later passes and frames getProgramState()
                // returns the material's state, which would overwrite the sprite's own. As the
                // sprite queues a single command, the last pass that has a state decides how it is
                // drawn.
                if (!ownStateRemembered)
                    ownState = getProgramState();
                ownStateRemembered = true;
                setProgramState(state);
                if (material->useBlendFunc())
                    blend = material->getBlendFunc();
            }
            material->updateUniformTime(Director::getInstance()->getDeltaTime());
        }
    }
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void Sprite::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    // Also runs when the material has been removed but its program state is still set. It comes
    // before command.init(), which picks up the program state and blend function chosen here.
    if (material || ownStateRemembered)
        applyMaterial();
    if (!texture)
        return;
    if (geometryDirty)
        updateGeometry();
    if (colorDirty)
        updateVertexColor();
    // updateGeometry() sets geometryMoved, so it has to run first. If neither the geometry nor the
    // transform changed, corners and bounds from an earlier frame still hold.
    if (geometryMoved || flags & TransformChanged)
        placeCorners(transform);
    if (!renderer->isInView(bounds.low.x, bounds.low.y, bounds.high.x, bounds.high.y))
        return;
    command.init(getGlobalZOrder(), texture, getProgramState(), blend);
    // The command is complete by now but waits until delayDraw() adds it, which lets the caller
    // decide its place in the queue.
    if (delayDrawEnabled())
        waitingRenderer = renderer;
    else
        renderer->addCommand(&command);
}

void Sprite::delayDraw()
{
    if (waitingRenderer)
        waitingRenderer->addCommand(&command);
    // Cleared so that a second call does not add the command again. If draw() returned early,
    // there is nothing waiting and nothing is added.
    waitingRenderer = nullptr;
}

// The rectangle in the node's space, and what part of the texture each corner shows.
void Sprite::updateGeometry()
{
    geometryDirty = false;
    geometryMoved = true;

    const Size& size = getContentSize();
    // An empty picture cannot be stretched: the factor would divide by zero.
    const bool stretched = stretching && pictureSize.width > 0 && pictureSize.height > 0;
    const Vec2 factor = stretched ? Vec2 { size.width / pictureSize.width, size.height / pictureSize.height } : Vec2 { 1, 1 };
    // A trimmed part of 30 x 20 in a picture of 40 x 40 with offset (2, 0) has its centre at (22,
    // 20) and reaches from (7, 10) to (37, 30). Flipped in x the offset becomes -2 and the part
    // reaches from 3 to 33, so the empty margins swap sides too. Stretched to a width of 80,
    // unflipped, it reaches from 14 to 74.
    const Vec2 centre { pictureSize.width / 2 + (flippedX ? -offset.x : offset.x),
        pictureSize.height / 2 + (flippedY ? -offset.y : offset.y) };
    low = { (centre.x - rect.size.width / 2) * factor.x, (centre.y - rect.size.height / 2) * factor.y };
    high = { (centre.x + rect.size.width / 2) * factor.x, (centre.y + rect.size.height / 2) * factor.y };

    const float width = static_cast<float>(texture->getPixelWidth()), height = static_cast<float>(texture->getPixelHeight());
    const float left = rect.getMinX() / width, top = rect.getMinY() / height;
    Tex2F topLeft, bottomLeft, topRight, bottomRight;
    // The rectangle keeps the upright size, so in the texture its height runs across and its width
    // down: 30 x 20 covers 20 across and 30 down. The bottom left of the picture lies at the top
    // left of that area.
    if (rotated) {
        const float right = (rect.getMinX() + rect.size.height) / width, bottom = (rect.getMinY() + rect.size.width) / height;
        bottomLeft = { left, top };
        bottomRight = { left, bottom };
        topLeft = { right, top };
        topRight = { right, bottom };
    } else {
        const float right = rect.getMaxX() / width, bottom = rect.getMaxY() / height;
        bottomLeft = { left, bottom };
        bottomRight = { right, bottom };
        topLeft = { left, top };
        topRight = { right, top };
    }
    // Flipping exchanges what the corners show and leaves their positions alone. Both flips
    // together amount to half a turn.
    if (flippedX) {
        std::swap(topLeft, topRight);
        std::swap(bottomLeft, bottomRight);
    }
    if (flippedY) {
        std::swap(topLeft, bottomLeft);
        std::swap(topRight, bottomRight);
    }
    // Order of the corners: top left, bottom left, top right, bottom right. placeCorners() and
    // getPicture() rely on it.
    command.corners[0].texCoord = topLeft;
    command.corners[1].texCoord = bottomLeft;
    command.corners[2].texCoord = topRight;
    command.corners[3].texCoord = bottomRight;
}

void Sprite::updateVertexColor()
{
    colorDirty = false;
    const Color3B& shown = getDisplayedColor();
    const uint8_t opacity = getDisplayedOpacity();
    Color4B color(shown, opacity);
    if (opacityModifiesRGB) {
        // Rounds down: 200 at opacity 128 becomes 100, while full opacity leaves the value
        // unchanged.
        color.r = static_cast<uint8_t>(shown.r * opacity / 255);
        color.g = static_cast<uint8_t>(shown.g * opacity / 255);
        color.b = static_cast<uint8_t>(shown.b * opacity / 255);
    }
    for (DrawnVertex& corner : command.corners)
        corner.color = color;
}

void Sprite::placeCorners(const Mat4& transform)
{
    geometryMoved = false;
    const auto& m = transform.m;
    // Only one corner goes through the whole matrix. The others are reached by adding the
    // transformed edges, taken from the matrix columns for x and y, which holds as long as the
    // transform is affine.
    const Vec3 start = transform.transformPoint(Vec3 { low.x, low.y, 0 });
    const float width = high.x - low.x, height = high.y - low.y;
    const Vec3 along { m[0] * width, m[1] * width, m[2] * width }, up { m[4] * height, m[5] * height, m[6] * height };

    auto place = [](DrawnVertex& corner, const Vec3& point) {
        corner.x = point.x;
        corner.y = point.y;
        corner.z = point.z;
    };
    place(command.corners[0], start + up);
    place(command.corners[1], start);
    place(command.corners[2], start + up + along);
    place(command.corners[3], start + along);
    // Each edge widens the box only in the direction it points, so rotated and mirrored sprites
    // need no special case. Start (50, 50), along (0, 30) and up (-20, 0), a quarter turn, give a
    // box from (30, 50) to (50, 80).
    bounds.low
        = { start.x + std::min(along.x, 0.f) + std::min(up.x, 0.f), start.y + std::min(along.y, 0.f) + std::min(up.y, 0.f) };
    bounds.high
        = { start.x + std::max(along.x, 0.f) + std::max(up.x, 0.f), start.y + std::max(along.y, 0.f) + std::max(up.y, 0.f) };
}

}
