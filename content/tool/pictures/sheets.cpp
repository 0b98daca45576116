// Pictures. A folder in pictures/ is a sheet of its name; a picture beside the folders goes into the package by itself.
#include "content/tool/builders.h"
#include "content/tool/pictures/sheet.h"
#include "content/tool/style.h"

#include "platform/engine/file/property_list.h"

#include <map>

namespace content {

using vestra::Value;
using vestra::ValueMap;

static std::string text(int first, int second) { return "{" + std::to_string(first) + "," + std::to_string(second) + "}"; }

static std::string decimal(double half) // halves are written as ".5"
{
    const std::string digits = std::to_string(half);
    return digits.substr(0, digits.find('.') + 2);
}

Sheet drawSheet(const std::vector<Drawing>& drawings, const std::string& style)
{
    std::vector<Picture> pictures;
    std::vector<Area> visible;
    for (const Drawing& drawing : drawings) {
        pictures.push_back(drawing.draw(style));
        visible.push_back(pictures.back().visible());
        if (visible.back().width == 0)
            throw ContentError(drawing.file, 0, "shows nothing");
    }

    const Packing packing = pack(visible);
    Sheet sheet { Picture(packing.width, packing.height), {} };
    for (size_t i = 0; i < pictures.size(); i++) {
        const Area &from = visible[i], &place = packing.places[i];
        const Picture& picture = pictures[i];
        sheet.page.paste(picture, from, place.x, place.y);
        sheet.pictures.push_back({ drawings[i].name, place, picture.width, picture.height,
            from.x + (from.width - picture.width) / 2.0, (picture.height - from.height) / 2.0 - from.y });
    }
    return sheet;
}

static void buildSheet(const std::string& name, const std::vector<Drawing>& drawings, const std::string& style, Package& package)
{
    const Sheet sheet = drawSheet(drawings, style);
    ValueMap frames;
    for (const SheetPicture& picture : sheet.pictures) {
        const Area& place = picture.place;
        frames[picture.name + ".png"] = Value(ValueMap {
            { "textureRect", Value("{" + text(place.x, place.y) + "," + text(place.width, place.height) + "}") },
            { "spriteOffset", Value("{" + decimal(picture.offsetX) + "," + decimal(picture.offsetY) + "}") },
            { "spriteSourceSize", Value(text(picture.width, picture.height)) },
            { "textureRotated", Value(false) },
        });
    }
    sheet.page.save(package.place(name + ".png"));
    package.write(name + ".plist",
        vestra::writePropertyList({
            { "frames", Value(frames) },
            { "metadata",
                Value(ValueMap {
                    { "format", Value(3) },
                    { "size", Value(text(sheet.page.width, sheet.page.height)) },
                    { "textureFileName", Value(name + ".png") },
                    { "realTextureFileName", Value(name + ".png") },
                }) },
        }));
}

std::vector<Job> sheets(const Content& content)
{
    const Path colors = content.folder / "style/colors.yaml", liquids = content.folder / "style/liquids.yaml";
    std::string style = styleSheet(content);
    std::vector<Job> jobs;
    std::map<std::string, Path> names;
    auto checkNames = [&](const std::vector<Drawing>& drawings) {
        for (const Drawing& drawing : drawings) {
            if (auto [known, isNew] = names.emplace(drawing.name, drawing.file); !isNew)
                throw ContentError(drawing.file, 0, "has the name of " + known->second.string());
        }
    };

    for (const Path& folder : content.folders("pictures")) {
        std::vector<Path> files = content.files(folder, ".svg");
        std::vector<Drawing> drawings = drawingsOf(files);
        checkNames(drawings);
        std::string name = folder.filename().string();
        Job job { "sheet " + name, files, [=](Package& package) { buildSheet(name, drawings, style, package); } };
        job.sources.insert(job.sources.end(), { colors, liquids });
        if (!files.empty())
            jobs.push_back(job);
    }

    std::vector<Path> single = content.files("pictures", ".svg");
    std::erase_if(single, [&](const Path& file) { return file.parent_path() != content.folder / "pictures"; });
    std::vector<Drawing> drawings = drawingsOf(single);
    checkNames(drawings);
    for (const Drawing& drawing : drawings) {
        std::string name = drawing.name + ".png";
        jobs.push_back({ "picture " + name, { drawing.file, colors, liquids },
            [=](Package& package) { drawing.draw(style).save(package.place(name)); } });
    }
    return jobs;
}

}
