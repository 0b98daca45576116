/*
 * Keeps three lists of functions, one entry in each per agent class, and runs them when the
 * behaviour trees load and unload. Classes have to be added before load, which goes through the
 * lists as they are at that moment.
 */
#include "src/quendo/script/kiv_behavior_loader.h"

namespace tressil {

namespace {
constexpr uint32_t agentSignature = 1; // compared only with meta files, of which there are none
}

KivBehaviorLoader* KivBehaviorLoader::getInstance()
{
    static auto* instance = new KivBehaviorLoader;
    return instance;
}

void KivBehaviorLoader::addAgentMeta(Function create, Function registerTypes, Function unregisterTypes)
{
    createFunctions.push_back(create);
    registerFunctions.push_back(registerTypes);
    unregisterFunctions.push_back(unregisterTypes);
}

bool KivBehaviorLoader::load()
{
    setTotalMetaSignature(agentSignature);
    AgentMeta& agent = storeMeta(stringId("tressil::Agent"), AgentMeta(agentSignature));
    agent.addMethod<&Agent::LogMessage>("LogMessage");
    addVectorOperations(agent);
    // The metadata of all added classes is stored before any type is registered by name.
    for (Function create : createFunctions)
        create();
    registerType<Agent>("tressil::Agent");
    for (Function registerTypes : registerFunctions)
        registerTypes();
    return true;
}

bool KivBehaviorLoader::unLoad()
{
    removeType("tressil::Agent");
    removeType("vector<tressil::Agent>");
    // The lists themselves are kept, so a later load would run the same functions again.
    for (Function unregisterTypes : unregisterFunctions)
        unregisterTypes();
    return true;
}

}
