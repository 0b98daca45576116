// A tree as it was read. All agents that run it share it.
#pragma once

#include "platform/behaviour/metadata.h"

#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace tressil {

// Where a value comes from: written in the file, a property, or the result of a method.
struct Source {
    struct Call {
        Method method;
        std::vector<Source> arguments;
    };

    std::variant<Value, Property, Call> origin;
    ValueType type; // what it is converted to
};

enum class NodeKind { Sequence, Selector, If, Call, Check, Set, True, False };
enum class Comparison { None, Equal, NotEqual, Less, LessEqual, Greater, GreaterEqual };

struct Node {
    NodeKind kind;
    uint32_t end = 0; // index behind the last node below this one; the first of them follows this one
    std::vector<Source> sources;
    Comparison comparison = Comparison::None;
    Property target {};
};

struct Tree {
    std::vector<Node> nodes; // from the root down, each before what is below it
};

// From the file of that path, or from memory when it was read before. Null, with a line in the log, when there is none.
std::shared_ptr<const Tree> loadTree(const std::string& className, const std::string& path);
std::shared_ptr<const Tree> findTree(const std::string& className, const std::string& path); // only from memory
void forgetTrees();

// Throws std::runtime_error for a text that is no tree, or names what the class doesn't have.
Tree parseTree(std::string text, const AgentMeta& meta);

}
