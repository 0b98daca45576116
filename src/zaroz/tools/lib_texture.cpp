/*
 * Loads pictures and sheets into the engine's caches and takes them out again. loadTexture finds
 * the file for a name and enters its frames, at once or in a callback; asyncLoadTextures counts
 * such callbacks for a whole group. Requests for release put names into the sets fonts, frames and
 * textures and call update, which tries each name now and again on later frames until its release
 * method returns true. The loading map links both halves: removeTexture marks a picture still on
 * its way as unwanted there, and its arrival then queues it for release.
 */
#include "src/zaroz/tools/lib_texture.h"

#include "platform/base/unicode.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/text/bitmap_font.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/kiv_core/text.h"
#include "src/zaroz/tools/quiet_files.h"

#include <limits>

using zaroz::QuietFiles;

LibTexture _LibTexture;

namespace {

constexpr const char* suffixes[] = { ".plist", ".png", ".webp", ".jpg" };

bool isFile(const std::string& name) { return vestra::FileUtils::getInstance()->isFileExist(name); }

vestra::TextureCache& textureCache() { return *vestra::Director::getInstance()->getTextureCache(); }
vestra::SpriteFrameCache& frameCache() { return *vestra::SpriteFrameCache::getInstance(); }

// Cuts suffixes out wherever they stand, not just at the end. After a cut i stays in place, so
// "a.png.webp" loses both and becomes "a".
std::string withoutSuffixes(std::string name)
{
    for (size_t i = 0; i < name.size();) {
        size_t length = 0;
        for (const std::string_view suffix : suffixes)
            length = name.compare(i, suffix.size(), suffix) == 0 ? suffix.size() : length;
        length ? void(name.erase(i, length)) : void(++i);
    }
    return name;
}

std::string withoutLastSuffix(const std::string& name)
{
    for (const std::string_view suffix : suffixes) {
        if (name.ends_with(suffix))
            return name.substr(0, name.size() - suffix.size());
    }
    return name;
}

// Several sheets may share one picture, which then has another name.
std::string findSharedPicture(const std::string& base)
{
    if (!isFile(base + ".plist"))
        return {};
    // The picture's name is taken as the sheet gives it, with no folder added.
    vestra::ValueMap sheet = vestra::FileUtils::getInstance()->getValueMapFromFile(base + ".plist");
    vestra::ValueMap metadata = sheet["metadata"].asValueMap();
    return metadata["textureFileName"].asString();
}

std::string findPicture(const std::string& base)
{
    // The first match wins, so a .webp is preferred to a .png of the same name.
    for (const char* suffix : { ".webp", ".png", ".jpg" }) {
        if (isFile(base + suffix))
            return base + suffix;
    }
    return findSharedPicture(base);
}

// Asks the cache and the running loads first, so a picture that has not arrived yet is found too.
std::string findLoadedPicture(const std::string& name, const auto& loading)
{
    const std::string base = withoutLastSuffix(name);
    for (const char* suffix : { ".jpg", ".png", ".webp" }) {
        if (textureCache().getTexture(base + suffix) || loading.contains(base + suffix))
            return base + suffix;
    }
    // Modules also release hundreds of single pictures, and for those no file needs to be read.
    return name.ends_with(".plist") ? findSharedPicture(base) : "";
}

}

// --- Loading ----------------------------------------------------------------------------------------------------------

bool LibTexture::loadTexture(const std::string& name, bool asFrame, const Loaded& callback)
{
    const QuietFiles quiet;
    const std::string base = withoutSuffixes(name);
    if (base.empty())
        return false;
    const std::string picture = findPicture(base);
    const auto enterFrames = [=](vestra::Texture2D* texture) {
        // This may run long after loadTexture has returned and its guard is gone, so it needs its
        // own.
        const QuietFiles quiet;
        if (!texture)
            return;
        // A sheet brings its own frames. A picture that belongs to a .fnt or .atlas file gets no
        // frame; any other gets one, if asked for, named after its file, such as "a.png".
        if (isFile(base + ".plist")) {
            frameCache().addSpriteFramesWithFile(base + ".plist", picture);
        } else if (asFrame && !isFile(base + ".fnt") && !isFile(base + ".atlas")) {
            const vestra::Rect whole(0, 0, float(texture->getPixelWidth()), float(texture->getPixelHeight()));
            frameCache().addSpriteFrame(vestra::SpriteFrame::create(texture, whole), picture);
        }
    };
    if (!callback) {
        enterFrames(textureCache().addImage(picture));
    } else {
        // Filled in before addImageAsync, so the entry is right even if the callback runs inside
        // that call. One picture may be requested several times, each with its own callback, and a
        // new request takes back an earlier removal.
        Loading& requested = loading[picture];
        ++requested.requests;
        requested.isWanted = true;
        textureCache().addImageAsync(picture, [=, this](vestra::Texture2D* texture) {
            Loading& arrived = loading[picture];
            arrived.isWanted ? enterFrames(texture) : removeUnused(picture);
            // The entry stays until the last request for this picture has been answered, so a
            // removal in between still finds it.
            if (--arrived.requests == 0)
                loading.erase(picture);
            // Also reached when the load failed, since enterFrames just returns on null; a group
            // counting its files would otherwise never complete.
            callback(nullptr);
        });
    }
    return true;
}

void LibTexture::asyncLoadTextures(const std::string& key, const AsyncTask& task)
{
    if (!groups.try_emplace(key, task).second)
        return;
    const auto count = [this, key](vestra::Texture2D*) {
        const auto group = groups.find(key);
        if (group == groups.end() || ++group->second.loaded < static_cast<int>(group->second.files.size()))
            return;
        // Copied and erased before the call, so onComplete may start a new group under the same
        // key.
        const Done onComplete = group->second.onComplete;
        groups.erase(group);
        if (onComplete)
            onComplete();
    };
    // Without files no load would ever call count. One call is enough, as 1 is not less than 0.
    if (task.files.empty())
        count(nullptr);
    // A copy, because the last count runs onComplete, which may change or destroy the caller's
    // task while this loop still reads it.
    for (const std::string& file : std::vector(task.files)) {
        // An empty name is refused without a callback, so it is counted here: of three files with
        // one empty name, two count themselves and this adds the third.
        if (!loadTexture(file, true, count))
            count(nullptr);
    }
}

// --- Letting go -------------------------------------------------------------------------------------------------------

void LibTexture::removeTexture(const std::string& name, bool removeFrames)
{
    const QuietFiles quiet;
    frameCache().removeSheet(withoutLastSuffix(name) + ".plist");
    const std::string picture = findLoadedPicture(name, loading);
    // A picture in the background may not be in the cache yet, so the mark has to be set before
    // the return below.
    if (const auto found = loading.find(picture); found != loading.end())
        found->second.isWanted = false;
    vestra::Texture2D* texture = textureCache().getTexture(picture);
    if (!texture)
        return;
    // Frames left in the cache can go on holding the texture, and releaseTexture waits while
    // anything but the texture cache holds it.
    if (removeFrames)
        frameCache().removeSpriteFrames(texture);
    removeUnused(picture);
}

void LibTexture::removeUnused(const std::string& textureKey, const Done& done) { removeUnused(std::vector { textureKey }, done); }

void LibTexture::removeUnused(const std::vector<std::string>& textureKeys, const Done&)
{
    textures.insert(textureKeys.begin(), textureKeys.end());
    // Tried at once, so a picture that only the cache holds is gone when this returns.
    update(0);
}

void LibTexture::removeFrame(const std::string& frameName, const Done&)
{
    frames.insert(frameName);
    update(0);
}

void LibTexture::releaseBMFontTexture(const std::string& fontName, bool)
{
    // The atlas is already released and only its picture is still waiting; releaseTexture clears
    // this entry when the picture goes.
    if (releasedFonts.contains(removeSuffix(fontName)))
        return;
    fonts.insert(fontName);
    update(0);
}

void LibTexture::autoRemoveUnused()
{
    std::vector<std::string> keys;
    for (const std::string& line : splitStr(textureCache().getDescription(), '\n')) {
        // Keys are read from the cache's description, where they stand in quotes at the start of a
        // line. For a line beginning with "a.png" and a space, the closing quote is at 6, so 5
        // characters are taken from place 1.
        if (line.starts_with('"'))
            keys.push_back(line.substr(1, line.find("\" ") - 1));
    }
    std::string list;
    for (const std::string& key : keys)
        list += key + "\n";
    consoleLog(list, '\n');
    removeUnused(keys);
}

void LibTexture::update(float)
{
    const QuietFiles quiet;
    // From the first request on, this object is updated on each frame; it stays scheduled when the
    // sets are empty.
    vestra::Director::getInstance()->getScheduler()->schedulePerFrame(this, std::numeric_limits<int>::max(), false);
    // The order matters: a released font adds its pictures to textures, and a released frame may
    // let go of one, so both can be freed in this same pass.
    std::erase_if(fonts, [this](const std::string& name) { return releaseFont(name); });
    std::erase_if(frames, [this](const std::string& name) { return releaseFrame(name); });
    std::erase_if(textures, [this](const std::string& key) { return releaseTexture(key); });
}

bool LibTexture::releaseFont(const std::string& name)
{
    const std::string base = removeSuffix(name);
    if (!textureCache().getTexture(base + ".png") && !textureCache().getTexture(base + ".webp"))
        return true;
    vestra::FontAtlasCache& atlases = *vestra::FontAtlasCache::getInstance();
    vestra::FontAtlas* atlas = atlases.findAtlas(base + ".fnt");
    if (!atlas)
        return true;
    // A count of 1 is the cache's own reference. While a label still uses the atlas, the font
    // stays queued for the next frame.
    if (atlas->getReferenceCount() != 1 || !atlases.releaseAtlas(atlas))
        return false;
    // Either suffix may be the real one; releaseTexture drops a key that is not cached.
    textures.insert({ base + ".png", base + ".webp" });
    releasedFonts.insert(base);
    return true;
}

bool LibTexture::releaseFrame(const std::string& name)
{
    const vestra::SpriteFrame* frame = frameCache().getSpriteFrameByName(name);
    if (frame && frame->getReferenceCount() != 1)
        return false;
    frameCache().removeSpriteFrame(name);
    return true;
}

bool LibTexture::releaseTexture(const std::string& key)
{
    const vestra::Texture2D* texture = textureCache().getTexture(key);
    if (!texture)
        return true;
    if (texture->getReferenceCount() != 1)
        return false;
    textureCache().removeTexture(key);
    releasedFonts.erase(removeSuffix(key));
    return true;
}

// --- Texts ------------------------------------------------------------------------------------------------------------

void LibTexture::consoleLog(const std::string& text, char separator) const
{
    vestra::log("%s", "LibTexture consoleLog");
    for (const std::string& piece : safeSplitStr(text, separator, 300))
        vestra::log("\t%s", piece.c_str());
}

std::vector<std::string> LibTexture::splitStr(const std::string& text, char separator) const
{
    std::vector<std::string> pieces = kivcore::split(text, std::string_view(&separator, 1));
    // One empty piece after a closing separator is dropped, but inner ones stay: "a\n\nb\n" gives
    // "a", "" and "b".
    if (pieces.back().empty())
        pieces.pop_back();
    for (std::string& piece : pieces)
        piece = lrTrim(piece);
    return pieces;
}

std::vector<std::string> LibTexture::safeSplitStr(const std::string& text, char separator, size_t maxLength) const
{
    std::vector<std::string> pieces;
    std::string piece;
    for (size_t i = 0; i < text.size();) {
        const bool isSeparator = text[i] == separator;
        const size_t length = os::characterLength(text[i]);
        if (!isSeparator)
            piece += text.substr(i, length);
        // The length is checked after a whole character was added, so a piece can exceed the limit
        // by a few bytes: with a limit of 4, two characters of 3 bytes make a piece of 6.
        if (isSeparator || piece.size() >= maxLength)
            pieces.push_back(std::exchange(piece, {}));
        i += length;
    }
    if (!piece.empty())
        pieces.push_back(piece);
    return pieces;
}

std::string LibTexture::lrTrim(const std::string& text) const { return std::string(kivcore::trim(text)); }

std::string LibTexture::removeSuffix(const std::string& name) const
{
    const size_t dot = name.rfind('.');
    // A name without a dot, or ending in one, is returned whole; "a.b.png" becomes "a.b".
    return dot == std::string::npos || dot + 1 == name.size() ? name : name.substr(0, dot);
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole text is returned.
std::string LibTexture::removePathFast(const std::string& path) const { return path.substr(path.rfind('/') + 1); }
