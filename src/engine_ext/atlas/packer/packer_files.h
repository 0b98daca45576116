// Small things around a packing job: names of files, and clearing the engine's caches of what a new sheet replaces.
#pragma once

#include "platform/engine/object/value.h"

#include <set>

namespace pkr {

std::string lastPathComponent(const std::string& path);
std::vector<std::string> getFilePathVector(const std::string& directory); // the names of its regular files
std::vector<std::string> getImagesFromDir(const std::string& directory); // the paths of its pictures

void clearSpriteFramesFromDics(const std::vector<vestra::ValueMap>& sheets);

// After a moment, when the nodes have let go: all textures that nobody uses, or those of them with these keys.
void removeUnusedTexturesDely();
void removeUnusedTexturesDely(std::set<std::string> keys);

}
