// What tests and tools can learn about scenes while the game runs them.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <string>

namespace vestra {
class Node;
}

namespace quendo {

// A scene goes on when a file, function, timeline, outlet, variable or node is missing. Each such fault is reported here.
vestra::Signal<const std::string&>& sceneFaults();

// What a tap on the button tells, runs or calls, as its scene names it. Empty for other nodes.
std::string tapOf(const vestra::Node* button);
void noteTap(vestra::Node& button, const std::string& tap);

}
