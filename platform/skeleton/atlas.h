// The pictures of a skeleton and where they lie on its pages.
#pragma once

#include "platform/engine/render/vertex.h"

#include <memory>
#include <string>
#include <vector>

namespace skeleton {

struct AtlasPage {
    std::string name; // file beside the atlas
    vestra::Size size;
};

struct AtlasRegion {
    std::string name;
    std::string pageName;
    int page = 0;
    float x = 0, y = 0, width = 0, height = 0; // as it lies on the page, from the top left
    bool rotated = false; // lies turned clockwise by 90 degrees
    vestra::Vec2 offset; // from the middle of the untrimmed picture to the middle of what is left, y up
    vestra::Size untrimmedSize;

    vestra::Size uprightSize() const { return rotated ? vestra::Size { height, width } : vestra::Size { width, height }; }
};

class Atlas {
public:
    static std::shared_ptr<const Atlas> load(const std::string& file); // null, with a line in the log, when damaged
    static std::shared_ptr<const Atlas> parse(const std::string& text, std::string& error);

    const std::vector<AtlasPage>& getPages() const { return pages; }
    const std::vector<AtlasRegion>& getRegions() const { return regions; }
    const AtlasRegion* findRegion(const std::string& name) const; // null when unknown
    const std::string& getFile() const { return file; }

    // The page's coordinates of a point in the untrimmed picture: pixels from its top left.
    vestra::Tex2F texCoord(const AtlasRegion& region, vestra::Vec2 point) const;

private:
    std::string file; // full path, empty for a parsed text
    std::vector<AtlasPage> pages;
    std::vector<AtlasRegion> regions;
};

}
