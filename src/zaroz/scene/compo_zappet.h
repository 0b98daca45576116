// The handle on a screen that is made of a scene file: it sits on the file's root, runs the file's functions, sets their
// variables and hears what they tell.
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
    static Node* loadWithOneNotify(const std::string& file, Library* library = nullptr); // the root hears all scripts
    static Node* loadWithSubNotify(const std::string& file, Library* library = nullptr); // each embedded file's root its own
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
    // Classes for all later files that are loaded without a library. Gives the library that knows them.
    static Library* registerNodeLoaderLibrary(const std::vector<std::pair<std::string, quendo::NodeLoader*>>& loaders);

    // --- Scripts: nothing happens on a node without them --------------------------------------------------------------------
    std::string runFunc(const std::string& name, const Flags& flags = {}, const Texts& texts = {}); // gives the run's id
    static std::string runFunc(Node* node, const std::string& name, const Flags& flags = {}, const Texts& texts = {}); // gives ""
    void setCoderVar(const std::string& name, const std::string& value);
    void setGlobalVar(const std::string& name, const std::string& value);
    void registerOnNotify(const OnNotify& callback); // both replace the one before
    void resetNotify(const OnNotify& callback) { registerOnNotify(callback); }
    void setVarNotify(SubVarsNotified callback) { registerOnUpdateSubZappetVarsNotify(callback); }
    void setManager(ZappetKivManager* manager) { setZappetKivManger(manager); }
    ZappetKivManager* getManager() const { return getZappetKivManager(); }

    // --- Timelines ------------------------------------------------------------------------------------------------------------
    void runTimeline(const std::string& name, int track = 0, bool loop = true);
    float getTimelineDuration(const std::string& name);

    void setFile(const std::string& name) { file = name; }
    const std::string& getFile() const { return file; }

    // Off the stage at once, destroyed a moment later.
    static void removeOwnerFromParent(const std::string& childName, Node* parent);

    // Called around loading and around every call of a script; for taking times.
    static inline std::function<void()> onTimeBegin = [] {};
    static inline std::function<void(CompoZappet*)> onTimeEnd = [](CompoZappet*) {};

private:
    static Node* timed(Node* (*load)(const std::string&, Library*), const std::string& file, Library* library);

    std::string file;
};

}
