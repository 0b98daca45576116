/*
 * Runs one step of an agent through the flat node list of its tree, going on where the last step
 * stopped. Nodes with children keep the index of the child to resume in agent.positions; 0 means a
 * fresh start, which is unambiguous because node 0 is the root and so nobody's child. Since an
 * evaluated method can interrupt the agent, the flag is looked at after evaluating and before
 * anything more is written to the agent.
 */
#include "platform/behaviour/step.h"

namespace tressil {

Step::Step(Agent& agent) : agent(agent), tree(agent.tree)
{
    agent.executing = true;
    agent.interrupted = false;
    // The step holds its own reference to the tree, so the nodes stay alive when a method gives
    // the agent another one.
    agent.positions.resize(tree->nodes.size());
}

// Writes to the agent after the last method call, so the memory of an agent destroyed on the way
// must last until the step is gone.
Step::~Step() { agent.executing = false; }

Status Step::run()
{
    Status status = visit(0);
    if (agent.dead)
        return Invalid;
    // An interrupted agent that still lives reports Running, although Invalid came up from its
    // nodes.
    return agent.interrupted ? Running : status;
}

Status Step::visit(uint32_t index)
{
    const Node& node = tree->nodes[index];
    switch (node.kind) {
    case NodeKind::Sequence: return visitChildren(index, Success);
    case NodeKind::Selector: return visitChildren(index, Failure);
    case NodeKind::If: return visitIf(index);
    case NodeKind::Call: return call(node.sources[0]);
    case NodeKind::Check: {
        bool holds = check(node);
        return agent.interrupted ? Invalid : holds ? Success : Failure;
    }
    case NodeKind::Set: {
        Value value = evaluate(node.sources[0]);
        if (agent.interrupted)
            return Invalid;
        node.target.set(agent, std::move(value));
        return Success;
    }
    case NodeKind::True: return Success;
    case NodeKind::False: return Failure;
    }
    return Failure;
}

Status Step::visitChildren(uint32_t index, Status goOn)
{
    // With leaves 1, 2 and 3 below node 0, a Running from 2 stores 2, and the next step begins
    // there without repeating 1. Without children the result is `goOn`.
    uint32_t child = agent.positions[index] ? agent.positions[index] : index + 1;
    Status status = goOn;
    while (child < tree->nodes[index].end) {
        status = visit(child);
        // Leaves positions alone, as they may already belong to another tree.
        if (status == Invalid)
            return Invalid;
        if (status != goOn)
            break;
        child = tree->nodes[child].end;
    }
    agent.positions[index] = status == Running ? child : 0;
    return status;
}

Status Step::visitIf(uint32_t index)
{
    const std::vector<Node>& nodes = tree->nodes;
    uint32_t condition = index + 1;
    uint32_t branch = agent.positions[index] ? agent.positions[index] : condition;
    Status status = Success;
    if (branch == condition) {
        status = visit(condition);
        if (status == Success)
            branch = nodes[condition].end;
        else if (status == Failure)
            branch = nodes[nodes[condition].end].end; // behind the last node when there is no else
    }
    if (branch != condition)
        status = branch < nodes[index].end ? visit(branch) : Success;
    if (status != Invalid)
        agent.positions[index] = status == Running ? branch : 0;
    return status;
}

Status Step::call(const Source& source)
{
    Value result = evaluate(source);
    if (agent.interrupted)
        return Invalid;
    if (auto holds = std::get_if<bool>(&result))
        return *holds ? Success : Failure;
    if (auto status = std::get_if<Status>(&result))
        return *status == Success || *status == Running ? *status : Failure;
    return Success;
}

bool Step::check(const Node& node)
{
    Value left = evaluate(node.sources[0]);
    // The reader has given a lone source the type bool, so this get finds one.
    if (node.comparison == Comparison::None)
        return std::get<bool>(left);
    Value right = evaluate(node.sources[1]);

    auto compare = [&](const auto& a, const auto& b) {
        switch (node.comparison) {
        case Comparison::Equal: return a == b;
        case Comparison::NotEqual: return a != b;
        case Comparison::Less: return a < b;
        case Comparison::LessEqual: return a <= b;
        case Comparison::Greater: return a > b;
        case Comparison::GreaterEqual: return a >= b;
        case Comparison::None: break;
        }
        return false;
    };
    // Two texts compare by their characters, so "10" is less than "9"; any other pair compares as
    // numbers.
    if (left.index() == TextValue && right.index() == TextValue)
        return compare(std::get<std::string>(left), std::get<std::string>(right));
    return compare(numberOf(left), numberOf(right));
}

Value Step::evaluate(const Source& source)
{
    if (auto literal = std::get_if<Value>(&source.origin))
        return *literal;
    if (auto property = std::get_if<Property>(&source.origin))
        return convert(property->get(agent), source.type);

    const auto& [method, sources] = std::get<Source::Call>(source.origin);
    // Eight is also the limit that Shape asserts for the arguments of a method.
    std::array<Value, 8> arguments;
    for (size_t i = 0; i < sources.size(); i++)
        arguments[i] = evaluate(sources[i]);
    if (agent.interrupted) // by a method that gave an argument
        return convert({}, source.type);
    return convert(method.call(agent, arguments.data()), source.type);
}

}
