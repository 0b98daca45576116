// The animations of a node by name: those of its skeleton, else the timelines of its scene file, else none.
#pragma once

#include <string>

namespace vestra {
class Node;
}

namespace zaroz {

void playAni(vestra::Node* node, const std::string& name, int track = 0, bool loop = false);
float getAniTime(vestra::Node* node, const std::string& name); // seconds; a skeleton starts to play it

}
