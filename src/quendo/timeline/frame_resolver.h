// Finds the picture that a scene file names: in merged textures, in sheets, or as a file of its own.
#pragma once

#include "platform/engine/texture/sprite_frame.h"

#include <string>
#include <unordered_set>

namespace quendo {

struct FrameResolver {
    std::unordered_set<std::string> plists; // sheets that lookups are restricted to; empty: any
    std::string areaId; // of the merge area; empty: none
    std::string rootPath; // before the names of files

    // While a file is read, a frame that its sheets hold is taken. When it is looked up again later, the sheet or file
    // named beside it goes first.
    enum class Order { SheetsFirst, NamedFileFirst };

    // The placeholder, or null, when there is no such picture.
    vestra::SpriteFrame* find(const std::string& name, const std::string& sheet, bool usePlaceholder, Order order) const;
};

// A frame that covers the whole picture of that file; null when it can't be loaded.
vestra::SpriteFrame* wholePicture(const std::string& path, const std::string& recordedName);

}
