/*
 * Turns a property list or plain settings into a running particle node and draws it with one quad
 * command. Loading sets the limit and the settings first and the texture last; the texture's frame
 * fixes the corners and texture coordinates in `look`. An update steps the inherited model and
 * then rebuilds its quads in the node's space, so draw only hands finished quads to the renderer.
 * The right blend mode depends on whether the texture is premultiplied, so a new texture and a
 * call of setBlendFunc both end in updateBlendFunc.
 */
#include "platform/engine/draw/particle_system.h"

#include "platform/base/log.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

#include <algorithm>

namespace vestra {

namespace {

constexpr int mostAllocated = 100000; // a damaged file may ask for anything
// 99 blends additively, 100 keeps the node's own mode.
constexpr uint8_t additiveBelow = 100; // a parent's opacity

// Keeps the slash: "fx/fire.plist" gives "fx/". Without a slash rfind returns npos, npos + 1 wraps
// to 0 and the folder is empty.
std::string folderOf(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

}

// --- Making -----------------------------------------------------------------------------------------------------------

bool ParticleNode::initWithTotalParticles(int count)
{
    // A refused count changes nothing in the node; setTotalParticles clamps to the same range
    // instead.
    if (count < 0 || count > mostAllocated)
        return false;
    totalParticles = count;
    allocate(count);
    return true;
}

bool ParticleNode::initWithFile(const std::string& plist)
{
    plistName = plist;
    // Has to be set before initWithDictionary, as readTexture builds the cache key of a packed
    // picture from it.
    plistPath = FileUtils::getInstance()->fullPathForFilename(plist);
    const ValueMap map = FileUtils::getInstance()->getValueMapFromFile(plistPath);
    // The folder is cut from the path as passed, not from the resolved one, so texture names are
    // joined to the caller's form of the path.
    return !map.empty() && initWithDictionary(map, folderOf(plist));
}

bool ParticleNode::initWithDictionary(const ValueMap& map, const std::string& folder)
{
    if (!initWithTotalParticles(entryOf(map, "maxParticles").asInt()) || !readSettings(map))
        return false;
    configName = entryOf(map, "configName").asString();
    // Stored directly, without setBlendFunc: the texture that decides whether the mode fits comes
    // only with readTexture, and setTextureWithRect then calls updateBlendFunc.
    blend = { static_cast<uint32_t>(entryOf(map, "blendFuncSource").asInt()),
        static_cast<uint32_t>(entryOf(map, "blendFuncDestination").asInt()) };
    // Uses `life`, so it follows readSettings. 150 particles that live 3 seconds give 50 a second,
    // just enough to replace those that die.
    emissionRate = static_cast<float>(totalParticles) / life;
    setPosition(entryOf(map, "sourcePositionx").asFloat(), entryOf(map, "sourcePositiony").asFloat());
    return readTexture(map, folder);
}

// Tries a sprite frame of that name first, then a file, then the picture packed into the list.
// Only a packed picture that cannot be read makes it fail here.
bool ParticleNode::readTexture(const ValueMap& map, const std::string& folder)
{
    std::string name = entryOf(map, "textureFileName").asString();
    // The list's own folder wins: "art/spark.png" in a list from "fx/" becomes "fx/spark.png".
    // With an empty folder just "spark.png" is left.
    if (!name.empty() && folderOf(name) != folder)
        name = folder + name.substr(name.rfind('/') + 1);
    const std::string packed = entryOf(map, "textureImageData").asString();

    TextureCache& textures = *Director::getInstance()->getTextureCache();
    if (SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName(name)) {
        setDisplayFrame(frame);
        return true;
    }
    // The cache would answer with its placeholder for a file that is missing: the picture in the list goes before that.
    if (packed.empty() || (!name.empty() && FileUtils::getInstance()->isFileExist(name))) {
        setTexture(textures.addImage(name));
        return true;
    }
    const std::optional<Data> bytes = base64Decode(packed);
    // The picture is compressed and then written as base64. A failure in either step leaves
    // `picture` empty, which is tested once below.
    const std::optional<Data> picture = bytes ? inflate(bytes->text()) : std::nullopt;
    auto image = makeRef<Image>();
    image->setPath(plistPath + name);
    if (!picture || !image->loadData(picture->getBytes(), picture->getSize())) {
        os::log(os::LogError, "particles", "no picture in " + plistName);
        return false;
    }
    // The key joins the list's full path and the name, so equal names in two lists give different
    // keys.
    setTexture(textures.addImage(image, plistPath + name));
    return true;
}

void ParticleNode::setTotalParticles(int count)
{
    totalParticles = std::clamp(count, 0, mostAllocated);
    allocate(totalParticles);
    // With the switch on, a rate set earlier survives the new count; otherwise it is derived again
    // as in initWithDictionary.
    if (!VestraConfig::isQSBParticleUseEmitrate())
        emissionRate = static_cast<float>(totalParticles) / life;
    resetSystem();
}

// --- Looks ------------------------------------------------------------------------------------------------------------

void ParticleNode::setTexture(Texture2D* newTexture)
{
    // Null is ignored and the old picture stays.
    if (newTexture)
        setTextureWithRect(newTexture, { {}, newTexture->getContentSize() });
}

void ParticleNode::setDisplayFrame(SpriteFrame* frame)
{
    if (frame)
        setTextureWithRect(
            frame->getTexture(), frame->getRect(), frame->isRotated(), frame->getOffset(), frame->getOriginalSize());
}

void ParticleNode::setTextureWithRect(
    Texture2D* newTexture, const Rect& rect, bool rotated, const Vec2& offset, std::optional<Size> untrimmed)
{
    if (!newTexture)
        return;
    // Another frame of the same sheet keeps the blend mode and opacityModifiesRGB; only a new
    // texture has them judged again.
    if (texture != newTexture) {
        texture = newTexture;
        updateBlendFunc();
    }
    const Size all = texture->getContentSize(), size = rect.size, whole = untrimmed.value_or(size);
    const float left = rect.getMinX() / all.width, top = rect.getMinY() / all.height;
    // `size` is that of the upright picture. A rotated one lies on its side in the sheet, so a
    // frame of 30 x 10 covers 10 x 30 there.
    const float right = left + (rotated ? size.height : size.width) / all.width;
    const float bottom = top + (rotated ? size.width : size.height) / all.height;
    // In a rotated frame the picture's top edge runs down the right side of the sheet's rectangle:
    // its top left is at (right, top), its top right at (right, bottom).
    if (rotated)
        look.texCoords = { Tex2F { right, top }, { left, top }, { right, bottom }, { left, bottom } };
    else
        look.texCoords = { Tex2F { left, top }, { left, bottom }, { right, top }, { right, bottom } };
    // Trimming moves the corners in halves of the untrimmed size. A picture 20 wide cut from 40
    // with offset 5 has left (10 - 5) * 2 / 40 = 0.25 and right (10 + 5) * 2 / 40 = 0.75.
    // Untrimmed and without offset all four are 1.
    look.left = (size.width / 2.0 - offset.x) * 2 / whole.width;
    look.right = (size.width / 2.0 + offset.x) * 2 / whole.width;
    look.bottom = (size.height / 2.0 - offset.y) * 2 / whole.height;
    look.top = (size.height / 2.0 + offset.y) * 2 / whole.height;
}

void ParticleNode::setBlendFunc(const BlendFunc& newBlend)
{
    blend = newBlend;
    updateBlendFunc();
}

void ParticleNode::setBlendAdditive(bool on)
{
    if (on)
        blend = BlendFunc::ADDITIVE;
    else
        blend = texture && !texture->isPremultiplied() ? BlendFunc::ALPHA_NON_PREMULTIPLIED : BlendFunc::ALPHA_PREMULTIPLIED;
}

void ParticleNode::updateBlendFunc()
{
    if (!texture)
        return;
    opacityModifiesRGB = false;
    if (blend != BlendFunc::ALPHA_PREMULTIPLIED)
        return;
    // Premultiplied blending adds the colour as it is, so a fading particle must have its colour
    // scaled by the opacity too or it would stay bright. A texture that is not premultiplied needs
    // the mode that multiplies by alpha while blending.
    if (texture->isPremultiplied())
        opacityModifiesRGB = true;
    else
        blend = BlendFunc::ALPHA_NON_PREMULTIPLIED;
}

void ParticleNode::updateDisplayedOpacity(uint8_t parentOpacity)
{
    Node::updateDisplayedOpacity(parentOpacity);
    if (!VestraConfig::getParticleOpacity())
        return;
    // Copied once, at the first call with the switch on. Later calls scale these copies and not
    // the current colours, so repeated fades do not multiply up.
    if (!ownColors)
        ownColors = { startColor, startColorVar, endColor, endColorVar, blend };
    blend = parentOpacity < additiveBelow ? BlendFunc::ADDITIVE : ownColors->blend;
    // A parent's opacity of 51 gives 0.2: a red of 1 becomes 0.2 while alpha stays. Under additive
    // blending, which 51 also brings, darker means fainter.
    const float share = static_cast<float>(parentOpacity) / 255;
    auto faded = [share](const Color4F& color) { return Color4F { color.r * share, color.g * share, color.b * share, color.a }; };
    startColor = faded(ownColors->startColor);
    startColorVar = faded(ownColors->startColorVar);
    endColor = faded(ownColors->endColor);
    endColorVar = faded(ownColors->endColorVar);
}

// --- Merged sheets ----------------------------------------------------------------------------------------------------

void ParticleNode::setParticlyKeyInfo(
    bool useKeyInfo, const std::string& frameName, const std::unordered_set<std::string>& sheets)
{
    usesKeyInfo = useKeyInfo;
    keyFrameName = frameName;
    keySheets = sheets;
}

void ParticleNode::resetTextureByKeyInfo(const std::unordered_set<std::string>& sheets)
{
    if (usesKeyInfo)
        setDisplayFrame(SpriteFrameCache::getInstance()->getSpriteFrameByName(keyFrameName, sheets));
}

bool ParticleNode::onMergeFinished(const MergeResult& result)
{
    // Swapping the texture may rewrite `blend`. The earlier mode is put back through setBlendFunc,
    // which judges it against the merged sheet.
    const BlendFunc kept = blend;
    resetTextureByKeyInfo(result.plists);
    setBlendFunc(kept);
    return true;
}

// --- Frames -----------------------------------------------------------------------------------------------------------

void ParticleNode::onEnter()
{
    // The node is scheduled only between onEnter and onExit, so off the stage its particles keep
    // their state and go on from it later.
    Node::onEnter();
    scheduleUpdate(1);
}

void ParticleNode::onExit()
{
    unscheduleUpdate();
    Node::onExit();
}

void ParticleNode::update(float dt)
{
    // With the switch on a hidden node stands still: nothing ages, and it is not removed for
    // having finished.
    if (VestraConfig::isParticleUpdateOptimize() && !isVisible())
        return;
    Node::update(dt);
    // Free particles start at the node's place in the world, relative ones at its place in the
    // parent, grouped ones at zero.
    const Vec2 inWorld = positionType == FREE ? convertToWorldSpace({}) : Vec2();
    // Read before the step, which may change both.
    const bool hadParticles = getParticleCount() > 0, wasEmitting = isEmitting();
    step(dt, mostParticles(), positionType == FREE ? inWorld : positionType == RELATIVE ? getPosition() : Vec2(), emissionPaused);
    // In one slow frame the emission may end and all that it emitted may die.
    const bool hasEnded = hadParticles || (wasEmitting && !isEmitting());
    // `hasEnded` keeps a node that has not shown a particle yet from being removed while it still
    // emits.
    if (hasEnded && getParticleCount() == 0 && autoRemoveOnFinish) {
        unscheduleUpdate();
        // The removal may drop the last reference to this node, so nothing of it may be used
        // afterwards.
        removeFromParentAndCleanup(true);
        return;
    }
    const Tint tint { getDisplayedColor(), getDisplayedOpacity(), opacityModifiesRGB };
    // Rebuilt in each update that gets here, since the node itself may have moved: worldToNode
    // brings free particles back into its space, which makes them stay put in the world.
    updateQuads(look, tint, getPosition(), inWorld, positionType == FREE ? worldToNode() : Mat4());
}

void ParticleNode::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (getParticleCount() == 0 || !texture)
        return;
    command.init(getGlobalZOrder(), texture, getProgramState(), blend, getQuads().data(), getParticleCount(), transform, flags);
    renderer->addCommand(&command);
}

// --- The engine's own systems -----------------------------------------------------------------------------------------

void ParticleSystem::setVisible(bool on)
{
    // Compared before the base class changes the flag, so that setting the same value again does
    // not restart anything.
    if (on != isVisible() && VestraConfig::getParticleVisibleReset()) {
        if (on) {
            resetSystem();
            // restart leaves the old particles until the next step; zero here hides them at once.
            living = 0;
        } else {
            stopSystem();
        }
    }
    ParticleNode::setVisible(on);
}

ParticleSystemQuad* ParticleSystemQuad::create() { return createWith<ParticleSystemQuad>(&ParticleSystemQuad::init); }

ParticleSystemQuad* ParticleSystemQuad::create(const std::string& plist)
{
    return createWith<ParticleSystemQuad>(&ParticleSystemQuad::initWithFile, plist);
}

ParticleSystemQuad* ParticleSystemQuad::create(const ValueMap& map)
{
    // There is no list path to take a folder from, so readTexture strips any folder from the
    // texture's name.
    return createWith<ParticleSystemQuad>(&ParticleSystemQuad::initWithDictionary, map, std::string());
}

ParticleSystemQuad* ParticleSystemQuad::createWithTotalParticles(int count)
{
    return createWith<ParticleSystemQuad>(&ParticleSystemQuad::initWithTotalParticles, count);
}

}
