// All pictures of the package. docs/kit.md tells how they are written.
#pragma once

#include "content/tool/pictures/picture.h"

namespace content {

// The drawings in pictures/, what the lists there make of them and of the templates in style/pictures/, and the motifs that
// scenes name. A drawing that lies on several sheets comes first with the sheet of its own folder.
std::vector<Drawing> allDrawings(const Content& content);

// For "ui.plist": "ui" and the further names that the lists in its folder give it.
std::vector<std::string> namesOfSheet(const Content& content, const std::string& sheet);

// A job's recipe: it changes when these drawings would look different, and not with a colour that they don't use.
std::string recipeOf(const std::vector<Drawing>& drawings, const std::string& styleSheet);

}
