// Pictures. A folder in pictures/ is a sheet of its name; a picture beside the folders goes into the package by itself.
#include "content/tool/builders.h"
#include "content/tool/pictures/catalogue.h"
#include "content/tool/pictures/sheet.h"
#include "content/tool/style.h"

#include "platform/engine/file/property_list.h"

#include <map>

namespace content {

using vestra::Value;
using vestra::ValueMap;

static std::string text(int first, int second) { return "{" + std::to_string(first) + "," + std::to_string(second) + "}"; }

// Cuts after the first decimal without rounding, which is exact for halves: -3.5 is first
// "-3.500000", then "-3.5".
static std::string decimal(double half) // halves are written as ".5"
{
    const std::string digits = std::to_string(half);
    return digits.substr(0, digits.find('.') + 2);
}

// Draws each distinct source once, packs what shows, pastes it and then lists one entry for each
// drawing, in the order given. buildSheet pairs entries and drawings by that index. There must be
// at least one drawing, since the first one names the sheet in errors.
Sheet drawSheet(const std::vector<Drawing>& drawings, const std::string& style)
{
    std::vector<Picture> pictures;
    std::vector<Area> visible;
    std::map<std::string, size_t> indexOfSource; // A drawing under several names lies on the page once.
    for (const Drawing& drawing : drawings) {
        // The size is the index that the next picture will get. If the source is known already,
        // emplace changes nothing and the earlier picture serves this name too.
        if (!indexOfSource.emplace(drawing.source, pictures.size()).second)
            continue;
        pictures.push_back(drawing.draw(style));
        const Picture& picture = pictures.back();
        if (picture.visible().width == 0)
            throw ContentError(drawing.file, 0, "shows nothing");
        // The borders of a picture that stretches count from its edges, so it is not trimmed.
        visible.push_back(drawing.border > 0 ? Area { 0, 0, picture.width, picture.height } : picture.visible());
    }

    const Packing packing = pack(visible);
    refuseOversized(packing, "the sheet " + drawings.front().sheet);
    Sheet sheet { Picture(packing.width, packing.height), {} };
    for (size_t i = 0; i < pictures.size(); i++)
        sheet.page.paste(pictures[i], visible[i], packing.places[i].x, packing.places[i].y);
    for (const Drawing& drawing : drawings) {
        const size_t i = indexOfSource.at(drawing.source);
        const Area& from = visible[i];
        const Picture& picture = pictures[i];
        // Both offsets go from middle to middle. If 40 of 100 pixels show, starting at 10, the
        // middles are 30 and 50: x is 10 + (40 - 100) / 2 = -20. The same numbers downwards give
        // (100 - 40) / 2 - 10 = 20, positive because y points up here.
        sheet.pictures.push_back({ drawing.name, packing.places[i], picture.width, picture.height,
            from.x + (from.width - picture.width) / 2.0, (picture.height - from.height) / 2.0 - from.y });
    }
    return sheet;
}

// Every name of the sheet gets a list of frames, and all of them share one page.
static void buildSheet(
    const std::vector<std::string>& names, const std::vector<Drawing>& drawings, const std::string& style, Package& package)
{
    const Sheet sheet = drawSheet(drawings, style);
    ValueMap frames;
    for (size_t i = 0; i < drawings.size(); i++) {
        const SheetPicture& picture = sheet.pictures[i];
        const Area& place = picture.place;
        frames[drawings[i].frame] = Value(ValueMap {
            { "textureRect", Value("{" + text(place.x, place.y) + "," + text(place.width, place.height) + "}") },
            { "spriteOffset", Value("{" + decimal(picture.offsetX) + "," + decimal(picture.offsetY) + "}") },
            { "spriteSourceSize", Value(text(picture.width, picture.height)) },
            { "textureRotated", Value(false) },
        });
    }
    // The page is saved once under the first name, and the list written for each name points to
    // that file.
    const std::string page = names.front() + ".png";
    sheet.page.save(package.place(page));
    const std::string list = vestra::writePropertyList({
        { "frames", Value(frames) },
        { "metadata",
            Value(ValueMap {
                { "format", Value(3) },
                { "size", Value(text(sheet.page.width, sheet.page.height)) },
                { "textureFileName", Value(page) },
                { "realTextureFileName", Value(page) },
            }) },
    });
    for (const std::string& name : names)
        package.write(name + ".plist", list);
}

std::vector<Job> sheets(const Content& content)
{
    const std::string style = styleSheet(content);
    std::vector<Job> jobs;
    std::map<std::string, std::vector<Drawing>> bySheet;
    for (const Drawing& drawing : allDrawings(content)) {
        if (!drawing.sheet.empty()) {
            // The map sorts the sheets by name, while the drawings of a sheet keep their order
            // from allDrawings. That order decides between equal heights when packing.
            bySheet[drawing.sheet].push_back(drawing);
            continue;
        }
        // The drawing and the style are copied into the job, because it can run after this loop
        // and its variables are gone.
        jobs.push_back({ "picture " + drawing.frame, {},
            [=](Package& package) { drawing.draw(style).save(package.place(drawing.frame)); }, recipeOf({ drawing }, style) });
    }
    for (const auto& [sheet, drawings] : bySheet) {
        const std::vector<std::string> names = namesOfSheet(content, sheet);
        Job job { "sheet " + names.front(), {},
            [names, drawings = drawings, style](Package& package) { buildSheet(names, drawings, style, package); },
            recipeOf(drawings, style) };
        // The names decide which files are written, but the drawings do not tell them, so they are
        // added to the recipe. The line break keeps "ab", "c" apart from "a", "bc".
        for (const std::string& name : names)
            job.recipe += name + '\n';
        jobs.push_back(std::move(job));
    }
    return jobs;
}

}
