// How a scene file that is being read reaches the code of its screen.
#pragma once

#include "platform/engine/object/ref.h"
#include "platform/engine/object/value.h"

#include <functional>

namespace vestra {
class Control;
class Node;
}

namespace quendo {

class NodeLoader;

// Handlers that a screen gives for the names in its file; an empty one means that it has none.
using MenuItemHandler = std::function<void(vestra::Ref* item)>;
using CallFuncHandler = std::function<void(vestra::Node* node)>;
using ControlHandler = std::function<void(vestra::Ref* sender, int event)>;
using WidgetHandler = std::function<void(vestra::Ref* sender, int event)>;

class KIVSelectorResolver {
public:
    virtual ~KIVSelectorResolver() = default;
    virtual MenuItemHandler onResolveKIVQSMenuItemSelector(vestra::Ref* target, const char* name) = 0;
    virtual CallFuncHandler onResolveKIVQSCallFuncSelector(vestra::Ref* target, const char* name) = 0;
    virtual ControlHandler onResolveKIVQSControlSelector(vestra::Ref* target, const char* name) = 0;
    virtual WidgetHandler onResolveKIVUISliderSelector(vestra::Ref*, const char*) { return {}; }
    virtual WidgetHandler onResolveKIVUIEditBoxSelector(vestra::Ref*, const char*) { return {}; }
    virtual WidgetHandler onResolveKIVUICheckBoxSelector(vestra::Ref*, const char*) { return {}; }
};

class KIVMemberVariableAssigner {
public:
    virtual ~KIVMemberVariableAssigner() = default;
    virtual bool onAssignKIVMemberVariable(vestra::Ref* target, const char* name, vestra::Node* node) = 0; // true: taken
    virtual void onAssignKIVMemberVariableWithClass(vestra::Ref*, const char* /*name*/, vestra::Node*, const char* /*className*/)
    {
    }
    virtual bool onAssignKIVCustomProperty(vestra::Ref*, const char* /*name*/, const vestra::Value&) { return false; }
};

class NodeLoaderListener {
public:
    virtual ~NodeLoaderListener() = default;
    virtual void onNodeLoaded(vestra::Node* node, NodeLoader* loader) = 0; // its children are complete too
};

}
