// The scripts of one loaded scene file: its nodes and buttons by their script keys, and the files embedded in it by path.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/quendo/timeline/animation_manager.h"

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace quendo {

class ZappetKivManager;

// A file that contains this one, and the path by which it knows it; the file itself stands here with an empty path.
struct RootKivManger {
    std::string path;
    Weak<ZappetKivManager> manager;
};

class ZappetKivManager : public Ref {
public:
    using TreeIndex = std::map<std::string, std::map<std::string, std::string>>; // "func", "btn", "msg" -> name -> tree key
    using ParameterNames
        = std::map<std::string, std::map<std::string, std::vector<std::string>>>; // function -> "boolKeys", "stringKeys"

    // --- Filled by the scene reader -----------------------------------------------------------------------------------
    TreeIndex scriptTreeTable;
    ParameterNames scriptParamTable;
    std::vector<RootKivManger> rootManagers;
    void setKIVAnimationManager(KIVAnimationManager* newManager) { animationManager = newManager; }
    KIVAnimationManager* getKIVAnimationManager() const { return animationManager; }
    void setRootNode(Node* node) { rootNode = node; }
    Node* getRootNode() const { return rootNode.get(); }
    void onAssignKIVZappetKivManagerZappetName(const std::string& key, Node* node);
    void onAssignKIVZappetKivManagerZappetPath(const std::string& path, ZappetKivManager* embedded);
    void parseTreeMapAndStartUpdate(); // once the whole tree of nodes stands

private:
    std::map<std::string, Weak<Node>> nodesByKey;
    std::unordered_map<std::string, RefPtr<ZappetKivManager>> embeddedManagers; // at any depth, by path
    RefPtr<KIVAnimationManager> animationManager;
    Weak<Node> rootNode;
};

}
