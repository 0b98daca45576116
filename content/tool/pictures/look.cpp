/*
 * Draws the catalogue's pictures once each and packs them onto one image of two halves: the left
 * has a gradient from dusk to night, the right the plain panel colour. Areas, places and pictures
 * share one order, so an index means the same picture in each.
 */
#include "content/tool/pictures/look.h"

#include "content/tool/pictures/catalogue.h"
#include "content/tool/style.h"

#include <set>

namespace content {

static Picture ground(int width, int height, const std::string& from, const std::string& to)
{
    Picture picture(width, height);
    // Expects "#rrggbb": in "#102030" channel 1 is "20", so 32.
    auto channel = [](const std::string& color, int i) { return std::stoi(color.substr(1 + 2 * i, 2), nullptr, 16); };
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            // The top row is exactly `from`; the last stays one step short of `to`.
            for (int i = 0; i < 3; i++)
                picture.at(x, y)[i] = static_cast<uint8_t>(channel(from, i) + (channel(to, i) - channel(from, i)) * y / height);
            picture.at(x, y)[3] = 255;
        }
    }
    return picture;
}

void drawContactSheet(const Content& content, const Path& file)
{
    StyleFile colors(content, "colors.yaml");
    const std::string style = styleSheet(content);
    std::set<std::string> seen;
    std::vector<Picture> pictures;
    std::vector<Area> areas;
    for (const Drawing& drawing : allDrawings(content)) {
        Picture picture = drawing.draw(style);
        const bool isBackground = picture.height > 1000;
        // Other names of a drawing have the same source and are left out.
        if (isBackground || !seen.insert(drawing.source).second)
            continue;
        pictures.push_back(std::move(picture));
        // The extra 24 leave a margin of 12 on each side, as pictures are placed 12 further in.
        areas.push_back({ 0, 0, pictures.back().width + 24, pictures.back().height + 24 });
    }
    Packing packing = pack(areas);
    Picture sheet(packing.width * 2, packing.height);
    const std::string panel = colors.at("panel").value();
    sheet.blend(ground(packing.width, packing.height, colors.at("dusk").value(), colors.at("night").value()), 0, 0);
    sheet.blend(ground(packing.width, packing.height, panel, panel), packing.width, 0);
    for (size_t i = 0; i < pictures.size(); i++) {
        for (int side : { 0, packing.width })
            sheet.blend(pictures[i], packing.places[i].x + 12 + side, packing.places[i].y + 12);
    }
    sheet.save(file);
}

}
