/*
 * Turns a list of pictures into finished sheets. packImages collects the images on the calling
 * thread and queues the rest: on the worker, pack_imp reads the sprites, lets Packer lay them out
 * and builds a dictionary and pixels for each sheet, then saveParamsFiles writes the files and
 * turnPixelsIntoTextures uploads the pixels. Worker and completion step share one report, which
 * the completion step touches only after the work is done. A place refers to its sprite by index,
 * so sprites and sizes must keep the same order throughout.
 */
#include "src/engine_ext/atlas/packer/pack_images.h"

#include "platform/base/device.h"
#include "platform/engine/action/task_pool.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/log.h"
#include "platform/engine/render/worker_context.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/engine_ext/atlas/packer/packer.h"
#include "src/engine_ext/atlas/packer/packer_files.h"
#include "src/engine_ext/atlas/packer/source_images.h"

#include <cmath>
#include <limits>
#include <utility>

namespace pkr {

using vestra::Value;
using vestra::ValueMap;

namespace {

Pixels create_png_data(const std::vector<Sprite>& sprites, const Result& sheet, float scale)
{
    Pixels pixels(sheet.width, sheet.height);
    for (const Result::Place& place : sheet.places) {
        const auto& [source, block] = sprites[place.index];
        // A picture that its source sheet already holds turned is brought upright by another turn;
        // an upright one is turned clockwise. This has to agree with textureRotated in the
        // dictionary.
        if (place.rotated)
            pixels.draw(source.rotated ? block.rotate270() : block.turnedClockwise(), place.x - 1, place.y - 1);
        else
            pixels.draw(block, place.x - 1, place.y - 1);
    }
    return std::abs(scale - 1) > std::numeric_limits<float>::epsilon() ? pixels.scaled(scale) : std::move(pixels);
}

ValueMap create_plist_data(const std::vector<Sprite>& sprites, const Result& sheet, const std::string& textureName, float scale)
{
    const auto pair = [scale](float first, float second) {
        return vestra::format("{%d,%d}", os::toInt(first * scale), os::toInt(second * scale));
    };
    ValueMap frames;
    for (const Result::Place& place : sheet.places) {
        const Image_st& image = sprites[place.index].source;
        // The description gives upright sizes, whereas the rectangle of a turned picture is
        // measured as it lies in its sheet. A turned picture stored as 30x50 is therefore
        // described as {50,30}, or {25,15} at a scale of 0.5.
        const std::string size
            = image.rotated ? pair(image.rect.height, image.rect.width) : pair(image.rect.width, image.rect.height);
        frames[image.name] = Value(ValueMap {
            { "aliases", Value(vestra::ValueVector()) },
            { "spriteOffset", Value(pair(image.offset.x, image.offset.y)) },
            { "textureRotated", Value(image.rotated != place.rotated) },
            { "spriteSize", Value(size) },
            { "spriteSourceSize", Value(pair(image.source_size.width, image.source_size.height)) },
            { "textureRect", Value("{" + pair(place.x, place.y) + "," + size + "}") },
            { "scaleRatio", Value(image.scale) },
        });
    }
    const ValueMap metadata {
        { "format", Value(3) },
        { "pixelFormat", Value("RGBA8888") },
        { "premultiplyAlpha", Value(false) },
        { "realTextureFileName", Value(textureName) },
        { "size", Value(pair(sheet.width, sheet.height)) },
        { "smartupdate", Value("") },
        { "textureFileName", Value(textureName) },
    };
    return { { "frames", Value(std::move(frames)) }, { "metadata", Value(metadata) } };
}

CallBackParam pack_imp(const PackCfg& config, const std::vector<Image_st>& images)
{
    const std::vector<Sprite> sprites = readSprites(images, config.trim);
    // Sizes are taken after reading, because trimming may have changed the rectangles.
    std::vector<rbp::RectSize> sizes;
    for (const Sprite& sprite : sprites)
        sizes.push_back({ sprite.source.rect.width, sprite.source.rect.height });
    const std::vector<Result> sheets = Packer(config, std::move(sizes)).compute_results();

    CallBackParam report { .status = config.measure_only ? CallBackParam::measured : CallBackParam::ready };
    for (const Result& sheet : sheets) {
        if (config.measure_only) {
            report.sizes.emplace_back(sheet.width, sheet.height);
            continue;
        }
        // The number of sizes reported so far serves as the sheet's number, so a size must be
        // added only at the end of each round. Three sheets end in -0, -1 and -2, while a single
        // one gets no suffix.
        const std::string number = sheets.size() > 1 ? "-" + std::to_string(report.sizes.size()) : "";
        const std::string base = config.output_dir + config.output_name + number;
        report.plist_paths.push_back(base + ".plist");
        report.texture_paths.push_back(base + (config.webp ? ".webp" : ".png"));
        report.dictionaries.push_back(
            create_plist_data(sprites, sheet, lastPathComponent(report.texture_paths.back()), config.scale));
        report.pixels.push_back(create_png_data(sprites, sheet, config.scale));
        // This is the size after scaling, taken from the drawn pixels.
        report.sizes.emplace_back(report.pixels.back().width, report.pixels.back().height);
    }
    return report;
}

// A failure does not stop the loop, so the remaining files are still attempted. A report that was
// only measured has no dictionaries or pixels, so nothing is written and the result is true.
bool saveParamsFiles(const CallBackParam& report, bool webp)
{
    bool succeeded = true;
    for (size_t sheet = 0; sheet < report.dictionaries.size(); ++sheet)
        succeeded &= vestra::FileUtils::getInstance()->writeValueMapToFile(report.dictionaries[sheet], report.plist_paths[sheet]);
    for (size_t sheet = 0; sheet < report.pixels.size(); ++sheet) {
        // The files hold straight alpha, but the textures are made from premultiplied pixels, so
        // the conversion works on a copy.
        Pixels straight = report.pixels[sheet];
        straight.unpremultiplyAlpha();
        succeeded &= webp ? straight.save2WebpFile(report.texture_paths[sheet]) : straight.savePng(report.texture_paths[sheet]);
    }
    return succeeded;
}

void turnPixelsIntoTextures(CallBackParam& report)
{
    // Taking the pixels out of the report frees them after the upload and makes a second call do
    // nothing.
    for (const Pixels& pixels : std::exchange(report.pixels, {})) {
        const auto texture = vestra::makeRef<vestra::Texture2D>();
        texture->load(
            pixels.data.data(), pixels.data.size() * sizeof(Pixel), vestra::PixelFormat::RGBA8888, pixels.width, pixels.height);
        texture->setPremultiplied(true);
        // The number of textures made so far is the index of this sheet, so the path is set before
        // the texture is added.
        texture->setPath(report.texture_paths[report.textures.size()]);
        report.textures.push_back(texture);
    }
}

}

// A negative padding counts as 0, which still leaves a spacing of 2. The pointer given to the
// callback belongs to the report that the job holds, so it must not be kept after the second call;
// textures that are needed longer need a reference of their own.
void packImages(const PackCfg& given, std::function<void(CallBackParam*)> callback)
{
    PackCfg config = given;
    config.padding = std::max(config.padding, 0);
    if (config.output_dir.empty())
        config.output_dir = vestra::FileUtils::getInstance()->getInsyncPath();
    const auto report = std::make_shared<CallBackParam>();
    const auto work = [report, config, images = findImages(config)] {
        *report = pack_imp(config, images);
        // Saving comes first because it needs the pixels, which the upload takes out of the
        // report.
        if (!saveParamsFiles(*report, config.webp))
            report->status = CallBackParam::failed;
        else
            vestra::gl::runInWorkerContext([&] { turnPixelsIntoTextures(*report); });
    };
    vestra::gl::openWorkerContext();
    vestra::TaskPool::enqueue(vestra::TaskPool::Others, work, [report, callback = std::move(callback)] {
        const bool succeeded = report->status != CallBackParam::failed;
        if (succeeded)
            turnPixelsIntoTextures(*report); // Pixels are left only where the driver has no second context.
        callback(report.get());
        if (!succeeded)
            return;
        report->status = CallBackParam::written;
        callback(report.get());
    });
}

void cacheParamsImages(const CallBackParam* report)
{
    for (size_t sheet = 0; sheet < report->textures.size(); ++sheet) {
        vestra::Texture2D* texture = report->textures[sheet];
        vestra::Director::getInstance()->getTextureCache()->addTexture(texture);
        // Frames are registered under the file name without its folder, so sheets of the same name
        // in different folders replace each other here.
        const std::string name = lastPathComponent(report->plist_paths[sheet]);
        vestra::SpriteFrameCache::getInstance()->removeSheet(name); // an earlier merge had other places under this name
        vestra::SpriteFrameCache::getInstance()->addSpriteFrames(report->dictionaries[sheet], texture, name);
    }
}

}
