// Motifs: the colour emoji of an installed font, as small pictures of 136 x 128.
#pragma once

#include "content/tool/build.h"

#include <set>

namespace content {

std::set<std::string> motifsIn(std::string_view text); // Each as it is written there.

// The drawing with a data address in place of every "emoji:🦊". Errors name the file.
std::string withMotifs(std::string svg, const Path& file);

}
