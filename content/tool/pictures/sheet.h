// Several pictures on one page.
#pragma once

#include "content/tool/pictures/picture.h"

namespace content {

struct SheetPicture {
    std::string name;
    Area place; // of what shows of it, on the page
    int width = 0, height = 0; // of the whole picture
    double offsetX = 0, offsetY = 0; // from its middle to the middle of what shows, y up
};

struct Sheet {
    Picture page;
    std::vector<SheetPicture> pictures;
};

Sheet drawSheet(const std::vector<Drawing>& drawings, const std::string& styleSheet); // always the same for the same drawings

}
