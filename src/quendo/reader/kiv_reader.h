// Reads a scene file into a tree of nodes, with its timelines and scripts.
//
// A reader serves one file. A file embedded in it is read by a reader of its own, which shares the context of the first.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/quendo/reader/interfaces.h"
#include "src/quendo/timeline/animation_manager.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <unordered_set>
#include <vector>

namespace QuendoInfo {
class BatchKiv;
class Keyframe;
class KivFile;
class Node;
class Sequences;
class Value;
class Zappet;
}

namespace vestra {
class Scene;
}

namespace quendo {

class NodeLoaderLibrary;
class ZappetKivManager;

// A scene file that can't be shown: an embedded file without root, a property of an unknown type.
struct SceneFileError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class KIVReader : public Ref, public OwnerRecords {
public:
    KIVReader(NodeLoaderLibrary* library = nullptr, KIVMemberVariableAssigner* assigner = nullptr,
        KIVSelectorResolver* resolver = nullptr, NodeLoaderListener* listener = nullptr);
    explicit KIVReader(const KIVReader* parent); // for a file embedded in the parent's
    ~KIVReader() override;

    // --- Reading: null for a file that is missing, damaged or can't be shown ------------------------------------------
    Node* readNodeGraphFromFile(const std::string& name, Ref* owner = nullptr);
    Node* readNodeGraphFromFile(const std::string& name, Ref* owner, const Size& parentSize);
    Node* readNodeGraphFromData(std::shared_ptr<const QuendoInfo::KivFile> file, Ref* owner, const Size& parentSize);
    vestra::Scene* createSceneWithNodeGraphFromFile(const std::string& name, Ref* owner = nullptr); // Empty in place of null.

    void setPlist(const std::unordered_set<std::string>& sheets); // pictures are looked for in these alone
    void setBatchMode(bool on) { batchMode = on; } // files called ".batchquendo" are read so anyway
    void setBatchAreaId(const std::string& id);
    void setKIVRootPath(const std::string& path);

    // --- What came with the file ------------------------------------------------------------------------------------
    KIVAnimationManager* getAnimationManager() const { return animationManager; }
    ZappetKivManager* getZappetKivManager() const; // null for a file without scripts
    using ScriptManagers = std::map<Node*, RefPtr<ZappetKivManager>>; // by the root of their file
    ScriptManagers getZappetKivManagers() const; // of the embedded files too
    using AnimationManagers = std::map<Node*, RefPtr<KIVAnimationManager>>; // likewise
    AnimationManagers getAnimationManagers() const;
    bool isZappetNode() const { return hasScripts; }

    // --- For the loaders ----------------------------------------------------------------------------------------------
    const std::string& readCachedString(int index) const; // "" for an index that the file does not have
    SpriteFrame* getSpriteFrameByName(const std::string& name, const std::string& sheet, bool usePlaceholder) const;
    const std::string& getKIVRootPath() const { return pictures.rootPath; }
    const std::string& getBatchAreaId() const { return pictures.areaId; }
    const std::unordered_set<std::string>& getPlist() const { return pictures.plists; }
    std::string mergedFont(const std::string& fontFile) const; // the font's form in the merge area, if there is one
    Ref* getOwner() const { return owner; }
    KIVSelectorResolver* getKIVSelectorResolver() const { return resolver; }
    const std::set<std::string>& getAnimatedProperties() const { return animatedProperties; } // of the node being read
    Node* readEmbeddedFile(int nameIndex, Node* parentNode, const std::string& zappetKey);

    // A file declares the properties that an embedding file may change on its root.
    void declareProperty(Node* root, const std::string& name) { shared->declaredProperties[root].insert(name); }
    bool isPropertyDeclared(Node* root, const std::string& name) const;

    static std::string deletePathExtension(const std::string& path) { return path.substr(0, path.rfind('.')); }
    static float getResolutionScale();
    static void setResolutionScale(float scale);

private:
    // Shared by the readers of a file and of all that are embedded in it.
    struct Shared {
        AnimationManagers animationManagers;
        ScriptManagers scriptManagers;
        std::map<Node*, std::set<std::string>> declaredProperties; // likewise
        bool hasScripts = false; // True when any of the files has scripts.
        std::vector<std::string> openFiles; // from the outermost in: a file can't embed itself
        int embeddedFiles = 0;
    };
    struct NodeNames {
        std::string className, memberName, zappetName, zappetKey;
    };

    Node* readFile(const std::function<void()>& afterScripts);
    void readSequences();
    void readChannels(const QuendoInfo::Sequences& message, KIVSequence& timeline) const;
    void readFrameNames(const QuendoInfo::BatchKiv& batch);
    void readFileQuendo(const QuendoInfo::Zappet& index);
    Node* readNodeGraph(Node* parent, const QuendoInfo::Node& message);
    void becomeRootOfFile(Node* node);
    void readAnimatedProperties(Node* node, const QuendoInfo::Node& message);
    RefPtr<KIVKeyframe> readKeyframe(int propertyType, const QuendoInfo::Keyframe& message) const;
    Node* takeEmbeddedRoot(class KIVFile* placeholder, const NodeNames& names);
    void assignKIVMemberVariable(int targetType, const NodeNames& names, Node* node);
    void assignCustomProperty(const vestra::ValueMap& properties, Node* node);

    RefPtr<NodeLoaderLibrary> library;
    KIVMemberVariableAssigner* assigner = nullptr;
    KIVSelectorResolver* resolver = nullptr;
    NodeLoaderListener* listener = nullptr;
    RefPtr<Ref> owner;

    std::shared_ptr<const QuendoInfo::KivFile> file;
    std::shared_ptr<Shared> shared;
    RefPtr<KIVAnimationManager> animationManager;
    RefPtr<ZappetKivManager> scripts;
    bool hasScripts = false;
    bool batchMode = false;
    FrameResolver pictures;
    std::map<std::string, std::vector<std::string>> frameTextureTable;
    std::set<std::string> animatedProperties;
};

}
