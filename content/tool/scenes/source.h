// A scene as it is written, with its parameters filled and its base scenes taken in.
#pragma once

#include "content/tool/scenes/catalogue.h"

namespace content {

struct SceneSource {
    Entry entries; // Every function and timeline stands once in it, under one name; every function is a list.
    std::set<std::string> dropped; // Nodes that were left out: steps and tracks may still name them.
};

// The variant's `with` fills the scene's parameters or those of its base, and its other keys are laid over the result.
SceneSource composeScene(const Lookup& lookup, const Entry& written, const Entry& variant);

void mergeSample(Entry& sample, const Entry& addition);

}
