/*
 * Turns a font description and its page pictures into an atlas of glyphs, and caches atlases by
 * the full path of the font. FontAtlasCache::getAtlas compares the file's modification time, then
 * has BitmapFont::create parse the description and createAtlas load the pages. A page comes either
 * from its own picture or from a frame in a merged sheet; in the second case the glyph places are
 * converted in the atlas's own copy. A font or page that fails to load gives null, and nothing is
 * cached for it.
 */
#include "platform/engine/text/bitmap_font.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/batch_protocol.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

#include <algorithm>
#include <filesystem>

namespace vestra {

RefPtr<BitmapFont> BitmapFont::create(const std::string& path)
{
    std::string fullPath = FileUtils::getInstance()->fullPathForFilename(path);
    if (fullPath.empty())
        return nullptr; // the file utilities have logged it
    auto font = makeRef<BitmapFont>();
    font->path = fullPath;
    font->description = FontDescription::parse(FileUtils::getInstance()->getStringFromFile(fullPath));
    // parse reports no errors, so a missing line height or page list is the sign that the file is
    // no font.
    if (font->description.lineHeight <= 0 || font->description.pages.empty()) {
        os::log(os::LogError, "vestra", "no bitmap font: " + path);
        return nullptr;
    }
    return font;
}

// --- Pages ---------------------------------------------------------------------------------------------------------

static Texture2D* loadPage(const std::string& name, const std::string& fontPath)
{
    // A picture found relative to the font wins; otherwise the bare name is left to the texture
    // cache.
    std::string beside = FileUtils::getInstance()->fullPathRelativeTo(name, fontPath);
    bool isBeside = FileUtils::getInstance()->isFileExist(beside);
    return Director::getInstance()->getTextureCache()->addImage(isBeside ? beside : name);
}

// The page as a frame, if the merge area has packed it into a sheet.
static SpriteFrame* findMergedPage(const std::string& name, const std::string& areaId)
{
    auto* cache = SpriteFrameCache::getInstance();
    // An earlier call may have registered the sheet already, which saves asking the merge service.
    if (SpriteFrame* frame = cache->getSpriteFrameByName(name))
        return frame;
    MergeResult merged = mergeService().getMergeResultOfSigleImg(areaId, name);
    if (merged.status == 0 || merged.plists.empty())
        return nullptr;
    // All sheets are registered before the name is looked up again. If none holds it, the null
    // makes createAtlas load the page's own picture.
    for (const std::string& sheet : merged.plists)
        cache->addSpriteFramesWithFile(sheet);
    return cache->getSpriteFrameByName(name);
}

// From a place on the whole page to the frame's place in its sheet, which may hold the page trimmed and turned.
static Glyph throughFrame(Glyph glyph, const SpriteFrame& frame)
{
    const Rect& rect = frame.getRect();
    // The offset runs from the page's centre to the centre of what trimming left, y up. A page 100
    // wide, trimmed to 80 with offset 2, lost (100 - 80) / 2 + 2 = 12 pixels on the left.
    float trimmedLeft = (frame.getOriginalSize().width - rect.size.width) / 2 + frame.getOffset().x;
    float trimmedTop = (frame.getOriginalSize().height - rect.size.height) / 2 - frame.getOffset().y;
    // Cuts the glyph to the part that trimming left. With trimmedLeft 12, U 5 and width 20, left
    // is 0 and right is 13.
    float left = std::max(glyph.U - trimmedLeft, 0.f), top = std::max(glyph.V - trimmedTop, 0.f);
    float right = std::min(glyph.U + glyph.width - trimmedLeft, rect.size.width);
    float bottom = std::min(glyph.V + glyph.height - trimmedTop, rect.size.height);

    // What is cut off at the left or top goes into the offset, so the rest is drawn where it was:
    // in the example 0 + 12 - 5 = 7 pixels further right.
    glyph.offsetX += left + trimmedLeft - glyph.U;
    glyph.offsetY += top + trimmedTop - glyph.V;
    // A glyph wholly inside the trimmed margin would come out negative; it gets size 0 instead.
    glyph.width = std::max(right - left, 0.f);
    glyph.height = std::max(bottom - top, 0.f);
    glyph.rotated = frame.isRotated();
    // Turned clockwise, the upright top lies at the right, so x is measured from the upright
    // bottom: with a rect height of 60, top 10 and glyph height 20, U is origin.x + 30. It needs
    // the height as cut above.
    glyph.U = rect.origin.x + (glyph.rotated ? rect.size.height - top - glyph.height : left);
    glyph.V = rect.origin.y + (glyph.rotated ? left : top);
    return glyph;
}

RefPtr<BitmapFontAtlas> BitmapFont::createAtlas(const std::string& areaId)
{
    std::map<int, RefPtr<Texture2D>> pages;
    // A copy, since the conversion below must not reach the description, which is shared and stays
    // as parsed.
    auto glyphs = description.glyphs;
    for (const auto& [id, name] : description.pages) {
        SpriteFrame* frame = areaId.empty() ? nullptr : findMergedPage(name, areaId);
        Texture2D* texture = frame ? frame->getTexture() : loadPage(name, path);
        if (!texture)
            return nullptr; // the log tells which picture is missing or damaged
        // For a merged page this is the whole sheet, filed under the page's id, so that the glyphs
        // can keep their page numbers.
        pages[id] = texture;
        if (!frame)
            continue;
        for (auto& [code, glyph] : glyphs) {
            if (glyph.page == id)
                glyph = throughFrame(glyph, *frame);
        }
    }
    return makeRef<BitmapFontAtlas>(this, std::move(pages), std::move(glyphs));
}

// --- Atlases -------------------------------------------------------------------------------------------------------

BitmapFontAtlas::BitmapFontAtlas(
    RefPtr<BitmapFont> font, std::map<int, RefPtr<Texture2D>> pages, std::unordered_map<char32_t, Glyph> glyphs)
    : font(std::move(font))
    , pages(std::move(pages))
    , glyphs(std::move(glyphs))
{
}

float BitmapFontAtlas::getAdvance(char32_t code)
{
    auto glyph = glyphs.find(code);
    return glyph == glyphs.end() ? 0 : static_cast<float>(glyph->second.xAdvance);
}

bool BitmapFontAtlas::getGlyph(char32_t code, Glyph& glyph)
{
    // When the character is missing, the caller's glyph is left untouched.
    auto found = glyphs.find(code);
    if (found == glyphs.end())
        return false;
    glyph = found->second;
    return true;
}

Texture2D* BitmapFontAtlas::getTexture(int page)
{
    auto found = pages.find(page);
    return found == pages.end() ? nullptr : found->second.get();
}

FontAtlasCache* FontAtlasCache::getInstance()
{
    // Never deleted, so the cached atlases are not released while static objects are destroyed at
    // exit.
    static auto* cache = new FontAtlasCache;
    return cache;
}

static int64_t lastWritten(const std::string& fullPath)
{
    std::error_code missing;
    auto time = std::filesystem::last_write_time(FileUtils::diskPath(fullPath), missing);
    // A time that can't be read counts as 0, so such a font compares equal on each call and is not
    // reloaded for that reason.
    return missing ? 0 : time.time_since_epoch().count();
}

RefPtr<BitmapFontAtlas> FontAtlasCache::getAtlas(const std::string& path, const std::string& areaId)
{
    std::string fullPath = FileUtils::getInstance()->fullPathForFilename(path);
    if (fullPath.empty())
        return nullptr;
    // Read before the font is loaded: a file written during loading then differs from the noted
    // time and is loaded again at the next call.
    int64_t written = lastWritten(fullPath);
    auto known = atlases.find(fullPath);
    if (known != atlases.end()) {
        if (known->second.written == written)
            return known->second.atlas;
        // The font was made anew under its old name, and so were its pictures.
        for (const auto& [id, name] : known->second.atlas->getFont().getDescription().pages)
            Director::getInstance()->getTextureCache()->removeTexture(known->second.atlas->getTexture(id));
        // Comes after the loop, which still reads the page names and textures from this entry.
        // Labels that hold the old atlas keep it alive.
        atlases.erase(known);
    }

    RefPtr<BitmapFont> font = BitmapFont::create(fullPath);
    RefPtr<BitmapFontAtlas> atlas = font ? font->createAtlas(areaId) : nullptr;
    if (atlas)
        atlases[fullPath] = { atlas, written };
    return atlas;
}

BitmapFontAtlas* FontAtlasCache::findAtlas(const std::string& path) const
{
    auto known = atlases.find(FileUtils::getInstance()->fullPathForFilename(path));
    return known == atlases.end() ? nullptr : known->second.atlas.get();
}

// Compares by identity and gives up only the cache's reference; a label that holds the atlas can
// go on drawing from it.
bool FontAtlasCache::releaseAtlas(FontAtlas* atlas)
{
    return std::erase_if(atlases, [&](const auto& entry) { return entry.second.atlas == atlas; }) > 0;
}

}
