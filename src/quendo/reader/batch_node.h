// Points the pictures of a batched scene file at the merged sheets, once they exist.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "src/quendo/timeline/animation_manager.h"

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quendo {

class KIVBatchNodeListener {
public:
    virtual void onListener() = 0;
    virtual ~KIVBatchNodeListener() = default;
};

// Belongs to the file's root node.
class KIVBatchNode : public Ref, public KIVBatchNodeListener {
public:
    using SheetNames = std::map<std::string, std::vector<std::string>>;

    static KIVBatchNode* create() { return vestra::createWith<KIVBatchNode>(&KIVBatchNode::init); }
    ~KIVBatchNode() override;
    virtual bool init() { return true; }

    void setRootNode(Node* node, KIVAnimationManager* manager); // the first one counts
    void setBatchPlistSpriteNames(const SheetNames& names) { sheetSpriteNames = names; }

    void onListener() override { mergeFinish(); }
    void mergeFinish();
    void batchEnd(Node* node); // with all below it, but for batched files of their own
    bool resetNode(Node* node); // false for one without pictures
    bool resetSprite(vestra::Sprite* sprite); // false when its picture has no name

private:
    Weak<Node> rootNode;
    Weak<KIVAnimationManager> animationManager;
    SheetNames sheetSpriteNames;
    std::string fileName;
};

// Batched files on stage, by name.
class KIVBatchNodeManager {
public:
    static KIVBatchNodeManager* getInstance();

    void addListener(const std::string& fileName, KIVBatchNodeListener* listener) { listeners[fileName].insert(listener); }
    void removeListener(const std::string& fileName, KIVBatchNodeListener* listener) { listeners[fileName].erase(listener); }
    void removeListener(KIVBatchNodeListener* listener);
    void dispatchEvent(const std::string& fileName); // its sheets have been merged

private:
    std::unordered_map<std::string, std::unordered_set<KIVBatchNodeListener*>> listeners; // they sign off when they die
};

}
