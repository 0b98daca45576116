#pragma once

#include "platform/behaviour/tree.h"

namespace tressil {

// One step of an agent through its tree. Any method it calls may reset the agent, give it another tree or destroy it;
// the step is then cut short, and Invalid passes up through all nodes.
class Step {
public:
    explicit Step(Agent& agent);
    ~Step();

    Status run();

private:
    Status visit(uint32_t index);
    Status visitChildren(uint32_t index, Status goOn); // in order, as long as each ends with `goOn`
    Status visitIf(uint32_t index);
    Status call(const Source& source);
    bool check(const Node& node);
    Value evaluate(const Source& source);

    Agent& agent;
    const std::shared_ptr<const Tree> tree;
};

}
