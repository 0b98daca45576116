// An object that a node carries under a name; screens are built on them.
#pragma once

#include "platform/engine/object/ref.h"

#include <string>

namespace vestra {

class Node;

class Component : public Ref {
public:
    virtual bool init() { return true; }
    virtual void setEnabled(bool on) { enabled = on; }
    virtual void setName(const std::string& newName) { name = newName; }
    virtual void setOwner(Node* node) { owner = node; }
    virtual void update(float) { }
    virtual bool serialize(void*) { return true; }
    virtual void onEnter() { }
    virtual void onExit() { }
    virtual void onAdd() { } // the owner is set
    virtual void onRemove() { } // the owner is still set

    bool isEnabled() const { return enabled; }
    const std::string& getName() const { return name; }
    Node* getOwner() const { return owner; } // null before adding and after removal

private:
    Node* owner = nullptr; // Cleared by the owner when it removes the component.
    std::string name;
    bool enabled = true;
};

}
