/*
 * Builds named frames from sprite sheets and keeps them in two maps that must agree: `frames`
 * lists what is known under a name, newest last, and `sheets` tells whether a sheet's frames are
 * complete. Adding runs from the sheet's dictionary through its picture to addSpriteFrame(), which
 * does the filing. The removals by condition or by name clear the flag of the sheets they touch.
 * Loading such a sheet again then reads its file once more and fills in just what is missing.
 */
#include "platform/engine/texture/sprite_frame_cache.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/geometry_text.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"

#include <algorithm>

namespace vestra {

namespace {

// The result refers into the map, or to the shared null value when the key is absent. It must not
// be kept longer than the map.
const Value& at(const ValueMap& map, const char* key)
{
    auto found = map.find(key);
    return found == map.end() ? Value::Null : found->second;
}

// A sheet's picture may lie there in another format than the sheet names.
Texture2D* loadSheetPicture(const std::string& plist, const std::string& textureFile, const ValueMap& metadata)
{
    // The order of the candidates decides: first the caller's file, then the names in the
    // metadata, taken relative to the sheet, and last the sheet's own name. For "ui/a.plist" the
    // last group is "ui/a.webp", "ui/a.png" and "ui/a.jpg".
    FileUtils& files = *FileUtils::getInstance();
    const std::string sheet = files.fullPathForFilename(plist);
    std::vector<std::string> candidates;
    if (!textureFile.empty())
        candidates.push_back(textureFile);
    for (const char* key : { "realTextureFileName", "textureFileName" }) {
        const std::string name = at(metadata, key).asString();
        if (!name.empty())
            candidates.push_back(files.fullPathRelativeTo(name, sheet));
    }
    for (const char* extension : { ".webp", ".png", ".jpg" })
        candidates.push_back(sheet.substr(0, sheet.rfind('.')) + extension);

    // The first file that exists settles it. If it cannot be loaded, the result is null and later
    // candidates are not tried.
    for (const std::string& file : candidates) {
        if (files.isFileExist(file))
            return Director::getInstance()->getTextureCache()->addImage(file);
    }
    os::log(os::LogError, "sheet", "no picture for " + plist);
    return nullptr;
}

// Format 3 names its keys differently; any other number takes the shorter names. The four values
// mean the same in both: rectangle, rotation, offset and size before trimming.
SpriteFrame* readFrame(const ValueMap& entry, int format, Texture2D* texture)
{
    const bool third = format == 3;
    return SpriteFrame::create(texture, rectFromText(at(entry, third ? "textureRect" : "frame").asString()),
        at(entry, third ? "textureRotated" : "rotated").asBool(),
        pointFromText(at(entry, third ? "spriteOffset" : "offset").asString()),
        sizeFromText(at(entry, third ? "spriteSourceSize" : "sourceSize").asString()));
}

}

SpriteFrameCache* SpriteFrameCache::getInstance()
{
    // The object is not deleted, so the end of the process does not release its frames through a
    // static destructor.
    static auto* cache = new SpriteFrameCache;
    return cache;
}

// --- Adding -----------------------------------------------------------------------------------------------------------

void SpriteFrameCache::addSpriteFramesWithFile(const std::string& plist, const std::string& textureFile)
{
    // A sheet that has lost a frame does not count as loaded and passes this check, which is how
    // its frames come back.
    if (plist.empty() || isSheetLoaded(plist))
        return;
    const ValueMap dictionary = FileUtils::getInstance()->getValueMapFromFile(plist);
    if (dictionary.empty())
        return;
    // Without a picture the sheet is not marked as loaded, so a later call tries again.
    if (Texture2D* texture = loadSheetPicture(plist, textureFile, at(dictionary, "metadata").asValueMap()))
        addSpriteFrames(dictionary, texture, plist);
}

// Keeps a frame that this sheet already has under a name, even if `texture` is another one, so
// that users of the old frame and later lookups share one object.
void SpriteFrameCache::addSpriteFrames(const ValueMap& dictionary, Texture2D* texture, const std::string& plist)
{
    const int format = at(at(dictionary, "metadata").asValueMap(), "format").asInt();
    for (const auto& [name, entry] : at(dictionary, "frames").asValueMap()) {
        const RefVector<SpriteFrame>& known = frames[name];
        if (std::any_of(known.begin(), known.end(), [&](const auto& frame) { return frame->getPlist() == plist; }))
            continue; // the sheet had lost others
        SpriteFrame* frame = readFrame(entry.asValueMap(), format, texture);
        // Must come before addSpriteFrame(), which registers the sheet and looks for duplicates by
        // this value.
        frame->setPlist(plist);
        addSpriteFrame(frame, name);
    }
    // Set after the loop, because addSpriteFrame() enters a new sheet as incomplete.
    sheets[plist] = true;
}

// Files the frame as the newest of its name. A name holds at most one frame from a sheet: with
// frames from X and then Y, adding another from X leaves Y, X, and a lookup now finds the one from
// X. Once that is removed, the one from Y is found again.
void SpriteFrameCache::addSpriteFrame(SpriteFrame* frame, const std::string& name)
{
    if (!frame)
        return;
    frame->setName(name);
    // Does nothing for a sheet already entered, so a complete one stays complete.
    sheets.try_emplace(frame->getPlist(), false);
    RefVector<SpriteFrame>& known = frames[name];
    std::erase_if(known, [frame](const auto& other) { return other->getPlist() == frame->getPlist(); });
    known.push_back(frame);
}

bool SpriteFrameCache::isSheetLoaded(const std::string& plist) const
{
    const auto sheet = sheets.find(plist);
    return sheet != sheets.end() && sheet->second;
}

// --- Looking up -------------------------------------------------------------------------------------------------------

SpriteFrame* SpriteFrameCache::getSpriteFrameByName(const std::string& name) const
{
    // back() on an empty list would be undefined, hence the second check.
    auto found = frames.find(name);
    return found == frames.end() || found->second.empty() ? nullptr : found->second.back().get();
}

// Walks from the newest frame to the oldest and takes the first whose sheet is permitted. The
// parameter hides the member `sheets` in here.
SpriteFrame* SpriteFrameCache::getSpriteFrameByName(const std::string& name, const std::unordered_set<std::string>& sheets) const
{
    if (sheets.empty())
        return getSpriteFrameByName(name);
    auto found = frames.find(name);
    if (found == frames.end())
        return nullptr;
    const RefVector<SpriteFrame>& known = found->second;
    auto newest
        = std::find_if(known.rbegin(), known.rend(), [&](const auto& frame) { return sheets.contains(frame->getPlist()); });
    return newest == known.rend() ? nullptr : newest->get();
}

SpriteFrame* SpriteFrameCache::getFrameOrSingleImage(const std::string& name)
{
    if (SpriteFrame* known = getSpriteFrameByName(name))
        return known;
    // The texture cache may answer with its placeholder for a missing file. That picture is then
    // the frame of this name until it is removed.
    Texture2D* texture = Director::getInstance()->getTextureCache()->addImage(name);
    if (!texture)
        return nullptr;
    // The rectangle starts at zero and covers the whole picture.
    SpriteFrame* frame = SpriteFrame::create(texture, { {}, texture->getContentSize() });
    addSpriteFrame(frame, name);
    return frame;
}

// --- Removing ---------------------------------------------------------------------------------------------------------

// A sheet that has lost a frame counts as not loaded, so that the next adding brings the frame back.
template <typename Condition> void SpriteFrameCache::removeWhere(Condition condition)
{
    // Empty lists go in a second pass, since erasing from the map inside this loop would
    // invalidate its iterator.
    for (auto& [name, known] : frames) {
        std::erase_if(known, [&](const auto& frame) {
            const bool goes = condition(name, *frame);
            if (goes)
                sheets[frame->getPlist()] = false;
            return goes;
        });
    }
    std::erase_if(frames, [](const auto& entry) { return entry.second.empty(); });
}

void SpriteFrameCache::removeSheet(const std::string& plist)
{
    if (!sheets.contains(plist))
        return;
    // Must run before the erase below: it writes the sheet's flag and would otherwise enter the
    // sheet again.
    removeWhere([&](const std::string&, const SpriteFrame& frame) { return frame.getPlist() == plist; });
    sheets.erase(plist);
}

// Goes by name alone. If two sheets both have a frame "a.png" and the dictionary lists it, both
// lose it and both count as incomplete.
void SpriteFrameCache::removeSpriteFrames(const ValueMap& dictionary)
{
    const ValueMap& listed = at(dictionary, "frames").asValueMap();
    removeWhere([&](const std::string& name, const SpriteFrame&) { return listed.contains(name); });
}

void SpriteFrameCache::removeSpriteFrames(Texture2D* texture)
{
    // A null texture matches nothing; without the test it would match frames that have no texture.
    removeWhere([&](const std::string&, const SpriteFrame& frame) { return texture && frame.getTexture() == texture; });
}

void SpriteFrameCache::removeSpriteFrame(const std::string& removed)
{
    auto found = frames.find(removed);
    if (found == frames.end())
        return;
    // The list is what tells which sheets are affected, so the flags are cleared before it is
    // erased.
    for (const auto& frame : found->second)
        sheets[frame->getPlist()] = false;
    frames.erase(found);
}

void SpriteFrameCache::removeAll()
{
    frames.clear();
    sheets.clear();
}

}
