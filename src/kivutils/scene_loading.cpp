/*
 * Gives a file to a fresh reader with the caller's options and gathers the root, scripts and
 * timelines it yields, unless a replacement source is set.
 */
#include "src/kivutils/scene_loading.h"

#include "src/quendo/loaders/node_loader_library.h"

using quendo::KIVReader;

namespace kivutils {

namespace {
std::function<LoadedScene(const std::string&)> replacement;
}

LoadedScene loadScene(const std::string& file, const SceneOptions& options)
{
    if (replacement)
        return replacement(file);
    quendo::NodeLoaderLibrary* library = options.library ? options.library : quendo::NodeLoaderLibrary::getInstance();
    const auto reader = vestra::makeRef<KIVReader>(library);
    if (options.sheets)
        reader->setPlist(*options.sheets);
    // Giving sheets implies batch mode, whatever the flag says. An empty set counts too, since the
    // test is whether the option was given.
    reader->setBatchMode(options.batched || options.sheets);
    vestra::Node* root = reader->readNodeGraphFromFile(file, options.owner);
    if (!root)
        return {};
    return { root, reader->getZappetKivManager(), reader->getZappetKivManagers(), reader->getAnimationManagers() };
}

void replaceScenes(std::function<LoadedScene(const std::string&)> source) { replacement = std::move(source); }

}
