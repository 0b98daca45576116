// The scripts of a scene that follows its variables: setting one runs the tree of type "var" and of its name.
#pragma once

#include "src/quendo/script/scene_notes.h"
#include "src/quendo/script/zappet_kiv_manager.h"

namespace quendo {

class FollowingManager : public ZappetKivManager {
public:
    void onLoaded() { follow("load", "load"); }

    void setCoderDataVar(const std::string& name, const std::string& value) override
    {
        ZappetKivManager::setCoderDataVar(name, value);
        follow("var", name);
    }

    std::string runTressilWhitFunName(const std::string& name, const Flags& flags, const Texts& texts) override
    {
        if (!hasFunction(name))
            sceneFaults().emit(getKIVAnimationManager()->getKIVFileName() + " has no function " + name);
        return ZappetKivManager::runTressilWhitFunName(name, flags, texts);
    }

private:
    void follow(const std::string& type, const std::string& name)
    {
        const auto trees = scriptTreeTable.find(type);
        if (trees != scriptTreeTable.end() && trees->second.contains(name))
            runTressilTree(trees->second.at(name));
    }
};

}
