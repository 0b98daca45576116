/*
 * Loads a scene file whose root is one of the screens, ties that root to the system, and routes
 * the scene's buttons to its onButton. The system is set after the file has been read, so a screen
 * can't use it while it loads and fills itself in afterwards, in its own Layer.
 */
#include "src/activity_lib/roulette/roulette_layer.h"

#include "platform/engine/object/callbacks.h"
#include "src/kivutils/node_helpers.h"

quendo::ControlHandler RouletteLayer::onResolveKIVQSControlSelector(vestra::Ref* target, const char* name)
{
    if (target != this)
        return {};
    // The name is copied because the handler runs long after this call has returned.
    return vestra::guard(this, [this, callback = std::string(name)](vestra::Ref*, int) {
        if (system)
            onButton(callback);
    });
}

RouletteLayer* RouletteLayer::loadWith(
    quendo::NodeLoader* loader, const char* className, const std::string& file, RouletteSystem* system)
{
    quendo::NodeLoaderLibrary* library = sharedLibrary();
    // The loader must be known under the class name before the file that uses it is read.
    library->registerNodeLoader(className, loader);
    const auto* scripts = kivutils::ZappetCompt::LoadZappetComptFile(file, library, nullptr, nullptr);
    auto* layer = scripts ? dynamic_cast<RouletteLayer*>(scripts->getOwner()) : nullptr;
    if (layer) {
        layer->system = system;
        layer->setName(file);
        layer->setQsbiName(file);
    }
    return layer;
}

void RouletteLayer::playOn(vestra::Node* layer, const std::string& timeline)
{
    if (auto* timelines = layer ? quendo::KIVAnimationManager::fromNode(layer) : nullptr)
        timelines->runAnimationsForSequenceNamed(timeline);
}

void RouletteLayer::showPrize(kivutils::QCoreLayer* layer, const RouletteConf::Slot& slot)
{
    if (!layer)
        return;
    playOn(layer->getByName("item"), slot.timeline);
    kivutils::setKivLabelOrLabelString(layer->getByName("normal_num"), "x" + std::to_string(slot.count));
}

void RouletteLayer::showPartnerPrize(vestra::Node* layer, const RouletteConf::Slot& slot) const
{
    // Callers needn't check for partners themselves. Only the first one is shown, while payPrize
    // pays them all.
    if (system->partners.empty())
        return;
    const auto scene = actlib::ScriptScene::of(layer);
    scene.set("P-活动收集物名", RoulettePartner::of(system->partners.front()).displayName);
    scene.set("P-收集物数量", slot.getActCollectCount(system->partners.front()));
    scene.run("活动收集物获得");
}
