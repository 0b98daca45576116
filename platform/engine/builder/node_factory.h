// Makes the nodes of a scene-builder file by their class names, and gives them their properties.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/scene/node.h"

#include <functional>

namespace vestra::builder {

using json11::Json;

class NodeFactory {
public:
    using Create = std::function<Node*()>;

    NodeFactory(Create create) : create(std::move(create)) { }
    template <typename T> static NodeFactory of()
    {
        return NodeFactory([] { return createWith<T>(&T::init); });
    }

    Node* createNode() const { return create(); } // Null when it cannot be initialised.

    // A property that the node's class does not have is passed over. `container` is what shares of a size refer to.
    static void setProperty(Node& node, const std::string& name, const Json& value, const Size& container);

private:
    Create create;
};

class NodeFactories {
public:
    static NodeFactories create(); // With the default factories.
    static void addDefaultFactory(const std::string& className, NodeFactory factory);

    void registerFactory(const std::string& className, NodeFactory factory); // The first of a name stays.
    const NodeFactory* find(const std::string& className) const;

private:
    static NodeFactories& defaults();

    std::map<std::string, NodeFactory> factories;
};

}
