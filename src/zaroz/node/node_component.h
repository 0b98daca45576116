// What the kit's components have in common: found on a node by their class's fixed name, made when they are missing.
#pragma once

#include "platform/engine/scene/component.h"
#include "platform/engine/scene/node.h"

#include <set>

namespace zaroz {

using vestra::Node;

// T has a `static constexpr const char* Name`, and may have its own `accepts` for the nodes it can live on.
template <typename T, typename Base = vestra::Component> class NodeComponent : public Base {
public:
    static T* GetFrom(Node* node) { return node ? node->getComponent<T>(T::Name) : nullptr; }
    static T* GetOrCreateFrom(Node* node)
    {
        T* found = GetFrom(node);
        return found ? found : create(node);
    }
    // A new one, which the node takes unless it has one already. Nobody else keeps it.
    static T* create(Node* node)
    {
        if (!T::accepts(node))
            return nullptr;
        T* component = vestra::adoptForFrame(new T);
        component->init(node);
        return component;
    }
    static void RemoveFrom(Node* node)
    {
        if (node)
            node->removeComponent(T::Name);
    }
    static void RemoveFrom(const std::set<Node*>& nodes)
    {
        for (Node* node : nodes)
            RemoveFrom(node);
    }

    using Base::init;
    virtual bool init(Node* node)
    {
        if (!T::accepts(node))
            return false;
        this->setName(T::Name);
        if (node)
            node->addComponent(this);
        return true;
    }
    static bool accepts(Node*) { return true; }
};

}
