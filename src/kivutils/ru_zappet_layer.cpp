/*
 * Builds a layer around the root of a loaded scene and makes that layer the listener for the
 * scene's scripts, so their notifications reach the callbacks registered through ScriptHost.
 */
#include "src/kivutils/ru_zappet_layer.h"

namespace kivutils {

RUZappetLayer* RUZappetLayer::createZappetLayer(const std::string& path, quendo::NodeLoaderLibrary* library)
{
    return create(path, { .library = library });
}

RUZappetLayer* RUZappetLayer::creatBatchZappetLayer(const std::string& path, const Sheets& sheets)
{
    return create(path, { .sheets = sheets });
}

RUZappetLayer* RUZappetLayer::creatBatchZappetLayer(const std::string& path, const Sheets& sheets, const Sheets& sheets2)
{
    Sheets all = sheets;
    all.insert(sheets2.begin(), sheets2.end());
    return creatBatchZappetLayer(path, all);
}

RUZappetLayer* RUZappetLayer::create(const std::string& path, const SceneOptions& options)
{
    auto* layer = vestra::createWith<RUZappetLayer>(&Layer::init);
    const LoadedScene scene = loadScene(path, options);
    if (scene.root) {
        layer->host(scene, layer);
        layer->addChild(scene.root);
    }
    return layer;
}

void RUZappetLayer::onEnter()
{
    // The callback may remove this layer, so a reference is held until the method returns. The
    // callback itself is copied below because it may register another in its own place while it
    // runs.
    const vestra::RefPtr<RUZappetLayer> stillHere = this;
    Layer::onEnter();
    if (const auto callback = onEnterCallback)
        callback();
}

void RUZappetLayer::onExit()
{
    const vestra::RefPtr<RUZappetLayer> stillHere = this;
    Layer::onExit();
    if (const auto callback = onExitCallback)
        callback();
}

}
