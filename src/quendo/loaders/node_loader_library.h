// The classes that scene files may name, each with its loader.
#pragma once

#include "src/quendo/loaders/node_loader.h"

#include <map>
#include <string>

namespace quendo {

class NodeLoaderLibrary : public vestra::Ref {
public:
    static NodeLoaderLibrary* getInstance(); // The shared library of the built-in classes.
    static void destroyInstance();
    static NodeLoaderLibrary* newDefaultNodeLoaderLibrary(); // A copy of it, to which a screen can add its own classes.

    void registerNodeLoader(const std::string& className, NodeLoader* loader) { loaders.try_emplace(className, loader); }
    void unregisterNodeLoader(const std::string& className) { loaders.erase(className); }
    NodeLoader* getNodeLoader(const std::string& className) const; // null when unknown
    void purge() { loaders.clear(); }
    virtual void registerDefaultNodeLoaders();

private:
    std::map<std::string, vestra::RefPtr<NodeLoader>> loaders;
};

}
