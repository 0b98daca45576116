// Hands the agent classes of the game to the behaviour trees, when these start.
#pragma once

#include "platform/behaviour/metadata.h"

#include <vector>

namespace tressil {

class KivBehaviorLoader : BehaviorLoader {
public:
    using Function = void (*)();

    static KivBehaviorLoader* getInstance();

    // For one agent class: stores its metadata, registers its types by name, removes them again.
    void addAgentMeta(Function create, Function registerTypes, Function unregisterTypes);

    bool load() override;
    bool unLoad() override;

private:
    KivBehaviorLoader() = default;

    std::vector<Function> createFunctions, registerFunctions, unregisterFunctions;
};

}
