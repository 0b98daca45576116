// What all agents share: where trees are read from, and the clock they are told.
#pragma once

#include <string>

namespace tressil::workspace {

enum FileFormat { Xml = 1 };

// Both before the first tree is loaded.
void setTreeFolder(const std::string& folder);
void setFileFormat(int format);
int fileFormat();

std::string treeFile(const std::string& path); // the file of a tree, as the file manager is asked for it

void setFramesSinceStart(int frames); // once a frame; frees the agents that were destroyed inside a step
void setTimeSinceStart(double seconds);
void setDoubleValueSinceStart(double seconds);
int framesSinceStart();
double timeSinceStart();
double doubleValueSinceStart();

// Unregisters the types and forgets all trees. The next agent starts everything anew.
void shutdown();

}
