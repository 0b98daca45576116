// Agents: objects whose methods a behaviour tree calls, step by step.
#pragma once

#include "platform/behaviour/hierarchy_info.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace tressil {

enum Status : int { Invalid = 0, Success = 1, Failure = 2, Running = 3 };

class Agent;
struct Tree;

// An agent of a registered type; null for an unknown one.
Agent* createAgent(const std::string& className);

// An agent that is destroyed during any agent's step stops at once, but is freed only in the next frame.
void destroyAgent(Agent* agent);

class Agent {
public:
    Agent() = default;
    Agent(const Agent&) = delete;
    Agent& operator=(const Agent&) = delete;
    virtual ~Agent();

    static const HierarchyInfo hierarchyInfo;
    virtual const HierarchyInfo& GetHierarchyInfo() const { return hierarchyInfo; }

    // Reads "<tree folder>/<path>.xml" once and caches the tree for all agents of the class.
    bool loadTree(const std::string& path);
    void setCurrentTree(const std::string& path); // one that was loaded
    void resetCurrentTree(); // the next step begins at the root

    // Runs until the tree ends or a leaf reports Running; the next call asks that leaf again.
    // Called from inside its own step it does nothing and returns Running. Invalid without a tree.
    virtual Status execute();

    static void LogMessage(char* text);

private:
    friend void destroyAgent(Agent*);
    friend class Step;

    std::shared_ptr<const Tree> tree;
    std::vector<uint32_t> positions; // for each node of the tree the child to go on with, 0 = not begun
    bool executing = false;
    bool interrupted = false; // Set when its own step has reset it, changed its tree or destroyed it.
    bool dead = false;
};

}
