// The component that holds the scripts on a scene's root. This is an older interface: new screens use ScriptScene.
#pragma once

#include "platform/engine/scene/component.h"
#include "src/kivutils/script_host.h"

namespace kivutils {

class ZappetCompt : public vestra::Component, public ScriptHost {
public:
    static ZappetCompt* create();
    static ZappetCompt* of(vestra::Node* root); // Returns null unless the node is the root of a scene or of an embedded file.

    // Loads the file and returns the component on its root, or null if the file is missing. Notifications go to the
    // delegate, or to the component if there is no delegate.
    static ZappetCompt* LoadZappetComptFile(const std::string& path, quendo::NodeLoaderLibrary* library,
        quendo::NotifyDevelopmentDelegate* delegate, vestra::Ref* owner);
    static ZappetCompt* LoadZappetComptFile(const std::string& path, quendo::NotifyDevelopmentDelegate* delegate = nullptr)
    {
        return LoadZappetComptFile(path, nullptr, delegate, nullptr);
    }

    void DelayRemoveOwer(float delay); // Removes the owner from its parent after the delay.

    std::shared_ptr<void> companion; // Any object that must live as long as the scene.
};

}
