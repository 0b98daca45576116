/*
 * Builds the node tree of a scene file and ties its animations, scripts and screen variables to
 * it. The outermost read makes a context that the readers of embedded files share; each file then
 * goes through readFile, which takes sequences, frame names and scripts before the nodes, since
 * the nodes refer to them. readNodeGraph creates nodes from the root down, while embedded files
 * come in through readEmbeddedFile and replace their placeholder. A SceneFileError from any depth
 * ends up in readNodeGraphFromData, which then returns null for the scene as a whole.
 */
#include "src/quendo/reader/kiv_reader.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/batch_protocol.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/batch_node.h"
#include "src/quendo/reader/kiv_file.h"
#include "src/quendo/reader/protobuf_cache.h"
#include "src/quendo/schema/quendo_info.pb.h"
#include "src/quendo/script/following_manager.h"
#include "src/quendo/timeline/positions.h"

#include <algorithm>

using namespace vestra;

namespace quendo {

namespace {

// Files that embed others twice and more would grow without end.
constexpr size_t deepestEmbedding = 32;
// The depth limit alone would not do: where each file embeds two others, ten levels already make 2
// + 4 + ... + 1024 = 2046 files.
constexpr int mostEmbeddedFiles = 2000;

}

// Only the library is held by a counted reference. Assigner, resolver and listener are plain
// pointers and must outlive the reading.
KIVReader::KIVReader(
    NodeLoaderLibrary* library, KIVMemberVariableAssigner* assigner, KIVSelectorResolver* resolver, NodeLoaderListener* listener)
    : library(library)
    , assigner(assigner)
    , resolver(resolver)
    , listener(listener)
    , animationManager(makeRef<KIVAnimationManager>())
{
    animationManager->setRootContainerSize(Director::getInstance()->getWindowSize());
}

// The embedded file gets an animation manager of its own but writes into the parent's shared
// context. Batch mode and area are not taken over here; readEmbeddedFile sets them once it knows
// which kind of file it found.
KIVReader::KIVReader(const KIVReader* parent) : KIVReader(parent->library, parent->assigner, parent->resolver, parent->listener)
{
    shared = parent->shared;
    owner = parent->owner;
    setKIVRootPath(parent->pictures.rootPath);
}

KIVReader::~KIVReader() = default;

// --- Reading ----------------------------------------------------------------------------------------------------------

Node* KIVReader::readNodeGraphFromFile(const std::string& name, Ref* newOwner)
{
    return readNodeGraphFromFile(name, newOwner, Director::getInstance()->getWindowSize());
}

vestra::Scene* KIVReader::createSceneWithNodeGraphFromFile(const std::string& name, Ref* newOwner)
{
    vestra::Scene* scene = vestra::Scene::create();
    if (Node* root = readNodeGraphFromFile(name, newOwner))
        scene->addChild(root);
    return scene;
}

Node* KIVReader::readNodeGraphFromFile(const std::string& name, Ref* newOwner, const Size& parentSize)
{
    if (name.empty())
        return nullptr;
    // A dot anywhere in the name counts as an extension: "menu" becomes "menu.quendo", while
    // "menu.batchquendo" stays as it is.
    const bool hasExtension = name.find('.') != std::string::npos;
    const std::string fileName = hasExtension ? name : name + ".quendo";
    if (fileName.ends_with(".batchquendo"))
        batchMode = true;
    // Has to come before the reading, because the error messages, the check for files that contain
    // themselves and the batch node's registration all take the name from the manager.
    animationManager->setKIVFileName(fileName);
    return readNodeGraphFromData(QuendoProtobufCache::getInstance()->addQuendoInfo(fileName), newOwner, parentSize);
}

Node* KIVReader::readNodeGraphFromData(std::shared_ptr<const QuendoInfo::KivFile> newFile, Ref* newOwner, const Size& parentSize)
{
    file = std::move(newFile);
    if (!file) {
        sceneFaults().emit("no such scene: " + animationManager->getKIVFileName());
        return nullptr;
    }
    owner = newOwner;
    animationManager->setOwner(owner);
    animationManager->setRootContainerSize(parentSize);
    // A new context for each outermost read, so the maps and the count of embedded files start
    // empty.
    shared = std::make_shared<Shared>();
    shared->openFiles.push_back(animationManager->getKIVFileName());

    RefPtr<Node> root;
    try {
        root = readFile({});
    } catch (const SceneFileError& error) {
        os::log(os::LogError, "quendo", error.what());
    }
    if (!root)
        return nullptr;
    // Runs over the embedded files too, as their readers entered their roots in the same map.
    for (const auto& [node, manager] : shared->animationManagers)
        node->setUserObject(manager);
    shared->declaredProperties.clear();

    // The outermost file starts last; embedded ones were started as soon as each had been read.
    if (const int id = animationManager->getAutoPlaySequenceId(); id != KIVSequence::none)
        animationManager->runAnimations(id, 0);
    // The local reference ends with this method, so the root goes through keepForFrame to give the
    // caller time to take it.
    return vestra::keepForFrame(root);
}

// Reads one file, embedded or not. The callback runs after its scripts are read and before its nodes are.
Node* KIVReader::readFile(const std::function<void()>& afterScripts)
{
    if (!file->optlans().empty())
        LocalizationMgrV2::getInstance()->setOptLans({ file->optlans().begin(), file->optlans().end() });
    // What follows depends on this order: the first node hands the frame table to its batch node
    // and sets itself as root of the scripts, so both must be there before the nodes.
    readSequences();
    if (batchMode)
        readFrameNames(file->batchkiv());
    readFileQuendo(file->zappet());
    if (afterScripts)
        afterScripts();
    Node* root = readNodeGraph(nullptr, file->root());
    if (!root)
        return nullptr;
    shared->animationManagers[root] = animationManager;
    if (scripts)
        shared->scriptManagers[root] = scripts;
    // Scripts start only now, when the nodes of this file and of those embedded in it have been
    // registered with them. The cast holds because readFileQuendo creates no other kind of
    // manager.
    if (hasScripts) {
        scripts->parseTreeMapAndStartUpdate();
        static_cast<FollowingManager&>(*scripts).onLoaded();
    }
    return root;
}

void KIVReader::readFrameNames(const QuendoInfo::BatchKiv& batch)
{
    for (const auto& [frame, textures] : batch.frames())
        frameTextureTable[frame] = { textures.texturename().begin(), textures.texturename().end() };
    // A texture that is named on its own stands for itself, so "a" gets the list { "a" },
    // replacing a frame entry of the same name.
    for (const std::string& texture : batch.textures().texturename())
        frameTextureTable[texture] = { texture };
}

void KIVReader::readFileQuendo(const QuendoInfo::Zappet& index)
{
    hasScripts = index.iszappetnode();
    // The flag is never cleared during a read, so once one file has scripts, those read after it
    // get a manager even if they have none.
    shared->hasScripts |= hasScripts;
    if (!shared->hasScripts)
        return;
    scripts = makeRef<FollowingManager>();
    scripts->setKIVAnimationManager(animationManager);
    if (!hasScripts)
        return; // its nodes can still be reached from the scripts of the file around it
    for (const auto& [key, tree] : index.zappettrees())
        scripts->scriptTreeTable[tree.treetype()][tree.treename()] = key;
    for (const auto& [function, parameters] : index.funcparamindexs()) {
        auto& names = scripts->scriptParamTable[function];
        names["boolKeys"] = { parameters.boolkeys().begin(), parameters.boolkeys().end() };
        names["stringKeys"] = { parameters.stringkeys().begin(), parameters.stringkeys().end() };
    }
}

// --- Nodes ------------------------------------------------------------------------------------------------------------

Node* KIVReader::readNodeGraph(Node* parent, const QuendoInfo::Node& message)
{
    const NodeNames names { readCachedString(message.classname()),
        message.membervarassignmenttype() ? readCachedString(message.membervarassignmentname()) : "",
        readCachedString(message.zappetname()), readCachedString(message.zappetkey()) };

    NodeLoader* loader = library->getNodeLoader(names.className);
    if (!loader) {
        os::log(os::LogWarning, "quendo",
            format("文件【%s】节点名字【%s】zappetName【%s】没有找到Node解析器【%s】", animationManager->getKIVFileName().c_str(),
                names.memberName.c_str(), names.zappetName.c_str(), names.className.c_str()));
        // The file can name a second class for a node whose own class has no loader here. If that
        // one is unknown too, the node is left out.
        loader = library->getNodeLoader(readCachedString(message.fallbackclassname()));
    }
    Node* node = loader ? loader->createNode(parent, this) : nullptr;
    if (!node)
        return nullptr;

    // Comes before parseProperties, because the loader may read an embedded file there, and that
    // file looks for the script managers entered by this call.
    becomeRootOfFile(node);
    // Also needed before parsing, so that the loader can ask which properties of this node are
    // animated.
    readAnimatedProperties(node, message);
    const ValueMap custom = loader->parseProperties(node, parent, *this, message, names.zappetName, names.zappetKey);
    auto* placeholder = dynamic_cast<KIVFile*>(node);
    // From here on node is the embedded root. Name, script key, variables and children of this
    // entry go to it and not to the placeholder.
    if (placeholder)
        node = takeEmbeddedRoot(placeholder, names);

    node->setCascadeOpacityEnabled(true);
    // An embedded root that was named by its own file keeps that name.
    if (node->getName().empty()) // lets tools find the node by the name that it has in the file
        node->setName(names.zappetName.empty() ? names.memberName : names.zappetName);
    if (!names.zappetName.empty() && scripts)
        scripts->onAssignKIVZappetKivManagerZappetName(names.zappetKey, node);
    // Variables and custom properties are assigned before the children are read, so code that is
    // called here can't find them yet. onNodeLoaded is the call that comes after them.
    assignKIVMemberVariable(message.membervarassignmenttype(), names, node);
    assignCustomProperty(custom, node);
    for (const QuendoInfo::Node& child : message.children()) {
        if (Node* made = readNodeGraph(node, child))
            node->addChild(made);
    }

    if (!placeholder) { // an embedded root was reported by its own reader
        // A node that listens itself is told in place of the reader's listener, not in addition to
        // it.
        auto* own = dynamic_cast<NodeLoaderListener*>(node);
        if (NodeLoaderListener* told = own ? own : listener)
            told->onNodeLoaded(node, loader);
    }
    return node;
}

void KIVReader::becomeRootOfFile(Node* node)
{
    // Called for each node, but only the first gets past this line, as the root is set below.
    if (animationManager->getRootNode())
        return;
    node->isMergeRoot = true;
    if (batchMode) {
        KIVBatchNode* batch = KIVBatchNode::create();
        batch->setRootNode(node, animationManager);
        batch->setBatchPlistSpriteNames(frameTextureTable);
        node->setBatchNode(batch);
        animationManager->setAreaId(pictures.areaId);
        node->setMergeID(pictures.areaId);
    }
    animationManager->setRootNode(node);
    if (!scripts)
        return;
    scripts->setRootNode(node);
    // The file's own entry has an empty path and comes after those of the files around it, which
    // readEmbeddedFile entered before the nodes were read.
    if (hasScripts)
        scripts->rootManagers.push_back({ "", scripts.get() });
}

// The embedded file's root stands where the node stood, with its animations.
Node* KIVReader::takeEmbeddedRoot(KIVFile* placeholder, const NodeNames& names)
{
    Node* root = placeholder->getKIVFileNode();
    // A file that is missing or has no usable root ends here, and the exception gives up the whole
    // scene, not just this node.
    if (!root)
        throw SceneFileError(format("文件【%s】节点名字【%s】zappetName【%s】加载失败了",
            animationManager->getKIVFileName().c_str(), names.memberName.c_str(), names.zappetName.c_str()));
    // The embedding file decides on place, rotation, scale, tag and visibility. These overwrite
    // what the root brought from its own file.
    root->setPosition(placeholder->getPosition());
    root->setRotation(placeholder->getRotation());
    root->setScaleX(placeholder->getScaleX());
    root->setScaleY(placeholder->getScaleY());
    root->setTag(placeholder->getTag());
    root->setVisible(placeholder->isVisible());
    animationManager->moveAnimationsFromNode(placeholder, root);
    // The placeholder may be the root of the embedding file, in which case managers that were
    // given it must be pointed at the real root.
    if (animationManager->getRootNode() == placeholder) {
        animationManager->setRootNode(root);
        if (scripts)
            scripts->setRootNode(root);
    }
    // The placeholder's reference may be the last one, so the root must be kept before the next
    // line clears it.
    vestra::keepForFrame(root);
    placeholder->setKIVFileNode(nullptr);
    return root;
}

Node* KIVReader::readEmbeddedFile(int nameIndex, Node* parentNode, const std::string& zappetKey)
{
    // With the root path "ui/" and the name "shop/item.abc" the base is "ui/shop/item". The plain
    // file is preferred, and the batched one is taken only if the plain one can't be found.
    const std::string base = deletePathExtension(pictures.rootPath + readCachedString(nameIndex));
    const bool batched = FileUtils::getInstance()->fullPathForFilename(base + ".quendo").empty();
    const std::string name = base + (batched ? ".batchquendo" : ".quendo");
    // The list holds only the files now being read, from the outermost in. The same file may
    // therefore stand twice side by side, but not inside itself.
    if (std::ranges::count(shared->openFiles, name) > 0)
        throw SceneFileError(name + " contains itself");
    if (shared->openFiles.size() >= deepestEmbedding || ++shared->embeddedFiles > mostEmbeddedFiles)
        throw SceneFileError(name + " is one embedded file too many");

    const auto reader = RefPtr<KIVReader>::adopt(new KIVReader(this));
    reader->file = QuendoProtobufCache::getInstance()->addQuendoInfo(name);
    // Null leaves the placeholder without a root, which takeEmbeddedRoot turns into an error.
    if (!reader->file)
        return nullptr;
    // Must precede the area id: if the parent has one, setBatchAreaId switches batch mode on even
    // for a plain file, and this line would undo it.
    reader->batchMode = batched;
    reader->setBatchAreaId(pictures.areaId);
    reader->animationManager->setKIVFileName(name);
    reader->animationManager->setOwner(owner);
    reader->animationManager->setRootContainerSize(animationManager->getContainerSize(parentNode));

    shared->openFiles.push_back(name);
    Node* root = reader->readFile([&] {
        ZappetKivManager* embedded = reader->scripts;
        if (!embedded || !scripts)
            return;
        // Every file around it knows the embedded one by the script keys on the way down.
        for (const auto& [outerPath, outer] : scripts->rootManagers) {
            // Say A embeds B under the key "b" and B embeds C under "c", all with scripts. B then
            // knows itself as "" and A as "b", so C is entered with B as "c" and with A as "b::c".
            const std::string ownPath = outer.get() == scripts.get() ? zappetKey : outerPath + "::" + zappetKey;
            embedded->rootManagers.push_back({ ownPath, outer });
            outer->onAssignKIVZappetKivManagerZappetPath(ownPath, embedded);
        }
    });
    shared->openFiles.pop_back();

    const int autoPlay = reader->animationManager->getAutoPlaySequenceId();
    if (root && autoPlay != KIVSequence::none)
        reader->animationManager->runAnimations(autoPlay, 0);
    return root;
}

bool KIVReader::isPropertyDeclared(Node* root, const std::string& name) const
{
    // Looks with find, so asking about a root that declared nothing leaves no empty entry behind.
    auto found = shared->declaredProperties.find(root);
    return found != shared->declaredProperties.end() && found->second.contains(name);
}

void KIVReader::assignKIVMemberVariable(int targetType, const NodeNames& names, Node* node)
{
    enum { DocumentRoot = 1, Owner = 2 };
    // Other types, or a missing owner, give no target, and the variable is passed over.
    Ref* target = targetType == Owner ? owner.get() : targetType == DocumentRoot ? animationManager->getRootNode() : nullptr;
    if (!target)
        return;
    // The target itself is asked first and the reader's assigner only if the target did not take
    // the node. The variant with the class name is called for whoever was asked, taken or not.
    for (auto* candidate : { dynamic_cast<KIVMemberVariableAssigner*>(target), assigner }) {
        if (!candidate)
            continue;
        const bool taken = candidate->onAssignKIVMemberVariable(target, names.memberName.c_str(), node);
        candidate->onAssignKIVMemberVariableWithClass(target, names.memberName.c_str(), node, names.className.c_str());
        if (taken)
            return;
    }
}

void KIVReader::assignCustomProperty(const ValueMap& properties, Node* node)
{
    auto* own = dynamic_cast<KIVMemberVariableAssigner*>(node);
    for (const auto& [name, value] : properties) {
        // Here the node itself is asked first, not the owner. The assigner gets what the node
        // left, and its answer is not used.
        const bool taken = own && own->onAssignKIVCustomProperty(node, name.c_str(), value);
        if (!taken && assigner)
            assigner->onAssignKIVCustomProperty(node, name.c_str(), value);
    }
}

// --- Services ---------------------------------------------------------------------------------------------------------

void KIVReader::setPlist(const std::unordered_set<std::string>& sheets)
{
    // Kept twice: the reader needs the sheets while it loads, the animation manager when pictures
    // are looked up again after a merge.
    pictures.plists = sheets;
    animationManager->setReaderPlist(sheets);
}

void KIVReader::setBatchAreaId(const std::string& id)
{
    // An embedded reader is given its parent's area even when there is none; an empty id must not
    // switch batch mode on.
    if (id.empty())
        return;
    pictures.areaId = id;
    // Sheets that setPlist gave earlier stay in force; the merged ones only fill an empty set.
    if (pictures.plists.empty())
        pictures.plists = mergeService().getMergeResult(id).plists;
    batchMode = true;
}

void KIVReader::setKIVRootPath(const std::string& path)
{
    pictures.rootPath = path;
    animationManager->setKIVRootPath(path);
}

ZappetKivManager* KIVReader::getZappetKivManager() const { return scripts; }

// A copy, and an empty map before the first read, when there is no shared context yet.
KIVReader::ScriptManagers KIVReader::getZappetKivManagers() const { return shared ? shared->scriptManagers : ScriptManagers(); }

KIVReader::AnimationManagers KIVReader::getAnimationManagers() const
{
    return shared ? shared->animationManagers : AnimationManagers();
}

const std::string& KIVReader::readCachedString(int index) const
{
    // Static, because the method returns a reference, which must stay valid after the call.
    static const std::string none;
    return index >= 0 && index < file->stringcache_size() ? file->stringcache(index) : none;
}

SpriteFrame* KIVReader::getSpriteFrameByName(const std::string& name, const std::string& sheet, bool usePlaceholder) const
{
    return pictures.find(name, sheet, usePlaceholder, FrameResolver::Order::SheetsFirst);
}

std::string KIVReader::mergedFont(const std::string& fontFile) const
{
    // Without a merge area the service isn't asked at all, and the font keeps its name, as it does
    // when the service has no new one.
    if (pictures.areaId.empty())
        return fontFile;
    const MergeFont merged = mergeService().getMergeResultOfFnt(pictures.areaId, fontFile, "");
    return merged.useNewFnt ? merged.newFntName : fontFile;
}

// The namespace is needed: a bare name would find this method itself and call it without end. The
// same holds for the setter below.
float KIVReader::getResolutionScale() { return quendo::getResolutionScale(); }

void KIVReader::setResolutionScale(float scale) { quendo::setResolutionScale(scale); }

}
