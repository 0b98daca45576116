// Makes the nodes of a scene-builder file by their class names, and gives them their properties.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/scene/node.h"

#include <functional>

namespace vestra::builder {

using json11::Json;

class NodeLoader {
public:
    using Create = std::function<Node*()>;

    NodeLoader(Create create) : create(std::move(create)) { }
    template <typename T> static NodeLoader of()
    {
        return NodeLoader([] { return createWith<T>(&T::init); });
    }

    Node* createNode() const { return create(); } // Null when it cannot be initialised.

    // A property that the node's class does not have is passed over. `container` is what shares of a size refer to.
    static void setProperty(Node& node, const std::string& name, const Json& value, const Size& container);

private:
    Create create;
};

class NodeLoaderLibrary {
public:
    static NodeLoaderLibrary create(); // With the default loaders.
    static void addDefaultLoader(const std::string& className, NodeLoader loader);

    void registerNodeLoader(const std::string& className, NodeLoader loader); // The first of a name stays.
    const NodeLoader* find(const std::string& className) const;

private:
    static NodeLoaderLibrary& defaults();

    std::map<std::string, NodeLoader> loaders;
};

}
