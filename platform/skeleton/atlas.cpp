/*
 * Turns the JSON text of an atlas into pages and regions, and maps points of a picture to
 * coordinates on its page. load resolves the name to a full path, hands the text to parse and
 * keeps the result by path, so that later loads share one Atlas. The regions of all pages lie in
 * one list and know their page by its index.
 */
#include "platform/skeleton/atlas.h"

#include "platform/base/json.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>

using json11::Json;
using vestra::Vec2;

namespace skeleton {

// size_t(0) is spelled out because a plain 0 could also mean a null key string. Parts missing from
// the pair read as 0.
static Vec2 pointOf(const Json& pair)
{
    return { static_cast<float>(pair[size_t(0)].number_value()), static_cast<float>(pair[size_t(1)].number_value()) };
}

std::shared_ptr<const Atlas> Atlas::parse(const std::string& text, std::string& error)
{
    const Json root = Json::parse(text, error);
    if (!error.empty())
        return nullptr;

    auto atlas = std::make_shared<Atlas>();
    for (const Json& page : root["pages"].array_items()) {
        const Vec2 size = pointOf(page["size"]);
        // A missing size reads as 0 and is refused here, so texCoord can divide by the page size.
        if (!(size.x >= 1 && size.y >= 1)) {
            error = "page without size: " + page["name"].string_value();
            return nullptr;
        }
        atlas->pages.push_back({ page["name"].string_value(), { size.x, size.y } });
        for (const Json& entry : page["regions"].array_items()) {
            AtlasRegion region;
            region.name = entry["name"].string_value();
            region.pageName = atlas->pages.back().name;
            region.page = static_cast<int>(atlas->pages.size()) - 1;
            region.x = static_cast<float>(entry["x"].number_value());
            region.y = static_cast<float>(entry["y"].number_value());
            region.width = static_cast<float>(entry["width"].number_value());
            region.height = static_cast<float>(entry["height"].number_value());
            region.rotated = entry["rotated"].bool_value();
            region.offset = pointOf(entry["offset"]);
            const Vec2 untrimmed = pointOf(entry["size"]);
            // uprightSize needs width, height and rotated, so this comes after them.
            region.untrimmedSize = entry["size"].is_array() ? vestra::Size { untrimmed.x, untrimmed.y } : region.uprightSize();
            atlas->regions.push_back(std::move(region));
        }
    }
    return atlas;
}

std::shared_ptr<const Atlas> Atlas::load(const std::string& name)
{
    // Holds its atlases until the process ends. Failed loads are not entered, so the next call
    // tries again.
    static auto* known = new std::map<std::string, std::shared_ptr<const Atlas>>;
    vestra::FileUtils& files = *vestra::FileUtils::getInstance();
    const std::string path = files.fullPathForFilename(name);
    if (auto found = known->find(path); found != known->end())
        return found->second;

    std::string error = "no such file";
    std::shared_ptr<const Atlas> atlas = path.empty() ? nullptr : parse(files.getStringFromFile(path), error);
    if (!atlas) {
        os::log(os::LogError, "skeleton", "atlas " + name + ": " + error);
        return nullptr;
    }
    // parse made the object non-const, so writing through the cast is allowed.
    const_cast<Atlas&>(*atlas).file = path;
    known->emplace(path, atlas);
    return atlas;
}

const AtlasRegion* Atlas::findRegion(const std::string& name) const
{
    // Of equal names the first wins. The pointer leads into this atlas and lives no longer than
    // it.
    auto found = std::find_if(regions.begin(), regions.end(), [&](const AtlasRegion& region) { return region.name == name; });
    return found == regions.end() ? nullptr : &*found;
}

vestra::Tex2F Atlas::texCoord(const AtlasRegion& region, Vec2 point) const
{
    const vestra::Size visible = region.uprightSize(), &page = pages[region.page].size;
    // Takes off the trimmed margin. With 100 x 80 untrimmed, 60 x 40 visible and an offset of (5,
    // 10), the point (25, 10) becomes (0, 0). The offset's y points up, hence the plus below.
    const float right = point.x - (region.untrimmedSize.width - visible.width) / 2 - region.offset.x;
    const float down = point.y - (region.untrimmedSize.height - visible.height) / 2 + region.offset.y;
    // Turned clockwise, the upright top left lies at the top right on the page: (0, 0) of a 60 x
    // 40 picture becomes (40, 0).
    const Vec2 place = region.rotated ? Vec2 { visible.height - down, right } : Vec2 { right, down };
    return { (region.x + place.x) / page.width, (region.y + place.y) / page.height };
}

}
