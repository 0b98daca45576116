/*
 * Tells the nodes below a merge root that their area has been merged. A root that is given an id
 * listens for the finish event and, when the event names that id, walks its subtree down to any
 * nested roots, handing over the merger's result. With no service installed a default one reports
 * merging as disabled, so ids are not even stored.
 */
#include "platform/engine/scene/batch_protocol.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

namespace vestra {

namespace {

MergeService* installedService = nullptr;

}

void setMergeService(MergeService* service) { installedService = service; }

MergeService& mergeService()
{
    static MergeService none;
    return installedService ? *installedService : none;
}

KivBatchProtocol::~KivBatchProtocol()
{
    if (finishListener)
        Director::getInstance()->getEventDispatcher()->removeEventListener(finishListener);
}

void KivBatchProtocol::setMergeID(const std::string& id)
{
    if (!mergeService().enabled() || id == mergeID)
        return;
    mergeID = id;
    // The flag must be set before the id: setting it later adds no listener, and giving the same
    // id again returns above.
    if (!isMergeRoot)
        return;
    EventDispatcher* events = Director::getInstance()->getEventDispatcher();
    // Left in place, the old listener would match the new id too, and the subtree would be
    // processed twice.
    if (finishListener)
        events->removeEventListener(finishListener);
    finishListener = events->addCustomEventListener("K_EventForMergeFinish", [this](CustomEvent* event) {
        const std::string finished = *static_cast<const std::string*>(event->getUserData());
        if (finished == mergeID)
            recursiveProcessNode(this, finished);
    });
}

const std::string& KivBatchProtocol::getMergeID(KivBatchProtocol* protocol)
{
    for (auto* node = dynamic_cast<Node*>(protocol); node; node = node->getParent()) {
        if (!node->KivBatchProtocol::mergeID.empty() || !node->getParent())
            return node->mergeID;
    }
    return protocol->mergeID;
}

void KivBatchProtocol::recursiveProcessNode(KivBatchProtocol* protocol, const std::string& id)
{
    if (id != mergeID)
        return;
    processNode(protocol, id);
    auto* node = dynamic_cast<Node*>(protocol);
    if (!node)
        return;
    // Walks a copy, so a hook may change the child list meanwhile. The call stays on the root,
    // whose id applies even to children with their own.
    for (const auto& child : RefVector<Node>(node->getChildren())) {
        if (!child->isMergeRoot) // those answer their own event
            recursiveProcessNode(child, mergeID);
    }
}

bool KivBatchProtocol::processNode(KivBatchProtocol* node, const std::string& id)
{
    return node && node->onMergeFinished(mergeService().getMergeResult(id));
}

}
