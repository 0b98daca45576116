/*
 * Keeps the settings and clock values that all agents share, and ends the runtime in order.
 * Advancing the frame also frees the agents waiting for it.
 */
#include "platform/behaviour/workspace.h"

#include "platform/behaviour/runtime.h"
#include "platform/behaviour/tree.h"

namespace tressil::workspace {

namespace {

std::string& folder()
{
    static auto* text = new std::string("/");
    return *text;
}

int format = Xml;
int frames = 0;
double time = 0;
double doubleValue = 0;

}

void setTreeFolder(const std::string& newFolder)
{
    folder() = newFolder;
    // "trees" becomes "trees/" and an empty folder "/", so treeFile can simply append the path.
    if (folder().empty() || folder().back() != '/')
        folder() += '/';
}

void setFileFormat(int newFormat) { format = newFormat; }

int fileFormat() { return format; }

std::string treeFile(const std::string& path) { return folder() + path + ".xml"; }

void setFramesSinceStart(int newFrames)
{
    frames = newFrames;
    freeDestroyedAgents();
}

void setTimeSinceStart(double seconds) { time = seconds; }
void setDoubleValueSinceStart(double seconds) { doubleValue = seconds; }
int framesSinceStart() { return frames; }
double timeSinceStart() { return time; }
double doubleValueSinceStart() { return doubleValue; }

void shutdown()
{
    // Agents go first, then the remembered trees, and last the loader's types.
    freeDestroyedAgents();
    forgetTrees();
    unloadBehavior();
}

}
