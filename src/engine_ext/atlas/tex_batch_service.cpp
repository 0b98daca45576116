/*
 * Collects what an area shows, has its fonts copied and hands the content to the merge center. A
 * queued request first adds to the area's stored fonts, sheets and single pictures; then the
 * copies are made one by one, and after the last one the merge starts if something calls for it.
 * The look-ups read the same area data, so they answer from the state reached so far. While the
 * service is disabled, requests are dropped and merge look-ups give empty results.
 */
#include "src/engine_ext/atlas/tex_batch_service.h"

#include "platform/base/singleton.h"
#include "src/engine_ext/atlas/merge/kiv_font_tool.h"
#include "src/engine_ext/text/localization_mgr_v2.h"

#include <algorithm>

namespace mtp {

namespace {

constexpr float saveDelay = 0.1f;

// The pieces are joined without separators, because the result is used as a set of characters and
// not as a text to show.
std::string textShownIn(const RequestMergeFont1::ReqFnt& font)
{
    if (font.lanFile.empty())
        return font.text;
    const LocalizationModelV2 table { true, font.lanFile, font.lanKey };
    LocalizationMgrV2* languages = LocalizationMgrV2::getInstance();
    std::string text = font.text;
    for (const std::string& more :
        font.lanKey.empty() ? languages->getLocalizationValues(table) : std::vector { languages->getString(table) })
        text += more;
    return text;
}

// Each of the three adds to the area's content, and answers whether that needs a merge.
bool updateRequestFont(ModAreaDat& data, const RequestMergeFont1& request)
{
    bool pending = false;
    for (const RequestMergeFont1::ReqFnt& font : request.fonts) {
        const std::string text = textShownIn(font);
        OldFNTData& original = data.oldFntInfo[font.fntName];
        original.newFntName = font.newFntName;
        original.needPickFnt |= !text.empty();
        NewFNTData& copy = data.newFntInfo[font.newFntName];
        // This has to run before the new characters are added, or none would ever be missing. A
        // merged copy with A and B stays merged for "BA"; for "BC" it counts as unmerged, and its
        // set grows to A, B and C.
        copy.isMerged = copy.isMerged && !copy.charSet.empty() && isInCharSet(text, copy.charSet);
        stringInsertToUtf32CodePoint(text, copy.charSet);
        pending |= !copy.isMerged;
    }
    return pending;
}

bool updateRequestPlist(ModAreaDat& data, const RequestMergeImage& request)
{
    bool changed = false;
    // With |= the call is made for each sheet, even after a change was found; || would skip the
    // rest.
    for (const auto& [sheet, frames] : request.plists)
        changed |= merge2MapFromMap(data.rawPlistInfo, { { sheet, frames } });
    if (!merge2SetFromSet(data.sigleFrameNames, request.singleImages))
        return changed;
    merge2SetFromSet(data.rawPlistInfo[""], request.singleImages);
    return true;
}

bool pickFnt2Plist(ModAreaDat& data)
{
    bool changed = false;
    // The pages of the copies are packed like pictures, so a page name that is not listed yet
    // calls for a merge by itself.
    for (const auto& [name, copy] : data.newFntInfo)
        changed |= data.rawPlistInfo[""].insert(pageNameOfFont(name)).second;
    return changed;
}

}

TexBatchService* TexBatchService::getInstance() { return os::singleton<TexBatchService>(); }

TexBatchService::TexBatchService()
{
    prepareMergeFolder();
    vestra::setMergeService(this);
}

TexBatchService::~TexBatchService() { vestra::setMergeService(nullptr); }

// --- Requests ---------------------------------------------------------------------------------------------------------

void TexBatchService::preSetMerge(const RequestMergeImage& images, const RequestMergeFont1& fonts)
{
    if (enabled())
        declared[images.areaId] = { images, fonts };
}

void TexBatchService::requestMerge(const std::string& areaId)
{
    if (!enabled())
        return;
    // extract() takes the declaration out of the map, so a second call finds nothing until the
    // area is declared again.
    if (auto request = declared.extract(areaId))
        requests.add(std::move(request.mapped()));
}

void TexBatchService::requestMerge(const RequestMergeImage& images, const RequestMergeFont1& fonts)
{
    if (enabled())
        requests.add({ images, fonts });
}

void TexBatchService::updateMergeArea(const MergeTaskData& request)
{
    // The map holds areas by unique_ptr, so this reference, which the font callbacks go on using,
    // survives the adding of other areas.
    ModArea& area = *getArea(request.images.areaId);
    area.pendingVersion = request.images.version;
    area.clearMergedFrames = request.images.clearMergedFrames;
    area.clearSourceFrames = request.images.clearSourceFrames;

    // With version 3 stored, a request for 4 merges anew, but one for 3 does not unless it is
    // forced or the status is not merged. Both updates below run in any case, since they also
    // store the new content.
    bool needMerge = request.images.forceMerge || area.data.version < request.images.version || area.data.status != merged;
    needMerge |= updateRequestFont(area.data, request.fonts);
    needMerge |= updateRequestPlist(area.data, request.images);
    if (needMerge) {
        area.data.status = mergeRequested;
        area.saveData(saveDelay);
    }

    std::vector<std::string> fonts;
    for (const auto& [name, font] : area.data.oldFntInfo) {
        if (font.needPickFnt)
            fonts.push_back(name);
    }
    pickFonts(area, std::move(fonts), needMerge);
}

// Has the copies made, one at a time, and then ends the request. A copy that fails is tried again with the next request.
void TexBatchService::pickFonts(ModArea& area, std::vector<std::string> fonts, bool needMerge)
{
    // Each call takes one name off the list and the callback calls again with the rest, so the
    // empty list is the end. The request finishes here without waiting for the outcome of the
    // merge.
    if (fonts.empty()) {
        startMerge(area, needMerge);
        return requests.finish();
    }
    const std::string font = std::move(fonts.back());
    fonts.pop_back();
    const std::string copyName = area.data.oldFntInfo[font].newFntName;
    const NewFNTData& copy = area.data.newFntInfo[copyName];
    const auto goOn = life.guard([this, &area, copyName, fonts, needMerge](bool made) {
        // A failed copy stays unmarked and does not hold up the fonts after it.
        if (made) {
            area.data.newFntInfo[copyName].isMerged = true;
            area.saveDataNoDelay();
        }
        pickFonts(area, fonts, needMerge);
    });
    if (copy.isMerged || copy.charSet.empty())
        goOn(true);
    else
        KivFontTool::getInstance()->createUserLetterWithNewAtlasName(
            font, copyName, codePointSetToUtf8String(copy.charSet), goOn);
}

void TexBatchService::startMerge(ModArea& area, bool needMerge)
{
    // The call runs even when a merge is already certain, because the page names must be in
    // rawPlistInfo before it is handed on.
    needMerge |= pickFnt2Plist(area.data);
    area.data.status = needMerge ? mergeRequested : merged;
    area.saveData(saveDelay);
    if (needMerge)
        MergeCenter::getInstance()->startMerge(&area, area.data.rawPlistInfo);
}

// --- Look-ups ---------------------------------------------------------------------------------------------------------

ModArea* TexBatchService::getArea(const std::string& areaId)
{
    // An unknown area gets an empty pointer from operator[], which is filled at once, so a look-up
    // creates the area too.
    std::unique_ptr<ModArea>& area = areas[areaId];
    if (!area)
        area = std::make_unique<ModArea>(areaId, this);
    return area.get();
}

ResponseMergeResult TexBatchService::getMergeResult(const std::string& areaId)
{
    if (!enabled())
        return {};
    const ModAreaDat& data = getArea(areaId)->data;
    return { data.status, data.version, { data.plist.begin(), data.plist.end() } };
}

ResponseMergeResult TexBatchService::getMergeResultOfPlist(const std::string& areaId, const std::string& frame)
{
    return enabled() && getArea(areaId)->data.hasFrame(frame) ? getMergeResult(areaId) : ResponseMergeResult();
}

// A picture is also known by its name on the merged sheet, which has no folders.
ResponseMergeResult TexBatchService::getMergeResultOfSigleImg(const std::string& areaId, const std::string& image)
{
    // The slash makes whole names match: "icon.png" finds "menu/icon.png" but not "bigicon.png".
    const auto isMeant = [&](const std::string& single) { return single == image || single.ends_with("/" + image); };
    if (enabled() && std::ranges::any_of(getArea(areaId)->data.sigleFrameNames, isMeant))
        return getMergeResult(areaId);
    return getMergeResultOfPlist(areaId, image);
}

ResponseMergeFnt TexBatchService::getMergeResultOfFnt(const std::string& areaId, const std::string& font, const std::string& text)
{
    if (!enabled())
        return {};
    const ModAreaDat& data = getArea(areaId)->data;
    const auto original = data.oldFntInfo.find(font);
    if (original == data.oldFntInfo.end())
        return { .code = data.newFntInfo.contains(font) ? fontIsCopy : fontUnknown };
    const auto copy = data.newFntInfo.find(original->second.newFntName);
    if (copy == data.newFntInfo.end())
        return { .code = copyUnknown };
    if (!isInCharSet(text, copy->second.charSet))
        return { .code = characterMissing, .newFntName = copy->first };
    // A finished copy is not enough: until the whole area is merged, useNewFnt stays false
    // although the code is fontKnown.
    return { .useNewFnt = data.status == merged && copy->second.isMerged, .code = fontKnown, .newFntName = copy->first };
}

}
