/*
 * Runs an agent's tree step by step and puts off the freeing of agents while a step is running.
 * execute() counts itself in stepsOnTheirWay; as long as that is above zero, destroyAgent() only
 * marks and queues the agent, and freeDestroyedAgents() does nothing. The counter and the queue
 * have no lock, so all of this belongs on one thread.
 */
#include "platform/behaviour/agent.h"

#include "platform/base/log.h"
#include "platform/behaviour/runtime.h"
#include "platform/behaviour/step.h"

#include <algorithm>

namespace tressil {

namespace {

int stepsOnTheirWay = 0;

std::vector<Agent*>& destroyedAgents()
{
    static auto* agents = new std::vector<Agent*>;
    return *agents;
}

struct CountedStep {
    CountedStep() { stepsOnTheirWay++; }
    ~CountedStep() { stepsOnTheirWay--; }
};

}

const HierarchyInfo Agent::hierarchyInfo { "tressil::Agent", nullptr };

Agent::~Agent() = default;

void destroyAgent(Agent* agent)
{
    if (!agent || agent->dead)
        return;
    if (stepsOnTheirWay == 0) {
        delete agent;
        return;
    }
    agent->dead = true;
    agent->interrupted = true;
    destroyedAgents().push_back(agent);
}

void freeDestroyedAgents()
{
    if (stepsOnTheirWay > 0)
        return;
    // The queue is emptied before the first delete, so a destructor that calls destroyAgent()
    // cannot change the list being walked.
    for (Agent* agent : std::exchange(destroyedAgents(), {}))
        delete agent;
}

bool Agent::loadTree(const std::string& path)
{
    loadBehavior();
    return tressil::loadTree(GetHierarchyInfo().className, path) != nullptr;
}

void Agent::setCurrentTree(const std::string& path)
{
    tree = findTree(GetHierarchyInfo().className, path);
    resetCurrentTree();
}

void Agent::resetCurrentTree()
{
    positions.clear();
    interrupted = true;
}

Status Agent::execute()
{
    if (dead)
        return Invalid;
    if (executing)
        return Running;
    if (!tree)
        return Invalid;
    CountedStep counted;
    return Step(*this).run();
}

void Agent::LogMessage(char* text) { os::log(os::LogInfo, "behaviour", text); }

}
