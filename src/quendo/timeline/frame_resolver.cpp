/*
 * Finds a sprite frame by name, going from cheap to costly sources. FrameResolver::find asks the
 * cache, then the merge area, then loads sheets or a single picture file, and at last may use the
 * placeholder. The order argument decides whether the area or the named file may replace a frame
 * that was already found.
 */
#include "src/quendo/timeline/frame_resolver.h"

#include "platform/engine/scene/batch_protocol.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

using namespace vestra;

namespace quendo {

namespace {

using Sheets = std::unordered_set<std::string>;

SpriteFrame* loadAndFind(const std::string& name, const Sheets& sheets)
{
    SpriteFrameCache* cache = SpriteFrameCache::getInstance();
    for (const std::string& sheet : sheets)
        cache->addSpriteFramesWithFile(sheet);
    return sheets.empty() ? nullptr : cache->getSpriteFrameByName(name, sheets);
}

// The area's own picture instead of the one found elsewhere, once the area is merged.
SpriteFrame* findMerged(const std::string& name, const std::string& areaId, SpriteFrame* elsewhere)
{
    enum { NotMergedYet = 0, Merged = 1 };
    const MergeResult merged = mergeService().getMergeResult(areaId);
    // Once merged, the area's answer counts even when it is null; find then goes on to its other
    // sources. Until then each lookup requests the merge again and makes do with the frame found
    // elsewhere.
    if (merged.status == Merged)
        return loadAndFind(name, merged.plists);
    if (merged.status == NotMergedYet)
        mergeService().requestMerge(areaId);
    return elsewhere;
}

}

SpriteFrame* wholePicture(const std::string& path, const std::string& recordedName)
{
    Texture2D* texture = path.empty() ? nullptr : Director::getInstance()->getTextureCache()->addImage(path);
    if (!texture)
        return nullptr;
    SpriteFrame* frame = SpriteFrame::create(texture, { {}, texture->getContentSize() });
    frame->setTextureFileName(recordedName);
    return frame;
}

SpriteFrame* FrameResolver::find(const std::string& name, const std::string& sheet, bool usePlaceholder, Order order) const
{
    SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName(name, plists);
    // With SheetsFirst the area is asked even after a hit in the cache; otherwise only after a
    // miss.
    if (!areaId.empty() && (!frame || order == Order::SheetsFirst))
        frame = findMerged(name, areaId, frame);
    if (frame)
        return frame;

    const bool onlyFiles = VestraConfig::getIgnoreQSBPath();
    if (order == Order::NamedFileFirst || !onlyFiles)
        frame = loadAndFind(name, plists);
    if (!frame || order == Order::NamedFileFirst) {
        const std::string file = rootPath + name;
        // A named sheet replaces the frame even with null, whereas a picture file does so only
        // when it loads.
        if (!onlyFiles && !sheet.empty())
            frame = loadAndFind(name, { rootPath + sheet });
        else if (SpriteFrame* picture = wholePicture(file, onlyFiles && order == Order::NamedFileFirst ? name : file))
            frame = picture;
    }
    // An empty placeholder path gives null, so callers must still expect it.
    if (!frame && usePlaceholder)
        frame = wholePicture(VestraConfig::getDefaultEmptyPic(), VestraConfig::getDefaultEmptyPic());
    return frame;
}

}
