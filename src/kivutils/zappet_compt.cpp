/*
 * Attaches a component with scripts to the root of a loaded scene, and another to the root of each
 * embedded file that has scripts, so that they can be found from the node alone. The outer
 * component also hosts the managers of the embedded files and sets one listener for them all.
 */
#include "src/kivutils/zappet_compt.h"

#include "platform/engine/scene/node.h"
#include "src/kivutils/node_helpers.h"

using vestra::Node;
using vestra::Weak;

namespace kivutils {

namespace {
constexpr const char* componentName = "kivutils::ZappetCompt";
}

ZappetCompt* ZappetCompt::create()
{
    auto* component = vestra::createWith<ZappetCompt>(&Component::init);
    component->setName(componentName);
    return component;
}

ZappetCompt* ZappetCompt::of(Node* root) { return root ? root->getComponent<ZappetCompt>(componentName) : nullptr; }

ZappetCompt* ZappetCompt::LoadZappetComptFile(
    const std::string& path, quendo::NodeLoaderLibrary* library, quendo::NotifyDevelopmentDelegate* delegate, vestra::Ref* owner)
{
    const LoadedScene scene = loadScene(path, { .library = library, .owner = owner });
    if (!scene.root)
        return nullptr;
    for (const auto& [root, manager] : scene.allScripts) {
        // The outer root gets its component after the loop; one made here as well would give the
        // node two of the same name.
        if (root == scene.root)
            continue;
        ZappetCompt* embedded = create();
        embedded->setZappetKivManger(manager);
        root->addComponent(embedded);
    }
    ZappetCompt* component = create();
    scene.root->addComponent(component);
    component->host(scene, delegate ? delegate : component);
    return component;
}

void ZappetCompt::DelayRemoveOwer(float delay)
{
    RU_addCallBack(
        [self = Weak<ZappetCompt>(this)] {
            // The reference is weak, so nothing happens if the scene has gone before the delay is
            // over.
            if (Node* owner = self ? self->getOwner() : nullptr)
                owner->removeFromParent();
        },
        delay);
}

}
