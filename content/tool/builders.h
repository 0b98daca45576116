// All builders, in the order in which they run.
#pragma once

#include "content/tool/build.h"

namespace content {

std::vector<Job> languages(const Content& content); // languages/NAME.yaml: a table of texts, called NAME in the package
std::vector<Job> copies(const Content& content); // tables/: as they are
std::vector<Job> sounds(const Content& content); // sounds/NAME.yaml: a sound bank with its info table and sound files

inline const std::vector<Builder> builders {
    { "languages", languages },
    { "copies", copies },
    { "sounds", sounds },
};

}
