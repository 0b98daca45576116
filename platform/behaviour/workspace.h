// What all agents share: the folder of the trees, and the frame clock.
#pragma once

#include <string>

namespace tressil::workspace {

enum FileFormat { Xml = 1 };

// Call both before the first tree is loaded.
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
