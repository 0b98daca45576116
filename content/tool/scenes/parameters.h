// Fills the parameters of a base scene or piece: "$title", and the keys "when", "unless" and "each".
#pragma once

#include "content/tool/scenes/entry.h"

#include <map>
#include <set>

namespace content {

using Parameters = std::map<std::string, Entry>;

// The names of the nodes that were left out are added to `dropped`.
void fillIn(Entry& entry, const Parameters& parameters, std::set<std::string>& dropped);

void noteDropped(const Entry& node, std::set<std::string>& dropped); // The node and all in it.

}
