// The component through which the root of a scripted scene carries its scripts.
#pragma once

#include "platform/engine/scene/component.h"
#include "src/kivutils/script_host.h"

namespace kivutils {

class ZappetCompt : public vestra::Component, public ScriptHost {
public:
    static ZappetCompt* create();
    static ZappetCompt* of(vestra::Node* root); // also of an embedded file; null when the node is no such root

    // The component of the file's root, which is its owner; null when there is no such file. The delegate hears the
    // scripts, or, without one, the component.
    static ZappetCompt* LoadZappetComptFile(const std::string& path, quendo::NodeLoaderLibrary* library,
        quendo::NotifyDevelopmentDelegate* delegate, vestra::Ref* owner);
    static ZappetCompt* LoadZappetComptFile(const std::string& path, quendo::NotifyDevelopmentDelegate* delegate = nullptr)
    {
        return LoadZappetComptFile(path, nullptr, delegate, nullptr);
    }

    void DelayRemoveOwer(float delay); // from its parent

    std::shared_ptr<void> companion; // something that lives as long as the scene
};

}
