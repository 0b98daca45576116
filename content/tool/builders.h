// All builders, in the order in which they run.
#pragma once

#include "content/tool/build.h"

namespace content {

std::vector<Job> sheets(const Content& content); // pictures/FOLDER/: a sheet; pictures/NAME.svg: a picture by itself
std::vector<Job> fonts(const Content& content); // bitmap fonts, by style/texts.yaml
std::vector<Job> liquids(const Content& content); // style/liquids.yaml: the board's tables of colours
std::vector<Job> languages(const Content& content); // languages/NAME.yaml: a table of texts, called NAME in the package
std::vector<Job> copies(const Content& content); // tables/: as they are
std::vector<Job> floorModels(const Content& content); // the models that choose price floors, trained on made-up requests
std::vector<Job> sounds(const Content& content); // sounds/NAME.yaml: a sound bank with its info table and sound files
std::vector<Job> skeletons(const Content& content); // skeletons/NAME/: a skeleton with its pictures, also baked
std::vector<Job> levels(const Content& content); // levels/NAME.txt: a folder of levels with its lists
std::vector<Job> digLevels(const Content& content); // dig/NAME.txt: a level of the dig game
std::vector<Job> scenes(const Content& content); // scenes/: scene files with their scripts

inline const std::vector<Builder> builders {
    { "sheets", sheets },
    { "fonts", fonts },
    { "liquids", liquids },
    { "languages", languages },
    { "copies", copies },
    { "floor_models", floorModels },
    { "sounds", sounds },
    { "skeletons", skeletons },
    { "levels", levels },
    { "dig_levels", digLevels },
    { "scenes", scenes },
};

// What the local backend hands out. It is built beside the package, into the folder "outside".
std::vector<Job> archives(const Content& content); // outside/NAME/: NAME.zip
std::vector<Job> houseAds(const Content& content); // house_ads/: a bundle for each made-up game

inline const std::vector<Builder> outsideBuilders {
    { "archives", archives },
    { "house_ads", houseAds },
};

}
