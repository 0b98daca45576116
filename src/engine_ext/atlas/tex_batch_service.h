// Lets the pictures and fonts of one screen be drawn from a few sheets that are made on the device, and kept there.
//
// Somebody declares what an area shows. Its fonts are then cut down to the characters in use and everything is packed, one
// request after another. Until that is done, and whenever it fails, the area's nodes stay on their source sheets.
#pragma once

#include "platform/engine/scene/batch_protocol.h"
#include "src/engine_ext/atlas/merge/mod_area.h"

namespace mtp {

struct RequestMergeImage {
    struct ReqPlist {
        std::string plistName;
        Names frames;
    };

    std::string areaId;
    int version = 0; // a higher one than the last merges anew
    bool forceMerge = false;
    bool clearMergedFrames = false; // the frames of the earlier merge leave the cache
    bool clearSourceFrames = false; // The frames of the source sheets leave the cache.
    Names singleImages;
    std::vector<ReqPlist> plists;
};

struct RequestMergeFont1 {
    struct ReqFnt {
        std::string fntName, newFntName;
        std::string lanKey, lanFile; // a text of that table, or without a key all of its texts
        std::string text;
    };

    std::vector<ReqFnt> fonts;
};

using ResponseMergeResult = vestra::MergeResult;
using ResponseMergeFnt = vestra::MergeFont;

class TexBatchService : public vestra::MergeService, public ModAreaDelegate {
public:
    enum FontCode { fontKnown = 0, characterMissing = 2, copyUnknown = 3, fontUnknown = 4, fontIsCopy = 10 };

    static TexBatchService* getInstance(); // The first call installs it as the engine's merge service.
    TexBatchService();
    ~TexBatchService() override;
    bool enabled() override { return __TextureBatchService_Enable; }

    void preSetMerge(const RequestMergeImage& images, const RequestMergeFont1& fonts); // replaces an earlier declaration
    void requestMerge(const std::string& areaId) override; // starts what was declared, once
    void requestMerge(const RequestMergeImage& images, const RequestMergeFont1& fonts);

    // None of these starts a merge.
    ModArea* getArea(const std::string& areaId); // made from its saved data when it is not there yet
    ResponseMergeResult getMergeResult(const std::string& areaId) override;
    ResponseMergeResult getMergeResultOfPlist(const std::string& areaId, const std::string& frame); // if the area has the frame
    ResponseMergeResult getMergeResultOfSigleImg(const std::string& areaId, const std::string& image) override;
    ResponseMergeFnt getMergeResultOfFnt(const std::string& areaId, const std::string& font, const std::string& text) override;

private:
    struct MergeTaskData {
        RequestMergeImage images;
        RequestMergeFont1 fonts;
    };

    void updateMergeArea(const MergeTaskData& request);
    void pickFonts(ModArea& area, std::vector<std::string> fonts, bool needMerge);
    void startMerge(ModArea& area, bool needMerge);

    std::map<std::string, std::unique_ptr<ModArea>> areas;
    std::map<std::string, MergeTaskData> declared; // by area
    SerialQueue<MergeTaskData> requests { [this](const MergeTaskData& request) { updateMergeArea(request); } };
    vestra::Lifetime life;
};

}
