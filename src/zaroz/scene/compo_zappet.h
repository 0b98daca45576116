// A component on a scene file's root that runs the file's functions, sets their variables and receives their
// notifications. This is an older interface: new screens use kivutils::ScriptScene.
#pragma once

#include "src/kivutils/script_host.h"
#include "src/zaroz/node/node_component.h"

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace zaroz {

using quendo::NotifyDevelopmentWaiter;
using quendo::ZappetKivManager;

class CompoZappet : public NodeComponent<CompoZappet>, public kivutils::ScriptHost {
public:
    static constexpr const char* Name = "CompoZappet_";
    using Library = quendo::NodeLoaderLibrary;
    using Flags = std::map<std::string, bool>;
    using Texts = std::map<std::string, std::string>;
    using OnNotify = std::function<void(
        ZappetKivManager* manager, NotifyDevelopmentWaiter* waiter, std::string name, std::string arg, bool wait, Node* node)>;

    // --- Loading: the root, to be added to a parent; null for a file that can't be shown ----------------------------------
    static Node* loadWithOneNotify(const std::string& file, Library* library = nullptr); // The root gets all notifications.
    static Node* loadWithSubNotify(const std::string& file, Library* library = nullptr); // Each file notifies its own root.
    static Node* loadFromQuendo(
        const std::string& file, Library* library, Node* = nullptr, quendo::NotifyDevelopmentDelegate* = nullptr)
    {
        return loadWithOneNotify(file, library);
    }
    template <typename T = Node> static T* safeLoadFromZappet(const std::string& file, Library* library = nullptr)
    {
        return dynamic_cast<T*>(timed(loadWithOneNotify, file, library));
    }
    template <typename T = Node> static T* safeLoadWithSubNotify(const std::string& file, Library* library = nullptr)
    {
        return dynamic_cast<T*>(timed(loadWithSubNotify, file, library));
    }
    // Registers classes for all files that are later loaded without a library, and returns the library that knows them.
    static Library* registerNodeLoaderLibrary(const std::vector<std::pair<std::string, quendo::NodeLoader*>>& loaders);

    // --- Scripts: nothing happens on a node without them --------------------------------------------------------------------
    std::string runFunc(const std::string& name, const Flags& flags = {}, const Texts& texts = {}); // gives the run's id
    static std::string runFunc(Node* node, const std::string& name, const Flags& flags = {}, const Texts& texts = {}); // gives ""
    void setCoderVar(const std::string& name, const std::string& value);
    void setGlobalVar(const std::string& name, const std::string& value);
    void registerOnNotify(const OnNotify& callback); // Replaces the callback that was registered before.
    void resetNotify(const OnNotify& callback) { registerOnNotify(callback); }
    void setVarNotify(SubVarsNotified callback) { registerOnUpdateSubZappetVarsNotify(callback); }
    void setManager(ZappetKivManager* manager) { setZappetKivManger(manager); }
    ZappetKivManager* getManager() const { return getZappetKivManager(); }

    // --- Timelines ------------------------------------------------------------------------------------------------------------
    void runTimeline(const std::string& name, int track = 0, bool loop = true);
    float getTimelineDuration(const std::string& name);

    void setFile(const std::string& name) { file = name; }
    const std::string& getFile() const { return file; }

    // Takes the scene off the stage at once and destroys it a moment later.
    static void removeOwnerFromParent(const std::string& childName, Node* parent);

    // These hooks are called around loading and around every script call, so that times can be measured.
    static inline std::function<void()> onTimeBegin = [] {};
    static inline std::function<void(CompoZappet*)> onTimeEnd = [](CompoZappet*) {};

    static void ReadMe(); // An example of its use, in usage_examples.cpp.

private:
    static Node* timed(Node* (*load)(const std::string&, Library*), const std::string& file, Library* library);

    std::string file;
};

}
