// All known frames by name. A lookup takes the frame added last.
#pragma once

#include "platform/engine/object/value.h"
#include "platform/engine/texture/sprite_frame.h"

#include <unordered_map>
#include <unordered_set>

namespace vestra {

class SpriteFrameCache {
public:
    static SpriteFrameCache* getInstance();

    void addSpriteFramesWithFile(const std::string& plist, const std::string& textureFile = {});
    void addSpriteFrames(const ValueMap& dictionary, Texture2D* texture, const std::string& plist);
    void addSpriteFrame(SpriteFrame* frame, const std::string& name);
    bool isSheetLoaded(const std::string& plist) const;

    SpriteFrame* getSpriteFrameByName(const std::string& name) const; // null when unknown
    // Only frames of these sheets; an empty set means any.
    SpriteFrame* getSpriteFrameByName(const std::string& name, const std::unordered_set<std::string>& sheets) const;

    // Returns the named frame. Without one, it loads the picture file of that name and caches it as a frame, or returns null.
    SpriteFrame* getFrameOrSingleImage(const std::string& name);

    void removeSheet(const std::string& plist);
    void removeSpriteFrames(const ValueMap& dictionary);
    void removeSpriteFrames(Texture2D* texture);
    void removeSpriteFrame(const std::string& name);
    void removeAll();

private:
    template <typename Condition> void removeWhere(Condition condition);

    std::unordered_map<std::string, RefVector<SpriteFrame>> frames; // in the order of adding
    std::unordered_map<std::string, bool> sheets; // those with frames here, and whether none of them is missing
};

}
