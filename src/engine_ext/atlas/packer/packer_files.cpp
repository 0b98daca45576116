/*
 * Lists the pictures of a folder and clears frames and textures out of the engine's caches. The
 * list of file names is filtered by extension and turned into paths. Frames are removed at once,
 * while both ways of removing textures go through the same delayed timer.
 */
#include "src/engine_ext/atlas/packer/packer_files.h"

#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

#include <filesystem>

namespace pkr {

namespace {

// Each call has a timer of its own, so that none replaces another.
void afterAMoment(std::function<void(vestra::TextureCache&)> remove)
{
    static unsigned calls = 0;
    const vestra::Director* director = vestra::Director::getInstance();
    director->getScheduler()->schedule([=](float) { remove(*director->getTextureCache()); }, director->getScheduler(), 0, 0, 0.1f,
        false, "removeUnusedTexturesDely" + std::to_string(++calls));
}

}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path comes back;
// "a/b.png" gives "b.png".
std::string lastPathComponent(const std::string& path) { return path.substr(path.rfind('/') + 1); }

std::vector<std::string> getFilePathVector(const std::string& directory)
{
    std::vector<std::string> names;
    std::error_code error;
    // A folder that cannot be opened sets the error and gives an empty range, so the caller gets
    // an empty list and the log a line.
    for (const auto& entry : std::filesystem::directory_iterator(directory, error)) {
        if (entry.is_regular_file())
            names.push_back(entry.path().filename());
    }
    if (error)
        os::log(os::LogError, "packer", "cannot open " + directory);
    return names;
}

std::vector<std::string> getImagesFromDir(const std::string& directory)
{
    std::vector<std::string> paths;
    for (const std::string& name : getFilePathVector(directory)) {
        if (const std::string extension = name.substr(name.rfind('.') + 1);
            extension == "webp" || extension == "png" || extension == "jpg")
            paths.push_back(directory + "/" + name);
    }
    return paths;
}

void clearSpriteFramesFromDics(const std::vector<vestra::ValueMap>& sheets)
{
    for (const vestra::ValueMap& sheet : sheets)
        vestra::SpriteFrameCache::getInstance()->removeSpriteFrames(sheet);
}

void removeUnusedTexturesDely() { afterAMoment(&vestra::TextureCache::removeUnused); }

void removeUnusedTexturesDely(std::set<std::string> keys)
{
    afterAMoment([keys = std::move(keys)](vestra::TextureCache& cache) {
        for (const std::string& key : keys) {
            // A count of one means that the cache alone still holds the texture.
            if (const vestra::Texture2D* texture = cache.getTexture(key); texture && texture->getReferenceCount() == 1)
                cache.removeTexture(key);
        }
    });
}

}
