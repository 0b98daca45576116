/*
 * Turns a packing configuration into sprites with a border, in two steps. First the frames of
 * sheets and the single files are gathered as descriptions, without decoding pixels, and names
 * that stand for different pictures are dropped. Then each description meets its decoded file, and
 * its region is checked and cut out. The region of a single file is not known before decoding, so
 * its size and trimming are filled in at that point.
 */
#include "src/engine_ext/atlas/packer/source_images.h"

#include "platform/base/device.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/geometry_text.h"

#include <algorithm>
#include <map>

namespace pkr {

using vestra::FileUtils;
using vestra::Value;
using vestra::ValueMap;

namespace {

// The result refers into the map or to the shared null value, so the map must outlive it.
const Value& member(const ValueMap& map, const std::string& key)
{
    const auto found = map.find(key);
    return found == map.end() ? Value::Null : found->second;
}

std::string nameOnSheet(const std::string& name) { return name.substr(name.find_last_of("/\\") + 1); }

// A frame's own scaleRatio replaces the scale passed in, which is the configured scale times the
// sheet's: 0.5 and 0.5 give 0.25, but a frame with 0.8 gets 0.8.
Image_st createImageSt(const ValueMap& frame, const std::string& path, const std::string& name, int format, float scale)
{
    const auto field
        = [&](const char* third, const char* older) -> const Value& { return member(frame, format == 3 ? third : older); };
    const auto whole = [](float number) { return os::toInt<int16_t>(number); };
    const vestra::Rect rect = vestra::rectFromText(field("textureRect", "frame").asString());
    Image_st image {
        .path = path,
        .name = nameOnSheet(name),
        .from_sheet = true,
        .rect = { whole(rect.origin.x), whole(rect.origin.y), whole(rect.size.width), whole(rect.size.height) },
        .rotated = field("textureRotated", "rotated").asBool(),
        .offset = vestra::pointFromText(field("spriteOffset", "offset").asString()),
        .source_size = vestra::sizeFromText(field("spriteSourceSize", "sourceSize").asString()),
        .scale = frame.contains("scaleRatio") ? frame.at("scaleRatio").asFloat() : scale,
    };
    // The sheet's list gives the size of the upright picture, while rect describes the stored
    // pixels: a rotated frame of 30 by 50 covers 50 by 30.
    if (image.rotated)
        std::swap(image.rect.width, image.rect.height);
    return image;
}

void CreateImages(const ImagesInPlist& input, float scale, std::vector<Image_st>& images)
{
    const FileUtils* files = FileUtils::getInstance();
    const ValueMap sheet = files->getValueMapFromFile(input.plist);
    const ValueMap &frames = member(sheet, "frames").asValueMap(), &metadata = member(sheet, "metadata").asValueMap();
    const int format = metadata.contains("format") ? metadata.at("format").asInt() : 3;
    if (metadata.contains("scaleRatio"))
        scale *= metadata.at("scaleRatio").asFloat();
    const std::string texture = member(metadata, "realTextureFileName").asString();
    if (texture.empty())
        return;
    const std::string beside = files->fullPathRelativeTo(texture, files->fullPathForFilename(input.plist));
    // A texture next to the sheet's list wins over one found by its name alone.
    const std::string path = files->isFileExist(beside) ? beside : files->fullPathForFilename(texture);

    std::vector<std::string> names = input.frame_names;
    if (names.empty())
        std::ranges::transform(frames, std::back_inserter(names), &ValueMap::value_type::first);
    for (const std::string& name : names) {
        if (const ValueMap& frame = member(frames, name).asValueMap(); !frame.empty())
            images.push_back(createImageSt(frame, path, name, format, scale));
    }
}

// Frames are looked up by name alone, so one of two such pictures would be shown for both.
std::vector<Image_st> withClearNames(const std::vector<Image_st>& images)
{
    std::map<std::string, const Image_st*> byName;
    for (const Image_st& image : images) {
        // Each name leads to its first picture, or to null once a different one has claimed it.
        // Null stays, so a third picture cannot revive the name. Of a/x.png and b/x.png neither is
        // kept, while an exact repeat of a/x.png leaves its first entry.
        const Image_st*& first = byName.try_emplace(image.name, &image).first->second;
        if (first && (first->path != image.path || first->rect != image.rect))
            first = nullptr;
    }
    std::vector<Image_st> clear;
    std::ranges::copy_if(images, std::back_inserter(clear), [&](const Image_st& image) { return byName[image.name] == &image; });
    return clear;
}

// A frame brings the border that it has on its sheet. A single picture repeats its edge at half the strength.
Pixels cutOut(const Pixels& file, const Image_st& image)
{
    const rbp::Rect& region = image.rect;
    // A region that starts at 10 and is 4 wide reads columns 9 to 14 of its sheet. Clamping keeps
    // a frame at the edge of the sheet from reading outside it, and makes a single picture repeat
    // its own outermost pixels.
    const rbp::Rect known = image.from_sheet ? file.bounds() : region;
    Pixels block(region.width + 2, region.height + 2);
    for (int row = 0; row < block.height; ++row) {
        for (int column = 0; column < block.width; ++column) {
            const int x = region.x + column - 1, y = region.y + row - 1;
            Pixel pixel = file.at(std::clamp(x, known.x, known.right() - 1), std::clamp(y, known.y, known.bottom() - 1));
            if (!image.from_sheet && !region.contains({ x, y, 1, 1 }))
                pixel = { uint8_t(pixel.r / 2), uint8_t(pixel.g / 2), uint8_t(pixel.b / 2), uint8_t(pixel.a / 2) };
            block.at(column, row) = pixel;
        }
    }
    return block;
}

std::optional<Sprite> spriteOf(const Pixels& file, Image_st image, bool trim)
{
    if (!image.from_sheet) {
        image.rect = file.bounds();
        image.source_size = vestra::Size(file.width, file.height);
        if (trim)
            deal_trim_metrics(file, image);
    }
    // at() does not check coordinates, so a region that is empty or reaches outside the file has
    // to be stopped before cutOut.
    if (image.rect.width < 1 || image.rect.height < 1 || !file.bounds().contains(image.rect))
        return {};
    return Sprite { image, cutOut(file, image) };
}

// The first and the last column, or row, with something on it.
struct Span {
    // With these values the first include() sets both ends, and a last below 0 means that nothing
    // was found.
    int first = INT_MAX, last = -1;

    int length() const { return last - first + 1; }
    void include(int at) { *this = { std::min(first, at), std::max(last, at) }; }
    void widenWithin(int whole)
    {
        *this = { std::max(first - 1, 0), std::min(last + 1, whole - 1) };
        // One more pixel makes the length even or odd like the whole. In a width of 10, columns 3
        // to 5 have been widened to 2 to 6, and the difference of 5 moves the start to 1. If first
        // is 0 there is room at the end, since an odd difference means a span shorter than the
        // whole.
        if ((whole - length()) % 2 != 0)
            first >= 1 ? --first : ++last;
    }
};

}

std::vector<Image_st> findImages(const PackCfg& config)
{
    std::vector<Image_st> images;
    for (const ImagesInPlist& sheet : config.plists)
        CreateImages(sheet, config.scale, images);
    for (const std::string& file : config.image_files) {
        if (std::string path = FileUtils::getInstance()->fullPathForFilename(file); !path.empty())
            images.push_back({ .path = std::move(path), .name = nameOnSheet(file) });
    }
    // This comes last, so that frames and single files are compared with each other too.
    return withClearNames(images);
}

std::vector<Sprite> readSprites(const std::vector<Image_st>& images, bool trim)
{
    std::map<std::string, std::vector<size_t>> byFile;
    for (size_t index = 0; index < images.size(); ++index)
        byFile[images[index].path].push_back(index);

    // Files are visited in the order of their paths, but each sprite goes to the slot of its
    // description, so the result keeps the order of the images.
    std::vector<std::optional<Sprite>> inOrder(images.size());
    for (const auto& [path, indices] : byFile) {
        const std::optional<Pixels> file = Pixels::load(path);
        for (const size_t index : indices) {
            if (!file || !(inOrder[index] = spriteOf(*file, images[index], trim)))
                os::log(os::LogWarning, "packer", images[index].name + " cannot be read and is left out");
        }
    }
    std::vector<Sprite> sprites;
    for (std::optional<Sprite>& sprite : inOrder) {
        if (sprite)
            sprites.push_back(std::move(*sprite));
    }
    return sprites;
}

void deal_trim_metrics(const Pixels& picture, Image_st& image)
{
    Span columns, rows;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            if (picture.at(x, y).a != 0) {
                columns.include(x);
                rows.include(y);
            }
        }
    }
    // A wholly transparent picture keeps one pixel, because spriteOf would leave out an empty
    // region.
    if (rows.last < 0) {
        image.rect = { 0, 0, 1, 1 };
        return;
    }
    columns.widenWithin(picture.width);
    rows.widenWithin(picture.height);
    image.rect = { columns.first, rows.first, columns.length(), rows.length() };
    // Here y counts from the bottom: in a height of 10, rows 1 to 6 leave 3 below, and 3 + 6 / 2 -
    // 10 / 2 puts the part 1 above the middle. The halves lose the same fraction, since both
    // lengths are even or both odd.
    image.offset = vestra::Vec2(columns.first + columns.length() / 2 - picture.width / 2,
        picture.height - 1 - rows.last + rows.length() / 2 - picture.height / 2);
}

}
