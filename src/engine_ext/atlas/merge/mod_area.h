// One merge area: the pictures and fonts of a screen, and the state of the sheets made of them. It is saved across runs.
#pragma once

#include "src/engine_ext/atlas/merge/merge_center.h"
#include "src/kiv_core/json/data_default.h"

namespace mtp {

enum MergeStatus { neverMerged = 0, merged = 1, mergeRequested = 2 };

struct OldFNTData {
    std::string newFntName; // of its cut-down copy
    bool needPickFnt = false; // some text is shown in it
};

struct NewFNTData {
    bool isMerged = false; // its files hold these characters
    CodePoints charSet;
};

// The content only grows.
struct ModAreaDat {
    static ModAreaDat fromJson(const json11::Json& json);
    json11::Json toJson() const;
    bool hasFrame(const std::string& name) const;

    int version = 0; // of the content that the merged sheets hold
    float scale = 1;
    int status = neverMerged;
    Names plist; // the merged sheets
    std::map<std::string, OldFNTData> oldFntInfo; // by the font that the labels name
    std::map<std::string, NewFNTData> newFntInfo; // by the name of the copy
    NameSets rawPlistInfo; // frames by source sheet; under "" the single pictures and the copies' pages
    Names sigleFrameNames; // the single pictures that were asked for
};

class ModAreaDelegate : public vestra::Watchable {
public:
    virtual ~ModAreaDelegate() = default;
    virtual void areaDealTextureFinish(const std::string& /*areaId*/) { } // the area's nodes show the new sheets
    virtual void areaTextureSaved(const std::string& /*areaId*/, const Names& /*sheetNames*/) { }
};

class ModArea : public TaskInterface, public DataDefault {
public:
    ModArea(std::string areaId, ModAreaDelegate* delegate);
    ~ModArea() override;
    const std::string& getAreaId() const { return areaId; }
    void setAreaId(std::string id) { areaId = std::move(id); }

    void saveData(float delay);
    void saveDataNoDelay();
    void toBackground() override { saveDataNoDelay(); }

    std::string getSaveFileNamePrefix() override { return "mergeTexture/mergetexture_" + areaId; }
    float getMergeScale() override { return data.scale; }
    void removePreloadSpriteFrame(const Names&) override;
    void finishLoadMergePlist(const Names& sheetNames) override { data.plist = sheetNames; }
    void notifyQuendoRefreshSprite() override;
    void removeAppointedTextures(const Names& textures) override;
    void dealTextureSaved(const Names& sheetNames, const Names&) override;
    void onSheetsNotWritten() override;

    ModAreaDat data;

    // Of the request that was taken up last.
    int pendingVersion = 0;
    bool clearMergedFrames = false, clearSourceFrames = false;

private:
    std::string areaId;
    vestra::Watched<ModAreaDelegate> delegate;
};

void notifyMergeFinish(std::string areaId); // the area's nodes look their pictures and fonts up again

}
