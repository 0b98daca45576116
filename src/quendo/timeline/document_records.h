// Lists in which a caller can note a scene file's outlets and callbacks. They are only stored and handed back: neither the
// reader nor the timelines use them.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/object/value.h"
#include "platform/engine/scene/node.h"

#include <functional>
#include <string>
#include <unordered_map>

namespace quendo {

struct OutletRecords {
    using Nodes = vestra::RefVector<vestra::Node>;

    // A null node adds no entry, so the lists of names and nodes can differ in length, and equal
    // indexes need not belong together.
    static void add(Nodes& nodes, vestra::Node* node)
    {
        if (node)
            nodes.emplace_back(node);
    }

    vestra::ValueVector outletNames, callbackNames, callbackControlEvents;
    Nodes outletNodes, callbackNodes;
};

// Those of the object for which a file is read. The reader keeps them.
class OwnerRecords {
public:
    // The add methods append in the order of the calls and do not look for duplicates: a name
    // given twice takes two entries.
    void addOwnerOutletName(const std::string& name) { records.outletNames.emplace_back(name); }
    void addOwnerOutletNode(vestra::Node* node) { records.add(records.outletNodes, node); }
    void addOwnerCallbackName(const std::string& name) { records.callbackNames.emplace_back(name); }
    void addOwnerCallbackNode(vestra::Node* node) { records.add(records.callbackNodes, node); }
    void addOwnerCallbackControlEvents(int events) { records.callbackControlEvents.emplace_back(events); }

    // The getters hand out references to the lists themselves, so a later add shows through them,
    // and they must not outlive this object.
    const vestra::ValueVector& getOwnerOutletNames() const { return records.outletNames; }
    const OutletRecords::Nodes& getOwnerOutletNodes() const { return records.outletNodes; }
    const vestra::ValueVector& getOwnerCallbackNames() const { return records.callbackNames; }
    const OutletRecords::Nodes& getOwnerCallbackNodes() const { return records.callbackNodes; }
    const vestra::ValueVector& getOwnerCallbackControlEvents() const { return records.callbackControlEvents; }

private:
    OutletRecords records;
};

// Those of a file's root. Its animation manager keeps them.
class DocumentRecords {
public:
    void addDocumentOutletName(const std::string& name) { records.outletNames.emplace_back(name); }
    void addDocumentOutletNode(vestra::Node* node) { records.add(records.outletNodes, node); }
    void addDocumentCallbackName(const std::string& name) { records.callbackNames.emplace_back(name); }
    void addDocumentCallbackNode(vestra::Node* node) { records.add(records.callbackNodes, node); }
    void addDocumentCallbackControlEvents(int events) { records.callbackControlEvents.emplace_back(events); }
    void setDocumentControllerName(const std::string& name) { controllerName = name; }
    // One action for each name: a second one under the same name replaces the first and releases
    // it. The stored action is retained until then.
    void setCallFunc(vestra::Action* call, const std::string& name) { callFuncs[name] = call; }
    // Target and callback are replaced together. The target is retained until the next call or the
    // end of this object, so a callback that uses it does not outlive it here.
    void setAnimationCompletedCallback(vestra::Ref* target, std::function<void()> callback)
    {
        completedCallbackTarget = target;
        completedCallback = std::move(callback);
    }

    const vestra::ValueVector& getDocumentOutletNames() const { return records.outletNames; }
    const OutletRecords::Nodes& getDocumentOutletNodes() const { return records.outletNodes; }
    const vestra::ValueVector& getDocumentCallbackNames() const { return records.callbackNames; }
    const OutletRecords::Nodes& getDocumentCallbackNodes() const { return records.callbackNodes; }
    const vestra::ValueVector& getDocumentCallbackControlEvents() const { return records.callbackControlEvents; }
    const std::string& getDocumentControllerName() const { return controllerName; }
    // Not const, unlike the getters above: there is no add method for this list, so callers fill
    // and change it through the reference.
    vestra::ValueVector& getKeyframeCallbacks() { return keyframeCallbacks; }

private:
    OutletRecords records;
    std::string controllerName;
    vestra::ValueVector keyframeCallbacks;
    // An unordered map, so the order in which the actions were set is not kept.
    std::unordered_map<std::string, vestra::RefPtr<vestra::Action>> callFuncs;
    vestra::RefPtr<vestra::Ref> completedCallbackTarget;
    std::function<void()> completedCallback;
};

}
