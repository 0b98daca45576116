/*
 * Gives nodes that already exist new pictures once the sheets of their file have been merged. The
 * manager keeps batch nodes by file name, and dispatchEvent leads through onListener to
 * mergeFinish, which walks the tree from the file's root and looks pictures up again by the names
 * of their frames; the animations follow after the nodes. A batch node signs on in setRootNode and
 * off in its destructor. It holds root and animation manager weakly, so it keeps neither alive.
 */
#include "src/quendo/reader/batch_node.h"

#include "platform/engine/draw/particle_system.h"
#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/texture/sprite_frame_cache.h"

using namespace vestra;

namespace quendo {

KIVBatchNode::~KIVBatchNode() { KIVBatchNodeManager::getInstance()->removeListener(fileName, this); }

void KIVBatchNode::setRootNode(Node* node, KIVAnimationManager* manager)
{
    if (rootNode)
        return;
    rootNode = node;
    animationManager = manager;
    // The name is copied because the destructor needs the same key to sign off, when the manager
    // may be gone.
    fileName = manager->getKIVFileName();
    KIVBatchNodeManager::getInstance()->addListener(fileName, this);
}

void KIVBatchNode::mergeFinish()
{
    // Strong references for the length of the walk, so that neither object can die in the middle
    // of it.
    const RefPtr<Node> root = rootNode.get();
    const RefPtr<KIVAnimationManager> manager = animationManager.get();
    if (!root || !manager)
        return;
    batchEnd(root);
    manager->resetSpriteFrameOfAllChildrenAnimtion();
}

void KIVBatchNode::batchEnd(Node* node)
{
    resetNode(node);
    // The walk goes over a copy, so a change to the child list on the way does not upset the loop.
    for (const auto& child : RefVector<Node>(node->getChildren())) {
        if (!child->getBatchNode())
            batchEnd(child);
    }
}

// A new picture may change the blend function; it stays as it was.
bool KIVBatchNode::resetNode(Node* node)
{
    if (auto* sprite = dynamic_cast<Sprite*>(node)) {
        const BlendFunc blend = sprite->getBlendFunc();
        const bool reset = resetSprite(sprite);
        if (reset)
            sprite->setBlendFunc(blend);
        return reset;
    }
    if (auto* timer = dynamic_cast<ProgressTimer*>(node)) {
        Sprite* sprite = timer->getSprite();
        const BlendFunc blend = sprite ? sprite->getBlendFunc() : BlendFunc();
        if (!sprite || !resetSprite(sprite))
            return false;
        timer->resetBySpriteFrame();
        timer->setPercentage(timer->getPercentage());
        sprite->setBlendFunc(blend);
        return true;
    }
    if (auto* particles = dynamic_cast<ParticleNode*>(node)) {
        const BlendFunc blend = particles->getBlendFunc();
        if (const RefPtr<KIVAnimationManager> manager = animationManager.get())
            particles->resetTextureByKeyInfo(manager->getReaderPlist());
        particles->setBlendFunc(blend);
        return true;
    }
    return false;
}

bool KIVBatchNode::resetSprite(Sprite* sprite)
{
    const std::string name = sprite->getSpriteFrame() ? sprite->getSpriteFrame()->getName() : "";
    const RefPtr<KIVAnimationManager> manager = animationManager.get();
    if (name.empty() || !manager)
        return false;
    if (SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName(name, manager->getReaderPlist())) {
        sprite->setSpriteFrame(frame);
        sprite->setDirty(true);
    }
    // True even if these sheets have no such frame: the old picture then stays, and a timer is
    // refreshed all the same.
    return true;
}

KIVBatchNodeManager* KIVBatchNodeManager::getInstance()
{
    // Never deleted, so that a batch node destroyed while the program exits can still sign off.
    static auto* manager = new KIVBatchNodeManager;
    return manager;
}

void KIVBatchNodeManager::removeListener(KIVBatchNodeListener* listener)
{
    for (auto& [fileName, each] : listeners)
        each.erase(listener);
}

void KIVBatchNodeManager::dispatchEvent(const std::string& fileName)
{
    const auto found = listeners.find(fileName);
    if (found == listeners.end())
        return;
    // A listener may destroy batch nodes, and their destructors erase from this very set. Looping
    // over a copy keeps the iterators valid, and the look into the live set skips pointers whose
    // object has died since.
    for (KIVBatchNodeListener* listener : std::unordered_set(found->second)) {
        if (listeners[fileName].contains(listener)) // not gone meanwhile
            listener->onListener();
    }
}

}
