/*
 * Maps the class names of scene files to their loaders. getInstance() builds and fills the shared
 * library on first use, and after destroyInstance() the next call builds a new one.
 * newDefaultNodeLoaderLibrary() fills a separate library, so classes added there leave the shared
 * one alone.
 */
#include "src/quendo/loaders/node_loader_library.h"

#include "src/quendo/loaders/class_loaders.h"

using vestra::RefPtr;

namespace quendo {

namespace {

RefPtr<NodeLoaderLibrary> sharedLibrary;

}

std::span<const std::span<const ClassLoader>> allLoaders()
{
    // Registration uses try_emplace, so for a name that occurs twice the family listed earlier
    // wins and the later loader is dropped.
    static const std::span<const ClassLoader> families[] = { pictureLoaders(), textLoaders(), controlLoaders(), widgetLoaders(),
        listLoaders(), particleLoaders(), moduleParticleLoaders(), specialLoaders(), skeletonLoaders() };
    return families;
}

NodeLoaderLibrary* NodeLoaderLibrary::getInstance()
{
    if (!sharedLibrary) {
        sharedLibrary = vestra::makeRef<NodeLoaderLibrary>();
        sharedLibrary->registerDefaultNodeLoaders();
    }
    return sharedLibrary;
}

void NodeLoaderLibrary::destroyInstance() { sharedLibrary = nullptr; }

NodeLoaderLibrary* NodeLoaderLibrary::newDefaultNodeLoaderLibrary()
{
    auto* library = vestra::adoptForFrame(new NodeLoaderLibrary);
    library->registerDefaultNodeLoaders();
    return library;
}

NodeLoader* NodeLoaderLibrary::getNodeLoader(const std::string& className) const
{
    auto found = loaders.find(className);
    return found != loaders.end() ? found->second.get() : nullptr;
}

void NodeLoaderLibrary::registerDefaultNodeLoaders()
{
    for (const auto& family : allLoaders()) {
        for (const ClassLoader& row : family)
            registerNodeLoader(row.className, RefPtr<NodeLoader>::adopt(row.make()));
    }
}

}
