// Every node's membership in a merge area: the sheets and fonts of a scene that are packed into shared textures while the
// game runs. When an area is finished, its root re-points the sprites, labels and particles below it.
#pragma once

#include "platform/engine/object/ref.h"

#include <string>
#include <unordered_set>

namespace vestra {

class CustomEventListener;

// What the engine asks of the texture merger. Without one, nothing was ever merged.
struct MergeResult {
    int status = 2;
    int version = 0;
    std::unordered_set<std::string> plists;
};

struct MergeFont {
    bool useNewFnt = false;
    int code = 0;
    std::string newFntName;
};

struct MergeService {
    virtual ~MergeService() = default;
    virtual bool enabled() { return false; }
    virtual MergeResult getMergeResult(const std::string& /*areaId*/) { return {}; }
    virtual MergeResult getMergeResultOfSigleImg(const std::string& /*areaId*/, const std::string& /*image*/) { return {}; }
    virtual MergeFont getMergeResultOfFnt(const std::string& /*areaId*/, const std::string& /*font*/, const std::string& /*text*/)
    {
        return {};
    }
    virtual void requestMerge(const std::string& /*areaId*/) { }
};

void setMergeService(MergeService* service); // null: none
MergeService& mergeService();

class KivBatchProtocol {
public:
    virtual ~KivBatchProtocol();

    bool isMergeRoot = false; // only these listen for the end of a merge

    void setMergeID(const std::string& id);

    // The id that applies to the node of `protocol`: its own, else the nearest ancestor's.
    const std::string& getMergeID(KivBatchProtocol* protocol);

    void recursiveProcessNode(KivBatchProtocol* node, const std::string& id);
    bool processNode(KivBatchProtocol* node, const std::string& id);

    // Looks its pictures up anew in the merged sheets; true when the node has any.
    virtual bool onMergeFinished(const MergeResult&) { return false; }

private:
    std::string mergeID;
    RefPtr<CustomEventListener> finishListener;
};

}
