/*
 * Holds the record of one merge area and reacts to the stages of its merge. The constructor reads
 * the record through fromJson, and saveDataNoDelay writes it back through toJson, either at once
 * or after a delay by way of saveData. The merge callbacks change status, plist and version in
 * that record, clear old frames and textures, and pass the news on to the delegate and to event
 * listeners. They read pendingVersion and the two clear flags, which therefore have to be set for
 * a request before its callbacks arrive.
 */
#include "src/engine_ext/atlas/merge/mod_area.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/engine_ext/atlas/packer/packer_files.h"

#include <algorithm>

namespace mtp {

using vestra::Director;

// --- The saved form ---------------------------------------------------------------------------------------------------

ModAreaDat ModAreaDat::fromJson(const json11::Json& json)
{
    constexpr double largestScale = 4;
    ModAreaDat data;
    data.status = json["status"].int_value();
    data.version = json["version"].int_value();
    // A missing or non-numeric member reads as 0, so it leaves the default scale of 1, just as -1
    // or 5 would.
    if (const double scale = json["scale"].number_value(); scale > 0 && scale <= largestScale)
        data.scale = static_cast<float>(scale);
    if (data.status == merged) // an interrupted merge may have left a new description beside an old picture
        data.plist = namesOf(json["plist"]);
    for (const auto& [name, font] : json["oldFntInfo"].object_items())
        data.oldFntInfo[name] = { font["newFntName"].string_value(), font["needPickFnt"].bool_value() };
    for (const auto& [name, copy] : json["newFntInfo"].object_items()) {
        data.newFntInfo[name].isMerged = copy["isMerged"].bool_value();
        stringInsertToUtf32CodePoint(copy["charSet"].string_value(), data.newFntInfo[name].charSet);
    }
    readJson2Map(json["rawPlistInfo"], data.rawPlistInfo);
    data.sigleFrameNames = namesOf(json["sigleFrameNames"]);
    return data;
}

json11::Json ModAreaDat::toJson() const
{
    using Object = json11::Json::object;
    Object fonts, copies;
    for (const auto& [name, font] : oldFntInfo)
        fonts[name] = Object { { "newFntName", font.newFntName }, { "needPickFnt", font.needPickFnt } };
    for (const auto& [name, copy] : newFntInfo)
        copies[name] = Object { { "isMerged", copy.isMerged }, { "charSet", codePointSetToUtf8String(copy.charSet) } };
    return Object {
        { "status", status },
        { "version", version },
        { "scale", scale },
        { "plist", plist },
        { "oldFntInfo", fonts },
        { "newFntInfo", copies },
        { "rawPlistInfo", serializeMap2Json(rawPlistInfo) },
        { "sigleFrameNames", sigleFrameNames },
    };
}

bool ModAreaDat::hasFrame(const std::string& name) const
{
    return std::ranges::any_of(rawPlistInfo, [&](const auto& sheet) { return sheet.second.contains(name); });
}

// --- The area ---------------------------------------------------------------------------------------------------------

ModArea::ModArea(std::string id, ModAreaDelegate* delegate) : areaId(std::move(id)), delegate(delegate)
{
    setMainDataKey("mergetexture_" + areaId);
    setBackEvent("appEnterBackground");
    data = ModAreaDat::fromJson(getJsonForKey("dat"));
}

// The delayed save captures this area, so it must not stay scheduled once the area is gone.
ModArea::~ModArea() { Director::getInstance()->getScheduler()->unscheduleAll(this); }

// Several calls within the delay end in one write. A save that is already scheduled is not moved:
// after saveData(5), a saveData(1) two seconds later changes nothing, and the write comes five
// seconds after the first call. It stores the data as they are at that moment, so later changes
// are included.
void ModArea::saveData(float delay)
{
    constexpr char key[] = "TexBatchService_ModAreaData_savedata";
    vestra::Scheduler* scheduler = Director::getInstance()->getScheduler();
    if (delay <= 0)
        saveDataNoDelay();
    else if (!scheduler->isScheduled(key, this))
        scheduler->schedule([this](float) { saveDataNoDelay(); }, this, 0, 0, delay, false, key);
}

void ModArea::saveDataNoDelay()
{
    setJsonForKey("dat", data.toJson());
    flush();
}

void ModArea::removePreloadSpriteFrame(const Names&)
{
    vestra::SpriteFrameCache* frames = vestra::SpriteFrameCache::getInstance();
    if (clearMergedFrames) {
        for (const std::string& sheet : data.plist)
            frames->removeSheet(sheet);
    }
    if (!clearSourceFrames)
        return;
    for (const auto& [sheet, names] : data.rawPlistInfo) {
        // The empty key groups single pictures and the pages of font copies, so it names no sheet
        // that could be removed.
        if (!sheet.empty())
            frames->removeSheet(sheet);
    }
    // Single pictures belong to no source sheet, so their frames have to go one by one.
    for (const std::string& name : data.sigleFrameNames)
        frames->removeSpriteFrame(name);
}

void ModArea::notifyQuendoRefreshSprite()
{
    // The status changes before anyone is told, so that listeners and the delegate already find
    // the area merged.
    data.status = merged;
    notifyMergeFinish(areaId);
    if (delegate)
        delegate->areaDealTextureFinish(areaId);
}

void ModArea::removeAppointedTextures(const Names& textures)
{
    if (textures.empty())
        return;
    pkr::removeUnusedTexturesDely(textures);
    if (!clearSourceFrames)
        return;
    for (const auto& [sheet, names] : data.rawPlistInfo) {
        if (const std::string path = getExistTextureFullPathOfPlistName(sheet); !path.empty())
            Director::getInstance()->getTextureCache()->removeTexture(path);
    }
}

void ModArea::dealTextureSaved(const Names& sheetNames, const Names&)
{
    data.status = merged;
    data.plist = sheetNames;
    // The version is that of the request, not of the present content, which may have grown while
    // the merge ran.
    data.version = pendingVersion;
    saveDataNoDelay();
    if (delegate)
        delegate->areaTextureSaved(areaId, sheetNames);
}

// Some files of the earlier merge may have been replaced, so none of them can be trusted.
void ModArea::onSheetsNotWritten()
{
    data.plist.clear();
    saveDataNoDelay();
}

void notifyMergeFinish(std::string areaId)
{
    // Listeners get a pointer to this call's own copy of the id. One that needs the id after the
    // dispatch has to copy the string.
    Director::getInstance()->getEventDispatcher()->dispatchCustomEvent("K_EventForMergeFinish", &areaId);
}

}
